/*
 * Throws balls over the packed pinball board and checks that they end in a hole soon enough, and
 * that a throw with the same seed runs alike at several frame rates. A throw clears the state of
 * the one before, gives the ball its upward speed and then calls a stepping function until a hole
 * reports itself or time runs out. Bumpers and holes report through an event, which the fixture
 * gathers in one shared `turn`, so one throw must be over before the next begins. The long runs
 * step just the physics world and write statistics to a text file, while the frame rate test steps
 * the whole game.
 */
#include <fstream>

#include "activities/pinball/pinball_main_popup.h"
#include "assets/res_manager.h"
#include "engine/flat_physics/flat_world.h"
#include "foundation/event_params.h"
#include "game/game_world.h"
#include "ui/core/audio_manager.h"

namespace {

/// The board as it is packed, without an event and its popup: balls thrown as the lever throws them.
class PinballBoard : public GameWorld {
 protected:
  struct Turn {
    std::vector<int> hits;  ///< what each has paid
    int hole = 0;           ///< its multiplier; 0: the ball never came so far
    double seconds = 0;
    int points() const { return PinballTurn::score(std::accumulate(hits.begin(), hits.end(), 0), 1, hole); }
  };

  void SetUp() override {
    GameWorld::SetUp();
    startAgain();
    atLevel(20);  // at home, and before the event opens
    ASSERT_TRUE(isBackHome());
    AudioManager::Instance().disableAudio();
    table = ResManager::Instance()->LoadJsonConfigKey<PinballActivityData>("pinball_activity", "pinball_activity")[0];
    auto source = ResManager::Instance()->LoadScenePrefab("ActivityPinball", "PinballMainPopup");
    ASSERT_TRUE(source);
    popup = instantiate(*source, home().object().parent()).get<PinballMainPopupController>();
    home().object().setActive(false);
    // The turn is static and shared by the bumpers, so it has to be built from the loaded table
    // before the first ball can hit one.
    PinballCircleScore::turn = PinballTurn(table.score_times, table.score_levels);
    popup->GameStartTrigger->onStartTriggerCallback = [this] { hasLeftLane = true; };
    EventManager::Instance().AddListener(EventKeys::PinballColliderTrigger, this, &PinballBoard::onTrigger);
    step();
  }
  void TearDown() override {
    EventManager::Instance().RemoveListener(EventKeys::PinballColliderTrigger, this, &PinballBoard::onTrigger);
    GameWorld::TearDown();
  }
  void onTrigger(const PinballColliderTrigger& hit) {
    // Type 1 carries the points of a hit. Other types are taken for a hole with its multiplier,
    // and a multiplier above 0 ends the loop in play().
    hit.type == 1 ? turn.hits.push_back(hit.param) : void(turn.hole = hit.param);
    if (hit.isMaxScore) showSafeBlocks(true);
  }
  void showSafeBlocks(bool shown) {
    for (const Ref<Object>& block : popup->arr_node_safe_block) block->setActive(shown);
  }

  /// Runs until the ball is in a hole, back in the lane, or has been on its way for a minute.
  Turn play(float pull, const std::function<void()>& goOn, double secondsEach) {
    // A ball that has not passed the start trigger after 4 seconds counts as fallen back. play()
    // then returns with hole 0 and hasLeftLane still false, by which throwMany() tells it from a
    // stuck one.
    constexpr double Minute = 60, BackInLane = 4;
    for (auto* bumper : popup->object().allBelow<PinballCircleScore>(true)) bumper->resetView();
    popup->GameStartTrigger->resetTrigger();
    showSafeBlocks(false);
    turn = {}, hasLeftLane = false;
    Object& ball = popup->ball->object();
    ball.setActive(false);
    ball.setLocalPosition({302, -320, 0});
    ball.setActive(true);
    // A pull of 0 gives the weak launch and 1 the strong one. The random part is added on top, so
    // the same pull repeats itself only with the same seed.
    const float speed = glm::mix(Pinball::WeakLaunch, Pinball::StrongLaunch, pull);
    popup->ball->body().setVelocity({0, (speed + gameRandom().number(0, Pinball::RandomLaunch)) * Pinball::Unit});
    while (turn.hole == 0 && turn.seconds < (hasLeftLane ? Minute : BackInLane)) goOn(), turn.seconds += secondsEach;
    return turn;
  }

