#pragma once

#include "engine/drawing/sprite_renderer.h"
#include "engine/object/object.h"
#include "engine/time/tween.h"
#include "rules/level_play.h"

/// A slot in the row above the model, as the level in play has it: its box fills, closes, flies away, and the next one
/// slides in.
class ScrewBox : public Component {
 public:
  /// Whether each move refreshes the whole analysis, or only a full box. Tools switch it.
  static inline bool& CalculateOutDegreePerScrew = LevelPlay::CalculateOutDegreePerScrew;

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

  // --- what the level in play says of it ---
  ScrewColor Color() const { return info().boxColor; }
  bool IsUnlocked() const { return info().isUnlocked; }
  bool holesFilled() const { return AvailableHoleCount() == 0; }  ///< every hole is promised to a screw
  int AvailableHoleCount() const;
  bool AnimFlag() const;  ///< closing, or its successor is arriving
  bool isOver() const { return IsUnlocked() && Color() == ScrewColor::None && !AnimFlag(); }

  // --- the show ---
  void Init();            ///< as the level has it, at once
  void feelLanding();     ///< of a screw
  void close(int piece);  ///< with three screws, and a piece of the merge board or -1
  void slideIn();         ///< the next box
  void dropIn();          ///< the first box of a slot that was locked
  void arrived();         ///< it stands
  void leave();           ///< no other one comes
  void ClickBox();
  void stop();  ///< whatever it shows ends here

  void CheckMergePiece();
  void OnShowMergeAnim();

  // --- not called by this game, but open to whoever builds on it ---
  bool CanReceiveScrew(ScrewColor screwColor) const;

 private:
  const LevelState::BoxInfo& info() const;
  void ResetBox();
  void SetColor(ScrewColor newColor);

  Sequence _sequence;
  std::optional<float> _restY;
};
