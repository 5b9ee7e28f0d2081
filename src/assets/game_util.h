#pragma once

#include "engine/drawing/sprite.h"
#include "engine/lifetime/world_value.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "foundation/item.h"

/// What a store row says of a price; the store table's row is one.
struct PricedItem {
  std::string id;
  ItemType itemType = ItemType(0);
  int price = 0;  ///< cents for dollars
};

/// Icons and texts of items, lists of rewards, prices, and a few small movements.
class GameUtil {
 public:
  /// Name of an item's picture in the common atlas; empty when it has none there.
  static std::string itemIcon(ItemType itemType);
  static std::shared_ptr<const Sprite> getItemSprite(ItemType itemType, const std::string& suffix = {}, int itemId = 0);
  static std::string getItemCountValue(ItemType itemType, int64_t itemCount, bool = false) {
    return Item::countText(itemType, itemCount);
  }
  /// Adds counts of the same kind; the first list's own items end with the sums.
  static std::vector<Item> mergeItems(std::vector<Item>& originItems, const std::vector<Item>& newItems);
  static std::vector<Item> mergeItems(const std::vector<Item>& originItems);

  /// The picture of a piece of the merge event that runs; the program joins it.
  static inline WorldValue<std::function<std::shared_ptr<const Sprite>(int itemId)>> mergePiece;
  static inline WorldValue<std::map<std::string, std::string>>
      localizedPrices;  ///< by full product id, as the store tells them

  static void refreshLocalizedPrice(Label& priceLabel, const PricedItem* storeItem);
  static std::string getPrice(const PricedItem* storeItem);
  static void showOriginPrice(const std::string& priceText, float cent, Label& originLabel, int discountPercent);

  static void swingAnim(const Ref<Object>& node);
  static void breathAnim(const Ref<Label>& label);
  static void ChangeLayer(Object& node, int layer);
  static float getDiffPercentTime(float nowPercent, float lastPercent);
  static std::vector<glm::vec3> GetBurstCoordinates(int n, glm::vec3 startPos, float radiusMin, float radiusMax,
                                                    float angleMin, float angleMax, float maxJitter);

  // --- not called by this game, but open to whoever builds on it ---
  static std::vector<Item> copyItems(const std::vector<Item>& src);
  static void jumpAnim(const Ref<Object>& node);
  static void ChangeParticleOrderInLayer(Object& node, int order);
  static void ChangeParticleColor(Object& node, const Colour& colour);
};
