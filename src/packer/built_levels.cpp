/*
 * Builds levels in memory, following the rows of the level table: each row gives the settings and
 * names a plan, the plan is built into a bundle, and the template read back from that bundle is
 * measured.
 */
#include "packer/built_levels.h"

#include "engine/files/files.h"
#include "packer/content_overview.h"
#include "rules/level_builder.h"
#include "rules/level_checks.h"

std::vector<BuiltLevel> builtLevels(const std::string& contentFolder, std::vector<std::string>& problems, int only) {
  ContentOverview content = readOverview(contentFolder, problems);
  std::vector<BuiltLevel> levels;
  for (const Json& entry : content.tables["level_info"]) {
    // 0 or less takes all rows.
    if (only > 0 && readInteger(entry, "id") != only) continue;
    LevelSetting setting;
    readValue(entry, setting.row);
    setting.level = setting.row.levelId;
    TableDiffcultConfig difficulty;
    difficulty.parse(content.tables[setting.row.difficult_config_ref]);
    setting.boxes = setting.boxesUsually = difficulty.dic;
    setting.boxesAfterRevive = difficulty.reviveDic;

    const std::string& name = setting.row.prefabName;
    const std::string file = "levels/" + name + ".json";
    BundleWriter writer;
    std::vector<std::string> own;
    auto plan = LevelPlan::read(readFile(contentFolder + "/" + file).value_or(""), own);
    if (plan) buildLevel(name, *plan, writer, own);
    for (const std::string& problem : own) problems.push_back(file + ": " + problem);
    // Without a plan the level is left out, so the result can be shorter than the table; other
    // problems are told but keep it.
    if (!plan) continue;
    auto bundle = Bundle::read(writer.write(), name);
    setting.graph = measureLevel(parseJson(bundle->bytesOf("template", name)));
    // `name` refers into `setting`, so it mustn't be used after this move.
    levels.push_back({std::move(setting), std::move(difficulty), std::move(bundle)});
  }
  return levels;
}
