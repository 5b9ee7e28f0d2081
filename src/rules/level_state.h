#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "rules/colour_choice.h"

/// Where a screw is, in a written level.
enum class ScrewState { Removed = 0, InModel = 1, InHole = 2, InBox = 3, InCache = 4 };

/// The place where levels are played.
struct LevelBoard {
  std::vector<bool> lockedSlots{false, false, true, true};  ///< of the row of boxes: those that must be opened first
  int holes = 5, mostHoles = 8;                             ///< of the tray
  double boxTime = 0.8;                                     ///< stretches the time that boxes take to go and to come
};

/// A level in play, as data: where every screw is, which boxes stand open, what was bought and gathered, and what is
/// still under way. Who has this and the model can go on with the level from here.
struct LevelState {
  /// A slot in the row of boxes.
  struct BoxInfo {
    ScrewColor boxColor = ScrewColor::None;  ///< none while its box leaves, and when no other one comes
    bool isUnlocked = false;
    std::vector<int> boxScrews;  ///< all that were sent to its box, in order
    int boxNumber = 0;           ///< of that box in the level
  };
  /// What has begun, and changes the level when it is over.
  struct UnderWay {
    enum What : int {
      ScrewLands,
      BoxLeaves,
      BoxArrives,
      BoxDropsIn,
      HammerStrikes,
      HoleOpens,
      BroomSweeps,
      ReviveEnds
    };
    What what{};
    int which = 0;                            ///< the screw, slot or piece; how many holes a revive adds
    ScrewColor lastColor = ScrewColor::None;  ///< of the box that leaves
    double seconds = 0;                       ///< until it is over
    template <class F>
    void fields(F& f) {
      f("what", what), f("which", which), f("color", lastColor), f("seconds", seconds);
    }
  };
  /// Why a written level doesn't fit: a type for the reports, a line for the log, and what goes with the report.
  struct Fault {
    std::string type, log, message;
  };

  int level = 0;
  std::string prefab;
  std::vector<ScrewPreferenceVo> screws;  ///< by id
  std::vector<BoxInfo> boxes;
  std::vector<int> holes;          ///< the screw in each open extra hole, or -1
  std::vector<int> cache;          ///< screws in the side box, in order
  std::vector<UnderWay> underWay;  ///< what is over first comes first

  int collect = 0;                          ///< keys gathered
  std::vector<int> key;                     ///< screws of the model that carry one
  std::optional<std::map<int, int>> merge;  ///< box number to merge piece
  std::vector<int> mergeCollect;            ///< pieces gathered

  std::optional<std::vector<ScrewColor>> boxesToCome;  ///< where they are fixed beforehand
  BoxDraw draw;
  int easyBoxes = 0;  ///< so many of the next ones are easy, after a revive
  int revives = 0;
  int occupiedHoles = 0;       ///< summed up each time a box closes
  Json info = Json::object();  ///< the report of the level so far

  template <class F>
  void fields(F& f) {
    f("level", level), f("prefab", prefab), f("collect", collect), f("key", key), f("holes", holes), f("boxes", boxes);
    f.property("screws", [this] { return writeScrews(); }, [this](const std::string& text) { readScrews(text); });
    f("info", info), f("merge", merge, Presence::WhenSet);
    if (merge) f("mergeCollect", mergeCollect);
    f.property("colors", [this] { return writeColors(); }, [this](const std::string& text) { readColors(text); });
    f("cache", cache), f("underWay", underWay), f("boxesToCome", boxesToCome, Presence::WhenSet), f("draw", draw);
    f("easyBoxes", easyBoxes), f("revives", revives), f("occupiedHoles", occupiedHoles);
  }

  /// None when the text is no written level.
  static std::optional<LevelState> read(const std::string& text);
  std::string write() const { return writeRecord(*this); }
  /// Whether it is a state of that toy: as many screws, and each that has left could have done so.
  bool isOf(const LevelGraph& toy) const;
  /// What is wrong with it for a model of so many screws.
  std::optional<Fault> check(int screwCount, const LevelBoard& board) const;

  /// Screws that have left in closed boxes.
  int countMoved() const;
  ScrewState stateOf(int screw) const;

  static char ScrewToChar(int colour, ScrewState state);
  static void CharToColorAndPos(char character, int& colour, ScrewState& state);

 private:
  void tidy();
  std::string writeScrews() const;
  void readScrews(const std::string& text);
  std::string writeColors() const;
  void readColors(const std::string& text);
};

template <>
struct JsonConverter<LevelState::BoxInfo> {
  static void read(const Json& json, LevelState::BoxInfo& box);
  static Json write(const LevelState::BoxInfo& box);
};
