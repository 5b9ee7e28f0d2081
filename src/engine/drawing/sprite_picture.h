#pragma once

#include <functional>
#include <glm/glm.hpp>
#include <memory>
#include <string>

#include "engine/drawing/texture.h"

/// A rectangle of a texture, 0 to 1 from the bottom left.
struct TexturePart {
  std::shared_ptr<const Texture> texture;
  glm::vec2 min{0}, max{1};
};

/// The pixels of a sprite. They stay packed until something shows them; then they lie in a page together with others
/// that were shown with them, and are given back when nobody has looked at the page for a while.
class SpritePicture {
 public:
  /// `unpack` gives what `packPixels` wrote. Its size may be rounded up to a multiple of four; `size` is the true one.
  SpritePicture(glm::ivec2 size, std::function<std::string()> unpack);
  explicit SpritePicture(const Pixels& pixels);
  SpritePicture(const SpritePicture&) = delete;

  TexturePart part() const;
  /// In a texture of its own; none when it is damaged.
  std::shared_ptr<const Texture> alone() const;

 private:
  struct Page;
  friend class PicturePages;
  void place() const;

  glm::ivec2 _size;
  std::function<std::string()> _unpack;
  mutable std::shared_ptr<Page> _page;
  mutable glm::vec2 _min{0}, _max{1};
};

/// Once for each picture that is drawn: gives back pages that nobody has looked at for some hundred of them.
void tidyPicturePages();
