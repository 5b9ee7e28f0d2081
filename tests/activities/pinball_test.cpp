/*
 * Plays the pinball event with taps, pulls and a movable clock, and checks balls, points, rewards,
 * popups and the icon on the way. Two small tests cover the scoring alone; the others start from a
 * fixture that stands at noon on a Monday with the event present. Its helpers look up the
 * activity, its run and the board at each call, so they can still be used after a restart or in a
 * later week. Most tests open the board first and then play a ball from the pull to the end of its
 * turn. Those about bought balls move the clock past the event's end and compare the count in a
 * later run.
 */
#include "activities/event_play.h"
#include "activities/merge/merge_activity.h"
#include "activities/pinball/pinball_entrance.h"
#include "activities/pinball/pinball_main_popup.h"
#include "activities/pinball/pinball_popups.h"
#include "engine/input/input.h"
#include "foundation/event_params.h"
#include "game/photographed_world.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/settle_level.h"

namespace {

// --- what a ball scores ---

TEST(PinballTurnTest, BumpersFillPayOnceMoreAndClose) {
  PinballTurn turn(5, {1, 3, 5});
  // Five hits pay the plain 2 points, and the fifth fills the bumpers. The sixth pays 6, three
  // times as much, and closes them.
  for (int hit = 1; hit <= 5; ++hit) {
    const PinballTurn::Hit scored = turn.hit(2);
    EXPECT_EQ(scored.points, 2);
    EXPECT_FALSE(scored.isMax);
    EXPECT_EQ(scored.isUpgrade, hit == 5);
  }
  const PinballTurn::Hit last = turn.hit(2);
  EXPECT_EQ(last.points, 6);
  EXPECT_TRUE(last.isMax);
  EXPECT_EQ(turn.bumpers, PinballTurn::Bumpers::Closed);
}

TEST(PinballTurnTest, AHoleMultipliesUpToALimit) {
  struct Case {
    int points, bet, ratio, score;
  };
  // At a bet of 1, 20 points still count in full (20 * 2 = 40), while 21 are over the limit and
  // bring just 2. At a bet of 5, 25 points are within it and 101 are not. A ball without any
  // points still scores, here 10 in the hole that multiplies by 10.
  for (const Case& c : {Case{25, 5, 3, 75}, {21, 1, 2, 2}, {20, 1, 2, 40}, {0, 5, 10, 10}, {101, 5, 1, 5}})
    EXPECT_EQ(PinballTurn::score(c.points, c.bet, c.ratio), c.score) << c.points << " at " << c.bet;
}

// --- the event ---

/// The event as its players meet it: on a Monday, with the levels behind them that open it.
class PinballPlay : public PhotographedWorld<EventPlay> {
 protected:
  void SetUp() override {
    PhotographedWorld::SetUp();
    comeAt(Monday + Day / 2);
    EXPECT_EQ(logged(), std::vector<std::string>{});
    // event() and run() dereference this without a check, so nothing else in the test would make
    // sense without it.
    ASSERT_TRUE(PinballActivity::existing());
  }
  static PinballActivity& event() { return *PinballActivity::existing(); }
  static PinballActivityModel& run() { return *event().model; }
  static PinballMainPopupController* board() { return on<PinballMainPopupController>(); }
  static Ref<ActivityEntranceBase> icon() { return home().getActivityEntrance(event().getActivityId()); }
  static void openBoard() {
    tapIcon(ActivityType::Pinball);
    ASSERT_TRUE(until([] { return board() != nullptr; }, 5));
    step(120);  // the ball comes up and settles
  }
  // The units are given as a positive number and dragged downwards, over half a second.
  static void pull(float units) { drag(&board()->Spring->object(), {0, -units}, 0.5); }
  /// From the pull until the board is ready for the next ball.
  static void playBall() {
    PinballMainPopupController* popup = board();
    // Needs an open board on which no ball is rolling; openBoard() has to come first.
    ASSERT_TRUE(popup && !popup->isPlaying());
    pull(80);
    ASSERT_TRUE(until([=] { return popup->isPlaying(); }, 5)) << "the ball is still in the lane";
    // Closing is tried during each ball, so every test that plays one also checks that the board
    // refuses it.
    popup->Close();
    EXPECT_FALSE(popup->isClosing()) << "a paid ball is played to its end";
    ASSERT_TRUE(until([=] { return !popup->isPlaying(); }, 60));
    step(60);
  }
  static void give(const char* key) {
    ProfileManager::Instance().addItems(TableManager::getStoreItem(key)->items, "test", "");
  }
  /// Bought balls lay in the run, and nobody counted them.
  static void leaveAsAnEarlierVersion() {
    const std::string key = PinballActivityModel::key();
    Json saved = parseJson(LocalStorage::GetString(key));
    // erase() returns how many keys it removed; 1 proves that the count was in the save and is now
    // gone.
    ASSERT_EQ(saved.erase("grantedBalls"), 1u);
    // The profile's own count is cleared too, which leaves the run as the one place that holds the
    // balls.
    ProfileManager::Instance().setPinballs(0);
    ActivityManager::Instance().deleteOneActivity(event().getActivityId());  // else it would write itself once more
    LocalStorage::SetString(key, writeJson(saved));
  }
  static void hearOfWin(int difficult) { event().levelWon({.difficulty = difficult}); }
  /// As many balls at once as the player has.
  static void raiseBet() {
    int highest = 0;
    // The last bet in the table's order that can be paid wins. Without a ball it stays 0, which no
    // tap would reach, so the caller must have at least one.
    for (int bet : run().Config->bet) highest = bet <= run().curBallCount ? bet : highest;
    while (event().getCurBetCount() != highest) {
      ASSERT_TRUE(tap(&board()->btn_bet->object()));
      step(10);
    }
  }
};

/// From its icon to the end, by taps and pulls alone.
TEST_F(PinballPlay, IsPlayedFromTheFirstBallToTheLastChest) {
  Purse expected = purse();
  // All that the event may pay is added up beforehand: the purse at the start, the rewards of the
  // stages and, further down, each pack of balls that is bought.
  for (const auto& stage : run().Config->rewardList) expected = expected + stage.rewards;
  openBoard();
  playBall();
  ASSERT_TRUE(press("page/top/btn_close"));
  int balls = 0;
  // A round plays one ball, or opens the offer when none is left. In that case the next round
  // finds the popup, buys the pack and goes on with the 120 balls.
  while (!event().isFinished()) {
    if (on<PinballOfferPopup>()) {
      const int before = run().curBallCount;
      ASSERT_TRUE(press("body/btn_buyall"));
      ASSERT_TRUE(collect());
      EXPECT_EQ(run().curBallCount, before + 120);
      expected = expected + TableManager::getStoreItem("pinballall")->items;
    }
    if (!board()) openBoard();
    if (run().curBallCount == 0) {
      ASSERT_TRUE(tap(board()->btn_offer_entrance));
      continue;
    }
    raiseBet();
    const int score = run().curScore;
    // Kept beyond the loop: after the last ball it tells how many were left over, and these must
    // turn up in next week's run.
    balls = run().curBallCount - event().getCurBetCount();
    playBall();
    EXPECT_EQ(run().curBallCount, balls);
    // This holds for a ball that hits nothing as well, because a hole scores even with 0 points.
    EXPECT_GT(run().curScore, score);
  }
  expectPurse(expected, 600);
  ASSERT_TRUE(on<PinballBoxPopupController>()) << "the last stage comes in a chest";
  // The number of taps is bounded, so a chest that doesn't close fails the next check instead of
  // hanging the test.
  for (int i = 0; i < 10 && onTop(); ++i) tap(Middle), step(60);
  EXPECT_TRUE(isBackHome());
  expectPurse(expected, 600);  // it only shows what was paid
  EXPECT_FALSE(icon()->object().isActive());
  comeAt(Monday + 7 * Day);
  EXPECT_EQ(run().curBallCount, PinballActivityModel::FirstBalls + balls) << "it begins anew, with the bought balls";
  EXPECT_EQ(run().curScore, 0);
}

TEST_F(PinballPlay, BallsAreWonBoughtAndCounted) {
  hearOfWin(0);
  // The event is there but has not been started, so the win brings no ball. It isn't counted
  // either, as totalWin below is 2 after three wins.
  EXPECT_EQ(run().curBallCount, 5) << "nobody has opened the board yet";
  event().startActiivity();
  // The two wins bring 3 balls together, from 5 to 8.
  hearOfWin(0), hearOfWin(1);
  EXPECT_EQ(run().curBallCount, 8);
  EXPECT_EQ(run().totalWin, 2);
  // The pack holds 30 balls: 8 + 30 = 38.
  give("pinball2");
  EXPECT_EQ(run().curBallCount, 38);
  startAgain();
  ASSERT_TRUE(isBackHome());
  EXPECT_EQ(run().curBallCount, 38) << "bought balls are on disk at once";
  // More is asked for than there is. The count stops at 0 and doesn't become -12.
  event().costBall(50);
  EXPECT_EQ(run().curBallCount, 0);
}

TEST_F(PinballPlay, WhatBecomesOfALevelReachesEveryEventOnce) {
  event().startActiivity();
  Ref<MergeActivity> merge = MergeActivity::getActivity();
  ASSERT_TRUE(merge);
  ProfileManager::Instance().addMoney(1000, "test", "", true, false);
  home().onClickPlay();
  ASSERT_TRUE(until([] { return inLevel(); }));

  ReviveController::createAndPopup("clear_screw");
  ASSERT_TRUE(press("body/BasePopup/choice/pay"));
  ASSERT_TRUE(until([] { return inLevel(); }, 5));
  // Two counters in one number: 11 means one for each event. If one had missed the revive it would
  // be 1 or 10, and if one had heard of it twice, 12 or 21.
  EXPECT_EQ(run().totalRevive * 10 + merge->model->totalRevive, 11);
  settleWonLevel(game().wonLevel());
  EXPECT_EQ(run().totalWin * 10 + merge->model->totalWin, 11);
  settleLostLevel(LevelLoss::Failed);
  EXPECT_EQ(run().totalFail * 10 + merge->model->totalFail, 11);
}

TEST_F(PinballPlay, StagesPayOnceAndTheLastOneEndsIt) {
  const int coins = ProfileManager::Instance().getMoney();
  // 45 points stay below the first stage at 50, so nothing is paid.
  event().addScore(45, 1, 50);
  EXPECT_EQ(ProfileManager::Instance().getMoney(), coins);
  // 45 + 160 = 205 lies between the stages at 200 and 300. A single ball passes three stages, and
  // their coins have to come together.
  event().addScore(160, 10, 50);  // past the first three
  EXPECT_EQ(ProfileManager::Instance().getMoney(), coins + 10 + 15);
  EXPECT_EQ(event().getCurRewardProcessWithScore(run().curScore), 4);
  EXPECT_EQ(run().getScoreRangeLeft(205), 200);
  EXPECT_EQ(run().getScoreRangeRight(205), 300);
  // Still between the same two stages: those behind must not pay again.
  event().addScore(1, 1, 50);
  EXPECT_EQ(ProfileManager::Instance().getMoney(), coins + 10 + 15);
  event().addScore(5 * run().maxScore, 10, 50);
  // Past the last stage there is no next one, so both ends of the range are the same.
  EXPECT_EQ(run().getScoreRangeLeft(run().curScore), run().getScoreRangeRight(run().curScore));
  step();
  comeAt(Monday + Day / 2 + Hour);
  EXPECT_TRUE(event().isFinished()) << "however many points the last ball has brought";
}

TEST_F(PinballPlay, TheFirstBallIsTaughtAndTheBoardLeadsToTheOffer) {
  openBoard();
  photograph("pinball_guide");
  EXPECT_TRUE(board()->guide->object().isActive());
  EXPECT_FALSE(isInReach(&board()->btn_bet->object())) << "only the lever can be touched";
  playBall();
  EXPECT_FALSE(board()->guide->object().isActive());
  // The first ball costs one of the five, though it is taught.
  EXPECT_EQ(run().curBallCount, 4);
  EXPECT_GT(run().curScore, 0);
  ASSERT_TRUE(press("page/top/btn_close"));
  // Leaving the board after the first ball brings the offer by itself; the second visit below ends
  // without it.
  ASSERT_TRUE(until([] { return on<PinballOfferPopup>() != nullptr; }, 5));
  ASSERT_TRUE(press("body/btn_close"));
  EXPECT_TRUE(isBackHome());
  openBoard();
  EXPECT_FALSE(board()->guide->object().isActive());
  ASSERT_TRUE(press("page/top/btn_close"));
  step(60);
  EXPECT_FALSE(onTop()) << "the offer comes once";
}

TEST_F(PinballPlay, TheLastStageComesInAChestThatClosesTheBoard) {
  event().startActiivity();
  // One point is missing, so whatever the ball scores finishes the event.
  run().curScore = run().maxScore - 1;
  // The earlier stages are marked as paid, which leaves only the last one for this ball.
  for (int i = 0; i < run().rewardStatusList.Count() - 1; ++i) run().rewardStatusList.SetItem(i, 1);
  openBoard();
  playBall();
  ASSERT_TRUE(until([] { return on<PinballBoxPopupController>() != nullptr; }, 10));
  photograph("pinball_chest");
  // Read when the chest is already up, so the reward must be in it, and the taps that follow may
  // not add to it.
  const int coins = ProfileManager::Instance().getMoney();
  for (int i = 0; i < 10 && onTop(); ++i) tap({360, 640}), step(60);
  EXPECT_FALSE(onTop());
  EXPECT_EQ(ProfileManager::Instance().getMoney(), coins) << "the chest only shows what was paid before";
  EXPECT_FALSE(icon()->object().isActive());
}

TEST_F(PinballPlay, AfterItsEndTheLastBallsCanBePlayedOnce) {
  event().startActiivity();
  run().checkSave();
  // Three and a half days after the start the event is over, but its balls are left, so the board
  // comes up without a tap on the icon.
  startAgainAt(Monday + 3 * Day + Day / 2);
  atLevel(60);
  ASSERT_TRUE(comesUp<PinballMainPopupController>());
  startAgain();
  ASSERT_TRUE(comesUp<PinballMainPopupController>()) << "it was not played yet";
  pull(30);  // who can wait for a ball to come?
  step(240);
  // The early pull may not have knocked the ball away. Its position is brought into the board's
  // own coordinates to compare it with the rectangle.
  const Ref<Object> ball = &board()->ball->object();
  EXPECT_TRUE(board()->board->rectangle().contains(glm::vec2(board()->board->toLocal(ball->position()))))
      << "it has fallen out of the board";
  photograph("pinball_last_chance");
  playBall();
  // Only the ball just played was paid for; the early pull has cost nothing.
  EXPECT_EQ(run().curBallCount, 4);
  const Ref<Object> words = board()->node_last_chance_tips;
  EXPECT_TRUE(words->isActive());
  run().setBallCount(1);
  pull(80);
  ASSERT_TRUE(until([] { return run().curBallCount == 0; }, 5));
  // The words have to go while the last ball is still rolling, as soon as the count is 0. The next
  // line waits for the opposite: until() is false when they stay hidden for the whole 5 seconds.
  EXPECT_TRUE(until([&] { return !words->isActive(); }, 0.5)) << "there is none to play";
  EXPECT_FALSE(until([&] { return words->isActive(); }, 5));
  ASSERT_TRUE(until([] { return !board()->isPlaying(); }, 30));
  ASSERT_TRUE(press("page/top/btn_close"));
  EXPECT_TRUE(isBackHome());
  EXPECT_FALSE(PinballActivity::getActivity()) << "it has ended";
}

/// The game was left open at home. To whoever never joined, or has no ball, the icon would open nothing.
TEST_F(PinballPlay, ItsEndLeavesTheIconToWhoHasALastChance) {
  // Only the last case keeps the icon: joined, and with balls left.
  for (auto [hasJoined, balls] : {std::pair(false, 5), {true, 0}, {true, 5}}) {
    SCOPED_TRACE(format("joined: {0}, {1} balls", hasJoined, balls));
    comeAt(Monday + Day / 2);
    if (hasJoined) event().startActiivity();
    run().setBallCount(balls);
    // Only the clock is moved, without a restart, so the running game has to notice the end by
    // itself within the 90 steps.
    gameClock().setUtcMilliseconds(Monday + 3 * Day + Hour);
    step(90);
    EXPECT_EQ(icon()->object().isActive(), hasJoined && balls > 0);
  }
}

TEST_F(PinballPlay, ABoardThatIsLeftAfterTheEndLeadsToNoOffer) {
  // With this status the guide stays away; otherwise it would leave nothing but the lever in
  // reach.
  ProfileManager::Instance().setPinballGuideStatus(1);
  openBoard();
  later(3 * Day);
  ASSERT_TRUE(press("page/top/btn_close"));
  // Passes by timing out: the offer must stay away for a whole second.
  EXPECT_FALSE(until([] { return UIManager::Instance()->ExistsUI<PinballOfferPopup>(); }, 1));
}

/// Its last chance was closed while the phone's clock was days ahead, or so many that the next run has begun with them.
/// It is put right before the next start, or while the game runs.
TEST_F(PinballPlay, AWrongClockTakesNoBallsThatWereBought) {
  // 4 days ahead lies after the end of the same run, 7 days ahead in the next one. Each is put
  // right once by a restart and once in the running game.
  for (auto [ahead, startsAgain] : {std::pair(4 * Day, true), {4 * Day, false}, {7 * Day, true}, {7 * Day, false}}) {
    SCOPED_TRACE(format("{0} days, starts again: {1}", ahead / Day, startsAgain));
    comeAt(Monday + Day / 2);
    event().startActiivity();
    ProfileManager::Instance().setPinballGuideStatus(1);
    give("pinball2");
    // Read anew in each round, because the rounds share one profile and the balls of earlier ones
    // may still be in it.
    const int balls = run().curBallCount;
    ASSERT_GT(balls, PinballActivityModel::FirstBalls);
    startAgainAt(Monday + ahead);
    atLevel(60);
    ASSERT_TRUE(comesUp<PinballMainPopupController>());
    step(60);
    // Closing the last chance is what ends the run and would take its balls, if the clock were
    // right.
    ASSERT_TRUE(press("page/top/btn_close"));
    ASSERT_TRUE(isBackHome());
    const int64_t rightTime = Monday + Day / 2 + Hour;
    startsAgain ? startAgainAt(rightTime) : gameClock().setUtcMilliseconds(rightTime);
    atLevel(60);
    ASSERT_TRUE(isBackHome());
    // Coming home again must not bring up the last chance or any other popup now that the time is
    // right.
    controller().onHome(false);
    ASSERT_TRUE(isBackHome());
    EXPECT_EQ(run().curBallCount, balls);
    openBoard();
    playBall();
    EXPECT_EQ(run().curBallCount, balls - 1);
    ASSERT_TRUE(press("page/top/btn_close"));
  }
}

/// Earlier versions kept them in the run, and didn't count them. The player closes its last chance, or has none because
/// he has never opened the board.
TEST_F(PinballPlay, BallsThatAnEarlierVersionSoldWaitForTheNextEvent) {
  for (bool hasPlayed : {true, false}) {
    SCOPED_TRACE(hasPlayed);
    // The second case is played two weeks later, so that it doesn't meet the run of the first.
    const int64_t week = Monday + (hasPlayed ? 0 : 14 * Day);
    comeAt(week + Day / 2);
    ProfileManager::Instance().setPinballGuideStatus(1);
    if (hasPlayed) event().startActiivity();
    give("pinball2");
    step();
    leaveAsAnEarlierVersion();
    startAgainAt(week + 4 * Day);
    atLevel(60);
    // Only a run that was started has a last chance to close. In the other case the board doesn't
    // come up, and the balls have to get over the end without it.
    if (hasPlayed) {
      ASSERT_TRUE(comesUp<PinballMainPopupController>());
      step(60);
      ASSERT_TRUE(press("page/top/btn_close"));
    }
    comeAt(week + 7 * Day + Day / 2);
    // A lower bound: the 5 of a new run and the 30 that were bought make at least 35.
    EXPECT_GE(run().curBallCount, PinballActivityModel::FirstBalls + 30);
  }
}

/// The clock was months ahead when they were bought. Until then many runs come and go, and others are bought in them.
TEST_F(PinballPlay, BallsThatAnEarlierVersionSoldOutlastManyRuns) {
  constexpr int64_t Week = 7 * Day;
  // The balls are bought in the run of week 12, and then the clock goes back to the first Monday.
  comeAt(Monday + 12 * Week + Day / 2);
  give("pinball2");
  step();
  leaveAsAnEarlierVersion();
  comeAt(Monday + Day / 2);
  give("pinball1");
  // The weeks are visited in turn up to the one in which the first pack was bought; week 11 is
  // passed over, as if the game had not been opened.
  for (int week : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 12}) comeAt(Monday + week * Week + Day / 2);
  // 5 of the new run, 30 from the pack of week 12 and 10 from the first week: at least 45.
  EXPECT_GE(run().curBallCount, PinballActivityModel::FirstBalls + 40);
}

