#pragma once

#include <string>
#include <vector>

#include "engine/data/json.h"
#include "engine/drawing/mesh.h"

/// Builds a mesh from solids, as in
///   { "solids": [{ "shape": "drum", "radius": 0.3, "height": 0.1, "bevel": 0.04, "pos": [0, 1, 0], "rot": [90, 0, 0],
///                  "slot": 0 }] }
/// Shapes: plate (outline box, circle, ellipse, star or "points", "corner"), box, ball, drum, cone, screw.
Mesh buildMesh(const Json& recipe, std::vector<std::string>& problems);
