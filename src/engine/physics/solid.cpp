/*
 * Builds convex solids and answers whether a moving box or a ray meets them, and how far two hulls
 * are apart. `box`, `hull` and `placed` fill corners, planes and edge directions, then call
 * `measure` for the bounds and the ball that the quick refusals rely on. `meetsWithinBounds`
 * expects that `meets` has compared the bounds already, and uses `enters` as a shortcut before its
 * longer search. `distanceBetween` stands apart: it takes bare points and leaves the search to
 * Bullet.
 */
#include "engine/physics/solid.h"

#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>
#include <LinearMath/btConvexHullComputer.h>

#include <cfloat>

namespace {

// A cosine: directions within about a quarter of a degree count as one.
constexpr float SameDirection = 0.99999f;

// Needs a fresh solid, since `radius` only grows here. Without corners the bounds stay inside out,
// so no box overlaps them.
void measure(Solid& solid) {
  solid.min = glm::vec3(FLT_MAX);
  solid.max = glm::vec3(-FLT_MAX);
  for (const glm::vec3& corner : solid.corners) {
    solid.min = glm::min(solid.min, corner);
    solid.max = glm::max(solid.max, corner);
  }
  solid.middle = (solid.min + solid.max) * 0.5f;
  for (const glm::vec3& corner : solid.corners)
    solid.radius = std::max(solid.radius, glm::distance(corner, solid.middle));
}

void addDirection(std::vector<glm::vec3>& directions, glm::vec3 direction) {
  float length = glm::length(direction);
  if (length < 1e-6f) return;
  direction /= length;
  for (const glm::vec3& known : directions) {
    // The sign is ignored, as an edge and its reverse give the same separating direction.
    if (std::abs(glm::dot(known, direction)) > SameDirection) return;
  }
  directions.push_back(direction);
}

}  // namespace

Solid Solid::box(glm::vec3 centre, glm::vec3 size) {
  Solid solid;
  glm::vec3 half = glm::abs(size) * 0.5f;
  for (int corner = 0; corner < 8; ++corner) {
    // The bits choose the sides of x, y and z: corner 5 is +x, -y, +z.
    glm::vec3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
    solid.corners.push_back(centre + side * half);
  }
  for (int axis = 0; axis < 3; ++axis) {
    glm::vec3 normal(0);
    normal[axis] = 1;
    solid.edges.push_back(normal);
    solid.planes.push_back({normal, centre[axis] + half[axis]});
    // With centre 3 and half 1 the two planes are x <= 4 and -x <= -2, so the solid spans 2 to 4.
    solid.planes.push_back({-normal, half[axis] - centre[axis]});
  }
  measure(solid);
  return solid;
}

Solid Solid::hull(const std::vector<glm::vec3>& points) {
  Solid solid;
  if (points.size() < 4) return solid;
  btConvexHullComputer hull;
  hull.compute(&points[0].x, sizeof(glm::vec3), int(points.size()), 0, 0);
  for (int i = 0; i < hull.vertices.size(); ++i) {
    const btVector3& corner = hull.vertices[i];
    solid.corners.push_back({corner.x(), corner.y(), corner.z()});
  }
  glm::vec3 middle(0);
  for (const glm::vec3& corner : solid.corners) middle += corner / float(solid.corners.size());
  for (int i = 0; i < hull.faces.size(); ++i) {
    const btConvexHullComputer::Edge* first = &hull.edges[hull.faces[i]];
    glm::vec3 normal(0);  // twice the face's area: safe for slivers
    const btConvexHullComputer::Edge* edge = first;
    do {
      glm::vec3 from = solid.corners[size_t(edge->getSourceVertex())];
      glm::vec3 to = solid.corners[size_t(edge->getTargetVertex())];
      // The face's edges form a closed loop, so the sum doesn't depend on `middle`; it only keeps
      // the numbers small.
      normal += glm::cross(from - middle, to - middle);
      addDirection(solid.edges, to - from);
      edge = edge->getNextEdgeOfFace();
    } while (edge != first);
    float length = glm::length(normal);
    if (length < 1e-9f) continue;
    normal /= length;
    float distance = -FLT_MAX;
    // Taken over all corners, not just this face's, so that rounding leaves none in front of the
    // plane.
    for (const glm::vec3& corner : solid.corners) distance = std::max(distance, glm::dot(normal, corner));
    if (glm::dot(normal, middle) > distance) normal = -normal;
    // A flat side may come as several faces; one plane is enough for it.
    bool known = false;
    for (const glm::vec4& plane : solid.planes) known = known || glm::dot(glm::vec3(plane), normal) > SameDirection;
    if (!known) solid.planes.push_back({normal, distance});
  }
  if (solid.planes.size() < 4) return {};
  measure(solid);
  return solid;
}

