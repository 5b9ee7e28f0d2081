#pragma once

#include <array>

/// The colours of screws and boxes. Saves and pictures know them by their numbers.
enum class ScrewColor {
  None = 0,  ///< no colour: a screw that is on its way to a box, a slot without one
  Red,
  Orange,
  Yellow,
  Green,
  LightBlue,
  Blue,
  Purple,
  White,
  Pink,
  Brown,
  LightPurple,
  Gray
};
inline constexpr int ScrewColorCount = 12;  ///< without None
inline constexpr int ScrewsInBox = 3;       ///< of its colour; then it closes

inline const char* nameOf(ScrewColor color) {
  constexpr std::array Names{"None",   "Red",   "Orange", "Yellow", "Green",       "LightBlue", "Blue",
                             "Purple", "White", "Pink",   "Brown",  "LightPurple", "Gray"};
  return Names[size_t(color) < Names.size() ? size_t(color) : 0];
}

/// Where a screw is, for the analysis.
enum class eScrewStatus { Free = 0, Hole = 1, Box = 2, Cache = 3, Used = 4 };

/// Normal levels are built of pieces, cube levels of blocks of one size.
enum class LevelType { Normal = 0, Cube = 1 };
