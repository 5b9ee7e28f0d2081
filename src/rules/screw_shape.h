#pragma once

#include "engine/drawing/mesh.h"
#include "rules/screw_color.h"

/// The screw: its head fills y from 0 to 0.08, the shank hangs below. Slots: head, what is cut into it, shank. Each
/// colour has a cut of its own, so that everybody can tell them apart; boxes and lids show the same.
struct ScrewShape {
  static constexpr float HeadHeight = 0.08f;
  static constexpr float HeadRadius = 0.19f;
  static constexpr float WasherRadius = HeadRadius * 1.32f;
};
Mesh screwMesh(float length, ScrewColor color = ScrewColor::Red);
/// What it sits on in a model, so that it stands out on any colour. Two more slots: a light ring, and its dark rim.
void addWasher(Mesh& screw);
