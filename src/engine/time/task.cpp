/*
 * Ends a task once, under a mutex, and tells those who wait or follow. The lock goes from begin
 * through the storing of the value to end, so nobody sees the task done before its value is there.
 */
#include "engine/time/task.h"

#include "engine/log/log.h"

namespace {
thread_local bool mayWait = true;
}

TaskState::Lock TaskState::begin() {
  Lock lock(_mutex);
  // An empty lock tests as false, which turns a second setter away.
  return _done ? Lock() : std::move(lock);
}

void TaskState::end(Lock lock, std::exception_ptr error) {
  _error = std::move(error);
  _done = true;
  // Followers are called without the lock, as one that asks this task anything would lock the
  // mutex again on the same thread.
  const auto followers = std::move(_followers);
  lock.unlock();
  _changed.notify_all();
  for (const auto& call : followers) guarded("what follows a task", call);
}

bool TaskState::isDone() const {
  std::lock_guard lock(_mutex);
  return _done;
}

bool TaskState::hasFailed() const {
  std::lock_guard lock(_mutex);
  return _error != nullptr;
}

void TaskState::forbidWaitingHere() { mayWait = false; }

void TaskState::wait() const {
  Lock lock(_mutex);
  if (!_done && !mayWait) throw std::logic_error("A task can't be waited for on the thread that finishes it");
  _changed.wait(lock, [&] { return _done; });
}

TaskState::Lock TaskState::sound() const {
  Lock lock(_mutex);
  if (_error) std::rethrow_exception(_error);
  return lock;
}

void TaskState::onFinished(std::function<void()> call) {
  {
    std::lock_guard lock(_mutex);
    // Tested and stored under one lock, so no follower can slip in after end has collected them.
    if (!_done) return _followers.push_back(std::move(call));
  }
  guarded("what follows a task", call);
}
