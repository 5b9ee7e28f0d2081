/*
 * Plays the same four events through their pages: tests tap icons and buttons, win levels, move
 * the clock and compare what is shown and paid with the activity objects. RivalPlay runs whole
 * events from the home screen to the reward, each once with the local servers up to the end and
 * once with them stopped on the way. Rivals looks at single situations, some of which it sets up
 * by calling an activity or a page directly, and photographs several of them. Pages open, animate
 * and get their answers over many frames, so the tests wait with until() for a condition or run a
 * number of frames with step() before they look.
 */
#include "activities/event_play.h"
#include "activities/event_tips.h"
#include "activities/jungle_quest/quest_popups.h"
#include "activities/jungle_quest/quest_river.h"
#include "activities/race/race_main_controller.h"
#include "activities/race/race_popups.h"
#include "activities/race/race_strip.h"
#include "activities/temple_run/temple_run_popups.h"
#include "activities/weekly_quest/weekly_quest_popups.h"
#include "assets/locale_manager.h"
#include "foundation/happenings.h"
#include "game/local_servers.h"
#include "game/photographed_world.h"
#include "game/silent_server.h"
#include "profile/owed_reward.h"
#include "ui/widgets/tips.h"

/// The rivals' events as players meet them: from the icon on the home screen to the reward, by taps, with the clock
/// moved and with the game's own server; and once more with the server gone in the middle.
class RivalPlay : public EventPlay, public testing::WithParamInterface<bool> {
 protected:
  /// In half of the tests nobody answers from here on.
  void serverMayGo() {
    // The parameter is true for the run without a server. Each test picks the place of this call,
    // and all that follows it has to work without an answer.
    if (GetParam()) stopLocalServers();
  }
  void TearDown() override {
    if (GetParam()) logged();  // whatever was asked of a server that is gone
    EventPlay::TearDown();
  }
};

TEST_P(RivalPlay, ARaceIsSailedToItsChest) {
  comeAt(Monday + 2 * Day + 9 * Hour);
  tapIcon(ActivityType::Race);
  ASSERT_TRUE(until([] { return on<RaceStartController>(); }, 3));
  press("BasePopup/bg/go_btn_type/btn_green");
  RaceActivity& race = *RaceActivity::getRaceActivity();
  // The rivals come from the server, so the race must be running before the server may go. From
  // then on the wins are counted without it.
  ASSERT_TRUE(until([&] { return race.getStatus() == RaceActivity::Racing; }));
  serverMayGo();
  for (int won = 0; won < RaceActivity::RaceGoalLevel; ++won) winLevel();
  EXPECT_TRUE(race.goalComplete());
  ASSERT_TRUE(meets<RaceMainController>()) << "the course opens by itself";
  step(120);
  EXPECT_EQ(race.getSelfRank(), 1);
  // Both are read before the claim: the prize because the event is over afterwards, the money so
  // that whatever the won levels paid is not mixed up with the prize.
  const int money = coins(), prize = race.getRankReward(0).front().itemCount;
  ASSERT_TRUE(tap(on<RaceMainController>()->claimNode));
  ASSERT_TRUE(until([] { return on<RaceRewardController>(); }, 5));
  // Each tap is followed by 60 frames for the page to react. Ten taps are the limit, so a page
  // that never closes leads to a failed check and not to an endless loop.
  for (int i = 0; i < 10 && on<RaceRewardController>(); ++i) tap(Middle), step(60);
  EXPECT_EQ(coins(), money + prize);
  EXPECT_FALSE(RaceActivity::getRaceActivity()) << "it is over for this player";
}

