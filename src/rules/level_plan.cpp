/*
 * Turns the text of a level file into a checked `LevelPlan`, and the shapes in it into outlines.
 * `LevelPlan::read` looks at the JSON first, then at the kinds of the members, and lets
 * `PlanCheck` look at the values only when those were right. `allPieces` then unfolds rows, rings,
 * mirrored pieces and twins into single pieces. Outlines run counter-clockwise throughout, which
 * `depthIn` and the mirroring depend on.
 */
#include "rules/level_plan.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <glm/gtc/constants.hpp>

#include "engine/data/field_checks.h"

namespace {

// Counter-clockwise with y upwards: (0, 1) turned by 90 degrees becomes (-1, 0).
glm::vec2 turned(glm::vec2 point, float degrees) {
  float angle = glm::radians(degrees), c = std::cos(angle), s = std::sin(angle);
  return {point.x * c - point.y * s, point.x * s + point.y * c};
}

// The shape around the origin, before `turn` and `pos`. The named shapes come first, so `points`
// count only for a "box", and without points it is a plain box.
Outline plainOutline(const ShapePlan& plan) {
  if (plan.shape == "circle") return circleOutline(plan.size.x / 2);
  if (plan.shape == "ellipse") return ellipseOutline(plan.size);
  glm::vec2 half = plan.size * 0.5f;
  if (plan.shape == "half") {
    Outline corners{{-half.x, -half.y}, {half.x, -half.y}};
    constexpr int Steps = 22;
    // The arc leaves out both ends, because the flat side's corners already stand there. Halfway,
    // at step 11, the angle is 90 degrees and the point is (0, half.y), the top.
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
  // Mirroring makes the points run clockwise; the reversed order brings them back to
  // counter-clockwise.
  std::ranges::reverse(shape.points);
}

PiecePlan mirrored(PiecePlan piece) {
  mirrorShape(piece);
  for (ShapePlan& mark : piece.marks) mirrorShape(mark);
  // A plain number of screws needs no change; places are seen from `pos`, so flipping the sign of
  // x is enough.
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
  // The tightest curve of an ellipse is at the ends of its long axis. For a size of 4 by 2 that is
  // 1 * 1 / 2 = 0.5; with equal sides it is the radius itself.
  if (shape == "circle" || shape == "ellipse") return shorter * shorter / longer;
  // A box can't be rounder than half its shorter side. For free points `size` says nothing, so
  // `corner` stands as written.
  return points.empty() ? std::min(corner, shorter) : corner;
}

bool ShapePlan::isRound() const {
  constexpr size_t ManyPoints = 12;
  return shape == "circle" || shape == "ellipse" || points.size() >= ManyPoints;
}

std::vector<PiecePlan> LevelPlan::allPieces() const {
  std::vector<PiecePlan> result;
  // Clears `both` in the copies, so that nothing unfolds them a second time, and marks the two
  // halves as twins. With `repeat` 2, `mirror` and `both`, one plan gives 2 * 2 * 2 = 8 pieces.
  auto add = [&](PiecePlan piece) {
    piece.isTwin = std::exchange(piece.both, false);
    result.push_back(piece);
    piece.behind = true;
    if (piece.isTwin) result.push_back(piece);
  };
  for (const PiecePlan& plan : pieces) {
    // A `repeat` or `ring` of 0 counts as 1, so a plan yields at least one piece.
    for (int i = 0; i < std::max(plan.repeat, 1) * std::max(plan.ring, 1); ++i) {
      PiecePlan piece = plan;
      piece.pos += plan.step * float(i);
      if (plan.ring > 0) {
        float angle = 360 * float(i) / float(plan.ring) + plan.turn;
        // This replaces the shift by `step`. A ring of 4 with `turn` 0 stands at 0, 90, 180 and
        // 270 degrees: above, left, below and right of `pos`.
        piece.pos = plan.pos + turned({0, plan.radius}, angle);
        piece.turn = angle;
      }
      add(piece);
      if (plan.mirror) add(mirrored(piece));
    }
  }
  return result;
}

// The smallest distance to the line of an edge, positive on its left, which is inside when the
// outline runs counter-clockwise. For the edge from (0, 0) to (1, 0), the point (0.5, 0.2) gives
// 0.2 and (0.5, -0.2) gives -0.2.
float depthIn(const Outline& outline, glm::vec2 point) {
  float depth = FLT_MAX;
  for (size_t i = 0; i < outline.size(); ++i) {
    glm::vec2 a = outline[i], edge = outline[(i + 1) % outline.size()] - a;
    float length = glm::length(edge);
    // Points that fall together make an edge without a direction, and dividing by its length would
    // spoil the result.
    if (length < 1e-5f) continue;
    depth = std::min(depth, (edge.x * (point.y - a.y) - edge.y * (point.x - a.x)) / length);
  }
  return depth;
}

Colour modelColour(const std::string& name, bool& known) {
  static const std::map<std::string, const char*> Colours{
      {"red", "#f2776b"},    {"orange", "#fba765"}, {"yellow", "#ffdb7a"}, {"green", "#93d884"}, {"leaf", "#6fbf73"},
      {"mint", "#b4ecd6"},   {"sky", "#a5e4fb"},    {"blue", "#86aef8"},   {"navy", "#6478c9"},  {"purple", "#b393ee"},
      {"lilac", "#d6c6fa"},  {"pink", "#fbb4d3"},   {"rose", "#f58fb0"},   {"brown", "#c79a7c"}, {"wood", "#e6bd8f"},
      {"coffee", "#9c7360"}, {"cream", "#fff1dc"},  {"white", "#fbfaff"},  {"gray", "#b9bdd0"},  {"steel", "#8f95b2"},
      {"dark", "#5b4f7a"},   {"black", "#43385f"}};
  auto found = Colours.find(name);
  // A name that isn't in the table is read as a colour in its own right; if that fails too, the
  // caller gets a default colour and `known` is false.
  const std::optional<Colour> colour = Colour::read(found == Colours.end() ? name : found->second);
  known = bool(colour);
  return colour.value_or(Colour());
}

// --- what was written ---

namespace {

constexpr int MostPieces = 300, MostScrews = 300, MostBlocksAcross = 16;

/// Looks at the values of a plan whose members are of the right kinds, before anything is built from them.
class PlanCheck {
 public:
  explicit PlanCheck(std::vector<std::string>& problems) : _problems(problems) {}

  void check(const LevelPlan& plan) {
    if (plan.pieces.empty() && plan.blocks.empty()) report("", "it has neither pieces nor blocks");
    within("screws", plan.screws, 0, MostScrews);
    // A value left out is checked as 0, which lies within the range.
    within("hidden", plan.hidden.value_or(0), 0, 1);
    within("view", plan.view.value_or(glm::vec2(0)), -360, 360);
    for (const auto& [letter, colour] : plan.colours) checkColour("colours." + letter, colour);
    checkMarks("faces", plan.faces);
    checkMarks("backs", plan.backs);
    checkBlocks(plan);
    double pieces = 0;
    for (size_t i = 0; i < plan.pieces.size(); ++i) {
      const PiecePlan& piece = plan.pieces[i];
      checkPiece(fmt::format("pieces[{}]", i), piece);
      // Counted as double: the checks above only report, so `repeat` and `ring` may still be so
      // large that their product overflows an int.
      pieces += double(std::max(piece.repeat, 1)) * std::max(piece.ring, 1);
    }
    if (pieces > MostPieces) report("pieces", fmt::format("more than {} with all copies", MostPieces));
  }

 private:
  void report(const std::string& place, const std::string& what) {
    _problems.push_back(place.empty() ? what : place + ": " + what);
  }
  void within(const std::string& place, double value, double low, double high) {
    // Both ends are allowed.
    if (value < low || value > high) report(place, fmt::format("{} is not between {} and {}", value, low, high));
  }
  void within(const std::string& place, glm::vec2 value, double low, double high) {
    for (float part : {value.x, value.y}) {
      // One report is enough for a pair, so it stops at the first part that is out of range.
      if (part < low || part > high) return within(place, double(part), low, high);
    }
  }
  void checkColour(const std::string& place, const std::string& colour) {
    bool known = false;
    modelColour(colour, known);
    if (!known) report(place, "no colour " + colour);
  }

  void checkMarks(const char* list, const std::map<std::string, std::vector<ShapePlan>>& letters) {
    for (const auto& [letter, marks] : letters) {
      for (size_t i = 0; i < marks.size(); ++i) checkShape(fmt::format("{}.{}[{}]", list, letter, i), marks[i]);
    }
  }

  // The limit holds for the layers, for the rows of a layer and for the letters of a row; however
  // many are too long, there is one report.
  void checkBlocks(const LevelPlan& plan) {
    bool small = plan.blocks.size() <= MostBlocksAcross;
    for (const auto& layer : plan.blocks) {
      small = small && layer.size() <= MostBlocksAcross;
      for (const std::string& row : layer) small = small && row.size() <= MostBlocksAcross;
    }
    if (!small) report("blocks", fmt::format("more than {} in a row", MostBlocksAcross));
  }

  void checkShape(const std::string& place, const ShapePlan& shape) {
    static const char* const Shapes[] = {"box", "circle", "ellipse", "half", "drop"};
    constexpr double Far = 12, Small = 0.02;
    if (!std::ranges::count(Shapes, shape.shape)) report(place + ".shape", "no shape " + shape.shape);
    checkColour(place + ".colour", shape.colour);
    within(place + ".pos", shape.pos, -Far, Far);
    within(place + ".size", shape.size, Small, Far);
    within(place + ".corner", double(shape.corner), 0, Far);
    within(place + ".turn", double(shape.turn), -720, 720);
    for (glm::vec2 point : shape.points) within(place + ".points", point, -Far, Far);
    if (!shape.points.empty() && !isConvex(shape.points))
      report(place + ".points", "they must go round counter-clockwise without a dent");
  }

  void checkPiece(const std::string& place, const PiecePlan& piece) {
    constexpr double Far = 12, MostCopies = 60, Thickest = 4;
    const size_t before = _problems.size();
    checkShape(place, piece);
    for (size_t i = 0; i < piece.marks.size(); ++i) checkShape(fmt::format("{}.marks[{}]", place, i), piece.marks[i]);
    within(place + ".repeat", piece.repeat, 0, MostCopies);
    within(place + ".ring", piece.ring, 0, MostCopies);
    within(place + ".step", piece.step, -Far, Far);
    within(place + ".radius", double(piece.radius), 0, Far);
    within(place + ".depth", double(piece.depth), 0, Thickest);
    if (!piece.form.empty() && piece.form != "turned" && piece.form != "flat")
      report(place + ".form", "neither turned nor flat");
    // Screws are measured against the outline, which makes sense only if the piece and its marks
    // brought no problem of their own.
    if (_problems.size() == before) checkScrews(place, piece);
  }

  /// Screws whose places are given lie on their piece, and none on another.
  void checkScrews(const std::string& place, const PiecePlan& piece) {
    constexpr float Apart = 0.4f;
    if (piece.screws.is_number_integer()) return within(place + ".screws", toNumber(piece.screws), 0, MostScrews);
    auto isPlace = [](const Json& at) {
      return at.is_array() && at.size() == 2 && at[0].is_number() && at[1].is_number();
    };
    if (!piece.screws.is_array() || !std::ranges::all_of(piece.screws, isPlace))
      return report(place + ".screws", "must be a number, or a list of places [x, y]");
    auto places = readAs<std::vector<glm::vec2>>(piece.screws);
    for (size_t i = 0; i < places.size(); ++i) {
      const std::string screw = fmt::format("{}.screws[{}]", place, i);
      // Places are added to `pos` without the piece's turn, while the outline is already turned:
      // they follow the axes of the toy, not those of the piece.
      if (depthIn(piece.outline(), piece.pos + places[i]) < 0) report(screw, "it lies beside its piece");
      // Comparing with earlier screws only reports each close pair once.
      for (size_t j = 0; j < i; ++j) {
        if (glm::distance(places[i], places[j]) < Apart) report(screw, fmt::format("it lies on screw {}", j));
      }
    }
  }

  std::vector<std::string>& _problems;
};

}  // namespace

// `problems` may already hold those of other files, so success is judged by whether the list has
// grown here.
std::optional<LevelPlan> LevelPlan::read(const std::string& text, std::vector<std::string>& problems) {
  const size_t before = problems.size();
  Json json = parseJson(text);
  if (json.is_discarded()) {
    problems.push_back(text.empty() ? "the file is empty" : whyNoJson(text));
    return {};
  }
  checkFields<LevelPlan>(json, "", problems);
  auto plan = readAs<LevelPlan>(json);
  if (problems.size() == before) PlanCheck(problems).check(plan);
  if (problems.size() > before) return {};
  return plan;
}
