/*
 * Runs a Box2D world for the components that join it. Each part of a step first lets followTree
 * build what is missing and take over what the tree moved, then Box2D moves the bodies, then
 * handlers hear of the contacts noted meanwhile. Between steps, update writes a mix of the last
 * two places back to the objects. Components hold raw Box2D pointers, which are cleared whenever
 * their targets are destroyed. The shown place and angles on a body tell this code's own writes
 * from those of others, so they must be noted after each write.
 */
#include "engine/flat_physics/flat_world.h"

#include "engine/flat_physics/units.h"
#include "engine/log/log.h"
#include "engine/object/component_class.h"
#include "engine/object/who.h"
#include "engine/time/clock.h"

namespace {

constexpr int Parts = 2;                      // of one step: a fast ball meets what it flies past
constexpr int Velocities = 8, Positions = 3;  // rounds of Box2D's solver

glm::vec2 at(const glm::mat3& place, glm::vec2 point) { return place * glm::vec3(point, 1); }
float turnOf(const glm::mat3& place) { return std::atan2(place[0].y, place[0].x); }

// Columns are the scaled right, the scaled up and the position: 90 degrees with scale (2, 3) gives
// (0, 2) and (-3, 0).
glm::mat3 makePlace(glm::vec2 position, float angle, glm::vec2 scale) {
  const glm::vec2 right(std::cos(angle), std::sin(angle));
  return {glm::vec3(right * scale.x, 0), glm::vec3(-right.y * scale.y, right.x * scale.y, 0), glm::vec3(position, 1)};
}

enum class Kind { Touched, Entered, Left };
struct Happening {
  Kind kind;
  Ref<FlatCollider> colliders[2];
  glm::vec2 velocity;  // of the second one, seen from the first
};

}  // namespace

// Holds the Box2D world, the lists of who takes part and what happened in it. Box2D calls the
// contact methods in the middle of its own work, when the world is locked against changes, so they
// just note happenings and tellContacts passes them on later.
struct FlatWorld::Simulation final : b2ContactListener {
  b2World world{{0, 0}};
  b2Body* ground;
  std::vector<FlatBody*> bodies;
  std::vector<FlatCollider*> colliders;
  std::vector<FlatSpring*> springs;
  std::vector<Happening> happenings;
  std::map<std::pair<FlatCollider*, FlatCollider*>, int> meetings;  // how many of their shapes touch
  // Set while a body or fixture is destroyed, because Box2D ends its contacts within that call.
  bool removing = false;

  Simulation() {
    world.SetContactListener(this);
    // Box2D does not wake a sleeping body when gravity changes, and step sets gravity anew each
    // time.
    world.SetAllowSleeping(false);
    // Still by default and at the origin: it carries colliders that have no body and is the fixed
    // end of springs.
    ground = world.CreateBody(&Still);
  }
  static inline const b2BodyDef Still;

  std::vector<FlatBody*>& listOf(const FlatBody&) { return bodies; }
  std::vector<FlatCollider*>& listOf(const FlatCollider&) { return colliders; }
  std::vector<FlatSpring*>& listOf(const FlatSpring&) { return springs; }

  static FlatCollider* colliderOf(b2Fixture* fixture) {
    return reinterpret_cast<FlatCollider*>(fixture->GetUserData().pointer);
  }
  void BeginContact(b2Contact* contact) override {
    b2Fixture *a = contact->GetFixtureA(), *b = contact->GetFixtureB();
    if (meetings[{colliderOf(a), colliderOf(b)}]++ > 0) return;  // another shape of the same two
    const bool sensor = a->IsSensor() || b->IsSensor();
    // Taken before this contact pushes anybody: with the first at 2 and the second at -3 it is -5.
    const b2Vec2 velocity = b->GetBody()->GetLinearVelocity() - a->GetBody()->GetLinearVelocity();
    happenings.push_back({sensor ? Kind::Entered : Kind::Touched, {colliderOf(a), colliderOf(b)}, fromBox(velocity)});
  }
  void EndContact(b2Contact* contact) override {
    b2Fixture *a = contact->GetFixtureA(), *b = contact->GetFixtureB();
    const auto met = meetings.find({colliderOf(a), colliderOf(b)});
    // With two shapes touching, the first to part only brings the count from 2 to 1, and the
    // colliders still meet.
    if (met == meetings.end() || --met->second > 0) return;
    meetings.erase(met);
    if (removing || (!a->IsSensor() && !b->IsSensor())) return;  // who is taken away has not left
    happenings.push_back({Kind::Left, {colliderOf(a), colliderOf(b)}, {}});
  }
};

