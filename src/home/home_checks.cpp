#include "activities/activity_manager.h"
#include "home/home_queues.h"
#include "home/offer_checks.h"

namespace {

void checkActivityExpired(HomeQueues::Next next) {
  ActivityManager::Instance().checkActivityExpired();
  next();
}

}  // namespace

/// What stands behind each name in the queues. A feature adds its line, and calls what its own room offers.
std::map<std::string, HomeQueues::Check, std::less<>>& HomeQueues::checks() {
  static std::map<std::string, Check, std::less<>> checks{
      {"checkActivityExpired", checkActivityExpired},
      {"checkActivityExpiredOnReturnHome", checkActivityExpired},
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
  return checks;
}
