/*
 * Turns keys won in levels into rewards, section by section. Keys come in through `takeKeys`,
 * which adds them both to the saved count and to `winCacheParam2`, those the home screen has yet
 * to show. Two indices track progress: `_collectRewardIndex` moves on when a section is full, and
 * the record's `collectRewardIndex` catches up when the rewards are taken. What lies between them
 * is owed, so sections must be completed before `takeRewards` runs, both for the popup and for a
 * window that has closed.
 */
#include "activities/collect/collect_activity.h"

#include "activities/activity_manager.h"
#include "activities/collect/collect_popups.h"
#include "activities/record_bounds.h"
#include "assets/res_manager.h"
#include "foundation/time_util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "ui/widgets/reward_items.h"

CollectActivity* CollectActivity::getActivity() {
  return ActivityManager::Instance().get<CollectActivity>(ActivityType::COLLECT);
}

void CollectActivity::cacheWinInfo(int keyCount) {
  if (CollectActivity* activity = getActivity()) activity->takeKeys(keyCount);
}

int CollectActivity::levelWon(const WonLevel& won) {
  if (!isOpen()) return 0;
  takeKeys(won.keys);
  return won.keys;
}

Ref<Object> CollectActivity::createCollectRewardItem(const std::vector<Item>& items, Object& parent) {
  if (items.empty()) return nullptr;
  if (items.size() > 1) {
    auto box = RewardItemController::createRewardBox(parent, {ItemType::Box, 1, 1}, items, "_big");
    return box ? &box->object() : nullptr;
  }
  auto reward = RewardItemController::createRewardItem(parent, items[0], "_big");
  if (!reward) return nullptr;
  reward->rewardImage->takesHits = false;
  return &reward->object();
}

// --- its run ---

void CollectActivity::initActivityData() {
  findRecord([this] {
    // The old count is zeroed before `takeKeys` saves, so the next start can't add the same keys
    // again.
    takeKeys(std::exchange(_activityData->winCacheParam1, 0));  // earlier versions left them to the home screen
    if (!_activityData->isPast()) return false;
    payTheRest();
    return true;
  });
  if (_activityData) return;
  beginRecord();
  if (!_activityData) return;
  _activityData->status = 0;
  saveToLocal();
}

/// Until the first window of the week, a short hunt leads up to it.
ActivityWindow CollectActivity::nextWindow() const {
  const ActivityWindow window = initActivityTime();
  const int64_t now = TimeUtil::getTimeStampUTC();
  // If the window starts on Friday, Wednesday gets a run from now until that start. A window whose
  // start is behind is returned as it is, even when it has ended.
  return window.isNow || window.startTime <= now ? window : ActivityWindow{now, window.startTime, 0, true};
}

/// The window closed before the home screen could pay what had been won in it.
void CollectActivity::payTheRest() {
  _activityData->winCacheParam2 = 0;
  completeSections();
  takeRewards()->give();
}

void CollectActivity::mendRecord(ActivityData& record) const {
  // A variant without sections falls back to the plain list before the index is checked against
  // its size.
  if (sectionsOf(record).empty()) record.rewardListIndex = 0;
  const int sections = int(sectionsOf(record).size());
  if (within(record.collectRewardIndex, 0, sections, -1) < 0) record.collectRewardIndex = record.collectCount = 0;
  // Worked out anew from the paid index: if the game ended after the last section filled but
  // before it was paid, the run counts as unfinished and its keys can still be paid.
  record.finish = record.collectRewardIndex >= sections;
  for (int* keys : {&record.collectCount, &record.winCacheParam1, &record.winCacheParam2}) *keys = std::max(*keys, 0);
}

void CollectActivity::setActivityData(std::shared_ptr<ActivityData> data) {
  // Starts at the paid index, so sections that were full but unpaid are completed again from the
  // saved keys.
  _collectRewardIndex = data ? data->collectRewardIndex : 0;
  if (data) _collectItems = sectionsOf(*data);
  ActivityBase::setActivityData(std::move(data));
}

std::vector<CollectItem> CollectActivity::sectionsOf(const ActivityData& record) const {
  const char* variant = record.rewardListIndex == 1 ? "_pet" : "";
  const Json table = ResManager::Instance()->LoadJsonConfig("collectReward");
  return CommonExtensionMethods::ToArray<CollectItem>(memberOf(table, _collectReward + variant));
}