Solid Solid::placed(const glm::mat4& place) const {
  Solid result;
  // Normals need the inverse transpose to stay upright on their faces under uneven scale. Stretch
  // x by 2: the edge (1, -1, 0) becomes (2, -1, 0) and the normal (1, 1, 0) becomes (0.5, 1, 0),
  // still at right angles. The matrix must have an inverse, so no axis may be scaled to 0.
  glm::mat3 turn(place), normals = glm::transpose(glm::inverse(turn));
  result.corners.reserve(corners.size());
  for (const glm::vec3& corner : corners) result.corners.push_back(glm::vec3(place * glm::vec4(corner, 1)));
  result.planes.reserve(planes.size());
  for (const glm::vec4& plane : planes) {
    glm::vec3 normal = glm::normalize(normals * glm::vec3(plane));
    // Any point of the old face lies on the new one.
    glm::vec3 onFace = glm::vec3(place * glm::vec4(glm::vec3(plane) * plane.w, 1));
    result.planes.push_back({normal, glm::dot(normal, onFace)});
  }
  result.edges.reserve(edges.size());
  for (const glm::vec3& edge : edges) result.edges.push_back(glm::normalize(turn * edge));
  measure(result);
  return result;
}

namespace {
// Slack in world units, so that rounding doesn't part things that just touch.
constexpr float Touching = 1e-5f;
}

MovingBox::MovingBox(const OrientedBox& box, glm::vec3 way)
    : start(box.centre), way(way), centre(box.centre + way * 0.5f), reach(Touching) {
  glm::mat3 axes = glm::mat3_cast(box.rotation);
  for (int axis = 0; axis < 3; ++axis) bars[axis] = axes[axis] * box.half[axis];
  // The way is one more bar, half as long because `centre` sits midway. A box of half 1 going 4
  // along x from 0 has its centre at 2 and reaches 1 + 2 = 3, so it covers -1 to 5.
  if (way != glm::vec3(0)) bars[count++] = way * 0.5f;
  for (int i = 0; i < count; ++i) reach += glm::abs(bars[i]);
}

/// A box that moves is a sum of up to four bars; two convex things are apart when some direction tells them apart.
bool meetsWithinBounds(const MovingBox& box, const Solid& solid) {
  if (solid.corners.empty()) return false;
  const auto& [start, way, centre, reach, bars, count] = box;
  // Half the width of the swept box along a direction: the bars' shares add up.
  auto radius = [&](glm::vec3 direction) {
    float sum = 0;
    for (int i = 0; i < count; ++i) sum += std::abs(glm::dot(direction, bars[i]));
    return sum;
  };
  // First the solid's own faces: apart if even the nearest point of the swept box lies in front of
  // one.
  for (const glm::vec4& plane : solid.planes) {
    glm::vec3 normal(plane);
    if (glm::dot(normal, centre) - radius(normal) > plane.w + Touching) return false;
  }
  // Nearly always its middle goes through what it meets, which is quick to see.
  if (enters(start, way, 1, solid)) return true;
  auto tellsApart = [&](glm::vec3 direction) {
    float length = glm::length(direction);
    // Parallel bars or edges have no usable cross product; that proves nothing, so the search goes
    // on.
    if (length < 1e-6f) return false;
    direction /= length;
    float middle = glm::dot(direction, centre), own = radius(direction) + Touching;
    float low = FLT_MAX, high = -FLT_MAX;
    for (const glm::vec3& corner : solid.corners) {
      float at = glm::dot(direction, corner);
      low = std::min(low, at);
      high = std::max(high, at);
    }
    return low > middle + own || high < middle - own;
  };
  // Pairs of bars give the face normals of the swept box, including the slanted ones that its way
  // adds.
  for (int i = 0; i < count; ++i) {
    for (int j = i + 1; j < count; ++j) {
      if (tellsApart(glm::cross(bars[i], bars[j]))) return false;
    }
  }
  // Edge against edge is the last kind of direction that can part two convex shapes. If none of
  // these does, they meet.
  for (int i = 0; i < count; ++i) {
    // Unit length makes the limit in `tellsApart` depend on the angle and not on the bar's size. A
    // bar of no length can't be normalised and stays as it is.
    glm::vec3 bar = glm::length(bars[i]) > 1e-6f ? glm::normalize(bars[i]) : bars[i];
    for (const glm::vec3& edge : solid.edges) {
      if (tellsApart(glm::cross(bar, edge))) return false;
    }
  }
  return true;
}

