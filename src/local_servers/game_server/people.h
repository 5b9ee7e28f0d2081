#pragma once

#include <array>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/random/random.h"
#include "engine/store/database.h"
#include "services/server_messages/messages.h"
#include "services/server_messages/rank_info.h"

/// How far somebody has come. Simulated players go on by themselves, at their pace and by the clock of their home.
struct Progress {
  double level = 1;  ///< on the day of play `since`
  double levelsADay = 0, since = 0;
  int zone = 0;  ///< hours ahead of UTC
  bool isSimulated = false, isNeighbour = false;

  int levelOn(double playedDay) const { return int(level + levelsADay * (playedDay - since)); }
};

struct Person {
  std::string profileId;
  Portrait portrait = {};
};

/// Everybody whom the server knows, as they lie in its file: players who have called, and simulated ones from all over
/// the world. A new file is settled with those; more than a tenth of them live in the player's country.
class People {
 public:
  static constexpr int FirstSettlers = 1999;

  People(Database& database, int homeZone, int64_t now, Random& random);

  size_t count() const { return _people.size(); }
  const Person& person(size_t place) const { return _people[place]; }
  /// Somebody's row in a ranking.
  RankInfo row(size_t place, int rank, int level, int score) const;
  /// Apart from the persons, since a ranking runs through all of it.
  const std::vector<Progress>& progress() const { return _progress; }

  /// Takes in what a player tells about himself, and gives his place.
  size_t meet(const std::string& profileId, const Portrait& portrait, std::optional<int> level = {});
  std::optional<size_t> find(const std::string& profileId) const;
  /// The places of so many different simulated ones whose levels are near.
  std::vector<size_t> companyFor(int level, size_t count, int64_t now, Random& random) const;
  /// Makes so many more simulated ones.
  void settle(int count, int64_t now, Random& random);

 private:
  void add(Person person, const Progress& progress);
  void save(size_t place);

  Database& _database;
  int _homeZone;
  std::vector<Person> _people;
  std::vector<Progress> _progress;
  std::unordered_map<std::string, size_t> _places;  // by profile
};

/// The day of play that it is at one moment, in each zone.
class PlayedDays {
 public:
  explicit PlayedDays(int64_t now);
  double operator[](int zone) const { return _days[size_t(zone - FirstZone)]; }

  static constexpr int FirstZone = -12, LastZone = 14;

 private:
  std::array<double, LastZone - FirstZone + 1> _days;
};
