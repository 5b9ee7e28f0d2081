#include "engine/store/store.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

// What a player's frame pays for keeping coins, an event's model and a counter on disk; `flushed` when they were
// bought.
void frameThatSaves(benchmark::State& state, bool flushed) {
  std::string folder = std::filesystem::temp_directory_path() / "store-bench";
  std::filesystem::create_directories(folder);
  Store store;
  store.open(folder + "/game.store");
  int frame = 0;
  for (auto _ : state) {
    store.set("coins", ++frame);
    store.set("counter", frame % 7);
    store.set("model", std::string(2000, char('a' + frame % 26)));
    if (flushed) store.save();
    store.endFrame();
  }
  store.close();
  std::filesystem::remove_all(folder);
}
BENCHMARK_CAPTURE(frameThatSaves, plain, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(frameThatSaves, flushed, true)->Unit(benchmark::kMicrosecond);

}  // namespace
