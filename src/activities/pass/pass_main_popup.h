#pragma once

#include "activities/pass/pass_cells.h"
#include "engine/canvas/scroll_view.h"
#include "engine/time/routine.h"
#include "ui/core/popup_base.h"

/// The pass: where the player stands, and all steps with their rewards. It opens by showing which way the keys have
/// come since it was seen last; a tap leads to the end of that way at once.
class BattlePassMainController : public UIPopupBase {
 public:
  Ref<Label> timeLabel, currentStage, progressLabel, bonusCoinLabel, flyRewardLabel;
  Ref<ScrollView> scrollView;
  Ref<Image> progressImage, flyBackAlpha;
  Ref<Object> stageNode, bonusCoinNode, flyRewardNode, animNode, titleNode, progressRect, buy, activeButton;
  std::shared_ptr<const Template> rewardCell, bonusCell;
  template <class F>
  void fields(F& f) {
    f("timeLabel", timeLabel), f("currentStage", currentStage), f("progressLabel", progressLabel);
    f("bonusCoinLabel", bonusCoinLabel), f("flyRewardLabel", flyRewardLabel), f("scrollView", scrollView);
    f("progressImage", progressImage), f("flyBackAlpha", flyBackAlpha), f("stageNode", stageNode);
    f("bonusCoinNode", bonusCoinNode), f("flyRewardNode", flyRewardNode), f("animNode", animNode);
    f("titleNode", titleNode), f("progressRect", progressRect), f("buy", buy), f("activeButton", activeButton);
    f("rewardCell", rewardCell), f("bonusCell", bonusCell);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickDes", &BattlePassMainController::onClickDes);
    f("onActive", &BattlePassMainController::onActive);
  }

  static void createAndPopup(BattlePassActivity& activity, std::function<void()> callback, bool passActiveAnim);
  /// It was bought: shows what that brings, and then the pass with its golden side open.
  static void celebratePurchase(std::function<void()> closed = {});
  void created() override;
  void Open() override;
  void onClose() override { _replay.isRunning() ? showEnd() : Close(); }
  void onClickDes();
  void onActive();  ///< offers the golden side
  void onClaimReward(int rewardIndex, bool isPassReward);
  bool showsLocks() const;  ///< also of a golden side that was just bought, until they spring open

 private:
  void createCells();
  void refreshHeader(int keys);
  void showStage(int stage);
  void scrollToStage(int stage, double time);
  void showPassActiveAnim();
  void onBuyOver();

  Routine entrance();
  Routine replay();
  void showEnd();
  Routine fillStage(int from, int to, int needed);
  Routine fillBank(int shownKeys);
  Routine moveCells(int lastStage);
  Routine lessons();

  Ref<BattlePassActivity> _activity;
  std::vector<Ref<BattlePassCellController>> cellControllerList;
  Ref<BattlePassBonusCellController> bonusCellController;
  RoutineHandle _replay;
  Tween _counting;  ///< the keys above the list
  bool _passActiveAnim = false;
};

/// How the pass works, on one page.
class BattlePassDesController : public UIPopupBase {
 public:
  static void createAndPopup(std::function<void()> callback);
  void Open() override;
};
