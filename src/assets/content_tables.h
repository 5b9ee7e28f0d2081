#pragma once

#include <map>
#include <string>
#include <vector>

#include "assets/game_util.h"

/// One product of the shop.
struct TableStoreItem : PricedItem {
  std::string key;  ///< last part of the id: the name by which the game knows it
  std::string name, description, locale_key;
  int originPrice = 0, discountPercent = 0;
  std::string discountLabel;
  int label = 0;
  std::vector<Item> items;

  static TableStoreItem parse(const Json& node, ItemType itemType);
  int getItemCountByType(ItemType itemType) const;
};

class TableStore {
 public:
  static TableStore LoadConfig();
  void parse(const Json& document);
  const TableStoreItem* getTableStoreItem(const std::string& key) const;
  std::map<std::string, TableStoreItem> dollarProducts, coinProducts, adProducts;
};

/// A day of the seven-day login bonus.
struct TableDailyBonusItem {
  int dayId = 0;
  std::vector<Item> rewards;
  static TableDailyBonusItem parse(const Json& node);
};
class TableDailyBonus {
 public:
  static TableDailyBonus LoadConfig();
  const TableDailyBonusItem* getTableDailyBonusItem(int dayId) const;
  std::map<int, TableDailyBonusItem> tableTableDailyBonusItems;
};

/// A segment of the lucky wheel.
struct TableWheelItem {
  int id = 0, rate = 0;
  Item reward;
  static TableWheelItem parse(const Json& node);
};
class TableDailyWheel {
 public:
  static TableDailyWheel LoadConfig(const std::string& configName);
  std::vector<TableWheelItem> purchaseWheelItems, freeWheelItems;
  std::vector<int> wheelLevelInterval;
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

/// When a merge event runs, in milliseconds.
struct TableMergeActivityTimeItem {
  int activityId = 0;
  int64_t startTime = 0, endTime = 0;
  static TableMergeActivityTimeItem parse(const Json& node);
};
class TableMergeActivityTime {
 public:
  static TableMergeActivityTime LoadConfig();
  std::vector<TableMergeActivityTimeItem> timeItemList;
};

/// Which lesson belongs to which level.
class TableGuide {
 public:
  static constexpr const char* CONFIG_NAME = "guide";
  static TableGuide LoadConfig();
  std::map<int, std::string> guideDic;

  // --- not called by this game, but open to whoever builds on it ---
  std::string getGuideKey(int level) const;
  int getGuideLevel(const std::string& guideKey) const;
  void mergeGroup(const Json& groupJson);
};
