/*
 * Plays the merge event with simulated fingers on the real board and compares the model with what
 * is shown. Most tests pick a week, which decides the world, write pieces straight into the model,
 * open the board, act on it by taps and drags, and finish with expectShown(), which matches views
 * to items. Restarting the game in the middle of an animation is how they check that a change was
 * saved before it was seen. Positions of cells are worked out afresh for each touch, since the
 * board scrolls.
 */
#include "activities/activity_manager.h"
#include "activities/event_tips.h"
#include "activities/merge/area_board.h"
#include "activities/merge/dig_board.h"
#include "activities/merge/merge_chart.h"
#include "activities/merge/merge_popups.h"
#include "engine/input/input.h"
#include "foundation/event_params.h"
#include "game/photographed_world.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "shop/offers.h"
#include "shop/store_manager.h"
#include "shop/store_reward_controller.h"
#include "ui/core/effect_manager.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/common_reward_controller.h"

namespace {

/// A merge event, played by fingers on its board.
class MergeBoard : public PhotographedWorld<> {
 protected:
  using Status = eMergeItemStatus;
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  // The world changes weekly: the garden begins 7 days later, the beach 14 and the castle 21.
  // Loops over 7 * week + 1 therefore visit days 1, 8, 15 and 22, the Tuesday of each.
  static constexpr int64_t BakeryWeek = 20822 * Day;  // 2027-01-04, a Monday

  // Restarts the game at the given time with a player of level 60 and leaves it on a home screen
  // without popups, with a merge event running. Progress in the model is what the storage holds.
  void startAt(int64_t time) {
    startAgainAt(time);
    atLevel(60);
    ActivityManager::Instance().checkActivityExpired();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    // Closing one popup may bring up the next, so each one found sets the count back, and the loop
    // ends after rounds in which nothing was on top.
    for (int quiet = 0; quiet < 3; ++quiet) {
      if (Ref<UIPopupBase> popup = onTop()) popup->Close(), quiet = 0;
    }
    ASSERT_TRUE(MergeActivity::getActivity());
  }
  static void openBoard() {
    MergeMainPopupController::CreateAndPopup();
    step(60);
  }
  /// The bakery with nothing in its free rows but these; the first steps are known.
  void openWith(const std::map<int, std::pair<int, Status>>& items) {
    startAt(BakeryWeek + Day);
    // Marks the event as begun, so the hero's lesson with its mask doesn't stand between the
    // finger and the board.
    model().isStart = true;
    for (int i = FirstCell; i < int(model().itemList.size()); ++i) model().itemList[size_t(i)] = nullptr;
    for (auto [cell, item] : items) model().AddNormalItemVoInList(item.first, cell)->status = item.second;
    openBoard();
  }
  // There are six cells to a row, so this is the first cell of the third row.
  static constexpr int FirstCell = 12;  // the rows above are hidden at first

  static MergeMainPopupController& board() { return *MergeMainPopupController::current(); }
  static MergeActivityModel& model() { return *MergeActivity::getActivity()->model; }
  // The mask guide is created if it doesn't exist yet, so the question can be asked at any time;
  // what counts is whether one of its masks is visible.
  static bool isMasked() {
    const auto masks = UIGuider::Instance().GetOrCreateMaskGuide()->object().allBelow<GuideMaskBase>();
    return std::ranges::any_of(masks, [](const GuideMaskBase* mask) { return mask->object().isActiveInTree(); });
  }
  static int inBag() { return int(model().packageList.size()); }
  static int money() { return ProfileManager::Instance().getMoney(); }
  static MergeItemPointer itemAt(int cell) { return model().itemList.at(size_t(cell)); }
  // 0 stands for an empty cell. An index beyond the board throws.
  static int idAt(int cell) { return itemAt(cell) ? itemAt(cell)->itemId : 0; }
  // The point on the screen where the cell lies now. After the board has scrolled, the same index
  // gives another point.
  static glm::vec2 cell(int index) { return canvasToScreen(board().getBlockPosWithIndex(index)); }
  /// Goes on through whatever has opened.
  static void answerPopups() {
    auto screens = UIManager::Instance();
    if (auto popup = screens->FindUI<MergeGetNewItemController>()) popup->onClickCollect();
    if (auto popup = screens->FindUI<MergeNextStagePopup>()) popup->onClickNextStage();
    if (auto popup = screens->FindUI<MergeBoxPopupController>()) popup->onClickCollect();
    if (auto popup = screens->FindUI<CollectionMainPopupController>()) popup->Close();
    if (auto hero = screens->FindUI<MergeGuide>();
        hero && hero->object().isActive() && hero->button->object().isActive())
      tap(Ref<Object>(&hero->button->object()));
  }
  /// Each thing on the board has one view, in its cell; those beyond the window are hidden.
  static void expectShown() {
    // The range of cells inside the window, which moves as the board scrolls. Items outside it
    // must still have a view, but a hidden one.
    const MergePlay::Range window = MergeActivity::getActivity()->board().GetCurItemListEnabledRange();
    for (int i = 0; i < int(model().itemList.size()); ++i) {
      if (!itemAt(i)) continue;
      Ref<MergeOneItem> view = board().viewAt(i);
      ASSERT_TRUE(view) << i;
      EXPECT_LT(glm::distance(view->object().position(), board().getBlockPosWithIndex(i)), 0.01f) << i;
      EXPECT_EQ(view->object().isActiveInTree(), window.holds(i)) << i;
    }
    // Equal numbers rule out views left behind by pieces that are gone, which the loop over the
    // items can't notice.
    EXPECT_EQ(board().views().size(),
              size_t(std::ranges::count_if(model().itemList, [](auto& item) { return !!item; })));
  }
};

// Goes through the bakery's lesson: two sentences, a piece out of the bag, then a merge. At each
// step something else is tried first and must have no effect.
TEST_F(MergeBoard, TeachesItsFirstSteps) {
  startAt(BakeryWeek + Day);
  openBoard();
  for (int sentence = 0; sentence < 2; ++sentence) {
    step(60);
    photograph(format("merge_first{0}", sentence));
    ASSERT_TRUE(tap(Ref<Object>(&UIManager::Instance()->FindUI<MergeGuide>()->button->object())));
  }
  step(60);
  photograph("merge_first2");
  const int waiting = inBag(), last = int(model().itemList.size()) - 1;
  // The mask lets touches through to the bag alone, so a tap on a piece changes nothing.
  tap(cell(last));
  EXPECT_EQ(inBag(), waiting) << "only the bag can be tapped";
  tap(screenPointOf(board().package->object()));
  EXPECT_EQ(inBag(), waiting - 1);
  step(90);
  photograph("merge_first3");
  // Seven less than the last cell is the one straight above last - 1, six cells to a row. The
  // piece goes back, because the lesson asks for another target.
  drag(cell(last - 1), cell(last - 7));
  step(30);
  EXPECT_EQ(idAt(last - 1), 101) << "that was not its twin";
  input().down(0, cell(last - 1));
  step();
  input().move(0, cell(last));
  step(20);
  // The game is left and entered again while the finger holds the piece over its twin. The release
  // that follows must not count as a drop, so no merge happens.
  suspend(), step(2), resume();
  input().up(0, cell(last));
  step(30);
  EXPECT_EQ(idAt(last - 1), 101) << "a call came before it was dropped";
  // Two pieces 101 become one 102 in the cell they were dropped on, and the cell they came from is
  // empty.
  drag(cell(last - 1), cell(last));
  EXPECT_EQ(idAt(last - 1), 0);
  EXPECT_EQ(idAt(last), 102);
  step(240);
  photograph("merge_board");
  tap(screenPointOf(board().package->object()));
  step(90);
  UIManager::Instance()->FindUI<MergeGuide>()->Show("Look what you have got!", {0, 0}, true, 200, {});
  step(30);
  drag({360, 1000}, {360, 700});
  step(30);
  expectShown();
}

/// Who does what each hero asks for is soon alone with the board.
TEST_F(MergeBoard, EachHeroTeachesToTheEnd) {
  // For each week the cells to drag from and to. The beach's pair is empty, which reads as 0 and
  // 0, so a drag there would lead nowhere.
  const std::pair<int, int> twins[] = {{58, 59}, {91, 84}, {}, {11, 17}};
  for (int week = 0; week < 4; ++week) {
    SCOPED_TRACE(week);
    startAt(BakeryWeek + (7 * week + 1) * Day);
    openBoard();
    auto hero = UIManager::Instance()->FindUI<MergeGuide>();
    // Twelve steps are the limit, so a lesson that doesn't move on fails at the check below
    // instead of running on without end.
    for (int steps = 0; steps < 12 && hero->object().isActive(); ++steps) {
      step(60);
      photograph(format("merge_lesson{0}_{1}", week, steps));
      // A step waits for one of three things: the button under a sentence, a tap on the
      // highlighted spot, or else the drag of a piece onto its twin.
      if (hero->button->object().isActive()) {
        tap(Ref<Object>(&hero->button->object()));
      } else if (hero->effectNode->isActive()) {
        tap(screenPointOf(*hero->effectNode));
      } else {
        drag(cell(twins[week].first), cell(twins[week].second));
      }
      // The hero may be gone for a moment between two steps, so this waits a little for the next
      // one. Running into the limit is no failure here: it means the lesson is over.
      until([&] { return hero->object().isActive(); }, 3);
    }
    EXPECT_FALSE(hero->object().isActive());
    EXPECT_FALSE(isMasked());
    step(180);
    expectShown();
    // Ends the event, so that the next week's start doesn't find this one unfinished.
    MergeActivity::getActivity()->finishActivity();
  }
}

/// An order is answered while Pip speaks, and another while the castle's key flies to its door, which is a lesson, too.
TEST_F(MergeBoard, ALessonWaitsBehindWhatALateOrderBrings) {
  // Waits for the goods, taps them and expects one hammer more once their popup is gone. The count
  // is read while the popup is open, so the hammer must come with the taking.
  auto takeOrder = [] {
    const int hammers = ProfileManager::Instance().getHammerCount();
    step(120);
    tap({360, 1000});
    EXPECT_TRUE(until([] { return !UIManager::Instance()->ExistsUI<StoreRewardController>(); }, 5));
    EXPECT_EQ(ProfileManager::Instance().getHammerCount(), hammers + 1);
  };
  auto order = [] {
    auto owed = std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Hammer, 1}}, "test");
    StoreRewardController::createAndPopup(std::move(owed), "", {});
  };
  startAt(BakeryWeek + Day);
  openBoard();
  order();
  takeOrder();
  EXPECT_TRUE(tap(Ref<Object>(&UIManager::Instance()->FindUI<MergeGuide>()->button->object()))) << "it goes on";

  MergeActivity::getActivity()->finishActivity();
  startAt(BakeryWeek + 22 * Day);
  // With the start and the parcels' popup marked as done, neither gets in the way of the two
  // pieces 105, whose merge gives the castle's key.
  model().isStart = true, model().multiTierPopOnce = true;
  for (int place : {36, 37}) model().AddNormalItemVoInList(105, place);
  openBoard();
  drag(cell(36), cell(37));
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeGetNewItemController>(); }));
  step(60);
  answerPopups();
  ASSERT_TRUE(until([] { return board().IsScrolling; }));
  step(40);
  // The order arrives 40 frames into the scrolling. When that ends, the door's lesson would be
  // next, but it must not mask the screen as long as the goods are waiting.
  order();
  ASSERT_TRUE(until([] { return !board().IsScrolling; }));
  EXPECT_FALSE(isMasked());
  takeOrder();
  EXPECT_TRUE(until([] { return isMasked(); }, 2)) << "now it is its turn";
}