/// Balls that arrive after the last chance wait for the next week, and for the one after it when nobody opens the
/// board.
TEST_F(PinballPlay, BallsThatComeLateAreNotLost) {
  event().startActiivity();
  // Without balls there is no last chance, so the run is over by the time the packs arrive.
  run().setBallCount(0);
  later(3 * Day);
  give("pinball1");
  give("pinball2");
  EXPECT_FALSE(PinballActivity::getActivity());
  startAgain();
  comeAt(Monday + 7 * Day + Day / 2);
  // Both packs are added to the new run: 5 + 10 + 30 = 45. The restart after it must not add them
  // a second time.
  EXPECT_EQ(run().curBallCount, PinballActivityModel::FirstBalls + 40);
  startAgain();
  ASSERT_TRUE(isBackHome());
  EXPECT_EQ(run().curBallCount, PinballActivityModel::FirstBalls + 40) << "once";
  EXPECT_EQ(dynamic_cast<PinballEntrance&>(*icon()).text_mark->text(), "45");

  // This run was never started, so its end must hand the 40 bought balls on.
  ASSERT_FALSE(event().isStart());
  comeAt(Monday + 10 * Day + Day / 2);
  EXPECT_FALSE(PinballActivity::getActivity());
  comeAt(Monday + 14 * Day + Day / 2);
  // Again 45 and not 50: the free balls of the unopened run are not carried over, only the bought
  // ones are.
  EXPECT_EQ(run().curBallCount, PinballActivityModel::FirstBalls + 40);
}

