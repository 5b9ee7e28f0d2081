#pragma once

#include "local_servers/game_server/people.h"

struct TournamentRules {
  std::vector<int64_t> opensAt{5 * 86400};  ///< seconds after Monday midnight, UTC
  int64_t lasts = 2 * 86400;
  std::vector<int> multiples{1, 2, 3, 5, 8, 10};  ///< what a won level counts, by how many were won before it
};

/// A tournament each week, in groups of fifty. Whoever joins meets a group of simulated players; their scores of the
/// whole tournament are drawn then, and become known as the clock passes them.
class Tournaments {
 public:
  Tournaments(Database& database, People& people, TournamentRules rules);

  Json join(const TempleRunRequest& request, int64_t now, Random& random);
  Json update(const TempleRunUpdateRequest& request, int64_t now, Random& random);

 private:
  struct Group {
    std::string name = {};
    int64_t begins = 0, ends = 0;
  };
  std::vector<Group> lastOpenings(int64_t now) const;  ///< without names; the newest first
  /// The group that somebody says he is in, and isn't: this file may be younger than the tournament. He is taken in
  /// again, with the score that he sends.
  std::optional<Group> takeBack(const TempleRunUpdateRequest& request, int64_t now, Random& random);
  void fill(Group& group, int levelOfPlayer, int64_t now, Random& random);
  void addScore(const Group& group, const std::string& profileId, int64_t moment, int points);
  int scoreOf(const Group& group, const std::string& profileId);
  Json describe(const Group& group, const std::string& profileId, bool withList, int64_t now);

  Database& _database;
  People& _people;
  TournamentRules _rules;
};