/// Whenever the player leaves, nothing of the lesson stays over the home screen.
TEST_F(MergeBoard, ALessonEndsWithItsBoard) {
  for (int week = 0; week < 4; ++week) {
    SCOPED_TRACE(week);
    // The moment counts how many sentences are answered before leaving, and adds 0, 7, 14 or 21
    // frames, so the board closes at different points of the lesson's animations.
    for (int moment = 0; moment < 4; ++moment) {
      startAt(BakeryWeek + (7 * week + 1) * Day);
      // The same week is opened four times, so the mark of the lesson is taken back each time;
      // otherwise it would be taught once.
      model().isStart = false, model().multiTierPopOnce = true;
      openBoard();
      auto hero = [] { return UIManager::Instance()->FindUI<MergeGuide>(); };
      for (int sentence = 0; sentence < moment; ++sentence) {
        step(60);
        if (hero()->button->object().isActive()) tap(Ref<Object>(&hero()->button->object()));
      }
      step(moment * 7);
      board().Close();
      ASSERT_TRUE(until([] { return !UIManager::Instance()->ExistsUI<MergeMainPopupController>(); }));
      // The mask belongs to the guide and not to the board, so it would stay over the home screen
      // if closing the board didn't end the lesson.
      EXPECT_FALSE(isMasked());
      EXPECT_TRUE(until([] { return atHome(); }, 2)) << moment;
    }
    MergeActivity::getActivity()->finishActivity();
  }
}

TEST_F(MergeBoard, ATaughtStepEndsWhenItCantBeDoneAnyMore) {
  startAt(BakeryWeek + Day);
  openBoard();
  for (int sentence = 0; sentence < 2; ++sentence) {
    step(60);
    ASSERT_TRUE(tap(Ref<Object>(&UIManager::Instance()->FindUI<MergeGuide>()->button->object())));
  }
  step(60);
  tap(screenPointOf(board().package->object()));
  tap(screenPointOf(*board().object().findDeep("btn_close")));  // the piece still flies: the lesson goes on
  step(60);
  ASSERT_TRUE(UIManager::Instance()->ExistsUI<MergeMainPopupController>());
  ASSERT_TRUE(isMasked()) << "drag it onto its twin";
  // The piece from the bag lies in the last cell but one, its twin in the last. The merge is done
  // through the activity and not by a finger, so the lesson has to notice by itself that its step
  // can't be done any more.
  const int last = int(model().itemList.size()) - 1;
  MergeActivity::getActivity()->MoveOneItem(last - 1, last);
  EXPECT_TRUE(until([] { return !isMasked(); }, 2));
}