FlatWorld::FlatWorld() : _simulation(std::make_unique<Simulation>()) {}
FlatWorld::~FlatWorld() = default;

// --- who takes part ---

template <class Part>
void FlatWorld::join(Part& part) {
  // Only enters the list, and Box2D's part follows in followTree or made. With no world above, the
  // component stays idle.
  part._world = part.object().template getInParents<FlatWorld>();
  if (part._world) part._world->_simulation->listOf(part).push_back(&part);
}

template <class Part>
void FlatWorld::leave(Part& part) {
  drop(part);
  std::erase(_simulation->listOf(part), &part);
}

// The templates are defined here alone, so each kind that other sources join or leave with needs
// its instance.
template void FlatWorld::join(FlatBody&);
template void FlatWorld::join(FlatCollider&);
template void FlatWorld::join(FlatSpring&);
template void FlatWorld::leave(FlatBody&);
template void FlatWorld::leave(FlatCollider&);
template void FlatWorld::leave(FlatSpring&);

/// Seen from the world's own object, so that it doesn't matter how the canvas shows that.
glm::mat3 FlatWorld::placeOf(const Object& object) const {
  glm::mat3 place(1);
  // Goes upwards and puts each parent in front: an object at 5 in a parent at 10 with scale 2 lies
  // at 20.
  for (const Object* step = &object; step && step != &this->object(); step = step->parent()) {
    place = makePlace(step->localPosition(), glm::radians(step->localAngles().z), step->localScale()) * place;
  }
  return place;
}

void FlatWorld::build(FlatBody& body) {
  const glm::mat3 place = placeOf(body.object());
  b2BodyDef definition;
  definition.type = b2_dynamicBody;
  definition.position = toBox(place[2]);
  definition.angle = turnOf(place);
  definition.fixedRotation = !body._turns;
  definition.bullet = body._fast;
  definition.gravityScale = body._gravity;
  body._body = _simulation->world.CreateBody(&definition);
  // Equal at first, so that frames before the first step do not show it coming from the origin.
  body._before = body._now = place[2];
  body._angleBefore = body._angleNow = definition.angle;
  // Without these notes show would take the object for one moved by the tree and leave it alone.
  body._shownPlace = body.object().localPosition();
  body._shownAngles = body.object().localAngles();
}

