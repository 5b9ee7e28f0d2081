/*
 * Plays levels without drawing them: taps go in through take(), time passes through advance() or
 * settle(), and the tests look at the happenings and the state that come out. The first part uses
 * a row of nine uncovered screws, so that colours and boxes alone decide what happens. The second
 * part writes the state as text, damages it, and goes on from it after read() and check() have
 * accepted it. The last test plays the levels of the game in two copies, one of which is saved and
 * restored again and again.
 */
#include <random>

#include "rules/every_level.h"
#include "rules/level_times.h"
#include "rules/quick_game.h"
#include "test_world.h"

using enum ScrewColor;

namespace {

/// A row of screws that nothing covers, each in a piece of its own.
LevelSetting flatLevel(int screws) {
  std::vector<ScrewPlace> places;
  std::vector<std::vector<Solid>> pieces;
  for (int i = 0; i < screws; ++i) {
    ScrewPlace& screw = places.emplace_back();
    // A plate is 0.1 thick, so its top, where the screw stands, is at 0.05. Plates are 1 wide and
    // 3 apart, which leaves a gap of 2 between neighbours.
    screw.position = {float(i) * 3, 0.05f, 0};
    // Screw and piece share their number, so breakPiece(4) in the booster test concerns screw 4.
    screw.pieces = {i};
    pieces.push_back({Solid::box({float(i) * 3, 0, 0}, {1, 0.1f, 1})});
  }
  LevelSetting level;
  level.graph = LevelGraph::measure(places, pieces);
  // The revive test expects this number back in easyBoxes.
  level.row.revive_easy_box_count = 2;
  return level;
}

// Reduces the happenings to their kinds, in the order they came. Asking uses them up: the lists
// the tests expect hold just what came since the last call, so an extra call in between would
// change the next result.
std::vector<Happening::What> whatHappened(LevelPlay& play) {
  std::vector<Happening::What> all;
  for (const Happening& one : play.happened()) all.push_back(one.what);
  return all;
}

using Whats = std::vector<Happening::What>;

}  // namespace

class LevelRules : public TestWorld {
 protected:
  /// Nine screws: red, red, red, blue, blue, blue, green, green, green.
  static LevelPlay play(std::vector<ScrewColor> boxes = {Red, Blue, Green}) {
    LevelPlay play(flatLevel(9));
    // The first two boxes stand in the slots that are open from the start, and None leaves its
    // slot without a box. The rest wait in line: with Red, Blue, Green a tapped green screw goes
    // to a hole until one of the first two boxes has left.
    play.beginWith({Red, Red, Red, Blue, Blue, Blue, Green, Green, Green}, boxes);
    return play;
  }
};

TEST_F(LevelRules, AFullBoxLeavesAndTheNextOneTakesWhatWaits) {
  using enum Happening::What;
  LevelPlay level = play();
  for (int screw : {0, 6, 1}) EXPECT_TRUE(level.take(screw));
  EXPECT_FALSE(level.take(0)) << "it is gone";
  EXPECT_EQ(whatHappened(level), (Whats{ScrewToBox, ScrewToHole, ScrewToBox}));
  level.advance(LevelTimes::Flight);
  EXPECT_EQ(whatHappened(level), (Whats{ScrewLands, ScrewLands, ScrewLands}));
  EXPECT_EQ(level.occupiedHoles(), 1);

  level.take(2);
  level.advance(LevelTimes::Flight);
  EXPECT_EQ(whatHappened(level), (Whats{ScrewToBox, ScrewLands, BoxCloses}));
  // Screw 6 has landed too, but in a hole; the three of the closed box are what counts as moved.
  EXPECT_EQ(level.countMoved(), 3);
  EXPECT_TRUE(level.isBusy(0));
  level.advance(LevelTimes::Leaving * 0.8);
  EXPECT_EQ(whatHappened(level), Whats{NextBox});
  // The slot already has its new colour while that box is still on its way, so the colour alone
  // does not mean that it can take a screw.
  EXPECT_EQ(level.state().boxes[0].boxColor, Green);
  level.take(7);
  EXPECT_EQ(level.occupiedHoles(), 2) << "the green box has not arrived yet";
  level.advance(LevelTimes::BeforeSlideIn + LevelTimes::SlideIn * 0.8);
  // The second half of this list is the waiting pair, 6 and 7, which sets off once the box has
  // arrived. No landing is listed yet and still no hole is occupied: a hole is free as soon as its
  // screw leaves it.
  EXPECT_EQ(whatHappened(level), (Whats{ScrewToHole, BoxArrives, ScrewToBox, ScrewToBox}));
  EXPECT_EQ(level.occupiedHoles(), 0);
  for (int screw : {3, 4, 5, 8}) level.take(screw);
  level.settle();
  EXPECT_TRUE(level.isWon());
  EXPECT_FALSE(level.take(0));
}

