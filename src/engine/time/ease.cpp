/*
 * Computes the eases as plain functions of the share of time, finds them by name, and evaluates
 * authored curves. The functions hold no state, so they can be passed around as bare pointers.
 * Several of the "Out" forms are their "In" form run backwards and turned upside down, so a change
 * to the one changes the other.
 */
#include "engine/time/ease.h"

#include <cmath>
#include <numbers>

namespace {
constexpr float Pi = std::numbers::pi_v<float>;
constexpr float Overshoot = 1.70158f;
}  // namespace

float linear(float t) { return t; }
float sineIn(float t) { return t >= 1 ? 1 : 1 - std::cos(t * Pi / 2); }
float sineOut(float t) { return std::sin(t * Pi / 2); }
float sineInOut(float t) { return (1 - std::cos(t * Pi)) / 2; }
float quadIn(float t) { return t * t; }
float quadOut(float t) { return t * (2 - t); }
float quadInOut(float t) { return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t); }
float cubicIn(float t) { return t * t * t; }
// At 0.5 this is 1 - 0.125 = 0.875.
float cubicOut(float t) { return 1 - cubicIn(1 - t); }
float cubicInOut(float t) { return t < 0.5f ? 4 * t * t * t : 1 - 4 * cubicIn(1 - t); }
float quartIn(float t) { return t * t * t * t; }
float quartOut(float t) { return 1 - quartIn(1 - t); }
// Below 0 until t is about 0.63, as the bracket is negative up to there; `backOut` therefore
// passes 1 before it settles.
float backIn(float t) { return t * t * ((Overshoot + 1) * t - Overshoot); }
float backOut(float t) { return 1 - backIn(1 - t); }

// Four parabolas that meet at 1. Height is Width squared, so the first one reaches 1 just at t = 1
// / Width; the later ones dip to 0.75, 0.9375 and 0.984375.
float bounceOut(float t) {
  constexpr float Height = 7.5625f, Width = 2.75f;
  if (t < 1 / Width) return Height * t * t;
  if (t < 2 / Width) return t -= 1.5f / Width, Height * t * t + 0.75f;
  if (t < 2.5f / Width) return t -= 2.25f / Width, Height * t * t + 0.9375f;
  return t -= 2.625f / Width, Height * t * t + 0.984375f;
}

float elasticOut(float t) {
  // The swing has not quite died away at 1, so both ends are given exactly.
  if (t <= 0 || t >= 1) return t <= 0 ? 0 : 1;
  return std::pow(2.0f, -10 * t) * std::sin((t - 0.075f) * 2 * Pi / 0.3f) + 1;
}

Ease easeNamed(std::string_view name) {
  static constexpr std::pair<std::string_view, Ease> Names[] = {
      {"linear", linear},
      {"sineIn", sineIn},
      {"sineOut", sineOut},
      {"sineInOut", sineInOut},
      {"quadIn", quadIn},
      {"quadOut", quadOut},
      {"quadInOut", quadInOut},
      {"cubicIn", cubicIn},
      {"cubicOut", cubicOut},
      {"cubicInOut", cubicInOut},
      {"quartIn", quartIn},
      {"quartOut", quartOut},
      {"backIn", backIn},
      {"backOut", backOut},
      {"bounceOut", bounceOut},
      {"elasticOut", elasticOut},
      {"step", [](float share) { return share < 1 ? 0.0f : 1.0f; }},
  };
  for (auto& [known, ease] : Names) {
    if (known == name) return ease;
  }
  return nullptr;
}

float Curve::at(float time) const {
  if (keys.empty()) return 0;
  if (time <= keys.front().time) return keys.front().value;
  if (time >= keys.back().time) return keys.back().value;
  // Keys must stand in order of time. The checks above leave a time before the last key, so the
  // search ends without a bounds check.
  size_t next = 1;
  while (keys[next].time < time) ++next;
  const Key &a = keys[next - 1], &b = keys[next];
  float length = b.time - a.time;
  float t = length > 0 ? (time - a.time) / length : 1;
  float t2 = t * t, t3 = t2 * t;
  // Tangents are slopes per unit of time while t runs from 0 to 1, hence the factor `length`.
  return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.outTangent + (3 * t2 - 2 * t3) * b.value +
         (t3 - t2) * length * b.inTangent;
}
