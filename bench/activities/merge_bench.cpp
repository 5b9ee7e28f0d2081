/*
 * Times the merge event's board in three ways: opening its popup, running a frame while its pieces
 * move, and saving its model after a touch. Each benchmark first calls startEvent, which boots the
 * game from the packed content at a fixed time and fills the board, and ends with resetWorld.
 */
#include <benchmark/benchmark.h>

#include "activities/activity_manager.h"
#include "activities/merge/board_popup.h"
#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/store/store.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/clock.h"
#include "foundation/time_util.h"
#include "game/game.h"
#include "home/game_controller.h"
#include "profile/profile_manager.h"
#include "scene.h"

namespace {

/// The bakery's first week of 2027, with something in every cell.
MergeActivity& startEvent() {
  // Counted from 1970: day 20819 is 1 January 2027, so 20823 is 5 January.
  constexpr int64_t BakeryWeek = 20823;  // in days
  startBenchmark();
  store().removeAll();
  gameLog().setLowestShown(Severity::Error);
  scriptSystemScreens([](const std::string& name) { return name == "consent" ? "accept" : "watch"; });
  gameClock().setUtcMilliseconds(BakeryWeek * TimeUtil::MILLISECS_PER_DAY);
  startGame(PACKED_CONTENT);
  ProfileManager::Instance().setCurLevel(60);
  ActivityManager::Instance().checkActivityExpired();
  // Gives up after 3000 frames and goes on either way.
  for (int frame = 0; frame < 3000 && !GameController::Instance()->EnterGameFinish; ++frame) step();
  MergeActivity& event = *MergeActivity::getActivity();
  event.startActivity();
  // Only empty cells are filled, with ids that cycle from 101 to 109: cell 10 gets 102.
  for (int cell = 0; cell < int(event.model->itemList.size()); ++cell)
    if (!event.model->itemList[size_t(cell)]) event.model->AddNormalItemVoInList(101 + cell % 9, cell);
  return event;
}

void aMergeBoardOpens(benchmark::State& state) {
  startEvent();
  for (auto _ : state) {
    MergeMainPopupController::CreateAndPopup();
    step();
    // Closing stays off the clock, and 60 steps pass before the next opening.
    state.PauseTiming();
    MergeMainPopupController::current()->Close();
    step(60);
    state.ResumeTiming();
  }
  resetWorld();
}
BENCHMARK(aMergeBoardOpens)->Unit(benchmark::kMillisecond);

/// Everything on it is on its way somewhere.
void frameOfAMovingMergeBoard(benchmark::State& state) {
  startEvent();
  MergeMainPopupController::CreateAndPopup();
  step(60);
  auto board = MergeMainPopupController::current();
  // Endless loops keep the views moving however many iterations the library chooses.
  for (const auto& view : board->views()) moveLocalX(&view->object(), 30, 0.5).relative().loops(Forever);
  for (auto _ : state) runFrame();
  resetWorld();
}
BENCHMARK(frameOfAMovingMergeBoard)->Unit(benchmark::kMicrosecond);

void aMergeBoardIsSaved(benchmark::State& state) {
  MergeActivity& event = startEvent();
  for (auto _ : state) {
    event.model->touch();
    event.checkSaveData();
  }
  resetWorld();
}
BENCHMARK(aMergeBoardIsSaved)->Unit(benchmark::kMicrosecond);

}  // namespace
