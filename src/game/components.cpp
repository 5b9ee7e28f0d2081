/*
 * Calls the registration of each module in turn, the engine first, and then adds the loader and
 * the ad classes to the same table, which has to be filled before templates are read.
 */
#include "game/components.h"

#include "activities/components.h"
#include "analytics/privacy_components.h"
#include "assets/components.h"
#include "assets/locale_manager.h"
#include "engine/frame/register_engine.h"
#include "engine/object/component_class.h"
#include "foundation/add_components.h"
#include "foundation/curved_text.h"
#include "game/app_loader.h"
#include "home/components.h"
#include "puzzle/components.h"
#include "shop/components.h"
#include "tools/components.h"
#include "ui/components.h"
#include "zorbel/ads/immersive_ads.h"

void registerComponents() {
  registerEngine();
  registerFoundation();
  registerAssets();
  registerPrivacyComponents();
  registerUiComponents();
  registerShopComponents();
  registerActivityComponents();
  registerPuzzleComponents();
  registerHomeComponents();
  registerToolComponents();
  // Templates find a class by this text and not by its C++ name. If the class is renamed, the text
  // has to stay, or the templates that use it must change too.
  componentClasses().add<AppLoader>("AppLoader");
  using namespace ZorbelStudio::ImmersiveAds;  // for scenes that hold ads
  componentClasses().add<ImmersiveAdController>("ImmersiveAdController");
  componentClasses().add<ImmersiveAdBuilder>("ImmersiveAdBuilder");
  componentClasses().add<ImmersiveAdPlace3D>("ImmersiveAdPlace3D");
  componentClasses().add<ImmersiveAdPlaceOnCanvas>("ImmersiveAdPlaceOnCanvas");
  componentClasses().add<StaticCrossPromo>("StaticCrossPromo");
}
