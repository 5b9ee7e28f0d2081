#pragma once

#include "activities/merge/board_popup.h"

// The board that is played hall by hall. Whoever makes what the hall asks for gets its key; the door leads on, and what
// lies about comes along in the bag.

/// A door among the things on the board. It is locked until its key has come; everything else is as anywhere.
class MergeOneItemSubStage : public MergeOneItem {
 public:
  std::shared_ptr<const Sprite> openDoor;
  template <class F>
  void fields(F& f) {
    MergeOneItem::fields(f);
    f("openDoor", openDoor);
  }
  void refreshUI() override;
  void resetData() override;
  void HandleClickLogic() override;
  void onMergeOneItemSelected() override;

 private:
  bool isDoor() const { return _vo && _vo->type == eMergeItemType::Stage; }
  void showBubble(bool show);
  Ref<Object> _doorBubble;
};

/// The strip with the key of this hall on it, and locks on what only the next ones can make.
class MergeScrollProcessSubStage : public MergeScrollProcess {
 public:
  int aimLevel() const;
  int getLockLevel() const;  ///< the first that this hall doesn't reach
  void initAllImgLevel() override;
  void refreshProgress(bool isAnim) override;
  double refreshScroll(bool isAnim) override;
  void OnScrollChanged() override;
};

class MergeMainPopupSubStage : public MergeMainPopupController {
 public:
  Ref<Object> frame, node_stage_items, node_stage_door, node_stage_bg, node_key_start, node_stage_key, mask_stage_key;
  template <class F>
  void fields(F& f) {
    MergeMainPopupController::fields(f);
    f("frame", frame), f("node_stage_items", node_stage_items), f("node_stage_door", node_stage_door);
    f("node_stage_bg", node_stage_bg), f("node_key_start", node_key_start), f("node_stage_key", node_stage_key);
    f("mask_stage_key", mask_stage_key);
  }
  void created() override;

 protected:
  void initBlocks() override;
  void onBoardQuiet() override;
  bool isMoveDue() const override { return _isAllowShowKeyAnim && _act->board().isAllowGoNextStage(); }
  Routine guideProgress() override;
  Routine guideMovePiece() override;

 private:
  void onEnterNextStageEvent();
  Routine playKeyAnim();
  Routine startKeyGuide(Ref<Object> door);
  Routine goThroughTheDoor(std::vector<Ref<Object>> things);
  Ref<MergeOneItem> findStageItem() const;
  MergeScrollProcessSubStage& strip() const { return dynamic_cast<MergeScrollProcessSubStage&>(*node_progress); }
  bool _isAllowShowKeyAnim = false;  ///< the hall's key has not come yet
};

/// Things spiral into a point, one after the other, and are gone after so many seconds.
void playWhirlpool(const std::vector<Ref<Object>>& things, glm::vec3 centre, double seconds);