TEST_F(PinballPlay, ABallIsPlayedForTheBetWithWhichTheLeverWasPressed) {
  event().startActiivity();
  ProfileManager::Instance().setPinballGuideStatus(1);
  openBoard();
  Ref<PinballMainPopupController> popup = board();
  const Ref<Object> bet = &popup->btn_bet->object();
  // The pull fixes the bet. The three taps come while the ball is still in the lane, before it is
  // paid for, and must change nothing.
  drag(&popup->Spring->object(), {0, -80}, 0.5);
  for (int i = 0; i < 3; ++i) {
    ASSERT_FALSE(popup->isPlaying()) << "it is still in the lane";
    tap(bet);
  }
  EXPECT_EQ(event().getCurBetCount(), 1);
  ASSERT_TRUE(until([&] { return popup->isPlaying(); }, 5));
  EXPECT_EQ(run().curBallCount, 4);
  // The button works again once the bet is released, and a single tap then goes from 1 to 3.
  ASSERT_TRUE(until([&] { return !popup->isBetFixed(); }, 60));
  tap(bet);
  EXPECT_EQ(event().getCurBetCount(), 3);
}

TEST_F(PinballPlay, ALeverThatIsHeldWhenACallComesCostsNoBall) {
  openBoard();
  const int balls = run().curBallCount;
  const glm::vec2 lever = screenPointOf(board()->Spring->object());
  // The finger is moved step by step here, since drag() would let go of the lever before the call
  // comes.
  input().down(1, lever);
  step();
  input().move(1, lever - glm::vec2(0, 80));
  step(20);
  suspend(), step(2), resume();
  // The finger is lifted only after the game is back. This must not launch the ball, and the 240
  // steps after it give a wrong launch time to show in the count.
  input().up(1, lever);
  step(240);
  EXPECT_EQ(run().curBallCount, balls);
  // The interrupted pull may not leave the lever stuck: the next one plays and costs one ball as
  // usual.
  playBall();
  EXPECT_EQ(run().curBallCount, balls - 1);
}