std::optional<Entry> enters(glm::vec3 origin, glm::vec3 direction, float longest, const Solid& solid) {
  glm::vec3 to = solid.middle - origin;
  float along = glm::dot(to, direction), squared = glm::dot(direction, direction);
  float most = solid.radius * solid.radius * 1.0001f;
  // Multiplied through by `squared` instead of dividing, so a zero direction works too: it then
  // asks only whether the origin is inside.
  if (glm::dot(to, to) * squared - along * along > most * squared) return {};  // passes by the ball around it
  if (solid.planes.empty()) return {};
  Entry entry;
  // The ray is cut down plane by plane: `entry.distance` rises to the last plane entered, `leaves`
  // falls to the first one left. From x = 0 along +x, a box from 2 to 4 gives 2 and 4, a hit at 2;
  // with `longest` 1 it is a miss. A solid behind the origin makes `leaves` negative and misses as
  // well.
  float leaves = longest;
  for (const glm::vec4& plane : solid.planes) {
    glm::vec3 normal(plane);
    float towards = glm::dot(normal, direction), above = glm::dot(normal, origin) - plane.w;
    // Parallel to the face: in front of it the ray can never enter, behind it this plane sets no
    // limit.
    if (std::abs(towards) < 1e-9f) {
      if (above > 0) return {};
      continue;
    }
    float at = -above / towards;
    if (towards < 0) {
      if (at > entry.distance) entry = {at, normal};
    } else {
      leaves = std::min(leaves, at);
    }
    if (entry.distance > leaves) return {};
  }
  return entry;
}

float distanceBetween(const std::vector<glm::vec3>& one, const std::vector<glm::vec3>& other) {
  // Where two just touch, Bullet may miss it. So both are made a hair smaller.
  constexpr float Smaller = 0.99f;
  auto shapeOf = [](const std::vector<glm::vec3>& points) {
    glm::vec3 middle(0);
    for (const glm::vec3& point : points) middle += point / float(points.size());
    btConvexHullShape shape;
    for (const glm::vec3& point : points) {
      const glm::vec3 corner = glm::mix(middle, point, Smaller);
      shape.addPoint({corner.x, corner.y, corner.z}, false);
    }
    // Bullet would otherwise take its default margin off the distance.
    shape.setMargin(0);
    return shape;
  };
  auto gap = [](const btConvexHullShape& from, const btConvexHullShape& to) {
    btVoronoiSimplexSolver solver;
    btGjkPairDetector detector(&from, &to, &solver, nullptr);
    btGjkPairDetector::ClosestPointInput places;
    places.m_transformA.setIdentity();
    places.m_transformB.setIdentity();
    btPointCollector nearest;
    detector.getClosestPoints(places, nearest, nullptr);
    // No result counts as meeting, and so does a negative distance.
    return nearest.m_hasResult ? std::max(0.0f, nearest.m_distance) : 0;
  };
  // Where a face lies flat before another, the search may end too early from one side, but hardly from both.
  const btConvexHullShape first = shapeOf(one), second = shapeOf(other);
  // A search that ends early answers too much, hence the smaller one. Shrinking adds a little:
  // unit cubes with centres 3 apart give 3 - 2 * 0.495 = 2.01.
  return std::min(gap(first, second), gap(second, first));
}
