/*
 * Runs tournaments from two tables: one of groups, and one of scores with the moment at which each
 * was reached. When a group is founded, the scores of its simulated players are written for the
 * whole span, and a ranking reads only those up to the present. The player's own scores are added
 * as his requests come in. Scores are kept as running totals, so the highest one is the current
 * one. Both requests settle which group is meant, store a score where there is one, and end in the
 * same description.
 */
#include "local_servers/game_server/tournaments.h"

#include <fmt/chrono.h>

#include <algorithm>
#include <cmath>
#include <tuple>

#include "local_servers/game_server/daily_rhythm.h"

namespace {

// Times here are whole seconds in UTC; only the answer to the player turns them into milliseconds.
constexpr int64_t Hour = 3600, Week = 7 * 24 * Hour;
// Well below the largest int, so a stored score always fits into one.
constexpr int MostPoints = 1'000'000'000;

/// A score, and when it was reached.
struct Score {
  int64_t moment;
  int points;
};

// Plays a whole tournament for one simulated player and gives his totals in the order of the drawn
// moments. Wins in a row count more and more, and a loss starts the row anew. `multiples` mustn't
// be empty; the constructor of Tournaments sees to that.
std::vector<Score> playTournament(int64_t begins, int64_t ends, int zone, const std::vector<int>& multiples,
                                  Random& random) {
  constexpr double Laziest = 1.6, Keenest = 26;  // levels a day; as many people between 2 and 4 as between 10 and 20
  // An even draw in the exponent spreads people evenly over ratios. A share of 0 gives 1.6 levels
  // a day, 0.5 gives about 6.4, and values near 1 come close to 26.
  double levelsADay = Laziest * std::pow(Keenest / Laziest, random.share());
  // Drawn once for each player: between one and ten in a hundred of his levels are lost on
  // average.
  float losses = random.number(0.01f, 0.1f);
  // An entry with no points at the beginning puts him into the ranking from the first second on,
  // before he has won a level.
  std::vector<Score> scores{{begins, 0}};
  size_t bet = 0;
  int points = 0;
  for (int64_t moment : playLevels(begins, ends, zone, levelsADay, random)) {
    if (random.share() < losses) {
      // A loss takes no points away and leaves no entry; it only sends the next win back to the
      // first multiple.
      bet = 0;
    } else {
      // With the multiples 1, 2, 3, 5, 8 and 10, three wins give totals of 1, 3 and 6. After a
      // loss the next win counts 1 again and makes 7.
      scores.push_back({moment, points += multiples[bet]});
      // Stays on the last multiple once it is reached, so a seventh win in a row counts 10 like
      // the sixth.
      bet = std::min(bet + 1, multiples.size() - 1);
    }
  }
  return scores;
}

/// How the names of all groups begin that play together.
std::string dayOf(int64_t begins) { return fmt::format("{:%Y-%m-%d}-", fmt::gmtime(std::time_t(begins))); }

// An answer with nothing but the code, for requests that find no group.
Json refuse(const char* code) { return {{"result", code}}; }

}  // namespace

// Keeps references to the database and to People, which therefore have to outlive this object.
// Tables that exist already are left as they are.
Tournaments::Tournaments(Database& database, People& people, TournamentRules rules)
    : _database(database), _people(people), _rules(std::move(rules)) {
  // playTournament looks up a multiple for each won level, and needs at least one.
  if (_rules.multiples.empty()) _rules.multiples = {1};
  // The key of a score begins with the tournament and the profile, so the entries of a group lie
  // together in the table. It also allows one player many entries, one for each moment.
  _database.runAll(
      "CREATE TABLE IF NOT EXISTS tournaments (name TEXT PRIMARY KEY, begins, ends) WITHOUT ROWID;"
      "CREATE TABLE IF NOT EXISTS scores (tournament, profile, moment, points, "
      "PRIMARY KEY (tournament, profile, moment)) WITHOUT ROWID");
}

