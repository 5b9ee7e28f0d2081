/*
 * Sells a booster or a box slot in a popup, for coins or for an ad. Open fills in texts, packs and
 * buttons; refreshUI stores the price and count that the later clicks use, and adsLeft decides
 * which buttons appear. A box is unlocked in the running game at once, while a bought booster goes
 * through a reward popup. The ways of paying end in Close, which tells the caller what an ad has
 * paid for; only the ad for coins leaves the popup open.
 */
#include "puzzle/screens/booster_supple_controller.h"

#include "ads/ad_manager.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/store/store.h"
#include "foundation/event_params.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_game.h"
#include "shop/store_manager.h"
#include "shop/store_popup_controller.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/tips.h"

using AdType = AdManager::RewardAdType;

void BoosterSuppleController::createAndPopup(ItemType itemType, std::function<void(ItemType)> callback) {
  // The lambda refers to the parameters of this call, so OpenPopup has to run it before returning.
  // The type must be set before Open, which picks texts and price by it.
  UIManager::Instance()->OpenPopup<BoosterSuppleController>([&](BoosterSuppleController& popup) {
    popup._boosterType = itemType;
    popup._callback = std::move(callback);
  });
}

void BoosterSuppleController::Open() {
  BasePopup::Open();
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::OnPurchaseFinish, this, &BoosterSuppleController::onPurchaseSuccess);
  events.AddListener(EventKeys::BattlePassBuyOver, this, &BoosterSuppleController::onActivePassOver);
  events.AddListener(EventKeys::AutoAddBoxOrRevive, this, &BoosterSuppleController::onAutoAddBox);
  refreshUI();
  const TableGameConfig& config = TableManager::getGameConfig();
  packs->show(config.buy_booster_pack, config.buy_booster_pack_paid, "booster", *this);
  refreshButton();
  // Close pops this scene again, so the two calls must stay paired.
  StoreManager::Instance().pushLogicScene("booster");
  coinController->hide();
}

void BoosterSuppleController::ShowOver() {
  BasePopup::ShowOver();
  // If the popup is closed while it is still appearing, Close has hidden the coins already and
  // they must not come back.
  if (!isClosing()) coinController->show();
}

void BoosterSuppleController::refreshUI() {
  struct Booster {
    ItemType itemType;
    Ref<Object> art;
    const char *title, *description, *count;
  };
  const Booster boosters[] = {
      {ItemType::AddHole, freezeNode, "item_drill", "drill_desc", "x{0}"},
      {ItemType::Cleaner, cleanerNode, "item_broom", "broom_desc", "x{0}"},
      {ItemType::Hammer, hammerNode, "item_hammer", "hammer_desc", "x{0}"},
      {ItemType::AddBox, box, "add_box_title", "add_box_desc", "+{0}"},
  };
  // Price and count are kept in the members, so that a purchase charges and gives what the labels
  // show.
  TableManager::getGameConfig().getItemPrice(_boosterType, ProfileManager::Instance().isPayer(), _price, _count);
  for (const Booster& booster : boosters) {
    // Set for each entry before the skip, so that the art of the other boosters is switched off.
    booster.art->setActive(booster.itemType == _boosterType);
    if (booster.itemType != _boosterType) continue;
    titleLabel->setText(LocaleManager::L(booster.title));
    contentLabel->setText(LocaleManager::L(booster.description));
    countLabel->setText(format(booster.count, _count));
  }
  for (const Ref<Label>& label : {priceLabel, text_pay_big}) label->setText(std::to_string(_price));
}

/// How many ads may still pay for this booster in this level.
int BoosterSuppleController::adsLeft() const {
  constexpr int NoLimit = 9999;
  const RewardedAdInfo& ads = AdManager::Instance().rewardedAdInfo;
  const LogManager& record = LogManager::Instance();
  auto watched = [&](ItemType itemType) { return record.getAdPlayCountWithItemType(itemType); };
  int limit = 0, used = watched(_boosterType);
  if (_boosterType == ItemType::AddBox) {
    limit = ads.reward_boosters.addbox;
    // Boxes and revives can draw on one limit: with 3 allowed, 1 box ad and 1 revive ad watched, 1
    // is left.
    if (ads.revive_addbox_shared_limit) {
      limit = TableManager::getGameConfig().video_revives;
      used += record.getLevelAdReviveTimes();
    }
  } else if (ads.all_boosters_shared_limit > 0) {
    // Here three boosters share one limit: of 5, after 2 hammers, 1 broom and no drill, 2 are
    // left, whichever of them is asked for.
    return ads.all_boosters_shared_limit - watched(ItemType::Hammer) - watched(ItemType::Cleaner) -
           watched(ItemType::AddHole);
  } else {
    limit = _boosterType == ItemType::AddHole   ? ads.reward_boosters.drill
            : _boosterType == ItemType::Cleaner ? ads.reward_boosters.broom
            : _boosterType == ItemType::Hammer  ? ads.reward_boosters.hammer
                                                : 0;
  }
  // A negative limit means no limit, while 0 leaves no ad at all. The result can drop below 0, so
  // callers should compare it with 1 and not test for zero.
  return (limit < 0 ? NoLimit : limit) - used;
}

