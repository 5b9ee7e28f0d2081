#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "engine/drawing/colour.h"
#include "engine/object/asset_kind.h"

/// How a surface looks: a shader by name and named values. Materials are shared; `copy()` makes one's own.
/// Blending and depth writing follow "_SrcBlend", "_DstBlend" and "_ZWrite".
struct Material {
  std::string shader = "Model";
  std::map<std::string, float, std::less<>> numbers;
  std::map<std::string, glm::vec4, std::less<>> vectors;
  std::map<std::string, Colour, std::less<>> colours;
  std::set<std::string, std::less<>> keywords;
  int queue = 2000;

  template <class F>
  void fields(F& f) {
    f("shader", shader), f("numbers", numbers), f("vectors", vectors), f("colours", colours), f("queue", queue);
  }

  std::shared_ptr<Material> copy() const { return std::make_shared<Material>(*this); }
  float number(std::string_view name, float otherwise = 0) const {
    auto found = numbers.find(name);
    return found == numbers.end() ? otherwise : found->second;
  }
  Colour colour(std::string_view name = "_Color") const {
    auto found = colours.find(name);
    return found == colours.end() ? Colour() : found->second;
  }
  void setNumber(std::string name, float value) { numbers[std::move(name)] = value; }
  void setColour(std::string name, Colour value) { colours[std::move(name)] = value; }
  void setVector(std::string name, glm::vec4 value) { vectors[std::move(name)] = value; }
  /// See-through: what lies behind it is mixed in.
  bool blends() const { return number("_DstBlend") != 0; }
};

template <>
struct AssetKind<Material> {
  static constexpr const char* name = "material";
};
