#include "foundation/item.h"

#include "engine/format/format.h"
#include "foundation/time_util.h"

namespace {

bool holdsNothing(const Json& node) {
  return node.is_null() || node.is_discarded() || (node.is_string() && node.get_ref<const std::string&>().empty());
}

constexpr std::pair<ItemType, const char*> Names[] = {
    {ItemType::None, "None"},
    {ItemType::Coin, "Coin"},
    {ItemType::Energy, "Energy"},
    {ItemType::Revive, "Revive"},
    {ItemType::AddHole, "AddHole"},
    {ItemType::Cleaner, "Cleaner"},
    {ItemType::Hammer, "Hammer"},
    {ItemType::Rocket, "Rocket"},
    {ItemType::AddBox, "AddBox"},
    {ItemType::Avatar, "Avatar"},
    {ItemType::DoubleReward, "DoubleReward"},
    {ItemType::AvatarFrame, "AvatarFrame"},
    {ItemType::MergePiece, "MergePiece"},
    {ItemType::PinBall, "PinBall"},
    {ItemType::Box, "Box"},
    {ItemType::RemoveAds, "RemoveAds"},
    {ItemType::UnlimitedEnergy, "UnlimitedEnergy"},
    {ItemType::Ad, "Ad"},
    {ItemType::Dollar, "Dollar"},
};

}  // namespace

std::optional<Item> Item::Parse(const Json& node) {
  if (holdsNothing(node)) return {};
  return Item(ItemType(readInteger(node, "itemType")), int(readInteger(node, "itemCount")),
              int(readInteger(node, "itemId")));
}

std::optional<Item> Item::ParseShort(const Json& node) {
  if (holdsNothing(node)) return {};
  auto at = [&](size_t index) { return node.is_array() && index < node.size() ? int(toInteger(node[index])) : 0; };
  return Item(ItemType(at(0)), at(1));
}

Json Item::ToJson() const { return {{"itemType", int(itemType)}, {"itemCount", itemCount}}; }

std::string itemTypeName(ItemType itemType) {
  for (auto& [type, name] : Names) {
    if (type == itemType) return name;
  }
  return std::to_string(int(itemType));
}

std::string Item::ToShortName() const { return lowerCase(itemTypeName(itemType)); }

std::string Item::countText(ItemType itemType, int64_t itemCount) {
  switch (itemType) {
    case ItemType::Coin:
    case ItemType::MergePiece:
      return std::to_string(itemCount);
    case ItemType::Avatar:
    case ItemType::AvatarFrame:
    case ItemType::RemoveAds:
      return {};
    case ItemType::UnlimitedEnergy:
      return TimeUtil::getFormatTimeStr(itemCount);
    default:
      return format("x{0}", itemCount);
  }
}

std::string Item::ToString() const { return countText(itemType, itemCount); }
