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

/// Everything that is told of a kind, in one row of `itemKind`. How it reaches the player stands in
/// `ProfileManager::addItem`. Whoever adds a kind is told by the compiler about both.
struct ItemKind {
  enum class Count { Times, Plain, Seconds, Hidden };  ///< how many there are: "x3", "3", as a time, or not at all
  const char* name = "";
  const char* icon = "";  ///< in the common atlas; some kinds have pictures of their own elsewhere
  Count count = Count::Times;
  bool isGift = false;  ///< something that any table may sell or give away
};
constexpr ItemKind itemKind(ItemType itemType) {
  using enum ItemType;
  using enum ItemKind::Count;
  switch (itemType) {
    case None:
      return {"None"};
    case Coin:
      return {"Coin", "reward_icon_coin", Plain, true};
    case Energy:
      return {"Energy", "reward_icon_energy", Times, true};
    case Revive:
      return {"Revive"};
    case AddHole:
      return {"AddHole", "reward_icon_freeze", Times, true};
    case Cleaner:
      return {"Cleaner", "reward_icon_cleaner", Times, true};
    case Hammer:
      return {"Hammer", "reward_icon_hammer", Times, true};
    case Rocket:
      return {"Rocket", "reward_icon_rocket"};  // no level has a place for it yet
    case AddBox:
      return {"AddBox"};
    case Avatar:
      return {"Avatar", "", Hidden, true};
    case DoubleReward:
      return {"DoubleReward"};
    case AvatarFrame:
      return {"AvatarFrame", "", Hidden, true};
    case MergePiece:
      return {"MergePiece", "", Plain};  // only the merge event's own tables know its pieces
    case PinBall:
      return {"PinBall", "reward_icon_pinball", Times, true};
    case Box:
      return {"Box", "reward_icon_treasurebox"};
    case RemoveAds:
      return {"RemoveAds", "reward_icon_remove_ads", Hidden};  // only a purchase switches them off
    case UnlimitedEnergy:
      return {"UnlimitedEnergy", "reward_icon_unlimited_energy", Seconds, true};
    case Ad:
      return {"Ad"};
    case Dollar:
      return {"Dollar"};
  }
  return {};  // a number in a table that is no kind
}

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

/// Items that a row names one by one, as "item1", "item2" and on. An empty one is none.
template <class F>
void itemsByName(F& f, std::initializer_list<const char*> names, std::vector<Item>& items) {
  auto add = [&](const Item& item) {
    if (item != Item()) items.push_back(item);
  };
  for (const char* name : names) f.property(name, [] { return Item(); }, add);
}

template <>
struct ArrayElementReader<Item> {
  static Item read(const Json& element, int) { return Item::Parse(element).value_or(Item()); }
};
