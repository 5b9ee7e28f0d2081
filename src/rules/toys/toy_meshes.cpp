/*
 * Builds the mesh of a piece about the piece's origin. What is turned gets a lathed mesh; all else
 * gets a skin on either side, made of rings that run from the edge to the middle and follow
 * Toy::surface. Marks are then added as further skins just above it, in the slots from 1 on.
 * sunkenBy reads such a finished mesh, to find how far a screw must come out to stand on what is
 * drawn and not on the exact surface.
 */
#include "rules/toys/toy_meshes.h"

#include <algorithm>
#include <array>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

#define GLM_ENABLE_EXPERIMENTAL
#include <glm/gtx/intersect.hpp>

#include "rules/screw_shape.h"
#include "rules/toys/flat_measures.h"
#include "rules/toys/screw_seats.h"

namespace {

/// With as few points as nobody can tell from all of them: a toy turns, and is drawn anew in each frame.
Outline asSeen(const Outline& outline) {
  constexpr float Unseen = 0.005f;
  Outline kept{outline.front()};
  for (size_t i = 1, last = 0; i < outline.size(); ++i) {
    // Tries to go straight from the last kept point to the one after i. All points that this would
    // skip are looked at, not just i, else many small bends could add up to a visible one.
    const glm::vec2 from = outline[last], way = outline[(i + 1) % outline.size()] - from;
    const bool isNeeded =
        std::ranges::any_of(outline.begin() + long(last) + 1, outline.begin() + long(i) + 1, [&](glm::vec2 point) {
          const glm::vec2 aside = point - from;
          // The cross product is the distance from the line times the length of `way`. Comparing
          // it like this needs no division, which would fail where `way` is zero.
          return std::abs(way.x * aside.y - way.y * aside.x) > Unseen * glm::length(way);
        });
    if (isNeeded) kept.push_back(outline[last = i]);
  }
  // Fewer than three points enclose nothing, so a tiny outline stays whole.
  return kept.size() < 3 ? outline : kept;
}

/// How far outwards the rings of a shell lie, from its edge inwards: close together where it curves most.
std::vector<float> ringsOf(float squareness, int count) {
  std::vector<float> rings;
  for (int i = 0; i < count; ++i)
    rings.push_back(std::pow(std::cos(glm::half_pi<float>() * float(i) / float(count)), 2 / squareness));
  return rings;
}

/// A skin over an outline, towards one side. Answers its first vertex: those of its edge come first.
template <class Surface>
size_t addShell(Mesh& mesh, size_t slot, const Outline& outline, const std::vector<float>& rings, float side,
                const Surface& surface) {
  const glm::vec2 middle = middleOf(outline);
  const size_t count = outline.size(), first = mesh.vertices.size();
  for (float ring : rings) {
    for (glm::vec2 point : outline) mesh.vertices.push_back({surface(glm::mix(middle, point, ring), ring), {}, 1});
  }
  mesh.vertices.push_back({surface(middle, 0), {}, 1});
  mesh.slots.resize(std::max(mesh.slots.size(), slot + 1));
  auto add = [&](size_t a, size_t b, size_t c) {
    // Both sides go round the outline in the same direction, so one of them has to be turned over
    // for its triangles to face outwards.
    if (side > 0) std::swap(b, c);
    // Indices have 16 bits, so a mesh must stay within 65536 vertices.
    for (size_t corner : {a, b, c}) mesh.slots[slot].push_back(uint16_t(corner));
  };
  // With 20 points and 4 rings, the innermost ring starts at first + 60 and the centre is first +
  // 80. With a single ring the loop between rings does nothing, and only the fan around the centre
  // is left.
  const size_t innermost = first + (rings.size() - 1) * count, centre = innermost + count;
  for (size_t i = 0; i < count; ++i) {
    const size_t next = (i + 1) % count;
    for (size_t ring = first; ring < innermost; ring += count) {
      add(ring + i, ring + next, ring + count + next);
      add(ring + i, ring + count + next, ring + count + i);
    }
    add(innermost + i, innermost + next, centre);
  }
  return first;
}

/// Each vertex from `first` on looks where its triangles do on average.
void smooth(Mesh& mesh, size_t slot, size_t first) {
  const auto& corners = mesh.slots[slot];
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    // Shells share no vertices, so one corner tells for the whole triangle. A mark's slot can hold
    // the shells of both sides, and the earlier one already has its finished normals.
    if (corners[i] < first) continue;
    auto at = [&](size_t corner) { return mesh.vertices[corners[i + corner]].position; };
    // Left at its full length, which is twice the triangle's area, so large triangles count for
    // more in the average.
    const glm::vec3 normal = glm::cross(at(1) - at(0), at(2) - at(0));
    for (size_t corner = 0; corner < 3; ++corner) mesh.vertices[corners[i + corner]].normal += normal;
  }
}

