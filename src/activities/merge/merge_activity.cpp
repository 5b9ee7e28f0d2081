/*
 * Carries a merge event from its opening to its end. `onInit` opens or resumes a run and builds
 * the board over its model; moves made through the class then change that board, after which
 * `tellWhatHappened` passes the news to the event bus. Levels feed in counters and won pieces.
 * When the time is over, the rewards still owed are added up from the board, the package, the pass
 * and the album, and `finishActivity` closes the run.
 */
#include "activities/merge/merge_activity.h"

#include "activities/activity_manager.h"
#include "analytics/log_manager.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "foundation/happenings.h"
#include "foundation/logging.h"
#include "ui/widgets/tips.h"

// --- its life ---

void MergeActivity::onInit(const Json& activityConfig) {
  ActivityCustom::onInit(activityConfig);
  bool hasPass = false;  // of an event that ended while the phone's clock was wrong
  // Besides answering, this notes a paid pass of a run that is finished although its time isn't
  // out. The note outlives the check and is put into the model further down.
  auto isOver = [&] {
    hasPass |= isFinished() && !isTimeOut() && (model->isPayPass || model->lastIsPayPass);
    return !isOpen();
  };
  if (!openRun(isOver, [&] { return std::make_shared<MergeActivityModel>(activityConfig, true); })) return;
  // The board works on the model directly, so it is built only once `openRun` has settled which
  // model that is. `board()` and the moves need it and must not be used before.
  _play.emplace(*model);
  if (!model->isLoadLocalCacheSucc) model->rememberOnceOnlyRewards();
  model->checkSubActivityStatus();  // the offers count from the start
  if (hasPass) model->isPayPass = true;
  if (!model->isLoadLocalCacheSucc) {
    Json history = parseJson(LocalStorage::GetString("merge_history", "{}"));
    // Text that parses to something other than an object can't be indexed by theme, so it gives
    // way to an empty one. Only a run that wasn't loaded from the phone counts: a theme stored
    // with open_count 2 is written back with 3.
    if (!history.is_object()) history = Json::object();
    Json& record = history[config().theme];
    record = {{"open_count", readInteger(record, "open_count") + 1}, {"open_time", model->startTime.get()}};
    LocalStorage::SetString("merge_history", writeJson(history));
  }
  _activityRootPath = _activityName;
  takeWonPieces();  // the game has ended before the home screen could show them
  for (const MergeActivityChartData& page : config().chartCfg)
    _chartItemIds.insert(page.items.begin(), page.items.end());
  EventManager::Instance().AddListener(EventKeys::OnPurchaseFinish, this, &MergeActivity::onMultiTierStatusChange);
}

bool MergeActivity::checkNewActivityValid() {
  const ActivityWindow window = ActivityWindow::ofMergeEvent(_activityId);
  model->startTime = window.startTime, model->endTime = window.endTime;
  return window.isNow && isLevelReached();
}

// A run that was started stays open after its time, so that its rewards can still be paid; one
// that wasn't started needs the level and time left. Finished runs and those whose window lies
// ahead are closed either way.
bool MergeActivity::isRunOpen() const {
  if (!model || model->finish == 1) return false;
  if (ActivityWindow{model->startTime, model->endTime}.liesAhead()) return false;
  return isStart() || (isLevelReached() && !isTimeOut());
}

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
  if (!isFinished()) ActivityCustom::release();  // else its run was left then
  ActivityManager::Instance().resetMergeActivityId();
}

