/*
 * Sorts products by words in their keys and answers whether one can be sold now. Keys and full
 * store ids differ by a fixed prefix, which two functions here add and take off. For products of
 * timed events the answer comes from a shared table of callbacks, filled elsewhere; two offers
 * with an end of their own are checked against the clock.
 */
#include "shop/product_families.h"

#include "engine/frame/frame.h"
#include "engine/lifetime/world_value.h"
#include "foundation/config.h"
#include "foundation/time_util.h"
#include "shop/offers.h"
#include "shop/store_manager.h"

ProductFamily familyOf(const std::string& productKey) {
  // The first word that the key contains decides: some contain others.
  static constexpr std::pair<const char*, ProductFamily> Words[] = {{"noadsbundle", ProductFamily::NoAdsBundle},
                                                                    {"noads", ProductFamily::NoAds},
                                                                    {"mergepass", ProductFamily::MergePass},
                                                                    {"pass", ProductFamily::Pass},
                                                                    {"vip", ProductFamily::Vip},
                                                                    {"endlesstier", ProductFamily::EndlessTier},
                                                                    {"mergetier", ProductFamily::MergeTier},
                                                                    {"pinball", ProductFamily::Pinballs}};
  // The order of the table matters: "noadsbundle" also contains "noads", and "mergepass" also
  // contains "pass". With the shorter word first, a bundle would count as plain NoAds and lose its
  // items.
  for (auto [word, family] : Words) {
    if (productKey.find(word) != std::string::npos) return family;
  }
  return ProductFamily::Pack;
}

static const std::string Prefix = Config::productNamePre + std::string(".");

std::string productKeyOf(const std::string& productId) {
  // A string without the prefix comes back unchanged, so a key may be passed here as well as an
  // id.
  return productId.starts_with(Prefix) ? productId.substr(Prefix.size()) : productId;
}
std::string productIdOf(const std::string& productKey) { return Prefix + productKey; }

std::map<ProductFamily, EventProducts>& eventProducts() {
  static WorldValue<std::map<ProductFamily, EventProducts>> products;
  return products;
}

bool isOnOffer(const std::string& productKey) {
  const ProductFamily family = familyOf(productKey);
  switch (family) {
    case ProductFamily::MergePass:
    case ProductFamily::Pass:
    case ProductFamily::EndlessTier:
    case ProductFamily::MergeTier:
    case ProductFamily::Pinballs: {
      // Looking up a family that has no entry creates an empty one. Its isOffered is empty too, so
      // the answer is false, as for an event that isn't running.
      const EventProducts& event = eventProducts()[family];
      return event.isOffered && event.isOffered(productKey);
    }
    // These have no end of their own and fall through to true; whether the player already has them
    // is not asked here.
    case ProductFamily::NoAdsBundle:
    case ProductFamily::NoAds:
    case ProductFamily::Vip:
      break;
    case ProductFamily::Pack: {
      const int64_t now = TimeUtil::getTimeStamp();
      // The word is searched for, not compared, so that each key containing it shares the one end
      // time. A pack that matches neither line is on offer without a limit.
      if (productKey.find("1plus2pack") != std::string::npos) return now < StoreManager::Instance().comboOfferEnd();
      if (productKey == WorldCupOfferController::ProductKey) return WorldCupOfferController::window(now).end > 0;
    }
  }
  return true;
}

void showPassReward() {
  const EventProducts& pass = eventProducts()[ProductFamily::Pass];
  if (pass.showReward) pass.showReward();
}