TEST_F(MergeBoard, WhatIsDroppedMergesSwapsMovesOrGoesBack) {
  // Three states of a piece: free ones can be dragged, exposed ones sit in ice but can be merged
  // into, and frozen ones wait until a neighbour melts.
  openWith({{36, {102, Status::Free}},
            {37, {102, Status::Free}},
            {38, {201, Status::Free}},
            {42, {103, Status::Expose}},
            {48, {105, Status::Freeze}}});
  drag(cell(36), cell(37));
  step(60);
  EXPECT_EQ(idAt(37), 103);
  // Cell 48 lies straight below 42. The merge at 42 makes a free 104 and turns the frozen piece
  // beneath into an exposed one.
  drag(cell(37), cell(42));  // into the ice, which melts
  step(60);
  EXPECT_EQ(idAt(42), 104);
  EXPECT_EQ(itemAt(42)->status, Status::Free);
  EXPECT_EQ(itemAt(48)->status, Status::Expose) << "its neighbour thaws";
  // 104 and 201 can't merge, and both are free, so they change places.
  drag(cell(42), cell(38));
  step(60);
  EXPECT_EQ(idAt(38), 104);
  EXPECT_EQ(idAt(42), 201) << "they have changed places";
  drag(cell(38), cell(59));
  step(60);
  EXPECT_EQ(idAt(59), 104);
  // Three drops that must change nothing: onto ice with another id, 250 points away from the cell,
  // and a piece in ice dragged to a free cell.
  drag(cell(59), cell(48));
  drag(cell(59), cell(59) + glm::vec2(0, 250));
  drag(cell(48), cell(50));  // ice can't be taken away
  step(60);
  EXPECT_EQ(idAt(59), 104);
  EXPECT_EQ(idAt(48), 105);
  expectShown();
}

TEST_F(MergeBoard, OneFingerHoldsOneThing) {
  openWith({{36, {102, Status::Free}}, {50, {102, Status::Free}}, {52, {201, Status::Free}}});
  input().down(0, cell(36));
  step();
  // The first finger keeps holding its piece while a second one tries to carry off the piece at
  // 52. That second drag must be ignored.
  input().move(0, cell(43));
  step(2);
  input().down(1, cell(52));
  step();
  input().move(1, cell(58));
  step(2);
  input().up(1, cell(58));
  step(2);
  EXPECT_EQ(idAt(52), 201);
  board().onClickChart();  // a popup opens over the board
  step(30);
  // Cell 50 holds the twin, so this release would merge if the piece were still held. The popup
  // must have ended the drag before.
  input().up(0, cell(50));
  step(30);
  EXPECT_EQ(idAt(50), 102) << "what was held has gone back";
  EXPECT_EQ(idAt(36), 102);
  EXPECT_FALSE(board().IsTouching());
  expectShown();
}

/// An ad or a call comes, and the finger leaves the glass meanwhile.
TEST_F(MergeBoard, WhatIsHeldGoesBackWhenTheGameLeaves) {
  openWith({{36, {102, Status::Free}}, {50, {102, Status::Free}}, {40, {302, Status::Free}}});
  scriptSystemScreens({});
  for (bool isAd : {false, true}) {
    // Two situations: a piece held over its twin, and one that is selected and pressed in place.
    // The first would end in a merge, the second in using the piece, if the release still counted.
    for (auto [from, to] : {std::pair(36, 50), {40, 40}}) {
      SCOPED_TRACE(format("{0} {1}", isAd, from));
      if (from == to) tap(cell(from));  // the next tap would use it
      input().down(0, cell(from));
      step();
      input().move(0, cell(to));
      step(20);
      // The interruption is either an ad's screen or the suspended game. In both, the finger is
      // lifted while the game is away, so the board must give up the touch by itself.
      isAd ? openSystemScreen({"ad", [](Object&) {}, [](const std::string&) {}}) : suspend();
      step(2);
      input().up(0, cell(to));
      step(2);
      isAd ? closeSystemScreen("over") : resume();
      step(30);
      EXPECT_EQ(idAt(36), 102);
      EXPECT_EQ(idAt(40), 302);
      EXPECT_FALSE(board().IsTouching());
      expectShown();
    }
  }
  // Shows that giving up the touch didn't leave the board locked: the same two pieces now merge
  // into a 103.
  drag(cell(36), cell(50));
  EXPECT_EQ(idAt(50), 103) << "the board takes touches as before";
}

TEST_F(MergeBoard, ARewardIsPaidOnceThoughTheGameEnds) {
  openWith({{40, {302, Status::Free}}});
  const int before = money();
  tap(cell(40));
  step(20);
  EXPECT_EQ(money(), before) << "the first tap selects";
  tap(cell(40));
  EXPECT_EQ(idAt(40), 0);
  // The restart cuts off the flight of the coins. The 7 coins must be there exactly once, so they
  // are booked with the second tap and not when they land.
  startAt(BakeryWeek + Day);  // while the coins fly
  EXPECT_EQ(money(), before + 7);
  EXPECT_EQ(idAt(40), 0);
}

TEST_F(MergeBoard, OpensItsNextRowWhenWhatItAsksForIsFound) {
  // 105 and 105 make the 106 that the next row asks for. The piece at 58 lies in the lowest row
  // and is there to be moved into the bag.
  openWith({{40, {105, Status::Free}}, {41, {105, Status::Free}}, {58, {203, Status::Free}}});
  const int waiting = inBag();
  drag(cell(40), cell(41));
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeGetNewItemController>(); }));
  photograph("merge_new_item");
  step(60);
  UIManager::Instance()->FindUI<MergeGetNewItemController>()->onClickCollect();
  ASSERT_TRUE(until([] { return board().IsScrolling; }));
  EXPECT_EQ(inBag(), waiting + 1) << "the lowest row went into the bag";
  ASSERT_TRUE(until([] { return !board().IsScrolling; }));
  // cellAt turns a position back into an index. After the scroll, cell 6 has come into the window,
  // while 58 has left it and gives -1.
  EXPECT_EQ(board().cellAt(board().getBlockPosWithIndex(6)), 6);
  EXPECT_EQ(board().cellAt(board().getBlockPosWithIndex(58)), -1);
  expectShown();
}

TEST_F(MergeBoard, ANewItemIsCelebratedWhenTheHandIsFree) {
  openWith({{40, {105, Status::Free}}, {41, {105, Status::Free}}, {50, {203, Status::Free}}});
  auto isCelebrated = [] { return UIManager::Instance()->ExistsUI<MergeGetNewItemController>(); };
  drag(cell(40), cell(41));
  step(30);
  input().down(0, cell(50));
  step();
  input().move(0, cell(44));
  // Long enough for the celebration to have come, were it not for the finger. It waits for the
  // release, so the drop isn't lost under a popup.
  step(180);
  EXPECT_TRUE(board().IsTouching());
  EXPECT_FALSE(isCelebrated());
  input().up(0, cell(44));
  EXPECT_TRUE(until(isCelebrated, 0.5));
  EXPECT_EQ(idAt(44), 203) << "it was put where the finger let go";
}

/// One merge away from its next rows, with nothing else to show.
class BoardThatMovesOn : public MergeBoard {
 protected:
  // Leaves the board with one exposed 101 as its last ice and a free twin beside it. Since 106 has
  // been found already, melting that ice is all that is missing before the board scrolls.
  void openBeforeItsNextRow(std::map<int, std::pair<int, Status>> items) {
    items[44] = {101, Status::Free}, items[45] = {101, Status::Expose};
    openWith(items);
    // With 102 marked as found, the merge of the two 101 brings no celebration that would hold up
    // the scrolling.
    for (int found : {102, 106}) find(found);
    // What the finds have opened is answered for 300 frames, so the tests begin with an idle
    // board.
    for (int frame = 0; frame < 300; ++frame) answerPopups(), step();
  }
  void breakTheLastIce() { drag(cell(44), cell(45)); }
  // Marks an id as found without laying a piece on the board.
  static void find(int id) {
    auto piece = std::make_shared<MergeOneItemVo>();
    piece->itemId = id;
    MergeActivity::getActivity()->AddUnlockItemId(piece, 0, eMergeItemSource::Default);
  }
};

