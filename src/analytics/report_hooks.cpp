/*
 * Keeps the one set of hooks that all callers share, built with its default answers on the first
 * call.
 */
#include "analytics/report_hooks.h"

ReportHooks& reportHooks() {
  static ReportHooks hooks;
  return hooks;
}
