#pragma once

#include <glm/glm.hpp>
#include <string>
#include <vector>

/// A sprite's drawing, ready for the SVG renderer.
struct Art {
  std::string svg;
  glm::vec2 size{0};    ///< of its rectangle, in canvas units
  glm::vec4 bleed{0};   ///< left, bottom, right, top: room around it for shadows
  glm::vec4 border{0};  ///< corners that keep their size when it stretches
  float scale = 1.35f;  ///< texels for one canvas unit
};

/// Expands a drawing that is written with the game's own shapes into plain SVG:
///
///   <art width="160" height="128" border="40" bleed="10">
///     <slab width="160" height="120" radius="26" colour="blue"/>
///     <coin x="80" y="60" radius="37"/>
///   </art>
///
/// Shapes: slab, tray, hole, rays; `solid`, `tube` and `shine` are the pieces of icons. Every figure of art_figures.cpp
/// is an element, too: `<hammer x="50" y="50" radius="48"/>`. `fill="kit:red"` is a colour's gradient, "kit:red.light",
/// "kit:red.face" and "kit:red.lip" its three tones, "kit:ink" the dark violet of outlines. Everything else is SVG.
/// Problems name the element.
Art expandArt(const std::string& source, std::vector<std::string>& problems);

/// Light, face and lip of a colour of the palette; empty texts for an unknown one.
struct Tones {
  std::string light, face, lip;
};
Tones tonesOf(const std::string& colour);
