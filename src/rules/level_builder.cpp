#include "rules/level_builder.h"

#include <algorithm>
#include <cfloat>
#include <glm/gtc/matrix_transform.hpp>
#include <numeric>

#include "engine/drawing/assets.h"
#include "rules/block_builder.h"
#include "rules/level_checks.h"
#include "rules/level_objects.h"

namespace {

constexpr float Gap = 0.1f;      // between layers: a screw's head fits in, its way out does not
constexpr float Margin = 0.24f;  // from a screw's middle to the edge of its piece
constexpr float Reach = 0.2f;    // of a screw's head
constexpr float Thin = 0.2f;     // what lies whole on something else, and all that is small

struct ScrewSpot {
  glm::vec2 place{0};  ///< seen from its piece
  bool back = false;
};

struct Piece {
  PiecePlan plan;
  Outline outline;  ///< in the model
  float z = 0;      ///< of its middle
  std::vector<ScrewSpot> screws;
};

// --- outlines ---

bool overlap(const Outline& one, const Outline& other) {
  constexpr float Touching = 0.02f;
  auto apart = [&](const Outline& from, const Outline& to) {
    for (size_t i = 0; i < from.size(); ++i) {
      glm::vec2 edge = from[(i + 1) % from.size()] - from[i];
      if (glm::length(edge) < 1e-5f) continue;
      glm::vec2 outward = glm::normalize(glm::vec2(edge.y, -edge.x));
      if (std::ranges::all_of(to, [&](glm::vec2 point) { return glm::dot(point - from[i], outward) > -Touching; }))
        return true;
    }
    return false;
  };
  return !apart(one, other) && !apart(other, one);
}

float areaOf(const Outline& outline) {
  float area = 0;
  for (size_t i = 0; i < outline.size(); ++i) {
    glm::vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
    area += (a.x * b.y - a.y * b.x) / 2;
  }
  return area;
}

// --- layers ---

bool liesOn(const Outline& outline, const Outline& below) {
  constexpr float Overhang = 0.12f;
  return std::ranges::all_of(outline, [&](glm::vec2 point) { return depthIn(below, point) > -Overhang; });
}

/// Big things are thick, as bodies are; less so where they stand before others, or models would grow towards the
/// player.
float thicknessOf(const Outline& outline, bool alone) {
  constexpr float Share = 0.3f;
  const float thickest = alone ? 0.6f : 0.32f;
  float around = 0;
  for (size_t i = 0; i < outline.size(); ++i) around += glm::distance(outline[i], outline[(i + 1) % outline.size()]);
  return std::clamp(Share * 4 * areaOf(outline) / around, Thin, thickest);
}

/// What stands on nothing comes forward to whatever hides it: from the side, ears belong to their head.
void bringTogether(std::vector<Piece>& pieces) {
  for (Piece& piece : pieces) {
    if (piece.plan.front || piece.z != 0) continue;
    float place = -std::numeric_limits<float>::infinity();
    for (const Piece& other : pieces) {
      if (&other != &piece && overlap(piece.outline, other.outline))
        place = std::max(place, other.z + other.plan.depth / 2 + Gap + piece.plan.depth / 2);
    }
    if (std::isfinite(place)) piece.z = std::min(piece.z, place);  // never where something stands behind it
  }
}

std::vector<Piece> layOut(const LevelPlan& plan) {
  std::vector<Piece> pieces;
  for (const PiecePlan& given : plan.allPieces()) {
    Piece piece{given, given.outline(), 0, {}};
    std::vector<const Piece*> below;
    for (const Piece& other : pieces) {
      if (overlap(piece.outline, other.outline)) below.push_back(&other);
    }
    float& depth = piece.plan.depth;
    if (depth <= 0) {
      bool onOne = std::ranges::any_of(below, [&](auto* other) { return liesOn(piece.outline, other->outline); });
      depth = onOne ? Thin : thicknessOf(piece.outline, below.empty());
    }
    const float side = given.behind ? 1 : -1;
    for (const Piece* other : below) {
      float next = other->z + side * (other->plan.depth / 2 + Gap + depth / 2);
      piece.z = other == below.front() ? next : side * std::max(side * piece.z, side * next);
    }
    if (given.front) piece.z = *given.front + depth / 2;
    pieces.push_back(std::move(piece));
  }
  bringTogether(pieces);
  return pieces;
}

/// Thick pieces have rounder edges, as far as their corners allow.
float bevelOf(const PiecePlan& plan) {
  constexpr float Least = 0.055f, Share = 0.36f;
  return std::max(Least, std::min(plan.depth * Share, plan.roundness() * 0.9f));
}

// --- screws ---

class ScrewPlacer {
 public:
  ScrewPlacer(std::vector<Piece>& pieces, const LevelPlan& plan)
      : _pieces(pieces), _hidden(plan.hidden.value_or(0.7f)), _least(size_t(plan.screws)) {}

