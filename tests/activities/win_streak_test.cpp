/*
 * Tests the arithmetic of the win streak tower and then the whole event: joining, climbing,
 * claiming boxes, falling and the end. Some tests win and lose levels by taps, while others send
 * the result as an event through count, which is quicker and needs no level. Wins count only once
 * the model's isStart is set, either by the start popup or by the test itself. Time is moved by a
 * restart or by the game clock, and a finished event is recognised by getActivity returning null.
 */
#include "activities/event_play.h"
#include "activities/event_tips.h"
#include "activities/win_streak/win_streak_cell.h"
#include "activities/win_streak/win_streak_popups.h"
#include "foundation/event_params.h"
#include "game/photographed_world.h"
#include "puzzle/screens/level_failed_controller.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/rules_popup.h"

TEST(WinStreakTower, StandsTiersEquallyFarApart) {
  const WinStreakTower tower{{3, 6, 10}, 1500};
  // Three tiers share 1500, so each takes 500. Two wins of the first three make 333.3, rounded up
  // to 334, and four wins make 500 + 166.7, hence 667. winsAt has to give the same wins back from
  // these rounded heights, and 12 wins stay at the top.
  for (auto [wins, height] : {std::pair(0, 0), {2, 334}, {4, 667}, {10, 1500}, {12, 1500}}) {
    EXPECT_EQ(tower.heightOf(wins), height) << wins;
    EXPECT_EQ(tower.winsAt(height), std::min(wins, 10)) << height;
  }
  for (auto [wins, isPlatform] : {std::pair(0, true), {3, true}, {4, false}, {10, true}}) {
    EXPECT_EQ(tower.isPlatform(wins), isPlatform) << wins;
  }
  struct {
    int from, to, platforms;
  } flights[] = {{2, 7, 2}, {3, 5, 1}, {0, 0, 0}, {7, 0, 2}};
  // Falling counts like climbing: from 7 to 0 the platforms at 6 and 3 are passed. A tier at the
  // start counts, as 3 to 5 gives 1, but the ground does not, as 0 to 0 gives 0.
  for (auto [from, to, platforms] : flights) {
    EXPECT_EQ(tower.platformsBetween(from, to), platforms) << from << " to " << to;
  }
}

/// The event as players meet it, with the tables that they get: tiers at 1, 3, 5, 7 wins and on, from Thursday for two
/// days.
class WinStreak : public PhotographedWorld<EventPlay> {
 protected:
  static constexpr int64_t Thursday = Monday + 3 * Day;

  void comeAt(int64_t time) {
    EventPlay::comeAt(time);
    ASSERT_TRUE(WinStreakActivity::getActivity());
  }
  // Asks for the activity anew at each call, so the helpers still work after a restart within a
  // test.
  static WinStreakActivity& streak() { return *WinStreakActivity::getActivity(); }
  static WinStreakActivityModel& model() { return *streak().model; }
  static int boxOf(int wins) { return model().rewardStatusDic.Item(wins); }
  static void count(bool isWin, int times = 1) {
    UpdateWinStreakWinData change;
    change.isWin = isWin;
    for (int i = 0; i < times; ++i) EventManager::Instance().TriggerEvent(EventKeys::UpdateWinStreakWinData, change);
  }
  static void tapIcon() { EventPlay::tapIcon(ActivityType::WinStreak); }
  /// The tier that needs so many wins, or -1.
  static int tierOf(int wins) {
    const auto& tiers = model().Config->rewardList;
    // With tiers at 1, 3, 5 and 7, five wins give index 2 and four wins give -1.
    auto found = std::ranges::find(tiers, wins, &WinStreakActivityRewardData::wins);
    return found == tiers.end() ? -1 : int(found - tiers.begin());
  }
  /// The claim button of a tier, in the tower that is open.
  static Object* claimOf(int tier) {
    // The cells stand from the top down and the last child is no tier: of 10 children, tier 0 is
    // number 8 and tier 1 is number 7. Pass an index that tierOf has found, as -1 would pick that
    // last child.
    const auto& cells = on<WinStreakMainPopupController>()->node_level_cell->children();
    return cells[cells.size() - 2 - size_t(tier)]->find("btn_claim");
  }
};

