#pragma once

#include "activities/merge/merge_activity.h"
#include "engine/animation/animator.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"

class MergeMainPopupController;

/// The bag of things that wait for a place on the board. A tap takes the uppermost out.
class MergeOnePackage : public Component {
 public:
  Ref<Image> img_item;
  Ref<Animator> anim;
  Ref<Label> text_count;
  template <class F>
  void fields(F& f) {
    f("img_item", img_item), f("anim", anim, Presence::WhenSet), f("text_count", text_count);
  }
  template <class F>
  void methods(F& f) {
    f("onClick", &MergeOnePackage::onClick), f("OnBubbleAnimComplete", &MergeOnePackage::OnBubbleAnimComplete);
  }
  void created() override;
  void Init(MergeMainPopupController& board);

  virtual void refreshUI();
  virtual void onClick();
  /// It asks to be tapped; the callback comes when it has finished, or was interrupted.
  void PlayBubbleAnim(std::function<void()> ended);
  void OnBubbleAnimComplete();

 protected:
  void onRefreshPackage() { refreshUI(); }
  Ref<MergeActivity> _act;
  Ref<MergeMainPopupController> _controller;

 private:
  std::function<void()> _animCompleteCallback;
  bool _isPlayBubbleAnim = false;
};