TEST_P(RivalPlay, AHundredExplorersBecomeAFewWhoShare) {
  comeAt(Monday + 9 * Hour);
  tapIcon(ActivityType::JUNGLE_QUEST);
  ASSERT_TRUE(until([] { return on<QuestActivityStartController>(); }, 3));
  press("start/btn_start");
  // The quest has only just begun here, so its levels, the shrinking crowd and the prize must all
  // manage without a server.
  serverMayGo();
  QuestActivity& quest = *QuestActivity::getQuestActivity();
  for (int won = 0; won < QuestActivity::Levels; ++won) {
    EXPECT_EQ(quest.getQuestLevel(), won);
    winLevel();
  }
  ASSERT_TRUE(meets<QuestActivityFinishController>());
  // Read after the last level, so that coins earned in the levels do not count towards the share.
  const int money = coins(), share = quest.getPrize();
  EXPECT_GT(share, 800);
  // Held by a Ref, so that the loop below can go on asking whether the page is closing.
  Ref<QuestActivityFinishController> treasure = on<QuestActivityFinishController>();
  const Ref<QuestActivityMainController> river = UIManager::Instance()->FindUI<QuestActivityMainController>();
  // Up to 720 frames with a tap in every sixtieth, at most twelve taps. Going frame by frame lets
  // the loop stop as soon as the treasure begins to close, which is the moment when the river page
  // must not show.
  for (int i = 0; i < 720 && treasure && !treasure->isClosing(); ++i) i % 60 == 0 ? tap(Middle) : step();
  EXPECT_TRUE(!river || river->isClosing()) << "it doesn't flash up between the treasure and home";
  EXPECT_GE(coins(), money + share);
}

TEST_P(RivalPlay, TorchesAreCarriedFromWinToWinUntilTheWeekendIsOver) {
  comeAt(Monday + 5 * Day + 9 * Hour);
  tapIcon(ActivityType::TEMPLE_RUN);
  ASSERT_TRUE(until([] { return on<TempleRunStartController>(); }, 3));
  press("BasePopup/bg/go_btn_type/btn_green");
  ASSERT_TRUE(until(inLevel)) << "the invitation leads into a level";
  // The invitation has already opened a level, so it is won here by hand; winLevel() is used for
  // the later ones.
  game().OnGameWin(0);
  ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
  while (on<LevelCompleteController>()) press("body/next"), step(60);
  TempleRunActivity& run = *TempleRunActivity::getTempleRunActivity();
  // The first win is what joins the tournament, and that takes an answer. The server therefore
  // stays until the second win is through, and only the third may happen without it.
  ASSERT_TRUE(until([&] { return run.getStatus() == TempleRunActivity::Joined; }));
  winLevel();
  serverMayGo();
  winLevel();
  // Three wins in a row have moved the bet from index 0 to index 3 of the multiples, wherever the
  // server went.
  EXPECT_EQ(run.getBet(), run.getMultiples().at(3));
  EXPECT_GT(run.getScore(), 0);

  startAgainAt(Monday + 7 * Day + Hour);
  // Goes through whatever a new start shows before home, twenty steps at most.
  for (int i = 0; i < 20 && !atHome(); ++i) goOn();
  tapIcon(ActivityType::TEMPLE_RUN);
  ASSERT_TRUE(until([] { return on<TempleRunMainController>(); }, 3));
  // The activity is fetched again, since the run from before belongs to the game that was left.
  // Without a server the wait may run out, and the parameter excuses that.
  EXPECT_TRUE(until([] { return TempleRunActivity::getTempleRunActivity()->isCompetitionEnd(); }, 5) || GetParam());
  if (GetParam()) return;  // its end is settled when there is a server again
  const int money = coins();
  press("body/claimArea/btn_claim");
  for (int i = 0; i < 14 && onTop(); ++i) tap(Middle), step(60);
  EXPECT_GT(coins(), money);
  EXPECT_EQ(TempleRunActivity::getTempleRunActivity(), nullptr);
}

