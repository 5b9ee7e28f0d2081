#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/fields.h"
#include "rules/level_state.h"

/// A level in play, as it is kept between two runs of the game.
struct LevelSave {
  struct BoxInfo {
    ScrewColor boxColor = ScrewColor::None;
    bool isUnlocked = false;
    std::vector<int> boxScrews;
    int boxNumber = 0;
  };
  struct Fault {
    std::string type, log, message;
  };

  int level = 0;
  std::string prefab;
  int collect = 0;
  std::vector<int> key;
  std::vector<int> holes;  ///< the screw in each extra hole, or -1
  std::vector<BoxInfo> boxes;
  std::vector<ScrewColor> colors;  ///< of each screw
  std::vector<ScrewState> states;
  Json info = Json::object();
  std::optional<std::map<int, int>> merge;  ///< box number to merge piece
  std::vector<int> mergeCollect;

  /// None when the text is no saved level.
  static std::optional<LevelSave> read(const std::string& text);
  std::string write() const;
  /// What is wrong with it for a model of so many screws on a field of so many slots and holes.
  std::optional<Fault> check(int screwCount, int slotCount, int mostHoles) const;

  static char ScrewToChar(int colour, ScrewState state);
  static void CharToColorAndPos(char character, int& colour, ScrewState& state);
};
