#pragma once

#include <unordered_map>
#include <vector>

#include "engine/physics/solid.h"
#include "rules/screw_color.h"

// How deep each screw sits in a model: which screws must leave before it can come out and be reached. Plain data; the
// game, the level builder, the level-playing bot and the tests ask the same code.

/// What the analysis knows of one screw.
struct ScrewPreferenceVo {
  static constexpr int Unresolved = 1000;

  int id = 0;
  bool isCube = false;
  int OutDegree = 0;               ///< screws on its way out, itself included; 1: it can be taken now
  std::vector<int> OutPathScrews;  ///< their ids, itself last
  eScrewStatus status = eScrewStatus::Free;
  ScrewColor color = ScrewColor::None;
  bool isFreeToBox = false;  ///< it went from the model straight into a box

  void setStatus(eScrewStatus newStatus) {
    if (newStatus == eScrewStatus::Box && status == eScrewStatus::Free) isFreeToBox = true;
    status = newStatus;
  }
  /// How much must be parked to get at it; -1 when taking it frees a hole.
  int Difficulty() const;
  bool isAvailable() const {
    return status == eScrewStatus::Hole || status == eScrewStatus::Cache ||
           (status == eScrewStatus::Free && OutDegree <= 1);
  }
};

/// A screw in the model: where it sits and what its way out is.
struct ScrewPlace {
  glm::vec3 position{0};
  glm::quat rotation{1, 0, 0, 0};
  glm::vec3 scale{1};
  float length = 0.22f;
  float levelScale = 1;
  std::vector<int> pieces;  ///< those that it holds

  glm::vec3 blockCenter{0, 0.04f, 0}, blockSize{0.15f, 0.08f, 0.15f};

  static constexpr float CapLength = 0.08f;  ///< this part of its length needs no free way out
  OrientedBox block() const;
  OrientedBox detector(bool isShort) const;  ///< meets the blocks of a cube level that it holds
  glm::vec3 up() const { return rotation * glm::vec3(0, 1, 0); }
  float outLength() const { return (length - CapLength) * levelScale; }
};

/// What stands in whose way. Measured once for a level; afterwards pieces only leave.
class LevelGraph {
 public:
  /// Pieces as the shapes that they are made of, in the world.
  static LevelGraph measure(const std::vector<ScrewPlace>& screws, const std::vector<std::vector<Solid>>& pieces);

  size_t countScrews() const { return _wayOut.size(); }
  size_t countPieces() const { return _holders.size(); }
  const std::vector<int>& holders(int piece) const { return _holders[size_t(piece)]; }
  /// A screw has left: each piece that it held loses it.
  void removeScrew(int screw);
  /// Pieces that still hang on screws and block this one's way out.
  std::vector<int> GetPartsBlockScrew(int screw) const;
  /// The pieces to remove for one clear ray to it, as the smallest sets; none when it can be reached.
  std::vector<std::vector<int>> GetRayPartsSubSet(int screw) const;
  /// Nothing blocks it, and it can be reached.
  bool isFree(int screw) const { return GetPartsBlockScrew(screw).empty() && GetRayPartsSubSet(screw).empty(); }
  /// Every ray from it meets its own piece: a fault of the model.
  bool isSurrounded(int screw) const { return _surrounded[size_t(screw)]; }

 private:
  std::vector<std::vector<int>> _holders, _pieces, _wayOut;
  std::vector<std::vector<std::vector<int>>> _rays;
  std::vector<char> _surrounded;
};

/// A full pass over a level's screws: fills `OutDegree` and `OutPathScrews` of all that are free. Answers the ids of
/// those that can't be worked out, because they and their pieces hold each other.
std::vector<int> CalculateScrewOutDegrees(std::vector<ScrewPreferenceVo>& screws, const LevelGraph& graph);

/// `n` directions spread around the y axis, `yAngle` degrees away from it.
std::vector<glm::vec3> GetUniform3DVectors(int n, float yAngle);
