#include "game/components.h"

#include "analytics/privacy_components.h"
#include "assets/locale_manager.h"
#include "engine/engine.h"
#include "foundation/curved_text.h"
#include "game/app_loader.h"
#include "ui/core/ui_manager.h"

void registerComponents() {
  registerEngine();
  registerFoundation();
  registerAssets();
  registerPrivacyComponents();
  registerRooms();
  componentClasses().add<AppLoader>("AppLoader");
}
