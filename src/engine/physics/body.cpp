/*
 * Runs the game's bodies and hinges in one Bullet world and carries places both ways between it
 * and the object tree. An enabled body is only listed; its Bullet side is built by the next step,
 * or earlier when a speed is set or a hinge needs it. Each step takes up what the tree has moved,
 * renews stale hinges, simulates once and keeps the last two places. Showing blends those two into
 * the tree and remembers the place version, by which the next step tells its own writing from a
 * move made elsewhere.
 */
#include "engine/physics/body.h"

#include <btBulletDynamicsCommon.h>

#include "engine/object/component_class.h"
#include "engine/time/clock.h"

namespace {

constexpr float Margin = 0.001f;    // with Bullet's own, pieces would rest in the air
constexpr float LeastSeen = 1e-4f;  // a hundredth of a pixel, and half the radians of a turn

btVector3 toBullet(glm::vec3 v) { return {v.x, v.y, v.z}; }
glm::vec3 fromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btTransform toBullet(glm::vec3 position, glm::quat rotation) {
  return btTransform(btQuaternion(rotation.x, rotation.y, rotation.z, rotation.w), toBullet(position));
}

/// Of its speed a body loses `drag` a second, step by step; Bullet asks what is gone after a second.
btScalar dampingOf(float drag) {
  const double step = Clock::stepTime();
  // Bullet multiplies speed by (1 - damping)^step, so the power taken here cancels out and each
  // step keeps 1 - drag * step. With drag 0.5 and a step of 0.02 s, damping is 1 - 0.99^50, about
  // 0.395, and each step keeps 0.99. A drag too big for the step is cut off at 0 and takes all
  // speed.
  return btScalar(1 - std::pow(std::max(0.0, 1 - drag * step), 1 / step));
}

}  // namespace

// Bullet holds bare pointers, from the body to the shape and from the shape to the hulls; this
// order of members lets the body go first and the hulls last.
struct Body::Simulated {
  std::vector<std::unique_ptr<btConvexHullShape>> hulls;
  btCompoundShape shape;
  std::unique_ptr<btRigidBody> body;
  glm::vec3 scale{1};
  uint32_t shownVersion = 0;  // the place that was last written to the tree
  glm::vec3 before{0}, now{0};
  glm::quat turnedBefore{1, 0, 0, 0}, turnedNow{1, 0, 0, 0};
};

struct Hinge::Joint {
  std::unique_ptr<btHingeConstraint> constraint;
};

/// Bullet's world with the game's bodies in it.
class BodyWorld {
 public:
  BodyWorld() : dispatcher(&configuration), dynamics(&dispatcher, &broadphase, &solver, &configuration) {
    dynamics.setGravity({0, -9.81f, 0});
    dynamics.getSolverInfo().m_numIterations = 10;
  }

  static void take(Body& body, bool in) {
    BodyWorld& self = get();
    if (in) {
      self.bodies.push_back(&body);
    } else {
      std::erase(self.bodies, &body);
    }
  }
  static BodyWorld& get() {
    static BodyWorld world;
    return world;
  }

  void build(Body& owner) {
    Object& object = owner.object();
    auto made = std::make_unique<Body::Simulated>();
    made->scale = object.worldScale();
    for (Collider* collider : object.allBelow<Collider>()) {
      // Colliders below a nested body go to that body, not to this one as well.
      if (collider->object().getInParents<Body>() != &owner) continue;
      for (const Solid& solid : collider->solids()) {
        auto hull = std::make_unique<btConvexHullShape>();
        hull->setMargin(Margin);
        for (const glm::vec3& corner : solid.corners)
          hull->addPoint(toBullet(glm::inverse(object.rotation()) * (corner - object.position())), false);
        hull->recalcLocalAabb();
        made->shape.addChildShape(btTransform::getIdentity(), hull.get());
        made->hulls.push_back(std::move(hull));
      }
    }
    btVector3 inertia(0, 0, 0);
    float mass = owner.kinematic ? 0 : owner.mass;
    if (mass > 0 && made->shape.getNumChildShapes() > 0) made->shape.calculateLocalInertia(mass, inertia);
    btRigidBody::btRigidBodyConstructionInfo info(mass, nullptr, &made->shape, inertia);
    info.m_startWorldTransform = toBullet(object.position(), object.rotation());
    info.m_friction = owner.friction;
    info.m_linearDamping = dampingOf(owner.drag);
    info.m_angularDamping = dampingOf(owner.angularDrag);
    made->body = std::make_unique<btRigidBody>(info);
    if (owner.kinematic) {
      made->body->setCollisionFlags(made->body->getCollisionFlags() | btCollisionObject::CF_KINEMATIC_OBJECT);
    }
    // Setting a speed does not wake a sleeping Bullet body, so none may fall asleep.
    made->body->setActivationState(DISABLE_DEACTIVATION);
    // Group 1 meets only group 1; group 2 has an empty mask and meets nothing.
    int group = (layerMask(object.layer()) & Body::collidesOn) ? 1 : 2;
    dynamics.addRigidBody(made->body.get(), group, group == 1 ? 1 : 0);
    // Must follow addRigidBody, which gives the body the world's gravity.
    if (!owner.gravity) made->body->setGravity({0, 0, 0});
    made->before = made->now = object.position();
    made->turnedBefore = made->turnedNow = object.rotation();
    made->shownVersion = object.placeVersion();
    owner._simulated = std::move(made);
  }

