/*
 * Helps screens with item pictures, reward lists, prices, small tweens and points for bursts. Most
 * helpers stand alone; prices form a chain in which getPrice chooses the text and
 * refreshLocalizedPrice puts it on a label. The mergePiece callback and the localizedPrices map
 * are shared and filled from elsewhere; without them there is no merge picture, and prices appear
 * in dollars.
 */
#include "assets/game_util.h"
#include "assets/atlas_loader.h"

#include <cmath>

#include "assets/font_loader.h"
#include "assets/price_text.h"
#include "engine/canvas/fade.h"
#include "engine/drawing/particles.h"
#include "foundation/util.h"

std::string GameUtil::itemIcon(ItemType itemType) { return itemKind(itemType).icon; }

std::shared_ptr<const Sprite> GameUtil::getItemSprite(ItemType itemType, const std::string& suffix, int itemId) {
  auto find = [](const char* atlasName, const std::string& name) {
    auto atlas = AtlasLoader::Instance()->GetAtlas(atlasName);
    return atlas ? atlas->find(name) : nullptr;
  };
  // Merge pieces and avatars are told apart by itemId and ignore the suffix; the remaining types
  // use icon name plus suffix and ignore itemId.
  if (itemType == ItemType::MergePiece) return mergePiece ? mergePiece(itemId) : nullptr;
  if (itemType == ItemType::Avatar) return find(AtlasLoader::AtlasName::Avatar, format("avatar{0}", itemId));
  if (itemType == ItemType::AvatarFrame) return find(AtlasLoader::AtlasName::Avatar, format("avatar_frame{0}", itemId));
  return find(AtlasLoader::AtlasName::Common, itemIcon(itemType) + suffix);
}

namespace {

/// Adds to the count of the same thing, or puts it behind the others.
void addTo(std::vector<Item>& items, const Item& item) {
  auto same = std::find_if(items.begin(), items.end(), [&](const Item& other) {
    return other.itemType == item.itemType && other.itemId == item.itemId;
  });
  if (same == items.end()) {
    items.push_back(item);
  } else {
    same->itemCount += item.itemCount;
  }
}

}  // namespace

std::vector<Item> GameUtil::mergeItems(std::vector<Item>& originItems, const std::vector<Item>& newItems) {
  // addTo raises counts in place and puts new kinds at the end, so the first entries of the result
  // still line up with the caller's list and can be copied back. Hammer 2 merged with Hammer 3 and
  // Rocket 1 returns Hammer 5 and Rocket 1, and the caller's list then holds Hammer 5 alone.
  const size_t own = originItems.size();
  std::vector<Item> result = originItems;
  for (const Item& item : newItems) addTo(result, item);
  std::copy_n(result.begin(), own, originItems.begin());
  return result;
}

std::vector<Item> GameUtil::mergeItems(const std::vector<Item>& originItems) {
  std::vector<Item> result;
  for (const Item& item : originItems) addTo(result, item);
  return result;
}

std::vector<Item> GameUtil::copyItems(const std::vector<Item>& src) {
  std::vector<Item> result;
  for (const Item& item : src) result.emplace_back(item.itemType, item.itemCount);
  return result;
}

std::string GameUtil::getPrice(const PricedItem* storeItem) {
  if (!storeItem || storeItem->itemType != ItemType::Dollar) return {};
  auto known = localizedPrices.find(storeItem->id);
  // The store's own text goes first; the table's cents serve only while the store has told no
  // price for this id.
  return known == localizedPrices.end() ? "$" + Util::centToDollar(storeItem->price) : known->second;
}

/// In some money it is three times as long as on the button's drawing, and it stands in one line all the same.
void GameUtil::refreshLocalizedPrice(Label& priceLabel, const PricedItem* storeItem) {
  constexpr float SmallestPrice = 0.4f;
  const std::string price = getPrice(storeItem);
  // No row, or one not priced in dollars: the label keeps its text and its settings.
  if (price.empty()) return;
  priceLabel.setWraps(false);
  priceLabel.setSmallest(SmallestPrice);
  priceLabel.setText(price);
}

