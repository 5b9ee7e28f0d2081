#pragma once

#include "engine/lifetime/world_value.h"
#include "engine/text/label.h"
#include "foundation/event_keys.h"
#include "foundation/ui_util.h"
#include "puzzle/screens/give_up_warnings.h"
#include "shop/pack_pages.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"

/// A lost level can go on: for coins, for an ad, or with a pack. Who closes it instead is told what is lost first.
class ReviveController : public BasePopup {
 public:
  static inline WorldValue<bool> ReviveIncreaseCoins;  ///< each revive costs more than the one before

  Ref<CoinController> coinController;
  Ref<Label> priceLabel, priceLabel2, adCoinLabel, text_encourage;
  Ref<Object> payNode, adNode, adReviveNode, adCoinNode, tips_addbox, tips_clean, tips_clean2, failNode, tipNode,
      contentLabel;
  Ref<Button> adReviveBtn;
  Ref<GiveUpWarnings> warnings;
  Ref<PackPages> packs;
  Ref<ButtonExt> buttonExt;
  Ref<CanvasGroup> rootNode;
  template <class F>
  void fields(F& f) {
    f("coinController", coinController), f("priceLabel", priceLabel), f("priceLabel2", priceLabel2);
    f("adCoinLabel", adCoinLabel), f("text_encourage", text_encourage), f("payNode", payNode), f("adNode", adNode);
    f("adReviveNode", adReviveNode), f("adCoinNode", adCoinNode), f("tips_addbox", tips_addbox);
    f("tips_clean", tips_clean), f("tips_clean2", tips_clean2), f("failNode", failNode), f("tipNode", tipNode);
    f("contentLabel", contentLabel), f("adReviveBtn", adReviveBtn), f("warnings", warnings), f("packs", packs);
    f("buttonExt", buttonExt), f("rootNode", rootNode);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onRevive", &ReviveController::onRevive), f("onFree", &ReviveController::onFree);
    f("onClickAd", &ReviveController::onClickAd);
  }

  /// `reviveDes`: "extra_box" while a box slot is still locked, else "clear_screw".
  static void createAndPopup(const std::string& reviveDes);
  void Open() override;
  void ShowOver() override;
  void Close() override;
  void update() override {}  // the back key must not give up for the player
  void onRevive();
  void onFree();
  void onClickAd();
  void onClose() override;
  void activeRevive();

 private:
  void refresh();
  void refreshButtons();
  void showEncouragement();
  void endLevel();
  void peek(bool through);
  static void goOn(const std::string& reviveDes);
  void reviveForCoins();
  void onPurchaseFinish(const PurchaseEventParam& purchase);
  void onPurchaseAnimOver(const PurchaseEventParam& purchase);
  void onPassBought(const CommonStringParam& place);
  void onAutoRevive() { reviveForCoins(); }

  std::string _reviveDes;
  int _price = 0, _totalReviveTimes = 0, _checkStep = 0;
  bool _onceFlag = false, _isOpen = false;
};
