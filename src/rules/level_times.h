#pragma once

/// How long things take in a level, in seconds. The rules wait as long as the show lasts.
struct LevelTimes {
  // --- a screw's flight ---
  static constexpr double PullOut = 0.3, Over = 0.4, In = 0.33, Flight = PullOut + Over + In;
  static constexpr double BetweenSwept = 0.1;  ///< the broom's screws leave one after the other
  // --- boxes, each stretched by the board's own time ---
  static constexpr double LidDown = 0.25, Pressed = 0.25, Away = 0.45, Leaving = LidDown + Pressed + Away;
  static constexpr double SlideIn = 0.25;
  // --- boxes as they are ---
  static constexpr double BeforeSlideIn = 0.01, DropIn = 0.6;
  // --- boosters, from the tap to their effect ---
  static constexpr double Hammer = 1, Drill = 1, Broom = 1.13, BroomDone = 2.03;
};
