#pragma once

#include <vector>

#include "engine/input/input.h"
#include "engine/object/object.h"

struct TouchObj;
class Screw;
class ScrewLevel;

/// The player's fingers on a level's model. One taps screws, looks through pieces and turns the model; two change how
/// near it is.
class ModelTouch {
 public:
  explicit ModelTouch(ScrewLevel& level) : _level(level) {}
  void update();  ///< each frame

 private:
  void cancel();  ///< the press is taken away
  void pinch(const std::vector<Touch>& touches);
  void press();
  void release();
  Ref<Screw> nearestScrew(glm::vec2 finger) const;

  ScrewLevel& _level;
  Ref<TouchObj> _touchObj;
  Ref<Screw> _besideFinger;  ///< heads are smaller than fingertips: a quick tap means the nearest one
  double _pressSeconds = 0;
  float _initialTouchDistance = 0;
  bool _isPinching = false, _touchMoved = false;
  glm::vec2 _lastTouchPos{0};
};
