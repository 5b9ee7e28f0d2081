/*
 * Converts shapes from and to lists, and passes changes of a collider on to its Box2D fixtures.
 * New shapes drop the fixtures and leave the building to the next step, while the sensor flag and
 * the surface also reach live fixtures at once. Before there are fixtures, the stored values wait
 * for the world to build from them.
 */
#include "engine/flat_physics/flat_collider.h"

#include <box2d/box2d.h>

#include "engine/flat_physics/flat_world.h"

namespace {

struct ShapeKind {
  const char* name;
  size_t numbers;
};
// In the order of FlatShape::Kind, because the index in this table becomes the kind and the other
// way round.
constexpr ShapeKind Kinds[] = {{"disc", 3}, {"bar", 5}, {"box", 4}, {"arc", 5}};

}  // namespace

void JsonConverter<FlatShape>::read(const Json& json, FlatShape& shape) {
  const std::string name = json.is_array() && !json.empty() ? toText(json[0]) : "";
  const auto* kind = std::ranges::find(Kinds, name, &ShapeKind::name);
  // The name counts as well: a disc is a list of 4.
  if (kind == std::end(Kinds) || json.size() != kind->numbers + 1) {
    throw std::runtime_error("no flat shape: " + json.dump());
  }
  shape.kind = FlatShape::Kind(kind - Kinds);
  shape.numbers.clear();
  for (size_t i = 1; i < json.size(); ++i) shape.numbers.push_back(float(toNumber(json[i])));
}

Json JsonConverter<FlatShape>::write(const FlatShape& shape) {
  Json result = {Kinds[size_t(shape.kind)].name};
  for (float number : shape.numbers) result.push_back(number);
  return result;
}

FlatBody* FlatCollider::body() const { return object().getInParents<FlatBody>(); }

void FlatCollider::setShapes(std::vector<FlatShape> shapes) {
  _shapes = std::move(shapes);
  if (_world) _world->drop(*this);  // the next step makes them anew
}

void FlatCollider::setSensor(bool sensor) {
  _sensor = sensor;
  for (b2Fixture* fixture : _fixtures) fixture->SetSensor(sensor);
}

void FlatCollider::setSurface(float bounce, float friction) {
  _bounce = bounce, _friction = friction;
  for (b2Fixture* fixture : _fixtures) {
    fixture->SetRestitution(bounce);
    fixture->SetFriction(friction);
    // Box2D mixes both surfaces when a contact begins and keeps the result, so contacts under way
    // must be reset.
    for (b2ContactEdge* edge = fixture->GetBody()->GetContactList(); edge; edge = edge->next) {
      edge->contact->ResetRestitution();
      edge->contact->ResetFriction();
    }
  }
}

void FlatCollider::enabled() { FlatWorld::join(*this); }
void FlatCollider::disabled() {
  if (_world) _world->leave(*this);
}
