#pragma once

#include "engine/text/label.h"
#include "foundation/event_keys.h"
#include "foundation/item.h"
#include "shop/pack_pages.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"

/// A booster has run out: some for coins, one use for an ad, or coins for an ad. It also opens locked box slots.
class BoosterSuppleController : public BasePopup {
 public:
  Ref<Label> titleLabel, contentLabel, countLabel, priceLabel, text_pay_big, text_ad_2;
  Ref<Object> freezeNode, cleanerNode, hammerNode, box;
  Ref<Button> btn_pay, btn_pay_big, btn_ad_1, btn_ad_2;
  Ref<CoinController> coinController;
  Ref<PackPages> packs;
  template <class F>
  void fields(F& f) {
    f("titleLabel", titleLabel), f("contentLabel", contentLabel), f("countLabel", countLabel);
    f("priceLabel", priceLabel), f("text_pay_big", text_pay_big), f("text_ad_2", text_ad_2);
    f("freezeNode", freezeNode), f("cleanerNode", cleanerNode), f("hammerNode", hammerNode), f("box", box);
    f("btn_pay", btn_pay), f("btn_pay_big", btn_pay_big), f("btn_ad_1", btn_ad_1), f("btn_ad_2", btn_ad_2);
    f("coinController", coinController), f("packs", packs);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickBuy", &BoosterSuppleController::onClickBuy), f("onClickAD", &BoosterSuppleController::onClickAD);
    f("onClickAdCoins", &BoosterSuppleController::onClickAdCoins);
  }

  /// Called back when it closes, with the booster that an ad has paid for, or `None`.
  static void createAndPopup(ItemType itemType, std::function<void(ItemType)> callback);
  void Open() override;
  void ShowOver() override;
  void Close() override;
  void onClickBuy();
  void onClickAD();
  void onClickAdCoins();

 private:
  void refreshUI();
  void refreshButton();
  int adsLeft() const;
  void unlockBox();
  void onPurchaseSuccess(const PurchaseEventParam& purchase);
  void onActivePassOver(const CommonStringParam& place);
  void onAutoAddBox();

  ItemType _boosterType{}, _adBoosterType = ItemType::None;
  int _price = 0, _count = 0;
  std::function<void(ItemType)> _callback;
};
