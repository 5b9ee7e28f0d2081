#pragma once

#include "engine/lifetime/world_value.h"

#include <array>

/// How often the boards of the merge event and of the pinball have opened by themselves today: each twice at most.
class BoardOpenings {
 public:
  enum Board { Merge, Pinball };
  static bool mayOpen(Board board);
  static void count(Board board);
  /// The merge board has opened after the hard level just won; one board is enough then.
  static inline WorldValue<bool> mergeHasOpened;

 private:
  static std::array<int, 2> ofToday();
};