TEST_F(BoardThatMovesOn, WhenTheHandIsFree) {
  for (bool isLost : {false, true}) {
    openBeforeItsNextRow({{50, {203, Status::Free}}});
    breakTheLastIce();
    // The target is worked out before the ice breaks, as the scrolling would move it.
    const glm::vec2 aim = cell(38);
    input().down(0, cell(50));
    step();
    input().move(0, aim);
    // The board must not scroll as long as a piece is in the hand, because the cell under the
    // finger would change.
    EXPECT_FALSE(until([] { return board().IsScrolling; }, 4));
    if (isLost) suspend(), step(2), resume();
    input().up(0, aim);
    EXPECT_TRUE(until([] { return board().IsScrolling; }, 1));
    // A normal release puts the piece into cell 38. If the game was left in between, the piece is
    // back in cell 50. The board scrolls in both cases.
    EXPECT_EQ(idAt(isLost ? 50 : 38), 203) << "it was put where the finger let go";
    MergeActivity::getActivity()->finishActivity();
  }
}

TEST_F(BoardThatMovesOn, BetweenTheMovesOfAQuickHand) {
  std::map<int, std::pair<int, Status>> items;
  // Fills cells 12 to 35 with twelve pairs, enough merges to keep the hand busy, with 15 frames
  // between them.
  for (int place = 12; place < 36; ++place) items[place] = {101, Status::Free};
  openBeforeItsNextRow(items);
  breakTheLastIce();
  // Waiting for a long pause would never let the board move on for a quick player. It has to find
  // its moment between two drags.
  for (int place = 12; place < 36 && !board().IsScrolling; place += 2) step(15), drag(cell(place), cell(place + 1));
  EXPECT_TRUE(board().IsScrolling);
}

TEST_F(BoardThatMovesOn, WhileAQuickHandEmptiesTheBag) {
  openBeforeItsNextRow({});
  // Forty pieces are more than the 30 taps can take out, so the bag doesn't run dry and end the
  // haste by itself.
  model().packageList.assign(40, 101);
  breakTheLastIce();
  for (int taps = 0; taps < 30 && !board().IsScrolling; ++taps) tap(screenPointOf(board().package->object())), step(6);
  EXPECT_TRUE(board().IsScrolling);
}

/// The next piece may be in the hand before the last merge has been seen.
TEST_F(BoardThatMovesOn, AfterTheNewItemOfAQuickHandWasCelebrated) {
  startAt(BakeryWeek + 22 * Day);
  model().isStart = true;
  for (int place : {30, 31}) model().AddNormalItemVoInList(101, place);
  for (int place : {36, 37}) model().AddNormalItemVoInList(105, place);
  // 102 is known, so the first merge brings no popup, and the celebration that is expected can
  // come from the 106 of the second merge alone.
  find(102);
  openBoard();
  drag(cell(30), cell(31), 0.1);
  // Starts right after the first drag, while that merge is still being shown. The new item must be
  // celebrated before the board begins to scroll.
  drag(cell(36), cell(37), 0.5);
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeGetNewItemController>(); }));
  EXPECT_FALSE(board().IsScrolling);
}

/// A child with the phone: whatever is dragged, tapped and interrupted, what is seen is what there is.
class AnyFinger : public MergeBoard, public testing::WithParamInterface<int> {
 protected:
  // Drawn from the window as it is now, so the finger aims at cells that can be seen.
  glm::vec2 anyCell() {
    const MergePlay::Range range = MergeActivity::getActivity()->board().GetCurItemListEnabledRange();
    return cell(range.start + random.integer(0, range.count));
  }
  void bringPieces() {
    MergeActivity& event = *MergeActivity::getActivity();
    event.PushOneItemInPackage(event.board().piecesOfLevel(true));
  }
  void merge() {
    MergeActivity& event = *MergeActivity::getActivity();
    // Pairs with a piece in ice come first, as they open the board further; then free pairs. With
    // neither, a random drag takes the place of the merge.
    auto pair = event.board().GetTwoItemVoWhichCanMergeInMask();
    if (pair.empty()) pair = event.board().GetTwoItemVoWhichCanMerge();
    if (pair.empty()) return drag(anyCell(), anyCell(), 0.1);
    // A piece in ice can't be dragged, just merged into. If the move isn't allowed in this
    // direction, the two change roles.
    if (!event.board().IsAllowMerge(event.board().GetBlockIndex(pair[0]), event.board().GetBlockIndex(pair[1])))
      std::swap(pair[0], pair[1]);
    drag(cell(event.board().GetBlockIndex(pair[0])), cell(event.board().GetBlockIndex(pair[1])), 0.1);
  }
  void tapThrice(glm::vec2 place) {
    // The first tap selects, the second uses the piece, and the third meets whatever that has left
    // behind.
    for (int taps = 0; taps < 3; ++taps) tap(place);
  }
  // The fixed seed makes each run repeat the same touches, so a failure can be reproduced.
  Random random{7};
};

TEST_P(AnyFinger, LeavesTheBoardTrue) {
  startAt(BakeryWeek + 7 * GetParam() * Day + Day);
  model().isStart = true;
  model().paramInt = 15;  // the garden has explained itself
  if (model().curStage == 1) MergeActivity::getActivity()->NextStage();
  openBoard();
  for (int turn = 0; turn < 400; ++turn) {
    // Merging gets the largest share, so the board moves forward; the other numbers bring pieces,
    // tap the bag or the pots, and disturb.
    const int what = random.integer(0, 10);
    if (what == 0) bringPieces();
    if (what == 1) tap(screenPointOf(board().package->object()));
    if (what == 2) tap(glm::vec2(80, 230));  // pots, where there are any
    if (what == 3) tap(glm::vec2(600, 230));
    if (what == 4) drag(anyCell(), anyCell(), 0.1);
    if (what == 5 || what == 6) tapThrice(anyCell());
    if (what > 6) merge();
    step(random.integer(0, 30));
    answerPopups();
    // The full comparison needs a quiet board and takes time, so it is made every 80 turns: after
    // turns 79, 159, 239, 319 and 399.
    if (turn % 80 != 79) continue;
    auto isQuiet = [] {
      answerPopups();
      // The board is itself a popup, so a count of 1 means that nothing lies over it.
      return !board().IsScrolling && UIManager::Instance()->getPopupCount() == 1;
    };
    ASSERT_TRUE(until(isQuiet, 20)) << turn;
    // A popup or a scroll may follow after a pause. Any unrest sets the count back, so the
    // comparison waits for several quiet stretches of 30 frames in a row.
    for (int quiet = 0; quiet < 8; ++quiet) quiet = (step(30), isQuiet()) ? quiet : 0;
    expectShown();
  }
  photograph(format("merge_played{0}", GetParam()));
  // Guards against a test that passes because nothing happened: the main line must have got beyond
  // level 4.
  EXPECT_GT(MergeActivity::getActivity()->board().GetTotalLevelWithItemId(MergeMainLine), 4);
}
INSTANTIATE_TEST_SUITE_P(InEveryWorld, AnyFinger, testing::Range(0, 4));

