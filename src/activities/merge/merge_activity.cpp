// The life of a merge event, its two side offers, and what is owed when it ends.

#include "activities/merge/merge_activity.h"

#include "activities/activity_manager.h"
#include "activities/merge/board_popup.h"
#include "analytics/log_manager.h"
#include "assets/game_util.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "foundation/happenings.h"
#include "foundation/logging.h"

// --- its life ---

void MergeActivity::onInit(const Json& activityConfig) {
  ActivityCustom::onInit(activityConfig);
  try {
    model = std::make_shared<MergeActivityModel>(activityConfig, true);
    if (model->isLoadLocalCacheSucc && !isOpen()) {
      closeRun();
      model = std::make_shared<MergeActivityModel>(activityConfig, false);
    }
  } catch (const std::exception& problem) {
    model = nullptr;
    return Logging::LogErrorFormat("merge event {0}: {1}", _activityId, problem.what());
  }
  if (!model->isLoadLocalCacheSucc) {
    int64_t now = TimeUtil::getTimeStampUTC();
    const auto& rows = TableManager::GetTableMergeActivityTime().timeItemList;
    auto row = std::ranges::find_if(rows, [&](const TableMergeActivityTimeItem& item) {
      return item.activityId == _activityId && item.startTime <= now && now <= item.endTime;
    });
    if (row == rows.end() || !isLevelReached()) return closeRun();
    model->startTime = row->startTime, model->endTime = row->endTime;
    model->rememberOnceOnlyRewards();
    model->checkSubActivityStatus();  // the offers count from the start

    Json history = parseJson(LocalStorage::GetString("merge_history", "{}"));
    if (!history.is_object()) history = Json::object();
    Json& record = history[config().theme];
    record = {{"open_count", readInteger(record, "open_count") + 1}, {"open_time", model->startTime.get()}};
    LocalStorage::SetString("merge_history", writeJson(history));
  }
  _activityRootPath = _activityName;
  takeModel();
  for (const MergeActivityChartData& page : config().chartCfg)
    _chartItemIds.insert(page.items.begin(), page.items.end());
  EventManager::Instance().AddListener(EventKeys::OnPurchaseFinish, this, &MergeActivity::onMultiTierStatusChange);
}

bool MergeActivity::isOpen() const {
  if (!model || model->finish == 1 || isForceCloseActivity()) return false;
  return isStart() || (isLevelReached() && !isTimeOut());
}

int MergeActivity::getOpenLevel() const { return ActivityCustom::getOpenLevel(); }
std::string MergeActivity::getSubActivityResPath() const {
  return model ? config().subActivityMultiTier : std::string();
}

/// The pass and the parcels have icons of their own.
std::vector<std::string> MergeActivity::getSubEntrances() {
  return model ? std::vector<std::string>{"ActivityMergePass", getSubActivityResPath()} : std::vector<std::string>();
}

void MergeActivity::checkSaveData() {
  if (model) model->checkSave();
}

void MergeActivity::release() {
  EventManager::Instance().RemoveListener(EventKeys::OnPurchaseFinish, this, &MergeActivity::onMultiTierStatusChange);
  closeRun();
  ActivityManager::Instance().resetMergeActivityId();
}

void MergeActivity::openActivityMain(Callback closed, const std::string&) {
  MergeMainPopupController::CreateAndPopup(std::move(closed));
}

void MergeActivity::finishActivity() {
  LogManager::Instance().logMergeEnd(_activityId, writeJson(leftItems(false)));
  model->finish = 1;
  model->deleteLocalData();
  ActivityManager::Instance().resetMergeActivityId();
  tell(ActivityIconGone(_activityId));
}

Ref<MergeActivity> MergeActivity::getActivity() {
  return ActivityManager::Instance().get<MergeActivity>(int(ActivityType::Merge));
}

Ref<MergeActivity> MergeActivity::getFinishActivity() {
  for (ActivityBase* activity : ActivityManager::Instance().getActivityMap()) {
    auto* merge = dynamic_cast<MergeActivity*>(activity);
    if (merge && merge->isOpen() && merge->activityTimeOver()) return merge;
  }
  return nullptr;
}

std::shared_ptr<const Atlas> MergeActivity::getActivityAtlas() {
  if (!_spriteAtlas)
    _spriteAtlas = ResManager::Instance()->LoadActivitySpriteAtlas(getActivityRootPath(), "activityAtlas");
  return _spriteAtlas;
}

