#pragma once

#include <string_view>
#include <vector>

/// Turns the share of time that has passed, 0 to 1, into the share of the way.
using Ease = float (*)(float);

float linear(float share);
float sineIn(float share);
float sineOut(float share);
float sineInOut(float share);
float quadIn(float share);
float quadOut(float share);
float quadInOut(float share);
float cubicIn(float share);
float cubicOut(float share);
float cubicInOut(float share);
float quartIn(float share);
float quartOut(float share);
float backIn(float share);
float backOut(float share);
float bounceOut(float share);
float elasticOut(float share);

/// By the name that clips write, as in "backOut"; none when there is no such ease.
Ease easeNamed(std::string_view name);

/// What a movement follows when nobody names an ease.
inline constexpr Ease DefaultEase = quadOut;

/// An authored curve: keys with time, value and tangents, cubic between them, the end values outside.
struct Curve {
  struct Key {
    float time = 0, value = 0, inTangent = 0, outTangent = 0;
    template <class F>
    void fields(F& f) {
      f("time", time), f("value", value), f("inTangent", inTangent), f("outTangent", outTangent);
    }
  };
  std::vector<Key> keys;

  float at(float time) const;
  template <class F>
  void fields(F& f) {
    f("keys", keys);
  }
};
