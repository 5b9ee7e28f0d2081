/*
 * Lets bodies and springs join a world above them when switched on and leave it when switched off,
 * which also destroys their Box2D part.
 */
#include "engine/flat_physics/flat_body.h"

#include "engine/flat_physics/flat_world.h"
#include "engine/flat_physics/units.h"

void FlatBody::enabled() { FlatWorld::join(*this); }
void FlatBody::disabled() {
  if (_world) _world->leave(*this);
}

/// With the speed that it gets before its first step.
b2Body* FlatBody::made() {
  // Built now instead of in the next step, as a speed can only be kept by a Box2D body.
  if (!_body && _world && isRunning()) _world->build(*this);
  return _world ? _body : nullptr;
}

glm::vec2 FlatBody::velocity() const { return _world && _body ? fromBox(_body->GetLinearVelocity()) : glm::vec2(0); }

void FlatBody::setVelocity(glm::vec2 velocity) {
  if (b2Body* body = made()) body->SetLinearVelocity(toBox(velocity));
}

// With a mass of 2, a push of 10 adds 5 units a second.
void FlatBody::push(glm::vec2 push) { setVelocity(velocity() + push / _mass); }

void FlatBody::setGravity(float share) {
  _gravity = share;
  if (_world && _body) _body->SetGravityScale(share);
}

void FlatSpring::enabled() { FlatWorld::join(*this); }
void FlatSpring::disabled() {
  if (_world) _world->leave(*this);
}