void MergeActivity::finishActivity() {
  LogManager::Instance().logMergeEnd(_activityId, writeJson(leftItems(false)));
  // From here `isRunOpen` says no, and `getFinishActivity` passes over this event.
  model->finish = 1;
  model->endSaving();
  SavedRuns::leave(MergeActivityModel::key());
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

int MergeActivity::levelWon(const WonLevel& won) {
  if (!isOpen()) return 0;
  model->totalWin += 1;
  keepWonPieces(won.mergePieces);
  return int(won.mergePieces.size());
}
void MergeActivity::levelLost(LevelLoss how) {
  if (how == LevelLoss::Failed && isOpen()) model->totalFail += 1;
}
void MergeActivity::addReviveTimes() {
  if (isOpen()) model->totalRevive += 1;
}

void MergeActivity::onMultiTierStatusChange(const PurchaseEventParam& purchase) {
  if (isOpen()) offers().onMultiTierStatusChange(purchase);
}

// --- moves ---

void MergeActivity::tellWhatHappened() {
  // There is one overload for each kind of happening: a new kind in the variant doesn't compile
  // until it gets its own here.
  struct ToBus {
    EventManager& bus = EventManager::Instance();
    void operator()(const MergeGetNewItemEvent& found) { bus.TriggerEvent(EventKeys::MergeGetNewItemEvent, found); }
    void operator()(const MergeCreateNewItemEvent& made) { bus.TriggerEvent(EventKeys::MergeCreateNewItemEvent, made); }
    void operator()(const MergeDigItemDigUsedUpEvent& dug) { bus.TriggerEvent(EventKeys::MergeDigItemDigUsedUp, dug); }
    void operator()(MergePackageChanged) { bus.TriggerEvent(EventKeys::MergeRefreshPackgeVisibleEvent); }
    void operator()(MergeRakesChanged) { bus.TriggerEvent(EventKeys::MergeDigChangeRakeAmount); }
    void operator()(MergeStageBegins) { bus.TriggerEvent(EventKeys::MergeEnterNextStageEvent); }
  };
  model->touch();
  for (const MergeHappening& happening : _play->happened()) std::visit(ToBus(), happening);
}

bool MergeActivity::UseOneItem(int index) {
  using Tap = MergePlay::Tap;
  static constexpr std::pair<Tap, const char*> Reasons[] = {{Tap::NeedKey, "merge_need_key"},
                                                            {Tap::BoardFull, "merge_tips_board_full"},
                                                            {Tap::NoRake, "merge_dig_not_enough_tips"},
                                                            {Tap::GeneratorFull, "merge_tips_item2_gen_claim"}};
  // Outcomes without a row in the table, such as `Tap::Nothing`, give the player no tip.
  const Tap tap = tapOneItem(index);
  for (auto [reason, text] : Reasons) {
    if (tap == reason) TipsController::showBlackTips(LocaleManager::L(text));
  }
  return tap == Tap::Done || tap == Tap::NextStage;
}

std::vector<Item> MergeActivity::GetItemReward(const std::vector<int>& reward) {
  std::vector<Item> items;
  // The list holds pairs of type and amount: {1, 50, 3, 2} becomes 50 of type 1 and 2 of type 3. A
  // last number without a partner is dropped, and an empty list gives nothing.
  for (size_t i = 0; i + 1 < reward.size(); i += 2) items.emplace_back(ItemType(reward[i]), reward[i + 1]);
  return items;
}

// --- what is owed at the end ---

namespace {

std::vector<Item> withoutPieces(std::vector<Item> items) {
  std::erase_if(items, [](const Item& item) { return item.itemType == ItemType::MergePiece; });
  return items;
}

void append(std::vector<Item>& all, const std::vector<Item>& more) { all.insert(all.end(), more.begin(), more.end()); }

}  // namespace

// This must only add up and not mark anything as paid, because `hasUnClaimReward` runs it just to
// look.
std::vector<Item> MergeActivity::getUnClaimReward() const {
  int passRows = 0;
  std::vector<Item> rewards = unclaimedOfBoard();
  append(rewards, offers().getPassUnClaimReward(passRows));
  append(rewards, unclaimedOfAlbum());
  return GameUtil::mergeItems(rewards);
}

/// Presents that nobody has opened, on the board and in the package, and the dig's chests that are full.
std::vector<Item> MergeActivity::unclaimedOfBoard() const {
  std::vector<Item> rewards = board().levelGifts();
  auto open = [&](int itemId) {
    // A present pays the first pair of its row; further pairs don't count here.
    const std::vector<Item> held = GetItemReward(config().itemData(itemId).rewards);
    if (!held.empty()) rewards.push_back(held.front());
  };
  for (int i = 0; i < int(model->itemList.size()); ++i) {
    const MergeItemPointer& item = model->itemList[size_t(i)];
    // Presents that are still frozen or exposed, or lie in an area that hasn't opened, aren't
    // owed.
    if (item && item->type == eMergeItemType::Reward && item->status == eMergeItemStatus::Free &&
        board().isAreaIndexUnlockWtithIndex(i))
      open(item->itemId);
  }
  for (const MergePackageElement& element : model->packageList) {
    // Elements that hold a whole item instead of an id are passed over.
    if (auto* id = std::get_if<int>(&element); id && board().GetItemType(*id) == eMergeItemType::Reward) open(*id);
  }
  return rewards;
}

std::vector<Item> MergeActivity::unclaimedOfAlbum() const {
  std::vector<Item> rewards;
  const auto& pages = config().chartCfg;
  size_t pieces = 0, found = 0;
  // The last page is left out: it stands for the whole album and is settled after the loop.
  // Writing `i + 1` keeps an album without pages from wrapping below zero.
  for (size_t i = 0; i + 1 < pages.size(); ++i) {
    const MergeActivityChartData& page = pages[i];
    auto claimedList = model->chartDic.Item(page.id);
    size_t claimed = claimedList ? size_t(claimedList->Count()) : 0, unclaimed = 0;
    for (int id : page.items) {
      if (!board().IsUnlockItemId(id) || model->isChartItemClaimed(page.id, id)) continue;
      ++unclaimed;
      if (!config().list_reward.empty()) rewards.push_back(config().list_reward.front());
    }
    // Unclaimed pieces count towards a full page. With 8 pieces, 5 claimed and 3 found, 5 + 3
    // reaches 8 and the page's rewards are owed, unless they were claimed before.
    const bool isFull = claimed + unclaimed >= page.items.size();
    if (isFull && !model->chartRewardsClaim.Contains(page.id)) append(rewards, withoutPieces(page.rewards));
    pieces += page.items.size(), found += claimed + unclaimed;
  }
  // `pieces` above zero proves that the loop ran, so `pages.back()` exists.
  if (pieces > 0 && found >= pieces && !model->chartRewardsClaim.Contains(pages.back().id))
    append(rewards, pages.back().rewards);
  return rewards;
}

int MergeActivity::coinsFor(const Item& pieces) const {
  const MergeActivityItemData* row = config().getOneItemData(pieces.itemId);
  // A row with rewards {1, 20} makes 3 pieces worth 60. Pieces without a row, or with fewer than
  // two numbers in it, are worth 0.
  return row && row->rewards.size() > 1 ? row->rewards[1] * pieces.itemCount : 0;
}

// --- reports ---

void MergeActivity::addGetRewards(const Item& item) {
  int before = 0;
  model->totalRewards.TryGetValue(int(item.itemType), before);
  model->totalRewards.SetItem(int(item.itemType), before + item.itemCount);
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
    // Provided none is below `MergeMainLine`, 103, 103 and 105 give {"3": 2, "5": 1} by level and
    // {"1": 3} as one.
    if (id && *id >= MergeMainLine && *id < 200) ++counts[perLevel ? *id % 100 : 1];
  }
  Json json = Json::object();
  for (auto [key, amount] : counts) json[std::to_string(key)] = amount;
  return json;
}

