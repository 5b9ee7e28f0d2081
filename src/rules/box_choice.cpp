/*
 * Looks for a box slot by scanning the row from the left, and gives back its index or -1.
 */
#include "rules/box_choice.h"

namespace {

int firstFrom(const std::vector<BoxSlot>& row, size_t from, ScrewColor color, int leastLanded) {
  if (color == ScrewColor::None) return -1;
  for (size_t i = from; i < row.size(); ++i) {
    if (row[i].takesScrews && row[i].color == color && row[i].landed >= leastLanded) return int(i);
  }
  return -1;
}

}  // namespace

int slotForWaiting(const std::vector<BoxSlot>& row, ScrewColor color) { return firstFrom(row, 0, color, 0); }

int slotForTap(const std::vector<BoxSlot>& row, ScrewColor color) {
  int first = slotForWaiting(row, color);
  if (first < 0) return first;
  // The search goes on behind the first fit: landed counts 0 and 1 give the second slot.
  int begun = firstFrom(row, size_t(first) + 1, color, 1);
  return begun < 0 ? first : begun;
}
