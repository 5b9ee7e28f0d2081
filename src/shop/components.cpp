/*
 * Hands the component classes of the shop, its offers, the daily pages and the entrances to
 * addComponents.
 */
#include "shop/components.h"

#include "foundation/add_components.h"
#include "shop/bottom_packs.h"
#include "shop/daily/daily_bonus_controller.h"
#include "shop/daily/daily_bonus_reward_controller.h"
#include "shop/daily/daily_reward_controller.h"
#include "shop/daily/daily_wheel_controller.h"
#include "shop/energy_supple_controller.h"
#include "shop/entrances.h"
#include "shop/offers.h"
#include "shop/pack_pages.h"
#include "shop/store_popup_controller.h"
#include "shop/store_reward_controller.h"

void registerShopComponents() {
  // BottomPack itself is not listed, only its three subclasses; createBottomView reaches them
  // through the base type with get<BottomPack>().
  addComponents<PackItem, ProductView, PackPages, BottomPackFirst, BottomPackCombo, BottomPackSpecial>();
  addComponents<ShopCellPackController, ShopCellItemController, ShopCellMoreController, ShopScrollView, StoreController,
                StorePopupController>();
  addComponents<EnergySuppleController, StoreRewardController>();
  addComponents<FirstPurchaseController, OfferComboController, WorldCupOfferController, PiggyBankController,
                RemoveAdsController, OfferAddSlotController, OfferSpecialController, AdFreeCoinController>();
  // A page and its cells are components of their own, so both are listed: DailyBonusController,
  // for one, fills a row of DailyBonusItemController.
  addComponents<DailyBonusItemController, DailyBonusController, DailyBonusRewardController, DailyRewardCell,
                DailyRewardController, DailyWheelController>();
  addComponents<FirstPurchaseEntrance, ComboOfferEntrance, WorldCupOfferEntrance, RemoveAdsEntrance, VipEntrance,
                PiggyBankEntrance, DailyRewardEntrance, DailyWheelEntrance>();
}
