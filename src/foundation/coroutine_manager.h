#pragma once

#include "engine/time/routine.h"
#include "foundation/singleton.h"
#include "foundation/time_helper.h"

/// Hosts routines that have no owner of their own, and makes the common ones. Each does nothing until it is started.
class CoroutineManager : public SingletonPersistent<CoroutineManager> {
 public:
  using Action = std::function<void()>;
  using Condition = std::function<bool()>;
  using Source = TimeHelper::Source;

  // --- not called by this game, but open to whoever builds on it ---
  /// An interrupt shortens the wait: the action still runs, at once.
  static Routine RunDelayedCoroutine(float delayInSeconds, Action action, Condition interruptCondition = {},
                                     Source deltaTimeFunction = {});
  static Routine RunDelayedInFramesCoroutine(Action action, int delayInFrames = 1);
  static Routine LerpCoroutine(std::function<void(float)> lerpAction, Action completedAction = {},
                               Condition interruptCondition = {}, Source deltaTimeFunction = {},
                               float durationInSeconds = 1, bool useFixedUpdate = false);
  static Routine WaitForSecondsCoroutine(float duration, Source deltaTimeFunction = {},
                                         Condition interruptCondition = {});
  static Routine WaitForFramesCoroutine(int delayInFrames = 1);
  static Routine RunInEveryUpdateForAWhileCoroutine(float duration, Action actionToRepeat, Action completedAction = {},
                                                    Condition interruptCondition = {}, Source deltaTimeFunction = {});
  static Routine RunPeriodicallyForAWhileCoroutine(float duration, float period, Action actionToRepeat,
                                                   float firstTimeDelay = 0, Action completedAction = {},
                                                   Condition interruptCondition = {}, Source deltaTimeFunction = {});
  static Routine RunForeverInEveryUpdateCoroutine(Action actionToRepeat, Action completedAction = {},
                                                  Condition interruptCondition = {});
};

/// Starts routines on their owner while it lives, else on the shared host.
struct CoroutineManagerExtensions {
  static RoutineHandle StartCoroutine(Routine routine, const Ref<Component>& owner = nullptr);
  static void StopCoroutine(RoutineHandle routine, const Ref<Component>& owner = nullptr);
};
