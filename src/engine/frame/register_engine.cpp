/*
 * Calls the registration functions of the engine's parts one after another, from bundle assets and
 * drawing to flat physics, so that one call covers them.
 */
#include "engine/frame/register_engine.h"

#include "engine/animation/animator.h"
#include "engine/bundles/bundle.h"
#include "engine/canvas/canvas.h"
#include "engine/drawing/assets.h"
#include "engine/flat_physics/flat_world.h"
#include "engine/physics/body.h"
#include "engine/sound/sound.h"
#include "engine/text/label.h"

void registerEngine() {
  registerBundleAssets();
  registerDrawing();
  registerCanvasComponents();
  registerText();
  registerAnimation();
  registerSound();
  registerPhysics();
  registerFlatPhysics();
}
