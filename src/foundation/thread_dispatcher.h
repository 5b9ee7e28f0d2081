#pragma once

#include <functional>

#include "engine/time/main_queue.h"

/// Brings work from any thread to the main thread.
struct ThreadDispatcher {
  static void AddAction(std::function<void()> action) { mainQueue().push(std::move(action)); }
};