/// Once the player has seen it begin, it stays open, though the level that opens it may rise.
bool CollectActivity::isRunOpen() const {
  if (!isKnownVersion() || !_activityData) return false;
  if (_activityData->status == 0 && !isLevelReached()) return false;
  // False as soon as the last section is full, even while its reward is still unpaid.
  return _activityData->isOpen() && _collectRewardIndex < int(_collectItems.size());
}

// --- the sections ---

const CollectItem* CollectActivity::getCurrentSectionItem() const {
  if (_collectItems.empty()) return nullptr;
  return &_collectItems[std::min(size_t(_collectRewardIndex), _collectItems.size() - 1)];
}

int CollectActivity::getCollectMax(int index) const {
  if (_collectItems.empty()) return 0;
  return _collectItems[std::min(size_t(index < 0 ? _collectRewardIndex : index), _collectItems.size() - 1)]
      .collectCount;
}

int CollectActivity::getCollectCount() const {
  if (!_activityData) return 0;
  return _collectRewardIndex < int(_collectItems.size()) ? _activityData->collectCount : getCollectMax();
}

int CollectActivity::getCollectLeftCount(int index) const {
  if (!_activityData) return 0;
  if (index < 0) index = _collectRewardIndex;
  // Past the last section this is that section's full size, not a remainder; `takeRewards` then
  // stores it as the count.
  if (index >= int(_collectItems.size())) return getCollectMax(index);
  int left = _activityData->collectCount;
  for (int i = _activityData->collectRewardIndex; i < index; ++i) left -= getCollectMax(i);
  return std::max(left, 0);
}

int CollectActivity::getLastItemGold() const {
  for (size_t i = _collectItems.size(); i-- > 0;) {
    for (const Item& item : _collectItems[i].items) {
      if (item.itemType == ItemType::Coin) return item.itemCount;
    }
  }
  return 0;
}

bool CollectActivity::hasSectionReward() const {
  return isOpen() && _activityData->collectCount >= getCollectMax(_activityData->collectRewardIndex);
}

// --- what happens ---

void CollectActivity::takeKeys(int count) {
  if (count <= 0) return;
  // Raised before `updateCollectCount`, whose save then writes both numbers together.
  _activityData->winCacheParam2 += count;
  updateCollectCount(count);
}

void CollectActivity::updateCollectCount(int more) {
  _activityData->collectCount += more;
  saveToLocal();
}

void CollectActivity::clearCacheWinInfo() {
  if (!_activityData) return;
  _activityData->winCacheParam2 = 0;
  saveToLocal();
}

void CollectActivity::addCollectIndex() {
  // Only the step past the last section is saved here; earlier ones live in memory until the
  // rewards are taken.
  if (++_collectRewardIndex < int(_collectItems.size())) return;
  _activityData->finish = 1;
  saveToLocal();
}

void CollectActivity::completeSections() {
  // The loop below subtracts from the full count, which is right only while both indices are
  // equal. Run again later, it would spend the same keys on further sections.
  if (_collectRewardIndex > _activityData->collectRewardIndex) return;  // the home screen has shown them fill
  // With 35 keys and sections of 10, 20 and 30, 25 and then 5 are left, so two fill; the third
  // would need 25 more.
  int left = _activityData->collectCount;
  while (_collectRewardIndex < int(_collectItems.size()) && (left -= getCollectMax()) >= 0) addCollectIndex();
}

std::vector<Item> CollectActivity::getRewardItems() const {
  std::vector<Item> items;
  for (int i = _activityData->collectRewardIndex; i < _collectRewardIndex; ++i) {
    const std::vector<Item>& more = _collectItems[size_t(i)].items;
    items.insert(items.end(), more.begin(), more.end());
  }
  return items;
}

/// The rewards of all full sections, which count as paid from now on.
std::shared_ptr<OwedReward> CollectActivity::takeRewards() {
  const std::vector<Item> items = getRewardItems();
  // Must come before the paid index moves, because the keys spent are summed from there. In the
  // same example 35 - 10 - 20 leaves 5; afterwards nothing would be subtracted and 35 would stay.
  _activityData->collectCount = getCollectLeftCount();
  _activityData->collectRewardIndex = _collectRewardIndex;
  return owe(items, _activityName, std::to_string(_collectRewardIndex));
}

void CollectActivity::showRewardPopup(std::function<void()> callback) {
  completeSections();
  CollectActivityRewardController::createAndPopup(takeRewards(), std::move(callback));
}
