/*
 * Builds coroutines that wait, repeat or interpolate by adding up time once per frame or fixed
 * step, and starts them on an owner or the shared host. Larger ones await smaller ones: a delayed
 * action is a wait and then a call, and the periodic routine awaits a per-frame routine for each
 * period. Interrupt conditions are polled when a routine resumes, and whether the completing
 * action still runs after an interrupt differs between them.
 */
#include "foundation/coroutine_manager.h"

#include "engine/time/clock.h"
#include "foundation/config.h"
#include "foundation/time_helper.h"
#include "foundation/zorbel_logger.h"

namespace {

using Action = CoroutineManager::Action;
using Condition = CoroutineManager::Condition;
using Source = CoroutineManager::Source;

float delta(const Source& source) { return source ? source() : TimeHelper::DeltaTimeFunc()(); }
// Without a condition nothing is ever interrupted.
bool holds(const Condition& condition) { return condition && condition(); }
void runIfGiven(const Action& action) {
  if (action) action();
}

}  // namespace

// The frame in which a wait begins counts with its own time.

Routine CoroutineManager::WaitForSecondsCoroutine(float duration, Source deltaTimeFunction,
                                                  Condition interruptCondition) {
  float time = 0;
  // The test comes after the wait, so even a duration of zero takes one frame. At 0.02 seconds a
  // frame, 0.05 seconds take three.
  do {
    time += delta(deltaTimeFunction);
    if (holds(interruptCondition)) co_return;
    co_await nextFrame();
  } while (time < duration);
}

Routine CoroutineManager::RunDelayedCoroutine(float delayInSeconds, Action action, Condition interruptCondition,
                                              Source deltaTimeFunction) {
  co_await WaitForSecondsCoroutine(delayInSeconds, deltaTimeFunction, interruptCondition);
  runIfGiven(action);
}

Routine CoroutineManager::WaitForFramesCoroutine(int delayInFrames) {
  // Zero or a negative number awaits no frame.
  for (int frame = 0; frame < delayInFrames; ++frame) co_await nextFrame();
}

Routine CoroutineManager::RunDelayedInFramesCoroutine(Action action, int delayInFrames) {
  co_await WaitForFramesCoroutine(delayInFrames);
  runIfGiven(action);
}

Routine CoroutineManager::LerpCoroutine(std::function<void(float)> lerpAction, Action completedAction,
                                        Condition interruptCondition, Source deltaTimeFunction, float durationInSeconds,
                                        bool useFixedUpdate) {
  if (!lerpAction) {
    ZorbelLogger::LogError("LerpCoroutine --> lerpAction cannot be null!");
    co_return;
  }
  // A source that the caller gave stays in use even with fixed steps.
  if (!deltaTimeFunction && useFixedUpdate) deltaTimeFunction = TimeHelper::FixedDeltaTimeFunc();
  // With a duration of 1 and steps of 0.25 the action gets 0, 0.25, 0.5 and 0.75, then exactly 1
  // after the loop, so an overshoot is never handed over. A duration of zero or less skips the
  // loop and with it the division.
  for (float value = 0; durationInSeconds > 0 && value < 1;) {
    if (holds(interruptCondition)) {
      // An interrupt still completes, but leaves the value where it was, without the final 1.
      runIfGiven(completedAction);
      co_return;
    }
    lerpAction(value);
    value += delta(deltaTimeFunction) / durationInSeconds;
    if (useFixedUpdate) {
      co_await nextStep();
    } else {
      co_await nextFrame();
    }
  }
  lerpAction(1);
  runIfGiven(completedAction);
}

Routine CoroutineManager::RunInEveryUpdateForAWhileCoroutine(float duration, Action actionToRepeat,
                                                             Action completedAction, Condition interruptCondition,
                                                             Source deltaTimeFunction) {
  float time = 0;
  do {
    time += delta(deltaTimeFunction);
    // Unlike in `LerpCoroutine`, an interrupt here drops `completedAction` too.
    if (holds(interruptCondition)) co_return;
    runIfGiven(actionToRepeat);
    co_await nextFrame();
  } while (time < duration);
  runIfGiven(completedAction);
}

Routine CoroutineManager::RunForeverInEveryUpdateCoroutine(Action actionToRepeat, Action completedAction,
                                                           Condition interruptCondition) {
  // The interrupt is the only regular way out, so `completedAction` runs after it and, without a
  // condition, never.
  while (!holds(interruptCondition)) {
    runIfGiven(actionToRepeat);
    co_await nextFrame();
  }
  runIfGiven(completedAction);
}

Routine CoroutineManager::RunPeriodicallyForAWhileCoroutine(float duration, float period, Action actionToRepeat,
                                                            float firstTimeDelay, Action completedAction,
                                                            Condition interruptCondition, Source deltaTimeFunction) {
  if (firstTimeDelay > 0) co_await WaitForSecondsCoroutine(period, deltaTimeFunction, interruptCondition);
  float elapsed = 0;
  while (true) {
    runIfGiven(actionToRepeat);
    if (holds(interruptCondition)) co_return;
    // Waits one period while the lambda adds to `elapsed`, which lives in this suspended routine
    // and may be captured by reference. The source is read twice a frame, for the period and for
    // the total, so it must answer the same both times. A duration of 3, a period of 1 and steps
    // of 0.5 run the action at 0, 1 and 2, not at 3.
    co_await RunInEveryUpdateForAWhileCoroutine(
        period, [&] { elapsed += delta(deltaTimeFunction); }, {},
        [&] { return elapsed >= duration || holds(interruptCondition); }, deltaTimeFunction);
    if (elapsed >= duration) break;
  }
  runIfGiven(completedAction);
}

RoutineHandle CoroutineManagerExtensions::StartCoroutine(Routine routine, const Ref<Component>& owner) {
  if (owner) return run(owner, std::move(routine));
  auto host = CoroutineManager::Instance();
  // Without a host the routine is dropped unstarted and the caller gets an empty handle.
  return host ? run(host, std::move(routine)) : RoutineHandle();
}

void CoroutineManagerExtensions::StopCoroutine(RoutineHandle routine, const Ref<Component>&) { routine.stop(); }