void BoosterSuppleController::refreshButton() {
  const RewardedAdInfo& ads = AdManager::Instance().rewardedAdInfo;
  bool oneForAd = adsLeft() >= 1;
  // Coins for an ad are offered only once the booster itself can't be had for one. The list is
  // tested for being empty before its first value is read.
  bool coinsForAd = !oneForAd && ads.booster_window_coins_enabled && !ads.booster_window_coins_values.empty() &&
                    ads.booster_window_coins_values[0] != 0;
  btn_ad_1->object().setActive(oneForAd);
  btn_ad_2->object().setActive(coinsForAd);
  btn_pay->object().setActive(oneForAd || coinsForAd);
  btn_pay_big->object().setActive(!oneForAd && !coinsForAd);
  if (coinsForAd) text_ad_2->setText(ads.getBoosterWindowCoinsText());
}

void BoosterSuppleController::unlockBox() {
  // The slot opens before Close, because Close runs the caller's callback, which then finds the
  // box in place.
  ScrewGame::Instance()->unlockOneBox();
  LogManager::Instance().addUsedProps("unlockSlot");
  Close();
}

void BoosterSuppleController::onClickBuy() {
  if (isClosing()) return;
  ProfileManager& profile = ProfileManager::Instance();
  // Too little money opens the store and leaves this popup as it is, so the player can buy
  // afterwards.
  if (profile.getMoney() < _price) return StorePopupController::createAndPopup({});
  std::string reason = format("buy_{0}", itemTypeName(_boosterType));
  if (_boosterType == ItemType::AddBox) {
    // Asked before any coins are taken, as the state of the boxes can change while the popup is
    // open.
    if (!ScrewGame::Instance()->canSellBox()) return Close();  // the last colour has just found one
    profile.costMoney(_price, reason, "");
    return unlockBox();
  }
  auto owed = std::make_shared<OwedReward>(std::vector<Item>{{_boosterType, _count}}, "buy_booster", "", true);
  profile.costMoney(_price, reason, "");
  CommonRewardController::createAndPopup(owed,
                                         [self = Ref(this)] {
                                           // The reward popup may outlive this one, hence the test
                                           // of the reference.
                                           if (self) self->Close();
                                         },
                                         {.page = this});
}

/// An ad's reward that comes when its popup is gone goes into the stock. A box can't: it opens where one is needed, or
/// is worth its price.
static void giveEarned(ItemType booster, int price) {
  auto game = ScrewGame::Instance();
  const bool isBox = booster == ItemType::AddBox;
  // With a price of 500, a box that finds no use any more becomes 500 coins; a hammer is given as
  // 1 hammer.
  if (isBox && game->isInPlay() && game->canSellBox()) return void(game->unlockOneBox());
  OwedReward({isBox ? Item(ItemType::Coin, price) : Item(booster, 1)}, "ad_booster").give();
}

void BoosterSuppleController::onClickAD() {
  // Tested before the ad starts, so nobody watches one for a box that can't be opened.
  if (_boosterType == ItemType::AddBox && !ScrewGame::Instance()->canSellBox()) return Close();
  AdType placement = _boosterType == ItemType::AddHole  ? AdType::BuyBoosterDrill
                     : _boosterType == ItemType::Hammer ? AdType::BuyBoosterHammer
                     : _boosterType == ItemType::AddBox ? AdType::UnlockSlot
                                                        : AdType::BuyBoosterBroom;
  AdManager& ads = AdManager::Instance();
  if (!ads.isRVReady(placement)) return TipsController::showBlackTips(EnumTextKey::ad_initializing);
  ads.showRewardVideo(
      placement,
      [self = Ref(this), booster = _boosterType, price = _price](bool rewarded) {
        if (!rewarded) return;
        if (!self || self->isClosing()) return giveEarned(booster, price);
        if (booster == ItemType::AddBox) {
          self->unlockBox();
        } else {
          hud().RefreshBooster(booster, true);
          // Must be set before Close, which passes it to the callback; otherwise the caller would
          // be told `None`.
          self->_adBoosterType = booster;
          self->Close();
        }
        LogManager::Instance().addItemCountWithItemType(booster);
      },
      "");
}

void BoosterSuppleController::onClickAdCoins() {
  AdManager& ads = AdManager::Instance();
  if (!ads.isRVReady(AdType::booster_reward_coins))
    return TipsController::showBlackTips(EnumTextKey::ad_initializing, btn_ad_2->object().position());
  ads.showRewardVideo(
      AdType::booster_reward_coins,
      [](bool rewarded) {
        if (!rewarded) return;
        int coins = AdManager::Instance().rewardedAdInfo.getBoosterWindowCoins();
        EffectManager::Instance()->coinFlyEffect(coins, 0, {}, "booster_reward_coins", "");
      },
      "");
}

void BoosterSuppleController::onPurchaseSuccess(const PurchaseEventParam& purchase) {
  packs->remove(productKeyOf(purchase.productId));
}

void BoosterSuppleController::onActivePassOver(const CommonStringParam& place) {
  // The reward is shown only for a pass bought from here, but the offer goes wherever it was
  // bought.
  if (place.param == "booster") showPassReward();
  packs->remove("pass");
}

void BoosterSuppleController::onAutoAddBox() {
  // The first unlock closes the popup, so a second event during closing opens no further slot.
  if (!isClosing()) unlockBox();
}

void BoosterSuppleController::Close() {
  if (isClosing()) return;
  coinController->hide();
  // The callback is taken out before it runs, so it can't be called twice even if it leads back
  // into Close.
  if (auto callback = std::exchange(_callback, nullptr)) callback(_adBoosterType);
  BasePopup::Close();
  StoreManager::Instance().popLogicScene();
}
