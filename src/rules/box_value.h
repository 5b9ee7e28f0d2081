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
  std::vector<ScrewPreferenceVo*> openScrewList, closeScrewList;  ///< still to go into a box; gone

  int OpenScrewCount() const { return int(openScrewList.size()); }
  bool HasOuterScrew() const { return !openScrewList.empty() && openScrewList.front()->isAvailable(); }
  /// Its open boxes have room for all that is left of it.
  bool isExhausted(const ColorHoles& holes) const;
  /// `all` are the level's screws by id.
  void updateData(const ColorHoles& holes, const std::vector<ScrewPreferenceVo*>& all);

 private:
  void sortScrewList();
  int getSumValue(const ColorHoles& holes, const std::vector<ScrewPreferenceVo*>& all) const;
};

/// The colours of a level: those that still need boxes, easiest first, and those that are done.
struct BoxPreferences {
  std::vector<BoxPreferenceVo> boxPreferenceVoList, closeBoxVoList;

  void create(const std::vector<ScrewPreferenceVo*>& all);
  void update(const ColorHoles& holes, const std::vector<ScrewPreferenceVo*>& all);
  void update(ScrewColor color, const ColorHoles& holes, const std::vector<ScrewPreferenceVo*>& all);
  /// Those need no further box.
  void RemoveExhaustedBoxVo(const ColorHoles& holes);
  const BoxPreferenceVo* find(ScrewColor color) const;

 private:
  void sort();
};