void normalise(Mesh& mesh, size_t first) {
  for (size_t i = first; i < mesh.vertices.size(); ++i) {
    glm::vec3& normal = mesh.vertices[i].normal;
    // Where triangles cancel out or have no area there is no direction to keep, and normalising
    // would divide by zero.
    normal = glm::length(normal) > 1e-9f ? glm::normalize(normal) : glm::vec3(0, 0, -1);
  }
}

/// A body's two halves meet without a seam; a cover's edge is sharp below.
Mesh shellMesh(const Toy& toy, int index, glm::vec3 origin) {
  constexpr float Large = 1.2f, Small = 0.35f;
  const ToyPiece& piece = toy[index];
  const Outline outline = asSeen(piece.outline);
  // Larger pieces get more rings. The far side of a cover makes do with its edge and its middle.
  const auto rings = ringsOf(piece.squareness, piece.area > Large   ? 5
                                               : piece.area > Small ? 4
                                                                    : 3),
             unseen = ringsOf(piece.squareness, 1);
  Mesh mesh;
  auto shell = [&](float side) {
    return addShell(mesh, 0, outline, piece.isCover && side != piece.side ? unseen : rings, side,
                    [&](glm::vec2 point, float) { return toy.surface(index, point, side) - origin; });
  };
  const size_t front = shell(Front), back = shell(Back);
  smooth(mesh, 0, 0);
  for (size_t i = 0; !piece.isCover && i < outline.size(); ++i) {
    glm::vec3 &one = mesh.vertices[front + i].normal, &other = mesh.vertices[back + i].normal;
    // The first ring of both shells is the same outline, so equal offsets are the same point of
    // the edge. The sums are joined before normalise, so that both halves still count by area.
    one = other = one + other;
  }
  normalise(mesh, 0);
  return mesh;
}

Mesh lathedMesh(const ToyPiece& piece, glm::vec3 origin) {
  constexpr float Least = 0.03f, Inside = 0.001f;
  constexpr int Segments = 24;
  std::vector<float> heights;
  for (glm::vec2 point : asSeen(piece.outline)) heights.push_back(point.y);
  std::ranges::sort(heights, std::greater());
  const float top = heights.front(), bottom = heights.back();
  std::vector<glm::vec2> profile{{0, top}};
  for (float y : heights) {
    // Rows less than 0.03 below the last one are dropped. The first row is always kept: it is as
    // high as the point on the axis, and the two make the flat top.
    if (profile.size() > 1 && profile.back().y - y < Least) continue;
    // The width is measured slightly inside, as a line at the very top or bottom only grazes the
    // outline; the row itself keeps its height.
    profile.push_back({spanAcross(piece.outline, std::clamp(y, bottom + Inside, top - Inside)).half(), y});
  }
  profile.push_back({0, bottom});
  const glm::vec3 axis(spanAcross(piece.outline, piece.middle.y).middle(), 0, -piece.height);
  const glm::mat4 place = glm::translate(glm::mat4(1), axis - origin);
  Mesh mesh;
  // Squeezed in depth by the same share that Toy::reach uses for turned pieces, so that marks and
  // screws meet this surface.
  mesh.append(turnedMesh(profile, Segments), glm::scale(place, glm::vec3(1, 1, piece.half)));
  return mesh;
}

