#pragma once

#include <deque>
#include <functional>
#include <mutex>

/// Brings work to the main thread. `push` is safe from any thread, also before the first frame.
class MainQueue {
 public:
  void push(std::function<void()> action);
  /// Runs everything in order, actions pushed meanwhile included. One that throws is gone, and the rest waits for the
  /// next frame.
  void drain();
  void clear();

 private:
  std::mutex _mutex;
  std::deque<std::function<void()>> _actions;
};

MainQueue& mainQueue();
