#include "activities/activity_manager.h"
#include "activities/merge/board_popup.h"
#include "activities/merge/dig_board.h"
#include "activities/merge/merge_chart.h"
#include "activities/merge/merge_offers.h"
#include "activities/merge/merge_popups.h"
#include "game/photographed_world.h"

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
    event->model->isStart = true, event->model->multiTierPopOnce = true, event->model->paramInt = Lessons;
    for (int id : {101, 102, 103, 104, 203}) {
      auto piece = std::make_shared<MergeOneItemVo>();
      piece->itemId = id;
      event->AddUnlockItemId(piece, 0, eMergeItemSource::Default);
    }
    event->offers().claimPassStep(103, true);
  }
  /// Its button, or anywhere where it has none.
  static void leave(const UIPopupBase& popup) {
    for (const char* way : {"btn_close", "btnClose", "btn_collect"}) {
      if (Object* button = popup.object().findDeep(way)) return void(tap(Ref<Object>(button)));
    }
    tap(glm::vec2(GetParam()) / 2.0f);
  }
  void show(const std::string& name, int week, const std::function<void()>& open) {
    open();
    step(120);
    photograph(format("merge_{0}{1}_{2}", name, week, GetParam().x));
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
    event.offers().buyPass();
    show("pass_bought", week, [] { MergePassMainController::createAndPopup({}); });
    if (event.config().play_type == eMergePlayType::Dig)
      show("chests", week, [] { CollectionMainPopupController::createAndPop(); });
    show("left", week, [&] { MergeUnClaimedRewardController::createAndPopup(event, {}); });
  }
}

INSTANTIATE_TEST_SUITE_P(OnAll, MergeScreens, EachShape);

}  // namespace
