#include "rules/level_builder.h"

namespace {

struct BrokenLevel {
  const char *plan, *fault;
};

const BrokenLevel BrokenLevels[] = {
    {R"({"pieces": [{"size": 0.5}]})", "2 screws do not fill boxes of 3"},
    {R"({"pieces": [{"colour": "beige", "screws": 3}]})", "no colour beige"},
    {R"({"blocks": [["wxw"]], "colours": {"w": "white"}})", "no colour for the letter x"},
    {R"({"pieces": [{"size": 2, "screws": 3}, {"shape": "circle", "pos": [2, 0], "colour": "red", "screws": []}]})",
     "red circle (piece1) is held by no screw"},
    {R"({"pieces": [{"size": 2, "front": 0, "colour": "red", "screws": 3},
                    {"size": 2, "front": 0.1, "colour": "blue", "screws": 3}]})",
     "blue box (piece1) runs into red box (piece0)"},
    // Two plates face to face, each screwed on from between them.
    {R"({"pieces": [{"size": 2, "front": 0, "depth": 0.2, "colour": "red", "screws": [[0, 0], [0.6, 0], [-0.6, 0]]},
                    {"size": 2, "front": -0.3, "depth": 0.2, "behind": true,
                     "screws": [[0, 0.6], [0.6, 0.6], [-0.6, 0.6]]}]})",
     "a screw of red box (piece0) can never leave"},
    {R"({"pieces": [{"size": 2, "front": 0, "depth": 0.2, "colour": "red", "screws": [[0, 0], [0.6, 0], [-0.6, 0]]},
                    {"size": 2, "front": -0.25, "depth": 0.2, "colour": "blue", "screws": 3}]})",
     "a screw of red box (piece0) sticks in blue box (piece1)"},
    {R"({"pieces": [{"size": 2, "front": 0, "depth": 0.2, "colour": "red", "screws": [[0, 0], [0.6, 0], [-0.6, 0]]},
                    {"size": 2, "front": -0.42, "depth": 0.2, "colour": "blue", "screws": 3}]})",
     "a screw of red box (piece0) is blocked by blue box (piece1) by a hair"},
    {R"({"pieces": [{"size": 2, "front": 0, "screws": 3}, {"size": 2, "front": 20, "screws": 3}]})",
     "lies too far out"},
};

}  // namespace

TEST(LevelBuilder, NamesWhatIsWrongWithALevel) {
  for (const BrokenLevel& level : BrokenLevels) {
    BundleWriter writer;
    std::vector<std::string> problems;
    buildLevel("Model", readRecord<LevelPlan>(level.plan).value(), writer, problems);
    EXPECT_TRUE(
        std::ranges::any_of(problems, [&](auto& problem) { return problem.find(level.fault) != std::string::npos; }))
        << level.fault << "\n"
        << testing::PrintToString(problems);
  }
}
