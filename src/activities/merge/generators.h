#pragma once

#include "activities/merge/merge_activity.h"
#include "engine/animation/animator.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"

// What stands beside a board with areas: a generator that turns charges into pieces, a second one that gives what it
// was filled with, and the lock on the next area.

/// One outlet of the first generator.
class MergeCreator1Item : public Component {
 public:
  Ref<Animator> anim;
  Ref<Object> effect_count;
  template <class F>
  void fields(F& f) {
    f("anim", anim, Presence::WhenSet), f("effect_count", effect_count);
  }
  void created() override;
  void playClickAnim() { anim->trigger("click"); }
  void playCreateAnim() { anim->trigger("create"); }
  void setEffect(bool show) { effect_count->setActive(show); }
};

/// Explains an outlet that is still locked.
class MergeCreator1Bubble : public Component {
 public:
  Ref<Object> node_bubble;
  template <class F>
  void fields(F& f) {
    f("node_bubble", node_bubble);
  }
  template <class F>
  void methods(F& f) {
    f("onClickTipsButton", &MergeCreator1Bubble::onClickTipsButton);
  }
  void created() override { node_bubble->setActive(false); }
  void onClickTipsButton();

 private:
  Sequence _seq;
};

/// A tap spends charges and gives a piece from each outlet. Who has come far may spend more at once for higher ones.
class MergeCreator1 : public Component {
 public:
  int showRatio_x1x2 = 9, showRatio_x4 = 10;  ///< levels of the main line that allow two, and four charges a tap
  std::vector<Ref<Object>> rect_source_arr, rect_tips_button, rect_ratio_arr;
  Ref<Label> text_rest_count;
  Ref<Object> node_ratio, guide_mask;
  template <class F>
  void fields(F& f) {
    f("showRatio_x1x2", showRatio_x1x2), f("showRatio_x4", showRatio_x4), f("rect_source_arr", rect_source_arr);
    f("rect_tips_button", rect_tips_button), f("rect_ratio_arr", rect_ratio_arr);
    f("text_rest_count", text_rest_count), f("node_ratio", node_ratio), f("guide_mask", guide_mask);
  }
  template <class F>
  void methods(F& f) {
    f("onClickCreateItem", &MergeCreator1::onClickCreateItem), f("onClickRatio", &MergeCreator1::onClickRatio);
  }
  void created() override;
  void init(MergeActivity& activity);
  void refreshUI(bool animate);
  void onClickCreateItem();
  void onClickRatio();
  /// The youngest pot that gives something; hands point at it.
  Ref<Object> lastOutlet() const { return rect_source_arr.at(size_t(_act->model->creator1Level - 1)); }

 private:
  void onRefreshPackage() { refreshUI(true); }
  void refreshItem(bool animate);
  void refreshRestCount();
  void refreshRatio();
  MergeCreator1Item& outlet(size_t index) const { return *rect_source_arr[index]->get<MergeCreator1Item>(); }
  Ref<MergeActivity> _act;
};

/// The sign of a new ratio: it shows itself and flies to its switch.
class MergeCreator1Ratio : public Component {
 public:
  Ref<Object> node_target;
  template <class F>
  void fields(F& f) {
    f("node_target", node_target, Presence::WhenSet);
  }
  void playMove(std::function<void()> arrived);
};

/// It sleeps until a key fills it; then each tap gives one thing.
class MergeCreator2 : public Component {
 public:
  Ref<Animator> anim;
  Ref<Object> rect_source, node_bubble;
  template <class F>
  void fields(F& f) {
    f("anim", anim, Presence::WhenSet), f("rect_source", rect_source, Presence::WhenSet), f("node_bubble", node_bubble);
  }
  template <class F>
  void methods(F& f) {
    f("onClickCreateItem", &MergeCreator2::onClickCreateItem);
  }
  void created() override;
  void init(MergeActivity& activity);
  void refreshUI();
  void onClickCreateItem();

 private:
  int restCount() const { return int(_act->model->creator2RewardList.size()); }
  Ref<MergeActivity> _act;
  bool _originShowStatus = false;  // everybody has seen it wake up
  Sequence _seq;
};

/// Hangs on the area that opens next, and falls off when it does.
class MergeAreaLock : public Component {
 public:
  Ref<Object> rect_lock;
  template <class F>
  void fields(F& f) {
    f("rect_lock", rect_lock);
  }
  void created() override { object().setActive(false); }
  /// One that is seen and shall not be falls, in front of `layer`.
  void setVisible(bool show, Object& layer);

 private:
  void playLockAnim(Object& layer);
};
