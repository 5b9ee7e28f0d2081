#pragma once

#include "engine/drawing/colour.h"
#include "engine/lifetime/world_value.h"
#include "engine/object/component.h"
#include "rules/level_play.h"

/// How colours look, and the beginning of a level's play, in which all its colours are decided.
class ColorAssigner : public Component {
 public:
  std::vector<Colour> allColors;  ///< how each colour looks, by its number
  template <class F>
  void fields(F& f) {
    f("allColors", allColors);
  }
  static inline WorldValue<bool> s_OutputScrewInfos;  ///< developers may log how the colours are spread

  /// Level 1 has fixed colours, a saved level its own, and every other one draws them.
  LevelPlay begin(LevelSetting setting, std::optional<LevelState> saved) const;
  /// How many screws of the level in play have each colour, by its number.
  std::map<int, int> ScrewColorCountDic() const;

  static std::vector<ScrewColor> GetGuideScrewColors();
  static std::vector<ScrewColor> GetGuideBoxColors();
};