  void drop(Body& owner) {
    if (!owner._simulated) return;
    // A joint refers to its bodies, so it goes before them; the stale mark has the next step make
    // it anew.
    for (Hinge* hinge : hinges) {
      if (!hinge->_joint || (hinge->connectedBody.get() != &owner && hinge->object().get<Body>() != &owner)) continue;
      hinge->cut();
      hinge->_stale = true;
    }
    btRigidBody& body = *owner._simulated->body;
    dynamics.removeRigidBody(&body);
    owner._simulated.reset();
  }

  void step() {
    for (Body* owner : bodies) {
      Object& object = owner->object();
      if (!owner->_simulated) build(*owner);
      Body::Simulated& made = *owner->_simulated;
      if (made.shownVersion == object.placeVersion()) continue;
      // The tree has moved it since: it goes along, with its speed.
      if (glm::distance(made.scale, object.worldScale()) > 1e-4f) {
        // The scale is baked into the hull corners, so a new one needs new shapes; the speeds
        // would go with the old Bullet body and are carried across.
        glm::vec3 speed = owner->velocity(), turning = owner->angularVelocity();
        drop(*owner);
        build(*owner);
        owner->setVelocity(speed);
        owner->setAngularVelocity(turning);
        continue;
      }
      made.now = object.position();
      made.turnedNow = object.rotation();
      made.shownVersion = object.placeVersion();
      made.body->setWorldTransform(toBullet(made.now, made.turnedNow));
      made.body->setInterpolationWorldTransform(made.body->getWorldTransform());
    }
    // Comes after the bodies, as rebuilding one marks its hinges stale; they are back before
    // anything is simulated.
    for (Hinge* hinge : hinges) {
      if (std::exchange(hinge->_stale, false)) hinge->refresh();
    }
    bool anyMoves = std::ranges::any_of(bodies, [](const Body* body) { return !body->kinematic; });
    if (!anyMoves) return;
    // With no substeps allowed, Bullet makes one step of just this length and keeps no leftover
    // time.
    dynamics.stepSimulation(btScalar(gameClock().stepTime()), 0);
    for (Body* owner : bodies) {
      if (owner->kinematic) continue;
      Body::Simulated& made = *owner->_simulated;
      made.before = made.now;
      made.turnedBefore = made.turnedNow;
      const btTransform& place = made.body->getWorldTransform();
      btQuaternion turned = place.getRotation();
      made.now = fromBullet(place.getOrigin());
      made.turnedNow = glm::quat(turned.w(), turned.x(), turned.y(), turned.z());
    }
  }

  void show(float share) {
    for (Body* owner : bodies) {
      if (owner->kinematic || !owner->_simulated) continue;
      Body::Simulated& made = *owner->_simulated;
      Object& object = owner->object();
      if (made.shownVersion != object.placeVersion()) continue;  // moved by the tree; the next step takes it up
      glm::vec3 position = glm::mix(made.before, made.now, share);
      glm::quat turned = glm::slerp(made.turnedBefore, made.turnedNow, share);
      // Measured against the tree, not the last step, so slow drift adds up until it shows: at
      // 0.00004 a frame, the third frame writes it.
      bool isSeen =
          glm::distance(position, object.position()) > LeastSeen || glm::length(turned - object.rotation()) > LeastSeen;
      if (!isSeen) continue;  // what hangs still lets the picture rest
      object.setPosition(position);
      object.setRotation(turned);
      // Read after both writes, or the next step would take them for a move by someone else.
      made.shownVersion = object.placeVersion();
    }
  }

