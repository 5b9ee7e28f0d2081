/*
 * Plays rival events in a simulated game and photographs their pages, once for each shape of
 * screen. The test comes on Monday, Wednesday and Saturday at noon, brings an event into the state
 * that a page needs, and hands show a function that opens the page. show waits, takes the picture
 * and then calls leave until home is reached. The order matters, since wins and tasks pile up in
 * an activity from one picture to the next.
 */
#include "activities/activity_manager.h"
#include "activities/jungle_quest/quest_popups.h"
#include "activities/jungle_quest/quest_river.h"
#include "activities/race/race_main_controller.h"
#include "activities/race/race_popups.h"
#include "activities/race/race_strip.h"
#include "activities/temple_run/temple_run_popups.h"
#include "activities/weekly_quest/weekly_quest_popups.h"
#include "ads/ad_manager.h"
#include "engine/http/http.h"
#include "foundation/time_util.h"
#include "game/photographed_world.h"
#include "profile/owed_reward.h"
#include "puzzle/screens/level_complete_controller.h"
#include "ui/guide/ui_guider.h"

/// Every screen of the rivals' events on each shape of screen, left as pictures, with a way out of each.
class RivalScreens : public PhotographedWorld<>, public testing::WithParamInterface<glm::ivec2> {
 protected:
  // Day 0 of the clock, 1 January 1970, was a Thursday; 20829 days are 2975 weeks and 4 days,
  // hence a Monday. Adding 2 days gives Wednesday, adding 5 gives Saturday.
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Monday = 20829 * Day;
  void SetUp() override {
    PhotographedWorld::SetUp();
    holdDevice(GetParam());
  }
  void comeAt(int64_t time) {
    startAgainAt(time);
    atLevel(60);
    GuideUtil::SetGuideFinished(GuideStep::GuideBattlePass);
    ASSERT_TRUE(isBackHome());
  }
  static void settle() {
    // At least 3 frames pass, so that a request which starts a little late is still waited for.
    // After that it ends once no request is open, or at 300 frames.
    for (int frame = 0; frame < 300 && (frame < 3 || countOpenRequests() > 0); ++frame) step();
  }
  // Takes one step towards home, so show repeats it. It needs a page on top or a lesson running,
  // which the loop in show checks first.
  static void leave() {
    if (UIGuider::Instance().inGuide) {  // a lesson that the home screen gives by the way
      tap(screenPointOf(*UIGuider::Instance().getOrCreateDialogGuide3()->object().find("content/button")));
      return step(60);
    }
    if (on<LevelCompleteController>()) return void(press("body/next"));
    onTop()->handleEscapeClose();
    tap(glm::vec2(GetParam()) / 2.0f);
  }
  /// Home itself, where nothing is to open.
  void show(const std::string& name, const std::function<void()>& open, int frames = 100) {
    SCOPED_TRACE(name);
    if (open) open();
    settle();
    step(frames);
    // Any function that is given, even an empty one, demands a page in front; only {} lets home
    // itself be photographed.
    EXPECT_TRUE(UIManager::Instance()->frontPopup() || !open);
    photograph(format("{0}_{1}", name, GetParam().x));
    // After twelve tries it gives up, so a page that cannot be left fails the check below instead
    // of hanging the test.
    for (int i = 0; i < 12 && (onTop() || UIGuider::Instance().inGuide); ++i) leave();
    EXPECT_TRUE(isBackHome());
  }
};

TEST_P(RivalScreens, AreWhole) {
  comeAt(Monday + Day / 2);
  show("rivals_home_monday", {});
  QuestActivity& quest = *QuestActivity::getQuestActivity();
  show("quest_start", [&] { QuestActivityStartController::createAndPopup(quest, {}, "click"); });
  quest.startQuest();
  show("quest_guide", [&] { QuestActivityMainController::createAndPopup({}); });
  show("quest_main", [&] { QuestActivityMainController::createAndPopup({}); });
  for (int won = 0; won < 3; ++won) quest.enterLevel(), QuestActivity::cacheWinInfo(), quest.finishLevel();
  show("quest_hop", [&] { QuestActivityMainController::createAndPopup({}); }, 80);
  // Opened outside show, so that the page stays up while the arrow is measured. The empty function
  // below then photographs this same page and leaves it.
  QuestActivityMainController::createAndPopup({});
  step(60);
  const auto* river = on<QuestActivityMainController>();
  ASSERT_TRUE(river);
  EXPECT_NEAR(river->arrowNode->position().x, river->heads[0]->position().x, 0.01f) << "the arrow marks the player";
  show("quest_hopped", [] {});
  show("quest_failed",
       [&] { QuestActivityFailedController::createAndPopup(gameClock().utcMilliseconds() + 100000, {}); });
  show("quest_end", [&] { QuestActivityEndController::createAndPopup({}); });
  // Four more wins on top of the three above make seven before the finish page is shown.
  for (int won = 3; won < 7; ++won) quest.enterLevel(), QuestActivity::cacheWinInfo(), quest.finishLevel();
  show("quest_finish", [&] { QuestActivityFinishController::createAndPopup(quest, {}); }, 200);

  WeeklyQuestActivity& weekly = *WeeklyQuestActivity::getCurrent();
  show("weekly_main", [&] { WeeklyQuestController::CreateAndPopup(weekly, {}); });
  for (int task = 1; task <= 25; ++task) ActivityManager::Instance().DealWeeklyQuest({{task, 20}});
  show("weekly_done", [&] { WeeklyQuestController::CreateAndPopup(weekly, {}); });
  show("weekly_chest", [&] {
    WeeklyQuestRewardController::createAndPopup(
        {0, 2, 0}, std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Coin, 50}}, "quest"), 1, {});
  });

  comeAt(Monday + 2 * Day + Day / 2);
  RaceActivity& race = *RaceActivity::getRaceActivity();
  show("race_start", [&] { RaceStartController::createAndPopup(race, {}, "click"); });
  show("race_search", [&] { RaceMainController::createAndPopup(race, {}, true); }, 60);
  ASSERT_TRUE(until([&] { return race.getStatus() == RaceActivity::Racing; })) << "rivals are found";
  // Day / 24 is one hour of game time, which passes before the player's own wins are counted.
  gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + Day / 24);
  for (int won = 0; won < 3; ++won) RaceActivity::levelWin(1);
  show("race_course", [&] { RaceMainController::createAndPopup(race, {}, false); });
  home().onClickPlay();
  ASSERT_TRUE(until(inLevel));
  AdManager::Instance().removeAd();  // below the strip its sea goes on
  // The strip comes from winning a level that was entered from home, not from a page created by
  // hand.
  show("race_strip", [&] { game().OnGameWin(0); }, 300);
  while (!race.goalComplete()) RaceActivity::levelWin(1);
  show("race_won", [&] { RaceMainController::createAndPopup(race, {}, false); }, 90);

  comeAt(Monday + 5 * Day + Day / 2);
  TempleRunActivity& run = *TempleRunActivity::getTempleRunActivity();
  show("temple_start", [&] { TempleRunStartController::createAndPopup(run, {}); });
  for (int won = 0; won < 3; ++won) TempleRunActivity::levelWin(1), settle();
  ASSERT_EQ(run.getStatus(), TempleRunActivity::Joined);
  show("temple_main", [&] { TempleRunMainController::createAndPopup(run, {}); });
  show("rivals_home_saturday", {});
}

INSTANTIATE_TEST_SUITE_P(OnAll, RivalScreens, EachShape);
