#pragma once

#include "activities/activity_entrance.h"
#include "activities/event_tips.h"
#include "activities/tiers/multi_tier_activity.h"
#include "engine/time/routine.h"
#include "ui/core/popup_base.h"

/// One parcel in the pile.
class MultiTierOneCell : public Component {
 public:
  Ref<Image> img_bg0, img_lock, img_unlock;
  Ref<Object> img_buy_succ, btn_buy, btn_treasure, node_lock, itemController;
  Ref<Label> text_price;
  std::shared_ptr<const Atlas> SA_MultiTier;
  template <class F>
  void fields(F& f) {
    f("img_bg0", img_bg0), f("img_lock", img_lock), f("img_unlock", img_unlock), f("img_buy_succ", img_buy_succ);
    f("btn_buy", btn_buy), f("btn_treasure", btn_treasure), f("node_lock", node_lock);
    f("itemController", itemController), f("text_price", text_price), f("SA_MultiTier", SA_MultiTier);
  }
  template <class F>
  void methods(F& f) {
    f("onClickBuy", &MultiTierOneCell::onClickBuy), f("onClickTreasure", &MultiTierOneCell::onClickTreasure);
  }
  void created() override;
  void setData(const MultiTierActivityRewardData& tier, int place);
  const MultiTierActivityRewardData& tier() const { return *_tier; }
  void take();  ///< it was bought, or was free
  Routine moveTo(glm::vec3 position, int place);
  void onClickBuy();
  void onClickTreasure();

 private:
  void showItem();
  void setPlace(int place);
  void unlock();
  const MultiTierActivityRewardData* _tier = nullptr;
  int _place = 0;
};

/// The pile of parcels. The lowest can be taken; then the others slide down.
class MultiTierMainPopup : public UIPopupBase {
 public:
  Ref<Object> list_point, node_cell, node_reward;
  Ref<Label> text_time;
  template <class F>
  void fields(F& f) {
    f("list_point", list_point), f("node_cell", node_cell), f("node_reward", node_reward), f("text_time", text_time);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClose", &MultiTierMainPopup::onClose);
  }
  static void createAndPopup(std::function<void()> checkNextAction);
  void created() override;
  void destroyed() override;
  void Open() override;
  void onClose() { Close(); }

 private:
  glm::vec3 place(int index) const { return list_point->child(size_t(index))->position(); }
  int places() const { return int(list_point->children().size()); }
  void showPlaces();
  void onFinishedPurchase(const IEventParam* param);
  void showRewardAnim(const TableStoreItem& row);
  Routine slideDown();

  Ref<MultiTierActivity> _act;
  std::vector<Ref<MultiTierOneCell>> _cells;  ///< from the lowest up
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
  void created() override;
  void start() override;
  void init(ActivityBase* activity) override;

 private:
  void showChange(const ActivityParam& param) override;
  void refresh();
};
