#pragma once

#include <vector>

#include "rules/screw_color.h"

/// What the rules need to know of a slot in the row of boxes.
struct BoxSlot {
  ScrewColor color = ScrewColor::None;
  bool takesScrews = false;  ///< open, at rest and with a free hole
  int landed = 0;            ///< screws that have arrived in its box
};

/// The slot for a screw that waits in a hole, or whose piece has broken: the first that fits. -1 when none does.
int slotForWaiting(const std::vector<BoxSlot>& row, ScrewColor color);
/// The slot for a screw that is tapped: the first that fits, unless a later one has already begun to fill.
int slotForTap(const std::vector<BoxSlot>& row, ScrewColor color);
