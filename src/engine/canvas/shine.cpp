/*
 * Works out where the band of light lies at this moment, from the time since the object was
 * enabled and the spread of its world corners along the band's direction.
 */
#include "engine/canvas/shine.h"

#include <cmath>

#include "engine/time/clock.h"

void Shine::enabled() { _begunAt = gameClock().gameSeconds(); }

ShineBand Shine::band() const {
  // A period below Pass shortens the pass; one of 0 or less skips the fmod and gives no band.
  float pass = std::min(Pass, period);
  float since = pass > 0 ? float(std::fmod(gameClock().gameSeconds() - _begunAt, double(period))) : pass;
  if (since >= pass) return {};

  // Across the band, always to the right, from just before the rectangle to just behind it.
  float angle = glm::radians(rotation - 90);
  glm::vec2 across(std::cos(angle), std::sin(angle));
  if (across.x < 0) across = -across;
  glm::vec3 corners[4];
  object().worldCorners(corners);
  float low = glm::dot(across, glm::vec2(corners[0])), high = low;
  for (const glm::vec3& corner : corners) {
    low = std::min(low, glm::dot(across, glm::vec2(corner)));
    high = std::max(high, glm::dot(across, glm::vec2(corner)));
  }
  // Kept above 0 because the result is divided by it.
  float half = std::max((high - low) * width * 0.5f, 1e-4f);
  float middle = glm::mix(low - half, high + half, since / pass);
  return {across / half, middle / half, std::clamp(softness, 0.01f, 1.0f), glm::vec3(colour) * colour.a * 0.6f};
}
