#pragma once

#include "engine/flat_physics/flat_collider.h"

class b2Body;
class b2Joint;

/// Falls, rolls and bounces in the flat world above it, with the colliders on its object and below. Whoever moves its
/// object moves the body; it keeps its speed.
class FlatBody : public Component {
 public:
  template <class F>
  void fields(F& f) {
    f("mass", _mass), f("gravity", _gravity), f("turns", _turns), f("fast", _fast);
  }

  glm::vec2 velocity() const;  ///< units a second
  void setVelocity(glm::vec2 velocity);
  /// Changes the speed by the push divided by its mass.
  void push(glm::vec2 push);
  void setGravity(float share);  ///< of the world's

  void enabled() override;
  void disabled() override;

 private:
  friend class FlatWorld;
  friend class FlatSpring;
  b2Body* made();

  Ref<FlatWorld> _world;
  float _mass = 1, _gravity = 1;
  bool _turns = true;
  bool _fast = false;  ///< never passes through a thin wall, however fast it is
  b2Body* _body = nullptr;
  glm::vec2 _before{0}, _now{0};  // places in the world at the last two steps
  float _angleBefore = 0, _angleNow = 0;
  glm::vec3 _shownPlace{0}, _shownAngles{0};  // as last written to the object: all else has been moved by the tree
};

/// Draws its body towards a place, as a spring does. Switched off it lets go.
class FlatSpring : public Component {
 public:
  glm::vec2 rest{0};     ///< seen from the pivot of the object above
  float frequency = 4;   ///< swings a second
  float damping = 0.3f;  ///< 1: it comes to rest without a swing
  template <class F>
  void fields(F& f) {
    f("rest", rest), f("frequency", frequency), f("damping", damping);
  }
  void enabled() override;
  void disabled() override;

 private:
  friend class FlatWorld;
  Ref<FlatWorld> _world;
  b2Joint* _joint = nullptr;
};
