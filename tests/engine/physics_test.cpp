/*
 * Checks the overlap and sweep test between solids, the ray and box queries, and bodies that fall
 * or hang on hinges. The physics tests build their pieces with piece(), on the one layer that
 * bodies collide on here, and then either ask at once or play frames and look where things have
 * come to.
 */
#include "engine/physics/body.h"
#include "test_world.h"

namespace {

const float Quarter = glm::radians(90.0f);

class PhysicsTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    Body::collidesOn = layerMask(layerNamed("Part"));
  }
  // The size is the full length of the edges, whereas an OrientedBox takes half of it.
  static Object& piece(const char* name, glm::vec3 place, glm::vec3 size) {
    Object& object = world().create(name);
    object.setLayer(layerNamed("Part"));
    object.setPosition(place);
    object.add<BoxCollider>().set({0, 0, 0}, size);
    return object;
  }
  static LayerMask parts() { return layerMask(layerNamed("Part")); }
};

}  // namespace

TEST_F(PhysicsTest, BoxesMeetHulls) {
  const Solid cube = Solid::box({0, 0, 0}, {2, 2, 2});
  const Solid hull = Solid::hull({{-1, -1, -1},
                                  {1, -1, -1},
                                  {1, 1, -1},
                                  {-1, 1, -1},
                                  {-1, -1, 1},
                                  {1, -1, 1},
                                  {1, 1, 1},
                                  {-1, 1, 1},
                                  {0, 0, 0},
                                  {0.5f, 0.2f, 0}});
  // The two points inside are dropped, and the triangles of a side share one plane, which leaves a
  // cube's 6 planes and 8 corners.
  EXPECT_EQ(hull.planes.size(), 6u);
  EXPECT_EQ(hull.corners.size(), 8u);
  const glm::quat tilted = glm::angleAxis(Quarter / 2, glm::vec3(0, 0, 1));
  struct Case {
    const char* what;
    OrientedBox box;
    glm::vec3 way;
    bool meets;
  };
  // An empty way asks about the box where it stands. Tilted by 45 degrees, a half size of 0.5
  // reaches 0.707 along x: from 1.6 down to 0.893, inside the cube's side at 1, but from 1.75 only
  // to 1.043. Past the edge both overlap along x and y, and only the diagonal parts them: 2.263
  // between the centres against 1.414 + 0.5.
  const Case cases[] = {
      {"touching", {{1.5f, 0, 0}, glm::vec3(0.5f)}, {}, true},
      {"a hair apart", {{1.501f, 0, 0}, glm::vec3(0.5f)}, {}, false},
      {"a tilted corner reaches further", {{1.6f, 0, 0}, glm::vec3(0.5f), tilted}, {}, true},
      {"and not too far", {{1.75f, 0, 0}, glm::vec3(0.5f), tilted}, {}, false},
      {"past an edge", {{1.6f, 1.6f, 0}, glm::vec3(0.5f), tilted}, {}, false},
      {"met on the way", {{0, 5, 0}, glm::vec3(0.1f)}, {0, -4, 0}, true},
      {"stops before", {{0, 5, 0}, glm::vec3(0.1f)}, {0, -3.8f, 0}, false},
      {"passes by aslant", {{0, 5, 0}, glm::vec3(0.1f)}, {8, -5, 0}, false},
      {"hits aslant", {{-3, 3, 0}, glm::vec3(0.1f)}, {3, -3, 0}, true},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(meets(c.box, cube, c.way), c.meets) << c.what;
    EXPECT_EQ(meets(c.box, hull, c.way), c.meets) << c.what << " (hull)";
  }
}

TEST_F(PhysicsTest, RaysAnswerEachObjectOnceNearestFirst) {
  Object& far = piece("far", {0, 0, 4}, {1, 1, 1});
  Object& near = piece("near", {0, 0, 2}, {1, 1, 1});
  // Scaled by 2, the colliders of near cover 1 to 3 and 1.8 to 3.8 along the ray, so it is hit
  // twice but has to be answered once, at distance 1.
  near.add<BoxCollider>().set({0, 0, 0.4f}, {1, 1, 1});
  near.setLocalScale(2);
  auto hits = castRayThrough({{0, 0, 0}, {0, 0, 1}}, 10, parts());
  ASSERT_EQ(hits.size(), 2u);
  EXPECT_EQ(hits[0].object, &near);
  EXPECT_FLOAT_EQ(hits[0].distance, 1);
  EXPECT_EQ(castRay({{0, 0, 0}, {0, 0, 1}}, 10, parts())->object, &near);
  near.setActive(false);
  EXPECT_EQ(castRay({{0, 0, 0}, {0, 0, 1}}, 10, parts())->object, &far);
  near.setActive(true);
  destroy(&near);  // gone for every question of this frame, too
  EXPECT_EQ(castRay({{0, 0, 0}, {0, 0, 1}}, 10, parts())->object, &far);
  EXPECT_TRUE(overlapBox({{0, 0, 2}, glm::vec3(0.1f)}, parts()).empty());
  EXPECT_FALSE(castRay({{0, 0, 0}, {0, 0, 1}}, 10, layerMask(layerNamed("Screw"))));
}

TEST_F(PhysicsTest, PiecesFallAndComeToRest) {
  // A body stays kinematic unless told otherwise, so the ground does not fall. Its top is at 0.5,
  // and the falling cube comes to rest with its centre at 1.
  piece("ground", {0, 0, 0}, {10, 1, 10}).add<Body>();
  Object& falling = piece("falling", {0, 3, 0}, {1, 1, 1});
  falling.add<Body>().setKinematic(false);
  runFor(0.3);
  EXPECT_LT(falling.position().y, 2.7f);
  EXPECT_GT(falling.position().y, 2.3f);
  runFor(3);
  EXPECT_NEAR(falling.position().y, 1, 0.02f);
}

TEST_F(PhysicsTest, BodiesGoWithTheTreeAndSwingOnHinges) {
  Object& model = world().create("model");
  Object& holder = piece("holder", {0, 0, 0}, {0.2f, 0.2f, 0.2f});
  holder.setParent(&model);
  holder.add<Body>();
  Object& plank = piece("plank", {0.5f, 0, 0}, {1, 0.1f, 0.1f});
  plank.setParent(&model);
  plank.add<Body>().setKinematic(false);
  Hinge& hinge = plank.add<Hinge>();
  hinge.connectedBody = holder.get<Body>();
  hinge.anchor = {-0.5f, 0, 0};
  // Comes after the body and the anchor are set, so that the joint is made from them.
  hinge.refresh();
  runFor(0.25);
  EXPECT_LT(plank.position().y, -0.05f);
  EXPECT_NEAR(glm::distance(plank.toWorld({-0.5f, 0, 0}), holder.position()), 0, 0.02f);
  model.setPosition({5, 0, 0});
  runFor(0.1);
  EXPECT_NEAR(glm::distance(plank.toWorld({-0.5f, 0, 0}), holder.position()), 0, 0.05f);
  // The anchor is a local point and shrinks with the plank, so the joint has to follow the new
  // scale to keep both ends together.
  model.setLocalScale(0.5f);
  runFor(0.1);
  EXPECT_NEAR(glm::distance(plank.toWorld({-0.5f, 0, 0}), holder.position()), 0, 0.05f);
}
