/*
 * Builds toys from plans and checks their geometry. The first tests describe a toy in a line or
 * two and run the steps that shape, join and order its pieces. The later ones take the plans
 * shipped with the game, let makeToy or buildToy do the whole work, and check rules that must hold
 * for each of them: screws do not wait for one another in a circle, do not cover a face, and can
 * be seen. The order number of a piece ties these together, as a lower one leaves earlier.
 */
#include "rules/toys/toy.h"

#include "engine/files/files.h"
#include "packer/content_overview.h"
#include "rules/every_level.h"
#include "rules/level_objects.h"
#include "rules/screw_shape.h"
#include "rules/toys/faces.h"
#include "rules/toys/screw_seats.h"
#include "rules/toys/toy_builder.h"
#include "test_world.h"

#define GLM_ENABLE_EXPERIMENTAL
#include <glm/gtx/intersect.hpp>

namespace {

// Takes the piece objects separated by commas, without the brackets around them. The steps change
// the same toy one after the other, so their order matters; value() throws if the text is no plan.
Toy toyOf(const std::string& pieces) {
  Toy toy = layOutPieces(readRecord<LevelPlan>(R"({"pieces": [)" + pieces + "]}").value());
  turnShapes(toy);
  standAside(toy);
  joinPieces(toy);
  orderPieces(toy);
  return toy;
}

// Turned is asked first, so a turned piece is not reported as a cover. One that has something
// below it is a ring.
std::string kindOf(const ToyPiece& piece) {
  if (piece.isTurned) return piece.below.empty() ? "turned" : "ring";
  return piece.isCover ? (piece.side == Front ? "cover" : "cover behind") : "body";
}

/// All toys that are made of pieces, as they are shipped.
std::map<std::string, LevelPlan> shippedPlans() {
  std::vector<std::string> problems;
  std::map<std::string, LevelPlan> plans;
  for (const std::string& name : readOverview(CONTENT_FOLDER, problems).levels) {
    // A file that cannot be read becomes an empty text, which the reader reports as a problem. It
    // thus fails the expectation below instead of leaving a toy out unnoticed.
    auto plan = LevelPlan::read(readFile(CONTENT_FOLDER "/levels/" + name + ".json").value_or(""), problems);
    // Levels made of blocks are left out, as they have no pieces to lay out.
    if (plan && plan->blocks.empty()) plans[name] = std::move(*plan);
  }
  EXPECT_EQ(problems, std::vector<std::string>());
  return plans;
}

}  // namespace

TEST(Toys, APieceIsWhatItWasPaintedOn) {
  struct Case {
    const char* pieces;
    std::vector<std::string> kinds;
  };
  // In the last case the band, 2.1 wide, goes round a body of 2 and becomes a ring, while the one
  // of 0.9 lies within its outline and becomes a cover.
  const Case cases[] = {
      {R"({"shape": "circle", "size": 2}, {"shape": "circle", "size": 2, "pos": [1.8, 0]})", {"body", "body"}},
      {R"({"shape": "circle", "size": 2}, {"shape": "circle", "size": 0.8})", {"body", "cover"}},
      {R"({"shape": "circle", "size": 2}, {"shape": "circle", "size": 0.8, "behind": true})", {"body", "cover behind"}},
      {R"({"shape": "half", "size": [2, 1]}, {"shape": "half", "size": [2, 1], "pos": [5, 0], "form": "flat"})",
       {"turned", "body"}},
      // A bun with all that lies below it; but not the stick in it.
      {R"({"shape": "half", "size": [3, 1]}, {"size": [3, 0.5], "pos": [0, -0.7]}, {"size": [0.3, 1], "pos": [0, 0.9]})",
       {"turned", "turned", "body"}},
      {R"({"size": [2, 2.4], "form": "turned"}, {"size": [2.1, 0.4]}, {"size": [0.9, 0.3], "pos": [0, 0.6]})",
       {"turned", "ring", "cover"}},
  };
  for (const Case& test : cases) {
    std::vector<std::string> kinds;
    // The loop keeps the temporary toy alive because pieces is a data member of it; a getter that
    // returns a reference would leave it dangling in older standards.
    for (const ToyPiece& piece : toyOf(test.pieces).pieces) kinds.push_back(kindOf(piece));
    EXPECT_EQ(kinds, test.kinds) << test.pieces;
  }
}

TEST(Toys, WheelsStandApartAndHoldOnToTheirCar) {
  // Two pieces are written and three come out: "both" puts a second wheel on the other side.
  const Toy toy = toyOf(R"({"size": [4, 1.6]}, {"shape": "circle", "size": 1, "pos": [1, -0.9], "both": true})");
  const ToyPiece &car = toy[0], &wheel = toy[1], &other = toy[2];
  EXPECT_FLOAT_EQ(wheel.height, -other.height);
  // The inner side of the wheel is at height minus half, so this being above zero keeps it clear
  // of the middle plane, and of its mirrored twin.
  EXPECT_GT(wheel.height, wheel.half) << "there is air between them";
  // The outer side may stand out by a tenth of the car's half thickness.
  EXPECT_LT(wheel.height + wheel.half, car.half * 1.1f);
  EXPECT_TRUE(toy.touch(0, 1) && toy.touch(0, 2));
}

