#pragma once

#include "engine/canvas/recycling_list.h"
#include "foundation/event_keys.h"
#include "shop/product_view.h"
#include "shop/shop_list.h"
#include "ui/core/home_tab_base.h"

class StoreController;

/// A cell that shows a product of any kind. What its button does is the page's business.
class ShopCellController : public Component {
 public:
  Ref<Object> rootNode;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode);
  }
  template <class F>
  void methods(F& f) {
    f("onClickPay", &ShopCellController::onClickPay);
  }
  virtual void refreshUI(StoreController& controller, const std::string& productKey);
  void onClickPay();

 protected:
  Ref<StoreController> _controller;
  std::string _productKey;
};

/// A pack, the offer against ads, or the pass.
class ShopCellPackController : public ShopCellController {
 public:
  Ref<ProductView> product;
  Ref<Label> timeLabel;  ///< of the offer for the first purchase
  template <class F>
  void fields(F& f) {
    ShopCellController::fields(f);
    f("product", product), f("timeLabel", timeLabel, Presence::WhenSet);
  }
  void refreshUI(StoreController& controller, const std::string& productKey) override;

 private:
  bool _initTimer = false;
};

/// Coins for money, or for an ad.
class ShopCellItemController : public ShopCellController {
 public:
  Ref<ProductView> product;
  Ref<Label> valueLabel, coinLabel;
  Ref<Object> moneyNode, coinNode, adNode;
  template <class F>
  void fields(F& f) {
    ShopCellController::fields(f);
    f("product", product), f("valueLabel", valueLabel), f("coinLabel", coinLabel), f("moneyNode", moneyNode);
    f("coinNode", coinNode), f("adNode", adNode);
  }
  void refreshUI(StoreController& controller, const std::string& productKey) override;
};

/// "More offers".
class ShopCellMoreController : public ShopCellController {};

/// The shop's cells, as many as the screen shows; each kind has a template and a height of its own.
class ShopScrollView : public RecyclingList {
 public:
  void init(StoreController& controller);
  void show(std::vector<ShopCell> cells);
  const std::vector<ShopCell>& cells() const { return _cells; }

 protected:
  std::unique_ptr<ListRow> CreateViewsHolder(int itemIndex) override;
  void UpdateViewsHolder(ListRow& row) override;
  bool IsRecyclable(const ListRow& row, int itemIndex) override;

 private:
  Ref<StoreController> _controller;
  std::vector<ShopCell> _cells;
};

/// The shop page: one of the home screen's tabs, and what the shop popup shows.
class StoreController : public HomeTabBase {
 public:
  static constexpr float topViewHeight = 180, bottomHeight = 140;  ///< kept free for the bars
  Ref<ShopScrollView> shopScrollView;
  Ref<Object> awning;
  Ref<Object> keeper;  ///< stands below the offers where tall screens have room left
  template <class F>
  void fields(F& f) {
    HomeTabBase::fields(f);
    f("shopScrollView", shopScrollView), f("awning", awning), f("keeper", keeper);
  }

  static Ref<StoreController> createAndPopup(Object& parent, int viewIndex);
  void start() override { init(); }
  void init();
  void createProductView();
  void setMore();
  void buyProductByKey(const std::string& productKey);

 private:
  void adapt();
  void watchAd();
  void onPurchaseSuccess(const PurchaseEventParam& purchase);
  void onLanguageChanged() { createProductView(); }
  void onActivePassOver();
  bool _more = false, _hasFirstPurchase = false, _isTab = false;
};
