/*
 * Reads configuration tables from JSON on first use and hands out references or pointers to the
 * kept copies. All of them live in one Tables value, together with the level group and the DDA
 * switch. The group decides which level and element tables answer, with the default level table
 * standing in where the group has none. What is handed out stays owned here, so callers must not
 * keep it across Release.
 */
#include "assets/table_manager.h"

#include "assets/res_manager.h"
#include "engine/lifetime/world_value.h"
#include "foundation/event_manager.h"

// A missing file is logged but not fatal: parse still runs, on the discarded value, so every parse
// has to cope with one.
void BaseTableRoot::LoadConfig() {
  Json json = ResManager::Instance()->LoadJsonConfig(tableName);
  if (json.is_discarded()) Logging::LogError("未找到名为" + tableName + "的json文件");
  parse(json);
}

namespace {

// An empty slot means not read yet. levelGroupX is the group that levelInfoX was read for, which
// shows when that table is out of date.
struct Tables {
  const std::vector<TableLocale>* locales = nullptr;
  std::optional<TableStore> store;
  std::optional<TableGameConfig> gameConfig;
  std::optional<TableDailyWheel> dailyWheel;
  std::unique_ptr<TableLevelInfo> levelInfo, levelInfoX;
  int levelGroupX = 0;
  std::optional<TableDailyBonus> dailyBonus;
  std::unique_ptr<TableElementInfo> elementInfo, elementInfo1;
  std::optional<TableMergeActivityTime> mergeActivityTime;
  std::map<std::string, TableDiffcultConfig> allTables;
  int levelGroup = 0, enableDDA = 1;
  std::optional<TableEncourageContent> encourageContent;
};

Tables& tables() {
  static WorldValue<Tables> tables;
  return tables;
}

// Load runs only while the slot is empty. The reference points into the slot itself, so it holds
// until the slot is reset.
template <class Table, class Load>
Table& cached(std::optional<Table>& slot, Load load) {
  if (!slot) slot = load();
  return *slot;
}

}  // namespace

// The reference is writable: a change made through it is seen by every later caller until Release
// empties the slot.
TableGameConfig& TableManager::getGameConfig() {
  auto& slot = tables().gameConfig;
  if (!slot) slot = TableGameConfig::LoadConfig();
  return *slot;
}
const TableStore& TableManager::getStoreConfig() { return cached(tables().store, TableStore::LoadConfig); }
// Looks up by the part after the last dot, so "a.b.coins" asks for "coins". Without a dot, rfind
// gives npos and npos + 1 is 0, so the whole id is the key.
const TableStoreItem* TableManager::getStoreItemById(const std::string& productId) {
  return getStoreItem(productId.substr(productId.rfind('.') + 1));
}

// A null result is not remembered as an answer; the next call tries to load again.
const std::vector<TableLocale>* TableManager::GetLocaleList() {
  if (!tables().locales) tables().locales = TableLocale::LoadTables();
  return tables().locales;
}
void TableManager::resetLocaleList() { tables().locales = nullptr; }

const TableEncourageContent& TableManager::getEncourageContent() {
  return cached(tables().encourageContent, TableEncourageContent::LoadConfig);
}
const TableDailyWheel& TableManager::getDailyWheel() {
  return cached(tables().dailyWheel, [] { return TableDailyWheel::LoadConfig("lucky_wheel"); });
}
const TableDailyBonus& TableManager::getDailyBonusConfig() {
  return cached(tables().dailyBonus, TableDailyBonus::LoadConfig);
}
const TableMergeActivityTime& TableManager::GetTableMergeActivityTime() {
  return cached(tables().mergeActivityTime, TableMergeActivityTime::LoadConfig);
}

// The group is stored before the event goes out, so a listener that asks for levels already gets
// those of the new group. The event is sent even when the group stays the same.
void TableManager::setLevelGroup(int levelGroup) {
  tables().levelGroup = levelGroup;
  EventManager::Instance().TriggerEvent(EventManager::Keys::LevelTest);
}
int TableManager::getLevelGroup() { return tables().levelGroup; }

TableLevelInfo* TableManager::GetDefaultLevelInfoTable() {
  if (!tables().levelInfo) tables().levelInfo = TableLevelInfo::LoadConfig("level_info");
  return tables().levelInfo.get();
}

// Group 3 reads "level_info_3". A change of group replaces the table and frees the old one, so
// pointers to it end there. If the group's file gives no table, the default answers and the load
// is tried again on the next call.
TableLevelInfo* TableManager::GetLevelInfoTable() {
  Tables& all = tables();
  TableLevelInfo* ownDefault = GetDefaultLevelInfoTable();
  if (all.levelGroup <= 0) return ownDefault;
  if (!all.levelInfoX || all.levelGroupX != all.levelGroup) {
    all.levelInfoX = TableLevelInfo::LoadConfig(format("level_info_{0}", all.levelGroup));
    all.levelGroupX = all.levelGroup;
  }
  return all.levelInfoX ? all.levelInfoX.get() : ownDefault;
}

std::pair<int, int> TableManager::convertToCfgLevel(int level) {
  const TableLevelInfo* levels = GetLevelInfoTable();
  return TableLevelInfo::convert(level, levels ? levels->getTotalCount() : 0, getGameConfig().repeat_start_level);
}

// A level that the group's table lacks is taken from the default table. With no table at all the
// shared empty item is returned, so the reference is always valid.
const TableLevelItem& TableManager::GetLevelInfoItem(int level) {
  static const TableLevelItem none;
  const TableLevelInfo* levels = GetLevelInfoTable();
  if (levels && !levels->hasLevel(level)) levels = GetDefaultLevelInfoTable();
  return levels ? levels->getLevelInfo(level) : none;
}

// Every group from 1 up shares "element_info_1". Unlike the levels, nothing falls back to the
// default table here: without the group's table the answer is null.
const TableElementItem* TableManager::GetUnlockElementInfo(int level) {
  Tables& all = tables();
  if (!all.elementInfo) all.elementInfo = TableElementInfo::LoadConfig("element_info");
  if (all.levelGroup >= 1 && !all.elementInfo1) all.elementInfo1 = TableElementInfo::LoadConfig("element_info_1");
  const auto& table = all.levelGroup < 1 ? all.elementInfo : all.elementInfo1;
  return table ? table->GetElementItem(level) : nullptr;
}

// The entry is put into the map first and loaded in place. Adding to a std::map moves no entries,
// so references given out earlier stay good.
const TableDiffcultConfig& TableManager::GetTableDiffcultConfig(const std::string& difficultyConfigName) {
  auto& all = tables().allTables;
  auto found = all.find(difficultyConfigName);
  if (found == all.end()) {
    found = all.emplace(difficultyConfigName, TableDiffcultConfig(difficultyConfigName)).first;
    found->second.LoadConfig();
  }
  return found->second;
}

int TableManager::EnableDDA() { return tables().enableDDA; }
void TableManager::SetEnableDDA(int enable) { tables().enableDDA = enable; }

// The tables reset here are read again on next use. The level group and the DDA switch keep their
// values.
void TableManager::Release() {
  Tables& all = tables();
  all.locales = nullptr;
  all.store.reset();
  all.gameConfig.reset();
  all.dailyWheel.reset();
  all.levelInfo.reset();
  all.levelInfoX.reset();
  all.dailyBonus.reset();
  all.elementInfo1.reset();
  all.mergeActivityTime.reset();
}
