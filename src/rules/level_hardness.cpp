#include "rules/level_hardness.h"

#include "rules/level_builder.h"
#include "rules/level_checks.h"
#include "rules/quick_game.h"

LevelHardness measureHardness(const std::string& plan, const TableLevelItem& row, const TableDiffcultConfig& difficulty,
                              int games) {
  BundleWriter writer;
  std::vector<std::string> problems;
  auto read = LevelPlan::read(plan, problems);
  if (read) buildLevel(row.prefabName, *read, writer, problems);
  if (!problems.empty()) return {};
  auto bundle = Bundle::read(writer.write(), row.prefabName);
  const LevelSetting level{.row = row,
                           .graph = measureLevel(parseJson(bundle->bytesOf("template", row.prefabName))),
                           .boxes = difficulty.dic,
                           .boxesAfterRevive = difficulty.reviveDic,
                           .boxesUsually = difficulty.dic,
                           .board = {}};
  LevelHardness hardness{level.graph.countScrews(), level.graph.countPieces()};
  for (int i = 0; i < games; ++i) {
    QuickGame game = playQuickly(level);
    hardness.won += float(game.won) / float(games);
    hardness.parked += float(game.mostParked) / float(games);
  }
  return hardness;
}
