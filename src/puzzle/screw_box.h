#pragma once

#include "engine/drawing/sprite_renderer.h"
#include "engine/object/object.h"
#include "engine/time/tween.h"
#include "rules/box_choice.h"
#include "rules/level_save.h"
#include "rules/out_degree.h"

class Screw;

/// A slot in the row above the model. Its box takes three screws of its colour, closes, flies away, and the next one
/// slides in.
class ScrewBox : public Component {
 public:
  /// Whether each move refreshes the whole analysis, or only a full box. Tools switch it.
  static bool CalculateOutDegreePerScrew;

  std::vector<Ref<Object>> holesPos;
  Ref<SpriteRenderer> boxRenderer, coverRenderer, mergeItem;
  Ref<Object> lockNode, holesParent, mergeNode;
  bool openByAd = false;
  int boxIndex = 0;
  float AnimTimeScale = 0.8f;
  template <class F>
  void fields(F& f) {
    f("holesPos", holesPos), f("boxRenderer", boxRenderer), f("coverRenderer", coverRenderer);
    f("mergeItem", mergeItem), f("lockNode", lockNode), f("holesParent", holesParent), f("mergeNode", mergeNode);
    f("openByAd", openByAd), f("boxIndex", boxIndex), f("AnimTimeScale", AnimTimeScale);
  }

  bool holesFilled = false;     ///< every hole is promised to a screw
  int screwCollectedCount = 0;  ///< screws that have landed
  bool isOver = false;
  bool AnimFlag = false;  ///< closing, or its successor is arriving
  int boxNumber = 0;

  ScrewColor Color() const { return _color; }
  bool IsUnlocked() const { return _isOpen; }
  int AvailableHoleCount() const { return int(_useHolesPos.size()); }

  void Init();
  void ResetBox();
  void SetColor(ScrewColor newColor);
  Ref<Object> GetHoleTarget(Screw& screw);
  BoxSlot slot() const { return {_color, _isOpen && !AnimFlag && !holesFilled && !isOver, screwCollectedCount}; }
  bool CanReceiveScrew(ScrewColor screwColor) const { return slotForWaiting({slot()}, screwColor) == 0; }
  void ScrewBoxFullAnim();  ///< a screw has landed
  void CheckBoxFull();
  bool isClosing() const { return AnimFlag && holesFilled; }
  void ScrewBoxUpdate();
  void OpenNewBox();
  void SetBoxNumber();
  void UnlockSlot();
  void ClickBox();
  void stop();  ///< whatever it shows ends here

  void RecoverBox(const LevelSave::BoxInfo& boxInfo);
  void SetScrew(int index, Screw& screw);
  void CheckBoxColor();

  void CheckMergePiece();
  static float getMergeIconScale(int activityId, int mergeId);
  void OnShowMergeAnim();
  void CollectMergePiece();

 private:
  void addVo(const std::shared_ptr<ScrewPreferenceVo>& vo);
  void takeHole();
  void arrived(bool unlocked);

  ScrewColor _color = ScrewColor::None;
  std::vector<Ref<Object>> _useHolesPos;
  std::vector<std::shared_ptr<ScrewPreferenceVo>> _voList;
  int _mergeItemId = 0;
  bool _isOpen = false;
  Sequence _sequence;
  float _restY = 0;
};
