/*
 * Turns JSON nodes into items, and items back into JSON or text. The row that `itemKind` gives for
 * a type decides both its name and the form of its count.
 */
#include "foundation/item.h"

#include "engine/format/format.h"
#include "foundation/time_util.h"

namespace {

bool holdsNothing(const Json& node) {
  return node.is_null() || node.is_discarded() || (node.is_string() && node.get_ref<const std::string&>().empty());
}

}  // namespace

std::optional<Item> Item::Parse(const Json& node) {
  if (holdsNothing(node)) return {};
  return Item(ItemType(readInteger(node, "itemType")), int(readInteger(node, "itemCount")),
              int(readInteger(node, "itemId")));
}

std::optional<Item> Item::ParseShort(const Json& node) {
  if (holdsNothing(node)) return {};
  // A short array is filled up with zeros: [1, 50] gives 50 coins, [1] gives a coin item with
  // count 0.
  auto at = [&](size_t index) { return node.is_array() && index < node.size() ? int(toInteger(node[index])) : 0; };
  return Item(ItemType(at(0)), at(1));
}

Json Item::ToJson() const { return {{"itemType", int(itemType)}, {"itemCount", itemCount}}; }

std::string itemTypeName(ItemType itemType) {
  const std::string name = itemKind(itemType).name;
  // Type 0 has no row and so no name, which makes its text "0".
  return name.empty() ? std::to_string(int(itemType)) : name;
}

std::string Item::ToShortName() const { return lowerCase(itemTypeName(itemType)); }

std::string Item::countText(ItemType itemType, int64_t itemCount) {
  switch (itemKind(itemType).count) {
    case ItemKind::Count::Plain:
      return std::to_string(itemCount);
    case ItemKind::Count::Seconds:
      return TimeUtil::getFormatTimeStr(itemCount);
    case ItemKind::Count::Hidden:
      return {};
    case ItemKind::Count::Times:
      break;
  }
  // Reached by `Times` alone, which is also the default for numbers that are no kind: 3 becomes
  // "x3".
  return format("x{0}", itemCount);
}

std::string Item::ToString() const { return countText(itemType, itemCount); }