/// With a full tray all depends on what still moves.
TEST_F(LevelRules, ACopyMadeInMidMoveIsALevelOfItsOwn) {
  LevelPlay level = play();
  for (int screw : {0, 1, 2}) level.take(screw);
  // Taken while three screws are in the air. If the copies shared any state, playing the other one
  // to its end would change the text of this level, which is compared with this one below.
  const LevelPlay before = level;
  LevelPlay other = level;
  for (int screw : {3, 4, 5}) other.take(screw);
  other.settle();
  EXPECT_EQ(other.countMoved(), 6);
  EXPECT_EQ(level.state().write(), before.state().write());
  level.settle();
  EXPECT_EQ(level.countMoved(), 3);
}

TEST_F(LevelRules, ALevelIsNotLostWhileABoxIsStillToComeOrToGo) {
  LevelPlay level = play({Red, Blue, Green});
  for (int screw : {0, 1, 6, 7, 8}) level.take(screw);
  level.settle();
  ASSERT_EQ(level.occupiedHoles(), 3);
  LevelPlay lost = play({Red, Red, Red});
  for (int screw : {3, 4, 5, 6, 7}) lost.take(screw);
  EXPECT_TRUE(lost.isTrayFull());
  EXPECT_FALSE(lost.take(0)) << "a full tray takes no more taps";
  // The fifth screw is still flying to its hole, and a loss is not declared before that movement
  // is over.
  lost.advance(LevelTimes::Flight / 2);
  EXPECT_FALSE(lost.isLost());
  lost.settle();
  EXPECT_TRUE(lost.isLost());

  // The third red one flies when the tray becomes full: its box goes, and the next one frees two holes.
  LevelPlay saved = play({Red, None, Blue});
  // Screws 3, 4, 6 and 7 fill four of the five holes and 8 will take the last. The blue box then
  // fetches 3 and 4, which leaves 6, 7 and 8.
  for (int screw : {0, 1, 3, 4, 6, 7}) saved.take(screw);
  saved.settle();
  ASSERT_EQ(saved.occupiedHoles(), 4);
  saved.take(2);
  saved.take(8);
  EXPECT_TRUE(saved.isTrayFull());
  saved.settle();
  EXPECT_FALSE(saved.isLost());
  EXPECT_EQ(saved.occupiedHoles(), 3);
}

TEST_F(LevelRules, BoostersWorkWhenTheyStrike) {
  LevelPlay level = play({Red, None, Green});
  EXPECT_FALSE(level.isStarted());
  EXPECT_FALSE(level.sweepTray()) << "nothing to sweep";
  EXPECT_TRUE(level.breakPiece(4));
  EXPECT_TRUE(level.isStarted()) << "it is paid for";
  level.advance(LevelTimes::Hammer / 2);
  // Half a stroke changes nothing yet: the booster is spent at once, its effect comes later.
  EXPECT_EQ(level.state().screws[4].status, eScrewStatus::Free);
  level.settle();
  EXPECT_EQ(level.state().cache, std::vector{4}) << "no box wants it";
  EXPECT_TRUE(level.graph().holders(4).empty());

  for (int screw : {3, 5, 6}) level.take(screw);
  level.settle();
  EXPECT_TRUE(level.sweepTray());
  level.settle();
  // The broom adds to the end of the cache: 4 came from the broken piece, then follow the holes in
  // their order.
  EXPECT_EQ(level.state().cache, (std::vector{4, 3, 5, 6}));
  EXPECT_TRUE(level.openHole());
  level.settle();
  EXPECT_EQ(level.state().holes.size(), 6u);
  while (level.canOpenHole()) {
    level.openHole();
    level.settle();
  }
  EXPECT_FALSE(level.openHole());

  EXPECT_TRUE(level.openSlot());
  EXPECT_TRUE(level.take(7)) << "a box takes screws while it drops in";
  level.settle();
  // Screw 7 flew while the box dropped in; 6 had to wait in the cache until it stood there, so it
  // comes second.
  EXPECT_EQ(level.state().boxes[2].boxScrews, (std::vector{7, 6}));
  EXPECT_FALSE(level.openSlot()) << "no colour is left that needs a box";
}

