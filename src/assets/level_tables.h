#pragma once

#include <string>
#include <vector>

#include "assets/base_table.h"

/// One level: its model, how hard it is, its colours, and how boxes are drawn.
struct TableLevelItem {
  int levelId = 0;
  int difficult = 0;  ///< 0 normal, 1 hard, 2 super hard
  std::string prefabName, type;
  std::vector<int> screw_counts;  ///< one weight for each colour
  std::vector<int> progress;
  std::vector<float> value;
  std::vector<int> weightIds;
  int collect_keys = 0, revive_easy_box_count = 0, force_outer_screw_progress = 0;
  std::string difficult_config_ref;
  std::vector<int> screw_shuffle_interval;
  std::vector<float> screw_shuffle_range;
  int time = 0;

  template <class F>
  void fields(F& f) {
    f("id", levelId), f("difficulty", difficult), f("prefab_name", prefabName), f("type", type);
    f("screw_counts", screw_counts), f("progress", progress), f("value", value), f("weight_ids", weightIds);
    f("collect_keys", collect_keys), f("revive_easy_box_count", revive_easy_box_count);
    f("force_outer_screw_progress", force_outer_screw_progress), f("difficult_config_ref", difficult_config_ref);
    f("screw_shuffle_interval", screw_shuffle_interval), f("screw_shuffle_range", screw_shuffle_range);
  }
};

class TableLevelInfo {
 public:
  static std::unique_ptr<TableLevelInfo> LoadConfig(const std::string& configName);
  void parse(const Json& levelInfo);
  const TableLevelItem& getLevelInfo(int level) const;
  bool hasLevel(int level) const;
  int getTotalCount() const { return int(levelDic.size()); }
  void updateRemoteLevelTime(const Json& remoteJson);
  const TableLevelItem* row(int levelId) const;

  /// The row that a player's level plays, and how often the levels have come round: past the last row they repeat from
  /// the one after `repeatStart`.
  static std::pair<int, int> convert(int level, int rows, int repeatStart);

 private:
  std::map<int, TableLevelItem> levelDic;
};

/// One range of box difficulties with its weight in the draw.
struct TableDiffcultConfigItem : BaseTableItem {
  int weight_id = 0;
  std::vector<int> sum_value;
  int weight = 0;
  template <class F>
  void fields(F& f) {
    f("id", id), f("weight_id", weight_id), f("sum_value", sum_value), f("weight", weight);
  }
};

class TableDiffcultConfig : public BaseTable<TableDiffcultConfigItem> {
 public:
  explicit TableDiffcultConfig(std::string name = "difficult_config") { tableName = std::move(name); }
};

/// A new thing that a level introduces.
struct TableElementItem {
  int unlockLevel = 0;
  std::string name, title, desc;
  template <class F>
  void fields(F& f) {
    f("unlockLevel", unlockLevel), f("name", name), f("title", title), f("desc", desc);
  }
};

class TableElementInfo {
 public:
  static std::unique_ptr<TableElementInfo> LoadConfig(const std::string& configName);
  void Parse(const Json& elemInfoJsonObj);
  const TableElementItem* GetElementItem(int level) const;

 private:
  std::map<int, TableElementItem> elementDic;
};

struct TableStageItem {
  int id = 0, levelBegin = 0, levelEnd = 0, mapId = 0;
  template <class F>
  void fields(F& f) {
    f("id", id), f("levelBegin", levelBegin), f("levelEnd", levelEnd), f("mapId", mapId);
  }
};

class TableStage {
 public:
  static TableStage LoadConfig(const std::string& configName);
  std::vector<TableStageItem> stageItems;

  // --- not called by this game, but open to whoever builds on it ---
  int getMapIdByLevel(int level) const;
  void getStageRange(int level, int& levelBegin, int& levelEnd) const;

 private:
  const TableStageItem* stageOf(int level) const;
};