  /// Throws so many, and writes down beside the stages what they take.
  void throwMany(int count, const std::string& reportName) {
    FlatWorld& physics = *popup->object().findDeep("board")->get<FlatWorld>();
    std::map<int, int> holes;
    double points = 0, seconds = 0, longest = 0;
    for (int thrown = 0; thrown < count;) {
      // Time is counted in simulated steps, so the result doesn't depend on how fast the machine
      // is.
      const Turn played = play(gameRandom().number(0.2f, 1), [&] { physics.step(); }, Clock::stepTime());
      clearTweens();
      if (!hasLeftLane) continue;  // it costs nothing, and is thrown again
      ++thrown;
      // A failed ASSERT returns from here at once, so no report is written for a run with a stuck
      // ball.
      ASSERT_GT(played.hole, 0) << "ball " << thrown << " is stuck at " << popup->ball->object().localPosition().x
                                << ", " << popup->ball->object().localPosition().y;
      ++holes[played.hole];
      points += played.points(), seconds += played.seconds;
      longest = std::max(longest, played.seconds);
    }
    // Indexing the map adds a missing ratio as 0, which then fails the check. The bound is 2 %: of
    // 300 balls more than 6 must reach each of these holes, of 1250 more than 25.
    for (int ratio : {1, 2, 3, 10}) EXPECT_GT(holes[ratio], count / 50) << "x" << ratio;
    EXPECT_LT(longest, 60);

    const double average = points / count;
    std::ofstream report(std::filesystem::path(PACKED_CONTENT).parent_path() / reportName);
    report << format("{0} balls: {1:0.00} points each, {2:0.0} s on average, {3:0.0} s at most\n", count, average,
                     seconds / count, longest);
    for (auto [ratio, times] : holes) report << format("x{0}: {1:0.0} %\n", ratio, 100.0 * times / count);
    // Points are averaged at a bet of 1. With an average of 10, a stage at 50 points would be
    // reported after 5 balls.
    for (const auto& stage : ResManager::Instance()->LoadJsonConfigList<PinballActivityRewardData>(table.rewards)) {
      report << format("stage {0}, {1} points: after {2:0} balls at the smallest bet, for", stage.id, stage.counts,
                       stage.counts / average);
      for (const Item& item : stage.rewards) report << format(" {0} {1}", item.itemCount, itemTypeName(item.itemType));
      report << "\n";
    }
  }

  PinballActivityData table;
  Ref<PinballMainPopupController> popup;
  Turn turn;
  bool hasLeftLane = false;
};

TEST_F(PinballBoard, NoBallGetsStuck) { throwMany(300, "pinball.txt"); }
#if !__has_feature(address_sanitizer)  // which would take a quarter of an hour for it
/// Ten thousand balls in parts that run side by side, each with balls of its own.
class PinballBoardPart : public PinballBoard, public testing::WithParamInterface<int> {};
TEST_P(PinballBoardPart, OfTenThousandWanderingBallsFindsItsHoles) {
  // The seed is the part's number, so parts throw different balls, and a failing part can be
  // repeated alone.
  gameRandom().seed(uint64_t(GetParam()));
  throwMany(1250, format("pinball_{0}.txt", GetParam()));
}
// The end of the range is left out: parts 1 to 8, and 8 * 1250 = 10000 balls.
INSTANTIATE_TEST_SUITE_P(Each, PinballBoardPart, testing::Range(1, 9));
#endif

TEST_F(PinballBoard, AThrowRunsTheSameWayAtAnyFrameRate) {
  for (float pull : {0.5f, 0.8f}) {
    std::vector<int> first;
    for (double framesASecond : {60, 30, 144}) {
      // Seeded before each throw, so that the random part of the launch is the same at each frame
      // rate.
      gameRandom().seed(11);
      // One step then covers the time of one frame: the scale is 1 at 60 frames, 2 at 30 and about
      // 0.42 at 144. The seconds given to play() must match it.
      gameClock().setScale(60 / framesASecond);
      Turn played = play(pull, [] { step(); }, 1 / framesASecond);
      gameClock().setScale(1);
      // The hole goes to the end of the hits, so one comparison covers both. It also keeps the
      // list from being empty, so the throw at 60 frames stays the reference.
      played.hits.push_back(played.hole);
      if (first.empty()) first = played.hits;
      EXPECT_GT(played.hole, 0);
      EXPECT_EQ(played.hits, first) << framesASecond << " frames a second";
      step(60);
    }
  }
}

}  // namespace
