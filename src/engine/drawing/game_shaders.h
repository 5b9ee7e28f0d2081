#pragma once

#include <glm/glm.hpp>
#include <string>
#include <utility>
#include <vector>

// What only the game can say about how its pictures look. Each is the text of a fragment program that gives `colour`,
// in linear light; it is built when it is first used.

/// To be called before that. Draws whatever a material names `name`: `place` in its `picture`, `world` on the canvas
/// and `paint` come with it, and the material's values as uniforms.
void addPaintShader(const std::string& name, const char* source);

/// Stands behind the model: `place` goes from 0 to 1, `aspect` is the picture's width through its height. Each sky may
/// have other values for its program, and a colour for the model's shadow on the ground.
struct Sky {
  const char* source;
  std::vector<std::pair<const char*, glm::vec3>> values;
  glm::vec3 groundShade{0.05f};
};
/// The next picture shows it.
void setSky(Sky sky);
/// Another for each sky that was set.
uint32_t skyNumber();

/// A finger turns the model in this frame: its picture may have rougher edges where it would come late otherwise.
void hurryScene();
/// Whether anybody has asked for it since the last question.
bool takeHurry();
