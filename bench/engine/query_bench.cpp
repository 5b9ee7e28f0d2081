/*
 * Times two questions about each screw: whether its straight way out is blocked, and how few
 * pieces cover it from any open direction. Level builds the scene, BulletLevel copies its solids
 * into a collision world, and the benchmark's argument picks which of the two answers. The free
 * functions and the BulletLevel methods of the same names must keep to the same distances and
 * treat the screw's own piece alike, or the comparison before the loop ends the run.
 */
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <benchmark/benchmark.h>
#include <btBulletCollisionCommon.h>

#include <algorithm>
#include <deque>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/drawing/shapes.h"
#include "engine/physics/solid.h"

// What a level asks about its screws, beside the same questions put to Bullet. Both are prepared before the clock runs,
// and a run whose answers differ for any screw fails.

namespace {

constexpr int Screws = 60, Pieces = 40;
// How far the head is swept, and how far each ray reaches from the top of the head.
constexpr float WayOut = 0.14f, RayLength = 6;
// In the screw's own frame, where y points out of the plate: the head stands from y = 0 to y =
// 0.08.
const OrientedBox Head{{0, 0.04f, 0}, {0.075f, 0.04f, 0.075f}, {1, 0, 0, 0}};

struct Screw {
  glm::vec3 place{0}, up{0};
  glm::quat rotation{1, 0, 0, 0};
  int piece = 0;

  OrientedBox head() const { return {place + rotation * Head.centre, Head.half, rotation}; }
  /// Straight out, and all around it in five steps.
  std::vector<glm::vec3> ways() const {
    // One way straight out and 5 * 24 leaning ones make 121. They are unit vectors, so a ray's
    // length depends on RayLength alone. A lean of 15 degrees at turn 0 gives about (0.26, 0.97,
    // 0) before the rotation.
    std::vector<glm::vec3> result{up};
    for (float lean = 15; lean <= 75; lean += 15) {
      for (int turn = 0; turn < 24; ++turn) {
        float around = glm::radians(15.0f * float(turn)), down = glm::radians(lean);
        result.push_back(
            rotation * glm::vec3(std::sin(down) * std::cos(around), std::cos(down), std::sin(down) * std::sin(around)));
      }
    }
    return result;
  }
};

/// Plates in four layers, turned as a player would, with screws on their fronts, some of them under the next layer.
struct Level {
  std::vector<Solid> pieces;
  std::vector<Screw> screws;

