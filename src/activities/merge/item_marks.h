#pragma once

#include "activities/merge/merge_activity.h"
#include "engine/animation/animator.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"

/// The small signs on an item: a crown on what is as good as it gets, the key that an empty generator waits for, and a
/// bubble that says so.
class MergeLockedCreatorItem : public Component {
 public:
  Ref<Image> img_key_bar, img_crown;
  Ref<Object> node_key_bubble;
  Ref<Label> text_key_count;
  template <class F>
  void fields(F& f) {
    f("img_key_bar", img_key_bar), f("img_crown", img_crown), f("node_key_bubble", node_key_bubble);
    f("text_key_count", text_key_count);
  }
  void created() override;
  void refresh(const MergeOneItemVo& item, const MergeActivity& activity);
  void switchBubbleDisplay(const MergeOneItemVo& item, const MergeActivity& activity, bool inFirstColumn);
  void hideBubble() { node_key_bubble->setActive(false); }
  void resetData();

 private:
  static bool waitsForKey(const MergeOneItemVo& item) {
    return item.type == eMergeItemType::LockedCreator && item.curCreateList.empty();
  }
};

/// The hand that points at an item when the player hesitates.
class MergeItemHand : public Component {
 public:
  Ref<Animator> anim;
  template <class F>
  void fields(F& f) {
    f("anim", anim);
  }
  template <class F>
  void methods(F& f) {
    f("OnHandAnimComplete", &MergeItemHand::OnHandAnimComplete);
  }
  void PlayHandAnim(glm::vec3 place, std::function<void()> ended);
  void OnHandAnimComplete();

 private:
  std::function<void()> _completeCallback;
};

/// A bubble that opens to the side where there is room; what it says stays readable.
void openBubble(const Ref<Object>& bubble, bool mirrored);
