#pragma once

#include "engine/object/object.h"
#include "engine/time/tween.h"
#include "rules/screw_color.h"

class Screw;

/// The tray under the boxes, where screws wait that no box wants, and the side box into which they are swept. With all
/// its holes taken the level is lost. It shows what the level in play has.
class ExtraScrewPanel : public Component {
 public:
  std::vector<Ref<Object>> holes;
  Ref<Object> cacheNode, broomNode, boxNode;
  Ref<Object> plate;  ///< what the holes are in: as wide as they need
  int initHoleCount = 5;
  float holeWidth = 0.78f;
  template <class F>
  void fields(F& f) {
    f("holes", holes), f("cacheNode", cacheNode), f("broomNode", broomNode), f("boxNode", boxNode);
    f("plate", plate), f("initHoleCount", initHoleCount), f("holeWidth", holeWidth);
  }

  // --- what the level in play says of it ---
  int currentHoleCount() const;
  bool holesFilled() const;

  // --- the show ---
  void Init();  ///< as the level has it, at once
  void RefreshHoles(bool anim);
  void AddHole();
  glm::vec3 GetNextHolePos() const;
  void ShowBoxNode();
  void HideBoxNode();
  void DebugSetMaxHole();
  void late() override;

  // --- not called by this game, but open to whoever builds on it ---
  int GetOccupiedHoles() const;
  bool CanAddHole() const;
  bool CanCacheScrews() const { return GetOccupiedHoles() > 0; }

 private:
  void setBoxShown(bool shown);
  float placeOf(int index) const { return holeWidth * (float(index) - float(currentHoleCount() - 1) / 2); }

  std::vector<int> _shown;  ///< the screws in the holes that the HUD was told of
  bool _boxShow = false;
  Sequence _sequence;
};
