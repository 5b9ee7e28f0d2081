/*
 * Times the puzzle on its largest level: the analysis with and without measuring the graph, a
 * frame at rest, and a whole level played by the bot. `startBot` brings each of them to the same
 * state: an empty store, a fresh game, the guide ended and the bot's level started. Each then
 * resets the world, so that nothing of it is left for the next.
 */
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <fstream>

#include "engine/drawing/backend.h"
#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/store/store.h"
#include "engine/system_screen/system_screen.h"
#include "game/game.h"
#include "profile/profile_manager.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "scene.h"
#include "tools/auto_play.h"

namespace {

constexpr int LargestLevel = 66;  // 54 screws in as many blocks
constexpr int FramesAtMost = 2000;

/// The game with the bot on that level.
AutoPlay& startBot(int level) {
  startBenchmark();
  store().removeAll();  // a new player, whatever ran before
  gameLog().setLowestShown(Severity::Error);
  scriptSystemScreens([](const std::string&) { return std::string("accept"); });
  startGame(PACKED_CONTENT);
  auto ready = [] { return ScrewGame::Instance() && ScrewGame::Instance()->GetGuideStep() == 1; };
  // The bound keeps a start that never gets there from looping for ever. At 60 frames a second,
  // 2000 steps are about 33 seconds of play.
  for (int i = 0; i < FramesAtMost && !ready(); ++i) step();
  ScrewGame::Instance()->EndGuide();
  AutoPlay& bot = world().create("bot").add<AutoPlay>();
  bot.play({level}, 1);
  // A finished start isn't enough: the level must also have more than 12 screws, so a smaller one
  // that is still standing doesn't pass for the one asked for.
  auto started = [&] {
    auto model = ScrewGame::Instance()->GetScrewLevel();
    return model && model->StartFinished && model->getScrewTotal() > 12;
  };
  for (int i = 0; i < FramesAtMost && !started(); ++i) step();
  return bot;
}

void analysisOfALevel(benchmark::State& state) {
  startBot(LargestLevel);
  Ref<ScrewLevel> level = ScrewGame::Instance()->GetScrewLevel();
  // Places, solids and screws are gathered once before the loop, so the time is that of `measure`
  // and the calculation alone.
  std::vector<ScrewPlace> places;
  for (const auto& screw : level->GetScrewList()) places.push_back(screw->place());
  std::vector<std::vector<Solid>> pieces;
  for (auto* part : level->object().allBelow<PartInterface>())
    pieces.push_back(part->object().get<Collider>()->solids());
  std::vector<ScrewPreferenceVo> screws = ScrewGame::Instance()->play().state().screws;
  for (auto _ : state) {
    LevelGraph graph = LevelGraph::measure(places, pieces);
    benchmark::DoNotOptimize(CalculateScrewOutDegrees(screws, graph));
  }
  resetWorld();
}
BENCHMARK(analysisOfALevel)->Unit(benchmark::kMillisecond);

void analysisAfterATap(benchmark::State& state) {
  startBot(LargestLevel);
  std::vector<ScrewPreferenceVo> screws = ScrewGame::Instance()->play().state().screws;
  // The graph that the game already has is used again; only the calculation that follows a change
  // of the screws is timed.
  const LevelGraph graph = ScrewGame::Instance()->play().graph();
  for (auto _ : state) benchmark::DoNotOptimize(CalculateScrewOutDegrees(screws, graph));
  resetWorld();
}
BENCHMARK(analysisAfterATap)->Unit(benchmark::kMicrosecond);

/// A frame of the largest level with all that hangs around it, while the player thinks.
void frameOfALevelAtRest(benchmark::State& state) {
  // Without its bot the level is left alone. The run after it lets movements end before
  // allocations are counted.
  destroy(&startBot(LargestLevel).object());
  runFor(5);
  const size_t before = countAllocations();
  for (auto _ : state) runFrame();
  state.counters["allocations"] = double(countAllocations() - before) / double(state.iterations());
  state.counters["draw calls"] = drawingBackend().counts.calls;
  // The first two numbers of `statm` are the total and the resident pages. 25600 resident pages of
  // 4096 bytes give 104.9 MB.
  long pages = 0, resident = 0;  // of the whole process: to be measured alone
  std::ifstream("/proc/self/statm") >> pages >> resident;
  state.counters["resident MB"] = double(resident * sysconf(_SC_PAGESIZE)) / 1e6;
  resetWorld();
}
BENCHMARK(frameOfALevelAtRest)->Unit(benchmark::kMicrosecond);

/// Screws fly, boxes close and pieces fall: seconds of play for each second of work, and the time of a frame.
void botPlaysALevel(benchmark::State& state) {
  // Never set back between iterations, because the rates below divide by the time of all
  // iterations together.
  int64_t frames = 0;
  for (auto _ : state) {
    state.PauseTiming();
    startBot(LargestLevel);
    state.ResumeTiming();
    for (; AutoPlay::IsPlaying; ++frames) step();
  }
  resetWorld();
  // 7200 frames are 120 seconds of play; done in 2 seconds of work they give a speed of 60. The
  // inverted rate of the same run is 2 / 7200, about 0.28 ms a frame.
  state.counters["speed"] = benchmark::Counter(double(frames) / 60, benchmark::Counter::kIsRate);
  state.counters["frame"] =
      benchmark::Counter(double(frames), benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(botPlaysALevel)->Unit(benchmark::kMillisecond);

}  // namespace
