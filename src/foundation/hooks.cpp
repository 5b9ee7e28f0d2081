/*
 * Holds the one table of callbacks, built with its defaults on first use.
 */
#include "foundation/hooks.h"

FoundationHooks& foundationHooks() {
  static FoundationHooks hooks;
  return hooks;
}
