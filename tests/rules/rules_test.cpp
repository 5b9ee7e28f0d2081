/*
 * Tests the rules that decide about boxes and colours on small inputs made by hand: which slot
 * takes a screw, how many screws must leave before another, how hard a box would be, and which
 * colour is drawn next. The graph tests lay plates and screws over each other and read the degrees
 * through degreesOf. The others fill the records directly, so the numbers they expect can be
 * worked out from the test alone.
 */
#include "assets/table_manager.h"
#include "rules/box_choice.h"
#include "rules/colour_choice.h"
#include "rules/dda.h"
#include "test_world.h"

using enum ScrewColor;

namespace {

class Rules : public TestWorld {};

// The id equals the index, which is also the screw's number in the graph and in OutPathScrews.
std::vector<ScrewPreferenceVo> recordsOf(size_t count) {
  std::vector<ScrewPreferenceVo> records(count);
  for (size_t i = 0; i < count; ++i) records[i].id = int(i);
  return records;
}

/// A screw that stands upright on a flat place.
ScrewPlace screwAt(glm::vec3 place, std::vector<int> pieces) {
  ScrewPlace screw;
  screw.position = place;
  screw.pieces = std::move(pieces);
  return screw;
}

// Plates are 0.1 thick, so a screw on one stands 0.05 above its centre: at 0.25 on a plate at 0.2.
Solid plate(glm::vec3 centre, float width) { return Solid::box(centre, {width, 0.1f, width}); }

// The records are made anew here, so a caller has to name all screws that have gone so far, not
// just the latest. The graph is not changed: removeScrew has to be called on it separately.
std::vector<int> degreesOf(const LevelGraph& graph, std::vector<int> gone = {}) {
  std::vector<ScrewPreferenceVo> records = recordsOf(graph.countScrews());
  for (int screw : gone) records[size_t(screw)].setStatus(eScrewStatus::Box);
  CalculateScrewOutDegrees(records, graph);
  std::vector<int> degrees;
  for (const ScrewPreferenceVo& record : records) degrees.push_back(record.OutDegree);
  return degrees;
}

}  // namespace

TEST_F(Rules, ATapPrefersALaterBoxThatHasBegun) {
  const BoxSlot full{Red, false, 3}, blue{Blue, true, 1};
  auto red = [](int landed) { return BoxSlot{Red, true, landed}; };
  // A tap goes to the last box of its colour that has a screw already and, if none has, to the
  // first open one: with 2, 0 and 1 landed it takes slot 2. A waiting screw takes the first open
  // box of its colour, slot 0 there. The full box is not open and is passed over.
  struct {
    std::vector<BoxSlot> row;
    int tap, waiting;
  } const cases[] = {
      {{blue}, -1, -1},
      {{red(1)}, 0, 0},
      {{red(0), red(0)}, 0, 0},
      {{red(0), red(2)}, 1, 0},
      {{red(2), red(1)}, 1, 0},
      {{red(2), red(0), red(1)}, 2, 0},
      {{full, blue, red(0)}, 2, 2},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(slotForTap(c.row, Red), c.tap) << &c - cases;
    EXPECT_EQ(slotForWaiting(c.row, Red), c.waiting) << &c - cases;
  }
  // None is no colour to match, not even with an open slot that is None itself.
  EXPECT_EQ(slotForTap({{None, true, 0}}, None), -1);
}

// --- how deep a screw sits ---

TEST_F(Rules, CountsTheScrewsThatMustLeaveFirst) {
  // Two screws hold the plate over the first one.
  LevelGraph covered = LevelGraph::measure(
      {screwAt({0, 0.05f, 0}, {0}), screwAt({-0.3f, 0.25f, 0}, {1}), screwAt({0.3f, 0.25f, 0}, {1})},
      {{plate({0, 0, 0}, 2)}, {plate({0, 0.2f, 0}, 1)}});
  // A screw counts itself, so 1 means that it can leave at once and 3 that two others go first.
  EXPECT_EQ(degreesOf(covered), (std::vector{3, 1, 1}));

  // Two plates over it share a screw, which counts once.
  LevelGraph shared =
      LevelGraph::measure({screwAt({0, 0.05f, 0}, {0}), screwAt({-0.3f, 0.25f, 0}, {1, 2})},
                          {{plate({0, 0, 0}, 2)}, {plate({-0.5f, 0.2f, 0}, 1)}, {plate({0.5f, 0.2f, 0}, 1)}});
  EXPECT_EQ(degreesOf(shared), (std::vector{2, 1}));

  // Each piece has a roof over the other one's screw: neither can ever leave.
  LevelGraph ring = LevelGraph::measure(
      {screwAt({-1, 0.05f, 0}, {0}), screwAt({1, 0.05f, 0}, {1})},
      {{plate({-1, 0, 0}, 1), plate({1, 0.2f, 0}, 1)}, {plate({1, 0, 0}, 1), plate({-1, 0.2f, 0}, 1)}});
  EXPECT_EQ(degreesOf(ring), (std::vector{ScrewPreferenceVo::Unresolved, ScrewPreferenceVo::Unresolved}));
}

