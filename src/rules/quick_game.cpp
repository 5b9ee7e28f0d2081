/*
 * Plays a whole level by rules alone: choose() picks a screw, LevelPlay takes it and settles,
 * until no tap is possible. The player aims at a screw that fits a waiting box and taps the first
 * one on its way out that can be taken now.
 */
#include "rules/quick_game.h"

#include <algorithm>

#include "foundation/util.h"

namespace {

/// What it costs to get at a screw.
int priceOf(const ScrewPreferenceVo& screw, const LevelPlay& play, const std::vector<BoxSlot>& row,
            Player::Search search) {
  // Parked screws outweigh the length of the way, which only breaks ties. With 40 screws, 2 parked
  // and OutDegree 5 cost 85, while 3 parked and OutDegree 3 cost 123.
  if (search != Player::Cheapest) return screw.OutDegree;
  const auto parked = std::ranges::count_if(
      screw.OutPathScrews, [&](int id) { return slotForTap(row, play.state().screws[size_t(id)].color) < 0; });
  return int(parked) * play.countScrews() + screw.OutDegree;
}

int choose(const LevelPlay& play, const Player& player) {
  const auto& screws = play.state().screws;
  std::vector<int> inSight;
  for (const ScrewPreferenceVo& screw : screws) {
    if (screw.status == eScrewStatus::Free && screw.OutDegree == 1) inSight.push_back(screw.id);
  }
  if (inSight.empty()) return -1;
  auto any = [&] { return inSight[size_t(Util::getRandomNum(0, int(inSight.size())))]; };
  if (player.slips > 0 && gameRandom().share() < player.slips) return any();

  const std::vector<BoxSlot> row = play.row();
  const ScrewPreferenceVo* goal = nullptr;
  int least = INT_MAX;
  for (const ScrewPreferenceVo& screw : screws) {
    if (screw.status != eScrewStatus::Free || slotForTap(row, screw.color) < 0) continue;
    if (const int price = priceOf(screw, play, row, player.search); price < least) least = price, goal = &screw;
  }
  // For Anywhere the price is OutDegree, so a goal above 1 means that no screw in sight fits.
  if (!goal || (player.search == Player::Anywhere && goal->OutDegree > 1))
    return player.search == Player::Anywhere ? any() : inSight.front();
  // The path ends with the goal itself, so a goal in sight is returned here too.
  for (int id : goal->OutPathScrews) {
    if (screws[size_t(id)].OutDegree == 1) return id;
  }
  return inSight.front();
}

}  // namespace

bool playOneMove(LevelPlay& play, const Player& player) {
  int screw = choose(play, player);
  return screw >= 0 && play.take(screw);
}

QuickGame playQuickly(const LevelSetting& level, const Player& player) {
  LevelPlay play(level);
  play.begin();
  QuickGame result;
  while (playOneMove(play, player)) {
    result.mostParked = std::max(result.mostParked, play.occupiedHoles());
    play.settle();
  }
  result.left = play.countScrews() - play.countMoved();
  result.won = play.isWon();
  return result;
}
