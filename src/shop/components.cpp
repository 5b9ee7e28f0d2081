#include "shop/components.h"

#include "foundation/add_components.h"
#include "shop/energy_supple_controller.h"
#include "shop/pack_pages.h"
#include "shop/store_reward_controller.h"

void registerShopComponents() { addComponents<PackPages, EnergySuppleController, StoreRewardController>(); }
