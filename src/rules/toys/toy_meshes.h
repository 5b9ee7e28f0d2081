#pragma once

#include "engine/drawing/mesh.h"
#include "rules/toys/toy.h"

/// A piece as it is drawn, around its own place: the first slot is the piece, each other one a mark on it.
Mesh pieceMesh(const Toy& toy, int piece);
