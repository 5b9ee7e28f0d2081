#include "shop/shop_hooks.h"

#include "foundation/config.h"

ShopHooks& shopHooks() {
  static ShopHooks hooks;
  return hooks;
}

std::string productKeyOf(const std::string& productId) {
  std::string prefix = Config::productNamePre + std::string(".");
  return productId.starts_with(prefix) ? productId.substr(prefix.size()) : productId;
}
