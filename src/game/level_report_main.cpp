// Tells how hard the levels are, in the order of play: level_report CONTENT [GAMES]

#include <algorithm>
#include <cstdio>

#include "engine/files/files.h"
#include "packer/content_overview.h"
#include "rules/level_hardness.h"

int main(int count, char** arguments) {
  if (count < 2) return std::fprintf(stderr, "usage: level_report CONTENT [GAMES]\n"), 2;
  const std::string folder = arguments[1];
  const int games = count > 2 ? std::max(1, std::atoi(arguments[2])) : 200;
  std::vector<std::string> problems;
  ContentOverview content = readOverview(folder, problems);
  for (const std::string& problem : problems) std::fprintf(stderr, "%s\n", problem.c_str());

  std::printf("level              screws pieces colours  won at once  holes taken\n");
  for (const Json& entry : content.tables["level_info"]) {
    TableLevelItem row;
    readValue(entry, row);
    TableDiffcultConfig difficulty;
    difficulty.parse(content.tables[row.difficult_config_ref]);
    std::string plan = readFile(folder + "/levels/" + row.prefabName + ".json").value_or("");
    LevelHardness level = measureHardness(plan, row, difficulty, games);
    constexpr const char* Signs[] = {"", "*", "**"};  // hard, super hard
    std::printf("%3d %-2s %-12s %5zu %6zu %7zu %10.0f%% %12.1f\n", row.levelId, Signs[std::clamp(row.difficult, 0, 2)],
                row.prefabName.c_str(), level.screws, level.pieces, row.screw_counts.size(), double(level.won) * 100,
                double(level.parked));
  }
  return problems.empty() ? 0 : 1;
}