  void place() {
    for (const Piece& piece : _pieces) {
      if (!piece.plan.screws.is_array()) _toHide += _hidden * float(std::max(1, int(toInteger(piece.plan.screws))));
    }
    for (Piece& piece : _pieces) {
      if (piece.plan.screws.is_array()) {
        for (const Json& given : piece.plan.screws) {
          glm::vec2 at(0);
          readValue(given, at);
          piece.screws.push_back({at, piece.plan.behind});
        }
      } else {
        for (int i = 0, count = std::max(1, int(toInteger(piece.plan.screws))); i < count; ++i) add(piece);
      }
    }
    fillBoxes();
  }

 private:
  /// One more screw, as far from the others as it can be. Every third one is on the back where that is free.
  bool add(Piece& piece) {
    if (hide(piece)) return true;
    bool back = piece.plan.behind || piece.screws.size() % ScrewsInBox == ScrewsInBox - 1;
    for (bool side : {back, !back}) {
      auto spots = spotsOn(piece, side);
      if (spots.empty()) continue;
      auto best = std::ranges::max_element(spots, {}, [&](glm::vec2 spot) { return worth(piece, spot, side); });
      if (worth(piece, *best, side) < 0) continue;
      piece.screws.push_back({*best, side});
      return true;
    }
    if (!piece.screws.empty()) return false;
    piece.screws.push_back({{0, 0}, back});  // a piece too small for a margin
    return true;
  }

  /// A screw under another piece, which must go first. Where few are to be hidden, every second one of a piece is seen.
  bool hide(Piece& piece) {
    constexpr float Many = 0.5f;
    if (_toHide < 1 || piece.plan.behind || (piece.screws.size() % 2 == 1 && _hidden <= Many)) return false;
    auto spots = spotsOn(piece, false);
    std::erase_if(spots, [&](glm::vec2 spot) { return coverOf(piece, piece.plan.pos + spot) != Cover::Close; });
    if (spots.empty()) return false;
    auto best = std::ranges::max_element(spots, {}, [&](glm::vec2 spot) { return worth(piece, spot, false); });
    if (worth(piece, *best, false) < 0) return false;
    piece.screws.push_back({*best, false});
    --_toHide;
    return true;
  }

  enum class Cover { None, Doubtful, Close };
  /// Whether a piece before a screw must go first, which must never depend on a hair. Half of the screw may be seen.
  Cover coverOf(const Piece& piece, glm::vec2 point) const {
    constexpr float Head = 0.14f, Close = 0.16f, Free = 0.27f;
    Cover cover = Cover::None;
    for (const Piece& other : _pieces) {
      if (&other == &piece || other.z >= piece.z || depthIn(other.outline, point) < -Head) continue;
      float gap = piece.z - piece.plan.depth / 2 - other.z - other.plan.depth / 2;
      if (gap > Close && gap < Free) return Cover::Doubtful;
      if (gap <= Close && depthIn(other.outline, point) > 0) cover = Cover::Close;
    }
    return cover;
  }

  static float worth(const Piece& piece, glm::vec2 spot, bool back) {
    constexpr float Apart = 2 * Reach + 0.04f;
    float distance = FLT_MAX;
    for (const ScrewSpot& screw : piece.screws) {
      if (screw.back == back) distance = std::min(distance, glm::distance(screw.place, spot));
    }
    if (distance < Apart) return -1;
    // The first goes towards the left, the others away from it; all else equal, near the middle line.
    if (distance == FLT_MAX) distance = piece.plan.screws == Json(1) ? 9 - glm::length(spot) : 9 - spot.x;
    return distance - std::abs(spot.y) * 0.02f;
  }

