/*
 * Keeps the race's icon up to date. A timer refreshes the time and the mark each second, while the
 * place, which needs a full ranking, is refreshed on init and on events. The icon can hide itself
 * when the race is over, and init shows it again.
 */
#include "activities/race/race_entrance.h"

#include "assets/locale_manager.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"

void RaceEntranceController::created() {
  ActivityEntranceBase::created();
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::RefreshRank, this, &RaceEntranceController::onRefresh);
  events.AddListener(EventKeys::ActivityStatusChanged, this, &RaceEntranceController::onRefresh);
  events.AddListener(EventKeys::RaceCloseEntrance, this, &RaceEntranceController::onOver);
  every(this, 1, [this] { refresh(); });
}

void RaceEntranceController::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  object().setActive(true);
  refresh();
  refreshRank();
}

void RaceEntranceController::refresh() {
  const RaceActivity* race = this->race();
  if (!race) return;
  object()
      .find("time/text")
      ->get<Label>()
      ->setText(race->goalComplete() && race->getStatus() == RaceActivity::Racing
                    ? LocaleManager::L(EnumTextKey::common_finished)
                    : race->getLeftTimeInStr(true));
  object().find("mark")->setActive(race->showReddot());
  // A finished race keeps its icon if further entries are allowed and time is left.
  bool isOver = race->isFinished() && (race->getEntry() == 1 || race->getLeftTime() < 1);
  // A race under way stays visible after its time, so its result can be reached.
  if (isOver || (race->getLeftTime() < 1 && race->getStatus() < RaceActivity::Racing)) object().setActive(false);
}

void RaceEntranceController::refreshRank() {
  int rank = race() ? race()->getSelfRank() : 0;
  // Five places for the player and four robots; rank 0 hides all the images.
  for (int place = 1; place <= 5; ++place) {
    object().find(format("trans_rank/img_rank_{0}", place))->setActive(place == rank);
  }
}
