#include "home/components.h"

#include "foundation/add_components.h"
#include "home/home_tab_base.h"
#include "home/home_ui_controller.h"
#include "home/privacy_options_button.h"

void registerHomeComponents() {
  addComponents<HomeUIController, StageCell, AvatarNodeController, PrivacyOptionsButton>();
}
