#pragma once

#include <optional>
#include <string>
#include <vector>

#include "foundation/common_extension_methods.h"

/// Kinds of things that the economy moves.
enum class ItemType {
  None = -1,
  Coin = 1,
  Energy = 2,
  Revive = 10,
  AddHole = 11,
  Cleaner = 12,
  Hammer = 13,
  Rocket = 14,
  AddBox = 15,
  Avatar = 19,
  DoubleReward = 20,
  AvatarFrame = 21,
  MergePiece = 22,
  PinBall = 23,
  Box = 50,
  RemoveAds = 99,
  UnlimitedEnergy = 100,
  Ad = 200,
  Dollar = 300,
};
std::string itemTypeName(ItemType itemType);  ///< as written above; a number for a kind that is not there

/// A reward or a cost: what, how many, and which one for kinds that have ids.
struct Item {
  ItemType itemType = ItemType(0);
  int itemCount = 0;  ///< seconds for unlimited energy
  int itemId = 0;

  Item() = default;
  Item(ItemType itemType, int itemCount, int itemId = 0) : itemType(itemType), itemCount(itemCount), itemId(itemId) {}

  template <class F>
  void fields(F& f) {
    f("itemType", itemType), f("itemCount", itemCount), f("itemId", itemId);
  }
  bool operator==(const Item&) const = default;

  static std::optional<Item> Parse(const Json& node);
  static std::optional<Item> ParseShort(const Json& node);  ///< [type, count]
  Json ToJson() const;
  std::string ToString() const;
  static std::string countText(ItemType itemType, int64_t itemCount);

  // --- not called by this game, but open to whoever builds on it ---
  std::string ToShortName() const;
  static Item copyItem(const Item& item) { return item; }
  static std::vector<Item> copyItemList(const std::vector<Item>& items) { return items; }
  static std::vector<Item> copyItemArray(const std::vector<Item>& items) { return items; }
  bool IsUnlimitedItem() const { return false; }
  static std::string ShowName(int) { return {}; }
};

template <>
struct ArrayElementReader<Item> {
  static Item read(const Json& element, int) { return Item::Parse(element).value_or(Item()); }
};