TEST_F(MergeBoard, WhatALevelHasBroughtLeapsIntoTheIcon) {
  startAt(BakeryWeek + Day);
  MergeActivity& event = *MergeActivity::getActivity();
  home().refreshActivity();
  const int waiting = inBag();
  // 999 is not a piece of this event, so three of the four reach the bag. The restart that follows
  // shows that they are kept until home can show them.
  event.keepWonPieces({102, 102, 203, 999});
  startAt(BakeryWeek + Day);  // before the home screen has shown them
  home().refreshActivity();
  auto isShown = std::make_shared<bool>(false);  // the icon's word may come after the test
  ActivityParam change;
  change.activityId = MergeActivity::getActivity()->getActivityId();
  change.onAnimFinish = [isShown] { *isShown = true; };
  EventManager::Instance().TriggerEvent(EventKeys::ActivityValueChanged, change);
  // The pieces are counted before the animation has ended: the bag holds them at once, and the
  // leap into the icon is for show.
  EXPECT_EQ(inBag(), waiting + 3) << "one was not of this event";
  EXPECT_TRUE(until([&] { return *isShown; }, 3));
  MergeActivity::getActivity()->keepWonPieces({102, 203});
  *isShown = false;
  // The second time the callback must still be waiting after 45 frames, so that whatever comes
  // next at home doesn't start too early.
  EventManager::Instance().TriggerEvent(EventKeys::ActivityValueChanged, change);
  step(45);
  photograph("merge_leap");
  EXPECT_FALSE(*isShown) << "what follows waits until they have landed";
  EXPECT_TRUE(until([&] { return *isShown; }, 3));
}

/// The pots explain what they can do now.
TEST_F(MergeBoard, AnOpenGardenHidesNothing) {
  startAt(BakeryWeek + 8 * Day);
  model().isStart = true;
  model().multiTierPopOnce = true;
  model().totalLevelDic.SetItem(1, 11);
  openBoard();
  const MergePlay::Range range = MergeActivity::getActivity()->board().GetCurItemListEnabledRange();
  const int cells[] = {range.start + range.count - 1, range.start + range.count - 2};
  // These go straight into the model while the board is open. Closing and opening it again lets
  // the board build their views.
  for (int cell : cells) model().AddNormalItemVoInList(111, cell);
  board().Close();
  step(60);
  openBoard();
  photograph("merge_last_leaves");
  drag(cell(cells[0]), cell(cells[1]));
  auto isOpen = [] {
    // The merge of two 111 gives level 12, the last of the garden's locks: the index is the level
    // less 7, here 5.
    answerPopups();
    return model().areaLockIndex == 5 && !board().IsScrolling;
  };
  ASSERT_TRUE(until(isOpen, 30)) << model().areaLockIndex << " " << idAt(cells[0]) << " " << idAt(cells[1]);
  for (int quiet = 0; quiet < 5; ++quiet) step(60), answerPopups();
  photograph("merge_open_garden");
  // paramInt is a set of flags, and the one with the value 4 belongs to the multiplier.
  EXPECT_TRUE(model().paramInt & 4) << "the multiplier was explained";
  expectShown();
}

/// The last leaves lie above the window until that moves, and it doesn't while there is ice below. The hero may speak
/// before.
TEST_F(MergeBoard, TheGardensKeysFlyIntoLocksThatAreSeen) {
  constexpr int Twins[] = {56, 57}, Ice = 73, Warm = 74;
  // Finds the key while it flies over the board, and fails if the multiplier's view is there at
  // the same time.
  auto key = [] {
    Ref<Object> key = board().air().find("key");
    EXPECT_FALSE(key && board().object().getBelow<MergeCreator1Ratio>()) << "one show after the other";
    return key;
  };
  auto isQuiet = [] { return answerPopups(), !board().IsScrolling && UIManager::Instance()->getPopupCount() == 1; };
  // Level 11 without ice, then level 12 without and with it. The piece in ice keeps the window
  // from moving, and so keeps the locks out of sight.
  for (auto [level, withIce] : {std::pair{11, false}, {12, false}, {12, true}}) {
    SCOPED_TRACE(format("{0}, ice: {1}", level, withIce));
    // Each case needs an untouched garden, so the game is left, the storage wiped and the offers
    // marked as seen again.
    quitNow();
    store().removeAll();
    hasSeenOffers();
    startAt(BakeryWeek + 8 * Day);
    // 7 has the flags 1, 2 and 4 set, so those explanations are done; the one with the value 8 is
    // still to come, which makes 15 at the end.
    model().isStart = true, model().multiTierPopOnce = true, model().paramInt = 7;
    // Marks the lower pieces as found, up to the twins themselves: for level 11 these are 101 to
    // 110. The 111 made from two 110 is then the one new item.
    for (int id = 101; id < 100 + level; ++id) {
      auto piece = std::make_shared<MergeOneItemVo>();
      piece->itemId = id;
      MergeActivity::getActivity()->AddUnlockItemId(piece, 0, eMergeItemSource::Default);
    }
    model().totalLevelDic.SetItem(1, level - 1);
    for (size_t cell = 35; cell < model().itemList.size(); ++cell) model().itemList[cell] = nullptr;
    for (int cell : Twins) model().AddNormalItemVoInList(99 + level, cell);
    if (withIce) {
      // The ice gets a free twin beside it, so that it can be melted later with one drag.
      model().AddNormalItemVoInList(106, Ice)->status = Status::Expose;
      model().AddNormalItemVoInList(106, Warm);
    }
    openBoard();
    drag(cell(Twins[0]), cell(Twins[1]));
    ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeGetNewItemController>(); }));
    // The index must already be 4 for level 11 and 5 for level 12, although no key has flown yet.
    ASSERT_TRUE(until([aim = level - 7] { return answerPopups(), model().areaLockIndex == aim; }))
        << "saved before it is seen";
    if (withIce) {
      EXPECT_FALSE(until([&] { return answerPopups(), bool(key()); }, 5)) << "it would fly to nowhere";
      ASSERT_TRUE(until(isQuiet));
      EXPECT_EQ(model().paramInt, 15) << "the sign of what the switch can do now has flown all the same";
      // Melting the last ice lets the window move. Then the locks come into view, and the key may
      // fly.
      drag(cell(Warm), cell(Ice));
    }
    ASSERT_TRUE(until([&] { return answerPopups(), bool(key()); }, 20));
    EXPECT_FALSE(UIManager::Instance()->FindUI<MergeGuide>() &&
                 UIManager::Instance()->FindUI<MergeGuide>()->object().isActive());
    const auto locks = board().object().allBelow<MergeAreaLock>();
    EXPECT_TRUE(std::ranges::any_of(locks, [](auto* lock) { return lock->object().isActiveInTree(); }));
    ASSERT_TRUE(until([&] { return !key() && isQuiet(); }, 20));
    // Gives late popups five more rounds to appear and be answered before the final state is
    // checked.
    for (int quiet = 0; quiet < 5; ++quiet) step(60), answerPopups();
    EXPECT_EQ(model().paramInt, 15);
    EXPECT_TRUE(board().object().allBelow<MergeAreaLock>().empty()) << "it has fallen";
    expectShown();
  }
}

TEST_F(MergeBoard, PotsCanBeTappedWhileTheWateringCanFlies) {
  startAt(BakeryWeek + 8 * Day);
  model().isStart = true, model().paramInt = 15;
  const int free = MergeActivity::getActivity()->board().FindAllEmptyBlockIndex().front();
  model().AddNormalItemVoInList(501, free);
  openBoard();
  const int seeds = model().creator1RestCount;
  // The first tap selects the watering can, the second uses it. The pots have level 2 at once,
  // while the can is still in the air.
  for (int taps = 0; taps < 2; ++taps) tap(cell(free));
  EXPECT_EQ(model().creator1Level, 2);
  Object& pots = *board().object().findDeep("mergeCreator1");
  // A tap during the flight must take exactly one seed, and the label has to show the new number
  // already.
  tap(screenPointOf(*pots.find("rect_source1")));
  EXPECT_EQ(model().creator1RestCount, seeds - 1);
  EXPECT_EQ(pots.findDeep("text_rest_count")->get<Label>()->text(), format("x{0}", seeds - 1));
  tap(screenPointOf(*pots.find("tips_button3")));  // a locked one explains itself
  EXPECT_EQ(logged(), std::vector<std::string>());
  step(120);
  expectShown();
}

