#pragma once

#include "assets/content_tables.h"
#include "assets/game_config.h"
#include "assets/level_tables.h"
#include "assets/locale_table.h"

/// The one way to every configuration table. Each is read on first use and kept.
class TableManager {
 public:
  static TableGameConfig& getGameConfig();
  static const TableStore& getStoreConfig();
  static const TableStoreItem* getStoreItem(const std::string& key) { return getStoreConfig().getTableStoreItem(key); }
  static const TableStoreItem* getStoreItemById(const std::string& productId);
  static const std::vector<TableLocale>* GetLocaleList();
  static void resetLocaleList();
  static const TableEncourageContent& getEncourageContent();
  static const TableDailyWheel& getDailyWheel();
  static const TableDailyBonus& getDailyBonusConfig();
  static const TableDailyBonusItem* getTableDailyBonusItem(int dayId) {
    return getDailyBonusConfig().getTableDailyBonusItem(dayId);
  }
  static const TableMergeActivityTime& GetTableMergeActivityTime();

  /// A test group with levels of its own; 0: none.
  static void setLevelGroup(int levelGroup);
  static int getLevelGroup();
  static TableLevelInfo* GetLevelInfoTable();
  static TableLevelInfo* GetDefaultLevelInfoTable();
  static const TableLevelItem& GetLevelInfoItem(int level);
  static const TableElementItem* GetUnlockElementInfo(int level);
  static const TableDiffcultConfig& GetTableDiffcultConfig(const std::string& difficultyConfigName);

  /// The row that a player's level plays, and how often the levels have come round.
  static std::pair<int, int> convertToCfgLevel(int level);

  static int EnableDDA();
  static void SetEnableDDA(int enable);
  static void Release();
};
