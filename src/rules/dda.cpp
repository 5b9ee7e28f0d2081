#include "rules/dda.h"

#include <algorithm>

#include "assets/table_manager.h"

int DDA::Level(int levelId, int failCount) {
  constexpr int EarlyLevels = 20;  // there every loss counts, later every second
  if (TableManager::EnableDDA() == 0) return -1;
  return std::clamp(levelId <= EarlyLevels ? failCount : failCount / 2, 0, 3);
}

const TableDiffcultConfig::Section& DDA::Apply(const TableLevelItem& levelItem, int failCount) {
  const TableDiffcultConfig& table = TableManager::GetTableDiffcultConfig(levelItem.difficult_config_ref);
  switch (Level(levelItem.levelId, failCount)) {
    case 1:
      return table.dda1Dic;
    case 2:
      return table.dda2Dic;
    case 3:
      return table.dda3Dic;
    default:
      return table.dic;
  }
}
