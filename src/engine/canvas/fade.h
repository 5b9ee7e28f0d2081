#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/time/tween.h"

/// Tweens of what canvases show.
Tween fade(const Ref<Graphic>& graphic, float alpha, double seconds);
Tween fadeGroup(const Ref<CanvasGroup>& group, float alpha, double seconds);
Tween fill(const Ref<Image>& image, float share, double seconds);

/// Lets clips move "alpha", "colour", "fill" and "sprite".
void registerCanvasProperties();
