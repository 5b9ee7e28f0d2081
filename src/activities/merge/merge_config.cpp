/*
 * Loads a merge event's configuration and answers questions about its items. The event's entry is
 * read first because it names the tables that are loaded after it, and the side offers then get
 * their own rows. Lookups search the loaded item rows, and ids are split into variety and level
 * wherever the two matter.
 */
#include "activities/merge/merge_config.h"

#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/random/random.h"

MergeItemId::MergeItemId(int itemId) {
  if (itemId == 0) throw std::invalid_argument("an item's id must not be 0");
  // Widens until at most two digits remain in front: 104 gives variety 1 and level 4, 1101 gives
  // 11 and 1, while 10101 needs rest 1000 and gives 10 and 101.
  int rest = 100;  // what stands behind the first two of at least four digits
  while (itemId / rest >= 100) rest *= 10;
  variety = itemId / rest, level = itemId % rest;
}

std::vector<int> MergeActivityItemData::drawContent() const {
  // Works on a copy so that the row keeps its fixed content and a later call draws afresh.
  std::vector<int> held = rewards;
  if (!random_rewards.empty())
    held.push_back(random_rewards[size_t(gameRandom().integer(0, int(random_rewards.size())))]);
  return held;
}

std::shared_ptr<MergeActivityData> MergeActivityData::load(const Json& activityConfig) {
  auto config = std::make_shared<MergeActivityData>();
  readValue(activityConfig, *config);
  ResManager& files = *ResManager::Instance();
  config->itemsTbl = files.LoadJsonConfigList<MergeActivityItemData>(config->items);
  config->rewardList = files.LoadJsonConfigList<MergeActivityRewardData>(config->rewards);
  config->chartCfg = files.LoadJsonConfigKey<MergeActivityChartData>("merge_rewards", config->rewards);
  if (config->play_type == eMergePlayType::Dig)
    config->mergeCollectDatas = files.LoadJsonConfigKey<MergeCollectData>("merge_rewards", config->collect_rewards_ref);
  // Goes by pointer so that the offers are filled in place in both lists. An offer whose product
  // id lacks "pass" is read as tiers.
  for (auto* schedule : {&config->products_schedule_iap, &config->products_schedule_iaa}) {
    for (ProductsScheduleData& offer : *schedule) {
      if (offer.isPass()) {
        offer.passCfg = files.LoadJsonConfigKey<MergePassData>("merge_products", offer.productId);
        continue;
      }
      offer.multiTierCfg = files.LoadJsonConfigKey<MergeMultiTiersData>("merge_products", offer.productId);
      for (MergeMultiTiersData& tier : offer.multiTierCfg) tier.data = TableManager::getStoreItem(tier.productId);
    }
  }
  return config;
}

// Returns the first row with this id, or null. The pointer leads into itemsTbl and holds only
// while that list is unchanged.
const MergeActivityItemData* MergeActivityData::getOneItemData(int itemId) const {
  auto found = std::ranges::find(itemsTbl, itemId, &MergeActivityItemData::id);
  return found == itemsTbl.end() ? nullptr : &*found;
}

const MergeActivityItemData& MergeActivityData::itemData(int itemId) const {
  const MergeActivityItemData* found = getOneItemData(itemId);
  if (!found) throw std::out_of_range(fmt::format("{} has no item {}", items, itemId));
  return *found;
}

int MergeActivityData::maxLevelOf(int variety) const {
  constexpr int FirstSpecialLevel = 51;  // rewards and other things that never merge
  // Counts rows instead of looking for the highest level, so the result is the top level only if
  // levels run from 1 without gaps or duplicates. Rows 101 to 112 plus 151 give 12. A row with id
  // 0 would throw here.
  return int(std::ranges::count_if(itemsTbl, [variety](const MergeActivityItemData& item) {
    MergeItemId id(item.id);
    return id.variety == variety && id.level < FirstSpecialLevel;
  }));
}