TEST_F(WinStreak, TheTowerObeysAFingerWhileTheHeroFlies) {
  comeAt(Thursday + Hour);
  model().isStart = true;
  for (bool isFirst : {true, false}) {  // then it shows itself from its top
    if (!isFirst) count(true, 9);
    WinStreakMainPopupController::createAndPopup(isFirst, {}, {});
    step(33);  // it has just opened
    const Ref<ScrollView> view = UIManager::Instance()->FindUI<WinStreakMainPopupController>()->scrollview;
    const glm::vec2 place = screenPointOf(view->object()), aside = place + glm::vec2(0, isFirst ? 100 : -100);
    // The finger goes down and drags while the tower is still moving by itself. From then on the
    // position must stay put, both while the finger rests and after it is lifted.
    input().down(0, place), step();
    input().move(0, aside), step(2);
    const float shown = view->position();
    step(60);
    EXPECT_EQ(view->position(), shown) << isFirst;
    input().up(0, aside), step(60);
    EXPECT_EQ(view->position(), shown) << isFirst;
    on<WinStreakMainPopupController>()->Close(), step(60);
  }
}

/// From its icon to the end, by taps alone.
TEST_F(WinStreak, IsPlayedFromTheGroundToTheTop) {
  comeAt(Thursday + Hour);
  tapIcon();
  ASSERT_TRUE(on<WinStreakStartPopupController>());
  press("BasePopup/bg/go_btn_type/btn_green");
  ASSERT_TRUE(on<WinStreakMainPopupController>());
  ASSERT_TRUE(isBackHome());
  // Wins one level and, if that reaches an unclaimed box, claims it and compares the purse with
  // the table. After the fall the boxes at 1 and 3 are already claimed, so those wins return
  // early. A failed assertion leaves only this lambda, which is why the long climb also asks
  // HasFatalFailure.
  auto climb = [] {
    winLevel();
    const int tier = tierOf(model().curWinNum);
    if (tier < 0 || boxOf(model().curWinNum) == WinStreakActivityModel::Claimed) return;
    ASSERT_TRUE(comesUp<WinStreakMainPopupController>()) << "it shows the new box";
    step(240);
    const Purse before = purse();
    ASSERT_TRUE(tap(Ref<Object>(claimOf(tier)))) << "of tier " << tier;
    step(150);
    expectPurse(before + model().Config->rewardList[size_t(tier)].rewards);
    ASSERT_TRUE(press("body/btn_close"));
  };
  for (int won = 0; won < 3; ++won) climb();
  EXPECT_EQ(model().curWinNum, 3);

  enterLevel();
  // Loses on purpose by clicking the worst screw again and again until the level is over.
  while (!game().gameOver()) {
    if (Ref<Screw> screw = worstScrew()) screw->OnClickScrew();
    step(10);
  }
  ASSERT_TRUE(until([] { return on<ReviveController>(); }));
  startAgain();  // which saves nobody from it
  ASSERT_TRUE(until([] { return on<ReviveController>(); }));
  // The first close does not give up the level: the same controller stays and warns of the streak
  // of 3. Closing goes on until it is gone, and only then does the failed page come.
  ASSERT_TRUE(press("body/BasePopup/bg/btn_close"));
  ASSERT_TRUE(on<ReviveController>()) << "it is the last chance to keep the streak";
  photograph("streak_last_chance");
  EXPECT_EQ(on<ReviveController>()->warnings->winStreakLabel->text(), "3");
  while (on<ReviveController>()) ASSERT_TRUE(press("body/BasePopup/bg/btn_close"));
  ASSERT_TRUE(on<LevelFailedController>());
  ASSERT_TRUE(press("BasePopup/bg/btn_close"));
  ASSERT_TRUE(comesUp<WinStreakMainPopupController>()) << "the fall is shown";
  EXPECT_EQ(model().curWinNum, 0);
  ASSERT_TRUE(isBackHome());

  while (model().curWinNum < model().maxWinNum && !HasFatalFailure()) climb();
  EXPECT_TRUE(model().isGetAllReward());
  // The event lasts two days, so this is one hour after its end. All boxes were claimed on the way
  // up, and the button leads straight home.
  startAgainAt(Thursday + 2 * Day + Hour);
  ASSERT_TRUE(comesUp<WinStreakFinishPopupController>());
  press("BasePopup/bg/go_btn_type/btn_green");
  EXPECT_TRUE(isBackHome());
  EXPECT_EQ(WinStreakActivity::getActivity(), nullptr);
}