TEST_P(RivalPlay, TasksBecomeStarsAndStarsOpenChests) {
  comeAt(Monday + 9 * Hour);
  // The server may go before anything has been done, so counting, claiming and opening chests all
  // have to work on the device alone.
  serverMayGo();
  // Runs through the task kinds by their numbers, from the first of these two to the last, with an
  // amount meant to complete whatever task asks for them.
  for (int task = WEEKLY_QUEST_COLLECT_SCREW_RED; task <= WEEKLY_QUEST_USE_GOLD; ++task)
    ActivityManager::Instance().DealWeeklyQuest({{task, 9999}});
  step(400);
  tapIcon(ActivityType::WeeklyQuest);
  ASSERT_TRUE(until([] { return on<WeeklyQuestController>(); }, 3));
  WeeklyQuestActivity& quest = *WeeklyQuestActivity::getCurrent();
  // The number of rows to visit is fixed before the first claim, because the count falls with each
  // one.
  const int waiting = quest.GetUnclaimedQuestCount(), money = coins();
  ASSERT_GT(waiting, 3);
  for (int row = 0; row < waiting; ++row) {
    while (onTop() && !on<WeeklyQuestController>()) tap(Middle);  // a chest has opened
    // Fetched anew for every row, as a chest may have covered the page in between. The loop relies
    // on the claimable tasks filling the first rows and on a claimed row keeping its index.
    RecyclingList& list = *on<WeeklyQuestController>()->list;
    // The row is scrolled into view and given 20 frames before its button is looked up, so that
    // the tap lands on a row that is really there.
    list.scrollToItem(row, 0.1);
    step(20);
    Button* claim = list.rowOf(row)->root->getBelow<Button>();
    ASSERT_TRUE(claim) << row;
    tap(&claim->object());
    step(60);
  }
  EXPECT_EQ(quest.GetUnclaimedQuestCount(), 0);
  EXPECT_GT(coins(), money);
}

class Rivals : public PhotographedWorld<EventPlay> {
 protected:
  /// In a race whose others have sailed for fourteen hours.
  void raceBehindOthers() {
    comeAt(Monday + 2 * Day + 9 * Hour);
    RaceActivity& race = *RaceActivity::getRaceActivity();
    // Opening the course this way also sets off the search for rivals, as the wait for Racing
    // shows, so the start page is not needed.
    RaceMainController::createAndPopup(race, {}, true);
    ASSERT_TRUE(until([&] { return race.getStatus() == RaceActivity::Racing; }));
    // From 9:00 to 23:00 on the same Wednesday, hour by hour with 60 frames each. The player wins
    // nothing meanwhile, so the others get ahead.
    for (int hour = 0; hour < 14; ++hour) later(Hour), step(60);
  }
};

/// Whoever comes for his reward hears that nobody answers; the answer then fills the page that is open.
TEST_F(Rivals, TheFinalPlaceIsAskedForUntilItIsKnown) {
  comeAt(Monday + 5 * Day + 9 * Hour);
  TempleRunActivity& run = *TempleRunActivity::getTempleRunActivity();
  TempleRunActivity::levelWin(1);
  ASSERT_TRUE(until([&] { return run.getStatus() == TempleRunActivity::Joined; }));
  // Stopped only after joining. From here on the test itself hands the activity its answers
  // through handleServerResult().
  stopLocalServers();
  TempleRunMainController::createAndPopup(run, {});
  ASSERT_TRUE(until([] { return on<TempleRunMainController>(); }, 3));
  Ref<TempleRunMainController> page = on<TempleRunMainController>();
  // Row 8 is brought up so that the first row leaves the view; a refresh must not jump back, and
  // the negative visibility of row 0 shows that it has not.
  page->list->scrollToItem(8, 0.1);
  step(30);
  EventManager::Instance().TriggerEvent(EventKeys::RefreshRank);  // an answer that took its time
  EXPECT_LT(page->list->visibility(0), 0) << "whoever has scrolled stays there";
  ASSERT_TRUE(tap(page->betLabel->object().parent()));
  step(30);
  photograph("temple_bet");
  EXPECT_TRUE(UIManager::Instance()->ExistsUI<BattlePassTextTipController>()) << "the fire tells what the bet means";
  tap(Middle), step(60);
  // This answer carries a time one hour after the end but no word that the tournament is closed.
  // The page then knows that it is over, not how, and has to offer another try.
  run.handleServerResult(true, {{"result", "ERR_SUCCESS"}, {"serverTime", run.getEndTime() + Hour}}, "update");
  EXPECT_TRUE(until([&] { return page->noAnswer->object().isActive(); }, 2)) << "nobody tells how it has ended";
  page->noAnswer->onClickRetry();
  ASSERT_TRUE(saysThatNobodyAnswers(page->noAnswer));
  photograph("temple_no_answer");

  const Json players = {{{"p", "a"}, {"r", 1}}, {{"p", "b"}, {"r", 2}}};
  // Now the answer is complete: closed, with an own place and two players. The page that is
  // already open must take it over, hide the notice, show the claim area and list exactly two
  // rows.
  run.handleServerResult(
      true, {{"result", "ERR_SUCCESS"}, {"status", "closed"}, {"selfRank", 2}, {"rankList", players}}, "getRank");
  step(30);
  photograph("temple_closed");
  EXPECT_FALSE(page->noAnswer->object().isActive());
  EXPECT_TRUE(page->claimArea->isActive());
  EXPECT_EQ(page->list->countItems(), 2);
  EXPECT_EQ(run.getLeftTimeInStr("entrance"), LocaleManager::L(EnumTextKey::torch_rush_open));
  EXPECT_FALSE(logged().empty()) << "nobody has answered";
}

