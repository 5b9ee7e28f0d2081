#include "activities/merge/merge_model.h"

#include "foundation/event_manager.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"

namespace {

void fill(ObservableList<int>& list, const ObservableList<int>& from) { list.copy(&from.items()); }

bool holds(const std::vector<Item>& items, ItemType kind) {
  return std::ranges::count(items, kind, &Item::itemType) > 0;
}

}  // namespace

MergeActivityModel::MergeActivityModel(const Json& activityConfig, bool isRecoverLocalData) {
  Config = MergeActivityData::load(activityConfig);
  begin(isRecoverLocalData);
  if (!isLoadLocalCacheSucc) {
    firstStart();
  } else if (itemList.Count() != rows() * columns()) {
    initItemList();  // a board of another size could not be played
  }
  track();
  if (passActivityIndex != -1) copyPassToLast();
  checkSubActivityStatus();
  applyOnceOnlyRewards();
  mendPackage();
}

void MergeActivityModel::track() {
  for (Dic<int, int>* counts : {&totalLevelDic, &usedItems, &totalRewards}) _dirtyTracker.TrackDictionary(*counts);
  for (Dic<int, IntList>* lists : {&unlockItemIdDic, &chartDic}) _dirtyTracker.TrackDictionary(*lists);
  _dirtyTracker.TrackList(itemList);
  _dirtyTracker.TrackList(packageList);
  for (ObservableList<int>* list : {&cacheCollect, &ratioLoopList, &creator2RewardList, &chartRewardsClaim,
                                    &passFreeList, &passPayList, &lastPassFreeList, &lastPassPayList})
    _dirtyTracker.TrackList(*list);
}

// --- a new board ---

void MergeActivityModel::firstStart() {
  for (size_t i = Config->origin_package.size(); i-- > 0;) packageList.Push(Config->origin_package[i]);
  initItemList();
  initBlockList();
  if (Config->play_type == eMergePlayType::AreaLock) {
    packageList.Clear();
    creator1RestCount = int(Config->origin_package.size());
    creator1Level = 1;
    ratioLoopList.copy(std::make_unique<std::vector<int>>(3, 0).get());
  } else if (Config->play_type == eMergePlayType::Dig) {
    curLevel = 1;
    int rakes = 0;
    packageList.RemoveAll([&](const MergePackageElement& element) {
      const int* id = std::get_if<int>(&element);
      bool isRake = id && Config->itemData(*id).type == eMergeItemType::Rake;
      rakes += isRake;
      return isRake;
    });
    rakeAmount = rakes;
  }
}

void MergeActivityModel::initItemList() {
  itemList.Clear();
  if (curStage == 0 && Config->stage_amount > 0) curStage = 1;
  size_t stage = size_t(std::max(curStage.get() - 1, 0));
  const std::vector<int>& ids = curStage > 0 ? Config->list_origin_item.at(stage) : Config->origin_item;
  const std::vector<int>& states = curStage > 0 ? Config->list_origin_status.at(stage) : Config->origin_status;
  for (size_t i = 0; i < ids.size(); ++i) {
    if (ids[i] == 0) {
      itemList.Add(nullptr);
    } else {
      AddNormalItemVoInList(ids[i], -1)->status = eMergeItemStatus(states.at(i));
    }
  }
}

MergeItemPointer MergeActivityModel::AddNormalItemVoInList(int itemId, int blockIndex) {
  auto item = std::make_shared<MergeOneItemVo>();
  item->itemId = itemId;
  if (itemId == MergeTestItem) {
    item->type = eMergeItemType::Test;
  } else {
    const MergeActivityItemData& row = Config->itemData(itemId);
    item->type = row.type;
    item->curCreateList = row.drawContent();
    if (!row.rewards_list.empty()) {
      item->remainingDigs = int(row.rewards_list.size());
      const std::vector<int>& first = row.rewards_list.front();
      item->curCreateList.insert(item->curCreateList.end(), first.begin(), first.end());
    }
  }
  blockIndex < 0 ? itemList.Add(item) : itemList.SetItem(blockIndex, item);
  return item;
}

void MergeActivityModel::initBlockList() {
  if (Config->play_type != eMergePlayType::AreaLock) return;
  for (size_t i = 0; i < Config->origin_area_lock.size(); ++i) {
    int group = Config->origin_area_lock[i];
    areaList.push_back({.index = int(i),
                        .group = group,
                        .unlockId = group > 0 ? Config->area_unlock_aim.at(size_t(group - 1)) : 0,
                        .status = eMergeAreaStatus(std::min(group, 2))});
  }
}

void MergeActivityModel::mendPackage() {
  auto isNothing = [](const MergePackageElement& element) {
    if (auto* id = std::get_if<int>(&element)) return *id == 0;
    if (auto* item = std::get_if<MergeItemPointer>(&element)) return !*item;
    return true;
  };
  if (std::ranges::any_of(packageList, isNothing)) packageList.RemoveAll(isNothing);
}

// --- digging ---

void MergeActivityModel::AddPoint(int point) {
  if (isMaxLevel) return;
  int points = curLevelCollectedPoints + point, levels = int(Config->mergeCollectDatas.size());
  int needed = Config->mergeCollectDatas.at(size_t(curLevel - 1)).score;
  if (points < needed) {
    curLevelCollectedPoints = points;
  } else if (curLevel >= levels) {
    curLevelCollectedPoints = needed;
    isMaxLevel = true;
  } else {
    curLevelCollectedPoints = points - needed;
    curLevel += 1;
  }
}

