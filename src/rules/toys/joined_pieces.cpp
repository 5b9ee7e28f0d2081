/*
 * Draws the separate bodies of a toy together. Each round sorts the pieces into groups of touching
 * bodies, finds the loose group nearest to the largest one and moves it there whole; then the toy
 * is measured and grouped anew, since a move changes what touches what. It ends when one group is
 * left, when no gap is short enough, or when the rounds run out.
 */
#include <algorithm>
#include <cfloat>

#include "rules/toys/toy.h"

namespace {

/// Bodies that touch form one group; covers go with what they lie on.
struct Groups {
  // Holds -1 for a piece that has no group yet.
  std::vector<int> ofPiece;
  int count = 0, largest = 0;
};

Groups groupsOf(const Toy& toy) {
  Groups groups{std::vector<int>(toy.size(), -1)};
  float largestArea = 0;
  for (size_t first = 0; first < toy.size(); ++first) {
    if (groups.ofPiece[first] >= 0 || toy.pieces[first].isCover) continue;
    float area = 0;
    std::vector<int> open{int(first)};
    // A piece gets its number as it goes onto the stack, so none is visited or has its area added
    // twice. If 0 touches 1 and 1 touches 2, all three share a group though 0 and 2 are apart.
    groups.ofPiece[first] = groups.count;
    while (!open.empty()) {
      const int at = open.back();
      open.pop_back();
      area += toy[at].area;
      for (size_t i = 0; i < toy.size(); ++i) {
        if (groups.ofPiece[i] >= 0 || toy.pieces[i].isCover || !toy.touch(at, int(i))) continue;
        groups.ofPiece[i] = groups.count;
        open.push_back(int(i));
      }
    }
    // Size is the summed area of the bodies, without covers; of equal groups the first stays the
    // largest.
    if (area > largestArea) largestArea = area, groups.largest = groups.count;
    ++groups.count;
  }
  for (size_t i = 0; i < toy.size(); ++i) {
    // Covers come after all bodies, whose numbers they copy. Each needs something below it, and
    // where that is a cover too, it must stand earlier in the list.
    if (toy.pieces[i].isCover) groups.ofPiece[i] = groups.ofPiece[size_t(toy.pieces[i].below.front())];
  }
  return groups;
}

/// The way that brings a group to the largest one.
struct Gap {
  // Below 0 there is nothing to move, and joinPieces stops.
  int group = -1;
  glm::vec2 way{0};
  float towardsPlayer = 0;
};

glm::vec2 nearestOn(const Outline& outline, glm::vec2 point) {
  glm::vec2 nearest = outline.front();
  for (size_t i = 0; i < outline.size(); ++i) {
    const glm::vec2 a = outline[i], edge = outline[(i + 1) % outline.size()] - a;
    const float along = glm::dot(point - a, edge) / std::max(glm::dot(edge, edge), 1e-9f);
    // Clamping keeps the point on the edge: from (0, 0) to (2, 0), the point (3, 1) lies at 1.5
    // along and so gets the end (2, 0). The tiny least divisor above serves edges without length.
    const glm::vec2 there = a + edge * std::clamp(along, 0.0f, 1.0f);
    if (glm::distance(there, point) < glm::distance(nearest, point)) nearest = there;
  }
  return nearest;
}

/// The shortest way from one outline to another; none where they meet.
glm::vec2 wayBetween(const Outline& one, const Outline& other) {
  glm::vec2 shortest(FLT_MAX / 4);
  auto add = [&](glm::vec2 way) {
    if (glm::length(way) < glm::length(shortest)) shortest = way;
  };
  for (glm::vec2 point : one) {
    if (depthIn(other, point) > 0) return glm::vec2(0);
    add(nearestOn(other, point) - point);
  }
  for (glm::vec2 point : other) {
    if (depthIn(one, point) > 0) return glm::vec2(0);
    // Between polygons that are apart, a shortest way starts or ends at a corner, so the corners
    // of both suffice. The difference is reversed here so that each way still leads from `one` to
    // `other`.
    add(point - nearestOn(one, point));
  }
  return shortest;
}

Gap nearestGap(const Toy& toy, const Groups& groups) {
  constexpr float Farthest = 0.7f, Inside = 0.08f, Touching = 0.02f, MostOfIt = 0.7f;
  Gap gap;
  float nearest = Farthest;
  for (size_t i = 0; i < toy.size(); ++i) {
    const ToyPiece& loose = toy.pieces[i];
    if (loose.isCover || groups.ofPiece[i] == groups.largest) continue;
    for (size_t j = 0; j < toy.size(); ++j) {
      const ToyPiece& firm = toy.pieces[j];
      if (firm.isCover || groups.ofPiece[j] != groups.largest) continue;
      const glm::vec2 way = wayBetween(loose.outline, firm.outline);
      const float distance = glm::length(way);
      // Such a pair is apart in height alone, and it is settled at once, before any gap beside the
      // toy. The group goes 0.7 of the difference: from 1 to 0 it moves by -0.7, and a later round
      // can take more of the rest.
      if (distance < Touching)  // seen from the player they meet already
        return {groups.ofPiece[i], glm::vec2(0), (firm.height - loose.height) * MostOfIt};
      if (distance >= nearest) continue;
      nearest = distance;
      // The way is drawn out so that the outlines overlap by 0.08: a gap of 0.4 becomes a move of
      // 0.48. The distance can't be 0 here, as short ones returned above.
      gap = {groups.ofPiece[i], way * ((distance + Inside) / distance)};
    }
  }
  return gap;
}

}  // namespace

/// What was drawn beside the toy moves up to it, with all that hangs on it.
void joinPieces(Toy& toy) {
  constexpr int MostMoves = 24;
  toy.measure();
  for (int moves = 0; moves < MostMoves; ++moves) {
    const Groups groups = groupsOf(toy);
    const Gap gap = groups.count > 1 ? nearestGap(toy, groups) : Gap();
    if (gap.group < 0) return;
    for (size_t i = 0; i < toy.size(); ++i) {
      // Covers have the number of what they lie on, so they move along with it.
      if (groups.ofPiece[i] != gap.group) continue;
      toy.pieces[i].height += gap.towardsPlayer;
      toy.pieces[i].move(gap.way);
    }
    toy.measure();
  }
}
