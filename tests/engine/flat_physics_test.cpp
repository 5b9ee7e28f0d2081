/*
 * Plays a ball in a box to check flat physics: repeatable motion, contact notes, pushes and
 * springs. Each test starts from a freshly built board whose Noters turn contacts into text and
 * may answer them by changing velocities, sensors or activity in the middle of the simulation.
 * Comparing those texts shows whether two runs went the same way.
 */
#include "canvas_world.h"
#include "engine/flat_physics/flat_world.h"

namespace {

/// Writes down what its object meets, and may answer.
class Noter : public Component, public FlatContactHandler {
 public:
  std::vector<std::string> told;
  std::function<void(const char*, const FlatContact&)> answer;

  void touched(const FlatContact& contact) override { note("touched", contact); }
  void entered(const FlatContact& contact) override { note("entered", contact); }
  void left(const FlatContact& contact) override { note("left", contact); }

 private:
  void note(const char* what, const FlatContact& contact) {
    // Written before the answer runs, since the answer may change the velocity or hide the object.
    // Three decimals make runs comparable as text.
    told.push_back(
        fmt::format("{} {} {:.3f} {:.3f}", what, contact.other->object().name, contact.velocity.x, contact.velocity.y));
    if (answer) answer(what, contact);
  }
};

/// A box with a ball in it, a kicking post in its middle and a gate on the left.
constexpr const char* Board = R"({"name": "board", "size": [400, 400], "FlatWorld": {"gravity": [0, -500]},
  "FlatCollider": {"bounce": 0.9, "shapes": [["bar", -200, -200, 200, -200, 0], ["bar", -200, 200, 200, 200, 4],
    ["bar", -200, -200, -200, 200, 0], ["arc", 0, 0, 250, -50, 50]]},
  "children": [
    {"name": "post", "pos": [0, -60], "size": [60, 60], "Noter": {}, "FlatCollider": {"shapes": [["disc", 0, 0, 30]]}},
    {"name": "gate", "active": false, "pos": [-100, 0], "Noter": {},
     "FlatCollider": {"sensor": true, "shapes": [["box", 0, 0, 100, 20]]}},
    {"name": "ball", "pos": [10, 150], "size": [40, 40], "Noter": {}, "FlatBody": {"mass": 4, "fast": true},
     "FlatCollider": {"shapes": [["disc", 0, 0, 20]]}}]})";

class FlatPhysics : public CanvasWorld {
 protected:
  void SetUp() override {
    CanvasWorld::SetUp();
    // Must come before build(), because the board's description names this component.
    componentClasses().add<Noter>("Noter");
    build();
  }
  void TearDown() override {
    gameClock().setScale(1);
    CanvasWorld::TearDown();
  }
  void build() {
    destroy(board);
    step();
    board = show(Board);
    ball = board->find("ball")->get<FlatBody>();
    note = ball->object().get<Noter>();
  }
  Ref<Object> board;
  Ref<FlatBody> ball;
  Ref<Noter> note;
};

TEST_F(FlatPhysics, AThrowRunsTheSameWayAtAnyFrameRateAndSize) {
  struct Case {
    double framesASecond;
    float scale;
  };
  std::vector<std::string> first;
  // The product of the clock's scale and the time run is 6 game seconds in each case: at 30 frames
  // 2 * 3, at 144 frames 0.4167 * 14.4. Only the game time that one frame covers differs.
  for (const Case& c : {Case{60, 1}, Case{30, 1}, Case{144, 1}, Case{60, 0.3f}}) {
    build();
    // The post throws the ball off in a random direction, so each run needs the same numbers in
    // the same order.
    gameRandom().seed(7);
    board->setLocalScale(c.scale);
    board->find("post")->get<Noter>()->answer = [](const char*, const FlatContact& contact) {  // throws it off
      FlatBody& body = *contact.other->body();
      body.setVelocity({gameRandom().number(-100, 100), 300});
    };
    // Hidden and shown again, the ball starts anew from exactly this place, without anything left
    // from the time before the throw.
    ball->object().setActive(false);
    ball->object().setLocalPosition({10, 150, 0});
    ball->object().setActive(true);
    ball->setVelocity({30, 900});
    gameClock().setScale(60 / c.framesASecond);
    runFor(6 * c.framesASecond / 60);
    gameClock().setScale(1);
    // The first case sets the story that the others must repeat word for word.
    if (first.empty()) first = note->told;
    EXPECT_GT(first.size(), 4u);
    EXPECT_EQ(note->told, first) << c.framesASecond << " frames a second, scale " << c.scale;
  }
}

