#include "local_servers/game_server/daily_rhythm.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr int64_t Hour = 3600, Day = 24 * Hour;

/// Of a hundred minutes that people play, so many fall into each hour of their day.
constexpr std::array<int, 24> MinutesByHour{0, 0, 0, 0, 0, 0, 0, 2, 4, 4, 4, 5, 7, 6, 4, 4, 5, 6, 7, 9, 11, 11, 8, 3};

/// The share of a day's play that is done when each hour begins.
constexpr std::array<double, 25> DoneBefore = [] {
  std::array<double, 25> done{};
  for (size_t hour = 0; hour < MinutesByHour.size(); ++hour) done[hour + 1] = done[hour] + MinutesByHour[hour] / 100.0;
  done.back() = 1;
  return done;
}();

}  // namespace

double playedDays(int64_t moment, int zone) {
  int64_t local = std::max<int64_t>(0, moment + zone * Hour);  // a machine without a clock starts in 1970
  size_t hour = size_t(local % Day / Hour);
  double share = double(local % Hour) / Hour;
  return double(local / Day) + std::lerp(DoneBefore[hour], DoneBefore[hour + 1], share);
}

int64_t momentOf(double playedDays, int zone) {
  double day = std::floor(playedDays), done = playedDays - day;
  auto next = std::ranges::upper_bound(DoneBefore, done);  // never an hour in which nobody plays
  size_t hour = std::min(size_t(next - DoneBefore.begin()), MinutesByHour.size()) - 1;
  double share = (done - DoneBefore[hour]) / (DoneBefore[hour + 1] - DoneBefore[hour]);
  return int64_t(day) * Day + int64_t((double(hour) + share) * Hour) - zone * Hour;
}

std::vector<int64_t> playLevels(int64_t begin, int64_t end, int zone, double levelsADay, Random& random) {
  constexpr int LongestRow = 6;
  std::vector<int64_t> moments;
  double played = playedDays(begin, zone);
  while (true) {
    int row = random.integer(1, LongestRow + 1);
    played += row / levelsADay * random.number(0.2f, 1.8f);
    int64_t moment = std::max(momentOf(played, zone), moments.empty() ? begin : moments.back());
    for (int i = 0; i < row; ++i) {
      moment += random.integer(90, 300);
      if (moment >= end) return moments;
      moments.push_back(moment);
    }
  }
}