TEST_F(WinStreak, AFallIsShownOnce) {
  comeAt(Thursday + Day / 2);
  model().isStart = true;
  count(true, 3), count(false);
  ASSERT_TRUE(streak().isPlayFallAnimAvailable());
  WinStreakMainPopupController::createAndPopup(false, {}, {});
  ASSERT_TRUE(until([] { return on<WinStreakMainPopupController>(); }));
  // Opening the tower uses up the pending fall, so it is not offered again.
  EXPECT_FALSE(streak().isPlayFallAnimAvailable()) << "nothing opens a second tower over this one";
  on<WinStreakMainPopupController>()->Close();
  EXPECT_TRUE(isBackHome());
}

TEST_F(WinStreak, CountsWinsInARowOnceThePlayerHasJoined) {
  comeAt(Thursday + Day / 2);
  count(true);
  EXPECT_EQ(model().curWinNum, 0) << "nothing counts before";
  model().isStart = true;
  count(true, 3);
  EXPECT_TRUE(streak().isNeedShowMainPopup());
  // Notes that the tower was shown for this tier. Without it, reaching three wins again further
  // down would ask for the popup once more.
  streak().updateAutoPopupDic();
  EXPECT_TRUE(streak().isFailConfirmPanelAvailable(true));
  count(false);
  EXPECT_EQ(model().curWinNum, 0);
  // The height before the fall is remembered although the current count is 0.
  EXPECT_EQ(model().lastMainPopupWinNum, 3);
  EXPECT_TRUE(streak().isPlayFallAnimAvailable());
  EXPECT_FALSE(streak().isFailConfirmPanelAvailable(true));
  EXPECT_EQ(boxOf(3), WinStreakActivityModel::Claimable) << "what was reached stays";
  count(true, 3);
  EXPECT_FALSE(streak().isNeedShowMainPopup()) << "the player knows this tier";

  step(10);
  comeAt(Thursday + Day);
  EXPECT_EQ(model().curWinNum, 3) << "it is kept";
  EXPECT_EQ(boxOf(1), WinStreakActivityModel::Claimable);
  // 3 + 40 would be 43, but the count stops at the highest tier, 22. From there neither a win nor
  // a loss changes anything, the total included.
  count(true, 40);
  EXPECT_EQ(model().curWinNum, 22) << "the top";
  const int counted = model().totalSuccNum;
  count(true), count(false);
  EXPECT_EQ(model().curWinNum, 22) << "nothing counts any more";
  EXPECT_EQ(model().totalSuccNum, counted);

  // Boxes from before the fall and from before the restart are paid here too, so all eight tiers
  // are listed. Claiming them ends the event, so streak() must not be used afterwards.
  const WinStreakActivity::Claim all = streak().claimAllReward();
  EXPECT_EQ(all.winsText(), "1,3,5,7,10,14,18,22");
  EXPECT_EQ(WinStreakActivity::getActivity(), nullptr) << "it has ended";
}

TEST_F(WinStreak, AllBoxesAtOnceLeaveRoomForTheTitle) {
  comeAt(Thursday + Day / 2);
  model().isStart = true;
  count(true, 22);
  claimAllWinStreakBoxes(streak(), "win_streak", {}, {});
  auto* page = on<CommonRewardController>();
  ASSERT_TRUE(page);
  step(60);
  const Object& title = page->titleLabel->object();
  // Measured in the title's own coordinates: with a title 80 high, the coin counter has to lie
  // more than 40 above its origin to leave the text free.
  EXPECT_GT(title.toLocal(page->coinController->coinRoot->position()).y, title.size().y / 2);
}

