#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "engine/drawing/backend.h"
#include "engine/frame/driving.h"
#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/picture/draw_frame.h"
#include "engine/store/store.h"
#include "engine/system_screen/system_screen.h"
#include "engine/window/window.h"
#include "foundation/local_storage.h"
#include "game/game.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "profile/profile_manager.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "scene.h"
#include "ui/core/ui_manager.h"

namespace {

bool until(const std::function<bool()>& reached) {
  for (int frame = 0; frame < 3000 && !reached(); ++frame) step();
  return reached();
}
/// The player is at home, and has closed whatever opened by itself.
bool atHome() {
  auto controller = GameController::Instance();
  if (!controller->EnterGameFinish || !controller->homeUIController->object().isActiveInTree()) return false;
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

/// What a player looks at, drawn for real without a screen: the own time of a frame and what the textures hold.
enum Screen { Form, Home, Level, Popup, Turning };

bool reach(Screen screen) {
  if (screen == Form) return until(isSystemScreenOpen);
  scriptSystemScreens([](const std::string& name) { return name == "consent" ? "accept" : "watch"; });
  LocalStorage::SetInt("isClaimReward", 1);  // today's gift is taken
  ProfileManager::Instance().setCurLevel(20);
  if (!until(atHome)) return false;
  if (screen == Home) return true;
  runFor(2);
  tap(&GameController::Instance()->homeUIController->homeButton->object());
  if (!until(inLevel)) return false;
  runFor(1);
  ScrewGame::Instance()->enableAutoRotate = false;  // it would begin to turn while we measure
  if (screen == Popup) back();
  return true;
}

void frameOf(benchmark::State& state) {
  const auto screen = Screen(state.range(0));
  startBenchmark();
  store().removeAll();
  gameLog().setLowestShown(Severity::Error);
  scriptSystemScreens({});
  useDrawingBackend(makeOpenGlBackend(std::make_shared<Window>(WindowOptions{.visible = false})));
  startGame(PACKED_CONTENT);
  setDrawing(false);
  if (!reach(screen)) return state.SkipWithError("the screen did not open");
  runFor(2);
  setDrawing(true);
  step(660);  // ten seconds: what nobody looks at any more has been given back
  glFinish();
  for (auto _ : state) {
    if (screen == Turning)
      ScrewGame::Instance()->GetScrewLevel()->object().setLocalAngles({0, float(state.iterations()), 0});
    runFrame();
    glFinish();
  }
  state.counters["textures MB"] = double(drawingBackend().textureBytes()) / 1e6;
  resetWorld();
  scriptSystemScreens({});
  useDrawingBackend(std::make_unique<DrawingBackend>());
}
BENCHMARK(frameOf)
    ->ArgName("screen")
    ->DenseRange(Form, Turning)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

}  // namespace