TEST_F(Rules, WhatHidesAScrewStillCountsOnceItsBlockerHasGone) {
  // Three plates lie above each other, and the top one, 12 wide, reaches over everything. The
  // count for the lowest screw falls by one with each screw that goes, so the top one still counts
  // after the middle one has left.
  LevelGraph graph =
      LevelGraph::measure({screwAt({0, 0.05f, 0}, {0}), screwAt({0, 0.25f, 0}, {1}), screwAt({0, 1.05f, 0}, {2})},
                          {{plate({0, 0, 0}, 2)}, {plate({0, 0.2f, 0}, 0.5f)}, {plate({0, 1, 0}, 12)}});
  EXPECT_EQ(degreesOf(graph)[0], 3);
  graph.removeScrew(1);
  EXPECT_EQ(degreesOf(graph, {1})[0], 2);
  graph.removeScrew(2);
  EXPECT_EQ(degreesOf(graph, {1, 2})[0], 1);
}

// --- what a box asks of the player ---

TEST_F(Rules, ABoxIsAsHardAsTheScrewsThatMustBeParkedForIt) {
  // Red: one waits in a hole, one can leave, one lies under a yellow and a green one.
  std::vector<ScrewPreferenceVo> records = recordsOf(5);
  const ScrewColor colors[] = {Red, Red, Red, Yellow, Green};
  for (size_t i = 0; i < records.size(); ++i) {
    records[i].color = colors[i];
    records[i].OutDegree = 1;
    // A path ends with the screw itself, so its length is the OutDegree: 3, 4, 2 for the covered
    // red one.
    records[i].OutPathScrews = {int(i)};
  }
  records[0].setStatus(eScrewStatus::Hole);
  records[2].OutDegree = 3;
  records[2].OutPathScrews = {3, 4, 2};
  struct {
    const char* what;
    // Free places in open boxes by colour. With none open, yellow and green must both be parked
    // and the waiting red one frees a hole: 2 - 1 = 1. A yellow box leaves green to park, 1 - 1 =
    // 0, and boxes for both give 0 - 1 = -1.
    ColorHoles holes;
    int difficulty, weight;
  } const cases[] = {
      {"both must be parked, one hole is freed", {}, 1, 3},
      {"a yellow box is open", {{Yellow, 2}}, 0, 2},
      {"boxes for both", {{Yellow, 2}, {Green, 1}}, -1, 2},
      {"a red box lacks two", {{Red, 2}}, -1, 2},
  };
  for (const auto& c : cases) {
    BoxPreferences boxes;
    boxes.create(records);
    boxes.update(c.holes, records);
    const BoxPreferenceVo* red = boxes.find(Red);
    ASSERT_TRUE(red) << c.what;
    EXPECT_EQ(red->DifficultyValue, c.difficulty) << c.what;
    EXPECT_EQ(red->Weight, c.weight) << c.what;
    EXPECT_TRUE(red->HasOuterScrew());
  }
  BoxPreferences boxes;
  boxes.create(records);
  // The three red screws fit into the three free places, so no further red box is on offer.
  boxes.update({{Red, 3}}, records);
  EXPECT_FALSE(boxes.find(Red)) << "its open box has room for all that are left";
}

// --- colours ---