/// It is reckoned from the price that the player sees: the store's own, in his money. Where it has no room it is left
/// out, with the line that strikes it out.
void GameUtil::showOriginPrice(const std::string& priceText, float, Label& originLabel, int discountPercent) {
  constexpr float Beyond = 12;
  Object& shown = originLabel.object();
  originLabel.setText(raisePrice(priceText, discountPercent));
  // Laid out now, so that the fit and the shrinking read below belong to the new text.
  originLabel.rebuild();
  shown.setActive(!originLabel.text().empty() && originLabel.fits());
  // The line follows the width as drawn: a text that prefers 200 and is shrunk to 0.5 gets a line
  // of 112.
  if (Object* strike = shown.find("strike"))
    strike->setWidth(originLabel.preferredSize(0).x * originLabel.shrunkTo() + Beyond);
}

void GameUtil::jumpAnim(const Ref<Object>& node) {
  killTweens(node);
  // The moves are relative and cancel out (90 - 90 + 35 - 35 + 15 - 15), so a round ends at the
  // height where it began. Changing one rise means changing its fall too.
  auto rise = [&](float by, double seconds) { return moveLocal(node, {0, by, 0}, seconds).relative(); };
  Sequence jump = sequence(node);
  jump.append(rise(90, 0.3)).join(scale(node, 1.1f, 0.15));
  jump.append(rise(-90, 0.16)).join(scale(node, 1.0f, 0.08));
  jump.append(rise(35, 0.06)).join(scale(node, 1.05f, 0.06));
  jump.append(rise(-35, 0.1)).join(scale(node, 1.0f, 0.1));
  jump.append(rise(15, 0.03)).append(rise(-15, 0.1)).wait(0.2).loops(2);
}

void GameUtil::swingAnim(const Ref<Object>& node) {
  if (!node) return;
  node->setActive(true);
  node->setLocalAngles({0, 0, -10});
  sequence(node)
      .wait(0.25)
      .append(turnLocal(node, {0, 0, 7}, 0.25))
      .append(turnLocal(node, {0, 0, -3}, 0.2))
      .append(turnLocal(node, {0, 0, 0}, 0.2));
}

void GameUtil::breathAnim(const Ref<Label>& label) {
  killTweens(label);
  // 102 / 255 is 0.4, the value at which the second fade ends, so the first round starts like the
  // later ones.
  if (label) label->setAlpha(102 / 255.0f);
  sequence(label).append(fade(label, 1, 1)).append(fade(label, 0.4f, 1)).loops(Forever);
}

void GameUtil::ChangeLayer(Object& node, int layer) {
  for (Object* child : node.children()) ChangeLayer(*child, layer);
  node.setLayer(layer);
}
void GameUtil::ChangeParticleOrderInLayer(Object& node, int order) {
  for (Particles* particles : node.allBelow<Particles>()) particles->order = order;
}
void GameUtil::ChangeParticleColor(Object& node, const Colour& colour) {
  if (auto* particles = node.get<Particles>()) particles->look.colours = {colour};
}

float GameUtil::getDiffPercentTime(float nowPercent, float lastPercent) {
  // The time grows with the root of the gap, so large gaps do not take long. From 0.25 to 0.5 is
  // 25 points, giving (5 * 3 + 8) / 60, about 0.38; no gain or a loss gives the minimum of 8 / 60.
  return (std::sqrt(std::max(nowPercent - lastPercent, 0.0f) * 100) * 3 + 8) / 60;
}

std::vector<glm::vec3> GameUtil::GetBurstCoordinates(int n, glm::vec3 startPos, float radiusMin, float radiusMax,
                                                     float angleMin, float angleMax, float maxJitter) {
  std::vector<glm::vec3> points;
  for (int i = 0; i < n; ++i) {
    float jitter = Util::getRandomFloat(-1, 1), radius = Util::getRandomFloat(radiusMin, radiusMax);
    // Angles are spread evenly with both ends included: three points from 0 to 90 lie at 0, 45 and
    // 90 degrees before the jitter. A single point takes the middle, as n - 1 would divide by
    // zero.
    float angle = n == 1 ? (angleMin + angleMax) / 2 : angleMin + (angleMax - angleMin) * float(i) / float(n - 1);
    angle = glm::radians(angle + jitter * maxJitter);
    points.push_back({startPos.x + radius * std::cos(angle), startPos.y + radius * std::sin(angle), startPos.z});
  }
  // Without shuffling, the points would come in order along the arc.
  Util::ShuffleList(points);
  return points;
}