TEST_F(WinStreak, IsClimbedLostAndPaidByTaps) {
  comeAt(Thursday + Day / 2);
  tapIcon();
  ASSERT_TRUE(on<WinStreakStartPopupController>());
  press("BasePopup/bg/go_btn_type/btn_green");
  ASSERT_TRUE(on<WinStreakMainPopupController>());
  press("body/btn_close");
  ASSERT_TRUE(isBackHome());

  winLevel();
  ASSERT_TRUE(comesUp<WinStreakMainPopupController>()) << "a tier was reached";
  ASSERT_TRUE(isBackHome());
  count(true, 2);
  tapIcon();
  ASSERT_TRUE(on<WinStreakMainPopupController>());
  step(240);
  const int money = coins();
  // With 1 + 2 wins the box at three wins is open, which is tier index 1. The tower is closed
  // right after the tap with no frames between, so the payment may not depend on an animation that
  // runs to its end.
  ASSERT_TRUE(tap(Ref<Object>(claimOf(1))));
  press("body/btn_close");
  EXPECT_TRUE(isBackHome());
  EXPECT_EQ(coins(), money + 15) << "paid, though the player left at once";

  home().onClickPlay();
  ASSERT_TRUE(until(inLevel));
  // One screw is moved before leaving, so that the level has really been played when the player
  // quits.
  nextScrew()->OnClickScrew();
  step(120);
  PauseController::createAndPopup("game", {});
  press("BasePopup/answers/home");
  ASSERT_TRUE(on<QuitConfirmController>()) << "a streak is at stake";
  photograph("streak_at_stake");
  while (on<QuitConfirmController>()) ASSERT_TRUE(press("BasePopup/answers/yes"));
  ASSERT_TRUE(comesUp<WinStreakMainPopupController>()) << "the fall is shown";
  EXPECT_EQ(model().curWinNum, 0);
  step(300);
  EXPECT_FALSE(streak().isPlayFallAnimAvailable());
  EXPECT_TRUE(isBackHome());

  count(true, 5);  // the third box holds coins
  step(10);
  const int before = coins();
  // The event ended a day ago with boxes still unclaimed, so the goodbye leads to a reward page.
  // Taps go on until it closes, at most ten times.
  startAgainAt(Thursday + 3 * Day);
  ASSERT_TRUE(comesUp<WinStreakFinishPopupController>());
  press("BasePopup/bg/go_btn_type/btn_green");
  ASSERT_TRUE(on<CommonRewardController>());
  for (int i = 0; i < 10 && on<CommonRewardController>(); ++i) tap(Middle), step(60);
  EXPECT_TRUE(isBackHome());
  EXPECT_EQ(WinStreakActivity::getActivity(), nullptr);
  EXPECT_GE(coins(), before + 20);
}

TEST_F(WinStreak, TellsWholeWhatIsInEachBoxWhereverItStands) {
  constexpr int Places = 20;
  for (glm::ivec2 shape : {Phone, TallPhone, Tablet}) {
    SCOPED_TRACE(shape.y);
    holdDevice(shape);
    comeAt(Thursday + Day / 2);
    model().isStart = true;
    tapIcon();
    step(400);
    auto* tower = on<WinStreakMainPopupController>();
    ASSERT_TRUE(tower);
    int asked = 0;
    for (int place = 0; place <= Places; ++place) {
      // Steps the tower through 21 places, from 0 to 1 in steps of 0.05, so that each box is met
      // at several heights.
      tower->scrollview->setPosition(float(place) / Places);
      step(5);
      for (Object* cell : tower->node_level_cell->children()) {
        // A box that cannot be tapped at this place is passed over. The count at the end makes
        // sure that enough were really asked.
        if (!tap(Ref<Object>(cell->findDeep("img_box")))) continue;
        step(40);
        auto bubble = UIManager::Instance()->FindUI<BattlePassRewardTipController>();
        ASSERT_TRUE(bubble);
        glm::vec3 corners[4];
        bubble->rootNode->worldCorners(corners);
        // Corner 2 is the upper one and corner 0 the lower, so the bubble must fit between the top
        // and the bottom of the screen.
        EXPECT_LE(canvasToScreen(corners[2]).y, float(shape.y)) << place;
        EXPECT_GE(canvasToScreen(corners[0]).y, 0) << place;
        tap(glm::vec2(shape) / 2.0f), step(40);
        ++asked;
      }
    }
    EXPECT_GT(asked, Places / 2);
  }
}