TEST_F(LevelRules, ALostLevelGoesOnWithABoxOrWithAnEmptyTray) {
  LevelPlay level = play({Red, None, Blue, Red, Green});
  auto lose = [&](std::vector<int> screws) {
    for (int screw : screws) level.take(screw);
    level.settle();
    return level.isLost();
  };
  ASSERT_TRUE(lose({3, 4, 6, 7, 8}));
  // A revive with a box ends the loss at once. Screws 3 and 4 then leave for the blue box, so of
  // the five occupied holes three stay occupied.
  EXPECT_TRUE(level.revive(true));
  EXPECT_FALSE(level.isLost());
  level.settle();
  EXPECT_EQ(level.occupiedHoles(), 3) << "the blue ones have a box now";
  EXPECT_EQ(level.state().easyBoxes, 2) << "of those that come from now on";
  level.openSlot();
  level.settle();

  LevelPlay full = play({Red, None});
  for (int screw : {3, 4, 6, 7, 8}) full.take(screw);
  full.settle();
  ASSERT_TRUE(full.isLost());
  // With no box to bring, the revive returns false but still helps: the five screws go to the
  // cache and the five holes become six. The level stays lost until this has been played out,
  // unlike above.
  EXPECT_FALSE(full.revive(true)) << "no slot is left to open";
  EXPECT_TRUE(full.isLost()) << "until the broom is done";
  full.settle();
  EXPECT_FALSE(full.isLost());
  EXPECT_EQ(full.state().cache.size(), 5u);
  EXPECT_EQ(full.state().holes.size(), 6u);
}

TEST_F(LevelRules, KeysAndMergePiecesAreGatheredWithTheirScrewsAndBoxes) {
  LevelPlay level = play();
  level.hangKeys({1, 4, 7});
  level.hideMergePieces(std::map<int, int>{{1, 101}, {3, 205}});
  for (int screw : {0, 1, 2}) level.take(screw);
  // The key of screw 1 counts from the tap on, without waiting for the flight; the merge piece is
  // looked at after the box has gone.
  EXPECT_EQ(level.state().collect, 1);
  EXPECT_EQ(level.state().key, (std::vector{4, 7}));
  level.settle();
  EXPECT_EQ(level.state().mergeCollect, std::vector{101});
}

// --- as text ---

TEST_F(LevelRules, ASavedScrewIsOneCharacter) {
  EXPECT_EQ(LevelState::ScrewToChar(0, ScrewState::Removed), char(48));
  EXPECT_EQ(LevelState::ScrewToChar(int(White), ScrewState::InCache), char(93));
  EXPECT_EQ(LevelState::ScrewToChar(int(Gray), ScrewState::InBox), char(112));
  for (int colour = 0; colour <= ScrewColorCount; ++colour) {
    for (int state = 0; state < 5; ++state) {
      char character = LevelState::ScrewToChar(colour, ScrewState(state));
      // A backslash would have to be escaped in JSON, and a screw would then take two characters
      // in the text.
      EXPECT_NE(character, '\\');
      // Starts at a value that is no colour, so a reader that leaves it alone is noticed.
      int readColour = -1;
      ScrewState readState{};
      LevelState::CharToColorAndPos(character, readColour, readState);
      EXPECT_EQ(std::pair(readColour, int(readState)), std::pair(colour, state));
    }
  }
}

