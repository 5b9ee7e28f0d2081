#pragma once

#include "engine/object/object.h"

/// What lies in the dark below a cover only decorates, and rests: endless clips, tweens and sparks wait there until it
/// is light again, so that nothing is painted anew that nobody looks at. All else goes on.
void restBelow(Object& cover);
void wakeBelow(const Object& cover);

/// Whether anything lies below a cover.
bool isAnyResting();
/// Whether it comes before one of the covers in the tree, which is the order of drawing; one may be left out.
bool isResting(const Object& object, const Object* leftOut = nullptr);
