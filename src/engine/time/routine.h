#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

#include "engine/object/reference.h"
#include "engine/time/tween.h"

/// What the game does over time, told from top to bottom. A coroutine that waits for frames, seconds, conditions,
/// movements, tasks and other routines. It runs only when it is handed to `run` or awaited, and ends with its owner.
/// Never make a lambda with captures a routine: pass values as parameters.
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, {})) {}
  Routine& operator=(Routine&& other) noexcept { return std::swap(_handle, other._handle), *this; }
  ~Routine();

 private:
  friend struct promise_type;
  friend class Routines;
  explicit Routine(Handle handle) : _handle(handle) {}
  Handle _handle;
};

/// The whole of one running routine, with those that it waits for.
struct RoutineRun;

/// A handle to a running routine.
class RoutineHandle {
 public:
  void stop();
  bool isRunning() const;

 private:
  friend class Routines;
  std::weak_ptr<RoutineRun> _run;
};

/// Starts a routine. Its first stretch runs inside the call; it ends when `owner` does.
RoutineHandle run(const Ref<Referable>& owner, Routine routine);
/// Without an owner it runs to its end.
RoutineHandle run(Routine routine);

/// Which stage of a frame goes on with a waiting routine.
enum class Moment { Frame, Step, FrameEnd };

/// What a routine waits for. Each frame, at its moment, `ready` is asked until it says yes.
/// All waits begin to count with the next frame.
class Wait {
 public:
  explicit Wait(Moment moment = Moment::Frame) : moment(moment) {}
  virtual ~Wait() = default;
  virtual bool readyAtOnce() { return false; }  ///< then the routine does not pause at all
  virtual bool ready() { return true; }
  Moment moment;
};

inline Wait nextFrame() { return Wait(Moment::Frame); }
inline Wait nextStep() { return Wait(Moment::Step); }
inline Wait frameEnd() { return Wait(Moment::FrameEnd); }  ///< layout and picture are final

class SecondsWait final : public Wait {
 public:
  SecondsWait(double seconds, bool real) : _left(seconds), _real(real) {}
  bool ready() override;

 private:
  double _left;
  bool _real;
};
inline SecondsWait seconds(double seconds) { return SecondsWait(seconds, false); }
inline SecondsWait realSeconds(double seconds) { return SecondsWait(seconds, true); }

template <class Condition>
class ConditionWait final : public Wait {
 public:
  explicit ConditionWait(Condition condition) : _condition(std::move(condition)) {}
  bool readyAtOnce() override { return _condition(); }
  bool ready() override { return _condition(); }

 private:
  Condition _condition;
};
/// Goes on at once when the condition already holds, else in the first frame in which it does.
template <class Condition>
ConditionWait<Condition> until(Condition condition) {
  return ConditionWait<Condition>(std::move(condition));
}
/// Goes on when the movement ends, is killed or loses its object. `co_await tween` is the same.
inline auto ended(Tween tween) {
  return until([tween] { return !tween.isRunning(); });
}
inline auto ended(Sequence sequence) {
  return until([sequence] { return !sequence.isRunning(); });
}

/// All running routines; the frame goes on with them at their moments.
void runRoutines(Moment moment);
void clearRoutines();
size_t countRoutines();

#include "engine/time/routine_promise.h"
