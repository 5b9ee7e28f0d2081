#pragma once

#include <memory>

#include "engine/drawing/mesh_renderer.h"
#include "engine/physics/body.h"
#include "engine/time/tween.h"
#include "foundation/event_params.h"
#include "puzzle/touch_obj.h"
#include "rules/out_degree.h"

class AnalysisScript;
class ElementKey;
class PartCube;
class PartInterface;
class ScrewBox;

/// One screw. Tapped, it sees whether a piece stands in its way; free, it flies into a box of its colour or into an
/// extra hole. Whoever moves it tells the level's save at once; the flight is only the show.
class Screw : public Component, public TouchObj {
 public:
  static constexpr float screwInHoleScale = 1.25f, screwInCacheScale = 1.23f;
  static constexpr float LongScrew = 0.4f;

  float length = 0.22f;
  bool isShort = false;
  template <class F>
  void fields(F& f) {
    f("length", length), f("isShort", isShort);
  }

  ScrewColor color = ScrewColor::None;  ///< None from the moment it is sent to a box
  int id = 0;
  bool isMoving = false;  ///< it has begun to leave the model
  bool animFlag = false;  ///< it flies
  std::shared_ptr<ScrewPreferenceVo> vo;
  Ref<Object> animNode;
  Ref<MeshRenderer> meshRenderer;

  // --- a tap ---
  void OnClicked() override;
  void OnClickScrew();
  bool BlockedByOther();
  void BlockMoveAnim();
  float GetScrewOutLength() const;
  ScrewPlace place() const;  ///< for the analysis

  // --- flights ---
  void MoveScrewToTargetPos(const Ref<Object>& targetNode, const Ref<ScrewBox>& screwBox);
  void MoveToScrewBox(const Ref<ScrewBox>& screwBox, bool scaleAnim);
  void MoveScrewToCacheNode(const Ref<Object>& targetNode, double delay = 0);
  void StopMoveSeq();

  // --- the pieces that it holds ---
  void holdPiece(const Ref<PartInterface>& piece);
  void SetPartCube(const Ref<PartCube>& cube);
  Ref<PartCube> getPartCube() const { return _partCube; }
  void CheckParts();
  void RemoveFromPart();
  void RestoreRemoveScrew();

  // --- back into its saved place ---
  void RestoreToDestroyed();
  void RestoreToCache();
  void RestoreToHole(int holeIndex);
  void RestoreToBox(int boxIndex, int boxHoleIndex);
  void sitIn(Object& hole, float size);  ///< as if it had flown there

  // --- looks ---
  void SetColor(ScrewColor newColor);
  ScrewColor originalColor() const { return _originalColor; }
  void ShowOutline();
  void HideOutline();
  void CheckHideOutline() {
    if (_outline) HideOutline();
  }

  void AddKey();
  bool HasKey() const { return bool(_key); }
  Ref<Body> rigidbody();  ///< what pieces and keys hang on

  /// For the level checker: what blocks it only at the longer of two ways that differ by a hair.
  bool CheckBlockWithOffset(float percent, std::string& collideName);
  std::string CheckBlockCritical();

  void created() override;
  void start() override;
  void destroyed() override;

 private:
  void leaveModel();
  void leavePieces();
  Sequence flight(glm::vec3 end, float sizeAtEnd, std::function<void()> leaves);
  bool isOwn(const Object& piece) const;
  void stopListening();
  void onDoScrewOut(const IEventParam* param);
  void onShowHideAnalysis(const IEventParam*);

  std::vector<Ref<PartInterface>> _pieces;
  Ref<PartCube> _partCube;
  float _pullDistance = 0.3f;
  Sequence _moveSequence;
  Ref<ElementKey> _key;
  Ref<Body> _rigidbody;
  Ref<AnalysisScript> Analysis;
  ScrewColor _originalColor = ScrewColor::None;
  bool _outline = false;
  static constexpr float tolerance = 0.02f;
};

/// Numbers over a screw, for developers: its id and how deep it sits.
class AnalysisScript : public Component {
 public:
  Ref<Object> _textRoot;
  Ref<class Label> _text, _idText;
  Ref<Screw> parentScrew;
  template <class F>
  void fields(F& f) {
    f("textRoot", _textRoot), f("text", _text), f("idText", _idText);
  }
  void start() override;
  void update() override { refreshText(0); }
  void onShowHideAnalysis();
  void refreshText(int value);
};
