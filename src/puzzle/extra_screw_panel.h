#pragma once

#include "engine/object/object.h"
#include "engine/time/tween.h"
#include "rules/screw_color.h"

class Screw;

/// One hole of the tray.
class ExtraScrewHole : public Component {
 public:
  bool isFilled = false;  ///< taken, also by a screw that still flies to it
  Ref<Screw> screw() const { return _screw; }
  void setScrew(const Ref<Screw>& screw) { _screw = screw, _screwChanged = true; }
  void Init();
  void late() override;

 private:
  Ref<Screw> _screw;
  bool _screwChanged = false;
};

/// The tray under the boxes, where screws wait that no box wants, and the side box into which they are swept. With all
/// its holes taken the level is lost.
class ExtraScrewPanel : public Component {
 public:
  std::vector<Ref<ExtraScrewHole>> holes;
  Ref<Object> cacheNode, broomNode, boxNode;
  Ref<Object> plate;  ///< what the holes are in: as wide as they need
  int initHoleCount = 5;
  float holeWidth = 0.78f;
  template <class F>
  void fields(F& f) {
    f("holes", holes), f("cacheNode", cacheNode), f("broomNode", broomNode), f("boxNode", boxNode);
    f("plate", plate), f("initHoleCount", initHoleCount), f("holeWidth", holeWidth);
  }

  bool holesFilled = false;
  int currentHoleCount() const { return _currentHoleCount; }

  void Init();
  void RefreshHoles(bool anim);
  Ref<Object> GetHoleTarget(Screw& screw, int& holeIndex);
  bool AreAllHolesFilled() const { return GetOccupiedHoles() == _currentHoleCount; }
  int GetOccupiedHoles() const;
  bool CanAddHole() const { return _currentHoleCount < int(holes.size()); }
  void AddHole();
  glm::vec3 GetNextHolePos() const;
  /// Sends waiting screws into boxes that can take them.
  void CheckScrews();
  bool CanCacheScrews() const;
  void CacheScrews();
  void MoveToCacheNode(Screw& screw, float delay);
  void ShowBoxNode();
  void HideBoxNode();
  void SetHoleScrew(int holeIndex, Screw& screw);
  void AddCachedScrew(Screw& screw);
  void InitRecoverInfo(bool showBox, int holeCount);
  std::vector<ScrewColor> GetColorSortedList() const;
  void DebugSetMaxHole();

 private:
  void setBoxShown(bool shown);
  float placeOf(int index) const { return holeWidth * (float(index) - float(_currentHoleCount - 1) / 2); }

  int _currentHoleCount = 0;
  std::vector<Ref<Screw>> _cachedScrewList;
  bool _boxShow = false;
  Sequence _sequence;
};