void MergeActivityModel::ChangeRakeAmount(int amount) {
  if (rakeAmount + amount < 0) return;
  if (amount == -1) rakeUsedTimes += 1;
  rakeAmount += amount;
  EventManager::Instance().TriggerEvent(EventKeys::MergeDigChangeRakeAmount);
}

void MergeActivityModel::UpdateIsClearAllDigItem() {
  if (isClearAllDigItem) return;
  isClearAllDigItem = std::ranges::none_of(
      itemList, [](const MergeItemPointer& item) { return item && item->type == eMergeItemType::Dig; });
}

// --- the album ---

ObservableList<int>& MergeActivityModel::getChartItem(int chartId) {
  if (!chartDic.Item(chartId)) chartDic.SetItem(chartId, std::make_shared<ObservableList<int>>());
  return *chartDic.Item(chartId);
}

bool MergeActivityModel::isChartItemClaimed(int chartId, int mergeId) const {
  IntList claimed = chartDic.Item(chartId);
  return claimed && claimed->Contains(mergeId);
}

// --- side offers ---

bool MergeActivityModel::isScheduleOpen(int type, int index) const {
  const auto& schedule = Config->schedule(type);
  if (index < 0 || size_t(index) >= schedule.size()) return false;
  int64_t begins = startTime + schedule[size_t(index)].startTime, now = TimeUtil::getTimeStampUTC();
  return begins < now && now < begins + schedule[size_t(index)].duration;
}

int MergeActivityModel::openRow(int type, bool pass) const {
  const auto& schedule = Config->schedule(type);
  for (int i = 0; i < int(schedule.size()); ++i) {
    const ProductsScheduleData& offer = schedule[size_t(i)];
    if ((pass ? offer.isPass() : offer.isMultiTier()) && isScheduleOpen(type, i)) return i;
  }
  return -1;
}

void MergeActivityModel::checkSubActivityStatus() {
  if (passType == 0 || !isScheduleOpen(passType, passActivityIndex)) assignPassActivity();
  if (multiTierType == 0 || !isScheduleOpen(multiTierType, multiTierActivityIndex)) assignMultiTierActivity();
}

void MergeActivityModel::copyPassToLast() {
  lastPassType = passType, lastPassActivityIndex = passActivityIndex, lastIsPayPass = isPayPass;
  fill(lastPassFreeList, passFreeList);
  fill(lastPassPayList, passPayList);
}

void MergeActivityModel::assignPassActivity() {
  if (passActivityIndex != -1) copyPassToLast();
  passType = ProfileManager::Instance().isPayer() ? 2 : 1;
  passActivityIndex = openRow(passType, true);
  passFreeList.Clear();
  passPayList.Clear();
  isPayPass = false;
  passPopTime = 0;
}

void MergeActivityModel::assignMultiTierActivity() {
  multiTierType = ProfileManager::Instance().isPayer() ? 2 : 1;
  multiTierActivityIndex = openRow(multiTierType, false);
  multiTierPopTime = 0;
  multiTierCurIndex = 0;
  if (multiTierActivityIndex != -1)
    multiTierAmount = int(Config->schedule(multiTierType)[size_t(multiTierActivityIndex.get())].multiTierCfg.size());
  multiTierFinish = false;
}

// --- rewards that are given once ---

void MergeActivityModel::rememberOnceOnlyRewards() {
  const ProfileManager& player = ProfileManager::Instance();
  auto first = [](const std::vector<Item>& items, ItemType kind) -> const Item* {
    auto found = std::ranges::find(items, kind, &Item::itemType);
    return found == items.end() ? nullptr : &*found;
  };
  claimFrameOnce = 0, claimAvatarOnce = 0;
  for (const MergeActivityChartData& page : Config->chartCfg) {
    const Item* frame = first(page.rewards, ItemType::AvatarFrame);
    if (!frame) continue;
    claimFrameOnce = player.hasAvatarFrame(frame->itemId) ? 1 : 0;
    break;
  }
  for (const ProductsScheduleData& offer : Config->products_schedule_iap) {
    for (const MergePassData& row : offer.passCfg) {
      const Item* avatar = first(row.passReward, ItemType::Avatar);
      if (!avatar) continue;
      claimAvatarOnce = player.hasAvatarIcon(avatar->itemId) ? 1 : 0;
      return applyOnceOnlyRewards();
    }
  }
  applyOnceOnlyRewards();
}

void MergeActivityModel::applyOnceOnlyRewards() {
  if (claimFrameOnce == 1) {
    for (MergeActivityChartData& page : Config->chartCfg) {
      if (holds(page.rewards, ItemType::AvatarFrame) && !page.rewards_no_frame.empty())
        page.rewards = page.rewards_no_frame;
    }
  }
  if (claimAvatarOnce != 1) return;
  for (ProductsScheduleData& offer : Config->products_schedule_iap) {
    for (MergePassData& row : offer.passCfg) {
      if (holds(row.passReward, ItemType::Avatar) && !row.passRewardNoAvatar.empty())
        row.passReward = row.passRewardNoAvatar;
    }
  }
}
