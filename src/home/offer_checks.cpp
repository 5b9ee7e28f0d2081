/*
 * Decides, one offer at a time, whether the home screen's queue shows a popup now. Each check in
 * `offer_checks` first tests its conditions and calls `next` at once when one fails; otherwise it
 * hands `next` to the popup, so the queue waits until the popup is done. What has been shown is
 * remembered in `LocalStorage`: login checks repeat after a pause, while the checks after a won
 * level are tied to keys of their own. Some of those also write the time that the login check
 * reads, so the two do not follow closely on each other.
 */
#include "home/offer_checks.h"

#include "ads/ad_manager.h"
#include "assets/table_manager.h"
#include "foundation/local_storage.h"
#include "foundation/network_util.h"
#include "foundation/server_clock.h"
#include "foundation/time_util.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "profile/profile_manager.h"
#include "server_calls/http_manager.h"
#include "shop/daily/daily_bonus_controller.h"
#include "shop/offers.h"
#include "shop/store_manager.h"

namespace {

using Next = HomeQueues::Next;

int level() { return ProfileManager::Instance().getCurLevel(); }
const TableGameConfig& config() { return TableManager::getGameConfig(); }

/// True, and remembered, when at least so many milliseconds have passed since the last time.
bool isDueAgain(const char* key, int64_t interval) {
  // A missing key counts as time 0, so something never shown is long overdue. Asking also writes
  // the new time when the answer is yes, so callers put this last in their conditions; earlier, it
  // would use up the interval although another condition still kept the popup shut.
  if (!TimeUtil::isLongAgo(LocalStorage::GetLongOrDefault(key, 0), interval)) return false;
  LocalStorage::SetLong(key, TimeUtil::getTimeStamp());
  return true;
}

/// Whoever has just bought something is left in peace.
OfferPopup::Closed endsWithPurchase(Next next) {
  // After a purchase `next` is not called at all: the queue is stopped instead, so the popups
  // still waiting in it don't follow.
  return [next = std::move(next)](bool bought) {
    if (!bought) return next();
    if (auto home = GameController::Instance()->homeUIController) home->queues.stop();
  };
}

constexpr const char *LastFirstOffer = "lastFirstOfferShowTime", *LastWorldCupOffer = "worldCupOfferLastPopTime";

bool mayOfferFirstPurchase() {
  return level() >= config().first_offer_level && ProfileManager::Instance().getIapCount() < 1;
}

// Without a home screen there is no offer to speak of, so the answer is false.
bool isWorldCupOfferOn() {
  auto home = GameController::Instance()->homeUIController;
  return home && home->isWorldCupOfferShown();
}

}  // namespace

namespace offer_checks {

void removeAds(Next next) {
  if (!AdManager::Instance().checkShowRemoveAds("hall")) return next();
  RemoveAdsController::createAndPopup(std::move(next));
}

// The level must be beyond the unlock level, not just reach it: with an unlock at 10, the bonus
// first comes at level 11. A server time below 1 means no bonus, since the day can't be told
// without it.
void dailyBonus(Next next) {
  const int64_t now = ServerClock::Instance().now();
  // Whoever has started without a network may have one by now: then his gift comes when he arrives the next time.
  if (now < 0 && NetworkUtil::isNetworkConnected()) HttpManager::Instance()->ReFetchServerTime();
  bool due = level() > config().daily_bonus_unlock && now >= 1 && ProfileManager::Instance().getIsClaimReward() != 1;
  // Only the chosen branch is evaluated, so `next` is still whole when it is called directly.
  due ? DailyBonusController::createAndPopup(std::move(next)) : next();
}

// --- when the game begins ---

void firstPurchaseAtLogin(Next next) {
  if (!mayOfferFirstPurchase() || !isDueAgain(LastFirstOffer, config().first_offer_pop_interval)) return next();
  FirstPurchaseController::createAndPopup(endsWithPurchase(std::move(next)));
}

void comboAtLogin(Next next) {
  if (level() < config().combo_offer_level || !StoreManager::Instance().canShowComboPack() ||
      !isDueAgain("lastComboOfferShowTime", config().combo_offer_pop_interval))
    return next();
  OfferComboController::createAndPopup(endsWithPurchase(std::move(next)));
}

void piggyBankAtLogin(Next next) {
  constexpr const char* LastDay = "piggyBankPop";
  // The day is written only when the popup opens, so a bank that isn't full yet doesn't use up
  // today's turn.
  if (level() < config().piggyBankStartLevel || !PiggyBankController::isFull() ||
      !TimeUtil::isNewDay(LocalStorage::GetInt(LastDay)))
    return next();
  LocalStorage::SetInt(LastDay, TimeUtil::getDaysOfToday());
  PiggyBankController::createAndPopup(std::move(next));
}

void worldCupAtLogin(Next next) {
  // A stored time of 0 means the offer has never opened after a won level; login waits for that
  // first showing, which writes the time.
  if (!isWorldCupOfferOn() || LocalStorage::GetLongOrDefault(LastWorldCupOffer, 0) <= 0 ||
      !isDueAgain(LastWorldCupOffer, TimeUtil::MILLISECS_PER_DAY + 1))
    return next();
  WorldCupOfferController::createAndPopup(std::move(next));
}

// --- after a won level ---

void firstPurchaseAtFinishLevel(Next next) {
  if (!mayOfferFirstPurchase() || LocalStorage::GetInt("firstPurchasePopOnce") >= 1) return next();
  // Starts the login check's interval anew, so the same offer doesn't return at the next start.
  LocalStorage::SetLong(LastFirstOffer, TimeUtil::getTimeStamp());
  // Here the queue goes on whether or not something was bought, unlike at login.
  FirstPurchaseController::createAndPopup([next = std::move(next)](bool) { next(); });
}

void comboAtFinishLevel(Next next) {
  constexpr const char* Once = "comboOfferPopOnce";
  if (!StoreManager::Instance().canShowComboPack() || LocalStorage::GetInt(Once) > 0) return next();
  LocalStorage::SetInt(Once, 1);
  OfferComboController::createAndPopup(endsWithPurchase(std::move(next)));
}

void piggyBankAtFinishLevel(Next next) {
  constexpr const char* Once = "piggyBankGuide";
  // Opens once, as soon as the level is reached, and doesn't ask whether the bank is full as the
  // login check does.
  if (level() < config().piggyBankStartLevel || LocalStorage::GetBool(Once)) return next();
  LocalStorage::SetBool(Once, true);
  PiggyBankController::createAndPopup(std::move(next));
}

void worldCupAtFinishLevel(Next next) {
  constexpr const char* Once = "worldCupOfferPopOnce";
  if (!isWorldCupOfferOn() || LocalStorage::GetBool(Once)) return next();
  LocalStorage::SetBool(Once, true);
  // Besides delaying the login check, this time is what allows it to open at all.
  LocalStorage::SetLong(LastWorldCupOffer, TimeUtil::getTimeStamp());
  WorldCupOfferController::createAndPopup(std::move(next));
}

}  // namespace offer_checks
