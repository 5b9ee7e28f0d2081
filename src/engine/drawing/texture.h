#pragma once

#include <cstdint>
#include <glm/glm.hpp>
#include <memory>
#include <string_view>
#include <vector>

enum class PixelFormat {
  Colour,  ///< four bytes: sRGB and straight alpha
  Field,   ///< one byte: distance to the edge of a letter, 128 on it
};

/// Pixels with their smaller copies, the largest first; rows from the bottom.
struct Pixels {
  PixelFormat format = PixelFormat::Colour;
  int width = 0, height = 0;
  std::vector<std::vector<uint8_t>> levels;

  int bytesPerPixel() const { return format == PixelFormat::Colour ? 4 : 1; }
};

/// The same in somebody else's memory: packed pictures go to the graphics memory without a copy on the way.
struct PixelView {
  PixelFormat format = PixelFormat::Colour;
  int width = 0, height = 0;
  std::vector<std::string_view> levels;

  PixelView() = default;
  PixelView(const Pixels& pixels);
  /// True when every level holds just the bytes that its size asks for.
  bool isWhole() const;
};

/// A picture in the graphics memory.
class Texture {
 public:
  explicit Texture(const PixelView& pixels);
  ~Texture();
  Texture(const Texture&) = delete;

  int width() const { return _width; }
  int height() const { return _height; }
  PixelFormat format() const { return _format; }
  uint32_t handle() const { return _handle; }
  /// Replaces a part, in as many of its smaller copies as that has.
  void update(glm::ivec2 corner, const PixelView& part);
  /// No two textures, and no two states of one, have the same.
  uint64_t state() const { return _state; }

 private:
  int _width, _height;
  PixelFormat _format;
  uint32_t _handle, _backend;
  uint64_t _state;
};
