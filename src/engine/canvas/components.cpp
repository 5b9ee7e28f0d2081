/*
 * Adds the canvas component classes to the registry, each under the name given beside it, then
 * registers the properties that clips can animate and installs the layout callbacks. The callbacks
 * are assigned on the world, so world() has to be usable when this runs.
 */
#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fade.h"
#include "engine/canvas/image.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/shine.h"
#include "engine/canvas/text_field.h"
#include "engine/object/component_class.h"

void registerCanvasComponents() {
  componentClasses().add<Canvas>("Canvas");
  componentClasses().add<CanvasGroup>("CanvasGroup");
  componentClasses().add<RectangleMask>("RectangleMask");
  componentClasses().add<Image>("Image");
  componentClasses().add<Shine>("Shine");
  componentClasses().add<Button>("Button");
  componentClasses().add<Toggle>("Toggle");
  componentClasses().add<ScrollView>("ScrollView");
  componentClasses().add<TextField>("TextField");
  componentClasses().add<Layout>("Layout");
  componentClasses().add<FitContent>("FitContent");
  registerCanvasProperties();
  hookLayout();
}
