#pragma once

#include "activities/pinball/pinball_activity.h"
#include "ui/core/tips_base.h"
#include "ui/widgets/chest_popup.h"

/// Balls for money: three packs, and all of them together.
class PinballOfferPopup : public UIPopupBase {
 public:
  Ref<Label> text_buyall, text_time, text_discount;
  Ref<Object> node_discount;
  template <class F>
  void fields(F& f) {
    f("text_buyall", text_buyall, Presence::WhenSet), f("text_time", text_time), f("text_discount", text_discount);
    f("node_discount", node_discount);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickBuy1", &PinballOfferPopup::onClickBuy1), f("onClickBuy2", &PinballOfferPopup::onClickBuy2);
    f("onClickBuy3", &PinballOfferPopup::onClickBuy3), f("onClickBuyAll", &PinballOfferPopup::onClickBuyAll);
  }
  /// The callback runs when the popup is gone.
  static void createAndPopup(std::function<void()> checkNextAction);
  void created() override;
  void start() override;
  void Open() override;
  void onClickBuy1() { buy(0); }
  void onClickBuy2() { buy(1); }
  void onClickBuy3() { buy(2); }
  void onClickBuyAll() { buy(3); }

 private:
  void buy(size_t offer);
  void refreshOffers();
  void showPrices();
  static void showGoods(Object& tray, const std::vector<Item>& goods);
  void onPurchaseSuccess() { Close(); }
  Ref<PinballActivity> _activity;
};

/// The chest of the last stage. Its goods were given when the score reached it.
class PinballBoxPopupController : public ChestPopup {
 public:
  static void CreateAndPopup(glm::vec3 pos, const std::vector<Item>& items, std::function<void()> callback);
};

/// What the next stage pays, and how far it is.
class PinballRewardTipsController : public UITipsBase {
 public:
  Ref<Object> rootNode, rewardNode, node_type1, node_type2;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode), f("rewardNode", rewardNode), f("node_type1", node_type1), f("node_type2", node_type2);
  }
  static void createAndPopup(const std::vector<Item>& items, glm::vec3 pos, int num, float offsetX);
  void Open() override;

 private:
  void keepOnScreen(Object& frame);
  std::vector<Item> _items;
  glm::vec3 fromPos{0};
  int _num = 0;
};

/// How it is played.
struct PinballInfoPopupController {
  static void CreateAndPopup();
};