/// What players have on their devices from before levels were kept whole: a box that closed has no successor yet.
TEST_F(LevelRules, AnOlderSaveIsGoneOnWith) {
  auto old = LevelState::read(R"({"level": 12, "prefab": "Cat", "collect": 0, "key": [7], "holes": [6, -1, -1, -1, -1],
      "boxes": [[1, 3, 0, 1], [0, 4], [0, 0], [0, 0]], "screws": "886000POO", "info": {}})");
  ASSERT_TRUE(old);
  LevelPlay level(flatLevel(9));
  // check() returns the fault it finds, so an empty result means that the save fits.
  ASSERT_FALSE(old->check(9, level.setting().board));
  level.goOnFrom(std::move(*old));
  EXPECT_EQ(level.countMoved(), 3);
  // Screws 3, 4 and 5 are gone, and 0, 1 and 2 belong to box 0. That leaves 6, 7 and 8 for the
  // slot without a successor: it becomes blue and fetches 6 from its hole before anybody taps.
  // Taps on 2, 7 and 8 then fill both boxes.
  EXPECT_EQ(level.state().boxes[1].boxColor, Blue);
  EXPECT_EQ(level.state().boxes[1].boxScrews, std::vector{6});
  for (int screw : {2, 7, 8}) EXPECT_TRUE(level.take(screw));
  level.settle();
  EXPECT_TRUE(level.isWon());
}

TEST_F(LevelRules, ASaveThatDoesNotFitIsRefusedByName) {
  LevelPlay level = play({Red, None, Blue});
  for (int screw : {0, 1, 2, 3, 6}) level.take(screw);
  level.settle();
  level.take(4);
  // The red box has left, box 0 is blue with 3 landed and 4 still in flight, and 6 lies in hole 1.
  // So there is a removed screw, an occupied hole, a box and a move under way to damage below.
  const LevelState whole = level.state();
  const LevelBoard& board = level.setting().board;
  ASSERT_FALSE(whole.check(9, board));
  EXPECT_EQ(whole.boxes[0].boxScrews, (std::vector{3, 4}));
  struct {
    const char* fault;
    std::function<void(LevelState&)> damage;
  } const cases[] = {
      {"RemovedScrew", [](LevelState& save) { save.screws[2].setStatus(eScrewStatus::Free); }},
      {"TotalScrew", [](LevelState& save) { save.screws.pop_back(); }},
      {"ScrewColor", [](LevelState& save) { save.screws[7].color = None; }},
      {"ScrewColor", [](LevelState& save) { save.screws[7].color = Red; }},
      {"HolePos", [](LevelState& save) { save.holes[1] = -1; }},
      {"HolePos", [](LevelState& save) { save.holes[0] = 6; }},
      {"BoxColor", [](LevelState& save) { save.boxes[0].boxColor = Red; }},
      {"ScrewPos", [](LevelState& save) { save.screws[3].setStatus(eScrewStatus::Free); }},
      {"Exception", [](LevelState& save) { save.boxes[0].boxScrews.push_back(99); }},
      {"Exception", [](LevelState& save) { save.boxes[0].boxScrews = {3, 3, 4, 4}; }},
      {"Exception", [](LevelState& save) { std::swap(save.boxes[0].boxScrews, save.boxes[3].boxScrews); }},
      {"Exception", [](LevelState& save) { save.boxes.pop_back(); }},
      {"Exception", [](LevelState& save) { save.holes.resize(9, -1); }},
      {"Exception", [](LevelState& save) { save.underWay[0].which = 9; }},
  };
  for (const auto& c : cases) {
    // A fresh copy for each case, so that the fault found belongs to that one damage.
    LevelState damaged = whole;
    c.damage(damaged);
    auto fault = damaged.check(9, board);
    ASSERT_TRUE(fault) << c.fault << " " << &c - cases;
    EXPECT_EQ(fault->type, c.fault) << fault->log;
  }
  // These fail earlier than the cases above: the text itself makes no record, so there is nothing
  // to check.
  for (const char* text : {"", "7", "{", "[]", R"({"screws": "0"})", R"({"boxes": [[1]], "holes": [], "screws": ""})"})
    EXPECT_FALSE(LevelState::read(text)) << text;
}

