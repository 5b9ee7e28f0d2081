/*
 * Draws the whole race of each rival in advance. The player's latest records are first condensed
 * into one form, which says how long he is expected to take and how much slower the rivals should
 * be. That form is shared by all rivals of the race; they differ by a random factor, by their
 * levels and by the hours of their time zone. Nothing is stored here: the results go into the JSON
 * answer, together with the rules that they were drawn by.
 */
#include "local_servers/game_server/race.h"

#include <algorithm>
#include <cmath>

#include "local_servers/game_server/daily_rhythm.h"

namespace {

/// What is expected of the player, from his last races.
struct Form {
  // Counted from the start of the race until the goal is reached. readForm keeps it between 0.02
  // and 0.8 of the race's length, which is 3,456 to 138,240 seconds for 48 hours.
  double secondsToGoal;
  // A factor on the time, so a larger one makes an easier race. It stays 1.15 for a player without
  // a won level, and becomes 1.0925 after a won race and 1.4375 after a lost one.
  double ease = 1.15;  ///< how much slower the rivals are
  // Both words go into the answer as they stand. These first values remain when the history holds
  // no won level to judge by.
  const char *mode = "first", *controlDirection = "keep";
};

// Adds up time and won levels over the last three records and takes the pace from the sums, so a
// race with many levels weighs more than one with few. Only the very last record decides whether
// the next race gets harder or easier.
Form readForm(const Json& history, const RaceRules& rules) {
  constexpr size_t RacesThatCount = 3;
  const Json& records = memberOf(history, "recentRecords");
  double seconds = 0, wins = 0;
  // The newest records stand at the end: of five, the loop reads those at 2, 3 and 4; of two, it
  // reads both. The smaller of the two numbers is subtracted, since a size below three would
  // otherwise wrap around.
  size_t from = records.is_array() ? records.size() - std::min(records.size(), RacesThatCount) : 0;
  for (size_t i = from; records.is_array() && i < records.size(); ++i) {
    // The history comes with the request, so each value is held to what one race allows before it
    // enters the sum. A single odd record can't outweigh the others.
    seconds += std::clamp(readNumber(records[i], "playTime"), 0.0, double(rules.seconds));
    wins += std::clamp(readNumber(records[i], "winTimes"), 0.0, double(rules.goal));
  }
  // Without anything to go by, the player is expected to need half of the race, 86,400 seconds for
  // 48 hours.
  Form form{.secondsToGoal = 0.5 * rules.seconds};
  // This also guards what follows. One won level at least means that the division has a proper
  // divisor and that the records are an array with a last element.
  if (wins < 1) return form;
  // Time for one level, multiplied by the goal. With 96,000 seconds for 16 levels and a goal of 8
  // it gives 6,000 * 8 = 48,000 seconds, which lies within the limits.
  form.secondsToGoal = std::clamp(seconds / wins * rules.goal, 0.02 * rules.seconds, 0.8 * rules.seconds);
  int64_t rank = readInteger(records.back(), "rank");
  // It takes both to win: one of the first three ranks, and all the levels of the goal. A good
  // rank alone, with too few levels, counts as lost.
  bool won = rank >= 1 && rank <= 3 && readInteger(records.back(), "winTimes") >= rules.goal;
  form.ease *= won ? 0.95 : 1.25;
  form.mode = "matched";
  form.controlDirection = won ? "up" : "down";
  return form;
}

// Turns the expected time into a pace for this rival, then lets him play at it from now on. What
// comes out is a list of pairs, the seconds since the start and the levels won by then.
RaceRecord race(const Person& person, const Progress& progress, const Form& form, const RaceRules& rules, int64_t now,
                Random& random) {
  // The exponential makes quicker and slower equally likely in proportion: the factor lies between
  // about 0.45 and 2.23. An expected 48,000 seconds with an ease of 1.0925 are 52,440, and become
  // some 23,600 to 116,700.
  double seconds = form.secondsToGoal * form.ease * std::exp(random.number(-0.8f, 0.8f));
  // Seconds on the clock don't all count the same for a rival, since he plays by the rhythm of his
  // zone. The difference says how much of a day of play lies in this span for him.
  double played = playedDays(now + int64_t(seconds), progress.zone) - playedDays(now, progress.zone);
  // Half a day of play for a goal of 8 gives 16 levels a day. The lower limit is for a span in
  // which he hardly plays: it keeps the divisor above zero and the pace at no more than 400 levels
  // a day for that goal.
  double levelsADay = rules.goal / std::max(played, 0.02);

  RaceRecord record{.profileId = person.profileId, .player = person.portrait};
  // The level on the day of the start, since a simulated player's level grows with the days.
  record.startLevel = progress.levelOn(playedDays(now, progress.zone));
  // The history opens with no levels at second 0, so it has an entry even for a rival who wins
  // nothing.
  record.scoreHistory = {{0, 0}};
  // The moments are drawn up to the end of the race, not just up to the expected time. A slow
  // rival may therefore stay below the goal.
  for (int64_t moment : playLevels(now, now + rules.seconds, progress.zone, levelsADay, random)) {
    // Looked at before a level is added, so the score stops at the goal even if further moments
    // follow.
    if (record.finalScore == rules.goal) break;
    // Moments are stored relative to the start, which also makes them small enough for an int. The
    // score is raised first, so the pair holds the total including this level.
    record.scoreHistory.push_back({int(moment - now), ++record.finalScore});
  }
  return record;
}

}  // namespace

// Reads the history once, lets People choose rivals near the player's level and draws a race for
// each of them. Nothing of it is kept, so a second call with the same request draws anew.
Json matchRace(const RaceRequest& request, const People& people, const RaceRules& rules, int64_t now, Random& random) {
  constexpr size_t Rivals = 4;
  Form form = readForm(request.historyData, rules);
  Json answer, records = Json::array();
  for (size_t place : people.companyFor(request.startLevel, Rivals, now, random)) {
    // One place serves for both lists, since People keeps persons and their progress under the
    // same index.
    records.push_back(writeValue(race(people.person(place), people.progress()[place], form, rules, now, random)));
  }
  answer["historyRecords"] = std::move(records);
  answer["mode"] = form.mode;
  answer["controlDirection"] = form.controlDirection;
  answer["scoreNeed"] = rules.goal;
  answer["eventDuration"] = rules.seconds;
  return answer;
}
