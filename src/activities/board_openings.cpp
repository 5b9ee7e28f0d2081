/*
 * Limits how often boards open by themselves, with the day stored beside the counts so that a text
 * from another day reads as zeros.
 */
#include "activities/board_openings.h"

#include <cstdio>

#include "engine/format/format.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"

/// Kept as day, merge and pinball, joined by "_".
std::array<int, 2> BoardOpenings::ofToday() {
  int day = 0;
  std::array<int, 2> counts{};
  // Numbers that the text lacks keep their zeros, so an empty one means no openings yet.
  std::sscanf(ProfileManager::Instance().getPopTimeOneDay().c_str(), "%d_%d_%d", &day, &counts[0], &counts[1]);
  return day == TimeUtil::getDaysOfToday() ? counts : std::array<int, 2>{};
}

bool BoardOpenings::mayOpen(Board board) {
  constexpr int MostADay = 2;
  return ofToday()[board] < MostADay;
}

void BoardOpenings::count(Board board) {
  std::array<int, 2> counts = ofToday();
  ++counts[board];
  ProfileManager::Instance().setPopTimeOneDay(
      format("{0}_{1}_{2}", TimeUtil::getDaysOfToday(), counts[Merge], counts[Pinball]));
}
