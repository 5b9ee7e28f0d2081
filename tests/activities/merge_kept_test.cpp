#include "activities/activity_manager.h"
#include "activities/merge/merge_activity.h"
#include "game/mortal_world.h"

namespace {

/// What a merge event gives is the player's, whenever the process dies.
class MergeKept : public MortalWorld, public testing::WithParamInterface<int> {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, BakeryWeek = 20822 * Day;  // 2027-01-04, a Monday
  static MergeActivity& event() {
    if (!MergeActivity::getActivity()) ActivityManager::Instance().checkActivityExpired();
    EXPECT_TRUE(until([] { return controller().EnterGameFinish; }));
    return *MergeActivity::getActivity();
  }
  /// Pieces in the bag, seeds and rakes.
  static int pieces() {
    const MergeState& state = *event().model;
    return int(state.packageList.size()) + state.creator1RestCount + state.rakeAmount;
  }
};

TEST_P(MergeKept, PiecesOfThePassComeWithTheirClaim) {
  constexpr int StepWithPieces = 104;
  startAgainAt(BakeryWeek + (7 * GetParam() + 1) * Day);
  atLevel(60);
  event().startActivity();
  event().AddUnlockItemId(event().model->AddNormalItemVoInList(StepWithPieces, 20), 0, {});
  step();
  const int before = pieces();
  ASSERT_TRUE(event().offers().claimPassStep(StepWithPieces, true));
  EXPECT_GT(pieces(), before);
  killNow();  // in the same frame: neither
  EXPECT_EQ(pieces(), before);
  ASSERT_TRUE(event().offers().claimPassStep(StepWithPieces, true));
  const int after = pieces();
  step();
  killNow();  // a frame later: both
  EXPECT_EQ(pieces(), after);
  EXPECT_FALSE(event().offers().claimPassStep(StepWithPieces, true));
}
INSTANTIATE_TEST_SUITE_P(InEveryWorld, MergeKept, testing::Range(0, 4));

}  // namespace
