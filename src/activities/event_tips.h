#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/item.h"
#include "ui/core/ui_manager.h"

// Small things that several events show: bubbles that explain, and rewards that rise where they were claimed.

/// Lists rewards in a bubble below a point, or above it where there is no room.
class BattlePassRewardTipController : public UITipsBase {
 public:
  Ref<Object> rewardNode, rootNode, arrow, arrow2;
  template <class F>
  void fields(F& f) {
    f("rewardNode", rewardNode), f("rootNode", rootNode), f("arrow", arrow), f("arrow2", arrow2);
  }
  static void createAndPopup(const std::vector<Item>& items, glm::vec3 position, bool forceShowUp = false);
  void Open() override;

 private:
  glm::vec2 layItems();
  std::vector<Item> _rewardItems;
  glm::vec3 fromPos{0};
  bool _forceShowUp = false;
};

/// Says a sentence in a bubble; there is one at a time.
class BattlePassTextTipController : public UITipsBase {
 public:
  Ref<Label> contentLabel;
  Ref<Object> arrow, arrow2, rootNode;
  template <class F>
  void fields(F& f) {
    f("contentLabel", contentLabel), f("arrow", arrow), f("arrow2", arrow2), f("rootNode", rootNode);
  }
  struct Look {
    float heightOffset = -0.8f;  ///< from the point, in world units
    float closeTime = 0;         ///< above half a second: it closes by itself
    bool centred = false;
    bool above = false;  ///< the bubble stands on its arrow
  };
  static void createAndPopup(glm::vec3 position, const std::string& text, const Look& look);
  void Open() override;

 private:
  glm::vec3 fromPos{0};
  std::string _text;
  Look _look;
};

/// A reward that rises and fades where it was claimed.
class BattlePassRewardAnim : public Component {
 public:
  Ref<CanvasGroup> root;
  Ref<Image> rewardImage;
  Ref<Label> rewardLabel;
  template <class F>
  void fields(F& f) {
    f("root", root), f("rewardImage", rewardImage), f("rewardLabel", rewardLabel);
  }
  static void createRewardAnim(const Item& item, Object& parent, glm::vec3 position, double delay, float size = 1);
};

/// The movement itself, for anything with a group of its own: it ends its object.
void riseAndFade(Object& object, const Ref<CanvasGroup>& root, glm::vec3 position, double delay, float size = 1);
