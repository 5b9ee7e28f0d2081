#include "engine/files/files.h"
#include "packer/content_overview.h"
#include "puzzle/builder/level_hardness.h"
#include "test_world.h"

class Hardness : public TestWorld {};

/// A change of a model, of a table or of how screws find their places can spoil levels that nobody looks at.
TEST_F(Hardness, NoLevelIsHopelessAndHardOnesAskForMore) {
  constexpr int Games = 100;
  constexpr float LeastWon[] = {0.7f, 0.55f, 0.4f};  // normal, hard, super hard
  constexpr float LeastParked[] = {0, 1.2f, 2.2f};
  std::vector<std::string> problems;
  ContentOverview content = readOverview(CONTENT_FOLDER, problems);
  ASSERT_GE(content.tables["level_info"].size(), 60u);
  for (const Json& entry : content.tables["level_info"]) {
    TableLevelItem row;
    readValue(entry, row);
    TableDiffcultConfig difficulty;
    difficulty.parse(content.tables[row.difficult_config_ref]);
    std::string plan = readFile(CONTENT_FOLDER "/levels/" + row.prefabName + ".json").value_or("");
    LevelHardness level = measureHardness(plan, row, difficulty, Games);
    EXPECT_GE(level.won, LeastWon[row.difficult]) << row.prefabName;
    EXPECT_GE(level.parked, LeastParked[row.difficult]) << row.prefabName;
  }
}
