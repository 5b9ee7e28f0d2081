/*
 * Builds outlines and turns them into meshes in two ways. plateMesh() stacks insets of an outline,
 * found with pointNormals(), and closes them with a fan on each face; boxes are made so.
 * turnedMesh() spins a profile around the y axis, for balls, drums and cones. Both lay down rings
 * of equally many vertices and leave the triangles between them to joinRings(), whose order of
 * arguments decides which side faces out. Outlines must run counter-clockwise, or normals and
 * triangles point inwards.
 */
#include "engine/drawing/shapes.h"

#include <cmath>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

namespace {

constexpr float Turn = glm::two_pi<float>();

// Above zero when b turns left from a. It is also twice the area of the triangle that they span.
float cross(glm::vec2 a, glm::vec2 b) { return a.x * b.y - a.y * b.x; }

// Indices are cut to 16 bits, so a mesh may have no more than 65536 vertices.
void addTriangle(std::vector<uint16_t>& slot, size_t a, size_t b, size_t c) {
  for (size_t corner : {a, b, c}) slot.push_back(uint16_t(corner));
}

/// Joins two rings of equally many vertices. One that has shrunk to a point needs only half the triangles.
void joinRings(std::vector<uint16_t>& slot, size_t first, size_t second, size_t count, bool firstIsPoint = false,
               bool secondIsPoint = false) {
  for (size_t i = 0; i < count; ++i) {
    size_t next = (i + 1) % count;
    // The corners first + i and first + next coincide when that ring is a point, and the triangle
    // would have no area.
    if (!firstIsPoint) addTriangle(slot, first + i, first + next, second + next);
    if (!secondIsPoint) addTriangle(slot, first + i, second + next, second + i);
  }
}

}  // namespace

std::vector<glm::vec2> pointNormals(const Outline& outline) {
  std::vector<glm::vec2> normals(outline.size());
  for (size_t i = 0; i < outline.size(); ++i) {
    // Adding the size before taking 1 keeps the unsigned index from wrapping at the first point.
    // Neighbouring points must differ, since an edge without length has no direction.
    glm::vec2 before = outline[i] - outline[(i + outline.size() - 1) % outline.size()];
    glm::vec2 after = outline[(i + 1) % outline.size()] - outline[i];
    glm::vec2 a = glm::normalize(glm::vec2(before.y, -before.x)), b = glm::normalize(glm::vec2(after.y, -after.x));
    // For a square corner with normals (0, -1) and (1, 0) this gives (1, -1), so an inset of 0.1
    // moves both edges by exactly 0.1. On a straight line it is the plain normal. The 0.3 keeps
    // sharp points from getting endlessly long ones.
    normals[i] = (a + b) / std::max(1 + glm::dot(a, b), 0.3f);
  }
  return normals;
}

Outline circleOutline(float radius, int points) { return ellipseOutline(glm::vec2(radius * 2), points); }

Outline ellipseOutline(glm::vec2 size, int points) {
  if (points < 3) {
    constexpr float Flat = 0.003f;  // how far the edge may run inside the true curve
    float radius = std::max({size.x * 0.5f, size.y * 0.5f, 2 * Flat});
    // From the gap between a chord and its arc. A radius of 1 needs 41 points; 0.1 would need 13
    // and gets 16. The radius is at least twice Flat, which keeps acos() within its range.
    points = std::clamp(int(std::ceil(Turn / 2 / std::acos(1 - Flat / radius))), 16, 64);
  }
  Outline result;
  for (int i = 0; i < points; ++i) {
    float angle = Turn * float(i) / float(points);
    result.push_back(glm::vec2(std::cos(angle), std::sin(angle)) * size * 0.5f);
  }
  return result;
}

Outline boxOutline(glm::vec2 size, float corner, int steps) {
  glm::vec2 half = size * 0.5f;
  Outline corners{{-half.x, -half.y}, {half.x, -half.y}, half, {-half.x, half.y}};
  return roundOutline(corners, std::min(corner, std::min(half.x, half.y) * 0.999f), steps);
}

Outline roundOutline(const Outline& corners, float radius, int steps) {
  if (radius <= 0) return corners;
  Outline result;
  for (size_t i = 0; i < corners.size(); ++i) {
    glm::vec2 corner = corners[i];
    glm::vec2 back = corners[(i + corners.size() - 1) % corners.size()] - corner;
    glm::vec2 forth = corners[(i + 1) % corners.size()] - corner;
    glm::vec2 a = glm::normalize(back), b = glm::normalize(forth);
    float half = std::acos(glm::clamp(glm::dot(a, b), -1.0f, 1.0f)) / 2;
    // How far from the corner the arc begins on both edges. Staying just below half of the shorter
    // edge keeps neighbouring arcs apart: a square of side 10 with radius 8 gets 4.999, and
    // `fitted` is the radius that remains.
    float reach = std::min(radius / std::tan(half), std::min(glm::length(back), glm::length(forth)) * 0.4999f);
    float fitted = reach * std::tan(half);
    if (cross(-a, b) <= 0 || half > 1.55f) {  // an inner corner or hardly one: leave it
      result.push_back(corner);
      continue;
    }
    // On the bisector, where the distance to both edges is `fitted`. For a square corner and
    // radius 1 that is 1.41 from the corner.
    glm::vec2 middle = corner + glm::normalize(a + b) * (fitted / std::sin(half));
    glm::vec2 from = corner + a * reach - middle, to = corner + b * reach - middle;
    float start = std::atan2(from.y, from.x), sweep = std::atan2(cross(from, to), glm::dot(from, to));
    for (int step = 0; step <= steps; ++step) {
      float angle = start + sweep * float(step) / float(steps);
      result.push_back(middle + fitted * glm::vec2(std::cos(angle), std::sin(angle)));
    }
  }
  return result;
}