TEST_F(WinStreak, SaysGoodbyeToWhoeverReachedNothing) {
  comeAt(Thursday + Day / 2);
  model().isStart = true;
  step(10);
  startAgainAt(Thursday + 3 * Day);
  ASSERT_TRUE(comesUp<WinStreakFinishPopupController>());
  photograph("streak_goodbye");
  press("BasePopup/bg/go_btn_type/btn_green");
  // With no wins there is no box to pay, so the goodbye must lead home without a reward page.
  EXPECT_FALSE(on<CommonRewardController>());
  EXPECT_TRUE(isBackHome());
  EXPECT_EQ(WinStreakActivity::getActivity(), nullptr);
}

// Unlike its namesake for the rivals, show here neither opens nor leaves a page. It lets frames
// pass and takes a picture, so one animation can be caught at several moments.
class WinStreakScreens : public WinStreak, public testing::WithParamInterface<glm::ivec2> {
 protected:
  void show(const std::string& name, int frames = 100) {
    step(frames);
    photograph(format("{0}_{1}", name, GetParam().x));
  }
};

TEST_P(WinStreakScreens, AreWhole) {
  holdDevice(GetParam());
  comeAt(Thursday + Day / 2);
  WinStreakStartPopupController::createAndPopup({});
  show("streak_start");
  press("BasePopup/bg/go_btn_type/btn_green");
  show("streak_top", 30);
  show("streak_ground", 400);
  ASSERT_TRUE(isBackHome());
  count(true, 6);
  WinStreakMainPopupController::createAndPopup(false, {}, {});
  show("streak_climbing", 90);
  show("streak_hovering", 240);
  // Six wins reach the tiers at 1, 3 and 5, and index 2 is the one at five.
  ASSERT_TRUE(tap(Ref<Object>(claimOf(2))));
  show("streak_box", 45);
  ASSERT_TRUE(isBackHome());
  show("streak_home", 10);
  WinStreakFailConfirmPopupController::createAndPopup({}, true);
  show("streak_sure");
  press("BasePopup/answers/yes");
  show("streak_falling", 45);
  show("streak_fallen", 240);
  ASSERT_TRUE(isBackHome());
  count(true, 22);
  WinStreakMainPopupController::createAndPopup(false, {}, {});
  show("streak_summit", 400);
  ASSERT_TRUE(isBackHome());
  WinStreakFinishPopupController::createAndPopup({});
  show("streak_finish");
  ASSERT_TRUE(isBackHome());
  RulesPopup::createAndPopup("UI/ActivityWinStreak/WinStreakInfoPopup");
  show("streak_rules", 240);
  ASSERT_TRUE(isBackHome());
  count(true);  // at the top nothing is lost
  // Only the clock moves past the end, without a restart, so the tower is opened for an event that
  // is already over.
  gameClock().setUtcMilliseconds(Thursday + 3 * Day);
  WinStreakMainPopupController::createAndPopup(false, {}, {});
  show("streak_over", 60);
  const Ref<UIPopupBase> tower = onTop();
  ASSERT_TRUE(press("body/btn_claim_all"));
  EXPECT_TRUE(on<CommonRewardController>());
  show("streak_paid");
  tap(Middle);
  // The reference turns empty once the tower is destroyed. Waiting also ends if the tower becomes
  // active again, and that is the case which the next line rejects.
  EXPECT_TRUE(until([&] { return !tower || tower->object().isActive(); }));
  EXPECT_FALSE(tower) << "it would flash up between the reward and home";
}

INSTANTIATE_TEST_SUITE_P(OnAll, WinStreakScreens, EachShape);
