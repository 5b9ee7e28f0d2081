/*
 * Times whole frames of a level with its HUD, once with the model at rest and once with it
 * turning, and reports allocations and drawing work beside the time.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "engine/drawing/backend.h"
#include "engine/frame/frame.h"
#include "engine/object/object.h"
#include "scene.h"

namespace {

/// One frame of a level with 60 screws, 40 pieces and its HUD.
void levelFrame(benchmark::State& state) {
  bool turns = state.range(0);
  startBenchmark();
  Object& model = buildModel(60, 40);
  buildHud();
  step(3);
  size_t before = countAllocations(), frames = 0;
  for (auto _ : state) {
    if (turns) model.setLocalAngles({0, float(++frames % 360), 0});
    runFrame();
  }
  // Allocations are averaged over the iterations; the two drawing figures are read once, after the
  // loop.
  state.counters["allocations"] = double(countAllocations() - before) / double(state.iterations());
  state.counters["draw calls"] = drawingBackend().counts.calls;
  state.counters["kB"] = double(drawingBackend().counts.bytes) / 1000;
}
BENCHMARK(levelFrame)->ArgName("turning")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
