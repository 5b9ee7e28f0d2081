#pragma once

#include "engine/lifetime/world_value.h"
#include "rules/box_choice.h"
#include "rules/level_state.h"

/// What a level is made of; it doesn't change while the level is played.
struct LevelSetting {
  int level = 0;  ///< as the player counts them
  TableLevelItem row;
  LevelGraph graph;
  /// How hard boxes are to be: in this game, after a revive, and where that says nothing.
  TableDiffcultConfig::Section boxes, boxesAfterRevive, boxesUsually;
  LevelBoard board;
};

/// Something that a move or time has changed in a level. The components show it.
struct Happening {
  enum What {
    ScrewToBox,    ///< `screw` sets off to `hole` of the box in `slot`...
    ScrewToHole,   ///< ...to `hole` of the tray...
    ScrewToCache,  ///< ...or to the side box, after `seconds`
    ScrewLands,
    BoxCloses,   ///< the box in `slot`, with three screws of `color`; it takes `piece` of the merge board along
    NextBox,     ///< one of `color` comes to `slot`
    BoxDropsIn,  ///< one of `color` comes to `slot`, which was locked
    BoxArrives,
    SlotOpened,   ///< the first box of a slot that was locked has arrived
    SlotEnds,     ///< no box is needed there any more
    PieceBreaks,  ///< under the hammer
    HoleOpens,    ///< `hole`, the last of the tray now
    ReviveEnds,   ///< the tray is empty; a `hole` may be about to open
    Won,
    Lost,
  };
  What what{};
  int screw = -1, slot = -1, hole = -1, piece = -1;
  ScrewColor color = ScrewColor::None;
  double seconds = 0;
};

/// A level under the player's hands, by the rules alone. Each move changes its state at once, some more of it when
/// things have landed, closed or arrived, as `advance` tells it. The game, quick games and tests all play with this.
class LevelPlay {
 public:
  /// Whether each move looks at the whole model again, or only a full box. Tools switch it.
  static inline WorldValue<bool> CalculateOutDegreePerScrew{true};

  explicit LevelPlay(LevelSetting setting = {});

  // --- the beginning: one of these ---
  void begin();
  void beginWith(const std::vector<ScrewColor>& screwColors, const std::vector<ScrewColor>& boxColors);
  /// Goes on from a state that fits; everything that was under way is over.
  void goOnFrom(LevelState state);

  /// After `begin`: what was gathered and bought in this level while its toy was another one.
  void takeOver(const LevelState& earlier);

  // --- moves; false when they are not allowed now ---
  bool mayTake(int screw) const;  ///< whoever asks has seen that nothing blocks its way out
  bool take(int screw);           ///< a tapped screw whose way out is free
  bool breakPiece(int piece);
  bool openHole();
  bool sweepTray();
  bool openSlot();  ///< a lost level goes on with it
  /// A lost level goes on: with one more box, which is told by true, or else with an empty tray, to which a hole may be
  /// added.
  bool revive(bool addsHole);
  // For developers:
  void win();
  void lose();
  void openAllHoles() { _state.holes.resize(size_t(_setting.board.mostHoles), -1); }

  // --- what hangs on screws and rides on boxes, and decides nothing ---
  void hangKeys(std::vector<int> screws) { _state.key = std::move(screws); }
  void hideMergePieces(std::optional<std::map<int, int>> byBoxNumber) { _state.merge = std::move(byBoxNumber); }

  // --- time ---
  void advance(double seconds);
  void settle() { advance(INFINITY); }  ///< until nothing moves any more
  bool hasHappened() const { return !_happened.empty(); }
  /// All that happened since this was last asked, in order.
  std::vector<Happening> happened() { return std::exchange(_happened, {}); }

  // --- what is ---
  const LevelState& state() const { return _state; }
  const LevelSetting& setting() const { return _setting; }
  const LevelGraph& graph() const { return _setting.graph; }
  const BoxPreferences& preferences() const { return _boxes; }
  const std::vector<int>& unreachable() const { return _unreachable; }  ///< screws that can never leave
  int countScrews() const { return int(_state.screws.size()); }
  int countMoved() const { return _moved; }          ///< screws that have left in closed boxes
  bool isContinued() const { return _isContinued; }  ///< it went on from a state
  bool isStarted() const;                            ///< something was moved or bought
  bool isWon() const { return _won; }
  bool isLost() const { return _lost; }
  bool isMoving() const { return !_state.underWay.empty(); }
  bool isBusy(int slot) const;  ///< its box leaves, or the next one arrives
  bool isTrayFull() const { return occupiedHoles() == int(_state.holes.size()); }
  int occupiedHoles() const;
  bool canOpenHole() const { return int(_state.holes.size()) < _setting.board.mostHoles; }
  int firstLockedSlot() const;
  /// Some colour still needs a box: else nobody should buy one.
  bool needsBox() const;
  std::vector<BoxSlot> row() const;
  std::vector<ScrewColor> GetColorSortedList() const;  ///< of the screws in the tray, the most frequent first

 private:
  void AssignColor2Screw(const std::vector<ScrewColor>& colors, const std::vector<int>& order);
  void openFirstBoxes();
  void bringBox(int slot, ScrewColor color);
  ScrewColor NextBoxColor(ScrewColor lastColor, bool isMatchHoleColor);
  ColorHoles BuildColorHoleCountDict() const;
  bool doFixedBoxesFit() const;
  void analyse();
  void analyseAfter(const ScrewPreferenceVo& screw, bool boxIsFull);
  ScrewPreferenceVo& screwOf(int id) { return _state.screws[size_t(id)]; }
  const ScrewPreferenceVo& screwOf(int id) const { return _state.screws[size_t(id)]; }
  int countFlying(const std::vector<int>& screws) const;

  void leave(int screw);
  void sendToBox(int screw, int slot);
  void sendToCache(int screw, double delay);
  void sendWaiting();
  void closeIfFull(int slot);
  void strike(int piece);
  void sweep();

  void start(LevelState::UnderWay next);
  void finish(const LevelState::UnderWay& done);
  void checkEnd();
  void tell(Happening happening) { _happened.push_back(happening); }

  LevelSetting _setting;
  LevelState _state;
  BoxPreferences _boxes;
  std::vector<int> _unreachable;
  std::vector<Happening> _happened;
  int _moved = 0;
  bool _isContinued = false, _won = false, _lost = false;
};
