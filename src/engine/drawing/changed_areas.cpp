/*
 * Finds which parts of the picture must be drawn again by comparing the elements painted last time
 * with those painted now. changedAreas() walks both lists side by side and hands the area of each
 * element without a counterpart to addArea(), which keeps the collection short by joining
 * neighbours. paintedIn() then measures how much drawing the areas would cost.
 */
#include "engine/drawing/changed_areas.h"

#include <algorithm>

PictureArea PictureArea::of(const glm::vec3& low, const glm::vec3& high, const glm::mat4& camera) {
  PictureArea area;
  const int depths = low.z == high.z ? 1 : 2;
  for (int corner = 0; corner < 4 * depths; ++corner) {
    // The bits of the number choose the corner: 5 is high x, low y, high z. A flat box needs only
    // the first four.
    const glm::vec4 place(corner & 1 ? high.x : low.x, corner & 2 ? high.y : low.y, corner & 4 ? high.z : low.z, 1);
    const glm::vec4 shown = camera * place;
    // A corner at or behind the eye has no usable place after the division, so the whole picture
    // is taken instead.
    if (shown.w <= 0) return everything();
    area.add(glm::vec2(shown) / shown.w);
  }
  return area;
}

void addArea(std::vector<PictureArea>& areas, PictureArea added) {
  constexpr size_t Most = 4;      // each costs a walk through all that lies in it
  constexpr float Waste = 0.02f;  // of the picture's 4: so much may be drawn without need to save one
  if (added.isEmpty()) return;
  auto waste = [&](const PictureArea& other) {
    PictureArea both = other;
    both.add(added);
    return both.size() - other.size() - added.size();
  };
  // Joining makes the area larger, so it may now lie close to another one and is compared again.
  // Two squares of 0.2 with a gap of 0.05 waste 0.01 and are joined; overlapping ones can waste
  // less than nothing. At four areas the closest is joined whatever it wastes.
  for (;;) {
    auto closest = std::ranges::min_element(areas, {}, waste);
    if (closest == areas.end() || (waste(*closest) > Waste && areas.size() < Most)) break;
    added.add(*closest);
    areas.erase(closest);
  }
  areas.push_back(added);
}

std::vector<PictureArea> changedAreas(std::span<const PaintedElement> before, std::span<const PaintedElement> now) {
  constexpr size_t Sight = 64;  // how far ahead it looks for the place where both go on alike
  std::vector<PictureArea> areas;
  size_t old = 0, next = 0;
  auto skip = [&](size_t olds, size_t nexts) {
    while (olds-- > 0) addArea(areas, before[old++].area);
    while (nexts-- > 0) addArea(areas, now[next++].area);
  };
  auto distanceTo = [&](uint64_t print, std::span<const PaintedElement> list, size_t from) {
    const size_t end = std::min(list.size(), from + Sight);
    for (size_t i = from; i < end; ++i) {
      if (list[i].print == print) return i - from;
    }
    return Sight;
  };
  while (old < before.size() && next < now.size()) {
    if (before[old].print == now[next].print) {
      ++old, ++next;
      continue;
    }
    // From A, B, C to A, C, the lists part at B and C: C is one step ahead in the old list, while
    // B is not found in the new one. So only B is skipped, and its area is drawn anew.
    const size_t gone = distanceTo(now[next].print, before, old), added = distanceTo(before[old].print, now, next);
    if (gone == Sight && added == Sight) {
      // Neither is found within sight, so one element is taken to have replaced the other, and
      // both areas count.
      skip(1, 1);
    } else if (gone <= added) {
      skip(gone, 0);
    } else {
      skip(0, added);
    }
  }
  // Whatever is left in either list has no counterpart: old elements have gone, new ones have
  // come.
  skip(before.size() - old, now.size() - next);
  return areas;
}

float paintedIn(const std::vector<PictureArea>& areas, std::span<const PaintedElement> elements) {
  float sum = 0;
  for (const PictureArea& area : areas) {
    for (const PaintedElement& element : elements) sum += element.area.within(area).size();
  }
  // The unit is one whole picture. Elements that lie over one another each count, so the result
  // can exceed 1.
  return sum / PictureArea::everything().size();
}
