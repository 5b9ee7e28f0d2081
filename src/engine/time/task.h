#pragma once

#include <condition_variable>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <variant>
#include <vector>

#include "engine/time/main_queue.h"
#include "engine/time/routine.h"

/// What tasks of all types have in common: that they end once, and whom they tell.
class TaskState {
 public:
  using Lock = std::unique_lock<std::mutex>;

  /// Held while a result is stored, until `end`; holds nothing when there is one already.
  Lock begin();
  void end(Lock lock, std::exception_ptr error = nullptr);

  bool isDone() const;
  bool hasFailed() const;
  /// Throws std::logic_error where it would wait for itself.
  void wait() const;
  /// For a thread that finishes tasks: whoever waited on it would stop all that it still has to do.
  static void forbidWaitingHere();
  void onFinished(std::function<void()> call);
  /// For whoever reads the result; throws the error.
  Lock sound() const;

 private:
  mutable std::mutex _mutex;
  mutable std::condition_variable _changed;
  std::exception_ptr _error;
  bool _done = false;
  std::vector<std::function<void()>> _followers;
};

/// A result that comes later, once: a value or an error. Whoever sets it a second time is ignored.
/// A routine awaits it; other code asks `then`, which answers on the main thread, on a later frame.
template <class T>
class Task {
 public:
  using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

  void set(Value value = {}) const {
    auto lock = _state->begin();
    if (!lock) return;
    _state->value = std::move(value);
    _state->end(std::move(lock));
  }
  void fail(std::exception_ptr error) const {
    if (auto lock = _state->begin()) _state->end(std::move(lock), std::move(error));
  }
  template <class Error>
  void fail(Error error) const {
    fail(std::make_exception_ptr(std::move(error)));
  }

  bool isDone() const { return _state->isDone(); }
  bool hasFailed() const { return _state->hasFailed(); }
  /// The value of a finished task; throws its error.
  Value get() const {
    auto lock = _state->sound();
    return _state->value.value();
  }
  /// Blocks this thread until the task is done, for callers outside the main thread. Within an `onFinished` it throws
  /// std::logic_error, unless the task is done already.
  Value wait() const {
    _state->wait();
    return get();
  }
  /// Called on the main thread with the finished task.
  void then(std::function<void(const Task&)> call) const {
    onFinished([call = std::move(call), task = *this] { mainQueue().push([call, task] { call(task); }); });
  }
  /// Called in whichever thread finishes it, or at once when it is done. What one call throws is logged; the next runs.
  void onFinished(std::function<void()> call) const { _state->onFinished(std::move(call)); }

 private:
  struct State : TaskState {
    std::optional<Value> value;
  };
  std::shared_ptr<State> _state = std::make_shared<State>();
};
