/*
 * Hands small levels written as JSON to the plan reader and the builder and compares their reports
 * with the expected message. A plan in Slips fails while it is read, so LevelPlan::read gives no
 * plan; a plan in BrokenLevels can be read, and its fault shows up when buildLevel works on it.
 * One test goes round both and measures a hand-made model instead.
 */
#include "rules/level_builder.h"

#include "rules/level_checks.h"

namespace {

struct BrokenLevel {
  const char *plan, *fault;
};

const BrokenLevel BrokenLevels[] = {
    {R"({"pieces": [{"size": 0.5}]})", "1 screws do not fill boxes of 3"},
    {R"({"blocks": [["wxw"]], "colours": {"w": "white"}})", "no colour for the letter x"},
    {R"({"blocks": [["w.ww"]], "colours": {"w": "white"}})", "block 0 0 0 doesn't touch the others"},
    {R"({"pieces": [{"size": 10, "screws": 3}]})", "lies too far out"},
};

/// What a slip of the hand leaves behind, and what the build says of it.
const BrokenLevel Slips[] = {
    {"", "the file is empty"},
    {R"({"pieces": [{"size": 2)", "no JSON from line 1 on"},
    {R"({"pieces": [{"size": 1e999}]})", "no JSON: one of its numbers is too large"},
    {"{}", "it has neither pieces nor blocks"},
    {R"({"pieces": [{"size": 2, "color": "red"}]})", "pieces[0]: no member is called color"},
    {R"({"pieces": [{}, {"size": "large"}]})", "pieces[1].size: must be a number for each direction"},
    {R"({"pieces": [{"shape": "square"}]})", "pieces[0].shape: no shape square"},
    {R"({"pieces": [{"marks": [{"colour": "#12g456"}]}]})", "pieces[0].marks[0].colour: no colour #12g456"},
    {R"({"pieces": [{"form": "thick"}]})", "pieces[0].form: neither turned nor flat"},
    {R"({"pieces": [{"size": 1e30}]})", "pieces[0].size: "},
    {R"({"pieces": [{"repeat": 1000000000}]})", "pieces[0].repeat: "},
    {R"({"pieces": [{"repeat": 50, "ring": 50}]})", "pieces: more than 300 with all copies"},
    {R"({"pieces": [{"screws": 1000000}]})", "pieces[0].screws: "},
    {R"({"pieces": [{}], "screws": 1000000})", "screws: 1000000 is not between 0 and 300"},
    {R"({"pieces": [{"screws": [[0, 0.9]]}]})", "pieces[0].screws[0]: it lies beside its piece"},
    {R"({"pieces": [{"size": 2, "screws": [[0.5, 0], [0, 0], [0.1, 0]]}]})", "pieces[0].screws[2]: it lies on screw 1"},
    {R"({"pieces": [{"points": [[0, 0], [1, 0], [0.2, 0.2], [0, 1]]}]})", "pieces[0].points: "},
    {R"({"blocks": [["W"]], "faces": {"W": [{"size": -1}]}})", "faces.W[0].size: "},
    {R"({"blocks": [["W"]], "backs": {"W": [{"size": -1}]}})", "backs.W[0].size: "},
    {R"({"blocks": ["ww"], "colours": {"w": "white"}})", "blocks[0]: must be a list"},
};

}  // namespace

// The three triples of angles write the same direction: with the turn about z done first, then x,
// then y, the screw's up ends on the left. In (40, 180, -90) the z turn points it right and the
// half turn about y brings it left. The held box ends at x -0.5 and its neighbour spans -1.65 to
// -0.65, so the screw comes out into a gap of 0.15 and piece 1 has to block it.
TEST(LevelBuilder, ATiltedScrewIsJudgedWhereTheGameShowsIt) {
  auto piece = [](const char* name, glm::vec3 place, Json children) {
    return Json{{"name", name},
                {"pos", writeValue(place)},
                {"Part", Json::object()},
                {"BoxCollider", {{"size", {1, 1, 1}}}},
                {"children", std::move(children)}};
  };
  for (glm::vec3 angles : {glm::vec3(0, 0, 90), glm::vec3(90, 0, 90), glm::vec3(40, 180, -90)}) {
    Json screw{{"pos", {-0.5, 0, 0}}, {"rot", writeValue(angles)}, {"Screw", Json::object()}};  // out to the left
    Json model{{"children", Json::array({piece("held", {0, 0, 0}, Json::array({screw})),
                                         piece("in its way", {-1.15, 0, 0}, Json::array())})}};
    model["children"][1]["children"].push_back({{"pos", {0, 0.5, 0}}, {"Screw", Json::object()}});
    EXPECT_EQ(measureLevel(model).GetPartsBlockScrew(0), std::vector<int>{1}) << angles.x;
  }
}

TEST(LevelBuilder, NamesTheMemberThatIsWrittenWrongly) {
  for (const BrokenLevel& level : Slips) {
    std::vector<std::string> problems;
    EXPECT_FALSE(LevelPlan::read(level.plan, problems)) << level.plan;
    // Stops here when nothing was reported, since front() of an empty vector is undefined.
    ASSERT_FALSE(problems.empty()) << level.plan;
    // The start is compared, so entries that end in a colon and a space pin down the path to the
    // member and leave the rest of the wording open.
    EXPECT_TRUE(problems.front().starts_with(level.fault)) << problems.front() << "\n" << level.fault;
  }
}

TEST(LevelBuilder, NamesWhatIsWrongWithALevel) {
  for (const BrokenLevel& level : BrokenLevels) {
    BundleWriter writer;
    std::vector<std::string> problems;
    // A plan in this table has to be readable: value() throws on one that is not, and buildLevel
    // would not be reached.
    buildLevel("Model", readRecord<LevelPlan>(level.plan).value(), writer, problems);
    EXPECT_TRUE(
        std::ranges::any_of(problems, [&](auto& problem) { return problem.find(level.fault) != std::string::npos; }))
        << level.fault << "\n"
        << testing::PrintToString(problems);
  }
}