TEST(Toys, WhatWasDrawnBesideTheToyMovesUpToIt) {
  const Toy toy =
      toyOf(R"({"size": 2}, {"size": 0.6, "pos": [1.7, 0]}, {"shape": "circle", "size": 0.3, "pos": [1.7, 0]})");
  // The big square ends at x 1 and the small one begins at 1.7 - 0.3 = 1.4, so a gap of 0.4 has to
  // be closed.
  EXPECT_TRUE(toy.touch(0, 1));
  EXPECT_TRUE(toy.touch(1, 2)) << "what lies on it comes along";
}

TEST(Toys, TheOutermostPiecesLeaveFirst) {
  const Toy toy = toyOf(R"({"shape": "circle", "size": 3}, {"shape": "circle", "size": 2, "pos": [0, 2.2]},
                           {"shape": "circle", "size": 0.7, "pos": [0.8, 3.1]}, {"shape": "circle", "size": 1})");
  const int body = toy[0].order, head = toy[1].order, ear = toy[2].order, belly = toy[3].order;
  EXPECT_LT(ear, head);
  EXPECT_LT(head, body);
  EXPECT_LT(belly, body);
  // The ear overlaps the head, as their centres are 1.2 apart and their radii add up to 1.35. It
  // is 3.2 away from the body's centre, out of reach, so the head, piece 1, carries it.
  EXPECT_EQ(toy[2].carrier, 1);
}

TEST(Toys, AKeyHangsBesideAFace) {
  const Toy toy = toyOf(R"({"shape": "circle", "size": 4, "face": true,
                            "marks": [{"shape": "circle", "size": 0.4, "colour": "black"}]})");
  const Faces faces(toy);
  // The screw is put on the surface of the chosen side; the mark is painted on the front, so the
  // same place behind is free.
  auto isAbove = [&](glm::vec2 place, float side) {
    return faces.isAboveFeature({.place = toy.surface(0, place, side), .isBehind = side == Back});
  };
  EXPECT_TRUE(isAbove({0, 0.8f}, Front));
  EXPECT_FALSE(isAbove({0, 0.8f}, Back));
  EXPECT_FALSE(isAbove({0.6f, 0.8f}, Front));
  EXPECT_FALSE(isAbove({0, -0.4f}, Front)) << "it hangs down";
}

/// Elsewhere it would turn for a minute.
TEST(Toys, AHeavyPieceSwingsOnlyWellBelowItsLastScrewAndALightOneAlsoTips) {
  struct Case {
    const char* piece;
    glm::vec3 screw;
    bool swings;
  };
  const char *heavy = R"({"size": 3})", *light = R"({"size": [1.4, 0.5]})";
  // Above the middle 1.2 is enough for the heavy piece and 0.1 is not; beside or below the middle
  // it stays firm. The light one tips when held 0.6 to the side, but not when held in its middle.
  const Case cases[] = {{heavy, {0, 1.2f, 0}, true},   {heavy, {0, 0.1f, 0}, false}, {heavy, {1.2f, 0, 0}, false},
                        {heavy, {0, -1.2f, 0}, false}, {light, {0.6f, 0, 0}, true},  {light, {0, 0, 0}, false}};
  for (const Case& test : cases) {
    Toy toy = toyOf(test.piece);
    // The one screw is set by hand, and settleSwinging has to decide about isFirm from its place.
    toy[0].screws = {{.place = test.screw}};
    settleSwinging(toy);
    EXPECT_EQ(!toy[0].screws[0].isFirm, test.swings) << test.piece << ", " << test.screw.x << " " << test.screw.y;
  }
}

/// For every toy of the game: no two pieces can ever hold each other, and whoever sees a screw can tap it.
TEST(Toys, ScrewsWaitOnlyForPiecesThatLeaveBeforeTheirOwn) {
  const auto plans = shippedPlans();
  // With an empty folder the loop below would check nothing and pass.
  ASSERT_GE(plans.size(), 100u);
  for (const auto& [name, plan] : plans) {
    const Toy toy = makeToy(plan);
    for (size_t piece = 0; piece < toy.size(); ++piece) {
      EXPECT_FALSE(toy.pieces[piece].screws.empty()) << name << " " << piece;
      for (const ToyScrew& screw : toy.pieces[piece].screws) {
        const ScrewPlace place = placeOf(screw);
        // The top of the cap, which is what a finger has to reach.
        const glm::vec3 head = screw.place + screw.up * ScrewPlace::CapLength;
        for (size_t i = 0; i < toy.size(); ++i) {
          const ToyPiece& other = toy.pieces[i];
          // A piece that leaves earlier may be in the way. As a screw then waits just for lower
          // order numbers, no circle of waiting can close.
          if (other.order < toy.pieces[piece].order) continue;
          // Checked before the next line skips anything, so the head may not be sunk into its own
          // piece or a carrier either.
          EXPECT_FALSE(enters(head, screw.up, 0, other.solid)) << name << ": a head of " << piece << " in " << i;
          // The shaft goes through these, so its way out would meet them in any case.
          if (i == piece || std::ranges::count(screw.carriers, int(i))) continue;
          // Sweeps the whole screw along its way out; a piece that leaves later must not touch
          // that path.
          EXPECT_FALSE(meets(place.block(), other.solid, screw.up * place.outLength())) << name << ": " << piece << i;
        }
      }
    }
  }
}

