/*
 * Picks the bar for a product key, puts it into a popup and lets it pop in. createBottomView
 * chooses the prefab and calls init(), whose subclass versions first run the common one and then
 * add a time label, a free gift or a tip.
 */
#include "shop/bottom_packs.h"

#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "shop/product_families.h"
#include "shop/store_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/time_left.h"

void BottomPack::init(const std::string& productKey) {
  rootNode->setActive(false);
  // A product that can't be shown leaves the bar hidden, without an entrance.
  if (product->show(productKey)) enterAnim();
}

void BottomPack::enterAnim() {
  rootNode->setLocalScale(0);
  _sequence = sequence(this)
                  .wait(0.3)
                  .call([this] { rootNode->setActive(true); })
                  .append(scale(rootNode, 1.1f, 0.2))
                  .append(scale(rootNode, 1, 0.12));
}

void BottomPack::exitAnim() {
  // Stops an entrance still under way, which would otherwise scale against the exit.
  _sequence.kill();
  scale(rootNode, 0, 0.15);
}

void BottomPackFirst::init(const std::string& productKey) {
  BottomPack::init(productKey);
  showTimeLeft(timeLabel, nextMidnight);
}

void BottomPackCombo::init(const std::string& productKey) {
  BottomPack::init(productKey);
  if (const TableStoreItem* free = TableManager::getStoreItem("1plus2packfree"))
    PackItem::showAll(*freeNode, free->items);
  showTimeLeft(timeLabel, [end = StoreManager::Instance().comboOfferEnd()] { return end; });
}

void BottomPackSpecial::init(const std::string& productKey) {
  BottomPack::init(productKey);
  if (!tipNode) return;
  tipNode->setLocalScale(0);
  // The bar's own entrance takes 0.3 + 0.2 + 0.12 = 0.62 seconds, so the tip follows it.
  sequence(this).wait(0.8).append(scale(tipNode, 1.1f, 0.2)).append(scale(tipNode, 1, 0.12));
}

Ref<Object> createBottomView(Object& parent, UIPopupBase& popup, const std::string& productKey,
                             const std::string& place) {
  if (productKey == "pass") {
    const EventProducts& pass = eventProducts()[ProductFamily::Pass];
    return pass.createBottomView ? pass.createBottomView(parent, popup, place) : nullptr;
  }
  const char* name = productKey == "firstpurchase"                        ? "BottomPackFirst"
                     : productKey.find("1plus2pack") != std::string::npos ? "BottomPackCombo"
                     : productKey == "failoffer"                          ? "BottomPackRevive"
                                                                          : "BottomPackSpecial";
  auto bar = ResManager::Instance()->LoadScenePrefab("Shop", name);
  if (!bar) return nullptr;
  Object& node = instantiate(*bar, &parent);
  UIManager::AddButtonClickSound(node);
  node.setLocalPosition({0, 0, 0});
  node.get<BottomPack>()->init(productKey);
  return &node;
}
