#pragma once

#include "activities/activity_model.h"
#include "assets/content_tables.h"

// What the tables say of a merge event. An item's id is VVLL: two digits of variety, two of level, so 104 is the fourth
// piece of the main line and merges with its equal into 105.

enum class eMergePlayType { Basic = 0, Stage = 1, AreaLock = 2, Dig = 3 };

enum class eMergeItemType {
  Item = 1,           ///< merges with its equal
  LockedCreator = 2,  ///< a tap gives what it holds; a key fills it again, one level higher
  FreeCreator = 3,    ///< a tap gives what it holds, then it is gone
  Reward = 4,         ///< a tap pays
  Key = 5,
  Stage = 6,           ///< the door to the next board
  AreaCreator1 = 7,    ///< as a piece: one charge of the first generator
  AreaCreator2 = 8,    ///< the second generator
  AreaCreatorKey = 9,  ///< a tap improves the first generator, or fills the second
  Dig = 10,            ///< a tap costs a rake and gives what is buried there
  Point = 11,          ///< a tap counts for the level of the dig
  Rake = 12,
  ItemNoExpose = 13,  ///< a plain item that thaws at once
  Test = 9999
};
enum class eMergeItemStatus {
  Free = 0,
  Expose = 1,  ///< seen, can be merged into
  Freeze = 2   ///< covered
};
enum class eMergeAreaStatus { Unlock = 0, Locked = 1, Forbidden = 2 };
/// Where a new item comes from.
enum class eMergeItemSource : int {
  Package = 1,
  Merge = 2,
  Click = 3,
  Creator1 = 4,
  Creator2 = 5,
  Dig = 6,
  Default = 7
};

/// The two parts of an item's id. An id of 0 is a programming error.
struct MergeItemId {
  explicit MergeItemId(int itemId);
  int variety, level;
};
constexpr int MergeTestItem = 9999, MergeBasicPoint = 5001;
constexpr int MergeMainLine = 101, MergeCreator1Id = 1101, MergeCreator2Id = 1201;

/// One row of an event's items.
struct MergeActivityItemData {
  int id = 0;
  eMergeItemType type{};
  std::vector<int> rewards;         ///< what it holds: ids, a reward's kind and count, points, the creators a key opens
  std::vector<int> random_rewards;  ///< one of these more
  std::vector<int> random_percent;  ///< the first generator's rhythm of extras
  std::vector<std::vector<int>> rewards_list;  ///< one row a dig
  template <class F>
  void fields(F& f) {
    f("id", id), f("type", type), f("rewards", rewards), f("random_rewards", random_rewards);
    f("random_percent", random_percent), f("rewards_list", rewards_list);
  }
  std::vector<int> drawContent() const;  ///< what a new one of it holds
};

struct MergeActivityRewardData : BaseActivityRewardData {};

/// A page of the album; the last is paid when all others are full.
struct MergeActivityChartData {
  int id = 0;
  std::vector<Item> rewards;
  std::string title;
  std::vector<int> items;
  std::vector<Item> rewards_no_frame;  ///< for whoever already wears the frame
  template <class F>
  void fields(F& f) {
    f("id", id), f("rewards", rewards), f("title", title), f("items", items), f("rewards_no_frame", rewards_no_frame);
  }
};

/// A level of the dig.
struct MergeCollectData {
  int id = 0, score = 0;
  std::vector<Item> rewards;
  template <class F>
  void fields(F& f) {
    f("id", id), f("score", score), f("rewards", rewards);
  }
};

/// Rows of the board that open when an item is found.
struct MergeRowUnlockData {
  int itemId = 0, row = 0;
  template <class F>
  void fields(F& f) {
    f("itemId", itemId), f("row", row);
  }
};

struct MergePassData {
  int mergeId = 0;  ///< whose discovery opens the row
  std::vector<Item> normalReward, passReward, passRewardNoAvatar;
  template <class F>
  void fields(F& f) {
    f("mergeId", mergeId), f("normalReward", normalReward), f("passReward", passReward);
    f("passRewardNoAvatar", passRewardNoAvatar);
  }
};

struct MergeMultiTiersData {
  std::string productId;
  int countLimit = 0, ad = 0;            ///< above 0: taken by watching an ad
  const TableStoreItem* data = nullptr;  ///< its row in the shop
  template <class F>
  void fields(F& f) {
    f("productId", productId), f("countLimit", countLimit), f("ad", ad);
  }
};

/// When a side offer is open, in milliseconds after the event's start.
struct ProductsScheduleData {
  int64_t startTime = 0, duration = 0;
  std::string productId;
  int subActivityType = 0;
  std::vector<MergePassData> passCfg;
  std::vector<MergeMultiTiersData> multiTierCfg;
  template <class F>
  void fields(F& f) {
    f("startTime", startTime), f("duration", duration), f("productId", productId);
    f("subActivityType", subActivityType);
  }
  bool isPass() const { return productId.find("pass") != std::string::npos; }
  bool isMultiTier() const { return productId.find("multi_tiers") != std::string::npos; }
};

/// An event's entry with everything that it names.
struct MergeActivityData : BaseActivityData<MergeActivityRewardData> {
  std::vector<MergeCollectData> mergeCollectDatas;
  std::string collect_rewards_ref;
  eMergePlayType play_type{};
  int row = 0, col = 0;
  std::vector<int> origin_status, origin_item;
  std::vector<MergeRowUnlockData> row_unlock;
  std::vector<int> origin_package;
  std::string items, theme;
  std::vector<ProductsScheduleData> products_schedule_iaa, products_schedule_iap;
  std::string title_key, guide_key, subActivityMultiTier;
  std::vector<std::vector<int>> key_normal, key_hard;  ///< pieces that a level brings: one of the lists
  int stage_amount = 0;
  std::vector<int> list_stage_aim;
  std::vector<std::vector<int>> list_stage_size, list_origin_status, list_origin_item;
  std::vector<int> origin_area_lock, area_unlock_aim;
  std::vector<Item> list_reward;
  std::vector<MergeActivityItemData> itemsTbl;
  std::vector<MergeActivityChartData> chartCfg;

  template <class F>
  void fields(F& f) {
    BaseActivityData::fields(f);
    f("collect_rewards_ref", collect_rewards_ref), f("play_type", play_type), f("row", row), f("col", col);
    f("origin_status", origin_status), f("origin_item", origin_item), f("row_unlock", row_unlock);
    f("origin_package", origin_package), f("items", items), f("theme", theme);
    f("products_schedule_iaa", products_schedule_iaa), f("products_schedule_iap", products_schedule_iap);
    f("title_key", title_key), f("guide_key", guide_key), f("subActivityMultiTier", subActivityMultiTier);
    f("key_normal", key_normal), f("key_hard", key_hard), f("stage_amount", stage_amount);
    f("list_stage_aim", list_stage_aim), f("list_stage_size", list_stage_size);
    f("list_origin_status", list_origin_status), f("list_origin_item", list_origin_item);
    f("origin_area_lock", origin_area_lock), f("area_unlock_aim", area_unlock_aim), f("list_reward", list_reward);
  }

  /// Reads the entry and the tables that it names; a missing one is an error.
  static std::shared_ptr<MergeActivityData> load(const Json& activityConfig);
  const MergeActivityItemData* getOneItemData(int itemId) const;
  const MergeActivityItemData& itemData(int itemId) const;  ///< of an item that must exist
  int maxLevelOf(int variety) const;
  const std::vector<ProductsScheduleData>& schedule(int type) const {
    return type == 1 ? products_schedule_iaa : products_schedule_iap;
  }
};
