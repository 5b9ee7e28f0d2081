/*
 * Times one event sent over the shared bus to ten listeners.
 */
#include "foundation/event_manager.h"

#include <benchmark/benchmark.h>

namespace {

constexpr EventKey Happened("something_happened");

struct Listener {
  int calls = 0;
  void onEvent() { ++calls; }
};

void busWithTenListeners(benchmark::State& state) {
  auto& bus = EventManager::Instance();
  Listener listeners[10];
  for (Listener& listener : listeners) bus.AddListener(Happened, &listener, &Listener::onEvent);
  for (auto _ : state) bus.TriggerEvent(Happened);
  // The bus outlives this function and the listeners are on its stack, so they must be removed
  // before it returns.
  for (Listener& listener : listeners) bus.RemoveListener(Happened, &listener, &Listener::onEvent);
}
BENCHMARK(busWithTenListeners);

}  // namespace
