#pragma once

#include <memory>

#include "engine/lifetime/world_value.h"
#include "engine/physics/collider.h"

/// Moves its object by the laws of a simple world: held in place while kinematic, else falling, turning and bumping
/// into other bodies on the layers that `collidesOn` names. Its shape is the colliders on its object and below.
class Body : public Component {
 public:
  bool kinematic = true, gravity = true;
  float mass = 1, drag = 0, angularDrag = 0.05f, friction = 0;
  template <class F>
  void fields(F& f) {
    f("kinematic", kinematic), f("gravity", gravity), f("mass", mass), f("drag", drag);
    f("angularDrag", angularDrag), f("friction", friction);
  }

  void setKinematic(bool isKinematic);
  glm::vec3 velocity() const;
  void setVelocity(glm::vec3 velocity);
  void addVelocity(glm::vec3 change) { setVelocity(velocity() + change); }
  glm::vec3 angularVelocity() const;
  void setAngularVelocity(glm::vec3 velocity);  ///< radians a second

  Body();
  ~Body() override;
  void enabled() override;
  void disabled() override;

  /// Bodies on these layers bump into each other, all else passes through.
  static inline WorldValue<LayerMask> collidesOn;

 private:
  friend class BodyWorld;
  friend class Hinge;
  struct Simulated;
  std::unique_ptr<Simulated> _simulated;
};

/// Lets a body swing about an axis of another one, or of a fixed place. The joined bodies pass through each other.
class Hinge : public Component {
 public:
  Ref<Body> connectedBody;
  glm::vec3 anchor{0}, connectedAnchor{0}, axis{0, 0, 1};  ///< in the local space of each body's object
  template <class F>
  void fields(F& f) {
    f("connectedBody", connectedBody), f("anchor", anchor), f("connectedAnchor", connectedAnchor), f("axis", axis);
  }
  void refresh();  ///< after its fields have changed; a change of scale is seen by itself

  Hinge();
  ~Hinge() override;
  void enabled() override;
  void start() override { refresh(); }
  void disabled() override;

 private:
  friend class BodyWorld;
  struct Joint;
  void cut();
  std::unique_ptr<Joint> _joint;
  bool _stale = false;  // one of its bodies was made anew
};

/// One step of all bodies; the frame calls it.
void stepBodies();
/// Shows them `share` of the way from the last step to the one before it.
void showBodies(float share);
void registerPhysics();
