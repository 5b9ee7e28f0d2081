#pragma once

#include "engine/object/object.h"
#include "engine/time/routine.h"

/// One thing that a lesson about the pass points at.
struct PassLesson {
  const char* textKey = "";       ///< empty: the arrow alone says it
  float arrowAngle = 0;           ///< degrees
  glm::vec2 bubble{0}, arrow{0};  ///< from the target's middle, in world units
  glm::vec2 sway{0};              ///< how the arrow moves, in canvas units
};
/// Darkens all but the target, explains it, and goes on when the player has understood.
Routine teachPass(Ref<Object> target, PassLesson lesson);
