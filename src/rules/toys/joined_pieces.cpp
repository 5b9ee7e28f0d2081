#include <algorithm>

#include "rules/toys/toy.h"

namespace {

/// Bodies that touch form one group; covers go with what they lie on.
struct Groups {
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
    if (area > largestArea) largestArea = area, groups.largest = groups.count;
    ++groups.count;
  }
  for (size_t i = 0; i < toy.size(); ++i) {
    if (toy.pieces[i].isCover) groups.ofPiece[i] = groups.ofPiece[size_t(toy.pieces[i].below.front())];
  }
  return groups;
}

/// The way that brings a group to the largest one.
struct Gap {
  int group = -1;
  glm::vec2 way{0};
  bool onlyInDepth = false;  ///< seen from the player they meet already
};

Gap nearestGap(const Toy& toy, const Groups& groups) {
  constexpr float Farthest = 0.7f, Inside = 0.08f;
  Gap gap;
  float nearest = Farthest;
  for (size_t i = 0; i < toy.size(); ++i) {
    const ToyPiece& loose = toy.pieces[i];
    if (loose.isCover || groups.ofPiece[i] == groups.largest) continue;
    for (size_t j = 0; j < toy.size(); ++j) {
      const ToyPiece& firm = toy.pieces[j];
      if (firm.isCover || groups.ofPiece[j] != groups.largest) continue;
      for (glm::vec2 from : loose.outline) {
        if (depthIn(firm.outline, from) > -0.02f) return {groups.ofPiece[i], glm::vec2(0), true};
        for (glm::vec2 to : firm.outline) {
          const float distance = glm::distance(from, to);
          if (distance >= nearest) continue;
          nearest = distance;
          gap = {groups.ofPiece[i], (to - from) * ((distance + Inside) / std::max(distance, 1e-4f))};
        }
      }
    }
  }
  return gap;
}

}  // namespace

/// What was drawn beside the toy moves up to it, with all that hangs on it.
void joinPieces(Toy& toy) {
  constexpr int MostMoves = 24;
  constexpr float Flatter = 0.6f;
  toy.measure();
  for (int moves = 0; moves < MostMoves; ++moves) {
    const Groups groups = groupsOf(toy);
    const Gap gap = groups.count > 1 ? nearestGap(toy, groups) : Gap();
    if (gap.group < 0) return;
    for (size_t i = 0; i < toy.size(); ++i) {
      if (groups.ofPiece[i] != gap.group) continue;
      if (gap.onlyInDepth) toy.pieces[i].height *= Flatter;
      toy.pieces[i].move(gap.way);
    }
    toy.measure();
  }
}
