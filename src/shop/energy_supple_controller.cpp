/*
 * Offers energy for coins, for an ad or through store packs. Both the coin and the ad path create
 * an OwedReward and pass it to collectEnergy, whose callback closes the page once the reward popup
 * is done. The label is refreshed by a one-second timer and by EnergyChanged, while purchase
 * events either close the page or take the bought pack away. Close runs the opener's callback, and
 * the logic scene pushed in Open is popped when the object is destroyed.
 */
#include "shop/energy_supple_controller.h"

#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "foundation/time_util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "shop/store_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/tips.h"

void EnergySuppleController::createAndPopup(std::function<void()> action) {
  UIManager::Instance()->OpenPopup<EnergySuppleController>(
      [&](EnergySuppleController& popup) { popup._callback = std::move(action); });
}

void EnergySuppleController::Open() {
  BasePopup::Open();
  int count = 0;
  TableManager::getGameConfig().getItemPrice(ItemType::Revive, ProfileManager::Instance().isPayer(), _costMoney, count);
  costMoneyLabel->setText(std::to_string(_costMoney));
  every(this, 1, [this] { refreshEnergy(); });
  refreshUI();
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::EnergyChanged, this, &EnergySuppleController::onEnergyChanged);
  events.AddListener(EventKeys::OnPurchaseSuccess, this, &EnergySuppleController::onPurchaseSuccess);
  events.AddListener(EventKeys::BattlePassBuyOver, this, &EnergySuppleController::onActivePassOver);
  // The coins stay hidden while the page is coming in; ShowOver brings them up.
  coinController->hide();
  // Each push needs its pop, which sits in destroyed so that the scene lasts through the closing
  // as well.
  StoreManager::Instance().pushLogicScene("energy");
}

void EnergySuppleController::refreshUI() {
  refreshEnergy();
  adEnergyLabel->setText(format("x{0}", _adRecoverCount));
  const TableGameConfig& config = TableManager::getGameConfig();
  packs->show(config.add_energy_pack, config.add_energy_pack_paid, "energy", *this);
}

void EnergySuppleController::ShowOver() {
  BasePopup::ShowOver();
  // If Close was called before the page had finished appearing, the coins it hid must not come
  // back.
  if (!isClosing()) coinController->show();
}

void EnergySuppleController::destroyed() { StoreManager::Instance().popLogicScene(); }

void EnergySuppleController::refreshEnergy() {
  ProfileManager& profile = ProfileManager::Instance();
  energyLabel->setText(std::to_string(profile.getEnergy()));
  // At full energy there is no next point to count down to, so the method ends before the time is
  // read.
  if (profile.getEnergy() >= profile.energyMax)
    return energyTimeLabel->setText(LocaleManager::L(EnumTextKey::energy_full));
  int64_t left = profile.getNextEnergyTime() - TimeUtil::getTimeStampSecond();
  if (left <= 0) return profile.recoverEnergy();  // the change that it tells refreshes this again
  energyTimeLabel->setText(TimeUtil::getLetterTime(left));
}

void EnergySuppleController::onEnergyChanged() {
  refreshEnergy();
  // Unlimited energy can also begin by another way than a purchase here, and the page then has
  // nothing left to offer.
  if (ProfileManager::Instance().isInUnlimitedEnergy()) Close();
}

void EnergySuppleController::collectEnergy(std::shared_ptr<OwedReward> owed, std::function<void()> callback) {
  CommonRewardController::createAndPopup(std::move(owed), std::move(callback), {.resetNextTime = false, .page = this});
}

void EnergySuppleController::onClickMoney() {
  ProfileManager& profile = ProfileManager::Instance();
  // The price buys whatever is missing up to the maximum: at 2 of 5 it gives 3, and the cost is
  // the same as for 1.
  int missing = profile.energyMax - profile.getEnergy();
  if (isClosing() || missing <= 0) return;
  // The balance is checked before the reward is created, so a player short of coins is shown the
  // other popup with nothing owed or spent.
  if (profile.getMoney() < _costMoney) return StoreManager::Instance().showLackCoinPop({});
  auto owed = std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Energy, missing}}, "money");
  profile.costMoney(_costMoney, "buy_energy", "");
  // The page may be gone by the time the reward popup calls back, so the reference is tested
  // first.
  collectEnergy(owed, [self = Ref(this)] {
    if (self) self->Close();
  });
}

void EnergySuppleController::onClickAD() {
  ProfileManager& profile = ProfileManager::Instance();
  // Energy may have refilled by itself while the page was open, so this is tested at the click.
  if (isClosing() || profile.getEnergy() >= profile.energyMax) return;
  AdManager& ads = AdManager::Instance();
  if (!ads.isRVReady(AdManager::RewardAdType::Energy))
    return TipsController::showBlackTips(EnumTextKey::ad_initializing, adBtn->position());
  // The amount is copied into the callback, which therefore can pay out without the page.
  ads.showRewardVideo(
      AdManager::RewardAdType::Energy,
      [self = Ref(this), count = _adRecoverCount](bool rewarded) {
        if (!rewarded) return;
        auto owed = std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Energy, count}}, "ad");
        // With no page left to show the reward on, it is given directly.
        if (!self || self->isClosing()) return owed->give();
        self->collectEnergy(owed, [self] {
          if (self) self->Close();
          AdManager::Instance().addEnergyAdCount();
        });
      },
      "");
}

/// Who has just bought free energy needs no other: the goods fly when this page is gone.
void EnergySuppleController::onPurchaseSuccess(const PurchaseEventParam& purchase) {
  const TableStoreItem* row = TableManager::getStoreItemById(purchase.productId);
  // One item of unlimited energy among the goods is enough to close. Other purchases, and products
  // without a row in the table, only lose their pack from the list.
  if (row && std::ranges::count(row->items, ItemType::UnlimitedEnergy, &Item::itemType)) return Close();
  packs->remove(productKeyOf(purchase.productId));
}

void EnergySuppleController::onActivePassOver(const CommonStringParam& place) {
  // The page closes wherever the pass was bought, but the pass reward is shown only if the
  // purchase was made from here.
  Close();
  if (place.param == "energy") showPassReward();
}

void EnergySuppleController::Close() {
  // Several events and callbacks can ask for closing, and whichever comes after the first changes
  // nothing.
  if (isClosing()) return;
  coinController->hide();
  // The member is emptied before the call, so a callback that leads back into Close does not run a
  // second time.
  if (auto callback = std::exchange(_callback, nullptr)) callback();
  BasePopup::Close();
}
