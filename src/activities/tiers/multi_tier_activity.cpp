/*
 * Keeps the state of a chain of store parcels in two saved numbers: the index of the first parcel
 * not yet taken and the amount in the chain. A parcel is taken through the purchase event, whether
 * it cost money or not. The activity compares the event's product id with the parcel at the index
 * and moves the index on by one. Once the index reaches the amount the run is finished, and
 * ActivityValueChanged tells the rest of the game.
 */
#include "activities/tiers/multi_tier_activity.h"

#include "activities/activity_manager.h"
#include "activities/tiers/multi_tier_popup.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "ui/core/ui_manager.h"

MultiTierActivityModel::MultiTierActivityModel(bool isRecoverLocalData) {
  init("multi_tiers_activity", isRecoverLocalData);
  // Without saved state the amount comes from the table as it is now; a loaded model keeps the
  // amount it was saved with.
  if (!isLoadLocalCacheSucc) amount = int(Config->rewardList.size());
}

/// Parcels that were taken stay taken.
void MultiTierActivityModel::mendSaved() {
  const int all = int(Config->rewardList.size());
  // The order matters: amount is the upper bound for curIndex, and isGetAllReward compares the
  // two.
  amount = within(amount, 1, all, all);
  curIndex = within(curIndex, 0, amount, 0);
  finish = isGetAllReward() ? 1 : 0;
}

std::vector<MultiTierActivityRewardData> MultiTierActivityModel::initRewardDataList() {
  std::vector<MultiTierActivityRewardData> tiers = Config->multiTiers;
  for (MultiTierActivityRewardData& tier : tiers) tier.data = TableManager::getStoreItem(tier.productId);
  // isFree and isNextParcel read data without a null test, so a row whose product the store table
  // lacks must not stay.
  std::erase_if(tiers, [](const MultiTierActivityRewardData& tier) { return !tier.data; });
  return tiers;
}

bool MultiTierActivityModel::isAnyRewardCanGet() const {
  return curIndex < amount && curIndex < int(Config->rewardList.size()) &&
         Config->rewardList[size_t(curIndex)].isFree();
}

MultiTierActivity* MultiTierActivity::getActivity() {
  return ActivityManager::Instance().get<MultiTierActivity>(ActivityType::MULTI_TIERS_PACK);
}
bool MultiTierActivity::isMultiTiersUIExist() { return UIManager::Instance()->ExistsUI<MultiTierMainPopup>(); }

void MultiTierActivity::onInit(const Json& activityConfig) {
  ActivityCustom::onInit(activityConfig);
  if (!openRun([this] { return isTimeOut(); })) return;
  EventManager::Instance().AddListener(EventKeys::OnPurchaseFinish, this, &MultiTierActivity::onMultiTierStatusChange);
}

bool MultiTierActivity::isNeedAutoPop() {
  const int64_t now = TimeUtil::getTimeStamp();
  if (!isOpen() || isFinished()) return false;
  // Zero means that it has not opened by itself yet.
  if (model->popStartTime != 0 && now - model->popStartTime <= TimeUtil::MILLISECS_PER_DAY) return false;
  model->popStartTime = now;
  return true;
}

bool MultiTierActivity::isNextParcel(const std::string& productId) const {
  const auto& tiers = MultiTierActivityModel::Config->rewardList;
  return model && model->curIndex < int(tiers.size()) && tiers[size_t(model->curIndex)].data->id == productId;
}

/// The parcel is gone before what was in it is given, so that none is taken twice.
void MultiTierActivity::onMultiTierStatusChange(const PurchaseEventParam& purchase) {
  if (!isNextParcel(purchase.productId)) return;
  model->curIndex += 1;
  if (model->isGetAllReward()) model->finish = 1;
  if (!isFinished()) return;
  ActivityParam finished;
  finished.activityId = _activityId;
  EventManager::Instance().TriggerEvent(EventKeys::ActivityValueChanged, finished);
}
