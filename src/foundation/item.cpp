#include "foundation/item.h"

#include "foundation/game_util.h"

namespace {

bool holdsNothing(const Json& node) {
  return node.is_null() || node.is_discarded() || (node.is_string() && node.get_ref<const std::string&>().empty());
}

constexpr std::pair<ItemType, const char*> ShortNames[] = {
    {ItemType::None, "none"},
    {ItemType::Coin, "coin"},
    {ItemType::Energy, "energy"},
    {ItemType::Revive, "revive"},
    {ItemType::AddHole, "addhole"},
    {ItemType::Cleaner, "cleaner"},
    {ItemType::Hammer, "hammer"},
    {ItemType::Rocket, "rocket"},
    {ItemType::AddBox, "addbox"},
    {ItemType::Avatar, "avatar"},
    {ItemType::DoubleReward, "doublereward"},
    {ItemType::AvatarFrame, "avatarframe"},
    {ItemType::MergePiece, "mergepiece"},
    {ItemType::PinBall, "pinball"},
    {ItemType::Box, "box"},
    {ItemType::RemoveAds, "removeads"},
    {ItemType::UnlimitedEnergy, "unlimitedenergy"},
    {ItemType::Ad, "ad"},
    {ItemType::Dollar, "dollar"},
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

std::string Item::ToShortName() const {
  for (auto& [type, name] : ShortNames) {
    if (type == itemType) return name;
  }
  return std::to_string(int(itemType));
}

std::string Item::ToString() const { return GameUtil::getItemCountValue(itemType, itemCount, false); }
