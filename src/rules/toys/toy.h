#pragma once

#include "engine/physics/solid.h"
#include "rules/level_plan.h"

// A toy is made of convex pieces and is solid from every side. A piece is a body, set into its neighbours, or a cover,
// which follows the surface that it lies on. Lengths are those of level files. "Height" is towards the player, where z
// shrinks. The files beside this one make a toy step by step, in this order:
//
//   bodies_and_covers   what each piece is, where it stands and how thick it is
//   turned_shapes       what is round as from a lathe: burgers, pots, towers
//   stance              what stands on a side of the toy: wheels, legs, snouts
//   joined_pieces       nothing lies beside the toy
//   order_of_leaving    what goes before what, so that nothing ever hangs in the air
//   screw_seats         where on a piece a screw can be
//   faces, seat_taste   which of these places look good
//   screw_choice        which of them it gets
//   swinging            what swings on its last screw
//   toy_meshes          what is drawn
//   toy_builder         the toy as objects

struct ToyScrew {
  static constexpr float LongLength = 0.42f;
  glm::vec3 place{0}, up{0, 0, -1};
  bool isBehind = false;        ///< on the side that looks away from the player
  bool isHidden = false;        ///< other pieces must go first
  bool isFirm = false;          ///< its piece doesn't swing when it is the last one
  std::vector<int> carriers{};  ///< other pieces that it holds: a long screw goes on into what its own piece stands on
};

/// The two sides that a toy has, as the way that height counts.
constexpr float Front = 1, Back = -1;

struct ToyPiece {
  PiecePlan plan;
  Outline outline;  ///< in the toy
  glm::vec2 middle{0};
  float area = 0;
  float width = 0;    ///< across, as if it were a long strip
  glm::mat2 disc{1};  ///< what makes a disc of it, roughly

  bool isCover = false;
  float side = Front;      ///< that it was painted on
  float height = 0;        ///< of a body's middle plane
  float half = 0;          ///< a body's half depth, as a share of its half width if turned; how far a cover stands out
  float squareness = 2;    ///< 2: a ball, 4 and more: a cushion with steep edges
  bool isTurned = false;   ///< round about an upright line
  std::vector<int> below;  ///< what a cover lies on, or a ring is around

  int sitsOn = -1;               ///< the body on whose side this one sits
  std::vector<int> paintedOver;  ///< bodies in which this one must not vanish

  int order = 0;     ///< pieces leave in this order
  int carrier = -1;  ///< what it stands on: that must outlast it
  Solid solid;       ///< what it is for screws and fingers
  std::vector<ToyScrew> screws;

  /// Where its object stands: it falls and swings about its middle.
  glm::vec3 origin() const { return solid.middle; }
  bool isUpright() const;  ///< as it must be to be turned about its middle line
  void move(glm::vec2 way);
  /// From 1 in its middle to 0 on its edge, as its surface swells.
  float swelling(glm::vec2 point) const;
};

class Toy {
 public:
  std::vector<ToyPiece> pieces;
  float middleLine = 0;  ///< where x was 0 when it was drawn: what is the same on either side is so about this line

  size_t size() const { return pieces.size(); }
  ToyPiece& operator[](int piece) { return pieces[size_t(piece)]; }
  const ToyPiece& operator[](int piece) const { return pieces[size_t(piece)]; }

  /// How far a piece reaches towards a side over a point.
  float reach(int piece, glm::vec2 point, float side) const;
  glm::vec3 surface(int piece, glm::vec2 point, float side) const { return {point, -side * reach(piece, point, side)}; }
  glm::vec3 normal(int piece, glm::vec2 point, float side) const;

  void measure();  ///< the solids, after pieces have changed
  bool touch(int one, int other) const;
  size_t countScrews() const;

 private:
  float ground(const ToyPiece& cover, glm::vec2 point) const;  ///< the surface that it lies on
  std::vector<glm::vec3> corners(int piece) const;
};

/// All the steps below, one after the other.
Toy makeToy(const LevelPlan& plan);

Toy layOutPieces(const LevelPlan& plan);
void turnShapes(Toy& toy);
void standAside(Toy& toy);
void joinPieces(Toy& toy);
void orderPieces(Toy& toy);
void placeScrews(Toy& toy, const LevelPlan& plan);
void settleSwinging(Toy& toy);