void FlatWorld::build(FlatCollider& collider) {
  FlatBody* body = collider.body();
  if (body && !body->_body) return;  // it is switched off, and so is what belongs to it
  // Remembered so that followTree can see when a collider on the ground has moved.
  collider._place = placeOf(collider.object());
  b2Body* owner = body ? body->_body : _simulation->ground;
  // Shapes are seen from their body, which has no scale.
  const b2Transform& origin = owner->GetTransform();
  // From the collider's object to the world, then to Box2D's units, then back through the turn and
  // place of the owner.
  auto seen = [&](glm::vec2 point) { return b2MulT(origin, toBox(at(collider._place, point))); };
  // A disc stays round, so its radius follows the scale along x alone.
  const float scale = glm::length(glm::vec2(collider._place[0])) / FlatUnit;
  auto add = [&](const b2Shape& shape) {
    b2FixtureDef definition;
    definition.shape = &shape;
    // Density only shares the weight out among the shapes by area, as weigh sets the sum
    // afterwards. Sensors add nothing to it.
    definition.density = collider._sensor ? 0 : 1;
    definition.isSensor = collider._sensor;
    definition.restitution = collider._bounce;
    definition.friction = collider._friction;
    definition.userData.pointer = reinterpret_cast<uintptr_t>(&collider);
    collider._fixtures.push_back(owner->CreateFixture(&definition));
  };
  auto addDisc = [&](glm::vec2 middle, float radius) {
    b2CircleShape disc;
    disc.m_p = seen(middle);
    disc.m_radius = radius * scale;
    add(disc);
  };
  auto addBox = [&](glm::vec2 middle, glm::vec2 right, glm::vec2 up) {
    const b2Vec2 corners[4] = {seen(middle - right - up), seen(middle + right - up), seen(middle + right + up),
                               seen(middle - right + up)};
    b2PolygonShape box;
    box.Set(corners, 4);
    add(box);
  };
  auto addLine = [&](glm::vec2 from, glm::vec2 to) {
    b2EdgeShape line;
    line.SetTwoSided(seen(from), seen(to));
    add(line);
  };
  for (const FlatShape& shape : collider._shapes) {
    const std::vector<float>& n = shape.numbers;
    // The cases index without checking, so a shape must bring the count that Kinds lists for it.
    switch (shape.kind) {
      case FlatShape::Kind::Disc:
        addDisc({n[0], n[1]}, n[2]);
        break;
      case FlatShape::Kind::Box:
        addBox({n[0], n[1]}, {n[2] / 2, 0}, {0, n[3] / 2});
        break;
      case FlatShape::Kind::Bar: {
        const glm::vec2 from(n[0], n[1]), to(n[2], n[3]), way = to - from;
        // Without a radius there is no area, so the bar becomes a thin line.
        if (n[4] <= 0) {
          addLine(from, to);
          break;
        }
        // Equal ends give no direction and would divide by zero; the discs alone remain. From (0,
        // 0) to (10, 0) with radius 2 the box is 10 by 4, and the discs round its ends.
        if (glm::length(way) > 0)
          addBox((from + to) / 2.0f, way / 2.0f, glm::vec2(-way.y, way.x) * n[4] / glm::length(way));
        addDisc(from, n[4]);
        addDisc(to, n[4]);
        break;
      }
      case FlatShape::Kind::Arc: {
        constexpr int Pieces = 24;
        auto corner = [&](int i) {
          // Neighbouring pieces share a corner, so the wall has no gaps: from 0 to 180 degrees
          // each spans 7.5.
          const float angle = glm::radians(glm::mix(n[3], n[4], float(i) / Pieces));
          return glm::vec2(n[0], n[1]) + n[2] * glm::vec2(std::cos(angle), std::sin(angle));
        };
        for (int i = 0; i < Pieces; ++i) addLine(corner(i), corner(i + 1));
        break;
      }
    }
  }
  // Box2D works the mass out again with each fixture that has density, so the wanted one is set
  // after the last.
  if (body) weigh(*body);
}

// Replaces the mass that Box2D summed up from the shapes, and scales the inertia alike so that the
// weight stays spread as it was: a sum of 4 with inertia 2 becomes mass 1 with 0.5. Needed after
// each change of fixtures.
void FlatWorld::weigh(FlatBody& body) {
  b2MassData mass;
  body._body->GetMassData(&mass);
  mass.I *= body._mass / mass.mass;
  mass.mass = body._mass;
  body._body->SetMassData(&mass);
}

