#pragma once

#include "engine/object/layers.h"
#include "engine/object/object.h"
#include "engine/object/ray.h"
#include "engine/physics/solid.h"

/// Gives its object a shape of convex solids for questions and bodies. It follows the object's place and scale at once.
class Collider : public Component {
 public:
  const std::vector<Solid>& solids();  ///< in the world

  void enabled() override;
  void disabled() override;

 protected:
  virtual std::vector<Solid> make() const = 0;
  void shapeChanged() { _local.clear(), _placeVersion = 0; }

 private:
  std::vector<Solid> _local, _solids;
  uint32_t _placeVersion = 0;
};

class BoxCollider : public Collider {
 public:
  glm::vec3 centre{0}, size{1};
  template <class F>
  void fields(F& f) {
    f("centre", centre), f("size", size);
  }
  void set(glm::vec3 newCentre, glm::vec3 newSize) { centre = newCentre, size = newSize, shapeChanged(); }

 protected:
  std::vector<Solid> make() const override { return {Solid::box(centre, size)}; }
};

/// The hull around some points, or several of them.
class HullCollider : public Collider {
 public:
  std::vector<glm::vec3> points;
  std::vector<std::vector<glm::vec3>> hulls;
  template <class F>
  void fields(F& f) {
    f("points", points), f("hulls", hulls);
  }

 protected:
  std::vector<Solid> make() const override;
};

// Each answers the colliders' own objects, every object once.

std::vector<Object*> overlapBox(const OrientedBox& box, LayerMask layers);
/// Whatever it meets from where it is to the end of its way.
std::vector<Object*> sweepBox(const OrientedBox& box, glm::vec3 direction, float distance, LayerMask layers);
/// Whether it meets anything that counts.
bool sweepMeets(const OrientedBox& box, glm::vec3 way, LayerMask layers, const std::function<bool(Object&)>& counts);

struct RayHit {
  Object* object = nullptr;
  float distance = 0;
  glm::vec3 point{0}, normal{0};
};
std::optional<RayHit> castRay(const Ray& ray, float longest, LayerMask layers);
std::vector<RayHit> castRayThrough(const Ray& ray, float longest, LayerMask layers);  ///< near to far
