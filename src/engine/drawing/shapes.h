#pragma once

#include <glm/glm.hpp>
#include <vector>

#include "engine/drawing/mesh.h"

/// Builds solid things: convex outlines with round edges, and turned bodies. Plain code, for the content
/// build and for anything that is made while the game runs. Every outline goes round counter-clockwise.
using Outline = std::vector<glm::vec2>;

/// Without a number of points, as many as it takes to look round.
Outline circleOutline(float radius, int points = 0);
Outline boxOutline(glm::vec2 size, float corner = 0, int steps = 7);
Outline ellipseOutline(glm::vec2 size, int points = 0);
/// Any polygon with its corners rounded.
Outline roundOutline(const Outline& corners, float radius, int steps = 7);
Outline starOutline(int points, float outer, float inner);
/// Outward normal of each point: the middle of its two edges' own, made longer in corners so that insets stay parallel.
std::vector<glm::vec2> pointNormals(const Outline& outline);
/// True when it has an area and never turns right.
bool isConvex(const Outline& outline);

/// An outline made thick along z, from -depth / 2 to depth / 2, its edges round by `bevel`.
Mesh plateMesh(const Outline& outline, float depth, float bevel);
/// A profile (x: distance from the y axis, y: height; from the top down) turned around the y axis.
Mesh turnedMesh(const std::vector<glm::vec2>& profile, int segments = 24);
Mesh ballMesh(glm::vec3 size, int segments = 24);
/// A cylinder along y with round rims.
Mesh drumMesh(float radius, float height, float bevel, int segments = 28);
/// A cone along y, cut at `topRadius`.
Mesh coneMesh(float radius, float topRadius, float height, float bevel, int segments = 28);
Mesh boxMesh(glm::vec3 size, float bevel);

/// The corners that bound a solid, for its collider: few, and none inside.
std::vector<glm::vec3> plateCorners(const Outline& outline, float depth, size_t most = 16);
