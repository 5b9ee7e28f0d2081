#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/object/reference.h"

/// A handle to a delayed or repeating call. Acting on one that has ended does nothing.
class Timer {
 public:
  Timer() = default;
  explicit Timer(uint64_t id) : _id(id) {}

  Timer& unscaled();  ///< counts real frame time, whatever the time scale is
  void cancel();
  void pause();
  void resume();
  bool isRunning() const;
  double remaining() const;

 private:
  uint64_t _id = 0;
};

/// Calls once after `seconds`, counted from the next frame on: 0 means the next frame, never inside this call.
/// A timer with an owner ends with it; its owner may be inactive.
Timer after(const Ref<Referable>& owner, double seconds, std::function<void()> call);
Timer after(double seconds, std::function<void()> call);
/// Calls after each period. It keeps its phase, fires once a frame at most and drops whole periods that it missed.
Timer every(const Ref<Referable>& owner, double seconds, std::function<void()> call);
Timer every(double seconds, std::function<void()> call);

/// All running timers; the frame runs them.
class Timers {
 public:
  void run();
  void clear();
  size_t count() const;

 private:
  friend class Timer;
  friend Timer addTimer(const Ref<Referable>*, double, std::function<void()>, bool);

  struct Entry {
    uint64_t id;
    Ref<Referable> owner;
    bool owned, repeats, unscaled = false, paused = false, ended = false;
    double period, remaining;
    uint64_t addedInFrame;
    std::function<void()> call;
  };
  Entry* find(uint64_t id);

  std::vector<Entry> _entries;  // by id, so oldest first
  uint64_t _lastId = 0;
  bool _running = false;
  std::vector<Entry> _added;
};

Timers& timers();
