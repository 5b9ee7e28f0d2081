/*
 * Holds the single set of hooks, created on first use.
 */
#include "shop/shop_hooks.h"

ShopHooks& shopHooks() {
  static ShopHooks hooks;
  return hooks;
}
