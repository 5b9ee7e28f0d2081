#pragma once

#include <memory>

#include "engine/drawing/mesh_renderer.h"
#include "engine/physics/body.h"
#include "engine/time/tween.h"
#include "foundation/event_keys.h"
#include "puzzle/touch_obj.h"
#include "rules/out_degree.h"

class AnalysisScript;
class ElementKey;
class PartCube;
class PartInterface;

/// One screw. Tapped, it sees whether a piece stands in its way; free, it becomes a move of the level in play. Where it
/// then flies is decided there; this is the show.
class Screw : public Component, public TouchObj {
 public:
  static constexpr float screwInHoleScale = 1.25f, screwInCacheScale = 1.23f;
  static constexpr float screwInBoxScale = 1.05f;  ///< three stand side by side
  static constexpr float LongScrew = 0.4f;

  float length = 0.22f;
  bool isShort = false;
  std::vector<std::string> also;  ///< other pieces that it holds: a long one goes on into what its own stands on
  bool isFirm = false;            ///< its piece doesn't swing when it is the last one
  bool isAboveFace = false;       ///< a key that hung here would cover an eye or a mouth
  template <class F>
  void fields(F& f) {
    f("length", length), f("isShort", isShort), f("also", also), f("isFirm", isFirm), f("isAboveFace", isAboveFace);
  }

  int id = 0;
  Ref<Object> animNode;
  Ref<MeshRenderer> meshRenderer;

  // --- what the level in play says of it ---
  const ScrewPreferenceVo& vo() const;
  bool isMoving() const { return vo().status != eScrewStatus::Free; }  ///< it has begun to leave the model
  ScrewColor color() const;                                            ///< none from the moment it is sent to a box

  // --- a tap ---
  void OnClicked() override;
  void OnClickScrew();
  bool BlockedByOther();
  void BlockMoveAnim();
  void showBlocker();  ///< it knocks against the piece that stands in its way, and that piece shows itself
  float GetScrewOutLength() const;
  ScrewPlace place() const;  ///< for the analysis

  // --- flights ---
  /// To its seat, wherever that is by then. Hidden ones vanish in it: the side box shows no screws.
  void flyTo(const Ref<Object>& seat, float sizeThere, bool hides = false, double delay = 0);
  void land();
  void sitIn(const Ref<Object>& seat, float sizeThere, bool hides = false);  ///< as if it had flown there

  // --- the pieces that it holds ---
  void holdPiece(const Ref<PartInterface>& piece);
  /// Its own piece, as long as nothing else hangs on this screw alone, or lies over it.
  bool letsSwing(const PartInterface& piece) const;
  void SetPartCube(const Ref<PartCube>& cube);
  /// It lets go of them, once. Those that no screw holds any more fall, or are gone `atOnce`.
  void CheckParts(bool atOnce = false);

  // --- looks ---
  void SetColor(ScrewColor newColor);
  void ShowOutline();
  void HideOutline();
  void CheckHideOutline() {
    if (_outline) HideOutline();
  }

  /// Those under another piece are drawn smaller: they would stick out of that. Whatever uncovers or covers them asks
  /// for it.
  static void fitUnderPieces();
  void AddKey();
  bool HasKey() const { return bool(_key); }
  Ref<Body> rigidbody();  ///< what pieces and keys hang on

  /// For the level checker: what blocks it only at the longer of two ways that differ by a hair.
  bool CheckBlockWithOffset(float percent, std::string& collideName);
  std::string CheckBlockCritical();

  void created() override;
  void start() override;

  // --- not called by this game, but open to whoever builds on it ---
  Ref<PartCube> getPartCube() const { return _partCube; }
  ScrewColor originalColor() const { return _originalColor; }

 private:
  void leaveModel();
  bool isOwn(const Object& piece) const;
  void onDoScrewOut(const DoScrewOut& wish);
  void onShowHideAnalysis();

  std::vector<Ref<PartInterface>> _pieces;
  Ref<PartCube> _partCube;
  float _pullDistance = 0.3f;
  Sequence _moveSequence;
  Ref<Object> _seat, _blocker;
  float _sizeThere = 1;
  bool _hides = false;
  Ref<ElementKey> _key;
  Ref<Body> _rigidbody;
  Ref<AnalysisScript> Analysis;
  ScrewColor _originalColor = ScrewColor::None;
  bool _inModel = true, _outline = false, _landsAloud = false;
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
