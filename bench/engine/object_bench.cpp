/*
 * Times three basic parts of the engine on their own: making and destroying a popup, a frame with
 * many running tweens, and an event that calls ten listeners.
 */
#include <benchmark/benchmark.h>

#include "engine/canvas/canvas.h"
#include "engine/frame/frame.h"
#include "engine/object/event.h"
#include "engine/object/world.h"
#include "engine/time/tween.h"
#include "scene.h"

namespace {

/// A popup of 101 objects comes and goes: fields bound, all hooks run, labels not laid out.
void popup(benchmark::State& state) {
  startBenchmark();
  auto source = popupOfRows();
  Object& canvas = world().create("canvas");
  canvas.add<Canvas>();
  for (auto _ : state) {
    Object& made = source->instantiate(&canvas);
    // No frame runs in this loop, so the starts and the burial are called by hand, in this order.
    world().runStarts();
    destroy(&made);
    world().buryDoomed();
  }
  state.counters["objects"] = double(source->countObjects());
}
BENCHMARK(popup)->Unit(benchmark::kMicrosecond);

void frameOfTweens(benchmark::State& state) {
  startBenchmark();
  for (int i = 0; i < state.range(0); ++i) {
    Object& object = world().create("moved");
    // The long duration and the endless loop keep all tweens running for the whole measurement.
    moveLocal(&object, {100, 50, 0}, 1e6).loops(Forever, Repeat::BackAndForth);
  }
  step(2);
  for (auto _ : state) runFrame();
}
BENCHMARK(frameOfTweens)->Arg(10000)->Unit(benchmark::kMicrosecond);

void eventWithTenListeners(benchmark::State& state) {
  Event<int> event;
  int sum = 0;
  for (int i = 0; i < 10; ++i) event.add([&sum](int value) { sum += value; });
  for (auto _ : state) event(1);
  // Makes the sum count as used, so the listeners' additions cannot be optimised away.
  benchmark::DoNotOptimize(sum);
}
BENCHMARK(eventWithTenListeners);

}  // namespace
