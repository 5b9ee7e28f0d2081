#pragma once

#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "packer/content_overview.h"
#include "rules/level_builder.h"
#include "rules/level_checks.h"
#include "rules/level_play.h"

/// The levels of the game as their files have them, without a scene.
inline std::vector<LevelSetting> everyLevel(int only = 0) {
  std::vector<std::string> problems;
  ContentOverview content = readOverview(CONTENT_FOLDER, problems);
  std::vector<LevelSetting> levels;
  for (const Json& entry : content.tables["level_info"]) {
    if (only > 0 && readInteger(entry, "id") != only) continue;
    LevelSetting& level = levels.emplace_back();
    readValue(entry, level.row);
    level.level = level.row.levelId;
    TableDiffcultConfig difficulty;
    difficulty.parse(content.tables[level.row.difficult_config_ref]);
    level.boxes = level.boxesUsually = difficulty.dic;
    level.boxesAfterRevive = difficulty.reviveDic;
    const std::string& name = level.row.prefabName;
    BundleWriter writer;
    auto plan = LevelPlan::read(readFile(CONTENT_FOLDER "/levels/" + name + ".json").value_or(""), problems);
    if (plan) buildLevel(name, *plan, writer, problems);
    level.graph = measureLevel(parseJson(Bundle::read(writer.write(), name)->bytesOf("template", name)));
  }
  EXPECT_EQ(problems, std::vector<std::string>());
  return levels;
}