Outline starOutline(int points, float outer, float inner) {
  Outline result;
  for (int i = 0; i < points * 2; ++i) {
    // The quarter turn puts the first tip at the top.
    float angle = Turn * (0.25f + float(i) / float(points * 2));
    result.push_back(glm::vec2(std::cos(angle), std::sin(angle)) * (i % 2 ? inner : outer));
  }
  return result;
}

bool isConvex(const Outline& outline) {
  if (outline.size() < 3) return false;
  float area = 0;
  for (size_t i = 0; i < outline.size(); ++i) {
    glm::vec2 a = outline[i], b = outline[(i + 1) % outline.size()], c = outline[(i + 2) % outline.size()];
    // The small tolerance lets straight runs and rounding errors pass. An outline that runs
    // clockwise fails here or at the area, which is negative then.
    if (cross(b - a, c - b) < -1e-5f) return false;
    area += cross(a, b);
  }
  return area > 1e-6f;
}

Mesh plateMesh(const Outline& outline, float depth, float bevel) {
  // With more than half the depth, the front and back curves would cross.
  bevel = std::min(bevel, depth * 0.5f);
  const int Steps = bevel > 0.1f ? 4 : 2;  // of a quarter of the round edge; its normals make it look finer
  const size_t count = outline.size();
  const auto normals = pointNormals(outline);
  Mesh mesh;
  mesh.slots.resize(1);
  auto& slot = mesh.slots[0];
  auto addRing = [&](float side, float angle) {
    size_t first = mesh.vertices.size();
    for (size_t i = 0; i < count; ++i) {
      // At angle 0 the ring is the outline itself, at a quarter turn it is inset by the whole
      // bevel and lies on the face. There its normals point straight along z, so edge and face
      // meet without a crease.
      glm::vec2 place = outline[i] - normals[i] * bevel * (1 - std::cos(angle));
      glm::vec2 outward = glm::normalize(normals[i]) * std::cos(angle);
      mesh.vertices.push_back({{place, side * (depth / 2 - bevel + bevel * std::sin(angle))},
                               glm::normalize(glm::vec3(outward, side * std::sin(angle))),
                               1});
    }
    return first;
  };
  // From the middle of the back over the edge to the middle of the front.
  std::vector<size_t> rings;
  for (int step = Steps; step >= 0; --step) rings.push_back(addRing(1, Turn / 4 * float(step) / Steps));
  for (int step = 0; step <= Steps; ++step) rings.push_back(addRing(-1, Turn / 4 * float(step) / Steps));
  // The rings are listed from front to back, so the later one goes first to make the triangles
  // face outwards.
  for (size_t i = 1; i < rings.size(); ++i) joinRings(slot, rings[i], rings[i - 1], count);
  for (float side : {1.0f, -1.0f}) {
    size_t ring = side > 0 ? rings.front() : rings.back();
    glm::vec2 middle(0);
    for (size_t i = 0; i < count; ++i) middle += glm::vec2(mesh.vertices[ring + i].position) / float(count);
    size_t centre = mesh.vertices.size();
    // The fan fills the face only if this middle sees every point of the ring, as it does in a
    // convex outline.
    mesh.vertices.push_back({{middle, side * depth / 2}, {0, 0, side}, 1});
    for (size_t i = 0; i < count; ++i) {
      size_t next = (i + 1) % count;
      side > 0 ? addTriangle(slot, centre, ring + i, ring + next) : addTriangle(slot, centre, ring + next, ring + i);
    }
  }
  mesh.measure();
  return mesh;
}

