/*
 * Measures the running game screen by screen: frameOf times steady frames of an open screen, and
 * openingOf finds the longest frame while one opens. A Screen record gives the date, the level and
 * the functions that lead to the screen. Both benchmarks go through comeHome, which boots the game
 * to a quiet home screen, and end with leave, which takes it down again. The two macros at the end
 * turn each record into a registered benchmark.
 */
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "activities/collect/collect_popups.h"
#include "activities/jungle_quest/quest_river.h"
#include "activities/merge/board_popup.h"
#include "activities/merge/merge_chart.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pinball/pinball_main_popup.h"
#include "activities/race/race_main_controller.h"
#include "activities/temple_run/temple_run_popups.h"
#include "engine/drawing/backend.h"
#include "engine/drawing/game_shaders.h"
#include "engine/frame/driving.h"
#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/picture/draw_frame.h"
#include "engine/store/store.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/clock.h"
#include "engine/window/window.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "game/game.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "profile/profile_manager.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "scene.h"
#include "shop/daily/daily_bonus_controller.h"
#include "shop/daily/daily_reward_controller.h"
#include "shop/daily/daily_wheel_controller.h"
#include "shop/store_popup_controller.h"
#include "ui/core/ui_manager.h"
#include "ui/guide/ui_guider.h"

