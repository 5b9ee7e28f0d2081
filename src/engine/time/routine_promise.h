/*
 * Turns each co_await in a Routine into an awaiter that either pauses the run on a Wait or goes
 * straight into an inner routine. Nested routines share one RoutineRun, and its pauseFor receives
 * the wait together with the handle to go on with. Control passes inward through RoutineAwaiter
 * and back outward through final_suspend, with any exception rethrown in the outer routine. A
 * promise needs its run before its body awaits anything, because await_transform copies that
 * pointer into the awaiters.
 */
#pragma once

// How the compiler drives a Routine. Included by routine.h; nobody else needs to read it.

#include <concepts>

#include "engine/time/routine.h"

struct RoutineRun {
  Routine::Handle top;
  std::coroutine_handle<> innermost;  // the one to go on with
  Wait* waiting = nullptr;            // lives in the innermost coroutine
  uint64_t waitingSince = 0;
  Ref<Referable> owner;
  bool owned = false;
  bool active = false;  // running at this moment, further up the call stack
  bool stopped = false;

  // The owned flag tells a run that never had an owner from one whose owner is gone: both have an
  // empty owner, but only the second is over.
  bool isOver() const { return stopped || (owned && !owner); }
  void pauseFor(Wait& wait, std::coroutine_handle<> handle);
};

template <class Kind>
struct WaitAwaiter {
  Kind wait;
  RoutineRun* run;
  bool await_ready() { return wait.readyAtOnce(); }
  void await_suspend(std::coroutine_handle<> handle) { run->pauseFor(wait, handle); }
  void await_resume() {}
};

template <class TaskType>
struct TaskAwaiter {
  // Keeps its own task, so the result can still be read after the wait. It registers nothing with
  // the task, so the thread that finishes it does not resume the routine.
  struct DoneWait final : Wait {
    explicit DoneWait(TaskType task) : task(std::move(task)) {}
    bool readyAtOnce() override { return task.isDone(); }
    bool ready() override { return task.isDone(); }
    TaskType task;
  };
  DoneWait wait;
  RoutineRun* run;
  bool await_ready() { return wait.readyAtOnce(); }
  void await_suspend(std::coroutine_handle<> handle) { run->pauseFor(wait, handle); }
  // A failed task throws here, so its error surfaces at the co_await.
  auto await_resume() { return wait.task.get(); }
};

struct RoutineAwaiter;

struct Routine::promise_type {
  RoutineRun* run = nullptr;
  std::coroutine_handle<> awaiting;
  std::exception_ptr error;

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  // Suspends at the end instead of freeing the frame, since the outer routine still reads error
  // from this promise. The frame goes when its Routine is destroyed.
  auto final_suspend() noexcept {
    struct Final {
      bool await_ready() noexcept { return false; }
      std::coroutine_handle<> await_suspend(Handle handle) noexcept {
        auto next = handle.promise().awaiting;
        // Without an outer routine, the no-op handle gives control back to whoever resumed this
        // one.
        return next ? next : std::noop_coroutine();
      }
      void await_resume() noexcept {}
    };
    return Final{};
  }
  void return_void() {}
  void unhandled_exception() { error = std::current_exception(); }

  template <class Kind>
    requires std::derived_from<Kind, Wait>
  auto await_transform(Kind wait) {
    return WaitAwaiter<Kind>{std::move(wait), run};
  }
  auto await_transform(Tween tween) { return await_transform(ended(tween)); }
  auto await_transform(Sequence sequence) { return await_transform(ended(sequence)); }
  template <class TaskType>
    requires requires(TaskType task) { task.isDone(), task.get(); }
  auto await_transform(TaskType task) {
    return TaskAwaiter<TaskType>{typename TaskAwaiter<TaskType>::DoneWait(std::move(task)), run};
  }
  RoutineAwaiter await_transform(Routine routine);
};

/// Goes on inside another routine, and comes back with its exception if it ended with one.
struct RoutineAwaiter {
  Routine routine;
  Routine::Handle inner;
  RoutineRun* run;
  bool await_ready() { return false; }
  std::coroutine_handle<> await_suspend(std::coroutine_handle<> outer) {
    inner.promise().run = run;
    inner.promise().awaiting = outer;
    // Returning the handle starts the inner routine without nesting another resume on the call
    // stack.
    return inner;
  }
  void await_resume() {
    if (inner.promise().error) std::rethrow_exception(inner.promise().error);
  }
};

inline RoutineAwaiter Routine::promise_type::await_transform(Routine routine) {
  // Read before the move in the next line, which may leave the routine without its handle.
  Handle inner = routine._handle;
  return RoutineAwaiter{std::move(routine), inner, run};
}

inline Routine::~Routine() {
  if (_handle) _handle.destroy();
}
