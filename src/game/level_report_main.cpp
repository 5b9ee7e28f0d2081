// Tells how hard the levels are, in the order of play: level_report CONTENT [GAMES]

#include <algorithm>
#include <cstdio>

#include "game/components.h"
#include "packer/built_levels.h"
#include "rules/level_hanging.h"
#include "rules/level_hardness.h"

// Ends with 2 for a wrong call, and with 1 when no level could be built or any problem was found.
// Levels that were built are still reported in the second case, while the problems go to the error
// stream, apart from the table.
int main(int count, char** arguments) {
  if (count < 2) return std::fprintf(stderr, "usage: level_report CONTENT [GAMES]\n"), 2;
  // Text that isn't a number reads as 0 and is raised to 1, so at least one game is played per
  // level.
  const int games = count > 2 ? std::max(1, std::atoi(arguments[2])) : 200;
  registerComponents();
  std::vector<std::string> problems;
  const std::vector<BuiltLevel> levels = builtLevels(arguments[1], problems);
  for (const std::string& problem : problems) std::fprintf(stderr, "%s\n", problem.c_str());
  if (levels.empty()) return std::fprintf(stderr, "no levels in %s\n", arguments[1]), 1;

  std::printf("%-18s screws pieces colours  won by", "level");
  for (const Player& player : Players) std::printf(" %9s", player.name);
  std::printf("  tries  asks  holes  hangs\n");
  float asked = 0;
  for (size_t i = 0; i < levels.size(); ++i) {
    const auto& [setting, difficulty, bundle] = levels[i];
    const LevelHardness hardness = measureHardness(setting, games);
    constexpr const char* Signs[] = {"", "*", "**"};  // hard, super hard
    // The clamp keeps the index inside `Signs`: a difficulty of 5 is shown as 2, with two stars.
    std::printf("%3d %-2s %-12s %5zu %6zu %7zu         ", setting.level, Signs[std::clamp(setting.row.difficult, 0, 2)],
                setting.row.prefabName.c_str(), setting.graph.countScrews(), setting.graph.countPieces(),
                setting.row.screw_counts.size());
    for (float won : hardness.won) std::printf(" %8.0f%%", double(won) * 100);
    std::printf(" %6.1f %5.0f %6.1f %5.0f%%\n", double(countTries(setting, difficulty, Players[0], games)),
                double(hardness.asks()) * 100, double(hardness.parked[2]),
                double(measureHanging(*bundle, setting.row.prefabName, 20)) * 100);
    asked += hardness.asks();
    // A mean follows each ten levels and the last, perhaps shorter, group. With 23 levels the last
    // one has i = 22, and 22 % 10 + 1 = 3 levels are divided by.
    if ((i + 1) % 10 == 0 || i + 1 == levels.size()) {
      std::printf("    these ask %.0f in the mean\n", double(asked) * 100 / double(i % 10 + 1));
      asked = 0;
    }
  }
  return problems.empty() ? 0 : 1;
}
