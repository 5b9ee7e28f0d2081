#pragma once

#include "engine/drawing/mesh.h"

/// The screw: its head fills y from 0 to 0.08, the shank hangs below. Slots: head, cross, shank.
struct ScrewShape {
  static constexpr float HeadHeight = 0.08f;
  static constexpr float HeadRadius = 0.19f;
};
Mesh screwMesh(float length);
