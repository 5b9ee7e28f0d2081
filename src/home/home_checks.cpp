#include "activities/activity_manager.h"
#include "activities/collect/collect_activity.h"
#include "activities/collect/collect_popups.h"
#include "activities/jungle_quest/quest_popups.h"
#include "activities/pass/pass_lesson.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "activities/race/race_activity.h"
#include "activities/temple_run/temple_run_activity.h"
#include "activities/tiers/multi_tier_activity.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "foundation/event_manager.h"
#include "home/game_controller.h"
#include "home/home_queues.h"
#include "home/home_ui_controller.h"
#include "home/merge_checks.h"
#include "home/offer_checks.h"
#include "home/pinball_checks.h"
#include "home/streak_checks.h"
#include "profile/profile_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/guide/ui_guider.h"

namespace {

using Next = HomeQueues::Next;

HomeUIController& home() { return *GameController::Instance()->homeUIController; }

void checkActivityExpired(Next next) {
  ActivityManager::Instance().checkActivityExpired();
  next();
}

// --- the hunt for keys ---

/// First the way hops on to the next level, which the keys would hide.
Routine showKeys(Next next) {
  auto lock = std::make_unique<TouchLock>();
  co_await until([] { return !home().isWayMoving(); });
  lock = nullptr;
  home().collectInfoController->collectTarget(std::move(next));
}

void checkCollectInfo(Next next) {
  const CollectActivity* hunt = CollectActivity::getActivity();
  if (!hunt || hunt->getUnshownKeys() == 0) return home().collectInfoController->collectTarget(std::move(next));
  run(&home(), showKeys(std::move(next)));
}

/// The hunt introduces itself once.
void checkCollectActivityUnlock(Next next) {
  CollectActivity* hunt = CollectActivity::getActivity();
  if (!hunt || hunt->getActivityData()->isShowCollectActivityWinPopup == 1) return next();
  hunt->getActivityData()->isShowCollectActivityWinPopup = 1;
  hunt->saveToLocal();
  CollectActivityWinController::createAndPopup(*hunt, std::move(next));
}

// --- icons that show what a level has brought ---

/// Each event whose icon has news, in this order. Some wait until an earlier one has leapt.
void checkOtherActivityCollect(Next next) {
  constexpr float Turn = 0.24f;
  struct Event {
    int type;
    bool onlyWithGain, startsALeap, waitsForOthers;
  };
  static constexpr Event Events[] = {
      {ActivityType::BATTLE_PASS, true, true, false}, {ActivityType::Race, true, false, false},
      {ActivityType::TEMPLE_RUN, true, false, false}, {ActivityType::WinStreak, false, false, false},
      {ActivityType::Pinball, false, true, true},     {ActivityType::Merge, false, false, true}};
  auto all = std::make_shared<EntranceAnimations>(std::move(next));
  int leaps = 0;
  for (const Event& event : Events) {
    ActivityBase* activity = ActivityManager::Instance().getActivityByType(event.type);
    if (!activity || !home().getActivityEntrance(activity->getActivityId())) continue;
    if (event.onlyWithGain && activity->getChangedValue() <= 0) continue;
    const float delay = event.waitsForOthers ? Turn * float(leaps) : 0;
    leaps += event.startsALeap;
    EntranceAnimations::play(all, activity->getActivityId(), 1, delay, [activity = Ref(activity)] {
      if (activity) activity->clearChangedValue();
    });
  }
  EntranceAnimations::wait(all);
}

// --- the pass ---

void checkBattlePassFinishAtLogin(Next next) {
  BattlePassActivity* pass = BattlePassActivity::getFinishActivity();
  pass ? pass->showFinishPopup(std::move(next)) : next();
}

/// Points at the icon of the first pass that a player has, and leads on into it.
Routine showThePass(Ref<Object> icon, Next next) {
  UIGuider::Instance().inGuide = true;
  auto lock = std::make_unique<TouchLock>();
  co_await seconds(0.5);
  lock = nullptr;
  co_await teachPass(icon, {"", 0, {0, 0}, {0, -1.5f}, {0, -40}});
  BattlePassActivity* pass = BattlePassActivity::getBattlePassActivity();
  pass ? pass->openActivityMain(std::move(next), "auto") : next();
}

void checkBattlePassOnReturnHome(Next next) {
  BattlePassActivity* pass = BattlePassActivity::getBattlePassActivity();
  if (!pass) return next();
  if (pass->getStatus() == 1) return BattlePassStartController::createAndPopup(*pass, std::move(next));
  BattlePassActivity::buyBattlePass == 1 ? BattlePassMainController::celebratePurchase(std::move(next)) : next();
}

void checkBattlePass(Next next) {
  BattlePassActivity* pass = BattlePassActivity::getBattlePassActivity();
  const bool isNew = pass && pass->getStatus() == 1 && BattlePassActivity::GuideBattlePass == 1 &&
                     !GuideUtil::IsGuideFinished(GuideStep::GuideBattlePass);
  if (!isNew) return checkBattlePassOnReturnHome(std::move(next));
  GuideUtil::SetGuideFinished(GuideStep::GuideBattlePass);
  auto icon = home().getActivityEntrance(pass->getActivityId());
  if (!icon) return checkBattlePassOnReturnHome(std::move(next));
  BattlePassActivity::GuideBattlePass = 10;
  run(GameController::Instance()->homeUIController, showThePass(&icon->object(), std::move(next)));
}

// --- the chain of parcels ---

void checkShowMultiTierMainPopup(Next next) {
  MultiTierActivity* offer = MultiTierActivity::getActivity();
  offer && offer->isNeedAutoPop() ? offer->openActivityMain(std::move(next), "auto") : next();
}

// --- rivals ---

/// Opens an event's own popup, and the queue goes on when that is closed.
void open(ActivityBase* event, Next next) { event ? event->openActivityMain(std::move(next), "auto") : next(); }

void checkTempleRun(Next next) {
  TempleRunActivity* run = TempleRunActivity::getTempleRunActivity();
  open(run && run->isCompetitionEnd() ? run : nullptr, std::move(next));
}

RaceActivity* decidedRace() {
  if (RaceActivity* race = RaceActivity::getFinishedRaceActivity()) return race;
  RaceActivity* race = RaceActivity::getRaceActivity();
  return race && race->curRoundFinish() ? race : nullptr;
}
void checkRaceResult(Next next) { open(decidedRace(), std::move(next)); }

/// A race introduces itself on the level that opens it.
void checkRace(Next next) {
  RaceActivity* race = RaceActivity::getRaceActivity();
  const bool isNew = race && race->getStatus() == RaceActivity::Joinable &&
                     ProfileManager::Instance().getCurLevel() == race->getOpenLevel();
  open(isNew ? race : decidedRace(), std::move(next));
}
void checkRaceOnReturnHome(Next next) {
  EventManager::Instance().TriggerEvent(EventKeys::RefreshRank);
  checkRace(std::move(next));
}

/// The river shows how the last level has ended, and whom the treasure waits for.
void checkQuestResult(Next next) {
  QuestActivity* quest = QuestActivity::getQuestActivity();
  const bool hasWon = quest && quest->getQuestLevel() >= QuestActivity::Levels && !quest->isFinished();
  open(quest && (quest->hasResult() || hasWon) ? quest : nullptr, std::move(next));
}

void checkJungleQuestJoin(Next next) {
  QuestActivity* quest = QuestActivity::getQuestActivity();
  open(quest && quest->showReddot() ? quest : nullptr, std::move(next));
}

void checkQuestOnReturnHome(Next next) {
  QuestActivity* quest = QuestActivity::getQuestActivity();
  quest && quest->hasResult() ? checkQuestResult(std::move(next)) : checkJungleQuestJoin(std::move(next));
}

void rotateWeeklyQuest(Next next) {
  WeeklyQuestActivity::CheckActivityEnd();
  next();
}

void checkWeeklyQuestOnFinishLevel(Next next) {
  WeeklyQuestActivity::CheckActivityEnd();
  WeeklyQuestActivity* quest = WeeklyQuestActivity::getCurrent();
  const bool isNew = quest && quest->isOpen() && !quest->isStart() &&
                     ProfileManager::Instance().getCurLevel() == quest->getOpenLevel();
  open(isNew ? quest : nullptr, std::move(next));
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
      {"checkBattlePass", checkBattlePass},
      {"checkBattlePassFinishAtLogin", checkBattlePassFinishAtLogin},
      {"checkBattlePassOnReturnHome", checkBattlePassOnReturnHome},
      {"checkCollectActivityUnlock", checkCollectActivityUnlock},
      {"checkCollectInfo", checkCollectInfo},
      {"checkCollectInfoAtLogin", checkCollectInfo},
      {"checkOtherActivityCollect", checkOtherActivityCollect},
      {"checkMergeFinishAtLogin", merge_checks::finishAtLogin},
      {"checkShowMergeMultiTier", merge_checks::parcelsAtLogin},
      {"checkShowMergePass", merge_checks::passAtLogin},
      {"checkFirstShowMergePop", merge_checks::boardAtFinishLevel},
      {"checkFirstShowMergePopOnReturnHome", merge_checks::boardOnReturnHome},
      {"checkShowMultiTierMainPopup", checkShowMultiTierMainPopup},
      {"checkShowPinballMainPopupAtLogin", pinball_checks::boardAtLogin},
      {"checkShowPinballOfferPopupAtLogin", pinball_checks::offerAtLogin},
      {"checkShowPinballMainPopup", pinball_checks::boardAtFinishLevel},
      {"checkQuestResultAtLogin", checkQuestResult},
      {"checkJungleQuestFinishLevel", checkQuestResult},
      {"checkJungleQuestJoin", checkJungleQuestJoin},
      {"checkQuestOnReturnHome", checkQuestOnReturnHome},
      {"checkTempleRunAtLogin", checkTempleRun},
      {"checkTempleRunAtFinishLevel", checkTempleRun},
      {"checkTempleRunOnReturnHome", checkTempleRun},
      {"checkRaceResultAtLogin", checkRaceResult},
      {"checkRaceAtFinishLevel", checkRace},
      {"checkRaceResultOnReturnHome", checkRaceOnReturnHome},
      {"checkShowWinStreakStartPopup", streak_checks::start},
      {"checkShowWinStreakMainPopup", streak_checks::newTier},
      {"checkShowWinStreakFinishPopup", streak_checks::finish},
      {"checkWinStreakEntranceAnim", streak_checks::icon},
      {"CheckWeeklyQuestAtLogin", rotateWeeklyQuest},
      {"CheckWeeklyQuestOnFinishLevel", checkWeeklyQuestOnFinishLevel},
      {"CheckWeeklyQuestOnReturnHome", rotateWeeklyQuest},
  };
  return checks;
}
