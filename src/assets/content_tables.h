/*
 * Describes the rows and tables of the shop, login bonus, wheel, encouraging words, merge events
 * and lessons. Each fields template ties JSON names to members, and readAs goes through it to fill
 * a row or a whole table. Values that the JSON doesn't hold, such as a product's key or an event's
 * times in milliseconds, are derived afterwards from what was read.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "assets/game_util.h"

/// One product of the shop.
struct TableStoreItem : PricedItem {
  std::string key;  ///< last part of the id: the name by which the game knows it
  std::string name, description, locale_key;
  // originPrice isn't read from the file: parse copies it from price.
  int originPrice = 0, discountPercent = 0;
  std::string discountLabel;
  int label = 0;
  std::vector<Item> items;

  template <class F>
  void fields(F& f) {
    f("id", id), f("name", name), f("description", description), f("locale_key", locale_key), f("label", label);
    f("discountLabel", discountLabel), f("discountPercent", discountPercent);
    // Price needs a property because its JSON form depends on itemType, which must be set before
    // reading. Writing gives the plain number, not the object that a coin price is read from.
    f.property("price", [this] { return Json(price); }, [this](const Json& cost) { price = priceOf(cost); });
    itemsByName(f, {"item1", "item2", "item3", "item4", "item5", "item6", "item7", "item8"}, items);
  }
  // The caller passes the type, since it follows from the section in which the product stands and
  // fields doesn't read it.
  static TableStoreItem parse(const Json& node, ItemType itemType);
  int priceOf(const Json& cost) const;  ///< cents, or an item of coins
  int getItemCountByType(ItemType itemType) const;
};

class TableStore {
 public:
  static TableStore LoadConfig();
  void parse(const Json& document);
  const TableStoreItem* getTableStoreItem(const std::string& key) const;
  // Keyed by the last part of the id, so ids in one section must differ there; otherwise the later
  // product replaces the earlier.
  std::map<std::string, TableStoreItem> dollarProducts, coinProducts, adProducts;
};

/// A day of the seven-day login bonus.
struct TableDailyBonusItem {
  int dayId = 0;
  std::vector<Item> rewards;
  template <class F>
  void fields(F& f) {
    f("day", dayId), f("items", rewards);
  }
  static TableDailyBonusItem parse(const Json& node) { return readAs<TableDailyBonusItem>(node); }
};
class TableDailyBonus {
 public:
  static TableDailyBonus LoadConfig();
  // Null for a day without a row. The pointer lives only as long as the entry in this table.
  const TableDailyBonusItem* getTableDailyBonusItem(int dayId) const;
  std::map<int, TableDailyBonusItem> tableTableDailyBonusItems;
};

/// A segment of the lucky wheel.
struct TableWheelItem {
  int id = 0, rate = 0;
  Item reward;
  template <class F>
  void fields(F& f) {
    // Type and amount lie flat in the segment's JSON and are put together into reward here.
    f("id", id), f("rate", rate), f("type", reward.itemType), f("amount", reward.itemCount);
  }
  static TableWheelItem parse(const Json& node) { return readAs<TableWheelItem>(node); }
};
class TableDailyWheel {
 public:
  // The caller names the configuration, so different wheels can share this layout.
  static TableDailyWheel LoadConfig(const std::string& configName);
  std::vector<TableWheelItem> purchaseWheelItems, freeWheelItems;
  std::vector<int> wheelLevelInterval;
  template <class F>
  void fields(F& f) {
    f("purchase", purchaseWheelItems), f("free", freeWheelItems), f("interval", wheelLevelInterval);
  }
};

/// A friendly word with a number in it.
struct EncourageContentData {
  int id = 0;
  std::string content;
  std::vector<int> number_normal, number_hard;
  template <class F>
  void fields(F& f) {
    f("id", id), f("content", content), f("number_normal", number_normal), f("number_hard", number_hard);
  }
};
class TableEncourageContent {
 public:
  static TableEncourageContent LoadConfig();
  std::vector<EncourageContentData> level_enter, level_revive, level_win;
  template <class F>
  void fields(F& f) {
    f("level_enter", level_enter), f("level_revive", level_revive), f("level_win", level_win);
  }
};

/// When a merge event runs.
struct TableMergeActivityTimeItem {
  int activityId = 0;
  std::string startDate, endDate;
  int hourOffset = 0;
  int64_t startTime = 0, endTime = 0;  ///< what they come to, in milliseconds
  template <class F>
  void fields(F& f) {
    // The JSON calls the activity eventId. startTime and endTime are left out because afterReading
    // works them out.
    f("eventId", activityId), f("startDate", startDate), f("endDate", endDate), f("hourOffset", hourOffset);
  }
  // Needs the dates and the offset to be read first. It computes from the strings each time, so
  // running it twice doesn't add the offset twice.
  void afterReading();
  static TableMergeActivityTimeItem parse(const Json& node) { return readAs<TableMergeActivityTimeItem>(node); }
};
class TableMergeActivityTime {
 public:
  static TableMergeActivityTime LoadConfig();
  std::vector<TableMergeActivityTimeItem> timeItemList;
  template <class F>
  void fields(F& f) {
    // The list lies under a key of the same name as the configuration, not at the top of the
    // document.
    f("merge_activity_time", timeItemList);
  }
};

/// Which lesson belongs to which level.
struct TableGuideItem {
  int levelId = 0;
  std::string key;
  template <class F>
  void fields(F& f) {
    f("levelId", levelId), f("key", key);
  }
};
class TableGuide {
 public:
  static constexpr const char* CONFIG_NAME = "guide";
  static TableGuide LoadConfig();
  // Level to lesson key, one lesson a level. The order of the map makes getGuideLevel find the
  // lowest level.
  std::map<int, std::string> guideDic;

  // --- not called by this game, but open to whoever builds on it ---
  std::string getGuideKey(int level) const;
  int getGuideLevel(const std::string& guideKey) const;
  // Lays rows over the loaded ones: a row replaces the lesson of its level and takes its key away
  // from the level that had it.
  void mergeGroup(const Json& groupJson);
};
