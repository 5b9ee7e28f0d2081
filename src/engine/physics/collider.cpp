/*
 * Keeps a flat list of the enabled colliders and answers box and ray questions by walking all of
 * it. Each question drops colliders by layer and doom first, then takes the rest's world-space
 * solids from `solids()` and leaves the geometry to `meets` and `enters`. Those solids are cached
 * and refilled on demand, so even a question may change a collider.
 */
#include "engine/physics/collider.h"

#include <algorithm>

#include "engine/object/world.h"

namespace {

// In order of enabling, which also orders the answers of `sweepBox` and equally distant hits.
std::vector<Collider*> colliders;

/// Whether a query for these layers may meet it. What is destroyed in this frame no longer counts: a level is asked
/// about its screws in the very call that has taken pieces away.
bool isOn(const Collider& collider, LayerMask layers) {
  return (layerMask(collider.object().layer()) & layers) != 0 && !(world().hasDoomed() && collider.object().isDoomed());
}

bool meetsAny(const MovingBox& box, Collider& collider) {
  return std::ranges::any_of(collider.solids(), [&](const Solid& solid) { return meets(box, solid); });
}

}  // namespace

void Collider::enabled() { colliders.push_back(this); }
void Collider::disabled() { std::erase(colliders, this); }

std::vector<Solid> HullCollider::make() const {
  std::vector<Solid> solids;
  // Fewer than four points give an empty solid, which stays in the list but meets nothing.
  if (!points.empty()) solids.push_back(Solid::hull(points));
  for (const auto& hull : hulls) solids.push_back(Solid::hull(hull));
  return solids;
}

// Two caches: `_local` lasts until `shapeChanged()`, `_solids` until the object's place version
// moves on. Zeroing the version forces a new placing as long as the object's own version isn't 0.
const std::vector<Solid>& Collider::solids() {
  if (_local.empty()) _local = make();
  uint32_t version = object().placeVersion();
  if (_placeVersion != version) {
    _solids.clear();
    for (const Solid& solid : _local) _solids.push_back(solid.placed(object().worldMatrix()));
    _placeVersion = version;
  }
  return _solids;
}

// `counts` runs while the list is being walked, so it must not enable or disable colliders.
bool sweepMeets(const OrientedBox& box, glm::vec3 way, LayerMask layers, const std::function<bool(Object&)>& counts) {
  const MovingBox moving(box, way);
  for (Collider* collider : colliders) {
    if (!isOn(*collider, layers)) continue;
    if (counts(collider->object()) && meetsAny(moving, *collider)) return true;
  }
  return false;
}

std::vector<Object*> sweepBox(const OrientedBox& box, glm::vec3 direction, float distance, LayerMask layers) {
  const MovingBox moving(box, direction * distance);
  std::vector<Object*> met;
  for (Collider* collider : colliders) {
    if (!isOn(*collider, layers) || std::ranges::count(met, &collider->object())) continue;
    if (meetsAny(moving, *collider)) met.push_back(&collider->object());
  }
  return met;
}

std::vector<Object*> overlapBox(const OrientedBox& box, LayerMask layers) { return sweepBox(box, {}, 0, layers); }

std::vector<RayHit> castRayThrough(const Ray& ray, float longest, LayerMask layers) {
  std::vector<RayHit> hits;
  for (Collider* collider : colliders) {
    if (!isOn(*collider, layers)) continue;
    for (const Solid& solid : collider->solids()) {
      auto entry = enters(ray.origin, ray.direction, longest, solid);
      if (!entry) continue;
      // One hit for each object, its nearest: solids entered at 5 and then 3 leave 3. Hits are
      // replaced in place, so sorting has to wait until the end.
      auto known = std::ranges::find(hits, &collider->object(), &RayHit::object);
      RayHit hit{&collider->object(), entry->distance, ray.at(entry->distance), entry->normal};
      if (known == hits.end()) {
        hits.push_back(hit);
      } else if (hit.distance < known->distance) {
        *known = hit;
      }
    }
  }
  std::ranges::stable_sort(hits, {}, &RayHit::distance);
  return hits;
}

std::optional<RayHit> castRay(const Ray& ray, float longest, LayerMask layers) {
  std::optional<RayHit> nearest;
  for (Collider* collider : colliders) {
    if (!isOn(*collider, layers)) continue;
    for (const Solid& solid : collider->solids()) {
      // The nearest hit so far becomes the limit, so solids farther away are refused early.
      auto entry = enters(ray.origin, ray.direction, nearest ? nearest->distance : longest, solid);
      if (entry && (!nearest || entry->distance < nearest->distance))
        nearest = RayHit{&collider->object(), entry->distance, ray.at(entry->distance), entry->normal};
    }
  }
  return nearest;
}