TEST_F(Rules, ALevelHasItsColoursInThreesAndNoneThatLookAlike) {
  // The number of colours runs through 1 to 9 again and again, as the choice is random and one
  // good pick proves little.
  for (int round = 0; round < 200; ++round) {
    std::vector<ScrewColor> picked = PickColor(1 + round % 9);
    EXPECT_EQ(std::set(picked.begin(), picked.end()).size(), size_t(1 + round % 9));
    for (auto [one, other] : {std::pair(Purple, LightPurple), {Brown, Gray}, {Blue, LightPurple}})
      EXPECT_FALSE(std::ranges::count(picked, one) && std::ranges::count(picked, other)) << round;
  }
  // Thirty screws are ten boxes. Shares of 2, 1 and 1 give 5, 2 and 2 whole boxes, and the tenth
  // makes the first colour 6 boxes, or 18 screws.
  std::vector<ScrewColor> colors = InitColors({Red, Blue, Green}, {2, 1, 1}, 30);
  ASSERT_EQ(colors.size(), 30u);
  EXPECT_EQ(std::ranges::count(colors, Red), 18);  // the box left over goes to the first colour
  EXPECT_EQ(std::ranges::count(colors, Blue), 6);
  EXPECT_EQ(std::ranges::count(colors, Green), 6);
  for (size_t i = 0; i < colors.size(); i += 3) EXPECT_EQ(colors[i], colors[i + 2]);

  shuffleInWindows(colors, {0.5f, 0.5f}, {6, 12});
  // The shuffle changes places and not colours, so the count must hold.
  EXPECT_EQ(std::ranges::count(colors, Red), 18);
}

TEST_F(Rules, TheNextBoxIsAsHardAsTheTableSays) {
  BoxPreferences boxes;
  for (auto [color, difficulty] : {std::pair(Red, -1), {Blue, 0}, {Green, 0}, {Yellow, 4}})
    boxes.boxPreferenceVoList.push_back({color, difficulty, 3, {0}, {}, true});
  TableLevelItem level;
  level.force_outer_screw_progress = 100;
  // Draws sixty times from a table with a single row and collects the colours seen. With four
  // equally likely colours one would be missed about once in eight million runs, so the exact sets
  // can be expected.
  auto draw = [&](std::pair<int, int> range, std::vector<ScrewColor> busy, ScrewColor last) {
    TableDiffcultConfig table;
    table.parse({{"common", {{{"id", 1}, {"sum_value", {range.first, range.second}}, {"weight", 1}}}}});
    std::set<ScrewColor> seen;
    for (int i = 0; i < 60; ++i)
      seen.insert(*BoxDraw().FindBoxVoWithCurProgress(boxes, level, table.dic, table.dic, {0, busy, last}));
    return seen;
  };
  using Colours = std::set<ScrewColor>;
  EXPECT_EQ(draw({0, 0}, {}, None), (Colours{Blue, Green}));
  EXPECT_EQ(draw({0, 0}, {}, Blue), Colours{Green}) << "another colour than the last one where there is one";
  // Blue comes again although it was the last one: a repeat is preferred to a colour whose box is
  // busy.
  EXPECT_EQ(draw({0, 0}, {Green}, Blue), Colours{Blue});
  EXPECT_EQ(draw({-3, 5}, {}, None), (Colours{Red, Blue, Green, Yellow}));
  // Yellow with 4 is closer to this range than the zeros are, yet it is not drawn: the search goes
  // down, towards easier boxes.
  EXPECT_EQ(draw({2, 3}, {}, None), (Colours{Blue, Green})) << "nothing fits: the nearest below";
  EXPECT_EQ(draw({0, 0}, {Red, Blue, Green, Yellow}, None), Colours{Red}) << "all are busy: the easiest";

  for (BoxPreferenceVo& box : boxes.boxPreferenceVoList) box.isInReach = false;
  level.force_outer_screw_progress = 0;
  // Yellow has exactly the 4 asked for, but with no box in reach the easiest one comes instead.
  EXPECT_EQ(draw({4, 4}, {}, None), Colours{Red}) << "early boxes need a screw that can be taken";
  boxes.boxPreferenceVoList.clear();
  // With nothing to choose from the result is empty, so it must be tested before it is used.
  EXPECT_FALSE(BoxDraw().FindBoxVoWithCurProgress(boxes, level, {}, {}, {}));
}

TEST_F(Rules, WhoKeepsLosingGetsHelp) {
  // Up to level 20 each loss adds one step of help, and 9 losses still give 3, the highest here.
  // From level 21 on one loss gives nothing, and it takes 3, 5 and 6 losses to reach the steps.
  struct {
    int level, losses, help;
  } const cases[] = {{20, 0, 0}, {20, 1, 1}, {5, 2, 2}, {20, 9, 3}, {21, 1, 0}, {50, 3, 1}, {50, 5, 2}, {50, 6, 3}};
  for (const auto& c : cases) EXPECT_EQ(DDA::Level(c.level, c.losses), c.help) << c.level << ", " << c.losses;
  TableManager::SetEnableDDA(0);
  EXPECT_EQ(DDA::Level(5, 3), -1);
  // The switch is static and outlives this test: left off, it would give later tests -1 instead of
  // their level of help.
  TableManager::SetEnableDDA(1);
}
