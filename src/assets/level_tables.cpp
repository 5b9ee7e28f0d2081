/*
 * Reads the tables of levels, elements and stages from JSON and finds the row that belongs to a
 * level. The level table is asked through TableManager, which turns a player's level into a
 * configured one; elements and stages are looked up by the level as given. Lookups that find
 * nothing end in a fallback row, a default or null, depending on the table.
 */
#include "assets/level_tables.h"

#include "assets/res_manager.h"
#include "assets/table_manager.h"

std::unique_ptr<TableLevelInfo> TableLevelInfo::LoadConfig(const std::string& configName) {
  Json json = ResManager::Instance()->LoadJsonConfig(configName);
  if (!json.is_array()) return nullptr;
  auto table = std::make_unique<TableLevelInfo>();
  table->parse(json);
  return table;
}

void TableLevelInfo::parse(const Json& levelInfo) {
  levelDic.clear();
  for (const Json& element : levelInfo) {
    auto item = readAs<TableLevelItem>(element);
    levelDic[item.levelId] = std::move(item);
  }
}

std::pair<int, int> TableLevelInfo::convert(int level, int rows, int repeatStart) {
  if (level <= rows) return {level, 0};
  // Levels past the table repeat the rows after repeatStart, and the second number counts the
  // rounds. With 100 rows and a repeatStart of 20, level 101 gives row 21 in round 1, level 180
  // row 100 in round 1, and level 181 row 21 in round 2.
  int past = level - repeatStart - 1, span = rows - repeatStart;
  if (span <= 0) return {level, 0};  // no such row: level 1 answers for it
  return {repeatStart + past % span + 1, past / span};
}

const TableLevelItem* TableLevelInfo::row(int levelId) const {
  auto found = levelDic.find(levelId);
  if (found == levelDic.end()) found = levelDic.find(1);
  return found == levelDic.end() ? nullptr : &found->second;
}

const TableLevelItem& TableLevelInfo::getLevelInfo(int level) const {
  // Static, because the caller receives a reference that must outlive this call.
  static const TableLevelItem none;
  const TableLevelItem* item = row(TableManager::convertToCfgLevel(level).first);
  return item ? *item : none;
}

bool TableLevelInfo::hasLevel(int level) const {
  // Looks in the table directly, since row() would answer with level 1 for a missing level.
  return levelDic.contains(TableManager::convertToCfgLevel(level).first);
}

void TableLevelInfo::updateRemoteLevelTime(const Json& remoteJson) {
  if (!remoteJson.is_array()) return;
  for (const Json& pair : remoteJson) {
    if (!pair.is_array() || pair.size() < 2) continue;
    // Pairs hold a row's own id and its new time; the id is not converted, and unknown ids are
    // skipped.
    auto found = levelDic.find(int(toInteger(pair[0])));
    if (found != levelDic.end()) found->second.time = int(toInteger(pair[1]));
  }
}

std::unique_ptr<TableElementInfo> TableElementInfo::LoadConfig(const std::string& configName) {
  Json json = ResManager::Instance()->LoadJsonConfig(configName);
  if (!json.is_array()) return nullptr;
  auto table = std::make_unique<TableElementInfo>();
  table->Parse(json);
  return table;
}

void TableElementInfo::Parse(const Json& elemInfoJsonObj) {
  auto rows = readAs<std::vector<TableElementItem>>(elemInfoJsonObj);
  // One element per unlock level: of two with the same level, the later row stays.
  for (TableElementItem& item : rows) elementDic[item.unlockLevel] = std::move(item);
}

const TableElementItem* TableElementInfo::GetElementItem(int level) const {
  auto found = elementDic.find(level);
  return found == elementDic.end() ? nullptr : &found->second;
}

TableStage TableStage::LoadConfig(const std::string& configName) {
  TableStage table;
  readValue(ResManager::Instance()->LoadJsonConfig(configName), table.stageItems);
  for (TableStageItem& item : table.stageItems) {
    // A negative end marks an open stage, so the range test in stageOf needs no special case.
    if (item.levelEnd < 0) item.levelEnd = 999999;
  }
  return table;
}

const TableStageItem* TableStage::stageOf(int level) const {
  for (const TableStageItem& item : stageItems) {
    if (item.levelBegin <= level && level <= item.levelEnd) return &item;
  }
  return nullptr;
}

int TableStage::getMapIdByLevel(int level) const {
  const TableStageItem* stage = stageOf(level);
  return stage ? stage->mapId : 1;
}

void TableStage::getStageRange(int level, int& levelBegin, int& levelEnd) const {
  const TableStageItem* stage = stageOf(level);
  levelBegin = stage ? stage->levelBegin : 1;
  levelEnd = stage ? stage->levelEnd : 50;
}
