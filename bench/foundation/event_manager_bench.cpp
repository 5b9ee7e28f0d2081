#include "foundation/event_manager.h"

#include <benchmark/benchmark.h>

namespace {

struct Listener {
  int calls = 0;
  void onEvent(const IEventParam*) { ++calls; }
};

void busWithTenListeners(benchmark::State& state) {
  auto& bus = EventManager::Instance();
  Listener listeners[10];
  for (Listener& listener : listeners) bus.AddListener("something_happened", &listener, &Listener::onEvent);
  for (auto _ : state) bus.TriggerEvent("something_happened");
  for (Listener& listener : listeners) bus.RemoveListener("something_happened", &listener, &Listener::onEvent);
}
BENCHMARK(busWithTenListeners);

}  // namespace