/// Whatever a broken disk makes of it: the save is refused, or the level can be played.
TEST_F(LevelRules, NoDamagedCharacterBreaksALevel) {
  struct {
    std::vector<int> taken;
    double pause;
  } const moments[] = {{{0, 1, 2, 3, 6}, 1.2}, {{0, 1}, 0.3}};
  int refused = 0, played = 0;
  for (const auto& [taken, pause] : moments) {
    // Two moments are saved: one after the red box was filled, with screws left over for the
    // holes, and one with the red box still short of a screw. Keys and a merge piece give their
    // fields content that can be damaged as well.
    LevelPlay level = play({Red, None, Blue, Green});
    level.hangKeys({5, 8});
    level.hideMergePieces(std::map<int, int>{{1, 101}});
    for (int screw : taken) level.take(screw);
    level.advance(pause);
    level.take(4);
    const std::string whole = level.state().write();
    for (size_t at = 0; at < whole.size(); ++at) {
      for (char other : {'0', '1', '3', '9', 'A', '-', '"', ','}) {
        std::string text = whole;
        // Where the same character stood there already, the text stays whole and the undamaged
        // save is played.
        text[at] = other;
        auto state = LevelState::read(text);
        if (!state || state->check(9, level.setting().board)) {
          ++refused;
          continue;
        }
        ++played;
        LevelPlay again(flatLevel(9));
        again.goOnFrom(std::move(*state));
        // Nothing covers a screw in this level, so one tap on each in turn, settled in between,
        // has to bring it to an end. Neither won nor lost would mean a game that is stuck.
        for (int screw = 0; screw < 9; ++screw) {
          again.take(screw);
          again.settle();
        }
        EXPECT_TRUE(again.isWon() || again.isLost()) << text;
      }
    }
  }
  // Both branches must have run often; otherwise a reader that refuses everything would pass this
  // test.
  EXPECT_GT(refused, 100);
  EXPECT_GT(played, 100);
}

// --- every level, written down and read again ---

class EveryLevel : public TestWorld {
 protected:
  // Takes the way a save goes after a restart: write, read, check against the board, compare with
  // the graph, and only then go on from it. The record is moved into the new play and must not be
  // used afterwards.
  static LevelPlay restored(const LevelSetting& level, const LevelPlay& play) {
    auto record = LevelState::read(play.state().write());
    EXPECT_TRUE(record);
    auto fault = record->check(play.countScrews(), level.board);
    // The message is evaluated when the expectation fails, which is just when there is a fault to
    // read the log from.
    EXPECT_FALSE(fault) << fault->log;
    EXPECT_TRUE(record->isOf(level.graph)) << level.row.prefabName;
    LevelPlay again(level);
    again.goOnFrom(std::move(*record));
    return again;
  }
};

/// One game goes on as if nothing were, the other one is killed and read again after each move, at any moment of it:
/// both must come to the same end, revives and boosters included.
TEST_F(EveryLevel, ComesToTheSameEndWhetherOrNotItIsInterrupted) {
  // The seed is fixed, and the numbers of mt19937 are the same everywhere. Taking a remainder
  // keeps it so, while the distribution classes may differ between libraries.
  std::mt19937 chance(7);
  auto pick = [&](int count) { return int(chance() % unsigned(count)); };
  int lost = 0, won = 0;
  for (const LevelSetting& level : everyLevel()) {
    LevelPlay whole(level);
    whole.begin();
    LevelPlay torn = restored(level, whole);
    for (int moves = 0; !whole.isWon(); ++moves) {
      // Stops a level that would go on for ever.
      ASSERT_LT(moves, 500) << level.row.prefabName;
      if (whole.isLost()) {
        ++lost;
        // Drawn once, before the loop over both plays: a draw inside it would give them different
        // orders and the comparison would mean nothing. The same holds for the piece and the wait
        // below.
        const bool addsHole = pick(2) == 0;
        for (LevelPlay* play : {&whole, &torn}) play->revive(addsHole);
      } else if (int booster = pick(30); booster < 3) {
        const int piece = pick(int(level.graph.countPieces()));
        for (LevelPlay* play : {&whole, &torn})
          booster == 0 ? play->openHole() : booster == 1 ? play->sweepTray() : play->breakPiece(piece);
      }
      for (int taps = 1 + pick(3); taps > 0; --taps) {  // quick players don't wait
        playOneMove(whole), playOneMove(torn);
        const double wait = double(pick(100)) / 50;
        whole.advance(wait), torn.advance(wait);
      }
      // Restored without settling first, so the save is made in the middle of flights and changing
      // boxes.
      torn = restored(level, torn);
      // Settled in one play alone: going on from a save has to bring what was moving to its end by
      // itself, or the two texts would differ.
      whole.settle();
      ASSERT_EQ(whole.state().write(), torn.state().write()) << level.row.prefabName << " after move " << moves;
      ASSERT_EQ(whole.isLost(), torn.isLost());
    }
    ++won;
  }
  EXPECT_GE(won, 60);
  // Without a single loss the revives would have gone untested.
  EXPECT_GT(lost, 0);
}
