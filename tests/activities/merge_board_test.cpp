#include "activities/activity_classes.h"
#include "activities/activity_manager.h"
#include "activities/merge/board_popup.h"
#include "activities/merge/merge_chart.h"
#include "game/photographed_world.h"

namespace {

/// A merge event, played by fingers on its board.
class MergeBoard : public PhotographedWorld<> {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  static constexpr int64_t BakeryWeek = 20822 * Day;  // 2027-01-04, a Monday

  void openAt(int64_t time) {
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

}  // namespace