Mesh turnedMesh(const std::vector<glm::vec2>& profile, int segments) {
  Mesh mesh;
  mesh.slots.resize(1);
  for (size_t i = 0; i < profile.size(); ++i) {
    glm::vec2 before = profile[i] - profile[i ? i - 1 : i],
              after = profile[std::min(i + 1, profile.size() - 1)] - profile[i];
    // Right for a profile that runs from the top down: an edge (0, -1) gives (1, 0), away from the
    // axis. The first and last points lack one edge, which comes as zero and adds nothing.
    auto outwards = [](glm::vec2 edge) {
      return edge == glm::vec2(0) ? edge : glm::normalize(glm::vec2(-edge.y, edge.x));
    };
    glm::vec2 normal = outwards(before) + outwards(after);
    normal = normal == glm::vec2(0) ? glm::vec2(0, 1) : glm::normalize(normal);
    // On the axis the normal must be the same all around, or the tip would look creased. The limit
    // is the one that isPoint() uses.
    if (profile[i].x < 1e-5f) normal = {0, normal.y < 0 ? -1.0f : 1.0f};
    for (int segment = 0; segment < segments; ++segment) {
      float angle = Turn * float(segment) / float(segments);
      glm::vec2 around(std::cos(angle), std::sin(angle));
      mesh.vertices.push_back({{around.x * profile[i].x, profile[i].y, around.y * profile[i].x},
                               {around.x * normal.x, normal.y, around.y * normal.x},
                               1});
    }
    auto isPoint = [&](size_t row) { return profile[row].x < 1e-5f; };
    if (i) joinRings(mesh.slots[0], (i - 1) * segments, i * segments, segments, isPoint(i - 1), isPoint(i));
  }
  mesh.measure();
  return mesh;
}

Mesh ballMesh(glm::vec3 size, int segments) {
  std::vector<glm::vec2> profile;
  const int rows = segments / 2;
  for (int row = 0; row <= rows; ++row) {
    float angle = Turn / 2 * float(row) / float(rows);
    profile.push_back({std::sin(angle) * 0.5f, std::cos(angle) * 0.5f});
  }
  // Made round at size 1 and stretched afterwards, because a turned profile cannot differ between
  // x and z.
  Mesh unit = turnedMesh(profile, segments), mesh;
  mesh.append(unit, glm::scale(glm::mat4(1), size));
  return mesh;
}

namespace {

/// A profile's corner replaced by an arc, for turned bodies.
void addRoundCorner(std::vector<glm::vec2>& profile, glm::vec2 before, glm::vec2 corner, glm::vec2 after,
                    float radius) {
  constexpr int Steps = 4;
  glm::vec2 in = glm::normalize(before - corner) * radius, out = glm::normalize(after - corner) * radius;
  for (int step = 0; step <= Steps; ++step) {
    float t = float(step) / Steps, u = 1 - t;
    // A quadratic curve with the corner as its control point: it starts `radius` before the
    // corner, ends `radius` behind it and passes a quarter of (in + out) away from it.
    profile.push_back(corner + u * u * in + t * t * out);
  }
}

}  // namespace

Mesh drumMesh(float radius, float height, float bevel, int segments) {
  return coneMesh(radius, radius, height, bevel, segments);
}

Mesh coneMesh(float radius, float topRadius, float height, float bevel, int segments) {
  glm::vec2 top(topRadius, height / 2), bottom(radius, -height / 2);
  std::vector<glm::vec2> profile{{0, top.y}};
  // Less than half the height, so that the curves of both rims leave some wall between them:
  // height 1 and bevel 0.6 give 0.45. A top without radius stays a sharp tip.
  float most = std::min(bevel, height * 0.45f);
  if (topRadius > 1e-4f) addRoundCorner(profile, {0, top.y}, top, bottom, std::min(most, topRadius * 0.9f));
  addRoundCorner(profile, top, bottom, {0, bottom.y}, std::min(most, radius * 0.9f));
  profile.push_back({0, bottom.y});
  return turnedMesh(profile, segments);
}

Mesh boxMesh(glm::vec3 size, float bevel) {
  constexpr int Steps = 3;  // toys have dozens of them; the normals make them look round
  // The corner is rounder than the bevel, so the inset does not use it up: a bevel of 0.1 has
  // corners of 0.12, and 0.02 is left on the face.
  return plateMesh(boxOutline(size, bevel * 1.2f, Steps), size.z, bevel);
}

// `most` counts the points of the outline, and the result has two for each: 16 give 32. The bevel
// is not taken into account, so the corners stand out a little from a rounded edge.
std::vector<glm::vec3> plateCorners(const Outline& outline, float depth, size_t most) {
  Outline kept = outline;
  while (kept.size() > most) {  // drop whichever corner cuts away the least
    size_t least = 0;
    float smallest = 1e30f;
    for (size_t i = 0; i < kept.size(); ++i) {
      glm::vec2 a = kept[(i + kept.size() - 1) % kept.size()], b = kept[i], c = kept[(i + 1) % kept.size()];
      // Twice the area, which is enough for comparing. Points on a straight line have none and go
      // first; all are measured again after each removal, because the neighbours have changed.
      float area = std::abs(cross(b - a, c - a));
      if (area < smallest) smallest = area, least = i;
    }
    kept.erase(kept.begin() + std::ptrdiff_t(least));
  }
  std::vector<glm::vec3> corners;
  for (float side : {-0.5f, 0.5f}) {
    for (glm::vec2 point : kept) corners.push_back({point, side * depth});
  }
  return corners;
}