  /// Places on a grid that lies as the piece does, so that a slanted leg has them along its middle.
  std::vector<glm::vec2> spotsOn(const Piece& piece, bool back) const {
    constexpr float Step = 0.08f;
    float reach = 0, widest = 0;
    std::vector<std::pair<glm::vec2, float>> inside;
    for (glm::vec2 point : piece.outline) reach = std::max(reach, glm::distance(point, piece.plan.pos));
    const float steps = std::floor(reach / Step), angle = glm::radians(piece.plan.turn);
    const glm::vec2 right(std::cos(angle), std::sin(angle)), up(-right.y, right.x);
    for (float x = -steps; x <= steps; ++x) {
      for (float y = -steps; y <= steps; ++y) {
        glm::vec2 spot = (right * x + up * y) * Step;
        float depth = depthIn(piece.outline, piece.plan.pos + spot);
        if (depth > 0) inside.push_back({spot, depth});
        widest = std::max(widest, depth);
      }
    }
    // What is too narrow for a margin has its screws on its middle line.
    const float margin = std::min(std::max(Margin, bevelOf(piece.plan) + Reach * 0.8f), widest - 0.01f);
    std::vector<glm::vec2> spots;
    for (auto [spot, depth] : inside) {
      glm::vec2 point = piece.plan.pos + spot;
      if (depth >= margin && !isPainted(piece, point, back) &&
          (back ? isFreeBehind(piece, point) : coverOf(piece, point) != Cover::Doubtful))
        spots.push_back(spot);
    }
    return spots;
  }

  static bool isPainted(const Piece& piece, glm::vec2 point, bool back) {
    if (back && piece.plan.face) return false;
    return std::ranges::any_of(piece.plan.marks, [&](const ShapePlan& mark) {
      return depthIn(mark.outline(), point - piece.plan.pos) > -Reach * 0.9f;
    });
  }

  /// Screws on backs never wait for anybody, so that no two pieces can hold each other.
  bool isFreeBehind(const Piece& piece, glm::vec2 point) const {
    return std::ranges::none_of(_pieces, [&](const Piece& other) {
      return &other != &piece && other.z > piece.z && depthIn(other.outline, point) > -Margin;
    });
  }

  /// What is missing until there are enough, and all boxes full, goes onto the pieces with the most room.
  void fillBoxes() {
    auto count = [&] {
      size_t screws = 0;
      for (const Piece& piece : _pieces) screws += piece.screws.size();
      return screws;
    };
    while (count() < _least || count() % ScrewsInBox != 0) {
      std::vector<Piece*> byRoom;
      for (Piece& piece : _pieces) byRoom.push_back(&piece);
      std::ranges::stable_sort(byRoom, std::greater(), [](const Piece* piece) {
        return areaOf(piece->outline) / float(piece->screws.size() + 1);
      });
      if (std::ranges::none_of(byRoom, [&](Piece* piece) { return add(*piece); })) return;  // the checks will tell
    }
  }