TEST_F(Rivals, ATournamentThatAWrongClockHadClosedGoesOn) {
  comeAt(Monday + 5 * Day + 9 * Hour);
  // A function and not a reference, because startAgain() below replaces the activity.
  const auto run = [] { return TempleRunActivity::getTempleRunActivity(); };
  TempleRunActivity::levelWin(1);
  ASSERT_TRUE(until([&] { return run()->getStatus() == TempleRunActivity::Joined; }));
  // The first turn goes to the Saturday after, past the end, and the tournament must close. The
  // second turns the clock back into the weekend, and the next answer must open it again.
  for (int64_t turn : {7 * Day, -7 * Day}) {
    later(turn);
    run()->updateRank();
    ASSERT_TRUE(until([&] { return run()->isCompetitionEnd() == (turn > 0); }, 5));
  }
  // The reopened state has to be the saved one as well, or the next start would bring the closed
  // one back.
  startAgain();
  ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
  EXPECT_FALSE(run()->isCompetitionEnd()) << "it would pay now, and once more at its end";
}

TEST_F(Rivals, WhoeverHasArrivedIsSeenWholeBelowAWonLevel) {
  comeAt(Monday + 2 * Day + 9 * Hour);
  RaceActivity& race = *RaceActivity::getRaceActivity();
  RaceMainController::createAndPopup(race, {}, true);
  ASSERT_TRUE(until([&] { return race.getStatus() == RaceActivity::Racing; }));
  auto hasArrived = [](const ActivityPlayer* player) { return player->curScore >= RaceActivity::RaceGoalLevel; };
  // Moves on an hour at a time until somebody has the goal score, but no more than 60 times. The
  // player has won nothing yet, so it can only be a rival.
  for (int hour = 0; hour < 60 && std::ranges::none_of(race.getSortedPlayer(), hasArrived); ++hour)
    later(Hour), step(60);
  enterLevel();
  game().OnGameWin(0);
  ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
  auto* strip = UIManager::Instance()->object().getBelow<RaceLevelBottom>();
  ASSERT_TRUE(strip);
  // Gives the boats time to come to rest, since a cell that is still moving might lie partly
  // outside.
  step(300);
  photograph("race_arrived");
  for (const Ref<Object>& cell : strip->cellList) {
    const float half = cell->find("boat/cellBack")->size().x / 2, x = cell->localPosition().x;
    // Positions count from the middle of the screen, so distance plus half the width must stay
    // within half the canvas. The absolute value covers the left and the right edge with one
    // check.
    EXPECT_LE(std::abs(x) + half, Canvas::Width / 2) << cell->name;
  }
}

