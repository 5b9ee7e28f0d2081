#pragma once

#include "activities/merge/item_marks.h"
#include "engine/canvas/pointer.h"
#include "engine/time/tween.h"

class MergeMainPopupController;

/// One thing on a merge board, as the player sees and touches it. It is pressed, dragged and dropped here; what a drop
/// or a tap does is decided by `MergeActivity`, and then every item shows what became of it. The board keeps unused
/// ones.
class MergeOneItem : public Component, public PressHandler, public DragHandler {
 public:
  Ref<Image> img_status, img_item, img_select;
  float dragThreshold = 20;  ///< screen points that a finger moves before the item comes along
  template <class F>
  void fields(F& f) {
    f("img_status", img_status), f("img_item", img_item), f("img_select", img_select);
    f("dragThreshold", dragThreshold);
  }

  // --- what it shows ---
  virtual void Init(const MergeItemPointer& item, MergeMainPopupController& board);
  const MergeItemPointer& vo() const { return _vo; }
  /// As its item is now; and remembers that.
  virtual void refreshUI();
  bool hasStatusChange() const { return _vo && _vo->status != _shownStatus; }
  virtual void resetData();  ///< nothing is left of its last item

  // --- where it lies ---
  int index() const { return _index; }
  void MoveTo(int index, bool animate);
  void MoveBack();
  /// It comes flying from a world point, and tells when it has landed.
  void flyFrom(glm::vec3 from, double delay, std::function<void()> landed);
  void PlayMovePackageAnim(glm::vec3 package, double delay);

  // --- touches ---
  void pressed(const PointerEvent& event) override;
  void drag(const PointerEvent& event) override;
  void released(const PointerEvent& event) override;
  /// Lets go of the finger; the item stays where it is.
  void resetPointerStatus();
  virtual bool canBeDragged() const;
  virtual void HandleClickLogic();  ///< the first tap selects, the second uses
  virtual void Use();
  virtual void Select(bool animate);
  virtual void switchBubbleDisplay();
  /// What a lesson does on the player's behalf: drops it there.
  virtual void guideDrop(int target) { CheckMove(target); }

  // --- what the board tells every item ---
  /// Something was dropped on the cell `targetIndex`.
  virtual void onMergeRefreshItem(int targetIndex);
  /// Another item was selected.
  virtual void onMergeOneItemSelected();

  // --- its looks ---
  void SetMergeEffect(bool show);  ///< the light under what could be merged
  void setLevelMaxEffect(bool show);
  void playEffect(const char* name);  ///< once
  void mergeItemClickAnim();

  // --- not called by this game, but open to whoever builds on it ---
  void PlayHandGuide(std::function<void()> ended);

 protected:
  MergeActivity& activity() const;
  void refreshIcon();
  void refreshIceStatus();
  void refreshKeyBar();
  void refreshSelect();
  void refreshLevelMax();
  void copyVo();
  void CheckMove(int target);
  /// Pays what a reward item holds, and takes it off the board.
  void useReward();
  void releaseToBoard();
  void leaveAfter(double seconds);  ///< it was used up, and stays in sight so long; nothing moves it any more

  Ref<MergeMainPopupController> _controller;
  MergeItemPointer _vo;
  bool _isSelected = false;

 private:
  void lift();
  void follow();
  void hoverOver(int cell);
  void mergeItemAnim(std::function<void()> risen);
  void mergeItemUseAnim();
  void landWithABounce();
  Ref<Object> effectBelow(const char* name);

  int _index = -1, _shownId = 0;
  eMergeItemStatus _shownStatus{};
  bool _isPointerDown = false, _hasMovedPastThreshold = false, _isPlayingAnim = false;
  int targetMergeIndex = -1;
  double _hoveringSince = 0;
  glm::vec3 _finger{0}, _grip{0};  // in the world; how far from the finger it was taken
  Ref<MergeLockedCreatorItem> _lockedCreatorItem;
  Ref<Object> _instEffectMerge, _instEffectLevelMax;
  Sequence _sequence;  // a tap, or a merge
  Sequence _flight;
  Tween _gripTween;
};
