#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

/// Where a streak stands on the tower: tiers are equally far apart, however many wins lie between them.
struct WinStreakTower {
  std::vector<int> wins;  ///< of each tier, from below
  int height = 0;

  int segment() const { return wins.empty() ? 0 : height / int(wins.size()); }

  int heightOf(int count) const {
    for (size_t i = 0; i < wins.size(); ++i) {
      if (wins[i] >= count) return int(i) * segment() + (count - below(i)) * step(i);
    }
    return int(wins.size()) * segment();
  }
  int winsAt(int place) const {
    for (size_t i = 0; i < wins.size(); ++i) {
      if (int(i + 1) * segment() >= place) return below(i) + (place - int(i) * segment()) / std::max(step(i), 1);
    }
    return wins.empty() ? 0 : wins.back();
  }
  bool isPlatform(int count) const { return count == 0 || std::ranges::count(wins, count) > 0; }

  /// How many tiers a flight from one streak to another passes.
  int platformsBetween(int one, int other) const {
    if (one == other) return 0;
    const int low = tierBelow(std::min(one, other)), high = tierBelow(std::max(one, other));
    if (low == high) return 1;
    auto first = std::ranges::find_if(wins, [=](int wins) { return wins >= low; });
    return 1 + int(std::count_if(first + 1, wins.end(), [=](int wins) { return wins <= high; }));
  }

 private:
  int below(size_t tier) const { return tier == 0 ? 0 : wins[tier - 1]; }
  int step(size_t tier) const { return int(std::nearbyint(float(segment()) / float(wins[tier] - below(tier)))); }
  int tierBelow(int count) const {
    int tier = 0;
    for (int reached : wins) tier = reached <= count ? reached : tier;
    return tier;
  }
};
