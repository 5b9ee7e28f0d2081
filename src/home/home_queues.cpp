#include "home/home_queues.h"

#include <memory>

#include "activities/activity_manager.h"
#include "foundation/event_params.h"

const std::vector<HomeQueues::Step>& HomeQueues::order(Kind kind) {
  static const std::vector<Step> Login{
      {"checkBattlePassFinishAtLogin"},
      {"checkMergeFinishAtLogin"},
      {"checkQuestResultAtLogin"},
      {"checkTempleRunAtLogin"},
      {"checkCollectInfoAtLogin"},
      {"checkRaceResultAtLogin"},
      {"CheckWeeklyQuestAtLogin"},
      {"checkDailyBonusAtLogin"},
      {"checkFirstPurchasePop"},
      {"checkComboOfferPop"},
      {"checkRemoveAdsPop"},
      {"checkPopPiggyBankAtLogin"},
      {"checkShowMergeMultiTier"},
      {"checkShowMergePass"},
      {"checkShowWinStreakFinishPopup"},
      {"checkShowMultiTierMainPopup"},
      {"checkShowPinballMainPopupAtLogin"},
      {"checkShowPinballOfferPopupAtLogin"},
      {"checkWorldCupOfferPopAtLogin"},
  };
  static const std::vector<Step> LevelFinish{
      {"checkRemoveAdsAtFinishLevel"},
      {"checkFirstPurchasePopAtFinishLevel"},
      {"checkComboPopAtFinishLevel"},
      {"checkJungleQuestFinishLevel"},
      {"checkTempleRunAtFinishLevel"},
      {"checkActivityExpired"},
      {"checkCollectInfo"},
      {"checkOtherActivityCollect"},
      {"checkJungleQuestJoin"},
      {"checkBattlePass"},
      {"checkPiggyBankPop"},
      {"checkWorldCupOfferPop"},
      {"checkVipPop"},
      {"checkRaceAtFinishLevel"},
      {"CheckWeeklyQuestOnFinishLevel"},
      {"checkDailyBonusUnlock"},
      {"checkShowWinStreakStartPopup"},
      {"checkShowWinStreakMainPopup"},
      {"checkShowWinStreakFinishPopup"},
      {"checkShowMultiTierMainPopup"},
      {"checkFirstShowMergePop"},
      {"checkShowPinballMainPopup"},
      {"checkCollectActivityUnlock"},
  };
  static const std::vector<Step> ReturnHome{
      {"checkRemoveAdsOnReturnHome"},       {"checkQuestOnReturnHome", true},       {"checkTempleRunOnReturnHome"},
      {"checkBattlePassOnReturnHome"},      {"checkRaceResultOnReturnHome"},        {"CheckWeeklyQuestOnReturnHome"},
      {"checkActivityExpiredOnReturnHome"}, {"checkFirstShowMergePopOnReturnHome"}, {"checkShowWinStreakStartPopup"},
      {"checkShowWinStreakFinishPopup"},    {"checkWinStreakEntranceAnim"},         {"checkShowMultiTierMainPopup"},
      {"checkCollectActivityUnlock"},
  };
  return kind == Kind::Login ? Login : kind == Kind::LevelFinish ? LevelFinish : ReturnHome;
}

void HomeQueues::run(Kind kind, bool levelFailed) {
  queue(kind).clear();
  for (const Step& step : order(kind)) {
    if (levelFailed || !step.onlyAfterFailure) queue(kind).push_back(step.name);
  }
  next(kind);
}

void HomeQueues::next(Kind kind) {
  while (!queue(kind).empty()) {
    std::string name = std::move(queue(kind).front());
    queue(kind).pop_front();
    if (auto found = checks().find(name); found != checks().end() && found->second)
      return found->second([this, kind] { next(kind); });
  }
  end(kind);
}

void HomeQueues::end(Kind kind) {
  if (kind == Kind::Login) ActivityManager::Instance().checkActivityExpired();
  if (kind == Kind::LevelFinish) levelFinishKey = 0;
}

// --- event icons after a win ---

void EntranceAnimations::play(const std::shared_ptr<EntranceAnimations>& all, int activityId, int doubleRewardFactor,
                              float delay, std::function<void()> ended) {
  ++all->otherActivityNum;
  ActivityParam request;
  request.activityId = activityId;
  request.doubleRewardFactor = doubleRewardFactor;
  request.delay = delay;
  request.onAnimFinish = [all, ended = std::move(ended), once = std::make_shared<bool>(false)] {
    if (std::exchange(*once, true)) return;
    if (ended) ended();
    all->onOtherActivityFinishCollect();
  };
  EventManager::Instance().TriggerEvent(EventKeys::ActivityValueChanged, request);
}

void EntranceAnimations::wait(const std::shared_ptr<EntranceAnimations>& all) { all->onOtherActivityFinishCollect(); }

void EntranceAnimations::onOtherActivityFinishCollect() {
  if (--otherActivityNum == 0) _finished();
}
