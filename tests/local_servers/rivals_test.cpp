/*
 * Plays long series of simulated races and tournaments to see whether the rivals are a fair match.
 * playLevels makes up the times at which a player of a given pace wins; these become race results
 * or tournament points, which are set against the rivals. Since chance decides much of it, the
 * checks compare averages with a tolerance, and the random numbers start from a fixed seed.
 */
#include <gtest/gtest.h>

#include <set>

#include "local_servers/game_server/daily_rhythm.h"
#include "local_servers/game_server/race.h"
#include "local_servers/game_server/tournaments.h"

// Simulated players must feel like people: these tests play many races and tournaments against them.

namespace {

// Times are in seconds here, unlike the milliseconds of the server's clock.
constexpr int64_t Hour = 3600, Day = 24 * Hour, Week = 7 * Day;
constexpr int64_t Monday = 1700438400;  // midnight UTC

class RivalsTest : public testing::Test {
 protected:
  Random random{7};
  Database database{":memory:"};
  // Built from the database and the random numbers, so it has to be declared after both.
  People people{database, 1, Monday, random};
};

/// Races of somebody who wins so many levels a day, each matched by how the last ones went.
double countPodiums(double levelsADay, const People& people, Random& random) {
  constexpr int Races = 200;
  RaceRules rules;
  Json history{{"recentRecords", Json::array()}};
  int podiums = 0;
  for (int race = 0; race < Races; ++race) {
    int64_t begin = Monday + race * Week + random.integer(8, 23) * Hour;
    Json rivals = matchRace({"me", 40, "Me", history}, people, rules, begin, random)["historyRecords"];
    std::vector<int64_t> wins = playLevels(begin, begin + rules.seconds, 1, levelsADay, random);
    // Wins beyond the goal are cut off, so the last one left is the moment of finishing. The fill
    // value is never needed, as the list can only shrink.
    wins.resize(std::min(wins.size(), size_t(rules.goal)), begin);
    int64_t playTime = wins.empty() ? 0 : wins.back() - begin;
    bool finished = int(wins.size()) == rules.goal;
    // Rivals count as ahead when they reached the goal in strictly less time. With two of them
    // ahead the rank is 3, still a podium if the player finished as well.
    auto rank = 1 + std::ranges::count_if(rivals, [&](const Json& rival) {
                  return rival["finalScore"] == rules.goal && rival["scoreHistory"].back()[0] < playTime;
                });
    podiums += finished && rank <= 3;
    // The result goes into the history that the next match is made from, so the rivals can adapt
    // to the player.
    history["recentRecords"].push_back({{"winTimes", wins.size()}, {"playTime", playTime}, {"rank", rank}});
  }
  return double(podiums) / Races;
}

/// The average place of somebody who wins so many levels a day.
double averagePlace(double levelsADay, Database& database, People& people, Random& random) {
  constexpr int Weeks = 30;
  TournamentRules rules;
  Tournaments tournaments(database, people, rules);
  // Each pace gets a player of its own, so two series in the same database don't mix.
  std::string me = "wins " + std::to_string(levelsADay);
  double sum = 0;
  for (int week = 0; week < Weeks; ++week) {
    int64_t begins = Monday + week * Week + rules.opensAt[0], ends = begins + rules.lasts;
    std::string name = tournaments.join({me, 1, {.name = "Me"}}, begins + 10 * Hour, random)["tournamentName"];
    int points = 1;
    size_t bet = 1;
    for ([[maybe_unused]] int64_t win : playLevels(begins + 10 * Hour, ends, 1, levelsADay, random)) {
      // A win earns the current multiple and moves on to the next, up to the last. A loss earns
      // nothing and goes back to the first.
      bool lost = random.share() < 0.02f;
      points += lost ? 0 : rules.multiples[bet];
      bet = lost ? 0 : std::min(bet + 1, rules.multiples.size() - 1);
    }
    // One second before the end the score still counts, and the rivals have nearly all of theirs.
    sum += tournaments.update({{me, points, {.name = "Me"}}, name, false}, ends - 1, random)["selfRank"].get<int>();
  }
  return sum / Weeks;
}

}  // namespace

TEST_F(RivalsTest, SleepAtNightAndPlayInRows) {
  constexpr int Zone = 9;
  std::vector<int64_t> levels = playLevels(Monday, Monday + 100 * Day, Zone, 10, random);
  // 100 days at 10 levels each make 1000.
  EXPECT_NEAR(double(levels.size()), 1000, 120);
  int inARow = 0;
  for (size_t i = 1; i < levels.size(); ++i) {
    int64_t hour = (levels[i] + Zone * Hour) % Day / Hour;
    // In local time, levels fall between 7:00 and 1:00 at night.
    EXPECT_TRUE(hour == 0 || hour >= 7) << hour;
    EXPECT_GT(levels[i], levels[i - 1]);
    inARow += levels[i] - levels[i - 1] < 600;
  }
  EXPECT_GT(inARow, 500);
  // The two functions must undo each other, also just before a day turns.
  for (double played : {19000.0, 19000.5, 19000.999})
    EXPECT_NEAR(playedDays(momentOf(played, Zone), Zone), played, 1e-4);
  // 60 - 8 * 3600 is -28740, a local time before the epoch, which must give 0 and no negative day.
  EXPECT_EQ(playedDays(60, -8), 0) << "a machine without a clock, in California";
}

TEST_F(RivalsTest, RaceAsFastAsThePlayerDoes) {
  for (double levelsADay : {10, 20, 60}) {
    EXPECT_NEAR(countPodiums(levelsADay, people, random), 0.8, 0.12) << levelsADay;
  }
  EXPECT_GT(countPodiums(5, people, random), 0.35) << "a calm player often lacks the time to finish";
}

TEST_F(RivalsTest, LeaveRacesThatTheGameCanReplay) {
  RaceRules rules{.goal = 5, .seconds = 3600 * 30};
  // The history comes from the game and may be empty or hold nonsense: negative wins, a huge time,
  // a number or null in place of a record.
  for (const char* history : {"{}", R"({"recentRecords":[{"winTimes":-3,"playTime":1e300},7,null]})"}) {
    Json answer = matchRace({"me", 40, "Me", parseJson(history)}, people, rules, Monday, random);
    std::set<std::string> names;
    for (const Json& json : answer["historyRecords"]) {
      auto record = readRequest<RaceRecord>(json);
      names.insert(record.profileId);
      // A record is a list of pairs of time and score. It starts at 0, 0, never goes back, and
      // ends in time with the final score.
      EXPECT_EQ(record.scoreHistory.front(), (std::array{0, 0}));
      EXPECT_EQ(record.scoreHistory.back()[1], record.finalScore);
      EXPECT_LE(record.finalScore, rules.goal);
      EXPECT_LT(record.scoreHistory.back()[0], rules.seconds);
      EXPECT_TRUE(std::ranges::is_sorted(record.scoreHistory));
    }
    EXPECT_EQ(names.size(), 4u);
  }
}

TEST_F(RivalsTest, FillATournamentWithAllKindsOfPlayers) {
  // The faster player should come in between 2nd and 8th on average, the calm one between 24th and
  // 36th.
  EXPECT_NEAR(averagePlace(20, database, people, random), 5, 3);
  EXPECT_NEAR(averagePlace(5, database, people, random), 30, 6);
}
