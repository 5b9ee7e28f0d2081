#pragma once

#include <deque>

#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/weekly_quest_records.h"
#include "ui/core/popup_base.h"
#include "ui/core/tips_base.h"

enum class EnumTextKey;

/// A line that appears, rises and fades: what a tap could not do, and why.
class TipsController : public UITipsBase {
 public:
  Ref<Label> contentLabel;
  template <class F>
  void fields(F& f) {
    f("contentLabel", contentLabel);
  }
  /// Without a network it says that instead.
  static void showBlackTips(const std::string& content, glm::vec3 position = {});
  static void showBlackTips(EnumTextKey content, glm::vec3 position = {});
  static void createAndPopup(const std::string& content, glm::vec3 position);
  void Open() override;

 protected:
  void rise(bool floats);
  std::string _content;
  glm::vec3 _pos{0};
};

/// The same line, which may also stay where it is.
class Tips2Controller : public TipsController {
 public:
  static void createAndPopup(const std::string& content, glm::vec3 position, bool isFloat);
  void Open() override;

 private:
  bool _isFloat = false;
};

/// A bubble stands below the point that it explains, or above it: where it is whole on the screen.
struct BubblePlace {
  bool isAbove = false;
  glm::vec3 edge{0};  ///< the middle of the bubble's edge that is next to the point
};
BubblePlace placeBubble(glm::vec3 point, float height, bool ratherAbove = false);

/// A bubble with a text above a point, as a screen of one kind or another.
template <class Base>
class TextBubble : public Base {
 public:
  Ref<Label> textLabel;
  Ref<Object> rootNode, bgNode;
  template <class F>
  void fields(F& f) {
    f("textLabel", textLabel), f("rootNode", rootNode), f("bgNode", bgNode);
  }

 protected:
  void say(glm::vec3 position, const std::string& text, float closeTime, float offset) {
    fromPos = position, _text = text, _closeTime = closeTime, offsetY = offset;
  }
  void place();
  /// After so many seconds it closes by itself; less than half a second means that it does not.
  bool closesByItself() const { return _closeTime > 0.5f; }

  glm::vec3 fromPos{0};
  std::string _text;
  float _closeTime = 0, offsetY = 0;
};

/// It closes after a time, or by a tap.
class TextTipController : public TextBubble<UITipsBase> {
 public:
  static void createAndPopup(glm::vec3 position, const std::string& text, float closeTime, float offsetY);
  void Open() override;
};

/// The same above all popups.
class TextTip2Controller : public TextBubble<UIHighestPopupBase> {
 public:
  static void createAndPopup(glm::vec3 position, const std::string& text, float closeTime, float offsetY);
  void Open() override;
};

/// A bubble that lists rewards below a point, or above it where there is no room.
class RewardTipController : public UITipsBase {
 public:
  Ref<Object> rewardNode, rootNode, arrow;
  template <class F>
  void fields(F& f) {
    f("rewardNode", rewardNode), f("rootNode", rootNode), f("arrow", arrow);
  }
  static void createAndPopup(const std::vector<Item>& items, glm::vec3 position);
  void Open() override;

 private:
  std::vector<Item> _rewardItems;
  glm::vec3 fromPos{0};
};

/// Progress of a weekly quest; several show one after the other.
class WeeklyQuestTipsController : public UITipsBase {
 public:
  Ref<Object> node_complete_bg, node_uncomplete_bg;
  Ref<Image> img_icon, img_progress, img_complete;
  Ref<Label> text_progress, text_star;
  std::shared_ptr<const Atlas> questTypeAtalas;
  template <class F>
  void fields(F& f) {
    f("node_complete_bg", node_complete_bg), f("node_uncomplete_bg", node_uncomplete_bg), f("img_icon", img_icon);
    f("img_progress", img_progress), f("img_complete", img_complete), f("text_progress", text_progress);
    f("text_star", text_star), f("questTypeAtalas", questTypeAtalas);
  }
  template <class F>
  void methods(F& f) {
    UITipsBase::methods(f);
    f("Close", &WeeklyQuestTipsController::Close);
  }
  static void createAndPopup(const WeeklyQuestQuestConfig& config, const WeeklyQuestProgressData& data);
  void Open() override;
  void Close() override;

 private:
  static void open(const WeeklyQuestQuestConfig& config, const WeeklyQuestProgressData& data);
  void refreshUI();
  static std::deque<std::function<void()>>& _tipsQueue();
  WeeklyQuestQuestConfig _config;
  WeeklyQuestProgressData _data;
};

/// Blocks the screen around a full-screen ad, or says what the break was worth.
class LoadingController : public UIHighestPopupBase {
 public:
  Ref<Object> loadingNode, textNode;
  Ref<Label> coinLabel;
  template <class F>
  void fields(F& f) {
    f("loadingNode", loadingNode, Presence::WhenSet), f("textNode", textNode, Presence::WhenSet);
    f("coinLabel", coinLabel, Presence::WhenSet);
  }
  static void createAndPopup() { open("UI/Loading/LoadingPop", 0); }
  static void closeLoading();
  void Open() override;

  // --- not called by this game, but open to whoever builds on it ---
  static void createAdBreakPop(int coins) { open("UI/Loading/ADBreakPop", coins); }

 private:
  static void open(const char* path, int adBreakCoins);
  int _adBreakCoins = 0;
};
