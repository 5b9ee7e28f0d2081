#pragma once

#include <optional>

#include "assets/level_tables.h"
#include "foundation/util.h"
#include "rules/box_value.h"

// Which colours a level has, which screw gets which, and what the next box is.

/// `n` colours, those that look alike only when too few others are left.
std::vector<ScrewColor> PickColor(int n);
/// Colours for `totalCount` screws by weights, three of one after the other.
std::vector<ScrewColor> InitColors(const std::vector<ScrewColor>& useColors, const std::vector<int>& weights,
                                   int totalCount);
/// Mixes a list of colours in windows: narrow ones keep a colour's three screws close together.
void shuffleInWindows(std::vector<ScrewColor>& colors, const std::vector<float>& range,
                      const std::vector<int>& interval);
/// Screws from the most reachable to the deepest, equals in any order.
std::vector<int> orderByDegree(const std::vector<ScrewPreferenceVo>& screws);

/// Draws the colours of boxes by a level's difficulty table. Each level has its own luck, so one that is gone on with
/// draws what it would have drawn.
class BoxDraw {
 public:
  struct Moment {
    int progress = 0;                         ///< percent of the screws that have left
    std::vector<ScrewColor> busy;             ///< of open boxes that are not full
    ScrewColor lastColor = ScrewColor::None;  ///< of the box that has just closed
  };
  int difficultyValueOffset = 0;  ///< how far the last draws lay beside what was wanted
  int luck = Util::getRandomNum(0, INT_MAX);
  template <class F>
  void fields(F& f) {
    f("offset", difficultyValueOffset), f("luck", luck);
  }

  /// None when no colour is left that needs a box.
  std::optional<ScrewColor> FindBoxVoWithCurProgress(const BoxPreferences& boxes, const TableLevelItem& level,
                                                     const TableDiffcultConfig::Section& section,
                                                     const TableDiffcultConfig::Section& common, const Moment& moment);
};
