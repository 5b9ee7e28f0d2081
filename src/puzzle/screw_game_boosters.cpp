// What boosters do to the play field, and the shows that go with it.

#include "foundation/happenings.h"
#include "puzzle/booster_anims.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screw_game.h"
#include "ui/core/touch_lock.h"
#include "ui/core/ui_manager.h"

bool ScrewGame::HasExtraBox() const { return _play.firstLockedSlot() >= 0; }
bool ScrewGame::HasExtraBox(int& extraBoxCount) const {
  // Counts the boxes of the rules' state that are still locked, without regard to what the scene
  // shows.
  extraBoxCount = int(std::ranges::count(_play.state().boxes, false, &LevelState::BoxInfo::isUnlocked));
  return extraBoxCount > 0;
}

LevelPlay ScrewGame::playAtRest() const {
  // Works on a copy, so asking what will come changes, saves and shows nothing.
  LevelPlay end = _play;
  end.settle();
  return end;
}

bool ScrewGame::canSellBox() const { return HasExtraBox() && playAtRest().needsBox(); }

/// One that an ad has paid for may come when the level is lost already: it goes on.
bool ScrewGame::unlockOneBox() {
  // The rules decide first; if they open no slot, the revive screen stays and no quest counts.
  if (!_play.openSlot()) return false;
  UIManager::Instance()->CloseUI<ReviveController>();
  showHappened();
  tell(QuestTaskDone(WEEKLY_QUEST_ADD_BOX, 1));
  return true;
}

bool ScrewGame::CanAddOneHole() const {
  const LevelPlay end = playAtRest();
  // A level that will win by itself takes no more holes, even if there is room for one.
  return end.canOpenHole() && !end.isWon();
}
bool ScrewGame::CanClearScrews() const { return playAtRest().occupiedHoles() > 0; }

void ScrewGame::AddOneHole(bool addActivityValue) {
  if (!_play.openHole()) return;
  showHappened();
  showDrill();
  if (addActivityValue) tell(QuestTaskDone(WEEKLY_QUEST_USE_DRILL, 1));
}

void ScrewGame::showDrill() {
  // The lock lives in the callback and goes when the animation calls it. It is shared because
  // `std::function` must be able to copy what it holds.
  DrillAnim::CreateDrillAnim(levelNode, [lock = std::make_shared<TouchLock>()]() mutable { lock.reset(); });
}

void ScrewGame::ClearCurrentScrews(Action callback) {
  if (!_play.sweepTray()) return;
  showHappened();
  showBroom(std::move(callback));
}

void ScrewGame::showBroom(Action callback) {
  BroomAnim::CreateBroomAnim([callback = std::move(callback), lock = std::make_shared<TouchLock>()]() mutable {
    // Touch is freed before the caller's step runs, so that step may already wait for a tap.
    lock.reset();
    if (callback) callback();
  });
}