TEST_F(MergeBoard, TheGardensParcelsFollowEachTap) {
  startAt(BakeryWeek + 8 * Day);
  model().isStart = true;
  openBoard();
  const Ref<Object> parcels = board().object().findDeep("node_multitier");
  for (int taps : {1, 2, 2, 3}) {
    // An odd number of taps turns the state round, an even number leaves it. Shown parcels are
    // expected hidden after 1 tap and unchanged after 2.
    const bool isShown = parcels->isActive() == (taps % 2 == 0);
    // Six frames between taps are fewer than the 30 allowed at the end, so a tap may come while
    // the parcels still move, and must count all the same.
    for (int i = 0; i < taps; ++i) tap(board().object().findDeep("node_purchase_arrow")), step(6);
    step(30);
    EXPECT_EQ(parcels->isActive(), isShown) << taps;
  }
}

/// A hall ends when its key has come and the player goes through the door.
TEST_F(MergeBoard, TheNextHallBeginsInOneStep) {
  constexpr int64_t CastleWeek = BakeryWeek + 21 * Day;
  constexpr int DoorCell = 9;
  startAt(CastleWeek + Day);
  model().isStart = true;
  for (int cell : {36, 37}) model().AddNormalItemVoInList(105, cell);
  openBoard();
  // Without the key the door must not offer the next hall.
  tap(cell(DoorCell));
  step(60);
  EXPECT_FALSE(UIManager::Instance()->ExistsUI<MergeNextStagePopup>()) << "it is locked";
  drag(cell(36), cell(37));
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeGetNewItemController>(); }));
  step(60);
  UIManager::Instance()->FindUI<MergeGetNewItemController>()->onClickCollect();
  ASSERT_TRUE(until([] { return board().IsScrolling; }));
  step(90);
  photograph("merge_key");
  ASSERT_TRUE(until([] { return !board().IsScrolling; }));
  step(60);
  tap(cell(DoorCell));  // the hero asks for it
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeNextStagePopup>(); }));
  step(60);
  photograph("merge_door");
  const int waiting = inBag();
  UIManager::Instance()->FindUI<MergeNextStagePopup>()->onClickNextStage();
  // Stage, board size and bag are checked right after the click, before any animation: 48 cells
  // are eight rows of six.
  EXPECT_EQ(model().curStage, 2);
  EXPECT_EQ(model().itemList.size(), 48u);
  EXPECT_GT(inBag(), waiting);
  step(120);
  photograph("merge_whirl");
  const int bag = inBag();
  // A restart in the middle of the whirl must find the new hall complete, with the same number of
  // pieces in the bag.
  startAt(CastleWeek + Day);  // while everything whirls
  EXPECT_EQ(model().curStage, 2);
  EXPECT_EQ(model().itemList.size(), 48u);
  EXPECT_EQ(inBag(), bag);
  openBoard();
  photograph("merge_hall");
  expectShown();
  board().Close();
  step(60);

  // The last door leads nowhere: it asks for no key.
  MergeActivity::getActivity()->NextStage();
  openBoard();
  // Cells may be empty, so the pointer is tested before the type of the item is read.
  const auto door = std::ranges::find_if(
      model().itemList, [](const MergeItemPointer& item) { return item && item->type == eMergeItemType::Stage; });
  ASSERT_NE(door, model().itemList.end());
  tap(cell(int(door - model().itemList.begin())));
  step(20);
  photograph("merge_last_hall");
  EXPECT_FALSE(board().viewOf(*door)->object().findDeep("DoorBubble"));
}

/// Who wants to leave a level sees which pieces he has found in it.
TEST_F(MergeBoard, PiecesAtStakeAreShownToWhoeverGivesUp) {
  for (int week = 0; week < 4; ++week) {
    SCOPED_TRACE(week);
    startAt(BakeryWeek + (7 * week + 1) * Day);
    model().isStart = true;
    home().onClickPlay();
    ASSERT_TRUE(until([] { return inLevel(); }));
    logged();
    auto hasFound = [] { return !game().play().state().mergeCollect.empty(); };
    // Takes out one screw after another until a piece turns up. The end of the level also stops
    // the loop, and the next line then tells whether anything was found.
    ASSERT_TRUE(until(
        [&] {
          if (Ref<Screw> screw = nextScrew()) screw->OnClickScrew();
          return hasFound() || game().gameOver() || game().gameWin();
        },
        200));
    ASSERT_TRUE(hasFound());
    QuitConfirmController::createAndPopup({});
    auto* confirm = on<QuitConfirmController>();
    ASSERT_TRUE(confirm);
    // The first yes doesn't close the popup; it brings up the pieces that would be lost.
    confirm->onClickYes();
    step(60);
    photograph(format("merge_stake_quit{0}", week));
    EXPECT_TRUE(confirm->object().getBelow<MergeRetrieveItem>());
    confirm->Close();
    ReviveController::createAndPopup("clear_screw");
    auto* revive = on<ReviveController>();
    ASSERT_TRUE(revive);
    // Closing the offer to revive is answered in the same way, with the pieces at stake.
    revive->onClose();
    step(60);
    photograph(format("merge_stake_revive{0}", week));
    EXPECT_TRUE(revive->object().getBelow<MergeRetrieveItem>());
    EXPECT_EQ(logged(), std::vector<std::string>());
    MergeActivity::getActivity()->finishActivity();
  }
}

TEST_F(MergeBoard, AFullChestIsPaidOnceThoughTheGameEnds) {
  constexpr int64_t BeachWeek = BakeryWeek + 14 * Day;
  constexpr int Pearls = 42;  // in the lowest row
  startAt(BeachWeek + Day);
  model().isStart = true;
  // Four pearls, one more than the chest needs, so it is full while something still flies.
  for (int i = 0; i < 4; ++i) model().AddNormalItemVoInList(5001, Pearls + i);
  openBoard();
  for (int i = 0; i < 4; ++i) {
    tap(cell(Pearls + i));
    step();
    tap(cell(Pearls + i));
  }
  EXPECT_EQ(model().curLevel, 2);
  const int before = money();
  // The pearls are counted, but the chest has not been handed over, so the coins can't have
  // changed yet. The chest is offered when the board opens again.
  startAt(BeachWeek + Day);  // while the pearls fly
  EXPECT_EQ(money(), before);
  openBoard();
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeBoxPopupController>(); }));
  step(120);
  photograph("merge_chest");
  // The chest was shown but not taken. The restart pays its 40 coins, and the board must not offer
  // it a second time.
  startAt(BeachWeek + Day);  // before it was taken
  EXPECT_EQ(money(), before + 40);
  openBoard();
  step(120);
  EXPECT_FALSE(UIManager::Instance()->ExistsUI<MergeBoxPopupController>());
}