  Level() {
    auto turned = [](const glm::mat4& place, float degrees, glm::vec3 axis) {
      return glm::rotate(place, glm::radians(degrees), axis);
    };
    // glm::rotate multiplies on the right, so points are turned about x first and then about y.
    const glm::mat4 model = turned(turned(glm::mat4(1), -24, {0, 1, 0}), -12, {1, 0, 0});
    std::vector<glm::mat4> places;
    const Solid plate = Solid::hull(plateCorners(boxOutline({0.85f, 0.55f}, 0.15f), 0.1f, 8));
    for (int i = 0; i < Pieces; ++i) {
      // Ten pieces to a layer, in five columns and two rows. Later layers lie further towards -z
      // and are shifted sideways, so they cover parts of earlier ones. Piece 27 is in layer 2,
      // column 2, row 1, and its place is about (0.80, 1.25, 0.02).
      int layer = i / 10;
      glm::vec3 place(float(i % 5) * 1.13f - 2.2f + 0.37f * float(layer),
                      float(i / 5 % 2) * 1.27f - 0.6f + 0.29f * float(layer), 0.5f - 0.24f * float(layer));
      places.push_back(turned(glm::translate(model, place), float(i * 37 % 90), {0, 0, 1}));
      pieces.push_back(plate.placed(places.back()));
    }
    for (int i = 0; i < Screws; ++i) {
      Screw& screw = screws.emplace_back();
      // Screws 40 to 59 come back to pieces 0 to 19, which so have two screws. The second sits at
      // x = -0.21 instead of 0.23, away from the first.
      screw.piece = i % Pieces;
      glm::mat4 place = glm::translate(places[size_t(screw.piece)], {i < Pieces ? 0.23f : -0.21f, 0.04f, -0.0501f});
      // Turns the screw's y axis to the plate's -z, the side on which the later layers lie.
      place = turned(place, -90, {1, 0, 0});
      screw.place = glm::vec3(place[3]);
      screw.rotation = glm::quat_cast(glm::mat3(place));
      // The second column is the y axis. It has length one because the matrix only turns and
      // moves; a scale would change the distances swept along it.
      screw.up = glm::vec3(place[1]);
    }
  }
};

bool isBlocked(const Level& level, const Screw& screw) {
  // One moving box stands for the head's whole path, so a single test per piece covers start, end
  // and all between.
  const MovingBox head(screw.head(), screw.up * WayOut);
  for (size_t piece = 0; piece < level.pieces.size(); ++piece) {
    if (int(piece) != screw.piece && meets(head, level.pieces[piece])) return true;
  }
  return false;
}

/// The fewest pieces that lie before it on any way out that its own piece leaves open.
size_t countAbove(const Level& level, const Screw& screw, const std::vector<glm::vec3>& ways) {
  // Also the result when the screw's own piece closes all ways, as no way then lowers it.
  size_t fewest = Pieces;
  // 0.08 is the top of the head box, so the ray starts where the head ends.
  const glm::vec3 from = screw.place + screw.up * 0.08f;
  for (const glm::vec3& way : ways) {
    // After this test the own piece cannot be among those counted below, so the inner loop need
    // not leave it out.
    if (enters(from, way, RayLength, level.pieces[size_t(screw.piece)])) continue;
    size_t met = 0;
    for (const Solid& piece : level.pieces) met += enters(from, way, RayLength, piece).has_value();
    fewest = std::min(fewest, met);
  }
  return fewest;
}

btVector3 toBullet(glm::vec3 v) { return {v.x, v.y, v.z}; }

/// The same level in Bullet's hands.
class BulletLevel {
 public:
  explicit BulletLevel(const Level& level) {
    _head.setMargin(0.001f);
    for (const Solid& piece : level.pieces) {
      btConvexHullShape& hull = _hulls.emplace_back();
      // Corners are stored relative to the middle, which the object's transform adds again below.
      // The false puts off the bounds until recalcLocalAabb, instead of working them out for each
      // corner.
      for (const glm::vec3& corner : piece.corners) hull.addPoint(toBullet(corner - piece.middle), false);
      hull.recalcLocalAabb();
      // Bullet adds the margin around a hull. Its default of 0.04 would thicken the plates and
      // make the answers differ.
      hull.setMargin(0.0001f);
      btCollisionObject& object = _objects.emplace_back();
      object.setCollisionShape(&hull);
      object.setWorldTransform(btTransform(btQuaternion::getIdentity(), toBullet(piece.middle)));
      // Equals the index of the piece in the level, which the callbacks and countAbove compare
      // with screw.piece.
      object.setUserIndex(int(_objects.size()) - 1);
      _world.addCollisionObject(&object);
    }
    _world.updateAabbs();
  }
  ~BulletLevel() {
    // The objects are destroyed before the world, whose destructor still visits those it holds, so
    // they must be taken out first.
    for (btCollisionObject& object : _objects) _world.removeCollisionObject(&object);
  }

  bool isBlocked(const Screw& screw) {
    OrientedBox head = screw.head();
    // Bullet takes w last, while glm's constructor takes it first.
    btQuaternion turned(head.rotation.x, head.rotation.y, head.rotation.z, head.rotation.w);
    btTransform from(turned, toBullet(head.centre)), to(turned, toBullet(head.centre + screw.up * WayOut));
    btCollisionObject box;
    box.setCollisionShape(&_head);
    box.setWorldTransform(from);
    Touch touch(screw.piece);
    // Catches a piece that already overlaps the head where it stands; the sweep below then covers
    // the way out.
    _world.contactTest(&box, touch);
    if (touch.met) return true;
    Sweep sweep(screw.piece);
    _world.convexSweepTest(&_head, from, to, sweep);
    return sweep.hasHit();
  }

