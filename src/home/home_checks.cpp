#include "activities/activity_manager.h"
#include "activities/event_kinds.h"
#include "engine/time/timers.h"
#include "home/game_controller.h"
#include "home/home_queues.h"
#include "home/home_ui_controller.h"
#include "home/offer_checks.h"

namespace {

using Next = HomeQueues::Next;

HomeUIController& home() { return *GameController::Instance()->homeUIController; }

Routine goOnAfterTheWay(Next next) {
  constexpr double Counted = 0.3;  // and the last sparks are gone
  co_await until([] { return !home().isWayMoving(); });
  co_await seconds(Counted);
  next();
}

/// First the way hops on to the next level and the coins of the last one land: whatever opens would hide both.
void waitForTheWay(Next next) {
  home().isWayMoving() ? void(run(Ref(&home()), goOnAfterTheWay(std::move(next)))) : next();
}

void checkActivityExpired(Next next) {
  ActivityManager::Instance().checkActivityExpired();
  next();
}

/// Each event whose icon has something to show. Some wait until an earlier one has leapt.
void checkOtherActivityCollect(Next next) {
  constexpr float Turn = 0.24f;
  auto all = std::make_shared<EntranceAnimations>(std::move(next));
  int leaps = 0;
  for (const EventKind& kind : eventKinds()) {
    ActivityBase* activity = kind.leap.isShown ? ActivityManager::Instance().getActivityByType(kind.type) : nullptr;
    if (!activity || !home().getActivityEntrance(activity->getActivityId())) continue;
    if (kind.leap.onlyWithGain && activity->getChangedValue() <= 0) continue;
    const float delay = kind.leap.inTurn ? Turn * float(leaps++) : 0;
    EntranceAnimations::play(all, activity->getActivityId(), 1, delay, [activity = Ref(activity)] {
      if (activity) activity->clearChangedValue();
    });
  }
  EntranceAnimations::wait(all);
}

std::map<std::string, HomeQueues::Check, std::less<>> allChecks() {
  std::map<std::string, HomeQueues::Check, std::less<>> checks{
      {"waitForTheWay", waitForTheWay},
      {"checkActivityExpired", checkActivityExpired},
      {"checkActivityExpiredOnReturnHome", checkActivityExpired},
      {"checkOtherActivityCollect", checkOtherActivityCollect},
      {"checkDailyBonusAtLogin", offer_checks::dailyBonus},
      {"checkDailyBonusUnlock", offer_checks::dailyBonus},
      {"checkRemoveAdsPop", offer_checks::removeAds},
      {"checkRemoveAdsAtFinishLevel", offer_checks::removeAds},
      {"checkRemoveAdsOnReturnHome", offer_checks::removeAds},
      {"checkFirstPurchasePop", offer_checks::firstPurchaseAtLogin},
      {"checkComboOfferPop", offer_checks::comboAtLogin},
      {"checkPopPiggyBankAtLogin", offer_checks::piggyBankAtLogin},
      {"checkWorldCupOfferPopAtLogin", offer_checks::worldCupAtLogin},
      {"checkFirstPurchasePopAtFinishLevel", offer_checks::firstPurchaseAtFinishLevel},
      {"checkComboPopAtFinishLevel", offer_checks::comboAtFinishLevel},
      {"checkPiggyBankPop", offer_checks::piggyBankAtFinishLevel},
      {"checkWorldCupOfferPop", offer_checks::worldCupAtFinishLevel},
  };
  for (const EventKind& kind : eventKinds()) {
    for (const HomeCheck& check : kind.homeChecks)
      checks[check.name] = [run = check.run](Next next) { run(home(), std::move(next)); };
  }
  return checks;
}

}  // namespace

/// What stands behind each name in the queues: what a feature's own room offers, and the checks of every event.
std::map<std::string, HomeQueues::Check, std::less<>>& HomeQueues::checks() {
  static std::map<std::string, Check, std::less<>> checks = allChecks();
  return checks;
}