// Works out the beginnings from the rules and the clock alone, without the database. The list can
// be empty, if the rules name no opening.
std::vector<Tournaments::Group> Tournaments::lastOpenings(int64_t now) const {
  // The Unix epoch fell on a Thursday, so the first Monday came four days later.
  constexpr int64_t FirstMonday = 4 * 24 * Hour;
  constexpr int Weeks = 4;  // for whoever comes late for his reward
  // Goes back to the last Monday midnight. For 1,000,000 the remainder is 654,400 % 604,800 =
  // 49,600, which gives 950,400, or 11 whole days after the epoch.
  int64_t monday = now - (now - FirstMonday) % Week;
  std::vector<Group> openings;
  for (int week = 0; week < Weeks; ++week) {
    for (int64_t opening : _rules.opensAt) {
      const int64_t begins = monday - week * Week + opening;
      // In the current week an opening may still lie ahead, and is left out. Those that have ended
      // stay in, as a player may ask about them afterwards.
      if (begins <= now) openings.push_back({.begins = begins, .ends = begins + _rules.lasts});
    }
  }
  // Openings in the rules may stand in any order. join relies on the newest being in front.
  std::ranges::sort(openings, std::greater(), &Group::begins);
  return openings;
}

// The points are the total reached by this moment, not what was added. A second score of the same
// player in the same second replaces the first.
void Tournaments::addScore(const Group& group, const std::string& profileId, int64_t moment, int points) {
  _database.run("INSERT OR REPLACE INTO scores VALUES (?, ?, ?, ?)", group.name, profileId, moment, points);
}

// The highest total is the current one. It pays no regard to the clock, so for a simulated player
// it would also find scores that are still to come; here it is asked about the player who sent the
// request.
int Tournaments::scoreOf(const Group& group, const std::string& profileId) {
  auto row =
      _database.run("SELECT max(points) FROM scores WHERE tournament = ? AND profile = ?", group.name, profileId);
  return row.next() ? int(row.integer(0)) : 0;
}

// Founds a group: enters it, chooses 49 rivals near the player's level and writes all their scores
// up to the end. A group that has a name already keeps it, which is how takeBack restores one. It
// has to run within a transaction, as in both callers, so that a failure halfway leaves no group
// with only some of its rivals.
void Tournaments::fill(Group& group, int levelOfPlayer, int64_t now, Random& random) {
  constexpr size_t Rivals = 49;
  if (group.name.empty()) {
    auto groups = _database.run("SELECT count(*) FROM tournaments WHERE begins = ?", group.begins);
    group.name = dayOf(group.begins) + std::to_string(groups.integer(0) + 1);
  }
  // A plain insert, since the name is the primary key and a group is to be filled once. Whoever
  // passes a name has to check first that it isn't there.
  _database.run("INSERT INTO tournaments VALUES (?, ?, ?)", group.name, group.begins, group.ends);
  for (size_t place : _people.companyFor(levelOfPlayer, Rivals, now, random)) {
    int zone = _people.progress()[place].zone;
    // Played from the beginning of the tournament, not from now. Someone who joins late meets
    // rivals who already have their points.
    for (const Score& score : playTournament(group.begins, group.ends, zone, _rules.multiples, random)) {
      addScore(group, _people.person(place).profileId, score.moment, score.points);
    }
  }
}

// Puts the player into the newest tournament, or finds him there already, and answers with the
// full ranking. He stays in the group that he was first given, since the database is asked before
// a new one is founded.
Json Tournaments::join(const TempleRunRequest& request, int64_t now, Random& random) {
  const std::vector<Group> openings = lastOpenings(now);
  // The end itself counts as closed. The list has to be tested for being empty first, before its
  // front is looked at.
  if (openings.empty() || now >= openings.front().ends) return refuse("ERR_TOURNAMENT_NOT_OPEN");
  Group group = openings.front();
  size_t player = _people.meet(request.profileId, request.player);
  // Goes by the beginning instead of a name, since the player may be in any of the groups that
  // play at that time.
  auto joined =
      _database.run("SELECT name FROM tournaments, scores WHERE begins = ? AND tournament = name AND profile = ?",
                    group.begins, request.profileId);
  if (joined.next()) {
    // From here on, a name that isn't empty means that the group exists and must not be filled
    // again.
    group.name = joined.text(0);
  } else if (group.ends - now < Hour) {
    // Only newcomers are turned away here; whoever is in a group already gets through until the
    // end. With exactly 3,600 seconds left one can still join.
    return refuse("ERR_TOURNAMENT_LAST_HOUR");
  }
  // The rivals and the player's own first score are written together or not at all.
  _database.transaction([&] {
    if (group.name.empty()) fill(group, int(_people.progress()[player].level), now, random);
    // An answer may have been lost on its way: then this is a further win of somebody who is in already.
    const int64_t points = int64_t(scoreOf(group, request.profileId)) + request.score;
    // The sum is built in 64 bits, so it can't overflow before it is limited. For a newcomer there
    // is no earlier score, and his entry puts him into the ranking at this moment.
    addScore(group, request.profileId, now, int(std::clamp<int64_t>(points, 0, MostPoints)));
  });
  return describe(group, request.profileId, true, now);
}

