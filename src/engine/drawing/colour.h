#pragma once

#include <cstdint>
#include <string>

#include "engine/data/fields.h"

/// A colour as the artist gives it, in sRGB with straight alpha, 0 to 1. Blending and light happen in linear space
/// inside the drawing back end; nobody converts by hand.
struct Colour {
  float r = 1, g = 1, b = 1, a = 1;

  bool operator==(const Colour&) const = default;
  Colour withAlpha(float alpha) const { return {r, g, b, alpha}; }
  glm::vec4 vector() const { return {r, g, b, a}; }
  static Colour from(const glm::vec4& v) { return {v.x, v.y, v.z, v.w}; }
  /// "#RRGGBB" or "#RRGGBBAA"; white when the text is neither.
  static Colour fromText(const std::string& text) { return read(text).value_or(Colour()); }
  static std::optional<Colour> read(const std::string& text);  ///< none when it is neither
  std::string toText() const;
  uint32_t packed() const;  ///< red in the lowest byte
};

template <>
struct JsonConverter<Colour> {
  static void read(const Json& json, Colour& value) { value = Colour::fromText(toText(json)); }
  static Json write(const Colour& value) { return value.toText(); }
};
