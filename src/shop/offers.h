#pragma once

#include "shop/product_view.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/looping_anims.h"

/// A popup that offers one product. It never gives anything itself: it closes when a purchase has succeeded, and tells
/// whoever opened it whether one has.
class OfferPopup : public UIPopupBase {
 public:
  using Closed = std::function<void(bool bought)>;
  Ref<ProductView> product;
  Ref<Label> timeLabel;
  template <class F>
  void fields(F& f) {
    f("product", product), f("timeLabel", timeLabel, Presence::WhenSet);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickBuy", &OfferPopup::onClickBuy);
  }
  void Open() override;
  virtual void onClickBuy() { product->onClickBuy(); }

 protected:
  virtual std::string productKey() const = 0;
  void closeAt(int64_t end, bool showHour = false);  ///< in UTC milliseconds; it counts down to then
  template <class Offer>
  static void open(Closed closed, const UIManager::Arguments<Offer>& arguments = {}) {
    UIManager::Instance()->OpenPopup<Offer>([&](Offer& offer) {
      if (arguments) arguments(offer);
      if (closed) offer.setCloseCallback([closed = std::move(closed), bought = offer._bought] { closed(*bought); });
    });
  }

 private:
  void onPurchaseSuccess();
  std::shared_ptr<bool> _bought = std::make_shared<bool>(false);
};

/// For those who have never bought anything. It is always the last day.
class FirstPurchaseController : public OfferPopup {
 public:
  static void createAndPopup(Closed closed);
  void Open() override;

 protected:
  std::string productKey() const override;
};

/// Pay for one pack and get two more.
class OfferComboController : public OfferPopup {
 public:
  Ref<Object> freeNode;
  template <class F>
  void fields(F& f) {
    OfferPopup::fields(f);
    f("freeNode", freeNode);
  }
  static void createAndPopup(Closed closed) { open<OfferComboController>(std::move(closed)); }
  void Open() override;

 protected:
  std::string productKey() const override;
};

/// A pack for the toys' sports days.
class WorldCupOfferController : public OfferPopup {
 public:
  static constexpr const char* ProductKey = "worldcuppack";
  struct Window {
    int64_t start = 0, end = 0;  ///< UTC milliseconds; both 0 when there is none
  };
  static Window window(int64_t now);
  static void createAndPopup(std::function<void()> closed);
  void Open() override;

 protected:
  std::string productKey() const override { return ProductKey; }
};

/// Every won level has put coins into the pig. When it is full it can be cracked.
class PiggyBankController : public OfferPopup {
 public:
  Ref<Object> piggyNode1, piggyNode2, disableNode, discountNode, effectLight, dialogNode;
  Ref<Image> progressImage;
  Ref<Label> coinLabel, coinLabel2, tipLabel;
  Ref<SlowBreathAnim> breathAnim;
  template <class F>
  void fields(F& f) {
    OfferPopup::fields(f);
    f("piggyNode1", piggyNode1), f("piggyNode2", piggyNode2), f("disableNode", disableNode);
    f("discountNode", discountNode), f("effectLight", effectLight), f("dialogNode", dialogNode);
    f("progressImage", progressImage), f("coinLabel", coinLabel), f("coinLabel2", coinLabel2);
    f("tipLabel", tipLabel), f("breathAnim", breathAnim);
  }
  static bool isFull();
  static void createAndPopup(std::function<void()> closed);
  void Open() override;
  void onClickBuy() override;

 protected:
  std::string productKey() const override { return "piggybank"; }
};

/// No more ads, with a few things on top.
class RemoveAdsController : public OfferPopup {
 public:
  static void createAndPopup(std::function<void()> closed);
  void Open() override;
  void destroyed() override;
  void onClickBuy() override;

 protected:
  std::string productKey() const override { return "noadsbundle"; }

 private:
  std::shared_ptr<class NoBanner> _noBanner;
};

/// An offer that lets its player read first: what breathes in it begins a moment later. It shrinks away at the end.
class PatientOffer : public OfferPopup {
 public:
  void Open() override;
  void Close() override;
};

/// Help for a player who is short of places. Its last moment is kept under "AddSlotOfferExpired".
class OfferAddSlotController : public PatientOffer {
 public:
  Ref<Object> clock;
  template <class F>
  void fields(F& f) {
    OfferPopup::fields(f);
    f("clock", clock);
  }
  static void createAndPopup(Closed closed) { open<OfferAddSlotController>(std::move(closed)); }
  void Open() override;

 protected:
  std::string productKey() const override { return "permanent1"; }
};

/// Any product of the store. Whoever opens it has pushed the order's scene; the popup takes it back.
class OfferSpecialController : public PatientOffer {
 public:
  static void createAndPopup(const std::string& productKey, std::function<void()> closed);
  void Open() override;
  void destroyed() override;
  /// "30%" reads "30% more"; what is taken off a price stays as it is written.
  void setDisCountLabel(const std::string& discount);

 protected:
  std::string productKey() const override { return _productKey; }

 private:
  std::string _productKey;
};

/// A few coins for an ad.
class AdFreeCoinController : public UIPopupBase {
 public:
  Ref<Object> contentNode, adButton;
  template <class F>
  void fields(F& f) {
    f("contentNode", contentNode), f("adButton", adButton);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickAd", &AdFreeCoinController::onClickAd);
  }
  static void createAndPopup(std::function<void()> closed);
  void Open() override;
  void onClickAd();

 private:
  static std::vector<Item> coins();
};
