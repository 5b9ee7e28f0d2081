#include "home/home_queues.h"

#include "activities/activity_manager.h"
#include "engine/input/input.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "ui/core/ui_manager.h"

/// In the shop or the rankings: what opens there hides them, and a lesson points at what they hide.
static bool isOnAnotherTab() {
  const Ref<HomeUIController> home = GameController::Instance()->homeUIController;
  return home && home->BottomIndex() != HomeUIController::MainPageIndex;
}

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
      {"waitForTheWay"},
      {"checkBattlePassFinishAtLogin"},  // the game may have been left open: nothing new begins before
      {"checkMergeFinishAtLogin"},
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
      {"waitForTheWay"},
      {"checkBattlePassFinishAtLogin"},  // the game may have been left open: nothing new begins before
      {"checkMergeFinishAtLogin"},
      {"checkRemoveAdsOnReturnHome"},
      {"checkQuestOnReturnHome", When::AfterFailure},
      {"checkJungleQuestFinishLevel", When::AfterBreak},
      {"checkTempleRunOnReturnHome"},
      {"checkCollectInfo", When::AfterBreak},
      {"checkOtherActivityCollect", When::AfterBreak},
      {"checkDailyBonusUnlock"},
      {"checkBattlePassOnReturnHome"},
      {"checkRaceResultOnReturnHome"},
      {"CheckWeeklyQuestOnReturnHome"},
      {"checkActivityExpiredOnReturnHome"},
      {"checkFirstShowMergePopOnReturnHome"},
      {"checkShowWinStreakStartPopup"},
      {"checkShowWinStreakFinishPopup"},
      {"checkWinStreakEntranceAnim"},
      {"checkShowMultiTierMainPopup"},
      {"checkCollectActivityUnlock"},
  };
  return kind == Kind::Login ? Login : kind == Kind::LevelFinish ? LevelFinish : ReturnHome;
}

void HomeQueues::run(Kind kind, bool levelFailed) {
  stop();
  _run = std::make_shared<Run>();
  _run->followsBroken = _wasBroken > 0;
  _wasBroken = 0;
  const bool isDue[] = {true, levelFailed, _run->followsBroken};  // by `When`
  for (const Step& step : order(kind)) {
    if (isDue[size_t(step.when)]) _run->left.push_back(step.name);
  }
  next(_run);
}

void HomeQueues::stop() {
  std::shared_ptr<Run> broken = std::exchange(_run, nullptr);
  if (!broken) return;
  _wasBroken = 1;
  ActivityManager::Instance().checkActivityExpired();  // what begins or ends does so without being shown
}

bool HomeQueues::hurryOn(std::function<void()> play) {
  if (!_run || !_run->followsBroken || isOnAnotherTab()) return false;
  _run = std::make_shared<Run>(*_run);  // what only leaps or hops just now has lost its queue, and holds up nobody
  std::erase(_run->left, std::string_view("waitForTheWay"));
  _run->play = std::move(play);
  _run->playSince = gameClock().realSeconds();
  _run->pagesBefore = UIManager::Instance()->countOpened();
  next(_run);
  return true;
}

bool HomeQueues::isPlayWanted() const {
  return _run && _run->play && UIManager::Instance()->countOpened() == _run->pagesBefore;
}

void HomeQueues::forgetPlay() {
  if (_run) _run->play = nullptr;
}

/// Nothing opens between a press on "Play" and its release. A finger that only rests somewhere, or that was lost, holds
/// nothing up.
bool HomeQueues::waitsForFinger(const Run& run) {
  constexpr double LongestPress = 2;
  const double resting = std::max(run.playSince, gameClock().realSeconds() - LongestPress);
  return std::ranges::any_of(input().touches(), [resting](const Touch& finger) {
    return finger.phase != TouchPhase::Ended && finger.since > resting;
  });
}

void HomeQueues::next(std::shared_ptr<Run> run) {
  if (!run || run != _run) return;
  auto screens = UIManager::Instance();
  if (!isPlayWanted()) run->play = nullptr;
  // The player has gone somewhere meanwhile, or is about to.
  if (screens->getPopupCount() > 0 || isOnAnotherTab() || waitsForFinger(*run)) {
    after(0, [this, waiting = std::weak_ptr(run)] {
      if (auto run = waiting.lock()) next(run);
    });
    return;
  }
  while (!run->left.empty()) {
    const char* name = run->left.front();
    run->left.pop_front();
    if (auto found = checks().find(name); found != checks().end() && found->second)
      return found->second([this, run = std::weak_ptr(run)] { next(run.lock()); });
  }
  _run = nullptr;
  ActivityManager::Instance().checkActivityExpired();  // what has shown its end makes way for the next
  if (run->play) run->play();
}
