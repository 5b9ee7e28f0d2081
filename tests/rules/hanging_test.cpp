/*
 * Measures what share of a level's pieces is left touching nothing while the level is taken apart.
 * Small rows of blocks, packed into a bundle and read back as real levels are, pin down the
 * measure itself; then the game's own levels are held to a limit.
 */
#include "engine/drawing/assets.h"
#include "engine/drawing/shapes.h"
#include "packer/built_levels.h"
#include "rules/level_hanging.h"
#include "test_world.h"

class Hanging : public TestWorld {
 protected:
  /// Blocks in a row, each with a screw on top.
  static float share(const std::vector<float>& places) {
    BundleWriter writer;
    writer.add("mesh", "block", packMesh(boxMesh(glm::vec3(1), 0.1f)));
    Json row = Json::array();
    for (float place : places) {
      const Json screw{{"pos", {0, 0.5, 0}}, {"Screw", Json::object()}};
      row.push_back({{"name", "piece"},
                     {"pos", {place, 0, 0}},
                     {"Part", Json::object()},
                     {"MeshRenderer", {{"mesh", "block"}}},
                     {"children", Json::array({screw})}});
    }
    writer.add("template", "Row", writeJson({{"children", row}}));
    return measureHanging(*Bundle::read(writer.write(), "Row"), "Row", 20);
  }
};

TEST_F(Hanging, IsWhatTouchesNothingThatIsLeft) {
  EXPECT_EQ(share({0, 1}), 0);
  // Gaps of half a block keep all three apart. Two of them count as hanging, but the last has no
  // neighbour left to touch.
  EXPECT_FLOAT_EQ(share({0, 1.5f, 3}), 2.0f / 3) << "until the last of them is alone";
}

TEST_F(Hanging, HardlyAnyPieceOfAToyEverDoes) {
  std::vector<std::string> problems;
  for (const BuiltLevel& level : builtLevels(CONTENT_FOLDER, problems)) {
    const bool isOfBlocks = level.setting.row.type == "cube";
    // Levels of blocks may have no hanging piece at all, others up to 5 percent.
    EXPECT_LE(measureHanging(*level.bundle, level.setting.row.prefabName, 5), isOfBlocks ? 0 : 0.05f)
        << level.setting.row.prefabName;
  }
}
