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

/// A result that comes later, once: a value or an error. Whoever sets it a second time is ignored.
/// A routine awaits it; other code asks `then`, which answers on the main thread, on a later frame.
template <class T>
class Task {
 public:
  using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

  Task() : _state(std::make_shared<State>()) {}

  void set(Value value = {}) const {
    finish([&] { _state->value = std::move(value); });
  }
  void fail(std::exception_ptr error) const {
    finish([&] { _state->error = std::move(error); });
  }
  template <class Error>
  void fail(Error error) const {
    fail(std::make_exception_ptr(std::move(error)));
  }

  bool isDone() const {
    std::lock_guard lock(_state->mutex);
    return _state->done;
  }
  bool hasFailed() const {
    std::lock_guard lock(_state->mutex);
    return _state->error != nullptr;
  }
  /// The value of a finished task; throws its error.
  Value get() const {
    std::lock_guard lock(_state->mutex);
    if (_state->error) std::rethrow_exception(_state->error);
    return _state->value.value();
  }
  /// Blocks this thread until the task is done, for callers outside the main thread.
  Value wait() const {
    {
      std::unique_lock lock(_state->mutex);
      _state->changed.wait(lock, [&] { return _state->done; });
    }
    return get();
  }
  /// Called on the main thread with the finished task.
  void then(std::function<void(const Task&)> call) const {
    onFinished([call = std::move(call), task = *this] { mainQueue().push([call, task] { call(task); }); });
  }
  /// Called in whichever thread finishes it, or at once when it is done.
  void onFinished(std::function<void()> call) const {
    {
      std::lock_guard lock(_state->mutex);
      if (!_state->done) return _state->followers.push_back(std::move(call));
    }
    call();
  }

 private:
  struct State {
    std::mutex mutex;
    std::condition_variable changed;
    std::optional<Value> value;
    std::exception_ptr error;
    bool done = false;
    std::vector<std::function<void()>> followers;
  };

  template <class Store>
  void finish(Store&& store) const {
    std::vector<std::function<void()>> followers;
    {
      std::lock_guard lock(_state->mutex);
      if (_state->done) return;
      store();
      _state->done = true;
      followers.swap(_state->followers);
    }
    _state->changed.notify_all();
    for (auto& call : followers) call();
  }

  std::shared_ptr<State> _state;
};
