#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"

/// One participant of a race: who it is, and how its score grew.
class ActivityPlayer {
 public:
  std::string profileId;
  int startLevel = 0;
  int finalScore = 0;  ///< after the latest step
  std::string name;
  int avatarId = 0, frameId = 0;
  int passId = 0;  ///< below 1: no pass to show
  int nameColor = 0;
  std::vector<std::vector<int>> scoreHistory;  ///< [time, score], oldest first
  int lastScore = 0;                           ///< as the player saw it last
  int curScore = 0;                            ///< what `getScore` found last

  template <class F>
  void fields(F& f) {
    f("profileId", profileId), f("startLevel", startLevel), f("finalScore", finalScore), f("name", name);
    f("avatarId", avatarId), f("frameId", frameId), f("passId", passId), f("lastScore", lastScore);
    f("nameColor", nameColor), f("scoreHistory", scoreHistory);
  }

  void updateScore(int time, int score);
  int getScore(int time);
  int getFinalScoreTime() const { return scoreHistory.empty() ? 0 : stepAt(scoreHistory.size() - 1, 0); }
  /// The player of this phone, at the start of a race.
  void getSelfData();
  static ActivityPlayer initSelfData();

  // --- not called by this game, but open to whoever builds on it ---
  void setLastScore(int score) { lastScore = score; }

 private:
  int stepAt(size_t step, size_t part) const { return part < scoreHistory[step].size() ? scoreHistory[step][part] : 0; }
};