std::shared_ptr<const Sprite> MergeActivity::getMergeIcon(int mergeId, bool) {
  auto atlas = getActivityAtlas();
  return atlas ? atlas->find(format("merge_item_{0}", mergeId)) : nullptr;
}

// --- what levels tell ---

void MergeActivity::addWinTimes() {
  if (isOpen()) model->totalWin += 1;
}
void MergeActivity::addFailTimes() {
  if (isOpen()) model->totalFail += 1;
}
void MergeActivity::addReviveTimes() {
  if (isOpen()) model->totalRevive += 1;
}

// --- side offers ---

const std::vector<MergePassData>* MergeActivity::getPassCfg(int passType, int index) const {
  const auto& schedule = config().schedule(passType);
  return index < 0 || size_t(index) >= schedule.size() ? nullptr : &schedule[size_t(index)].passCfg;
}

const std::vector<MergeMultiTiersData>* MergeActivity::getMultiTierCfg() const {
  const auto& schedule = config().schedule(model->multiTierType);
  int index = model->multiTierActivityIndex;
  return index < 0 || size_t(index) >= schedule.size() ? nullptr : &schedule[size_t(index)].multiTierCfg;
}

int64_t MergeActivity::offerLeftTime(int type, int index) const {
  const auto& schedule = config().schedule(type);
  if (index < 0 || size_t(index) >= schedule.size()) return 0;
  const ProductsScheduleData& offer = schedule[size_t(index)];
  return model->startTime + offer.startTime + offer.duration - TimeUtil::getTimeStampUTC();
}
int64_t MergeActivity::getPassActLeftTime() const { return offerLeftTime(model->passType, model->passActivityIndex); }
int64_t MergeActivity::getMultiActLeftTime() const {
  return offerLeftTime(model->multiTierType, model->multiTierActivityIndex);
}

/// An order may come after the pass has ended: then it pays with what the event still owes.
bool MergeActivity::buyPass() {
  ModelValue<bool>& isPaid = model->passActivityIndex < 0 ? model->lastIsPayPass : model->isPayPass;
  if (isPaid) return false;
  isPaid = true;
  model->checkSave();
  return true;
}

void MergeActivity::claimPassStep(int mergeId, bool isFree) {
  (isFree ? model->passFreeList : model->passPayList).Add(mergeId);
  model->checkSave();
}

int MergeActivity::getPassUnClaimRewardCount() const {
  const auto* rows = getPassCfg(model->passType, model->passActivityIndex);
  int waiting = 0;
  for (const MergePassData& row : rows ? *rows : std::vector<MergePassData>()) {
    if (!IsUnlockItemId(row.mergeId)) continue;
    waiting += !model->passFreeList.Contains(row.mergeId);
    waiting += model->isPayPass && !model->passPayList.Contains(row.mergeId);
  }
  return waiting;
}

void MergeActivity::onMultiTierStatusChange(const PurchaseEventParam& purchase) {
  if (!isOpen()) return;
  const auto* tiers = getMultiTierCfg();
  size_t next = size_t(model->multiTierCurIndex.get());
  if (!tiers || next >= tiers->size() || !(*tiers)[next].data || (*tiers)[next].data->id != purchase.productId) return;
  model->multiTierCurIndex += 1;
  model->multiTierFinish = model->multiTierCurIndex >= model->multiTierAmount;
  model->checkSave();
}

// --- what is owed at the end ---

std::vector<Item> MergeActivity::getPassUnClaimReward(int& count) const {
  count = 0;
  std::vector<Item> rewards;
  const auto* rows = getPassCfg(model->lastPassType, model->lastPassActivityIndex);
  auto add = [&](const std::vector<Item>& items) {
    ++count;
    std::ranges::copy_if(items, std::back_inserter(rewards),
                         [](const Item& item) { return item.itemType != ItemType::MergePiece; });
  };
  for (const MergePassData& row : rows ? *rows : std::vector<MergePassData>()) {
    if (!IsUnlockItemId(row.mergeId)) continue;
    if (!model->lastPassFreeList.Contains(row.mergeId)) add(row.normalReward);
    if (model->lastIsPayPass && !model->lastPassPayList.Contains(row.mergeId)) add(row.passReward);
  }
  return rewards;
}

