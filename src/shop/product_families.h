#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/object/object.h"

class UIPopupBase;

/// What a bought product does, told by its key alone: the application's name may hold any of these words.
enum class ProductFamily { NoAdsBundle, NoAds, MergePass, Pass, Vip, EndlessTier, MergeTier, Pinballs, Pack };
ProductFamily familyOf(const std::string& productKey);

/// The last part of a product's full id: the name by which the game knows it.
std::string productKeyOf(const std::string& productId);
/// The full id, as the store knows it.
std::string productIdOf(const std::string& productKey);

/// What a timed event does about the products that it sells. Events stand above the shop, so `game/join_rooms.cpp`
/// fills the table. A family without an entry is an event that isn't running: it offers nothing, and what was paid for
/// waits until it runs.
struct EventProducts {
  enum class Grant { NotRunning, Granted, GrantedBefore };
  std::function<bool(const std::string& productKey)> isOffered;  ///< at this moment, to this player
  std::function<Grant()> grant;     ///< passes: it is the player's, on disk, when this returns
  std::function<void()> celebrate;  ///< passes: after everybody has heard of it
  /// Tiers: whether an open popup gives the goods when it hears of the purchase.
  std::function<bool(const std::string& productId)> isGivenByPopup;
  /// Passes: a bar for the foot of a popup, and how the shop opens the offer.
  std::function<Ref<Object>(Object& parent, UIPopupBase& popup, const std::string& place)> createBottomView;
  std::function<void(const std::string& place)> openOffer;
  std::function<void()> showReward;  ///< passes: what the paid side gives at once
};
std::map<ProductFamily, EventProducts>& eventProducts();

/// The question at the shop's door, asked when a price is shown and again when it is taken: what an event sells is sold
/// only while the event runs and the player can still use it, and an offer for a while only until its end.
bool isOnOffer(const std::string& productKey);

/// After the battle pass was bought in a popup or in the shop.
void showPassReward();
