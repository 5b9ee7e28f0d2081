#pragma once

#include "engine/drawing/painter.h"
#include "engine/object/object.h"

/// Lets a band of light run across what its object shows, again and again while it is enabled.
class Shine : public Component {
 public:
  float width = 0.2f;                  ///< share of the way across
  float rotation = 118;                ///< of the band, in degrees; 90 stands upright
  float softness = 1;                  ///< 0: sharp edges, 1: fades from its middle on
  float period = 5;                    ///< seconds from one to the next
  glm::vec4 colour{1};                 ///< of the light; above 1 it dazzles
  static constexpr float Pass = 1.1f;  ///< seconds that it takes to cross

  template <class F>
  void fields(F& f) {
    f("width", width), f("rotation", rotation), f("softness", softness), f("period", period), f("colour", colour);
  }

  void enabled() override;
  /// As it lies at this moment; none between two of them.
  ShineBand band() const;

 private:
  double _begunAt = 0;
};
