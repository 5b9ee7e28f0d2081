/*
 * Keeps actions in a locked queue and runs them one by one, oldest first, on the thread that calls
 * `drain`.
 */
#include "engine/time/main_queue.h"

#include "engine/log/log.h"

void MainQueue::push(std::function<void()> action) {
  std::lock_guard lock(_mutex);
  _actions.push_back(std::move(action));
}

void MainQueue::drain() {
  while (true) {
    std::function<void()> action;
    {
      // The lock is given back before the action runs, so that an action can itself push.
      std::lock_guard lock(_mutex);
      if (_actions.empty()) return;
      action = std::move(_actions.front());
      _actions.pop_front();
    }
    bool finished = false;
    guarded("queued action", [&] { action(), finished = true; });
    if (!finished) return;
  }
}

void MainQueue::clear() {
  std::lock_guard lock(_mutex);
  _actions.clear();
}

MainQueue& mainQueue() {
  static MainQueue queue;
  return queue;
}
