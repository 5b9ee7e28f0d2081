/*
 * Opens the popups that surround the merge boards in four successive weeks, photographs them and
 * leaves them again by touch, on the different screen shapes. comeIn prepares a week with a
 * started event and a few known pieces, and show does the opening, the picture and the way out.
 * Two more tests measure what a picture alone would not prove: that the text of a chest stays
 * above the lower safe edge, and that the coin bar leaves the close button free to be tapped.
 */
#include "activities/activity_manager.h"
#include "activities/merge/board_popup.h"
#include "activities/merge/dig_board.h"
#include "activities/merge/merge_chart.h"
#include "activities/merge/merge_offers.h"
#include "activities/merge/merge_popups.h"
#include "activities/pinball/pinball_popups.h"
#include "foundation/device_helper.h"
#include "game/photographed_world.h"
#include "profile/owed_reward.h"

namespace {

/// What opens around the boards of the four worlds, on each shape of screen. Fingers find the way out of each.
class MergeScreens : public PhotographedWorld<>, public testing::WithParamInterface<glm::ivec2> {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, BakeryWeek = 20822 * Day;  // 2027-01-04, a Monday
  static constexpr int Worlds = 4, Lessons = 15;
  void SetUp() override {
    PhotographedWorld::SetUp();
    holdDevice(GetParam());
  }
  /// A player who knows the board and has found some pieces.
  void comeIn(int week) {
    startAgainAt(BakeryWeek + (7 * week + 1) * Day);
    atLevel(60);
    ActivityManager::Instance().checkActivityExpired();
    ASSERT_TRUE(isBackHome());
    Ref<MergeActivity> event = MergeActivity::getActivity();
    ASSERT_TRUE(event);
    // Set by hand so that nothing comes up uninvited: the event has begun, the parcels have had
    // their one appearance, and the lessons are behind the player.
    event->model->isStart = true, event->model->multiTierPopOnce = true, event->model->paramInt = Lessons;
    // These pieces become known without lying on the board: each is made on the spot and handed to
    // AddUnlockItemId.
    for (int id : {101, 102, 103, 104, 203}) {
      auto piece = std::make_shared<MergeOneItemVo>();
      piece->itemId = id;
      event->AddUnlockItemId(piece, 0, eMergeItemSource::Default);
    }
    event->offers().claimPassStep(103, true);
  }
  /// Its button, or anywhere where it has none.
  static void leave(const UIPopupBase& popup) {
    // The names are tried in this order and the first that exists is tapped. A popup with none of
    // them gets a tap in the middle of the screen.
    for (const char* way : {"btn_close", "btnClose", "btn_collect"}) {
      if (Object* button = popup.object().findDeep(way)) return void(tap(Ref<Object>(button)));
    }
    tap(glm::vec2(GetParam()) / 2.0f);
  }
  void show(const std::string& name, int week, const std::function<void()>& open) {
    open();
    step(120);
    ASSERT_TRUE(UIManager::Instance()->frontPopup()) << name;
    photograph(format("merge_{0}{1}_{2}", name, week, GetParam().x));
    // One popup may need several taps or give way to another. There are five looks, so the screen
    // must be empty after four taps at the latest; a fifth tap is followed by the failure.
    for (int tries = 0; tries < 5; ++tries) {
      Ref<UIPopupBase> popup = onTop();
      if (!popup) return;
      leave(*popup);
    }
    FAIL() << "no way out of " << name;
  }
};

TEST_P(MergeScreens, AreWhole) {
  for (int week = 0; week < Worlds; ++week) {
    SCOPED_TRACE(week);
    comeIn(week);
    MergeActivity& event = *MergeActivity::getActivity();
    show("rules", week,
         [] { MergeMainPopupController::CreateAndPopup(), on<MergeMainPopupController>()->onClickInfo(); });
    // Stages exist in this kind of play alone. NextStage really moves the event on, so the two
    // pictures show the second and third hall in turn, and the popups after them belong to the
    // third.
    if (event.config().play_type == eMergePlayType::Stage) {
      show("next_hall", week, [] { MergeNextStagePopup::CreateAndPopup({}); });
      for (const char* name : {"hall_two", "hall_three"}) {
        event.NextStage();
        show(name, week, [] { MergeMainPopupController::CreateAndPopup(); });
      }
    }
    show("chart", week, [&] { MergeChartController::createAndPop(event, {}); });
    show("find", week, [&] {
      MergeGetNewItemController::createAndPopup("UI/" + event.getActivityRootPath() + "/MergeNewItemPopup",
                                                event.getMergeIcon(107), {});
    });
    show("parcels", week, [] { MergeMultiTierMainController::createAndPopup({}); });
    // Bought first, so that the picture shows the paid side open.
    event.offers().buyPass();
    show("pass_bought", week, [] { MergePassMainController::createAndPopup({}); });
    if (event.config().play_type == eMergePlayType::Dig)
      show("chests", week, [] { CollectionMainPopupController::createAndPop(); });
    show("left", week, [&] { MergeUnClaimedRewardController::createAndPopup(event, {}); });
  }
}

TEST_P(MergeScreens, WhatAChestAsksForIsSeen) {
  comeIn(0);
  // Brings the safe offset from canvas units to screen pixels: on a screen twice as wide as the
  // canvas, 40 units become 80 pixels.
  const float lowest = DeviceHelper::Instance()->getSafeAreaOffset(-1).y * screen().size.x / Canvas::Width;
  // Goes by the corners of the visible letters and not by the label's box, which may be larger
  // than its text. One corner below the line is enough to fail.
  auto isAboveTheEdge = [&](const ChestPopup& chest) {
    auto isLow = [&](const auto& corner) {
      return canvasToScreen(chest.tipsLabel->object().toWorld(corner)).y < lowest;
    };
    return std::ranges::none_of(chest.tipsLabel->letters(), [&](const LabelLetter& letter) {
      return letter.visible && std::ranges::any_of(letter.corners, isLow);
    });
  };
  auto coins = std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Coin, 40}}, "merge_collect");
  MergeBoxPopupController::CreateAndPopup({}, coins, {});
  step(150);
  EXPECT_TRUE(isAboveTheEdge(*on<MergeBoxPopupController>()));
  on<MergeBoxPopupController>()->Close();
  step(60);
  PinballBoxPopupController::CreateAndPopup({}, {{ItemType::Coin, 40}}, {});
  step(150);
  EXPECT_TRUE(isAboveTheEdge(*on<PinballBoxPopupController>()));
}

/// Coins fly to a bar that comes up for a while. Who leaves just then meets the way out, and not the shop.
TEST_P(MergeScreens, CoinsLeaveTheWayOutFree) {
  for (int week = 0; week < Worlds; ++week) {
    SCOPED_TRACE(week);
    comeIn(week);
    MergeMainPopupController::CreateAndPopup();
    step(60);
    Ref<MergeMainPopupController> board = MergeMainPopupController::current();
    ASSERT_TRUE(board);
    board->showCoinBar();
    // Two frames are enough for the bar to be there and too few for it to leave again, so the tap
    // falls while both are on the screen.
    step(2);
    photograph(format("merge_coins{0}_{1}", week, GetParam().x));
    EXPECT_TRUE(tap(Ref<Object>(board->object().findDeep("btn_close"))));
    // The reference is tested first because the board may be gone altogether by the time of the
    // look.
    EXPECT_TRUE(until([&] { return !board || board->isClosing(); }, 1));
    // Ends this week's event before the clock moves on to the next.
    MergeActivity::getActivity()->finishActivity();
  }
}

INSTANTIATE_TEST_SUITE_P(OnAll, MergeScreens, EachShape);

}  // namespace
