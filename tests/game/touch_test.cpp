/*
 * Puts fingers on the model of level 12 and looks at what they take or turn: a screw tapped beside
 * its head, fingers that were down while the game was away, pieces that fall or glide, an aimed
 * hammer, and a zoom that ends with one finger left. Input is scripted by finger number, and the
 * steps between decide whether something is a tap, a hold or a drag. Most cases end with a
 * control, the same gesture done properly, so that stillness cannot pass for success.
 */
#include "foundation/event_params.h"
#include "game/game_world.h"
#include "puzzle/auto_destroy.h"
#include "puzzle/screw.h"

/// What fingers mean on a level's model.
class ModelTouches : public GameWorld {
 protected:
  void SetUp() override {
    GameWorld::SetUp();
    playLevel(12);
  }
  static RotateObject& turning() { return *game().GetScrewLevel()->GetRotateObject(); }
  /// A point beside a screw where the finger is on something else, and no other screw is nearer.
  static std::optional<glm::vec2> pointBeside(const Screw& screw) {
    const Camera& camera = *Camera::ofScene();
    const glm::vec2 head = screenPointOf(screw.object());
    // Tries 24 directions, 15 degrees apart, on a circle of 40 around the head.
    for (int degrees = 0; degrees < 360; degrees += 15) {
      const float angle = glm::radians(float(degrees));
      const glm::vec2 point = head + 40.0f * glm::vec2(std::cos(angle), std::sin(angle));
      // Only screws can stop this ray. A piece of the model under the finger is allowed.
      auto hit = castRay(camera.ray(point), 1000, layerMask(layerNamed("Screw")));
      // Another head has to be at least 50 away while this one is 40 away, so there is no doubt
      // which screw is nearest.
      const bool isNearest = std::ranges::none_of(game().GetScrewLevel()->GetScrewList(), [&](const Ref<Screw>& other) {
        return other.get() != &screw && glm::distance(screenPointOf(other->object()), point) < 50;
      });
      if (!hit && isNearest) return point;
    }
    return {};
  }
  // A screw that was taken can still be in the list while it moves, so only those at rest are
  // counted.
  static int countScrewsLeft() {
    return int(std::ranges::count_if(game().GetScrewLevel()->GetScrewList(),
                                     [](const Ref<Screw>& screw) { return !screw->isMoving(); }));
  }
};

TEST_F(ModelTouches, AQuickTapBesideAScrewMeansIt) {
  Ref<Screw> screw;
  std::optional<glm::vec2> beside;
  for (const Ref<Screw>& each : game().GetScrewLevel()->GetScrewList()) {
    // The point found here is kept in beside when the loop breaks, and so belongs to the screw
    // that was chosen.
    if (each->BlockedByOther() || !(beside = pointBeside(*each))) continue;
    // It must be seen itself.
    auto hit = castRay(Camera::ofScene()->ray(screenPointOf(each->object())), 1000, ~LayerMask(0));
    if (hit && hit->object == &each->object()) {
      screw = each;
      break;
    }
  }
  ASSERT_TRUE(screw);
  // The same point is first held for 40 steps, which must take nothing, and then tapped, which
  // must take the screw.
  input().down(1, *beside);
  step(40);  // the player looks through a piece
  input().up(1, *beside);
  step(2);
  EXPECT_FALSE(screw->isMoving());
  tap(*beside);
  EXPECT_TRUE(screw->isMoving());
}

/// A call comes in while the finger rests on it; that it has left is told when the player is back.
TEST_F(ModelTouches, AFingerFromBeforeTheGameLeftTakesNoScrew) {
  const Ref<Screw> screw = screwInSight(false);
  const glm::vec2 place = screenPointOf(screw->object());
  input().down(1, place);
  step(2);
  suspend();
  step(2);
  input().up(1, place);
  resume();
  step(2);
  EXPECT_FALSE(screw->isMoving());
  // A new tap at the same place does take it, so the finger before was well aimed and was ignored
  // for its age.
  tap(place);
  EXPECT_TRUE(screw->isMoving());
}

/// It turned the toy when the ad came, and another one has closed that and moves on.
TEST_F(ModelTouches, AFingerThatClosedAnAdTurnsNothing) {
  const glm::vec2 middle(360, 640), aside(100, 0);
  input().down(1, middle);
  step();
  input().move(1, middle + aside);
  step();
  suspend();
  step();
  // Finger 1 lifts and finger 2 lands while the game is away. Finger 2 therefore belongs to the ad
  // until it lifts, however far it moves after the return.
  input().up(1, middle + aside);
  input().down(2, middle);
  step(2);
  resume();
  // The turn that finger 1 began has to run out before the rotation is noted.
  step(60);
  const glm::quat before = turning().object().rotation();
  input().move(2, middle - aside);
  step(60);
  // The dot product of two rotations is the cosine of half the angle between them, and its sign
  // means nothing, hence abs. Above 0.9999 the model has turned by less than about 1.6 degrees;
  // below 0.999, as asked further down, by more than about 5.
  EXPECT_GT(std::abs(glm::dot(before, turning().object().rotation())), 0.9999f);
  input().up(2, middle - aside);
  step();
  drag(middle, middle + aside);
  step(60);
  EXPECT_LT(std::abs(glm::dot(before, turning().object().rotation())), 0.999f) << "the next one does";
}

