/*
 * Ranks people by their level of today and writes the result straight into JSON text, once for
 * everybody and once for the neighbours. Levels are worked out first, into small records that
 * point back into People by index. Each ranking then finds the level that its list should reach
 * down to, sorts only those who stand on or above it, and writes their rows. The text holds
 * members without the braces around them, so the caller has to put it inside an object.
 */
#include "local_servers/game_server/rankings.h"

#include <fmt/format.h>

#include <algorithm>

namespace {

/// Writes a record as text at once: a tree of thousands of rows would take ten times as long.
struct RowWriter {
  // The text belongs to the caller and is extended in place. It mustn't be empty when a member is
  // written, because begin looks at its last character.
  std::string& text;

  // Numbers are formatted in a small buffer on the stack and appended, without a string in
  // between.
  void operator()(const char* name, int value) {
    begin(name);
    fmt::format_int digits(value);
    text.append(digits.data(), digits.size());
  }
  // Chooses between copying the text as it is and having it escaped.
  void operator()(const char* name, const std::string& value) {
    begin(name);
    // True for text without quotes, backslashes, control characters, spaces and exclamation marks.
    // The last two would need no escaping, but they lie below the quote in ASCII and the test
    // stays at two comparisons. So "Marisol" is copied, while "Jonas 84" takes the slower way
    // through writeJson, which brings its own quotes.
    bool isPlain = std::ranges::all_of(value, [](char sign) { return sign > '\\' || (sign > '"' && sign < '\\'); });
    isPlain ? text.append(1, '"').append(value).append(1, '"') : text.append(writeJson(value));
  }
  // Sets a comma unless the object has just been opened, so the writer needs no count of members.
  // The name itself isn't escaped and has to be plain.
  void begin(const char* name) {
    text += text.back() == '{' ? "\"" : ",\"";
    text += name;
    text += "\":";
  }
};

// Just enough to sort by, so the rows of People needn't be moved or copied. The place is the index
// in People, in the neighbours' list too, and it is held in 32 bits.
struct Standing {
  int level;
  uint32_t place;
};

/// The level from which on about so many people stand.
int lowestOfBest(const std::vector<Standing>& all, size_t count) {
  constexpr int Highest = 10000;  // beyond it nobody is told apart here
  std::vector<size_t> onLevel(Highest + 1);
  // Higher levels are counted on the highest one, which keeps the index within the array.
  for (const Standing& one : all) ++onLevel[size_t(std::clamp(one.level, 0, Highest))];
  int lowest = Highest;
  // The sum starts with those on the highest level, and the level is lowered before its people are
  // added. On leaving, the sum covers exactly the levels from `lowest` upwards.
  for (size_t above = onLevel[Highest]; lowest > 0 && above < count;) above += onLevel[size_t(--lowest)];
  return lowest;
}

// Writes the three members of one ranking, with `name` in front of each, such as "globalSelfRank".
// The player's standing comes separately from the list, so his rank can be told whether or not he
// is among those written, or in `all` in the first place.
std::string writeRanking(const char* name, const People& people, const std::vector<Standing>& all,
                         const Standing& self) {
  constexpr size_t LongestList = 2000;
  const int lowest = lowestOfBest(all, LongestList);
  std::vector<Standing> best;
  // Takes whole levels, so more than the longest list can come through when many share the lowest
  // one. They are cut off after sorting.
  std::ranges::copy_if(all, std::back_inserter(best), [&](const Standing& one) { return one.level >= lowest; });
  // Whoever climbs to a level stands before those who have stayed on it.
  std::ranges::sort(best, {},
                    [&](const Standing& one) { return std::tuple(-one.level, one.place != self.place, one.place); });
  // The cut falls among those on the lowest level, where the index in People decides who stays.
  // The player comes before them if he is on that level.
  best.resize(std::min(best.size(), LongestList));

  // One more than the number of people on higher levels. Since the player was sorted before others
  // of his own level, this agrees with his row in the list: with three people above him he is 4th
  // in both.
  auto selfRank = 1 + std::ranges::count_if(all, [&](const Standing& one) { return one.level > self.level; });
  std::string text =
      fmt::format("\"{0}SelfRank\":{1},\"{0}RankSize\":{2},\"{0}RankList\":[", name, selfRank, all.size());
  // About a hundred characters for each row, 200,000 for a full list, so that the text seldom has
  // to be moved while it grows.
  text.reserve(100 * best.size());
  int rank = 0;
  for (const Standing& one : best) {
    text += rank > 0 ? ",{" : "{";
    // The comma above is chosen while the rank is still that of the row before; only here does it
    // go up, so the first row gets 1. The score is 0, as these lists go by level.
    RankInfo row = people.row(one.place, ++rank, one.level, 0);
    RowWriter writer{text};
    row.fields(writer);
    text += '}';
  }
  return text + "]";
}

}  // namespace

// `self` is the player's index in People and has to be below its count. The level of everybody is
// taken at the same moment, so both rankings agree with each other.
std::string writeRankings(const People& people, size_t self, int64_t now) {
  // The day of play is worked out once for each zone, and then only looked up for each person.
  PlayedDays today(now);
  std::vector<Standing> everybody, neighbours;
  everybody.reserve(people.count());
  for (const Progress& progress : people.progress()) {
    // The size before adding is the index of the new entry. As the loop follows the order of
    // People, it is also the person's place there.
    everybody.push_back({progress.levelOn(today[progress.zone]), uint32_t(everybody.size())});
    // The copy keeps its place in People, so rows of neighbours are looked up in the same way as
    // the others.
    if (progress.isNeighbour) neighbours.push_back(everybody.back());
  }
  const Standing own = everybody[self];
  return writeRanking("global", people, everybody, own) + "," + writeRanking("local", people, neighbours, own);
}
