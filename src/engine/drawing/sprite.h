#pragma once

#include <glm/glm.hpp>
#include <map>
#include <memory>
#include <string>

#include "engine/drawing/sprite_picture.h"
#include "engine/object/asset_kind.h"

/// A picture in an atlas.
struct Sprite {
  std::string name;
  std::shared_ptr<const SpritePicture> picture;
  glm::vec2 size{0};      ///< of its rectangle, in canvas units, without what reaches out
  glm::vec4 bleed{0};     ///< left, bottom, right, top: shadows that reach out of its rectangle
  glm::vec4 border{0};    ///< left, bottom, right, top: corners that keep their size when it stretches
  bool isOpaque = false;  ///< nothing shows through its rectangle
  bool stretches() const { return border != glm::vec4(0); }
  /// Where its pixels lie now; whoever asks is about to show them.
  TexturePart part() const { return picture ? picture->part() : TexturePart(); }
};

/// Pictures that belong together.
struct Atlas {
  std::string name;
  std::map<std::string, std::shared_ptr<const Sprite>, std::less<>> sprites;
  std::shared_ptr<const Sprite> find(std::string_view sprite) const {
    auto found = sprites.find(sprite);
    return found == sprites.end() ? nullptr : found->second;
  }
};

template <>
struct AssetKind<Sprite> {
  static constexpr const char* name = "sprite";
};
template <>
struct AssetKind<Atlas> {
  static constexpr const char* name = "atlas";
};
