#pragma once

#include <memory>

#include "engine/flat_physics/flat_body.h"

/// A flat world of bodies and colliders on a canvas: everything below its object. It goes on in steps of one length, so
/// that the same throw runs the same way at any frame rate, whatever size the canvas shows it in.
class FlatWorld : public Component {
 public:
  glm::vec2 gravity{0, -981};  ///< units a second, each second
  template <class F>
  void fields(F& f) {
    f("gravity", gravity);
  }

  FlatWorld();
  ~FlatWorld() override;

  void step() override;    ///< moves everything on, then tells who met whom
  void update() override;  ///< shows it between its last two steps

 private:
  friend class FlatBody;
  friend class FlatCollider;
  friend class FlatSpring;
  struct Simulation;

  /// Into the world above its object; what takes part is built with the next step.
  template <class Part>
  static void join(Part& part);
  template <class Part>
  void leave(Part& part);

  glm::mat3 placeOf(const Object& object) const;
  void followTree();
  void build(FlatBody& body);
  void build(FlatCollider& collider);
  void build(FlatSpring& spring);
  void weigh(FlatBody& body);
  void drop(FlatBody& body);
  void drop(FlatCollider& collider);
  void drop(FlatSpring& spring);
  void show(float share);
  void tellContacts();

  std::unique_ptr<Simulation> _simulation;
};

void registerFlatPhysics();