TEST_F(ModelTouches, APieceThatFallsPastIsNoTarget) {
  // Takes one screw at each look until a piece has come loose and carries AutoDestroy.
  ASSERT_TRUE(until([] {
    if (Ref<Screw> screw = nextScrew()) screw->OnClickScrew();
    return !world().all<AutoDestroy>().empty();
  }));
  Object& falling = world().all<AutoDestroy>().front()->object();
  // These are the layers on which a finger finds something, so the falling piece may share no bit
  // with them.
  const LayerMask targets = layerMask(layerNamed("Screw")) | layerMask(layerNamed("Part"));
  EXPECT_FALSE(layerMask(falling.layer()) & targets);
}

TEST_F(ModelTouches, WhileTheModelGlidesAScrewAlsoAnswersWhereItStood) {
  Ref<Screw> screw = screwInSight(false);
  ASSERT_TRUE(screw);
  // All but a small part is gone: the rest comes to the middle.
  const glm::vec2 before = screenPointOf(screw->object());
  // The piece that holds the screw is spared, or the screw would have nothing left to sit on.
  const auto* own = screw->object().getInParents<PartInterface>();
  for (PartInterface* piece : world().all<PartInterface>()) {
    if (piece == own) continue;
    BlockInvalid gone;
    gone.block = &piece->object();
    EventManager::Instance().TriggerEvent(EventKeys::BlockInvalid, gone);
  }
  step(20);
  // Both conditions are needed: if the glide were over, or the screw had hardly moved, a tap on
  // its old place would prove nothing.
  ASSERT_TRUE(turning().isGliding());
  ASSERT_GT(glm::distance(screenPointOf(screw->object()), before), 20);
  tap(before);
  EXPECT_TRUE(screw->isMoving());
}

TEST_F(ModelTouches, AnAimedHammerBreaksNothingWhileTheModelTurnsAndCanBePutAway) {
  ProfileManager::Instance().setHammerCount(1);
  ASSERT_TRUE(tap(hud().itemNodeList[1]));
  ASSERT_EQ(hud().useBoosterType, ItemType::Hammer);
  const int screws = countScrewsLeft();
  const glm::vec2 middle = screenPointOf(turning().object());
  for (int turn = 0; turn < 20; ++turn) {
    // The drags go left and right in turn and lower by 0, 20 or 40: first (-60, 0), then (60, 20),
    // then (-60, 40).
    drag(middle, middle + glm::vec2(turn % 2 ? 60 : -60, turn % 3 * 20));
    step(5);
  }
  runFor(2);
  EXPECT_EQ(countScrewsLeft(), screws);
  EXPECT_EQ(ProfileManager::Instance().getHammerCount(), 1);
  // A second tap on the same booster puts it away. It was only aimed, so the count is still 1.
  tap(screenPointOf(*hud().itemNodeList[1]));
  EXPECT_EQ(hud().useBoosterType, ItemType::None);
  EXPECT_TRUE(until([] { return !hud().boosterTipNode->isActive(); }, 1));
  EXPECT_TRUE(game().enableAutoRotate);
  EXPECT_EQ(ProfileManager::Instance().getHammerCount(), 1);
}

TEST_F(ModelTouches, TheFingerThatStaysAfterZoomingBeginsANewTurn) {
  const glm::vec2 middle = screenPointOf(turning().object());
  input().down(1, middle - glm::vec2(100, 0));
  step(2);
  input().down(2, middle + glm::vec2(100, 0));
  step(2);
  // Finger 1 moves outwards from 100 to 190 left of the middle while finger 2 stays, which makes
  // it a zoom.
  for (int i = 0; i < 10; ++i) {
    input().move(1, middle - glm::vec2(100 + i * 10, 0));
    step();
  }
  const glm::quat before = turning().object().rotation();
  input().up(2, middle + glm::vec2(100, 0));
  step(2);
  // This is one pixel on from 190. A turn measured from where the finger first landed, at 100,
  // would make the model jump here.
  input().move(1, middle - glm::vec2(191, 0));  // no finger is quite still
  step(30);
  EXPECT_GT(std::abs(glm::dot(before, turning().object().rotation())), 0.99999f) << "it lies still";
  // From 200 back to 110, a way of 90 with one finger, which now has to turn the model.
  for (int i = 0; i < 10; ++i) {
    input().move(1, middle - glm::vec2(200 - i * 10, 0));
    step();
  }
  input().up(1, middle);
  step(60);
  EXPECT_LT(std::abs(glm::dot(before, turning().object().rotation())), 0.999f) << "and turns under the finger";
}
