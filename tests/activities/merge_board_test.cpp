#include "activities/activity_classes.h"
#include "activities/activity_manager.h"
#include "activities/merge/board_popup.h"
#include "activities/merge/merge_chart.h"
#include "activities/merge/merge_popups.h"
#include "game/photographed_world.h"

namespace {

/// A merge event, played by fingers on its board.
class MergeBoard : public PhotographedWorld<> {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  static constexpr int64_t BakeryWeek = 20822 * Day;  // 2027-01-04, a Monday

  void startAt(int64_t time) {
    activityClasses()[ActivityType::Merge] = []() -> std::shared_ptr<ActivityBase> {
      return std::make_shared<MergeActivity>();
    };
    startAgainAt(time);
    atLevel(60);
    ActivityManager::Instance().checkActivityExpired();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    for (int quiet = 0; quiet < 3; ++quiet) {
      if (Ref<UIPopupBase> popup = onTop()) popup->Close(), quiet = 0;
    }
    ASSERT_TRUE(MergeActivity::getActivity());
  }
  void openAt(int64_t time) {
    startAt(time);
    MergeMainPopupController::CreateAndPopup();
    step(60);
  }
  static MergeMainPopupController& board() { return *MergeMainPopupController::current(); }
  static glm::vec2 cell(int index) { return canvasToScreen(board().getBlockPosWithIndex(index)); }
  static MergeActivityModel& model() { return *MergeActivity::getActivity()->model; }
};

TEST_F(MergeBoard, TeachesItsFirstSteps) {
  openAt(BakeryWeek + Day);
  auto hero = [] { return UIManager::Instance()->FindUI<MergeGuide>(); };
  for (int sentence = 0; sentence < 2; ++sentence) {
    step(60);
    photograph(format("merge_first{0}", sentence));
    ASSERT_TRUE(tap(Ref<Object>(&hero()->button->object())));
  }
  step(60);
  photograph("merge_first2");
  const int waiting = model().packageList.Count();
  tap(screenPointOf(board().package->object()));
  EXPECT_EQ(model().packageList.Count(), waiting - 1);
  step(90);
  photograph("merge_first3");
  const int last = model().itemList.Count() - 1;
  drag(cell(last - 1), cell(last));
  step(6);
  photograph("merge_first4");
  EXPECT_FALSE(model().itemList[last - 1]);
  EXPECT_EQ(model().itemList[last]->itemId, 102);
  step(120);
  photograph("merge_first5");
}

TEST_F(MergeBoard, ShowsItsSidePopups) {
  for (int week = 0; week < 4; ++week) {
    startAt(BakeryWeek + Day + 7 * week * Day);
    MergeActivity& event = *MergeActivity::getActivity();
    for (int id : {101, 102, 103, 104, 105, 106, 201, 202}) {
      auto piece = std::make_shared<MergeOneItemVo>();
      piece->itemId = id;
      event.AddUnlockItemId(piece, 0, eMergeItemSource::Default);
    }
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
    MergeUnClaimedRewardController::createAndPopup(event, {});
    step(90);
    photograph(format("merge_left{0}", week));
    UIManager::Instance()->FindUI<MergeUnClaimedRewardController>()->onClickCollect();
    step(240);
  }
}

}  // namespace
