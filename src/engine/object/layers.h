#pragma once

#include <cstdint>
#include <string_view>

/// Layers tell queries and collisions apart. Each has a name; its number is given on first use, 0 is "Default".
int layerNamed(std::string_view name);

using LayerMask = uint32_t;
inline LayerMask layerMask(int layer) { return LayerMask(1) << layer; }
inline constexpr LayerMask AllLayers = ~LayerMask(0);
