/*
 * Turns the player's situation into the ordered list of shop cells, with no state and no look at
 * the profile, so equal input gives an equal list.
 */
#include "shop/shop_list.h"

std::vector<ShopCell> shopCells(const ShopSituation& now) {
  std::vector<ShopCell> cells;
  auto add = [&](ShopCellKind kind, const char* key) { cells.push_back({kind, key}); };
  auto bundles = [&](std::initializer_list<const char*> keys) {
    for (const char* key : keys) add(ShopCellKind::Pack, key);
  };

  // In the short list only payers see the pass.
  const bool pass = now.offersPass && (now.more || now.hasPaid);
  if (pass) add(ShopCellKind::Pass, "pass");
  if (now.offersNoAds) add(ShopCellKind::NoAdsPack, "noadsbundle");
  if (now.offersFirstPack) add(ShopCellKind::FirstPack, "firstpurchase");

  if (now.more) {
    bundles({"bundle0", "bundle1", "bundle2", "bundle3", "bundle4", "bundle5"});
    if (now.offersNoAds) add(ShopCellKind::NoAds, "noads2");
  } else if (!now.hasPaid) {
    // The short list adds bundles to make up for missing offers. A non-payer gets one if the
    // no-ads pack is gone. A payer gets none with both pass and no-ads pack, "bundle1" with just
    // one of them, and two with neither.
    if (!now.offersNoAds) bundles({"bundle2"});
  } else if (pass != now.offersNoAds) {
    bundles({"bundle1"});
  } else if (!pass) {
    bundles({"bundle2", "bundle1"});
  }

  if (now.offersVideoCoins) add(ShopCellKind::Item, "videocoin");
  for (const char* key : {"coins1", "coins2"}) add(ShopCellKind::Item, key);
  // The short list ends with the "more" cell, whose empty key is how its button is told apart.
  if (!now.more) return add(ShopCellKind::More, ""), cells;
  for (const char* key : {"coins3", "coins4", "coins5", "coins6"}) add(ShopCellKind::Item, key);
  return cells;
}
