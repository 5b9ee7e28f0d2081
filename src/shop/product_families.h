#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/object/object.h"

class UIPopupBase;

/// What a bought product does, told by its key alone: the application's name may hold any of these words.
enum class ProductFamily { NoAdsBundle, NoAds, MergePass, Pass, Vip, EndlessTier, MergeTier, Pack };
ProductFamily familyOf(const std::string& productKey);

/// The last part of a product's full id: the name by which the game knows it.
std::string productKeyOf(const std::string& productId);
/// The full id, as the store knows it.
std::string productIdOf(const std::string& productKey);

/// What a timed event does about the products that it sells. Events stand above the shop, so `game/join_rooms.cpp`
/// fills the table. A family without an entry is an event that isn't running: it offers nothing, and nothing is
/// granted.
struct EventProducts {
  enum class Grant { NotRunning, Granted, GrantedBefore };
  std::function<bool()> isOffered;
  std::function<Grant()> grant;       ///< passes: it is the player's, on disk, when this returns
  std::function<void()> celebrate;    ///< passes: after everybody has heard of it
  std::function<bool()> isPopupOpen;  ///< tiers: the open popup gives the goods when it hears of the purchase
  /// Passes: a bar for the foot of a popup, and how the shop opens the offer.
  std::function<Ref<Object>(Object& parent, UIPopupBase& popup, const std::string& place)> createBottomView;
  std::function<void(const std::string& place)> openOffer;
  std::function<void()> showReward;  ///< passes: what the paid side gives at once
};
std::map<ProductFamily, EventProducts>& eventProducts();

/// After the battle pass was bought in a popup or in the shop.
void showPassReward();
