#pragma once

#include "engine/object/object.h"

/// What lies in the dark below a cover only decorates, and rests: endless clips, tweens and sparks wait there until it
/// is light again, so that nothing is painted anew that nobody looks at. All else goes on. The highest cover decides:
/// what is drawn before it is kept as a picture, too, and painted anew only where it has changed.
void restBelow(Object& cover);
void wakeBelow(const Object& cover);

/// The last in the tree, which is the order of drawing; none where nothing rests. One may be left out.
const Object* highestCover(const Object* leftOut = nullptr);
/// Whether anything lies below a cover.
bool isAnyResting();
/// Whether it comes before one of the covers.
bool isResting(const Object& object, const Object* leftOut = nullptr);