namespace {

constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
// Day 20829 is 11 January 2027, a Monday, and the half day makes it noon in UTC.
constexpr int64_t Monday = 20829 * Day + Day / 2, Wednesday = Monday + 2 * Day, Saturday = Monday + 5 * Day;

bool until(const std::function<bool()>& reached) {
  // The condition is asked before each step, so nothing runs if it already holds. After 3000
  // frames the answer may be false, and callers that ignore it go on.
  for (int frame = 0; frame < 3000 && !reached(); ++frame) step();
  return reached();
}
/// The player is at home, and has closed whatever opened by itself.
bool atHome() {
  auto controller = GameController::Instance();
  if (!controller->EnterGameFinish || !controller->homeUIController->object().isActiveInTree()) return false;
  // Asking has effects: it runs the game for a second and, if a popup is open, goes back once and
  // answers false. Used with until, it so clears several popups one after the other.
  runFor(1);
  if (UIManager::Instance()->getPopupCount() == 0) return UIManager::Instance()->canTouchPanel();
  back();
  return false;
}
bool inLevel() {
  auto game = ScrewGame::Instance();
  return GameController::Instance()->EnterGameFinish && game && game->GetScrewLevel() &&
         game->GetScrewLevel()->StartFinished;
}

/// What a player looks at: how to get there, and what is done there in each frame.
struct Screen {
  // The records below name their fields in braces, which must follow the order of declaration
  // here. The functions are plain pointers, so lambdas given for them cannot capture anything.
  int64_t time = Monday;
  int level = 60;              ///< every event is open to who has come this far
  void (*approach)() = [] {};  ///< what lies before it, where its opening is measured
  void (*open)() = [] {};
  void (*inEachFrame)() = [] {};
  double rest = 13;  ///< seconds until it is measured: what nobody looks at any more has been given back then
};

void enterLevel() {
  // Must be called at home, since it taps the home screen's button.
  runFor(2);
  tap(&GameController::Instance()->homeUIController->homeButton->object());
  until(inLevel);
  runFor(1);
  ScrewGame::Instance()->enableAutoRotate = false;  // it would begin to turn while we measure
}
void turnLevel() {
  // Kept between calls, so each frame turns the model one degree further.
  static float angle = 0;
  ScrewGame::Instance()->GetScrewLevel()->object().setLocalAngles({0, ++angle, 0});
  hurryScene();  // as a finger does
}
void winLevel() { ScrewGame::Instance()->OnGameWin(0); }
void openPass() { BattlePassMainController::createAndPopup(*BattlePassActivity::getBattlePassActivity(), {}, false); }
void openAlbum() { MergeChartController::createAndPop(*MergeActivity::getActivity(), {}); }
void openBoard() { MergeMainPopupController::CreateAndPopup(); }
void openQuest() {
  QuestActivity::getQuestActivity()->startQuest();
  // The guide is marked as finished before the popup is made.
  GuideUtil::SetGuideFinished(GuideStep::GuideJungleQuest);
  QuestActivityMainController::createAndPopup({});
}
void hopInQuest() {
  QuestActivity& quest = *QuestActivity::getQuestActivity();
  quest.startQuest();
  // Three complete rounds of entering, noting the win and finishing, so that the popup opens with
  // wins behind it.
  for (int won = 0; won < 3; ++won) quest.enterLevel(), QuestActivity::cacheWinInfo(), quest.finishLevel();
  openQuest();
}
void openRace() {
  RaceActivity& race = *RaceActivity::getRaceActivity();
  RaceMainController::createAndPopup(race, {}, true);
  // Returns once the race is under way, or after the frame limit of until.
  until([&] { return race.getStatus() == RaceActivity::Racing; });
}
void openTorchRun() {
  for (int won = 0; won < 3; ++won) TempleRunActivity::levelWin(1), runFor(1);
  TempleRunMainController::createAndPopup(*TempleRunActivity::getTempleRunActivity(), {});
}
void openPinball() {
  ProfileManager::Instance().setPinballGuideStatus(1);
  PinballMainPopupController::createAndPopup({});
}

/// A player at home with a real drawing back end that no window shows; nothing is drawn on the way.
void comeHome(const Screen& screen) {
  startBenchmark();
  store().removeAll();
  // The emptied store and the fixed time must be in place before startGame, so that each run
  // begins from the same state.
  gameClock().setUtcMilliseconds(screen.time);
  gameLog().setLowestShown(Severity::Error);
  scriptSystemScreens([](const std::string& name) { return name == "consent" ? "accept" : "watch"; });
  useDrawingBackend(makeOpenGlBackend(std::make_shared<Window>(WindowOptions{.visible = false})));
  startGame(PACKED_CONTENT);
  // Off until the caller turns it on, shortly before it measures.
  setDrawing(false);
  LocalStorage::SetInt("isClaimReward", 1);  // today's gift is taken
  GuideUtil::SetGuideFinished(GuideStep::GuideBattlePass);
  ProfileManager::Instance().setCurLevel(screen.level);
  // Also closes the popups that open by themselves.
  until(atHome);
}
void leave() {
  // The world goes first, while the OpenGL back end it was drawn with is still in use; a plain
  // back end then takes its place.
  resetWorld();
  scriptSystemScreens({});
  useDrawingBackend(std::make_unique<DrawingBackend>());
}

/// The own time of a frame, how much of it is painted, and what the textures hold.
void frameOf(benchmark::State& state, const Screen& screen) {
  comeHome(screen);
  screen.open();
  // With the default rest of 13 seconds, 12.5 pass without drawing and the last half second is
  // drawn, so the first drawn frames fall outside the measurement.
  runFor(screen.rest - 0.5);
  setDrawing(true);
  runFor(0.5);
  // Waits for the drawing commands of earlier frames, which would otherwise be charged to the
  // first measured one. The call in the loop charges each frame with its own.
  glFinish();
  double painted = 0;
  for (auto _ : state) {
    screen.inEachFrame();
    runFrame();
    glFinish();
    painted += drawingBackend().counts.painted;
  }
  // The library divides the sum by the number of iterations.
  state.counters["painted"] = benchmark::Counter(painted, benchmark::Counter::kAvgIterations);
  state.counters["textures MB"] = double(drawingBackend().textureBytes()) / 1e6;
  leave();
}

/// The longest frame while it opens for the first time: its templates are read then, and its pictures unpacked.
void openingOf(benchmark::State& state, const Screen& screen) {
  using Milliseconds = std::chrono::duration<double, std::milli>;
  // The game is started afresh in each iteration, as a second opening in the same run would not be
  // a first one. Only the time given to SetIterationTime counts.
  for (auto _ : state) {
    comeHome(screen);
    screen.approach();
    setDrawing(true);
    // What lies before the screen is drawn for a second, so its own first frames are not counted
    // as part of the opening.
    runFor(1);
    glFinish();
    Milliseconds longest{0};
    auto timed = [&](auto&& frame) {
      const auto begun = std::chrono::steady_clock::now();
      frame();
      glFinish();
      longest = std::max(longest, Milliseconds(std::chrono::steady_clock::now() - begun));
    };
    // The call that opens the screen is timed together with the frame after it, as a player waits
    // for both.
    timed([&] { screen.open(), runFrame(); });
    // Only the longest frame is kept: 5, 40 and 6 ms give 40, which is passed on as 0.04 seconds.
    for (int frame = 0; frame < 180; ++frame) timed(runFrame);
    state.SetIterationTime(longest.count() / 1000);
    leave();
  }
}

// Commas inside braces split a macro's arguments, so the record arrives in pieces and __VA_ARGS__
// joins them again. The macro ends without a semicolon, so that further settings can be chained to
// it.
#define SCREEN(name, ...)                              \
  BENCHMARK_CAPTURE(frameOf, name, Screen __VA_ARGS__) \
      ->Unit(benchmark::kMillisecond)                  \
      ->MeasureProcessCPUTime()                        \
      ->UseRealTime()

SCREEN(home, {});
SCREEN(level, {.level = 20, .open = enterLevel});
SCREEN(popupInLevel, {.level = 20, .open = [] { enterLevel(), back(); }});
SCREEN(turningModel, {.level = 20, .open = enterLevel, .inEachFrame = turnLevel});
SCREEN(turningBlocks, {.level = 60, .open = enterLevel, .inEachFrame = turnLevel});
// The comma runs the two calls in order, so the level is entered before it is won.
SCREEN(wonLevel, {.open = [] { enterLevel(), winLevel(); }});
SCREEN(lostLevel, {.open = [] { enterLevel(), ScrewGame::Instance()->OnGameOver(0, false); }});
SCREEN(shop, {.open = [] { StorePopupController::createAndPopup({}); }});
SCREEN(dailyBonus, {.open = [] { DailyBonusController::createAndPopup({}); }});
SCREEN(dailyWheel, {.open = [] { DailyWheelController::createAndPopup({}); }});
SCREEN(dailyGifts, {.open = [] { DailyRewardController::createAndPopup(); }});
SCREEN(pass, {.open = openPass});
SCREEN(jungleQuest, {.open = openQuest});
// A short rest and a fixed number of frames keep the measurement close to the opening.
SCREEN(jungleQuestHop, {.open = hopInQuest, .rest = 1})->Iterations(100);
SCREEN(torchRun, {.time = Saturday, .open = openTorchRun});
SCREEN(race, {.time = Wednesday, .open = openRace});
SCREEN(pinball, {.open = openPinball});
SCREEN(mergeAlbum, {.open = openAlbum});
SCREEN(mergeBoard, {.open = openBoard});

// UseManualTime takes the time that openingOf reports. The count is fixed at five because each
// iteration boots the whole game.
#define OPENING(name, ...) \
  BENCHMARK_CAPTURE(openingOf, name, Screen __VA_ARGS__)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5)

OPENING(firstLevel, {.open = [] { GameController::Instance()->homeUIController->onClickPlay(); }});
// Entering the level belongs to the approach, so only the win is timed.
OPENING(wonLevel, {.approach = enterLevel, .open = winLevel});
OPENING(pass, {.open = openPass});
OPENING(jungleQuest, {.open = openQuest});
OPENING(pinball, {.open = openPinball});
OPENING(mergeAlbum, {.open = openAlbum});
OPENING(mergeBoard, {.open = openBoard});

}  // namespace
