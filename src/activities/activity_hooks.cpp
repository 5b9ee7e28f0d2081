/*
 * Hands out the one set of hooks, made at first use.
 */
#include "activities/activity_hooks.h"

ActivityHooks& activityHooks() {
  static ActivityHooks hooks;
  return hooks;
}