/// And no further chest seems to be filled for nothing.
TEST_F(MergeBoard, OneChestHoldsWhatSeveralGive) {
  constexpr int Pearl = 42;
  startAt(BakeryWeek + 15 * Day);
  model().isStart = true;
  // One piece fills several chests at once. They are handed out in one popup, and the level shown
  // goes from 1 to 4.
  model().AddNormalItemVoInList(5004, Pearl);  // it fills three
  openBoard();
  tap(cell(Pearl));
  step();
  tap(cell(Pearl));
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeBoxPopupController>(); }));
  step(120);
  answerPopups();
  ASSERT_TRUE(until([] { return !UIManager::Instance()->ExistsUI<MergeBoxPopupController>(); }));
  step(2);
  EXPECT_EQ(board().object().getBelow<DigProgress>()->txtLevel->text(), "4");
}

/// Pearls may be taken while the bar still fills for others.
TEST_F(MergeBoard, NoChestOpensBeforeItsBarIsFull) {
  constexpr int Pearls = 42, UntilTheBarFills = 55;
  startAt(BakeryWeek + 15 * Day);
  // The model is at the next level as soon as the third pearl is taken, but the view lags behind.
  model().isStart = true;
  for (int i = 0; i < 3; ++i) model().AddNormalItemVoInList(5001, Pearls + i);
  openBoard();
  for (int i = 0; i < 3; ++i) {
    tap(cell(Pearls + i));
    step();
    tap(cell(Pearls + i));
    // The pause falls after the first pearl, so the other two are taken while the bar is busy with
    // it.
    if (i == 0) step(UntilTheBarFills);
  }
  ASSERT_EQ(model().curLevel, 2);
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeBoxPopupController>(); }));
  // When the chest opens, the bar must stand at its full mark and not at what the earlier pearls
  // had brought.
  EXPECT_EQ(board().object().getBelow<DigProgress>()->txtPoint->text(), "15/15");
}

/// The board lies over the home screen's counters. Those that stand in have the title's place, the chest's own and
/// those for coins from the board.
TEST_F(MergeBoard, WhatAChestGivesFliesToCountersThatAreSeen) {
  startAt(BakeryWeek + 15 * Day);
  model().isStart = true;
  openBoard();
  auto owed = std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Coin, 40}}, "merge_collect");
  MergeBoxPopupController::CreateAndPopup({}, owed, {});
  step(150);
  // The board's own counter is on show as well, so there are two candidates for the coins to fly
  // to.
  board().showCoinBar();
  auto chest = UIManager::Instance()->FindUI<MergeBoxPopupController>();
  const std::string sum = std::to_string(money() + 40);
  chest->onClickCollect();
  const auto bars = chest->object().allBelow<CoinController>();
  // The chest brings exactly one counter, and the effects must aim at that one and not at the
  // board's.
  ASSERT_EQ(bars.size(), 1u);
  EXPECT_TRUE(bars[0]->object().isActiveInTree());
  EXPECT_LT(glm::distance(EffectManager::Instance()->coinTarget(nullptr), bars[0]->coinNode->position()), 0.01f);
  step(60);
  photograph("merge_chest_taken");
  const Ref<Object> title = &board().titleLabel->object();
  // Ends at whichever comes first, the closing or the full sum. The check that follows then shows
  // that the sum was reached before the popup began to close.
  ASSERT_TRUE(until([&] { return chest->isClosing() || bars[0]->moneyLabel->text() == sum; }, 2));
  EXPECT_FALSE(chest->isClosing()) << "it counts to the end";
  ASSERT_TRUE(until([&] { return !chest; }, 2));
  // The title shares its place with the counter, so it stays hidden for a while after the chest is
  // gone and then comes back.
  EXPECT_FALSE(title->isActiveInTree());
  EXPECT_TRUE(until([&] { return title->isActiveInTree(); }, 3));
}

/// The board may have opened as an offer closed, and other offers may open on it. Each week has its own kind.
TEST_F(MergeBoard, WhatIsBoughtOnItFliesToCountersThatAreSeen) {
  // Opens goods worth 40 coins, takes them and returns how many counters their popup brought
  // along. If there is one, the coins must be aimed at it.
  const auto countersBrought = [] {
    StoreRewardController::createAndPopup(std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Coin, 40}}, "test"),
                                          "", {});
    step(120);
    auto goods = UIManager::Instance()->FindUI<StoreRewardController>();
    goods->onClickCollect();
    const auto bars = goods->object().allBelow<CoinController>();
    if (!bars.empty()) EXPECT_EQ(EffectManager::Instance()->coinNode, bars[0]->coinNode);
    EXPECT_TRUE(until([&] { return !goods; }, 5));
    return bars.size();
  };
  for (int week = 0; week < 4; ++week) {
    SCOPED_TRACE(week);
    quitNow();
    store().removeAll();  // else the week before is still to be wound up
    hasSeenOffers();
    startAt(BakeryWeek + 7 * week * Day + Day);
    model().isStart = true;
    // The board is opened by what the offer calls when it closes, so it comes up during that
    // closing.
    PiggyBankController::createAndPopup(openBoard);
    step(60);
    on<PiggyBankController>()->Close();
    ASSERT_TRUE(until([] { return on<MergeMainPopupController>(); }));
    EXPECT_EQ(countersBrought(), 1u);
    RemoveAdsController::createAndPopup({});
    EXPECT_EQ(countersBrought(), 1u) << "with an offer on the board";
    board().Close();
    ASSERT_TRUE(isBackHome());
    // At home the screen's own counter can be seen, so the goods bring none.
    EXPECT_EQ(countersBrought(), 0u) << "home has its own";
  }
}

/// The sand still flies when something is dropped where a find will be seen.
TEST_F(MergeBoard, AFindIsSeenWhereverItLies) {
  startAt(BakeryWeek + 15 * Day);
  model().isStart = true;
  model().rakeAmount = 9;
  constexpr int Mound = 14, AnotherMound = 2, Shell = 40;  // the other keeps the sand where it is
  // Clears the whole board, so that whatever lies there later, apart from the pieces placed here,
  // came out of the mound.
  std::ranges::fill(model().itemList, nullptr);
  for (int cell : {Mound, AnotherMound}) model().AddNormalItemVoInList(801, cell);
  model().AddNormalItemVoInList(104, Shell);
  openBoard();
  tap(cell(Mound));
  std::vector<int> finds;
  // The finds are in the model as soon as the mound was tapped, though the sand still hides them.
  for (int i = 0; i < 48; ++i)
    if (idAt(i) && i != Shell && i != AnotherMound) finds.push_back(i);
  ASSERT_FALSE(finds.empty());
  // A very short drag, so that the drop happens before the sand has landed. The shell and the find
  // must change places like any two free pieces.
  drag(cell(Shell), cell(finds.front()), 0.05);
  EXPECT_EQ(idAt(finds.front()), 104);
  EXPECT_NE(idAt(Shell), 0) << "they have changed places";
  step(120);
  expectShown();
}

/// A merge while the last sand of a mound still flies takes no view away from what was buried there.
TEST_F(MergeBoard, AMergeWhileTheSandFliesHidesNoFind) {
  startAt(BakeryWeek + 15 * Day);
  model().isStart = true;
  model().rakeAmount = 9;
  constexpr int Mound = 14, AnotherMound = 2, Shells[] = {40, 41};  // the other keeps the sand where it is
  std::ranges::fill(model().itemList, nullptr);
  model().AddNormalItemVoInList(801, AnotherMound);
  // The buried pieces are set by hand, so it is known that three finds will need their views.
  model().AddNormalItemVoInList(801, Mound)->curCreateList = {101, 201, 102};
  for (int cell : Shells) model().AddNormalItemVoInList(104, cell);
  openBoard();
  tap(cell(Mound));
  // The merge ends while the finds are still hidden. Clearing away the views of the merged shells
  // must not touch those of the finds.
  drag(cell(Shells[0]), cell(Shells[1]), 0.02);
  EXPECT_EQ(idAt(Shells[1]), 105);
  step(120);
  expectShown();
}

