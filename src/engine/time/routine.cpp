/*
 * Starts routines, resumes them when their wait is over, and frees them. `start` runs the first
 * stretch at once and lists the routine only if it then still waits; `runRoutines` asks the waits
 * of one moment and goes on with those that are ready. The list owns the runs, while handles only
 * watch them. A coroutine is never destroyed while it is active: it is marked as stopped, and
 * freed once control has come back from it.
 */
#include "engine/time/routine.h"

#include <vector>

#include "engine/log/log.h"
#include "engine/object/who.h"
#include "engine/time/clock.h"

namespace {

std::vector<std::shared_ptr<RoutineRun>> runs;  // oldest first

/// Gives the coroutine and all that it waits for back, unless it is running further up this very call.
bool release(RoutineRun& run) {
  if (run.active) return false;
  // The handle is emptied first, so that a `stop` called by a destructor inside the coroutine
  // finds nothing left to destroy.
  if (run.top) std::exchange(run.top, {}).destroy();
  return true;
}

void goOn(RoutineRun& run) {
  run.waiting = nullptr;
  run.active = true;
  // Resumes the deepest coroutine directly, not the outer ones that wait for it.
  std::exchange(run.innermost, {}).resume();
  run.active = false;
  if (!run.top.done()) return;
  run.stopped = true;
  if (auto error = run.top.promise().error) {
    guarded(Whose{"routine", run.owner}, [&] { std::rethrow_exception(error); });
  }
}

}  // namespace

void RoutineRun::pauseFor(Wait& wait, std::coroutine_handle<> handle) {
  // Only the address is kept: the wait must live until the routine goes on.
  waiting = &wait;
  innermost = handle;
  waitingSince = gameClock().frame();
}

bool SecondsWait::ready() {
  constexpr double Rounding = 1e-9;
  _left -= _real ? gameClock().unscaledFrameTime() : gameClock().frameTime();
  return _left <= Rounding;
}

class Routines {
 public:
  static RoutineHandle start(Routine routine, const Ref<Referable>* owner) {
    auto run = std::make_shared<RoutineRun>();
    run->top = std::exchange(routine._handle, {});
    run->top.promise().run = run.get();
    run->innermost = run->top;
    run->owned = owner != nullptr;
    if (owner) run->owner = *owner;
    RoutineHandle handle;
    handle._run = run;
    if (!run->isOver()) goOn(*run);
    if (run->isOver()) {
      release(*run);
    } else {
      runs.push_back(std::move(run));
    }
    return handle;
  }
};

RoutineHandle run(const Ref<Referable>& owner, Routine routine) { return Routines::start(std::move(routine), &owner); }
RoutineHandle run(Routine routine) { return Routines::start(std::move(routine), nullptr); }

void RoutineHandle::stop() {
  auto run = _run.lock();
  if (!run) return;
  run->stopped = true;
  release(*run);
}

bool RoutineHandle::isRunning() const {
  auto run = _run.lock();
  return run && !run->isOver();
}

void runRoutines(Moment moment) {
  const uint64_t frame = gameClock().frame();
  const size_t count = runs.size();  // what starts meanwhile waits for the next frame anyway
  for (size_t i = 0; i < count; ++i) {
    // A copy of the pointer, since a routine started meanwhile can make the list grow and move its
    // elements.
    auto run = runs[i];
    if (run->isOver()) {
      release(*run);
      continue;
    }
    // A wait for a step or the frame's end may fall into the frame in which it began.
    bool due = run->waiting && run->waiting->moment == moment && (moment != Moment::Frame || run->waitingSince < frame);
    if (!due || run->active) continue;
    bool ready = false;
    // A condition that throws leaves `ready` false, so the routine goes on waiting.
    guarded(Whose{"routine's condition", run->owner}, [&] { ready = run->waiting->ready(); });
    if (ready) goOn(*run);
    if (run->isOver()) release(*run);
  }
  std::erase_if(runs, [](const auto& run) { return run->isOver() && !run->top; });
}

void clearRoutines() {
  // The list is emptied first, so that destructors which start or stop routines cannot disturb
  // this loop.
  for (auto& run : std::exchange(runs, {})) run->stopped = true, release(*run);
}

size_t countRoutines() {
  return std::count_if(runs.begin(), runs.end(), [](const auto& run) { return !run->isOver(); });
}
