#pragma once

#include <array>
#include <map>
#include <optional>

#include "rules/level_plan.h"

/// A toy of blocks of which no part ever hangs in the air, whatever the player takes first. In its midst is a spine of
/// blocks that go last, from its ends to its heart: each has a screw under the next. All others are the shell. They are
/// screwed onto the spine from outside, and their screws go through them and hold it, too.
class BlockToy {
 public:
  using Place = std::array<int, 3>;  ///< to the right, up, and away from the player

  struct Fastening {
    Place way;                     ///< in which the screw comes out
    std::optional<Place> carrier;  ///< what it holds besides its own block
  };
  struct Block {
    char letter = 0;
    std::optional<Place> painted;  ///< the side with a part of a face, which has no screw
    std::vector<Fastening> screws;
    std::optional<int> spine;  ///< its place there, from the heart outwards
  };

  explicit BlockToy(const LevelPlan& plan);

  std::map<Place, Block> blocks;
  std::vector<Place> apart;  ///< blocks that don't touch the others: a fault of the plan

 private:
  void findHeart();
  std::map<Place, int> distancesFrom(const Place& start) const;
  void growSpine();
  std::optional<Place> nextOfSpine() const;
  void holdTogether();

  bool isSpine(const Place& place) const;
  bool isShown(const Place& place, const Place& way) const;
  bool leavesFirst(const Place& cover, const Place& place) const;
  std::vector<Fastening> seatsOn(const Place& place, bool hidden) const;
  void fastenShell(float hidden);
  void addScrews(size_t least);
  bool addScrew(const Place& place);

  int _spineLength = 0;
};
