/*
 * Turns the number of lost games into a step of help, and that step into a section of the
 * difficulty table.
 */
#include "rules/dda.h"

#include <algorithm>

#include "assets/table_manager.h"

int DDA::Level(int levelId, int failCount) {
  constexpr int EarlyLevels = 20;  // there every loss counts, later every second
  if (TableManager::EnableDDA() == 0) return -1;
  // From level 21 on, 5 losses give step 2; before that, 3 already give the highest.
  return std::clamp(levelId <= EarlyLevels ? failCount : failCount / 2, 0, 3);
}

const TableDiffcultConfig::Section& DDA::Apply(const TableLevelItem& levelItem, int failCount) {
  return sectionOf(TableManager::GetTableDiffcultConfig(levelItem.difficult_config_ref), levelItem.levelId, failCount);
}

const TableDiffcultConfig::Section& DDA::sectionOf(const TableDiffcultConfig& table, int levelId, int failCount) {
  switch (Level(levelId, failCount)) {
    case 1:
      return table.dda1Dic;
    case 2:
      return table.dda2Dic;
    case 3:
      return table.dda3Dic;
    default:
      // Both 0 and -1 end here, so no help and switched off read the same rows.
      return table.dic;
  }
}

bool DDA::isCounted(float screwsLeft, float screws) {
  constexpr double LeastShare = 0.3;
  return screws > 0 && double((screws - screwsLeft) / screws) > LeastShare;
}
