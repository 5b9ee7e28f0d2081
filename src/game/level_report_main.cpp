// Tells how hard the levels are, in the order of play: level_report CONTENT [GAMES]

#include <cstdio>

#include "engine/bundles/bundle.h"
#include "engine/files/files.h"
#include "packer/content_overview.h"
#include "puzzle/builder/level_builder.h"
#include "puzzle/builder/level_checks.h"
#include "puzzle/rules/quick_game.h"

namespace {

Json buildTemplate(const std::string& file, const std::string& name) {
  BundleWriter writer;
  std::vector<std::string> problems;
  buildLevel(name, readRecord<LevelPlan>(readFile(file).value_or("")).value_or(LevelPlan()), writer, problems);
  for (const std::string& problem : problems) std::fprintf(stderr, "%s: %s\n", name.c_str(), problem.c_str());
  return parseJson(std::string(Bundle::read(writer.write(), name)->packed("template", name)));
}

}  // namespace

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
    const LevelGraph graph =
        measureLevel(buildTemplate(folder + "/levels/" + row.prefabName + ".json", row.prefabName));
    int won = 0, parked = 0;
    for (int i = 0; i < games; ++i) {
      QuickGame game = playQuickly(graph, row, difficulty);
      won += game.won;
      parked += game.mostParked;
    }
    constexpr const char* Signs[] = {"", "*", "**"};  // hard, super hard
    std::printf("%3d %-2s %-12s %5zu %6zu %7zu %10d%% %12.1f\n", row.levelId, Signs[std::clamp(row.difficult, 0, 2)],
                row.prefabName.c_str(), graph.countScrews(), graph.countPieces(), row.screw_counts.size(),
                won * 100 / games, double(parked) / games);
  }
  return problems.empty() ? 0 : 1;
}