TEST_F(PinballPlay, ABallThatRollsWhenTheGameEndsComesBack) {
  event().startActiivity();
  ProfileManager::Instance().setPinballGuideStatus(1);
  openBoard();
  // One tap raises the bet to 3, so the launch takes 5 down to 2.
  ASSERT_TRUE(tap(&board()->btn_bet->object()));
  pull(80);
  ASSERT_TRUE(until([] { return board()->isPlaying(); }, 5));
  EXPECT_EQ(run().curBallCount, 2);
  startAgain();
  ASSERT_TRUE(isBackHome());
  // The turn was cut off before it could score, so the whole bet of 3 is given back.
  EXPECT_EQ(run().curBallCount, 5);
}

TEST_F(PinballPlay, TheTestPanelCountsBallsThatCostNothing) {
  event().startActiivity();
  openBoard();
  RefreshCommand wish;
  wish.command = "pinball";
  EventManager::Instance().TriggerEvent(EventKeys::RefreshCommand, wish);
  PinballTest& panel = *board()->test;
  panel.onClickShow();
  photograph("pinball_test_panel");
  panel.onClickHide();
  panel.input_loop->setText("2");
  panel.onClickStart();
  // The panel plays its two balls by itself, and the flag falls when it is done. Neither balls nor
  // points of the run may have changed.
  ASSERT_TRUE(until([] { return !PinballMainPopupController::IsTesting; }, 120));
  EXPECT_EQ(panel.text_times->text(), "2");
  EXPECT_EQ(run().curBallCount, 5);
  EXPECT_EQ(run().curScore, 0);
}

