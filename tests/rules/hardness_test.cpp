/*
 * Guards how hard the levels are, by simulated games over all of them and by a closer look at
 * level 1. measureHardness() and countTries() supply rough figures that are compared with wide
 * margins. For level 1, Lesson searches the orders of taps without regard to time, and a last test
 * plays with random taps while time passes, which covers what the search leaves out.
 */
#include "engine/files/files.h"
#include "puzzle/color_assigner.h"
#include "rules/box_choice.h"
#include "rules/every_level.h"
#include "rules/level_builder.h"
#include "rules/level_checks.h"
#include "rules/level_hardness.h"
#include "test_world.h"

class Hardness : public TestWorld {};

/// A change of a model, of a table or of how screws find their places can spoil levels that nobody looks at. Some quick
/// games tell; what they tell is rough, so only what matters is asked.
TEST_F(Hardness, LevelsAskALittleMoreFromTenToTenAndNoneIsAWall) {
  constexpr int Games = 15, Ten = 10, Lives = 30, FirstEvening = 15;
  constexpr float Doubt = 0.035f, LeastWon[] = {0.5f, 0.3f, 0.15f};  // normal, hard, super hard
  std::vector<std::string> problems;
  const std::vector<BuiltLevel> levels = builtLevels(CONTENT_FOLDER, problems);
  ASSERT_GE(levels.size(), 60u);
  std::vector<float> tens;
  float asked[3]{};
  int counted[3]{};
  for (size_t i = 0; i < levels.size(); ++i) {
    const auto& [setting, difficulty, bundle] = levels[i];
    const LevelHardness level = measureHardness(setting, Games);
    const int label = setting.row.difficult;
    EXPECT_GE(level.won[std::size(Players) - 1], LeastWon[label]) << setting.row.prefabName << ", by good players";
    // Losses bring help, but only those of games that were well under way.
    EXPECT_LT(countTries(setting, difficulty, Players[0], Lives), setting.level <= FirstEvening ? 2.2f : 5.0f)
        << setting.row.prefabName << ", by careless players";
    if (i % Ten == 0) tens.push_back(0);
    // Adds each level's part of its group's average. The last group may be short: of 64 levels,
    // those from index 60 on are divided by 4, not 10.
    tens.back() += level.asks() / float(std::min<size_t>(Ten, levels.size() - i / Ten * Ten));
    asked[label] += level.asks(), ++counted[label];
  }
  // A group may ask slightly less than the one before, by less than Doubt, since so few games
  // leave noise.
  for (size_t i = 1; i < tens.size(); ++i)
    EXPECT_GT(tens[i], tens[i - 1] - Doubt) << "levels " << i * Ten + 1 << " to " << (i + 1) * Ten;
  for (int label : {1, 2}) {
    // A label without levels gives 0 / 0, which isn't a number, so the comparison fails instead of
    // passing unnoticed.
    const float here = asked[label] / float(counted[label]), below = asked[label - 1] / float(counted[label - 1]);
    EXPECT_GT(here, below + 0.05f) << "label " << label;
  }
}

namespace {

/// Level 1 with its fixed colours, tried in every order of taps.
class Lesson {
 public:
  explicit Lesson(LevelGraph graph) : _graph(std::move(graph)) {}

  /// The most extra holes that any order of taps takes.
  int mostParked(unsigned gone, std::vector<BoxSlot> row, size_t nextBox, std::vector<int> waiting) {
    auto state = std::tuple(gone, nextBox, waiting, row[0].color, row[0].landed, row[1].color, row[1].landed);
    // A state seen before returns 0, not its real value. That is enough for the outermost call,
    // because the first visit already passes its count up; results of inner calls may be too low.
    if (!_seen.insert(state).second) return 0;
    int most = int(waiting.size());
    for (int screw = 0; screw < int(Colours.size()); ++screw) {
      // One bit of gone stands for each screw, so the level must have no more screws than an
      // unsigned has bits.
      if (gone & (1u << screw) || isBlocked(screw, gone)) continue;
      auto rowNow = row;
      auto next = nextBox;
      auto left = waiting;
      left.push_back(screw);
      // Seating comes before counting, so a screw that goes straight into a box never counts as
      // parked.
      seat(rowNow, next, left);
      most = std::max(most, mostParked(gone | (1u << screw), rowNow, next, left));
    }
    return most;
  }

  static std::vector<BoxSlot> firstRow() { return {{Boxes[0], true, 0}, {Boxes[1], true, 0}}; }

 private:
  inline static const std::vector<ScrewColor> Colours = ColorAssigner::GetGuideScrewColors();
  inline static const std::vector<ScrewColor> Boxes = ColorAssigner::GetGuideBoxColors();

  bool isBlocked(int screw, unsigned gone) const {
    // A piece blocks the screw as long as any of its own holders is still in.
    return std::ranges::any_of(_graph.GetPartsBlockScrew(screw), [&](int piece) {
      return std::ranges::any_of(_graph.holders(piece), [&](int holder) { return !(gone & (1u << holder)); });
    });
  }

  static void seat(std::vector<BoxSlot>& row, size_t& nextBox, std::vector<int>& waiting) {
    for (size_t i = 0; i < waiting.size();) {
      int slot = slotForWaiting(row, Colours[size_t(waiting[i])]);
      if (slot < 0) {
        ++i;
        continue;
      }
      waiting.erase(waiting.begin() + std::ptrdiff_t(i));
      if (++row[size_t(slot)].landed < 3) continue;
      row[size_t(slot)] = nextBox < Boxes.size() ? BoxSlot{Boxes[nextBox++], true, 0} : BoxSlot{};
      // A new box may take screws that were passed over for the old one, so the search begins
      // again from the longest waiting.
      i = 0;
    }
  }

  LevelGraph _graph;
  std::set<std::tuple<unsigned, size_t, std::vector<int>, ScrewColor, int, ScrewColor, int>> _seen;
};

}  // namespace

TEST_F(Hardness, TheFirstLevelCantBeLost) {
  const LevelGraph graph = everyLevel(1).front().graph;
  // Lesson looks up colours by screw number, so there must be exactly one for each screw.
  ASSERT_EQ(graph.countScrews(), ColorAssigner::GetGuideScrewColors().size());
  // The 2 goes with firstRow(), which has already used the first two boxes.
  int most = Lesson(graph).mostParked(0, Lesson::firstRow(), 2, {});
  EXPECT_GT(most, 0);
  EXPECT_LT(most, 5) << "of five extra holes";
}

/// Nor by whoever taps on while boxes still come and go.
TEST_F(Hardness, NoHasteLosesTheFirstLevel) {
  constexpr int Games = 3000;
  const LevelSetting level = everyLevel(1).front();
  // A fixed seed, so that a failure can be repeated.
  std::mt19937 chance(7);
  for (int game = 0; game < Games; ++game) {
    LevelPlay play(level);
    play.beginWith(ColorAssigner::GetGuideScrewColors(), ColorAssigner::GetGuideBoxColors());
    const double patience = std::uniform_real_distribution<>(0.02, 1.2)(chance);
    while (!play.isWon() && !play.isLost()) {
      // Picks blindly; a screw that is gone or blocked is a wasted tap. Time moves on either way,
      // so boxes keep coming and going and the loop gets ahead.
      const int screw = int(chance() % level.graph.countScrews());
      if (play.mayTake(screw) && play.graph().GetPartsBlockScrew(screw).empty()) play.take(screw);
      play.advance(patience / 4);
    }
    ASSERT_TRUE(play.isWon()) << "with a tap every " << patience << " s";
  }
}
