/*
 * Registers the tools' components so that templates can name them; the sample from a nested
 * namespace gets its short name explicitly.
 */
#include "tools/components.h"

#include "foundation/add_components.h"
#include "tools/debug_overlays.h"
#include "tools/gm_panel.h"
#include "tools/samples.h"

void registerToolComponents() {
  addComponents<GMPanel, DebugButton, BoxAnalysisScript, BezierCurvePanel, RaySensor, TestScript>();
  addComponents<ImmersiveAdTestButtonExampleFeature, ImmersiveAdTestPanelExample>();
  componentClasses().add<Zorbel::Api::Demo::SampleZorbelApi>("SampleZorbelApi");
}
