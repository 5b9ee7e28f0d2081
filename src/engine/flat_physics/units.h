#pragma once

#include <box2d/box2d.h>

#include <glm/glm.hpp>

// Box2D wants sizes around 1: a hundred canvas units make one of its own.
inline constexpr float FlatUnit = 100;
inline b2Vec2 toBox(glm::vec2 v) { return {v.x / FlatUnit, v.y / FlatUnit}; }
inline glm::vec2 fromBox(const b2Vec2& v) { return {v.x * FlatUnit, v.y * FlatUnit}; }