  size_t countAbove(const Screw& screw, const std::vector<glm::vec3>& ways) {
    size_t fewest = Pieces;
    for (const glm::vec3& way : ways) {
      btVector3 from = toBullet(screw.place + screw.up * 0.08f), to = from + toBullet(way) * RayLength;
      btCollisionWorld::AllHitsRayResultCallback hits(from, to);
      hits.m_flags |= btTriangleRaycastCallback::kF_UseGjkConvexCastRaytest;  // the default sees hits that are none
      _world.rayTest(from, to, hits);
      bool open = true;
      for (int i = 0; i < hits.m_collisionObjects.size(); ++i) {
        // A hit on the screw's own piece rules this way out, as `enters` does in the free
        // function.
        open = open && hits.m_collisionObjects[i]->getUserIndex() != screw.piece;
      }
      // On an open way the own piece is not among the hits, so their number is that of the other
      // pieces met.
      if (open) fewest = std::min(fewest, size_t(hits.m_collisionObjects.size()));
    }
    return fewest;
  }

 private:
  struct Touch : btCollisionWorld::ContactResultCallback {
    explicit Touch(int own) : own(own) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override {
      return static_cast<btCollisionObject*>(proxy->m_clientObject)->getUserIndex() != own;
    }
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                             const btCollisionObjectWrapper*, int, int) override {
      // A contact may be reported while there is still a gap, with a positive distance; zero or
      // less means that the shapes touch or overlap.
      met = met || point.getDistance() <= 0;
      return 0;
    }
    int own;
    bool met = false;
  };
  struct Sweep : btCollisionWorld::ClosestConvexResultCallback {
    // The end points stay empty because nothing but hasHit is asked of the result.
    explicit Sweep(int own) : ClosestConvexResultCallback({}, {}), own(own) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override {
      return static_cast<btCollisionObject*>(proxy->m_clientObject)->getUserIndex() != own;
    }
    int own;
  };

  // The order matters: the dispatcher takes the configuration, and the world takes all three, so
  // they must be made before it and outlive it.
  btDefaultCollisionConfiguration _configuration;
  btCollisionDispatcher _dispatcher{&_configuration};
  btDbvtBroadphase _pairs;
  btCollisionWorld _world{&_dispatcher, &_pairs, &_configuration};
  btBoxShape _head{toBullet(Head.half)};
  // Deques, because the world and the objects keep pointers to these elements, and adding at the
  // end of a deque does not move the others.
  std::deque<btConvexHullShape> _hulls;
  std::deque<btCollisionObject> _objects;
};

/// All screws of the level once; `ours` answers from the game's own shapes, else Bullet does.
void blockedScrews(benchmark::State& state) {
  Level level;
  BulletLevel bullet(level);
  int blocked = 0;
  for (const Screw& screw : level.screws) {
    bool answer = isBlocked(level, screw);
    if (answer != bullet.isBlocked(screw)) return state.SkipWithError("the answers differ");
    blocked += answer;
  }
  for (auto _ : state) {
    for (const Screw& screw : level.screws) {
      benchmark::DoNotOptimize(state.range(0) ? isBlocked(level, screw) : bullet.isBlocked(screw));
    }
  }
  state.counters["blocked"] = blocked;
}
BENCHMARK(blockedScrews)->ArgName("ours")->Arg(1)->Arg(0)->Unit(benchmark::kMicrosecond);

void reachOfScrews(benchmark::State& state) {
  Level level;
  BulletLevel bullet(level);
  std::vector<std::vector<glm::vec3>> ways;
  size_t covered = 0;
  for (const Screw& screw : level.screws) {
    // Worked out before the clock runs and kept in the order of the screws, so ways[i] belongs to
    // screws[i].
    ways.push_back(screw.ways());
    size_t answer = countAbove(level, screw, ways.back());
    if (answer != bullet.countAbove(screw, ways.back())) return state.SkipWithError("the answers differ");
    // Counts the screws with at least one piece before them even on their best way, including
    // those whose own piece closes all ways.
    covered += answer > 0;
  }
  for (auto _ : state) {
    for (size_t i = 0; i < level.screws.size(); ++i) {
      const Screw& screw = level.screws[i];
      benchmark::DoNotOptimize(state.range(0) ? countAbove(level, screw, ways[i]) : bullet.countAbove(screw, ways[i]));
    }
  }
  state.counters["covered"] = double(covered);
}
BENCHMARK(reachOfScrews)->ArgName("ours")->Arg(1)->Arg(0)->Unit(benchmark::kMicrosecond);

}  // namespace
