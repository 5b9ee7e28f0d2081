#include "rules/quick_game.h"

#include <algorithm>

namespace {

/// A screw that a box waits for, else the first on the way to the nearest such screw, else any that can leave.
int choose(const LevelPlay& play) {
  const std::vector<BoxSlot> row = play.row();
  const auto& screws = play.state().screws;
  const ScrewPreferenceVo *nearest = nullptr, *any = nullptr;
  for (const ScrewPreferenceVo& screw : screws) {
    if (screw.status != eScrewStatus::Free) continue;
    if (!any && screw.OutDegree == 1) any = &screw;
    if (slotForTap(row, screw.color) >= 0 && (!nearest || screw.OutDegree < nearest->OutDegree)) nearest = &screw;
  }
  if (nearest) {
    for (int id : nearest->OutPathScrews) {
      if (screws[size_t(id)].OutDegree == 1) return id;
    }
  }
  return any ? any->id : -1;
}

}  // namespace

bool playOneMove(LevelPlay& play) {
  int screw = choose(play);
  return screw >= 0 && play.take(screw);
}

QuickGame playQuickly(const LevelSetting& level) {
  LevelPlay play(level);
  play.begin();
  QuickGame result;
  while (playOneMove(play)) {
    result.mostParked = std::max(result.mostParked, play.occupiedHoles());
    play.settle();
  }
  result.left = play.countScrews() - play.countMoved();
  result.won = play.isWon();
  return result;
}