TEST_F(FlatPhysics, ContactsTellTheSpeedBeforeThePushAndMayChangeEverything) {
  Ref<Object> gate = board->find("gate"), post = board->find("post");
  post->setActive(false);
  gate->setActive(true);
  ball->object().setLocalPosition({-100, 100, 0});
  // Through the gate, which then shuts: the ball comes to lie on it.
  gate->get<Noter>()->answer = [&](const char* what, const FlatContact& contact) {
    if (what == std::string("left")) contact.own->setSensor(false);
  };
  ball->setVelocity({0, -400});
  runFor(0.5);
  // One note for entering and one for leaving. Falling freely, the ball is near 100 - 200 - 62.5 =
  // -162 after half a second: below the gate, whose lower edge is at -10, and still above its
  // resting height of -180 on the floor.
  EXPECT_EQ(gate->get<Noter>()->told.size(), 2u);
  ball->setVelocity({0, 900});
  runFor(0.3);
  // With the gate open, 900 upwards would have carried it from there to about 85 in 0.3 seconds.
  EXPECT_LT(ball->object().localPosition().y, -10);
  EXPECT_EQ(gate->get<Noter>()->told.size(), 3u) << "it knocks at it from below";

  // The speed is the one before the ball was thrown back.
  post->setActive(true);
  ball->object().setLocalPosition({0, 100, 0});
  ball->setGravity(0);
  ball->setVelocity({0, -300});
  note->told.clear();
  runFor(0.5);
  // The velocity is that of the other as seen from the ball: it falls at 300 towards a resting
  // post, so the post comes up at 300.
  EXPECT_EQ(note->told.front(), "touched post 0.000 300.000");
  EXPECT_GT(ball->velocity().y, -1);

  // A handler that hides the ball ends what else happened to it; shown again, it begins anew where it is put.
  post->get<Noter>()->answer = [&](const char*, const FlatContact&) { ball->object().setActive(false); };
  ball->object().setLocalPosition({0, 100, 0});
  ball->setVelocity({0, -300});
  note->told.clear();
  post->get<Noter>()->told.clear();
  runFor(0.5);
  // One meeting leaves two notes between both sides, and nothing follows once the ball is hidden.
  EXPECT_EQ(note->told.size() + post->get<Noter>()->told.size(), 2u);
  ball->object().setLocalPosition({50, 50, 0});
  ball->object().setActive(true);
  runFor(0.2);
  // The speed of 300 it had when it was hidden must not come back. Its gravity is still 0, so it
  // stays exactly where it was put.
  EXPECT_EQ(ball->velocity(), glm::vec2(0));
  EXPECT_EQ(glm::vec2(ball->object().localPosition()), glm::vec2(50, 50));
  EXPECT_EQ(logged(), std::vector<std::string>{});
}

TEST_F(FlatPhysics, APushCountsByMassAndASpringBringsItBack) {
  board->find("post")->setActive(false);
  ball->setGravity(0);
  ball->object().setLocalPosition({0, 0, 0});
  ball->push({400, 0});
  step();
  // A push of 400 on a mass of 4 changes the speed by 100.
  EXPECT_FLOAT_EQ(ball->velocity().x, 100);
  FlatSpring& spring = ball->object().add<FlatSpring>();
  spring.damping = 1;
  runFor(2);
  EXPECT_NEAR(ball->object().localPosition().x, 0, 0.5f);
  spring.setEnabled(false);
  ball->push({400, 0});
  runFor(1);
  // Without the spring, 100 a second carries it about 100 units in one second; the tolerance takes
  // up what the spring left over.
  EXPECT_NEAR(ball->object().localPosition().x, 100, 3);
}

}  // namespace
