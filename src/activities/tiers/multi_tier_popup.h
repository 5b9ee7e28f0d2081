#pragma once

#include "activities/activity_entrance.h"
#include "activities/event_tips.h"
#include "activities/tiers/multi_tier_activity.h"
#include "engine/time/routine.h"
#include "foundation/event_keys.h"
#include "ui/core/popup_base.h"

class ParcelChainPopup;

/// What a parcel costs: money, a video, or nothing.
struct Parcel {
  const TableStoreItem* data = nullptr;
  bool byAd = false;
  bool isFree() const { return data->price == 0; }
};

/// One parcel in the pile.
class MultiTierOneCell : public Component {
 public:
  Ref<Image> img_bg0, img_lock, img_unlock;
  Ref<Object> img_buy_succ, btn_buy, btn_treasure, node_lock, itemController, adNode;
  Ref<Label> text_price;
  std::shared_ptr<const Atlas> SA_MultiTier;
  float lockedPriceX = 30;  ///< where the price stands beside a lock
  template <class F>
  void fields(F& f) {
    f("img_bg0", img_bg0), f("img_lock", img_lock), f("img_unlock", img_unlock), f("img_buy_succ", img_buy_succ);
    f("btn_buy", btn_buy), f("btn_treasure", btn_treasure), f("node_lock", node_lock);
    f("itemController", itemController), f("text_price", text_price), f("SA_MultiTier", SA_MultiTier);
    f("adNode", adNode, Presence::WhenSet), f("lockedPriceX", lockedPriceX);
  }
  template <class F>
  void methods(F& f) {
    f("onClickBuy", &MultiTierOneCell::onClickBuy), f("onClickTreasure", &MultiTierOneCell::onClickTreasure);
  }
  void created() override;
  void setData(const Parcel& parcel, int place, ParcelChainPopup& chain);
  const Parcel& parcel() const { return _parcel; }
  void take();  ///< it was bought, or was free
  Routine moveTo(glm::vec3 position, int place);
  void onClickBuy();
  void onClickTreasure();

 private:
  void showItem();
  void showPrice();
  void setPlace(int place);
  void unlock();
  Parcel _parcel;
  Ref<ParcelChainPopup> _chain;
  int _place = 0;
};

/// A pile of parcels. The first can be taken; then the others slide into its place. Each event that has one says what
/// is left in it, and hears of what was taken by the same news as of a purchase.
class ParcelChainPopup : public UIPopupBase {
 public:
  Ref<Object> list_point, node_cell, node_reward;
  Ref<Label> text_time;
  template <class F>
  void fields(F& f) {
    f("list_point", list_point), f("node_cell", node_cell), f("node_reward", node_reward), f("text_time", text_time);
  }
  void created() override;
  void Open() override;
  void take(const Parcel& parcel);  ///< pays its price first
  bool holds(const std::string& productId) const { return find(productId) != nullptr; }

 protected:
  virtual std::vector<Parcel> parcels() const = 0;  ///< all that there ever were, in their order
  virtual int firstLeft() const = 0;
  virtual int64_t leftTime() const = 0;  ///< milliseconds; 0 when the event has ended
  virtual std::shared_ptr<const Template> cellTemplate() const = 0;
  virtual const char* reason() const = 0;
  virtual std::string param() const { return {}; }
  /// Whether the event still has that parcel, which can also be asked when the popup is gone.
  virtual std::function<bool()> stillHas(const TableStoreItem&) const {
    return [] { return true; };
  }

 private:
  struct Origin {
    std::string reason, param;
  };
  Origin originOf(const TableStoreItem& row) const { return {reason(), param().empty() ? row.key : param()}; }
  static void give(const TableStoreItem& row, const Origin& origin);
  const Parcel* find(const std::string& productId) const;  ///< none when it is not of this pile
  glm::vec3 place(int index) const { return list_point->child(size_t(index))->position(); }
  int places() const { return int(list_point->children().size()); }
  void showPlaces();
  void onFinishedPurchase(const PurchaseEventParam& purchase);
  void showRewardAnim(const TableStoreItem& row);
  Routine slideDown();

  std::vector<Parcel> _parcels;
  std::vector<Ref<MultiTierOneCell>> _cells;  ///< from the first on
};

/// The endless treasure.
class MultiTierMainPopup : public ParcelChainPopup {
 public:
  static void createAndPopup(std::function<void()> checkNextAction);

 protected:
  std::vector<Parcel> parcels() const override;
  int firstLeft() const override;
  int64_t leftTime() const override;
  std::shared_ptr<const Template> cellTemplate() const override;
  const char* reason() const override { return "endless_treasure"; }
};

/// The chain on the home screen.
class MultiTierEntrance : public ActivityEntranceBase {
 public:
  Ref<Label> text_time;
  Ref<Object> img_red;
  template <class F>
  void fields(F& f) {
    ActivityEntranceBase::fields(f);
    f("text_time", text_time), f("img_red", img_red);
  }
  void start() override;
  void init(ActivityBase* activity) override;

 private:
  void showChange(const ActivityParam& param) override;
  void refresh();
};
