#pragma once

#include "activities/activity_custom.h"
#include "assets/content_tables.h"
#include "engine/lifetime/world_value.h"
#include "foundation/event_keys.h"

/// One parcel of the chain: a row of the store table, which may be free.
struct MultiTierActivityRewardData {
  std::string productId;
  const TableStoreItem* data = nullptr;
  template <class F>
  void fields(F& f) {
    f("productId", productId);
  }
  bool isFree() const { return data->price == 0; }
};

struct MultiTierActivityData : BaseActivityData<MultiTierActivityRewardData> {
  std::vector<MultiTierActivityRewardData> multiTiers;
  template <class F>
  void fields(F& f) {
    BaseActivityData::fields(f);
    f("multiTiers", multiTiers);
  }
};

class MultiTierActivityModel
    : public AbstractActivityModel<MultiTierActivityModel, MultiTierActivityData, MultiTierActivityRewardData> {
 public:
  ModelValue<int64_t> popStartTime{_dirtyTracker};  ///< when it opened by itself last
  ModelValue<int> curIndex{_dirtyTracker};          ///< the first parcel that is still there
  ModelValue<int> amount{_dirtyTracker};            ///< how many there were when it began
  template <class F>
  void fields(F& f) {
    AbstractActivityModel::fields(f);
    f("popStartTime", popStartTime), f("curIndex", curIndex), f("amount", amount);
  }
  explicit MultiTierActivityModel(bool isRecoverLocalData);
  std::vector<MultiTierActivityRewardData> initRewardDataList() override;
  bool isGetAllReward() const override { return curIndex >= amount; }
  bool isAnyRewardCanGet() const override;

 private:
  void mendSaved() override;
};

/// A chain of parcels that are taken strictly one after the other, some free and some for money.
class MultiTierActivity : public ActivityCustom<MultiTierActivityModel> {
 public:
  static inline WorldValue<int> RemoteOpenLevel;  ///< below 1: the table's counts
  static MultiTierActivity* getActivity();

  void onInit(const Json& activityConfig) override;
  int entranceLocation() const override { return 1; }
  void openActivityMain(Callback closed, const std::string& openType) override;
  bool isNextParcel(const std::string& productId) const;
  /// Once a day it opens by itself. Asking counts as opening.
  bool isNeedAutoPop();

  // --- not called by this game, but open to whoever builds on it ---
  static bool isMultiTiersUIExist();

 private:
  void onMultiTierStatusChange(const PurchaseEventParam& purchase);
};