void MergeActivity::sendMergeNewItemEvent(int itemId) const {
  MergeItemId id(itemId);
  // In variety 1, 102 is told, 103 to 108 are not, and 109 is again; variety 2 begins at 206, and
  // of the rest only 5001 counts.
  bool isTold = id.variety == 2 ? itemId > 205 : id.variety == 1 ? itemId == 102 || itemId > 108 : itemId == 5001;
  if (!isTold) return;
  // What was used depends on the mode: rakes or charges come as one sum under "1", otherwise
  // pieces are listed by level.
  Json used = Json::object(), rewards = Json::object();
  if (config().play_type == eMergePlayType::Dig) {
    used["1"] = model->rakeUsedTimes;
  } else if (config().play_type == eMergePlayType::AreaLock) {
    used["1"] = model->creator1TotalCostCount;
  } else {
    for (const auto& [level, amount] : model->usedItems) used[std::to_string(level)] = amount;
  }
  for (const auto& [kind, amount] : model->totalRewards) rewards[getRewardKey(ItemType(kind))] = amount;
  LogManager::Instance().logMergeNewItemEvent(_activityId, itemId, writeJson(used), writeJson(leftItems(true)),
                                              model->totalWin, model->totalFail, model->totalRevive,
                                              writeJson(rewards));
}