/// For every toy of the game: no washer lies on an eye or a mouth, nor on another washer.
TEST(Toys, ScrewsSpoilNoFaceAndLieSideBySide) {
  for (const auto& [name, plan] : shippedPlans()) {
    const Toy toy = makeToy(plan);
    const Faces faces(toy);
    std::vector<ToyScrew> seen;
    // Gathers the visible screws of the whole toy, since washers on neighbouring pieces can
    // collide too.
    for (const ToyPiece& piece : toy.pieces)
      std::ranges::copy_if(piece.screws, std::back_inserter(seen),
                           [](const ToyScrew& screw) { return !screw.isHidden; });
    for (size_t i = 0; i < seen.size(); ++i) {
      const glm::vec3 place = seen[i].place;
      EXPECT_GT(faces.distanceToFeature(seen[i]), ScrewShape::HeadRadius * 0.99f)
          << name << " " << place.x << " " << place.y;
      // Each pair is looked at once. Two washers side by side are two radii apart, and five per
      // cent is allowed for rounding and curved places.
      for (size_t j = 0; j < i; ++j)
        EXPECT_GT(glm::distance(place, seen[j].place), 2 * ScrewShape::WasherRadius * 0.95f)
            << name << " " << place.x << " " << place.y;
    }
  }
}

using BuiltToys = TestWorld;

/// Whether a drawn piece hides a point that lies on it or in it from whoever looks straight at it.
static bool covers(const Mesh& piece, glm::vec3 point, glm::vec3 towardsEye) {
  // A slot lists the corners of its triangles in threes. The point and the direction must be given
  // in the coordinates of the piece, as the vertices are used as they are.
  return std::ranges::any_of(piece.slots, [&](const std::vector<uint16_t>& corners) {
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
      auto at = [&](size_t corner) { return piece.vertices[corners[i + corner]].position; };
      glm::vec2 inside;
      float distance = 0;
      // A hit at the point itself or behind it hides nothing, hence the distance above zero.
      if (glm::intersectRayTriangle(point, towardsEye, at(0), at(1), at(2), inside, distance) && distance > 0)
        return true;
    }
    return false;
  });
}

/// For every toy of the game: no screw sits so deep that the light ring around it is lost.
TEST_F(BuiltToys, TheLightRingOfEachScrewIsSeen) {
  Mesh screw = screwMesh(0.3f);
  // The number of slots before the washer is added is the index of the first slot it brings.
  const size_t light = screw.slots.size();
  addWasher(screw);
  std::vector<glm::vec3> ring;
  for (uint16_t corner : screw.slots[light]) {
    const glm::vec3 point = screw.vertices[corner].position;
    const bool isOutermost = point.y > 0 && glm::length(glm::vec2(point.x, point.z)) > ScrewShape::HeadRadius;
    // Neighbouring triangles share corners. Counted twice, they would weigh more in the share of
    // lost points.
    if (isOutermost && !std::ranges::count(ring, point)) ring.push_back(point);
  }
  // With an empty ring the check at the end would compare 0 with 0 and pass.
  ASSERT_GT(ring.size(), 10u);
  for (const auto& [name, plan] : shippedPlans()) {
    BundleWriter writer;
    std::vector<std::string> problems;
    const BuiltToy toy = buildToy(plan, writer, problems);
    const auto bundle = Bundle::read(writer.write(), name);
    for (const Json& piece : toy.pieces) {
      const auto drawn = bundle->find<Mesh>(readText(piece["MeshRenderer"], "mesh"));
      for (const Json& object : piece["children"]) {
        // Places the screw relative to its piece, the space in which the mesh is drawn. Points of
        // the ring are moved and turned, the direction to the eye is just turned.
        const Placed place = Placed().below(object);
        const auto lost = std::ranges::count_if(ring, [&](glm::vec3 point) {
          return covers(*drawn, place.matrix * glm::vec4(point, 1), place.rotation * glm::vec3(0, 1, 0));
        });
        // Up to half of the ring may be hidden: of 24 points, 12.
        EXPECT_LE(size_t(lost), ring.size() / 2) << name << ", " << piece["name"] << ": " << object;
      }
    }
  }
}