TEST_F(Rivals, WhoeverIsOvertakenSailsOn) {
  raceBehindOthers();
  RaceActivity& race = *RaceActivity::getRaceActivity();
  int overtaken = 0;
  for (int won = 0; won < 5; ++won) {
    const int rank = race.getSelfRank();
    enterLevel();
    game().OnGameWin(0);
    ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
    step(240);
    // A better place is a smaller number: from fifth to third adds 2. The sum must end above zero,
    // or the boats would have been checked without anyone being overtaken.
    overtaken += rank - race.getSelfRank();
    for (const Ref<Object>& cell : UIManager::Instance()->object().getBelow<RaceLevelBottom>()->cellList)
      EXPECT_EQ(cell->find("boat")->get<CanvasGroup>()->alpha, 1) << cell->name << " after win " << won;
    while (on<LevelCompleteController>()) press("body/next"), step(60);
    ASSERT_TRUE(isBackHome());
  }
  EXPECT_GT(overtaken, 0);
}

/// Whoever looks at the course while his boat is under water sees it come up when he is back, and no other.
TEST_F(Rivals, OnlyTheOwnBoatDivesAlsoForWhoeverLooksAway) {
  raceBehindOthers();
  RaceActivity& race = *RaceActivity::getRaceActivity();
  // One win is counted before the level, so that the next one, shown on the strip, is enough to
  // gain a place. ASSERT_LT makes sure that it was.
  RaceActivity::levelWin(1);
  enterLevel();
  const int rank = race.getSelfRank();
  game().OnGameWin(0);
  Ref<RaceLevelBottom> strip;
  ASSERT_TRUE(until([&] { return bool(strip = UIManager::Instance()->object().getBelow<RaceLevelBottom>()); }));
  ASSERT_LT(race.getSelfRank(), rank);
  // Places count from 1 and cells from 0, so place 3 is cellList[2].
  auto boat = [&](int place) { return strip->cellList[size_t(place) - 1]->find("boat")->get<CanvasGroup>(); };
  // The dive has to be under way before the course is opened, at the place the player is leaving;
  // otherwise nothing would be interrupted.
  ASSERT_TRUE(until([&] { return boat(rank)->alpha < 1; }));
  strip->onClickInfo();
  ASSERT_TRUE(until([] { return on<RaceMainController>(); }));
  on<RaceMainController>()->onClose();
  for (int frame = 0; frame < 150; ++frame) {
    step();
    // Checked in every one of the 150 frames, as a wrong boat may be faint for a few frames only.
    // Just the player's new place is exempt, and it must be fully visible at the end.
    for (int place = 1; place <= 5; ++place) EXPECT_TRUE(place == race.getSelfRank() || boat(place)->alpha == 1);
  }
  EXPECT_EQ(boat(race.getSelfRank())->alpha, 1);
}

TEST_F(Rivals, AWonLevelIsAsBeforeAfterALookAtTheCourse) {
  comeAt(Monday + 2 * Day + 9 * Hour);
  enterLevel();
  game().OnGameWin(0);
  ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
  UIManager::Instance()->object().getBelow<RaceLevelBottom>()->onClickStart();
  ASSERT_TRUE(until([] { return on<RaceMainController>(); }));
  on<RaceMainController>()->onClose();
  ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
  // The page has to be back at exactly its full size, not merely on top again.
  EXPECT_EQ(on<LevelCompleteController>()->object().localScale(), glm::vec3(1));
}

TEST_F(Rivals, EachPlaceIsNamedOverItsChest) {
  comeAt(Monday + 2 * Day + 9 * Hour);
  // One shared reward serves all three pages, and this local pointer keeps it alive when a page
  // closes. Inside this test the name hides the function coins().
  auto coins = std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Coin, 50}}, "race");
  for (int rank = 1; rank <= 3; ++rank) {
    RaceRewardController::createAndPopup({}, coins, rank, {});
    ASSERT_TRUE(on<RaceRewardController>());
    EXPECT_EQ(on<RaceRewardController>()->titleNode->find("text")->get<Label>()->text(),
              LocaleManager::L(format("race_reward_{0}", rank)));
    on<RaceRewardController>()->Close();
  }
}

