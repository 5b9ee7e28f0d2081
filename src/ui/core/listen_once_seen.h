#pragma once

#include "engine/canvas/canvas.h"
#include "engine/time/timers.h"

/// Deaf until it has been seen, and the finger that is on its way to something else called back: a tap that was meant
/// for what was there before must not use or buy anything here. `covered`: seconds for which something still hides it.
inline Timer listenOnceSeen(const Ref<CanvasGroup>& group, double covered = 0) {
  constexpr double Seconds = 0.45;  // a hurried beat, and as long as a tap stays on the glass
  group->takesInput = false;
  return after(group, covered + Seconds, [group] { group->takesInput = true; }).unscaled();
}
