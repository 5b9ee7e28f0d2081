#pragma once

#include "foundation/event_params.h"
#include "puzzle/screw.h"
#include "rules/colour_choice.h"

class ScrewLevel;

/// Decides every colour of a level: of its screws when it starts, and of each box that opens.
class ColorAssigner : public Component {
 public:
  std::vector<Colour> allColors;  ///< how each colour looks, by its number
  template <class F>
  void fields(F& f) {
    f("allColors", allColors);
  }
  static bool s_OutputScrewInfos;  ///< developers may log how the colours are spread

  void Init(ScrewLevel& screwLevel, const TableLevelItem& levelItem);
  void InitWithColorStrategy(ScrewLevel& screwLevel, const TableLevelItem& levelItem);
  void InitRecoverSeq(ScrewLevel& screwLevel, const TableLevelItem& levelItem);
  void InitFixedSeq(ScrewLevel& screwLevel, const TableLevelItem& levelItem, const std::vector<ScrewColor>& screwColors,
                    const std::vector<ScrewColor>& boxColors);
  /// None when no further box is needed.
  ScrewColor NextBoxColor(ScrewColor lastColor, bool isMatchHoleColor, bool easyMode);
  const std::map<int, int>& ScrewColorCountDic() const { return _screwColorCountDic; }
  const BoxPreferences& preferences() const { return _boxes; }

  void created() override;
  void destroyed() override;

 private:
  void begin(ScrewLevel& screwLevel, const TableLevelItem& levelItem);
  void AssignColor2Screw(const std::vector<ScrewColor>& screwColors, bool sortByDegree);
  void analyse();
  /// The analysis, with the time that it took for the report of the level.
  void timed(const std::function<void()>& work);
  void openBoxes(bool takeNumbers);
  ColorHoles BuildColorHoleCountDict() const;
  void onUpdateScrewReferenceValue(const IEventParam*);
  void OnScrewStatusChanged(const IEventParam* param);

  std::map<int, int> _screwColorCountDic;
  Ref<ScrewLevel> level;
  TableLevelItem _tableLevelItem;
  std::vector<ScrewColor> _boxColorSeq;
  size_t _boxIndex = 0;
  BoxDraw _draw;
  BoxPreferences _boxes;
  std::vector<ScrewPreferenceVo*> _vos;
  const TableDiffcultConfig::Section* _difficultyDic = nullptr;
};
