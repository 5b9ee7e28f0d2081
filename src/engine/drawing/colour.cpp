/*
 * Turns colours into hex text and packed bytes and back, each channel going between a float and a
 * byte of 0 to 255.
 */
#include "engine/drawing/colour.h"

#include <charconv>

std::optional<Colour> Colour::read(const std::string& text) {
  uint32_t number = 0;
  bool sized = (text.size() == 7 || text.size() == 9) && text[0] == '#';
  if (!sized ||
      std::from_chars(text.data() + 1, text.data() + text.size(), number, 16).ptr != text.data() + text.size()) {
    return {};
  }
  // Opaque when the text gives no alpha: "#FF8000" is read as 0xFF8000 and becomes 0xFF8000FF, so
  // both lengths end with red in the highest byte.
  if (text.size() == 7) number = number << 8 | 0xff;
  auto part = [&](int shift) { return float(number >> shift & 0xff) / 255; };
  return Colour{part(24), part(16), part(8), part(0)};
}

uint32_t Colour::packed() const {
  // Adding 0.5 rounds to the nearest byte, so a channel read as 128/255 goes back to 128.
  auto part = [](float value, int shift) { return uint32_t(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f) << shift; };
  return part(r, 0) | part(g, 8) | part(b, 16) | part(a, 24);
}

std::string Colour::toText() const {
  uint32_t bytes = packed();
  std::string text = fmt::format("#{:02X}{:02X}{:02X}", bytes & 0xff, bytes >> 8 & 0xff, bytes >> 16 & 0xff);
  if (bytes >> 24 != 0xff) text += fmt::format("{:02X}", bytes >> 24);
  return text;
}