void FlatWorld::build(FlatSpring& spring) {
  auto* body = spring.object().get<FlatBody>();
  // The joint stays null, so followTree tries again in the next part.
  if (!body || !body->_body) return;
  b2MouseJointDef definition;
  definition.bodyA = _simulation->ground;
  definition.bodyB = body->_body;
  definition.collideConnected = true;
  // The joint grips the body at its first target, so that has to be the body's own pivot. Only
  // then does SetTarget move the other end to the place of rest and the pull begin.
  definition.target = body->_body->GetPosition();
  definition.maxForce = 1e6f;
  // The stiffness comes from the body's mass, which must be set by now.
  b2LinearStiffness(definition.stiffness, definition.damping, spring.frequency, spring.damping, definition.bodyA,
                    definition.bodyB);
  auto* joint = static_cast<b2MouseJoint*>(_simulation->world.CreateJoint(&definition));
  joint->SetTarget(toBox(at(placeOf(*spring.object().parent()), spring.rest)));
  spring._joint = joint;
}

void FlatWorld::drop(FlatBody& body) {
  if (!body._body) return;
  // DestroyBody takes fixtures and joints along, so the pointers to them are only forgotten here.
  // Colliders and springs that are left without are tried again by followTree.
  for (FlatCollider* collider : _simulation->colliders) {
    if (collider->body() == &body) collider->_fixtures.clear();
  }
  for (FlatSpring* spring : _simulation->springs) {
    if (&spring->object() == &body.object()) spring->_joint = nullptr;
  }
  _simulation->removing = true;
  _simulation->world.DestroyBody(std::exchange(body._body, nullptr));
  _simulation->removing = false;
}

void FlatWorld::drop(FlatCollider& collider) {
  if (collider._fixtures.empty()) return;
  _simulation->removing = true;
  // Asked of the fixture and not of the tree, where another body may be the nearest by now.
  b2Body* owner = collider._fixtures.front()->GetBody();
  for (b2Fixture* fixture : std::exchange(collider._fixtures, {})) owner->DestroyFixture(fixture);
  _simulation->removing = false;
  // Losing a fixture made Box2D sum up the mass again. A body that did not hold these fixtures
  // needs no weighing.
  if (FlatBody* body = collider.body(); body && body->_body == owner) weigh(*body);
}

void FlatWorld::drop(FlatSpring& spring) {
  if (spring._joint) _simulation->world.DestroyJoint(std::exchange(spring._joint, nullptr));
}

// --- one step ---

namespace {
bool isMovedByTree(const Object& object, const glm::vec3& shownPlace, const glm::vec3& shownAngles) {
  return object.localPosition() != shownPlace || object.localAngles() != shownAngles;
}
}  // namespace

/// Builds what is new, and takes along what the tree has moved since.
void FlatWorld::followTree() {
  // The order matters: a collider needs the Box2D body of its owner, and a spring needs the mass
  // that is set once the colliders are built.
  for (FlatBody* body : _simulation->bodies) {
    if (!body->_body) {
      build(*body);
    } else if (isMovedByTree(body->object(), body->_shownPlace, body->_shownAngles)) {
      const glm::mat3 place = placeOf(body->object());
      body->_body->SetTransform(toBox(place[2]), turnOf(place));
      // Both places jump together, or the frames would show it gliding over from the old one.
      body->_before = body->_now = place[2];
      body->_angleBefore = body->_angleNow = turnOf(place);
      body->_shownPlace = body->object().localPosition();
      body->_shownAngles = body->object().localAngles();
    }
  }
  for (FlatCollider* collider : _simulation->colliders) {
    // Colliders on a body move along with it. Those on the ground cannot, so a changed place means
    // dropping them and building them again.
    if (!collider->_fixtures.empty() && !collider->body() && placeOf(collider->object()) != collider->_place) {
      drop(*collider);
    }
    if (collider->_fixtures.empty()) build(*collider);
  }
  for (FlatSpring* spring : _simulation->springs) {
    if (!spring->_joint) build(*spring);
  }
}

void FlatWorld::step() {
  // Once for the whole step and not for each part, as show mixes over the full step.
  for (FlatBody* body : _simulation->bodies) body->_before = body->_now, body->_angleBefore = body->_angleNow;
  _simulation->world.SetGravity(toBox(gravity));
  for (int part = 0; part < Parts; ++part) {
    // Repeated in each part, because handlers told after the one before may have moved, added or
    // ended things. It also gives each listed body the Box2D body that the loop below relies on.
    followTree();
    _simulation->world.Step(float(Clock::stepTime() / Parts), Velocities, Positions);
    for (FlatBody* body : _simulation->bodies) {
      body->_now = fromBox(body->_body->GetPosition());
      body->_angleNow = body->_body->GetAngle();
    }
    tellContacts();
  }
}