TEST_F(Rivals, NobodyIsAtTheStartOfARaceThatNoServerHasFilled) {
  comeAt(Monday + 2 * Day + 9 * Hour);
  stopLocalServers();
  tapIcon(ActivityType::Race);
  ASSERT_TRUE(until([] { return on<RaceStartController>(); }, 3));
  press("BasePopup/bg/go_btn_type/btn_green");
  // The limit is 40 here, against 3 for pages that open at once, because the search for rivals
  // first has to give up.
  ASSERT_TRUE(until([] { return on<RaceMainController>(); }, 40)) << "the search has ended";
  step(60);
  photograph("race_without_rivals");
  for (const Ref<Object>& lane : on<RaceMainController>()->lanes) {
    EXPECT_FALSE(lane->find("start/avatar")->isActive() || lane->find("start/name")->isActive());
  }
  EXPECT_FALSE(logged().empty()) << "nobody has answered";
}

TEST_F(Rivals, AQuestsChestStaysClosedUntilItsStarsHaveLanded) {
  comeAt(Monday + 9 * Hour);
  for (int task = WEEKLY_QUEST_COLLECT_SCREW_RED; task <= WEEKLY_QUEST_USE_GOLD; ++task)
    ActivityManager::Instance().DealWeeklyQuest({{task, 9999}});
  step(400);
  WeeklyQuestActivity& quest = *WeeklyQuestActivity::getCurrent();
  WeeklyQuestController::CreateAndPopup(quest, {});
  auto* page = on<WeeklyQuestController>();
  ASSERT_TRUE(page);
  const Object& mark = *page->chests[0]->find("check");
  // The text is copied before any claim, so that the first change of the label can be told from
  // it.
  const std::string none = page->totalLabel->text();
  // Claims go on until the record itself counts a chest as reached. The record runs ahead of the
  // page, whose stars are still in flight at that point.
  for (size_t task = 0; quest.record()->claimedRewardIndex < 0; ++task) page->claim(task, {}), step(10);
  ASSERT_TRUE(until([&] { return page->totalLabel->text() != none; }));
  // The total has just begun to change, so the check mark must not be there yet. It has to follow
  // within the next wait.
  EXPECT_FALSE(mark.isActive()) << page->totalLabel->text();
  EXPECT_TRUE(until([&] { return mark.isActive(); }, 3));
}

TEST_F(Rivals, WhoeverLooksAtAQuestAsItEndsIsToldSo) {
  comeAt(Monday + 9 * Hour);
  WeeklyQuestController::CreateAndPopup(*WeeklyQuestActivity::getCurrent(), {});
  ASSERT_TRUE(on<WeeklyQuestController>());
  // The quest runs out while its page is open. The player must get a tip, and the page must close
  // without a tap.
  later(8 * Day);
  EXPECT_TRUE(until([] { return bool(UIManager::Instance()->FindUI<TipsController>(true)); }, 2));
  EXPECT_TRUE(until([] { return !onTop(); }, 2));
}

TEST_F(Rivals, TheDayOnWhichAWeeklyQuestBeginsIsItsFirst) {
  comeAt(Monday + 9 * Hour);
  const int first = WeeklyQuestActivity::getCurrent()->getActivityId();
  later(8 * Day);
  // These frames let the game notice the new day while the old quest is still there. The quest
  // that follows can't count on another change of day and has to record today by itself.
  step(60);  // the day has begun before
  WeeklyQuestActivity::CheckActivityEnd();
  step(60);
  ASSERT_NE(WeeklyQuestActivity::getCurrent()->getActivityId(), first);
  const auto& quest =
      static_cast<const WeeklyQuestActivityData&>(*WeeklyQuestActivity::getCurrent()->getActivityData());
  EXPECT_EQ(quest.lastLoginDay, TimeUtil::getDaysOfToday());
  EXPECT_EQ(quest.consecutiveLoginDay, 1);
}

// Bool() yields false and true, so each of the four RivalPlay tests runs twice: with its server up
// to the end, and without it from serverMayGo() on.
INSTANTIATE_TEST_SUITE_P(WithAndWithoutItsServer, RivalPlay, testing::Bool());
