/*
 * Runs the three win streak dialogs: joining, collecting when the time is over, and giving up.
 * Each factory hands its callbacks to the popup it opens, and the button handlers take them out
 * again to pass them along the chain. The activity is looked up when it is needed rather than
 * stored, and each use copes with the popup already closing or the state having moved on.
 */
#include "activities/win_streak/win_streak_popups.h"

#include "activities/activity_entrance.h"
#include "activities/win_streak/win_streak_cell.h"
#include "assets/font_loader.h"
#include "assets/locale_text.h"
#include "foundation/event_params.h"
#include "ui/core/ui_manager.h"

// --- start ---

void WinStreakStartPopupController::createAndPopup(std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<WinStreakStartPopupController>(
      [&](WinStreakStartPopupController& popup) { popup.setCloseCallback(std::move(callback)); });
}

void WinStreakStartPopupController::Open() {
  logicCanCloseFlag = false;
  BasePopup::Open();
  if (WinStreakActivity* activity = WinStreakActivity::getActivity()) showLeftTime(*this, text_time, activity);
}

void WinStreakStartPopupController::onClickStart() {
  WinStreakActivity* activity = WinStreakActivity::getActivity();
  if (isClosing()) return;
  if (isTooLateToJoin(activity)) return Close();
  activity->model->isStart = true;
  // The close callback is taken out before Close and handed to the tower popup, so it waits for
  // the tower and not for this popup.
  WinStreakMainPopupController::createAndPopup(true, {}, takeCloseCallback());
  Close();
}

// --- finish ---

void WinStreakFinishPopupController::createAndPopup(std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<WinStreakFinishPopupController>(
      [&](WinStreakFinishPopupController& popup) { popup.setCloseCallback(std::move(callback)); });
}

void WinStreakFinishPopupController::Open() {
  BasePopup::Open();
  const WinStreakActivity* activity = WinStreakActivity::getActivity();
  // With a reward to collect the popup keeps the look it was built with; only otherwise are the
  // prizes hidden and the texts exchanged.
  if (activity && activity->model->isAnyRewardCanGet()) return;
  for (const char* prize : {"glow", "box1", "box2", "box3"}) _basePopup->find("scene")->find(prize)->setActive(false);
  _basePopup->find("text")->get<LocaleText>()->key = "win_streak_finish_none";
  btn_green->object().find("text")->get<LocaleText>()->key = "common_continue";
}

void WinStreakFinishPopupController::onClickContinue() {
  if (isClosing()) return;
  if (WinStreakActivity* activity = WinStreakActivity::getActivity()) {
    // Decides who gets the callback: with boxes waiting it goes along with the claim, with none it
    // stays with this popup.
    const bool boxesWait = activity->model->isAnyRewardCanGet();
    claimAllWinStreakBoxes(*activity, "win_streak", boxesWait ? takeCloseCallback() : nullptr);
  }
  Close();
}

// --- giving up ---

void WinStreakFailConfirmPopupController::createAndPopup(std::function<void()> yesCallback, bool isShowFallAnim) {
  UIManager::Instance()->OpenPopup<WinStreakFailConfirmPopupController>(
      [&](WinStreakFailConfirmPopupController& popup) {
        popup._yesCallback = std::move(yesCallback);
        popup._isShowFailAnim = isShowFallAnim;
      });
}

void WinStreakFailConfirmPopupController::Open() {
  logicCanCloseFlag = false;
  BasePopup::Open();
  if (WinStreakActivity* activity = WinStreakActivity::getActivity()) {
    text_win->setText(std::to_string(activity->model->curWinNum.get()));
  }
}

void WinStreakFailConfirmPopupController::onClickYes() {
  if (isClosing()) return;
  UpdateWinStreakWinData lost;
  EventManager::Instance().TriggerEvent(EventKeys::UpdateWinStreakWinData, lost);
  // onClose empties _yesCallback, so it is moved out first; otherwise nothing would be left to
  // call after closing. The tower may run this much later, hence the test of self.
  auto goOn = [self = Ref(this), yes = std::exchange(_yesCallback, {})] {
    if (self) self->onClose();
    if (yes) yes();
  };
  _isShowFailAnim ? WinStreakMainPopupController::createAndPopup(false, goOn, {}) : goOn();
}

void WinStreakFailConfirmPopupController::onClose() {
  // Taken out before the call, so it replaces one closing only; the next onClose reaches Close
  // unless a new one was set.
  auto instead = std::exchange(_insteadOfClosing, {});
  _yesCallback = {};
  instead ? instead() : Close();
}
