/*
 * Restores or starts the saved state of a merge event and keeps its offers and once-only rewards
 * in step with the player. The constructor loads the config, mends a restored state or sets up a
 * fresh one, registers the containers for change tracking, and then lets MergeSideOffers bring the
 * pass and the pack up to date. Rewards the player already owns are swapped directly in Config, so
 * later readers of Config get the substitutes without asking again.
 */
#include "activities/merge/merge_model.h"

#include "activities/merge/side_offers.h"
#include "profile/profile_manager.h"

namespace {

bool holds(const std::vector<Item>& items, ItemType kind) {
  return std::ranges::count(items, kind, &Item::itemType) > 0;
}

}  // namespace

MergeActivityModel::MergeActivityModel(const Json& activityConfig, bool isRecoverLocalData) {
  Config = MergeActivityData::load(activityConfig);
  table = Config;
  begin(isRecoverLocalData);
  if (isLoadLocalCacheSucc) {
    mend();
    mendOffers();
  } else {
    firstStart();
  }
  track();
  MergeSideOffers offers(*this);
  // An index of -1 means that no pass is held. The copy comes before the status check, since that
  // check can put another pass in its place.
  if (passActivityIndex != -1) offers.copyPassToLast();
  offers.checkSubActivityStatus();
  // Config was just loaded afresh while the claim flags belong to the saved fields, so the swap is
  // repeated on every construction.
  applyOnceOnlyRewards();
}

// ModelValue members receive the tracker when they are constructed; these dictionaries and lists
// do not, so they are registered by hand.
void MergeActivityModel::track() {
  _dirtyTracker.TrackDictionary(totalRewards);
  _dirtyTracker.TrackDictionary(chartDic);
  for (ObservableList<int>* list :
       {&chartRewardsClaim, &passFreeList, &passPayList, &lastPassFreeList, &lastPassPayList})
    _dirtyTracker.TrackList(*list);
}

/// A pass that was paid for stays paid for, whatever became of its place in the schedule.
void MergeActivityModel::mendOffers() {
  // Clamps rather than rejects: a stored type of 7 becomes 2, a count of -3 becomes 0. The
  // activity indexes are left out because -1 is a valid value there.
  for (ModelValue<int>* type : {&passType, &lastPassType, &multiTierType}) *type = std::clamp(type->get(), 0, 2);
  for (ModelValue<int>* number : {&multiTierCurIndex, &multiTierAmount, &lastPassIndex, &item1GLv, &item2GLv, &totalWin,
                                  &totalFail, &totalRevive})
    *number = std::clamp(number->get(), 0, 1'000'000'000);
  MergeSideOffers offers(*this);
  if (!isPayPass || (passType != 0 && offers.currentPass())) return;
  offers.assignPassActivity();
  // Set after the assignment, so the pass stays paid whatever that call does to the flag.
  isPayPass = true;
}

// --- the album ---

ObservableList<int>& MergeActivityModel::getChartItem(int chartId) {
  if (!chartDic.Item(chartId)) chartDic.SetItem(chartId, std::make_shared<ObservableList<int>>());
  return *chartDic.Item(chartId);
}

// Looks without creating: a page with no list yet counts as unclaimed, whereas getChartItem would
// add an empty list for it.
bool MergeActivityModel::isChartItemClaimed(int chartId, int mergeId) const {
  IntList claimed = chartDic.Item(chartId);
  return claimed && claimed->Contains(mergeId);
}

void MergeActivityModel::checkSubActivityStatus() { MergeSideOffers(*this).checkSubActivityStatus(); }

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
      // The first avatar found decides for the whole event, so both loops end here.
      return applyOnceOnlyRewards();
    }
  }
  applyOnceOnlyRewards();
}

void MergeActivityModel::applyOnceOnlyRewards() {
  if (claimFrameOnce == 1) {
    for (MergeActivityChartData& page : Config->chartCfg) {
      // An empty substitute list leaves the page as it is. Running this twice gives the same
      // result.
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
