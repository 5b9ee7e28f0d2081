#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include "engine/object/object.h"
#include "engine/object/ray.h"

/// Looks along its object's +z: the world is left-handed, +z leads away from the viewer.
class Camera : public Component {
 public:
  bool orthographic = false;
  float height = 13.64f;  ///< world units that the picture shows from top to bottom...
  float distance = 30;    ///< ...in the plane at this distance
  float near = 0.3f, far = 100;

  template <class F>
  void fields(F& f) {
    f("orthographic", orthographic), f("height", height), f("distance", distance), f("near", near), f("far", far);
  }

  /// The one that shows the scene; canvases have their own view.
  static Camera* ofScene();

  void enabled() override;
  void disabled() override;

  glm::mat4 view() const;
  glm::mat4 projection() const;
  glm::mat4 matrix() const { return projection() * view(); }
  /// x and y in screen points; z is the distance along the camera's direction.
  glm::vec3 toScreen(glm::vec3 worldPoint) const;
  Ray ray(glm::vec2 screenPoint) const;
  /// The world point under a screen point, `depth` away along the camera's direction.
  glm::vec3 toWorld(glm::vec2 screenPoint, float depth) const;
};