/// Marks follow the surface that they are painted on; later ones lie over earlier ones.
void paint(Mesh& mesh, const Toy& toy, int index, glm::vec3 origin) {
  constexpr float Height = 0.022f, Each = 0.007f, Sunk = -0.01f, Small = 0.2f;
  const std::vector<float> few{1, 0.9f}, more{1, 0.93f, 0.6f, 0.3f};
  const ToyPiece& piece = toy[index];
  for (size_t i = 0; i < piece.plan.marks.size(); ++i) {
    const size_t slot = i + 1;
    Outline outline = asSeen(piece.plan.marks[i].outline());
    const auto& rings = areaOf(outline) < Small ? few : more;
    for (glm::vec2& point : outline) point += piece.plan.pos;
    for (float side : {Front, Back}) {
      const bool isOnlyBefore = piece.plan.face || piece.isCover;
      // A cover shows only the side it was painted on, and a face looks only to the front; other
      // bodies get their marks on both sides.
      if (isOnlyBefore && side != (piece.isCover ? piece.side : Front)) continue;
      const size_t first = addShell(mesh, slot, outline, rings, side, [&](glm::vec2 point, float ring) {
        // The outermost ring dips below the surface, so that no gap shows under the mark's edge.
        // The rest stands 0.029 high for the first mark and 0.036 for the second, which keeps
        // overlapping marks apart.
        const float height = ring < 1 ? Height + Each * float(slot) : Sunk;
        return toy.surface(index, point, side) + toy.normal(index, point, side) * height - origin;
      });
      smooth(mesh, slot, first);
      normalise(mesh, first);
    }
  }
}

}  // namespace

Mesh pieceMesh(const Toy& toy, int index) {
  const ToyPiece& piece = toy[index];
  const glm::vec3 origin = piece.origin();
  Mesh mesh = piece.isTurned ? lathedMesh(piece, origin) : shellMesh(toy, index, origin);
  paint(mesh, toy, index, origin);
  mesh.measure();
  return mesh;
}

// Sends 16 rays down onto the piece from a ring a little wider than the screw's head, and answers
// how far the surface rises above `place`. Both must be relative to the same origin.
float sunkenBy(const Mesh& piece, glm::vec3 place, const ToyScrew& screw) {
  constexpr float Farthest = 0.05f;  // else it would stand on air where the piece falls away
  constexpr float Ring = ScrewShape::HeadRadius * 1.1f;
  const glm::quat rotation = placeOf(screw).rotation;
  std::array<float, 16> heights{};
  for (size_t i = 0; i < heights.size(); ++i) {
    const float angle = glm::two_pi<float>() * float(i) / float(heights.size());
    // The rays start 0.1 above the seat, so a hit after 0.07 means a height of 0.03. The rotation
    // has to take y to the screw's `up`, since the ring is laid out in x and z.
    const glm::vec3 above = place + rotation * glm::vec3(std::cos(angle) * Ring, Farthest * 2, std::sin(angle) * Ring);
    for (const auto& corners : piece.slots) {
      for (size_t corner = 0; corner + 2 < corners.size(); corner += 3) {
        auto at = [&](size_t next) { return piece.vertices[corners[corner + next]].position; };
        glm::vec2 inside;
        float distance = 0;
        if (glm::intersectRayTriangle(above, -screw.up, at(0), at(1), at(2), inside, distance) && distance > 0)
          heights[i] = std::max(heights[i], Farthest * 2 - distance);
      }
    }
  }
  constexpr size_t Most = 12;  // an edge may cut off a corner of the ring
  // Puts the thirteenth lowest of the 16 heights in its place, so the three highest are ignored:
  // three rays at 0.04 among others at 0.01 give 0.01, but four give 0.04.
  std::ranges::nth_element(heights, heights.begin() + Most);
  return std::min(heights[Most], Farthest);
}