  /// Room for the contacts of a level. The library's own, for thousands, would take 4 MB; beyond it asks for more.
  static btDefaultCollisionConstructionInfo smallPools() {
    btDefaultCollisionConstructionInfo info;
    info.m_defaultMaxPersistentManifoldPoolSize = info.m_defaultMaxCollisionAlgorithmPoolSize = 256;
    return info;
  }

  btDefaultCollisionConfiguration configuration{smallPools()};
  btCollisionDispatcher dispatcher;
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld dynamics;
  std::vector<Body*> bodies;
  std::vector<Hinge*> hinges;
};

Body::Body() = default;
Body::~Body() = default;

void Body::enabled() { BodyWorld::take(*this, true); }
void Body::disabled() {
  BodyWorld::take(*this, false);
  BodyWorld::get().drop(*this);
}

void Body::setKinematic(bool isKinematic) {
  if (std::exchange(kinematic, isKinematic) == isKinematic) return;
  // Mass and flags are fixed when the Bullet body is built, so it is built anew, at rest.
  BodyWorld::get().drop(*this);
  if (isRunning()) BodyWorld::get().build(*this);
}

glm::vec3 Body::velocity() const {
  return _simulated ? fromBullet(_simulated->body->getLinearVelocity()) : glm::vec3(0);
}
void Body::setVelocity(glm::vec3 velocity) {
  // Built now if need be, so that a speed given before the first step is not lost; a body neither
  // built nor running ignores it.
  if (!_simulated && isRunning()) BodyWorld::get().build(*this);
  if (_simulated) _simulated->body->setLinearVelocity(toBullet(velocity));
}
glm::vec3 Body::angularVelocity() const {
  return _simulated ? fromBullet(_simulated->body->getAngularVelocity()) : glm::vec3(0);
}
void Body::setAngularVelocity(glm::vec3 velocity) {
  if (!_simulated && isRunning()) BodyWorld::get().build(*this);
  if (_simulated) _simulated->body->setAngularVelocity(toBullet(velocity));
}

Hinge::Hinge() = default;
Hinge::~Hinge() = default;

void Hinge::enabled() { BodyWorld::get().hinges.push_back(this); }
void Hinge::disabled() {
  std::erase(BodyWorld::get().hinges, this);
  cut();
}

void Hinge::cut() {
  if (!_joint) return;
  BodyWorld::get().dynamics.removeConstraint(_joint->constraint.get());
  _joint.reset();
}

void Hinge::refresh() {
  cut();
  Body* own = object().get<Body>();
  if (!own) return;
  BodyWorld& world = BodyWorld::get();
  for (Body* body : {own, connectedBody.get()}) {
    if (body && !body->_simulated) world.build(*body);
  }
  // Anchors are given unscaled while the hulls carry the scale: at scale 2, anchor (0, 1, 0)
  // becomes (0, 2, 0).
  auto inBody = [](const Body& body, glm::vec3 point) { return toBullet(point * body.object().worldScale()); };
  btVector3 turning = toBullet(glm::normalize(axis));
  _joint = std::make_unique<Joint>();
  if (connectedBody) {
    // From the own axes to the world, then into the other body's: the world's x, seen from a body
    // turned 90 degrees about z, is (0, -1, 0).
    glm::vec3 other = glm::inverse(connectedBody->object().rotation()) * (object().rotation() * glm::normalize(axis));
    btVector3 otherAxis = toBullet(other);
    _joint->constraint = std::make_unique<btHingeConstraint>(
        *own->_simulated->body, *connectedBody->_simulated->body, inBody(*own, anchor),
        inBody(*connectedBody, connectedAnchor), turning, otherAxis);
  } else {
    // With no partner, Bullet ties the body to the spot in the world where the anchor is now.
    _joint->constraint = std::make_unique<btHingeConstraint>(*own->_simulated->body, inBody(*own, anchor), turning);
  }
  // The `true` keeps the two linked bodies from colliding with each other.
  world.dynamics.addConstraint(_joint->constraint.get(), true);
}

void stepBodies() { BodyWorld::get().step(); }
void showBodies(float share) { BodyWorld::get().show(share); }

void registerPhysics() {
  ComponentClasses& classes = componentClasses();
  classes.add<BoxCollider>("BoxCollider");
  classes.add<HullCollider>("HullCollider");
  classes.add<Body>("Body");
  classes.add<Hinge>("Hinge");
}
