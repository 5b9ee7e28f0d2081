/*
 * Keeps one set of hooks, built on the first call.
 */
#include "backend/backend_hooks.h"

BackendHooks& backendHooks() {
  static BackendHooks hooks;
  return hooks;
}
