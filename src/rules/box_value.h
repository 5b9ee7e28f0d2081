#pragma once

#include <map>
#include <vector>

#include "rules/out_degree.h"

/// Free holes in open boxes, by colour.
using ColorHoles = std::map<ScrewColor, int>;

/// What a box of one colour would ask of the player.
struct BoxPreferenceVo {
  static constexpr int NoScrews = 999;

  ScrewColor Color = ScrewColor::None;
  int DifficultyValue = 0;  ///< about how many screws must be parked to fill its next box
  int Weight = 0;
  std::vector<int> openScrewList, closeScrewList;  ///< ids: still to go into a box, the easiest first; gone
  bool isInReach = false;                          ///< one of them can be taken now

  int OpenScrewCount() const { return int(openScrewList.size()); }
  bool HasOuterScrew() const { return isInReach; }
  /// Its open boxes have room for all that is left of it.
  bool isExhausted(const ColorHoles& holes) const;
  /// `all` are the level's screws by id.
  void updateData(const ColorHoles& holes, const std::vector<ScrewPreferenceVo>& all);

 private:
  void sortScrewList(const std::vector<ScrewPreferenceVo>& all);
  int getSumValue(const ColorHoles& holes, const std::vector<ScrewPreferenceVo>& all) const;
};

/// The colours of a level: those that still need boxes, easiest first, and those that are done.
struct BoxPreferences {
  std::vector<BoxPreferenceVo> boxPreferenceVoList, closeBoxVoList;

  void create(const std::vector<ScrewPreferenceVo>& all);
  void update(const ColorHoles& holes, const std::vector<ScrewPreferenceVo>& all);
  void update(ScrewColor color, const ColorHoles& holes, const std::vector<ScrewPreferenceVo>& all);
  /// Those need no further box.
  void RemoveExhaustedBoxVo(const ColorHoles& holes);
  const BoxPreferenceVo* find(ScrewColor color) const;

 private:
  void sort();
};
