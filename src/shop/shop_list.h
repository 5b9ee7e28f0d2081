#pragma once

#include <string>
#include <vector>

/// What a cell of the shop's list looks like.
enum class ShopCellKind { Pass, NoAdsPack, FirstPack, Pack, NoAds, Item, More };

struct ShopCell {
  ShopCellKind kind;
  std::string productKey;
  bool operator==(const ShopCell&) const = default;
};

/// What decides about the list.
struct ShopSituation {
  bool more = false;  ///< the player wants to see everything
  bool hasPaid = false;
  bool offersPass = false, offersNoAds = false, offersFirstPack = false, offersVideoCoins = false;
};

/// The shop from top to bottom: a short choice, or all there is.
std::vector<ShopCell> shopCells(const ShopSituation& situation);