/// The board on each shape of screen, with a ball on its way.
TEST_F(PinballPlay, TheBoardFitsEachScreen) {
  for (const glm::ivec2 size : {Phone, TallPhone, Tablet}) {
    holdDevice(size);
    comeAt(Monday + Day / 2);
    event().startActiivity();
    ProfileManager::Instance().setPinballGuideStatus(1);
    photograph(format("pinball_home_{0}", size.x));
    openBoard();
    photograph(format("pinball_board_{0}", size.x));
    // Both must be free to touch on each shape of screen, not merely be drawn.
    EXPECT_TRUE(isInReach(&board()->btn_bet->object()) && isInReach(&board()->Spring->object())) << size.x;
    board()->onClickReward();
    step(40);
    photograph(format("pinball_tip_{0}", size.x));
    tap(glm::vec2(size) / 2.0f);
    step(60);
    ASSERT_TRUE(tap(board()->btn_offer_entrance));
    step(60);
    photograph(format("pinball_offer_{0}", size.x));
    ASSERT_TRUE(press("body/btn_close"));
    ASSERT_TRUE(press("page/top/btn_info"));
    step(240);
    photograph(format("pinball_rules_{0}", size.x));
    const Object& rules = onTop()->object();
    // The rules show numbers that have to agree with the game: 2 points for a hit, and 50 for the
    // first stage.
    EXPECT_EQ(rules.find("tip5/scene/gain")->get<Label>()->text(), "+2") << "what a hit pays";
    EXPECT_EQ(rules.find("tip7/scene/text")->get<Label>()->text(), "50") << "the first stage";
    while (!board()) tap(glm::vec2(size) / 2.0f);
    pull(70);
    ASSERT_TRUE(until([] { return !board() || board()->isPlaying(); }, 5));
    photograph(format("pinball_ball_{0}", size.x));
  }
}

}  // namespace
