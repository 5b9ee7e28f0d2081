/*
 * Keeps a list of the enabled cameras and converts between the world and the screen. projection()
 * and toWorld() both derive the visible size from height and distance, so a change to one must be
 * made in the other, or picking misses what is drawn.
 */
#include "engine/drawing/camera.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/window/screen.h"

namespace {
std::vector<Camera*> cameras;
}

void Camera::enabled() { cameras.push_back(this); }
void Camera::disabled() { std::erase(cameras, this); }

Camera* Camera::ofScene() {
  // The perspective camera that was enabled first wins; with none there is no scene camera, and
  // the result is null.
  for (Camera* camera : cameras) {
    if (!camera->orthographic) return camera;
  }
  return nullptr;
}

glm::mat4 Camera::view() const {
  glm::vec3 eye = object().position();
  return glm::lookAtLH(eye, eye + object().forward(), object().up());
}

glm::mat4 Camera::projection() const {
  float aspect = screen().aspect(), half = height / 2;
  if (orthographic) return glm::orthoLH_NO(-half * aspect, half * aspect, -half, half, near, far);
  // The angle makes exactly `height` units fit at `distance`: 13.64 at 30 gives about 25.6
  // degrees.
  return glm::perspectiveLH_NO(2 * std::atan(half / distance), aspect, near, far);
}

glm::vec3 Camera::toScreen(glm::vec3 worldPoint) const {
  glm::vec4 clip = matrix() * glm::vec4(worldPoint, 1);
  glm::vec2 place = glm::vec2(clip) / (clip.w != 0 ? clip.w : 1);
  // Measured in world units, unlike the depth in clip space, so toWorld() can take it to find the
  // point again.
  float depth = glm::dot(worldPoint - object().position(), object().forward());
  return {(place * 0.5f + 0.5f) * glm::vec2(screen().size), depth};
}

Ray Camera::ray(glm::vec2 screenPoint) const {
  glm::vec3 nearPoint = toWorld(screenPoint, near);
  if (orthographic) return {nearPoint, object().forward()};
  return {nearPoint, glm::normalize(nearPoint - object().position())};
}

glm::vec3 Camera::toWorld(glm::vec2 screenPoint, float depth) const {
  glm::vec2 place = screenPoint / glm::vec2(screen().size) * 2.0f - 1.0f;
  // With perspective the visible half grows with depth: at twice the distance it is twice as
  // large.
  float half = height / 2 * (orthographic ? 1 : depth / distance);
  const Object& own = object();
  return own.position() + own.forward() * depth + own.right() * (place.x * half * screen().aspect()) +
         own.up() * (place.y * half);
}
