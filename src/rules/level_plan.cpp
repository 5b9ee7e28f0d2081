#include "rules/level_plan.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>

namespace {

glm::vec2 turned(glm::vec2 point, float degrees) {
  float angle = glm::radians(degrees), c = std::cos(angle), s = std::sin(angle);
  return {point.x * c - point.y * s, point.x * s + point.y * c};
}

Outline plainOutline(const ShapePlan& plan) {
  if (plan.shape == "circle") return circleOutline(plan.size.x / 2);
  if (plan.shape == "ellipse") return ellipseOutline(plan.size);
  glm::vec2 half = plan.size * 0.5f;
  if (plan.shape == "half") {
    Outline corners{{-half.x, -half.y}, {half.x, -half.y}};
    constexpr int Steps = 22;
    for (int i = 1; i < Steps; ++i) {
      float angle = glm::pi<float>() * float(i) / Steps;
      corners.push_back({half.x * std::cos(angle), -half.y + plan.size.y * std::sin(angle)});
    }
    return roundOutline(corners, plan.corner, 3);
  }
  if (plan.shape == "drop") return roundOutline({{-half.x, -half.y}, {half.x, -half.y}, {0, half.y}}, plan.corner);
  if (!plan.points.empty()) return roundOutline(plan.points, plan.corner);
  return boxOutline(plan.size, plan.corner);
}

void mirrorShape(ShapePlan& shape) {
  shape.pos.x = -shape.pos.x;
  shape.turn = -shape.turn;
  for (glm::vec2& point : shape.points) point.x = -point.x;
  std::ranges::reverse(shape.points);
}

PiecePlan mirrored(PiecePlan piece) {
  mirrorShape(piece);
  for (ShapePlan& mark : piece.marks) mirrorShape(mark);
  if (piece.screws.is_array()) {
    for (Json& place : piece.screws) place[0] = -toNumber(place[0]);
  }
  return piece;
}

}  // namespace

Outline ShapePlan::outline() const {
  Outline result = plainOutline(*this);
  for (glm::vec2& point : result) point = pos + turned(point, turn);
  return result;
}

float ShapePlan::roundness() const {
  float shorter = std::min(size.x, size.y) / 2, longer = std::max(size.x, size.y) / 2;
  if (shape == "circle" || shape == "ellipse") return shorter * shorter / longer;
  return points.empty() ? std::min(corner, shorter) : corner;
}

std::vector<PiecePlan> LevelPlan::allPieces() const {
  std::vector<PiecePlan> result;
  auto add = [&](PiecePlan piece) {
    bool both = std::exchange(piece.both, false);
    result.push_back(piece);
    piece.behind = true;
    if (both) result.push_back(piece);
  };
  for (const PiecePlan& plan : pieces) {
    for (int i = 0; i < std::max(plan.repeat, 1) * std::max(plan.ring, 1); ++i) {
      PiecePlan piece = plan;
      piece.pos += plan.step * float(i);
      if (plan.ring > 0) {
        float angle = 360 * float(i) / float(plan.ring) + plan.turn;
        piece.pos = plan.pos + turned({0, plan.radius}, angle);
        piece.turn = angle;
      }
      add(piece);
      if (plan.mirror) add(mirrored(piece));
    }
  }
  return result;
}

Colour modelColour(const std::string& name, bool& known) {
  static const std::map<std::string, const char*> Colours{
      {"red", "#f2776b"},    {"orange", "#fba765"}, {"yellow", "#ffdb7a"}, {"green", "#93d884"}, {"leaf", "#6fbf73"},
      {"mint", "#b4ecd6"},   {"sky", "#a5e4fb"},    {"blue", "#86aef8"},   {"navy", "#6478c9"},  {"purple", "#b393ee"},
      {"lilac", "#d6c6fa"},  {"pink", "#fbb4d3"},   {"rose", "#f58fb0"},   {"brown", "#c79a7c"}, {"wood", "#e6bd8f"},
      {"coffee", "#9c7360"}, {"cream", "#fff1dc"},  {"white", "#fbfaff"},  {"gray", "#b9bdd0"},  {"steel", "#8f95b2"},
      {"dark", "#5b4f7a"},   {"black", "#43385f"}};
  auto found = Colours.find(name);
  known = found != Colours.end() || name.starts_with('#');
  return Colour::fromText(found == Colours.end() ? name : found->second);
}
