/*
 * Holds one ranking entry and maps it to the short member names of the server's JSON, with
 * `fields` as the one place that names them.
 */
#pragma once

#include <optional>

#include "engine/data/fields.h"

/// One place of a ranking as the game server sends it.
struct RankInfo {
  std::string playerId;
  int rank = 0;  ///< negative: outside the list
  int avatarId = 0;
  std::string name;
  int level = 0, stars = 0, frameId = 0, passId = 0, nameColor = 0;

  // Score and stars are one number, so setting either changes both.
  int score() const { return stars; }
  void setScore(int score) { stars = score; }

  template <class F>
  void fields(F& f) {
    f("p", playerId), f("r", rank), f("a", avatarId), f("n", name), f("l", level), f("s", stars), f("f", frameId);
    f("pa", passId), f("nc", nameColor);
  }
  bool operator==(const RankInfo&) const = default;

  static std::optional<RankInfo> Parse(const Json& jsonObj) {
    // Null and unparsable input give none instead of an entry full of defaults.
    if (jsonObj.is_null() || jsonObj.is_discarded()) return {};
    return readAs<RankInfo>(jsonObj);
  }
  Json toJson() const { return writeValue(*this); }
};
