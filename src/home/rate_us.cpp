/*
 * Runs the popups that ask for a rating, a like, an update or a letter, and lead the player out of
 * the game for it. In the rating popup a tapped star sets `_star`, and any of the three answers
 * goes through `rate`, which starts the `review` coroutine; that one closes the popup when the
 * store is done. The other popups act directly in their click handlers.
 */
#include "home/rate_us.h"

#include "ads/ad_manager.h"
#include "analytics/log_manager.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "foundation/ui_util.h"
#include "foundation/util.h"
#include "home/open_page.h"
#include "home/support_mail.h"
#include "profile/profile_manager.h"
#include "services/review.h"
#include "ui/core/ui_manager.h"

// --- a review ---

void RateusController::createAndPopup(int, std::function<void()> callback) {
  // The lambda holds `callback` by reference, so it must run before this function returns.
  UIManager::Instance()->OpenPopup<RateusController>(
      [&](RateusController& popup) { popup.setCloseCallback(std::move(callback)); });
}

void RateusController::Open() {
  BasePopup::Open();
  for (size_t i = 0; i < starList.size(); ++i)
    starList[i]->object().get<Button>()->onClick.add([this, i] { choose(int(i) + 1); });
  light(0);
}

// With 3 of 5 stars, indices 0 to 2 are bright and 3 and 4 are dimmed. With 0, submit can't be
// pressed and is half transparent.
void RateusController::light(int stars) {
  constexpr float Dim = 0.3f;
  for (int i = 0; i < int(starList.size()); ++i) starList[size_t(i)]->setAlpha(i < stars ? 1 : Dim);
  buttonSubmit->setInteractable(stars > 0);
  buttonSubmit->object().get<CanvasGroup>()->alpha = stars > 0 ? 1 : 0.5f;
}

void RateusController::choose(int star) {
  _star = star;
  light(star);
  Util::popupAnim(&starList[size_t(star - 1)]->object());
}

void RateusController::onClose() {
  LogManager::Instance().logRateResult("close", _star);
  Close();
}

void RateusController::rate(const char* result) {
  // `exchange` sets the flag and returns its old value, so only the first answer gets through; a
  // second tap would start another review.
  if (isClosing() || std::exchange(_isRated, true)) return;
  LogManager::Instance().logRateResult(result, _star);
  AdManager::Instance().ForBidBackgroundAd = true;
  LocalStorage::SetInt("isRatedUs", 1);
  // The provider runs the coroutine, not the popup, so it can go on after the popup is gone; hence
  // the test of `popup` before closing it.
  CoroutineProvider::Instance()->StartCoroutine("review", review(this));
}

/// The store's own form inside the game, or else the game's page in the store.
Routine RateusController::review(Ref<RateusController> popup) {
  std::string result = "success";
  // The form must be requested before it can be launched. The first step that fails opens the
  // store page and ends the loop; if both succeed, the result stays "success".
  for (auto step : {&ReviewService::request, &ReviewService::launch}) {
    Task<bool> task = (reviewService().*step)();
    co_await until([&task] { return task.isDone(); });
    if (!task.hasFailed()) continue;
    try {
      // Getting the result of a failed task throws its exception, which is how the message reaches
      // the log.
      task.get();
    } catch (const std::exception& problem) {
      result = std::string("error:") + problem.what();
    }
    openStorePage();
    break;
  }
  if (popup) popup->Close();
  LogManager::Instance().logRateEvent(result);
}

// --- two ways to the maker ---

void LikeusController::createAndPopup(std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<LikeusController>(
      [&](LikeusController& popup) { popup.setCloseCallback(std::move(callback)); });
}

void LikeusController::onClickLike() {
  AdManager::Instance().ForBidBackgroundAd = true;
  DeviceHelper::Instance()->openAppUrl(Config::fbHomePageUrl, Config::fbAppPackage, Config::fbAppPageUrl, "", "");
  LikeusRewardController::createAndPopup();
  LocalStorage::SetBool("LikeUs", true);
  Close();
}

void LikeusRewardController::createAndPopup() { UIManager::Instance()->OpenPopup<LikeusRewardController>(); }

void UpdateController::createAndPopup(bool forceUpdate, std::function<void()> callback, bool forcePopup) {
  constexpr int FirstLevel = 10;
  constexpr const char* LastDay = "updatePop";
  const int today = TimeUtil::getDaysOfToday();
  const bool isDue = forceUpdate || forcePopup || LocalStorage::GetInt(LastDay) < today;
  // The level counts even for a forced update: at level 9 nothing opens. Otherwise a stored day of
  // 100 blocks day 100 and allows day 101.
  if (ProfileManager::Instance().getCurLevel() < FirstLevel || !isDue) {
    if (callback) callback();
    return;
  }
  // Forced showings leave the day alone, so they don't take the place of the daily one.
  if (!forceUpdate && !forcePopup) LocalStorage::SetInt(LastDay, today);
  UIManager::Instance()->OpenPopup<UpdateController>([&](UpdateController& popup) {
    popup._forceUpdate = forceUpdate;
    popup.setCloseCallback(std::move(callback));
  });
}

void UpdateController::Open() {
  logicCanCloseFlag = false;
  // `_forceUpdate` must be set by now, which is why `createAndPopup` does it while the popup is
  // being set up.
  closeBtn->setActive(!_forceUpdate);
  UIHighestPopupBase::Open();
}

void UpdateController::onClickUpdate() { openStorePage(); }

void ContactUsController::createAndPopup(std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<ContactUsController>(
      [&](ContactUsController& popup) { popup.setCloseCallback(std::move(callback)); });
}

void ContactUsController::onClickContact() {
  sendEmail();
  LogManager::Instance().logUserFeedback("rate_us");
  Close();
}