std::vector<Item> MergeActivity::getUnClaimReward() const {
  std::vector<Item> rewards;
  auto add = [&](const std::vector<Item>& items, bool withPieces = true) {
    std::ranges::copy_if(items, std::back_inserter(rewards),
                         [&](const Item& item) { return withPieces || item.itemType != ItemType::MergePiece; });
  };
  auto addReward = [&](int itemId) {
    std::vector<Item> held = GetItemReward(config().itemData(itemId).rewards);
    if (!held.empty()) add({held.front()});
  };
  for (int i = 0; i < model->itemList.Count(); ++i) {
    MergeItemPointer item = model->itemList[i];
    if (item && item->type == eMergeItemType::Reward && item->status == eMergeItemStatus::Free && isAreaOpen(i))
      addReward(item->itemId);
  }
  for (const MergePackageElement& element : model->packageList) {
    if (auto* id = std::get_if<int>(&element); id && GetItemType(*id) == eMergeItemType::Reward) addReward(*id);
  }
  int passRows = 0;
  add(getPassUnClaimReward(passRows));

  const auto& pages = config().chartCfg;
  size_t pieces = 0, found = 0;
  for (size_t i = 0; i + 1 < pages.size(); ++i) {
    const MergeActivityChartData& page = pages[i];
    auto claimedList = model->chartDic.Item(page.id);
    size_t claimed = claimedList ? size_t(claimedList->Count()) : 0, unclaimed = 0;
    for (int id : page.items) {
      if (!IsUnlockItemId(id) || model->isChartItemClaimed(page.id, id)) continue;
      ++unclaimed;
      if (!config().list_reward.empty()) add({config().list_reward.front()});
    }
    bool isFull = claimed + unclaimed >= page.items.size();
    if (isFull && !model->chartRewardsClaim.Contains(page.id)) add(page.rewards, false);
    pieces += page.items.size(), found += claimed + unclaimed;
  }
  if (!pages.empty() && pieces > 0 && found >= pieces && !model->chartRewardsClaim.Contains(pages.back().id))
    add(pages.back().rewards);
  return GameUtil::mergeItems(rewards);
}

int MergeActivity::coinsFor(const Item& pieces) const {
  const MergeActivityItemData* row = config().getOneItemData(pieces.itemId);
  return row && row->rewards.size() > 1 ? row->rewards[1] * pieces.itemCount : 0;
}

// --- reports ---

void MergeActivity::count(Dic<int, int>& counts, int key, int more) {
  int before = 0;
  counts.TryGetValue(key, before);
  counts.SetItem(key, before + more);
}

void MergeActivity::addGetRewards(const Item& item) { count(model->totalRewards, int(item.itemType), item.itemCount); }

void MergeActivity::addUsedItem(int itemId) {
  constexpr int LastOfMainLine = 199;
  if (itemId <= LastOfMainLine) count(model->usedItems, itemId % 100, 1);
}

std::string MergeActivity::getRewardKey(ItemType itemType) {
  switch (itemType) {
    case ItemType::Coin:
      return "c";
    case ItemType::AddHole:
      return "d";
    case ItemType::Cleaner:
      return "b";
    case ItemType::Hammer:
      return "h";
    default:
      return itemTypeName(itemType);
  }
}

/// Pieces of the main line that wait in the package: by level, or all as one.
Json MergeActivity::leftItems(bool perLevel) const {
  std::map<int, int> counts;
  for (const MergePackageElement& element : model->packageList) {
    auto* id = std::get_if<int>(&element);
    if (id && *id >= MergeMainLine && *id < 200) ++counts[perLevel ? *id % 100 : 1];
  }
  Json json = Json::object();
  for (auto [key, amount] : counts) json[std::to_string(key)] = amount;
  return json;
}

void MergeActivity::sendMergeNewItemEvent(int itemId) const {
  MergeItemId id(itemId);
  bool isTold = id.variety == 2 ? itemId > 205 : id.variety == 1 ? itemId == 102 || itemId > 108 : itemId == 5001;
  if (!isTold) return;
  Json used = Json::object(), rewards = Json::object();
  if (config().play_type == eMergePlayType::Dig) {
    used["1"] = model->rakeUsedTimes.get();
  } else if (config().play_type == eMergePlayType::AreaLock) {
    used["1"] = model->creator1TotalCostCount.get();
  } else {
    for (const auto& [level, amount] : model->usedItems) used[std::to_string(level)] = amount;
  }
  for (const auto& [kind, amount] : model->totalRewards) rewards[getRewardKey(ItemType(kind))] = amount;
  LogManager::Instance().logMergeNewItemEvent(_activityId, itemId, writeJson(used), writeJson(leftItems(true)),
                                              model->totalWin, model->totalFail, model->totalRevive,
                                              writeJson(rewards));
}