/// Whoever is told finds everything where it met, whatever the frames show.
void FlatWorld::tellContacts() {
  if (_simulation->happenings.empty()) return;
  // Brings the objects to where the bodies are now, not to a mix with the step before.
  show(1);
  // In the order of Kind, whose number picks the call.
  constexpr void (FlatContactHandler::* Calls[])(const FlatContact&) = {
      &FlatContactHandler::touched, &FlatContactHandler::entered, &FlatContactHandler::left};
  // Taken out first, so that nothing a handler sets off can change the list during the loop.
  for (const Happening& happening : std::exchange(_simulation->happenings, {})) {
    // Each side hears it from its own view: a speed of -5 for the first is 5 for the second.
    for (int own : {0, 1}) {
      const FlatContact contact{happening.colliders[own], happening.colliders[1 - own],
                                happening.velocity * (own == 0 ? 1.0f : -1.0f)};
      auto takesPart = [&] {  // one that was told before may have ended or hidden either
        return contact.own && contact.other && contact.own->isRunning() && contact.other->isRunning();
      };
      if (!takesPart()) continue;
      // Both are fetched before anybody is told, since a handler may end or move the collider.
      const Ref<Object> object = &contact.own->object();
      const Ref<Object> carrier = contact.own->body() ? &contact.own->body()->object() : nullptr;
      // A collider on the same object as its body is told once, not twice.
      for (const Ref<Object>& told : {object, carrier == object ? Ref<Object>() : carrier}) {
        // Goes by index and asks for the size each time, because a handler may add or remove
        // components.
        for (size_t i = 0; told && i < told->components().size() && takesPart(); ++i) {
          Component* component = told->components()[i];
          auto* handler = dynamic_cast<FlatContactHandler*>(component);
          if (!handler || !component->isRunning()) continue;
          guarded(Hook{*component, "contact"}, [&] { (handler->*Calls[int(happening.kind)])(contact); });
        }
      }
    }
  }
}

void FlatWorld::update() { show(float(gameClock().stepShare())); }

void FlatWorld::show(float share) {
  for (FlatBody* body : _simulation->bodies) {
    Object& object = body->object();
    // What the tree has moved keeps its new place until followTree hands it to the body.
    if (!body->_body || isMovedByTree(object, body->_shownPlace, body->_shownAngles)) continue;
    const glm::mat3 outer = object.parent() == &this->object() ? glm::mat3(1) : placeOf(*object.parent());
    // Bodies are seen from the world's object but local places from the parent, so the parent's
    // place is undone: from 10 to 20 with a share of 0.25 is 12.5, and under a parent at 5 that
    // gives 7.5.
    const glm::vec2 place = at(glm::inverse(outer), glm::mix(body->_before, body->_now, share));
    object.setLocalPosition({place, object.localPosition().z});
    if (body->_turns) {
      // Box2D's angles run on past a full turn, so the mix does not spin the long way round.
      const float angle = glm::mix(body->_angleBefore, body->_angleNow, share) - turnOf(outer);
      object.setLocalAngles({0, 0, glm::degrees(angle)});
    }
    // Read back from the object, so that the exact comparison in isMovedByTree holds even if it
    // stores them differently.
    body->_shownPlace = object.localPosition();
    body->_shownAngles = object.localAngles();
  }
}

void registerFlatPhysics() {
  ComponentClasses& classes = componentClasses();
  classes.add<FlatWorld>("FlatWorld");
  classes.add<FlatBody>("FlatBody");
  classes.add<FlatCollider>("FlatCollider");
  classes.add<FlatSpring>("FlatSpring");
}
