/*
 * Presents paid goods in one popup at a time and sends them to the counters when the player
 * collects. A purchase that comes while the popup is up waits in that popup's own queue, which is
 * handed on when it is destroyed. Collecting announces the purchase first, then picks the counters
 * to fly to, and closes the popup once the goods have arrived.
 */
#include "shop/store_reward_controller.h"

#include "ads/ad_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "shop/store_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/reward_grid.h"

void StoreRewardController::createAndPopup(std::shared_ptr<OwedReward> owed, const std::string& productId,
                                           std::function<void()> closeCallback) {
  open({std::move(owed), productId, std::move(closeCallback)});
}

void StoreRewardController::open(Purchase purchase) {
  if (auto shown = UIManager::Instance()->FindUI<StoreRewardController>())
    return shown->_next.push_back(std::move(purchase));
  UIManager::Instance()->OpenPopup<StoreRewardController>([&](StoreRewardController& popup) {
    popup.take(std::move(purchase.owed));
    popup._productId = std::move(purchase.productId);
    popup.setCloseCallback(std::move(purchase.closeCallback));
  });
}

void StoreRewardController::DestroySelf() {
  // The queue moves to a local because the popup's members can't be relied on after the base call.
  // With B and C waiting, B opens a popup and C then queues in that one, so the order is kept.
  std::vector<Purchase> next = std::move(_next);
  UIPopupBase::DestroySelf();
  for (Purchase& purchase : next) open(std::move(purchase));
}

void StoreRewardController::Open() {
  logicCanCloseFlag = false;  // there is no way out but to take it
  UIPopupBase::Open();
  _noBanner = std::make_shared<NoBanner>();  // it would lie on what a tap does here
  _rewardItems = layOutRewards(*rewardNode, storeItems);
  for (const auto& reward : _rewardItems) {
    // The size is read before the icon shrinks to 0, as the steps aim at it: a size of 0.8 grows
    // to 0.88, dips to 0.76 and settles at 0.8.
    Ref<Object> icon = &reward->object();
    float size = icon->localScale().x;
    icon->setLocalScale(0);
    sequence(icon)
        .wait(0.5)
        .append(scale(icon, 1.1f * size, 0.35))
        .append(scale(icon, 0.95f * size, 0.1))
        .append(scale(icon, size, 0.1));
  }
  after(this, 1, [this] { clickFlag = true; });
}

void StoreRewardController::collect() {
  PurchaseEventParam purchase;
  purchase.productId = _productId;
  EventManager::Instance().TriggerEvent(EventKeys::OnPurchaseSuccess, purchase);
  // There is nothing to fly for this product, so OnPurchaseAnimOver is not sent for it.
  if (purchase.productId == productIdOf("noads")) return Close();

  for (const Ref<Object>& node : {Ref(&tipsLabel->object()), titleLabel}) scale(node, 0, 0.15);
  fade(light->get<Image>(), 0, 0.15);  // its size belongs to the popup's own movement
  const bool seesCounters = leavesInSight(EffectManager::Instance()->coinCounter());
  const StoreManager& shop = StoreManager::Instance();
  const bool fliesHome = seesCounters && shop.showRewardAtHome;
  // The popup brings its own bar in two cases: the counters are hidden, or they are in sight but
  // showRewardAtHome is off. Only in the second must the bar cover what lies below.
  if (!fliesHome) {
    if (Ref<CoinController> bar = CoinController::CreateCoinController(object())) {
      bar->hide();
      bar->coversBelow = seesCounters;
      bar->setItems(storeItems);
      bar->show();
      fadeGroup(&bar->object().add<CanvasGroup>(), 1, 0.2).delay(0.1).from(0.0f);  // as the title leaves its place
    }
  }
  // The popup may be gone when the goods arrive, so the event uses a copy of the purchase and only
  // Close depends on the popup.
  auto arrived = [self = Ref(this), purchase] {
    EventManager::Instance().TriggerEvent(EventKeys::OnPurchaseAnimOver, purchase);
    if (self) self->Close();
  };
  showRewardAnimOnHome(_rewardItems, arrived, _owed, fliesHome || shop.storeRewardPopTransparent);
}