// Compares the name with the days of the last openings, and takes the times of the group from the
// rules. If the group isn't in the database, it is filled anew under the name sent, so its rivals
// are drawn afresh. Nothing is returned when the name fits none of the openings of this week and
// the three before it.
std::optional<Tournaments::Group> Tournaments::takeBack(const TempleRunUpdateRequest& request, int64_t now,
                                                        Random& random) {
  // The group is a copy, because its name is filled in below.
  for (Group group : lastOpenings(now)) {
    if (!request.tournamentName.starts_with(dayOf(group.begins))) continue;
    group.name = request.tournamentName;
    size_t player = _people.meet(request.profileId, request.player);
    _database.transaction([&] {
      bool isKnown = _database.run("SELECT 1 FROM tournaments WHERE name = ?", group.name).next();
      // The group may be there without this player; then its rivals stay as they are, and only his
      // score is added.
      if (!isKnown) fill(group, int(_people.progress()[player].level), now, random);
      // After the end the score is dated to the end itself. A ranking reads no entries later than
      // that, so with the present moment it would never be seen.
      addScore(group, request.profileId, std::min(now, group.ends), std::clamp(request.score, 0, MostPoints));
    });
    return group;
  }
  return {};
}

// Takes the player's new total, if the tournament still runs, and tells how the group stands.
// Other than in join, the score sent is the whole total and isn't added to the stored one.
Json Tournaments::update(const TempleRunUpdateRequest& request, int64_t now, Random& random) {
  Group group{.name = request.tournamentName};
  // Asks for the group and for a score of this player in it at once. A group that exists without
  // him gives no row, and leads to takeBack too.
  auto row =
      _database.run("SELECT begins, ends FROM tournaments, scores WHERE name = ? AND tournament = name AND profile = ?",
                    group.name, request.profileId);
  if (row.next()) {
    group.begins = row.integer(0), group.ends = row.integer(1);
  } else if (auto found = takeBack(request, now, random)) {
    group = *found;
  } else {
    return refuse("ERR_TOURNAMENT_INVALID_NAME");
  }
  _people.meet(request.profileId, request.player);
  // Only a higher total is written, so a request that arrives late or twice changes nothing. After
  // the end the scores stay as they are, and the answer still tells the result.
  if (now < group.ends && request.score > scoreOf(group, request.profileId)) {
    addScore(group, request.profileId, now, std::min(request.score, MostPoints));
  }
  return describe(group, request.profileId, request.getRank, now);
}

// Builds the answer for both requests. The rows are made even if the list isn't wanted, because
// the same loop finds the player's own rank.
Json Tournaments::describe(const Group& group, const std::string& profileId, bool withList, int64_t now) {
  PlayedDays today(now);
  Json rows = Json::array();
  // These remain if the player isn't found among the scores: no rank, and no points.
  int selfRank = -1, selfScore = 0;
  // One row for each profile, the most points first. In SQLite a bare column beside max() comes
  // from the row that holds the maximum, so `moment` tells when the total was reached, and among
  // equals the earlier one leads. The limit on the moment hides what the rivals have yet to win,
  // and stops at the end of the tournament.
  auto scores = _database.run(
      "SELECT profile, max(points), moment FROM scores WHERE tournament = ? AND moment <= ? "
      "GROUP BY profile ORDER BY 2 DESC, 3",
      group.name, std::min(now, group.ends));
  for (int rank = 1; scores.next(); ++rank) {
    auto place = _people.find(scores.text(0));
    // The loop still raises the rank here, so a profile that People doesn't know leaves a gap in
    // the numbers instead of moving the others up.
    if (!place) continue;
    int score = int(scores.integer(1));
    const Progress& progress = _people.progress()[*place];
    // The level is that of today, while the score is that of the tournament.
    rows.push_back(_people.row(*place, rank, progress.levelOn(today[progress.zone]), score).toJson());
    if (scores.text(0) == profileId) selfRank = rank, selfScore = score;
  }
  Json answer{{"result", "ERR_SUCCESS"}};
  if (withList) answer["rankList"] = std::move(rows);
  answer["tournamentName"] = group.name;
  answer["selfRank"] = selfRank;
  // The answer gives both times in milliseconds, while the clock and the database count seconds.
  answer["serverTime"] = now * 1000;
  answer["endTime"] = group.ends * 1000;
  answer["status"] = now < group.ends ? "open" : "closed";
  answer["selfScore"] = selfScore;
  return answer;
}