TEST_F(MergeBoard, TheSandMovesDownWhenItIsCleared) {
  startAt(BakeryWeek + 15 * Day);
  model().isStart = true;
  model().rakeAmount = 9;
  constexpr int LastMound = 7;
  // Empties the upper six rows except for one mound, which alone keeps the sand from moving down.
  for (int i = 0; i < 36; ++i) {
    if (i != LastMound) model().itemList[size_t(i)] = nullptr;
  }
  model().AddNormalItemVoInList(802, LastMound);  // to be raked twice
  openBoard();
  EXPECT_FALSE(board().IsScrolling);
  tap(cell(LastMound));
  // A second tap while the rake is at work must not cost another one, so 9 becomes 8 and not 7.
  tap(cell(LastMound));  // the rake is down already
  EXPECT_EQ(model().rakeAmount, 8);
  step(120);
  // The second rake clears the mound. It lay in the second row, so at least the first two rows are
  // done with.
  tap(cell(LastMound));
  ASSERT_TRUE(until([] { return board().IsScrolling; }));
  ASSERT_TRUE(until([] { return !board().IsScrolling; }));
  EXPECT_GE(model().curFirstRowDig, 2);
  photograph("merge_sand");
  expectShown();
}

/// The four worlds' albums, celebrations and farewells; what is left of each is paid.
TEST_F(MergeBoard, EveryWorldHasItsPopups) {
  for (int week = 0; week < 4; ++week) {
    startAt(BakeryWeek + Day + 7 * week * Day);
    MergeActivity& event = *MergeActivity::getActivity();
    for (int id : {101, 102, 103, 104, 105, 106, 201, 202}) {
      auto piece = std::make_shared<MergeOneItemVo>();
      piece->itemId = id;
      event.AddUnlockItemId(piece, 0, eMergeItemSource::Default);
    }
    // Half of the finds are claimed in the album, with the page taken from the id: 201 belongs to
    // page 2. The rest is left for the farewell popup to pay.
    for (int id : {101, 102, 103, 201}) event.model->cliamChartItem(id / 100, id);
    MergeChartController::createAndPop(event, {});
    step(90);
    photograph(format("merge_album{0}", week));
    UIManager::Instance()->FindUI<MergeChartController>()->onClose();
    step(60);
    MergeGetNewItemController::createAndPopup("UI/" + event.getActivityRootPath() + "/MergeNewItemPopup",
                                              event.getMergeIcon(107), {});
    step(90);
    photograph(format("merge_new{0}", week));
    UIManager::Instance()->FindUI<MergeGetNewItemController>()->onClickCollect();
    step(60);

    int coins = 0;
    // Just coins can be compared with the purse; other rewards are passed over.
    for (const Item& item : event.getUnClaimReward()) coins += item.itemType == ItemType::Coin ? item.itemCount : 0;
    const int before = money();
    MergeUnClaimedRewardController::createAndPopup(event, {});
    step(90);
    auto popup = UIManager::Instance()->FindUI<MergeUnClaimedRewardController>();
    // A tap on the first reward opens a bubble with its contents, which the tap further down
    // closes again before anything is collected.
    ASSERT_TRUE(tap(Ref<Object>(popup->scrollView->content()->child(0))));
    ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<BattlePassRewardTipController>(); }, 1));
    step(30);
    photograph(format("merge_left{0}", week));
    tap(glm::vec2(360, 1270));
    const Ref<Object> goods = popup->scrollView->content()->child(0);
    const glm::vec3 place = goods->position();
    popup->onClickCollect();
    // The second click comes before the popup has gone, and must neither pay again nor disturb the
    // flight.
    popup->onClickCollect();
    EXPECT_LT(glm::distance(goods->position(), place), 0.01f) << "it flies from where it lay";
    step(240);
    EXPECT_EQ(money(), before + coins);
  }
}

TEST_F(MergeBoard, APageOfTheAlbumPaysOnce) {
  startAt(BakeryWeek + Day);
  MergeActivity& event = *MergeActivity::getActivity();
  const MergeActivityChartData& page = event.config().chartCfg.front();
  for (int id : page.items) {
    auto piece = std::make_shared<MergeOneItemVo>();
    piece->itemId = id;
    event.AddUnlockItemId(piece, 0, eMergeItemSource::Default);
    // Claims each piece of the page but the last, so that one click completes the page.
    if (id != page.items.back()) event.model->cliamChartItem(page.id, id);
  }
  const int before = money();
  MergeChartController::createAndPop(event, {});
  step(90);
  // Two clicks on each tile, with no frame in between, so the second meets a tile that has just
  // been claimed.
  for (auto* tile : UIManager::Instance()->FindUI<MergeChartController>()->object().allBelow<MergeChartCellItem>())
    tile->onClick(), tile->onClick();
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<CommonRewardController>(); }));
  startAt(BakeryWeek + Day);  // nobody has tapped the rewards
  // The sum of the piece's own gift and the coins for the whole page. The restart came before the
  // rewards were tapped, so they must have been booked with the click.
  int coins = MergeActivity::getActivity()->config().list_reward.front().itemCount;
  for (const Item& item : MergeActivity::getActivity()->config().chartCfg.front().rewards)
    coins += item.itemType == ItemType::Coin ? item.itemCount : 0;
  EXPECT_EQ(money(), before + coins);
  MergeChartController::createAndPop(*MergeActivity::getActivity(), {});
  step(120);
  EXPECT_FALSE(UIManager::Instance()->ExistsUI<CommonRewardController>());
}

/// The last coin fills a page, and with it the album: one gift follows the other.
TEST_F(MergeBoard, TheAlbumsLastGiftIsNotOfferedAgain) {
  startAt(BakeryWeek + Day);
  MergeActivity& event = *MergeActivity::getActivity();
  const auto& pages = event.config().chartCfg;
  // The last entry stands for the album as a whole and is left out. The first page lacks one
  // claim, the others are finished, so a single tap fills both page and album.
  for (size_t page = 0; page + 1 < pages.size(); ++page) {
    if (page > 0) model().chartRewardsClaim.Add(pages[page].id);
    for (int id : pages[page].items) {
      auto piece = std::make_shared<MergeOneItemVo>();
      piece->itemId = id;
      event.AddUnlockItemId(piece, 0, eMergeItemSource::Default);
      if (id != pages[0].items.front()) model().cliamChartItem(pages[page].id, id);
    }
  }
  MergeChartController::createAndPop(event, {});
  step(60);
  const Ref<Object> album = &UIManager::Instance()->FindUI<MergeChartController>()->object();
  const Ref<Object> price = album->findDeep("prize");
  EXPECT_TRUE(price->isActive());
  // The first tile is the one piece not yet claimed.
  tap(&album->getBelow<MergeChartCellItem>()->object());
  ASSERT_TRUE(until([] { return on<CommonRewardController>(); }));
  // Taps on through both gifts, one after the other, until no reward popup is left.
  ASSERT_TRUE(until([] { return tap({360, 1100}), !UIManager::Instance()->ExistsUI<CommonRewardController>(); }));
  // The gift for the album is marked as claimed, and its picture has to disappear without the
  // album being opened again.
  EXPECT_TRUE(model().chartRewardsClaim.Contains(pages.back().id));
  EXPECT_FALSE(price->isActive());
}

}  // namespace
