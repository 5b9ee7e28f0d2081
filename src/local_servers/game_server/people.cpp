/*
 * Keeps the crowd that the player is ranked with and races against, both in memory and in the
 * database. On construction it loads the stored people, or invents a first crowd if there are
 * none. Portraits and progress lie in two parallel vectors, and a map leads from a profile id to
 * the shared index, called a place. Real players join through meet, while companyFor picks rivals
 * from the simulated people only.
 */
#include "local_servers/game_server/people.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "local_servers/game_server/daily_rhythm.h"
#include "local_servers/game_server/person_names.h"

namespace {

/// Where players live, in hours ahead of UTC.
constexpr std::array Zones{-8, -6, -5, -5, -3, -3, 0, 0, 1, 1, 1, 1, 2, 3, 3, 5, 5, 7, 7, 8, 9, 9, 10};

/// Levels are spread like wealth: as many people stand between 10 and 20 as between 500 and 1000.
double drawLevel(Random& random) {
  // The exponent is drawn evenly, not the level: a share of 0 gives 8, 0.5 gives about 113 and 1
  // gives 1600.
  constexpr double Lowest = 8, Highest = 1600;
  return Lowest * std::pow(Highest / Lowest, random.share());
}

/// Many have stopped, most win a few levels a day, and some hardly do anything else.
double drawPace(Random& random) {
  // One draw picks the group: below 0.4 the person has stopped, up to 0.95 the pace is 0.5 to 8
  // levels a day, and the remaining twentieth gets 8 to 25.
  float kind = random.share();
  if (kind < 0.4f) return 0;
  return kind < 0.95f ? random.number(0.5f, 8) : random.number(8, 25);
}

Portrait drawPortrait(Random& random) {
  constexpr int GoldenPass = 4001;
  return {.name = inventName(random),
          .avatarId = random.integer(1, 13),
          .frameId = random.integer(0, 3) == 0 ? random.integer(1, 10) : 1,
          .passId = random.integer(0, 14) == 0 ? GoldenPass : 0};
}

}  // namespace

PlayedDays::PlayedDays(int64_t now) {
  // Worked out once per zone, so that going through all the people needs only a lookup. A zone
  // outside FirstZone to LastZone has no entry, which is why the home zone is clamped in the
  // constructor of People.
  for (int zone = FirstZone; zone <= LastZone; ++zone) _days[size_t(zone - FirstZone)] = playedDays(now, zone);
}

People::People(Database& database, int homeZone, int64_t now, Random& random)
    : _database(database), _homeZone(std::clamp(homeZone, PlayedDays::FirstZone, PlayedDays::LastZone)) {
  _database.runAll(
      "CREATE TABLE IF NOT EXISTS people (profile TEXT PRIMARY KEY, name, avatar, frame, pass, colour, level, pace, "
      "since, zone, simulated, neighbour) WITHOUT ROWID");
  // Columns are read by position, so their order in the table, here and in save must stay the
  // same. The query sets no order, so a place may differ after a restart; only the profile id
  // lasts.
  auto rows = _database.run("SELECT * FROM people");
  while (rows.next()) {
    auto number = [&](int column) { return int(rows.integer(column)); };
    add({rows.text(0), {rows.text(1), number(2), number(3), number(4), number(5)}},
        {rows.number(6), rows.number(7), rows.number(8), number(9), number(10) != 0, number(11) != 0});
  }
  if (_people.empty()) settle(FirstSettlers, now, random);
}

void People::add(Person person, const Progress& progress) {
  // The size before the push is the new person's index, so this line must come first; it also
  // reads the id before the person is moved away. Callers must not add an id twice, or the older
  // entry stays in the vectors unreachable by its id.
  _places[person.profileId] = _people.size();
  _people.push_back(std::move(person));
  _progress.push_back(progress);
}

void People::save(size_t place) {
  const auto& [profileId, portrait] = _people[place];
  const Progress& progress = _progress[place];
  _database.run("INSERT OR REPLACE INTO people VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)", profileId, portrait.name,
                portrait.avatarId, portrait.frameId, portrait.passId, portrait.nameColor, progress.level,
                progress.levelsADay, progress.since, progress.zone, int(progress.isSimulated),
                int(progress.isNeighbour));
}

void People::settle(int count, int64_t now, Random& random) {
  PlayedDays today(now);
  // One transaction for the whole crowd spares a commit per person.
  _database.transaction([&] {
    for (int i = 0; i < count; ++i) {
      bool neighbour = random.integer(0, 8) == 0;
      int zone = neighbour ? _homeZone : Zones[size_t(random.integer(0, int(Zones.size())))];
      add({fmt::format("r{}", _people.size()), drawPortrait(random)},
          {drawLevel(random), drawPace(random), today[zone], zone, true, neighbour});
      save(_people.size() - 1);
    }
  });
}

std::optional<size_t> People::find(const std::string& profileId) const {
  auto found = _places.find(profileId);
  return found == _places.end() ? std::nullopt : std::optional(found->second);
}

size_t People::meet(const std::string& profileId, const Portrait& portrait, std::optional<int> level) {
  // A stranger becomes a neighbour in the home zone. The portrait and level are filled in below.
  if (!find(profileId)) add({.profileId = profileId}, {.zone = _homeZone, .isNeighbour = true});
  size_t place = *find(profileId);
  // Checked before anything is overwritten, so a request that names an invented person can't
  // change them.
  if (_progress[place].isSimulated) throw BadRequest("nobody plays under this profile");
  _people[place].portrait = portrait;
  // Without a level in the request the stored one stays.
  if (level) _progress[place].level = *level;
  save(place);
  return place;
}

RankInfo People::row(size_t place, int rank, int level, int score) const {
  const auto& [profileId, portrait] = _people[place];
  return {.playerId = profileId,
          .rank = rank,
          .avatarId = portrait.avatarId,
          .name = portrait.name,
          .level = level,
          .stars = score,
          .frameId = portrait.frameId,
          .passId = portrait.passId,
          .nameColor = portrait.nameColor};
}

std::vector<size_t> People::companyFor(int level, size_t count, int64_t now, Random& random) const {
  PlayedDays today(now);
  std::vector<std::pair<int, size_t>> byDistance;
  for (size_t place = 0; place < _people.size(); ++place) {
    const Progress& progress = _progress[place];
    if (progress.isSimulated) byDistance.emplace_back(std::abs(progress.levelOn(today[progress.zone]) - level), place);
  }
  // Draws come from the nearest three times count, so the company is close in level but not the
  // same each time. With fewer simulated people than count, the result is shorter.
  size_t near = std::min(3 * count, byDistance.size());
  std::ranges::partial_sort(byDistance, byDistance.begin() + ptrdiff_t(near));
  std::vector<size_t> company;
  for (; near > 0 && company.size() < count; --near) {
    // The chosen one is swapped to the end of the pool, which then shrinks by one, so nobody is
    // picked twice. For a count of 2 the first draw is among 6 and the second among 5.
    std::swap(byDistance[size_t(random.integer(0, int(near)))], byDistance[near - 1]);
    company.push_back(byDistance[near - 1].second);
  }
  return company;
}
