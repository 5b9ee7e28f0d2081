/*
 * Runs a rewarded video from the request to the answer its caller waits for. showRewardVideo
 * stores the callback, marks an ad as showing and locks touches; the ad service later reports
 * whether the reward was earned. An earned reward goes through onRewardVideoClose, which also does
 * the bookkeeping, and both outcomes end in answerReward. The shared state is that of the one
 * AdManager, so one rewarded ad can be under way at a time.
 */
#include "ads/ad_manager.h"
#include "analytics/adjust_manager.h"
#include "analytics/log_manager.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "foundation/time_util.h"
#include "zorbel/ads/ad_service.h"

using Zorbel::Ads::Core::AdService;

namespace {

using Type = AdManager::RewardAdType;

/// As reports name what an ad was watched for. The wheel shares its number with the rocket.
constexpr std::pair<Type, const char*> PlacementNames[] = {
    {Type::Common, "Common"},
    {Type::Revive, "Revive"},
    {Type::UnlockSlot, "UnlockSlot"},
    {Type::FreeCoinPop, "FreeCoinPop"},
    {Type::Energy, "Energy"},
    {Type::BuyBoosterDrill, "BuyBoosterDrill"},
    {Type::BuyBoosterHammer, "BuyBoosterHammer"},
    {Type::BuyBoosterBroom, "BuyBoosterBroom"},
    {Type::BuyBoosterRocket, "BuyBoosterRocket"},
    {Type::DailyBonus, "DailyBonus"},
    {Type::LevelMultiple, "LevelMultiple"},
    {Type::BattlePass, "BattlePass"},
    {Type::DailyReward, "DailyReward"},
    {Type::FREE_MULTITIERS_ITEM, "FREE_MULTITIERS_ITEM"},
    {Type::merge_iaa_tiers, "merge_iaa_tiers"},
    {Type::home_reward_coins, "home_reward_coins"},
    {Type::game_reward_coins, "game_reward_coins"},
    {Type::shop_reward_coins, "shop_reward_coins"},
    {Type::revive_reward_coins, "revive_reward_coins"},
    {Type::booster_reward_coins, "booster_reward_coins"},
    {Type::game_more_time, "game_more_time"},
    {Type::game_add_10_seconds, "game_add_10_seconds"},
};

// The first match wins, so a type sharing its number with an earlier entry gets that entry's name.
// A type not in the table is reported by its number.
std::string placementName(Type adType) {
  for (auto [type, name] : PlacementNames) {
    if (type == adType) return name;
  }
  return std::to_string(int(adType));
}

}  // namespace

// The type plays no part: one answer holds for every placement. The service is asked only once
// isInit is set.
bool AdManager::isRVReady(RewardAdType) const { return !debugNoAd && isInit && AdService::IsRewardedAdReady(); }

// On false nothing has been stored and closeCB will not be called, so the caller has to deal with
// the refusal itself.
bool AdManager::showRewardVideo(RewardAdType adType, Callback closeCB, const std::string& from) {
  if (!isRVReady(adType) || isBusy()) return false;
  // The callback, the flag and the lock are set before the service is asked, since its answer uses
  // them.
  _closeCallback = std::move(closeCB);
  adFrom = from;
  _adShowing = true;
  _untilAnswer = std::make_unique<TouchLock>();
  AdService::ShowRewardedAd([adType](bool earned) {
    AdManager& ads = Instance();
    if (earned) return ads.onRewardVideoClose("", 1, placementName(adType));
    // An unearned ad takes the short way: no time stamp, no count and no report.
    ads._adShowing = false;
    ads.answerReward(false);
  });
  tell(AdTookOver());
  return true;
}

void AdManager::answerReward(bool earned) {
  // Touches are freed before the callback runs, so whatever it opens can be used.
  _untilAnswer.reset();
  // Taken out first: it may start the next ad.
  if (Callback callback = std::exchange(_closeCallback, nullptr)) callback(earned);
}

void AdManager::onRewardVideoClose(const std::string&, int rewardStatus, const std::string& placement) {
  constexpr int Earned = 1;
  _adShowing = false;
  lastADShowTime = TimeUtil::getTimeStampUTC();
  if (videoRefreshInterCd) lastShowInterstitialTime = lastADShowTime;
  _interNormalCapInfo.watchVideo();
  // Cleared before the callback is answered; done later, it would wipe the source of an ad which
  // that callback starts.
  adFrom.clear();
  if (rewardStatus != Earned) return answerReward(false);
  EventManager::Instance().TriggerEvent(EventKeys::LoadAdOver);
  // The player is answered before the ad is counted, so inside the callback AdTotals still gives
  // the former number.
  answerReward(true);
  AdTotals::Instance().addRewarded();
  AdjustManager::logAdWatched("rewarded");
  LogManager::Instance().logAdStart("", "", "", placement);
  tell(QuestTaskDone(WEEKLY_QUEST_WATCH_AD, 1));
}

void AdManager::setRewardedAdInfo(const Json& json) {
  // The new record is in place before the event goes out, so listeners read the new offers.
  rewardedAdInfo = RewardedAdInfo(json);
  EventManager::Instance().TriggerEvent(EventKeys::RewardedAdInfoUpdate);
}