  std::vector<Piece>& _pieces;
  float _hidden, _toHide = 0;
  size_t _least;
};

// --- plates as objects ---

Outline around(Outline outline, glm::vec2 middle) {
  for (glm::vec2& point : outline) point -= middle;
  return outline;
}

Json plateJson(const Piece& piece, const std::string& name, BundleWriter& writer, std::vector<std::string>& problems) {
  constexpr float MarkHeight = 0.025f;
  const PiecePlan& plan = piece.plan;
  Outline outline = around(piece.outline, plan.pos);
  if (!isConvex(outline)) problems.push_back(name + ": its outline turns inwards; build it from several pieces");
  Mesh mesh = plateMesh(outline, plan.depth, bevelOf(plan));
  Json colours{colourText(plan.colour, problems)};
  for (const ShapePlan& mark : plan.marks) {  // later ones lie over earlier ones
    float height = MarkHeight + 0.007f * float(colours.size()), through = plan.face ? 0 : plan.depth;
    glm::vec3 middle(0, 0, (through - plan.depth) / 2);
    mesh.append(plateMesh(mark.outline(), through + height * 2, MarkHeight), glm::translate(glm::mat4(1), middle),
                colours.size());
    colours.push_back(colourText(mark.colour, problems));
  }
  writer.add("mesh", name, packMesh(mesh));
  Json screws = Json::array();
  for (const ScrewSpot& screw : piece.screws) {
    float side = screw.back ? 1 : -1;
    screws.push_back(screwJson({screw.place, side * plan.depth / 2}, {side * 90, 0, 0}));
  }
  return {{"name", fmt::format("{} {} ({})", plan.colour, plan.points.empty() ? plan.shape : "plate", name)},
          {"layer", "Part"},
          {"pos", writeValue(glm::vec3(plan.pos, piece.z))},
          {"Part", Json::object()},
          {"PartMesh", Json::object()},
          {"MeshRenderer", {{"mesh", name}, {"colours", colours}}},
          {"Body", Json::object()},
          {"HullCollider", {{"points", writeValue(plateCorners(outline, plan.depth))}}},
          {"children", screws}};
}

// --- the whole ---

/// The largest that fits between the tray and the boosters from every side.
float scaleFor(const Json& pieces, const std::vector<Piece>& plates) {
  constexpr float Width = 5.3f, Height = 4.8f, Smallest = 0.6f, Largest = 1.4f;
  glm::vec3 reach(0.5f);
  for (const Json& piece : pieces) {
    glm::vec3 place(0);
    readValue(memberOf(piece, "pos"), place);
    if (plates.empty()) reach = glm::max(reach, glm::abs(place) + 0.5f);
  }
  for (const Piece& plate : plates) {
    for (glm::vec2 point : plate.outline)
      reach = glm::max(reach, glm::abs(glm::vec3(point, plate.z)) + glm::vec3(0, 0, plate.plan.depth / 2));
  }
  float across = glm::length(glm::vec2(reach.x, reach.z * 0.8f));
  return std::clamp(std::min(Width / 2 / across, Height / 2 / reach.y), Smallest, Largest);
}

/// Plates are centred, wherever they were drawn.
void centre(std::vector<Piece>& pieces) {
  glm::vec3 low(FLT_MAX), high(-FLT_MAX);
  for (const Piece& piece : pieces) {
    for (glm::vec2 point : piece.outline) {
      low = glm::min(low, glm::vec3(point, piece.z - piece.plan.depth / 2));
      high = glm::max(high, glm::vec3(point, piece.z + piece.plan.depth / 2));
    }
  }
  glm::vec3 middle = (low + high) / 2.0f;
  for (Piece& piece : pieces) {
    piece.plan.pos -= glm::vec2(middle);
    piece.z -= middle.z;
    for (glm::vec2& point : piece.outline) point -= glm::vec2(middle);
  }
}

}  // namespace

void buildLevel(const std::string& name, const LevelPlan& plan, BundleWriter& writer,
                std::vector<std::string>& problems) {
  const bool ofBlocks = !plan.blocks.empty();
  std::vector<Piece> pieces;
  Json children = Json::array();
  if (ofBlocks) {
    children = buildBlocks(plan, writer, problems);
  } else {
    pieces = layOut(plan);
    ScrewPlacer(pieces, plan).place();
    centre(pieces);
    for (size_t i = 0; i < pieces.size(); ++i)
      children.push_back(plateJson(pieces[i], "piece" + std::to_string(i), writer, problems));
  }
  // A first look that shows how thick things are: blocks from a corner, plates nearly from the front.
  const glm::vec2 view = plan.view.value_or(ofBlocks ? glm::vec2(-22, 32) : glm::vec2(-6, 14));
  float scale = scaleFor(children, pieces);
  Json level{{"name", name},
             {"scale", writeValue(glm::vec3(scale))},
             {"ScrewLevel", {{"levelType", ofBlocks ? 1 : 0}}},
             {"children", Json::array({{{"name", "Rotate"},
                                        {"rot", writeValue(glm::vec3(view, 0))},
                                        {"RotateObject", Json::object()},
                                        {"children", children}}})}};
  checkLevel(level, problems);
  writer.add("template", name, writeJson(level));
}
