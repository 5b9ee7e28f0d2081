#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"
#include "engine/drawing/colour.h"
#include "engine/drawing/shapes.h"

/// A flat shape as level files write it: "box" (with `corner`), "circle", "ellipse", "half" (a half disc, flat side
/// down), "drop" (a triangle with round corners), or any convex "points".
struct ShapePlan {
  std::string shape = "box", colour = "cream";
  glm::vec2 pos{0}, size{1};
  float corner = 0.12f, turn = 0;  ///< degrees
  std::vector<glm::vec2> points;
  template <class F>
  void fields(F& f) {
    f("shape", shape), f("colour", colour), f("pos", pos), f("size", size), f("corner", corner), f("turn", turn);
    f("points", points);
  }
  Outline outline() const;  ///< around `pos`, turned
  float roundness() const;  ///< the radius of its tightest corner
  bool isRound() const;     ///< all of it, not only its corners
};

/// A piece of a toy, as it is seen from the front. Pieces are written from the back to the front, as one would paint
/// them.
struct PiecePlan : ShapePlan {
  Json screws = 2;               ///< how many, or where: [[x, y], ...] seen from `pos`
  bool behind = false;           ///< on the back of the toy
  bool both = false;             ///< one before and one behind: wheels, legs, ears
  bool mirror = false;           ///< a second one on the other side of the middle
  int repeat = 1;                ///< so many in a row...
  glm::vec2 step{0};             ///< ...each that much further
  int ring = 0;                  ///< so many around `pos`...
  float radius = 1;              ///< ...at this distance, each turned outwards
  std::vector<ShapePlan> marks;  ///< painted on it, seen from `pos`: eyes, windows, spots
  bool face = false;             ///< its marks are a face: none on the back
  float depth = 0;               ///< how thick it is; else as its size asks for
  std::string form;              ///< "turned": round about its upright middle line; "flat": never so
  bool isTwin = false;           ///< the other half of `both` is on the other side of the toy
  template <class F>
  void fields(F& f) {
    ShapePlan::fields(f);
    f("screws", screws), f("behind", behind), f("both", both), f("mirror", mirror), f("repeat", repeat);
    f("step", step), f("ring", ring), f("radius", radius), f("marks", marks), f("face", face), f("depth", depth),
        f("form", form);
  }
};

/// One file of `content/levels/`: either pieces, or blocks in layers from the top down, each a list of rows from the
/// back to the front, where letters stand for colours and a dot for nothing. Capital letters are parts of a face: they
/// have the small letter's colour and no screw where their marks are painted, which is in front or, of `backs`, behind.
struct LevelPlan {
  std::vector<PiecePlan> pieces;
  std::vector<std::vector<std::string>> blocks;
  std::map<std::string, std::string> colours;
  std::map<std::string, std::vector<ShapePlan>> faces;  ///< the marks of capital letters
  std::map<std::string, std::vector<ShapePlan>> backs;  ///< marks of others, as they are seen from behind
  int screws = 0;                 ///< at least so many: what the pieces don't ask for goes where there is room
  std::optional<glm::vec2> view;  ///< how far it is turned at first, downwards and aside, in degrees
  /// Share of the screws that lie under other pieces, as far as there is room: the puzzle. Usually 0.7. Of
  /// blocks, where the toy's spine is hidden anyway, of the others: usually none.
  std::optional<float> hidden;
  template <class F>
  void fields(F& f) {
    f("pieces", pieces), f("blocks", blocks), f("colours", colours), f("faces", faces), f("backs", backs);
    f("screws", screws), f("view", view), f("hidden", hidden);
  }
  /// The pieces with all their copies, from the back to the front.
  std::vector<PiecePlan> allPieces() const;

  /// What a person has written. Each problem names the piece and the member; none of them can be built.
  static std::optional<LevelPlan> read(const std::string& text, std::vector<std::string>& problems);
};

/// How far a point lies inside a convex outline; below 0 outside.
float depthIn(const Outline& outline, glm::vec2 point);

/// Colours of models: softer than those of screws, which must stand out on them.
Colour modelColour(const std::string& name, bool& known);
