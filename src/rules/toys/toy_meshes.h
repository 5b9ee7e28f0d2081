#pragma once

#include "engine/drawing/mesh.h"
#include "rules/toys/toy.h"

/// A piece as it is drawn, around its own place: the first slot is the piece, each other one a mark on it.
Mesh pieceMesh(const Toy& toy, int piece);
/// How far a screw has to come out of its piece for its washer to lie on what is drawn: a rim takes screws in, and
/// paint is thick. `place` is around the piece's own.
float sunkenBy(const Mesh& piece, glm::vec3 place, const ToyScrew& screw);
