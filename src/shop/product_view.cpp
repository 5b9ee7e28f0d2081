/*
 * Draws one row of the store table into whatever labels and images a template has, and passes a
 * tap on to the store manager. The row is looked up by key and kept; price, contents and tags are
 * all read from it. Prices are drawn again when the store reports an update, as localized ones may
 * arrive after the view was first shown.
 */
#include "shop/product_view.h"

#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "foundation/event_manager.h"
#include "foundation/util.h"
#include "shop/store_manager.h"

// --- contents ---

void PackItem::show(const std::vector<Item>& items) {
  // The object is switched both ways, because a view can be shown again with another product that
  // has this item.
  auto held = std::ranges::find(items, item, &Item::itemType);
  object().setActive(held != items.end());
  if (held == items.end()) return;
  count->setText(item == ItemType::Coin ? Util::toThreeParts(held->itemCount) : held->ToString());
}

void PackItem::showAll(const Object& parent, const std::vector<Item>& items) {
  for (PackItem* one : parent.allBelow<PackItem>(true)) one->show(items);
}

// --- the product ---

void ProductView::created() {
  EventManager::Instance().AddListener(EventKeys::OnStoreUpdate, this, &ProductView::onStoreUpdate);
}

bool ProductView::show(const std::string& productKey) {
  _row = TableManager::getStoreItem(productKey);
  // _row is null from here on, so later store updates and taps on this view do nothing.
  if (!_row) return false;
  if (packLabel) packLabel->setText(LocaleManager::L(_row->locale_key));
  PackItem::showAll(object(), _row->items);
  if (coinImage) {
    int picture = StoreManager::coinPicture(_row->getItemCountByType(ItemType::Coin));
    coinImage->setSprite(shopAtlas->find(format("shop_coin{0}", picture)));
  }
  refreshPrice();
  refreshTags();
  return true;
}

void ProductView::refreshPrice() {
  // A store update can come before the first show(), when there is no row yet.
  if (!_row || !moneyLabel) return;
  GameUtil::refreshLocalizedPrice(*moneyLabel, _row);
  if (moneyLabel2) GameUtil::refreshLocalizedPrice(*moneyLabel2, _row);
  if (originLabel)
    GameUtil::showOriginPrice(moneyLabel->text(), float(_row->price), *originLabel, _row->discountPercent);
}

void ProductView::refreshTags() {
  // These are the values of the row's label column, so their order is fixed by the table: 1, 2 and
  // 3.
  enum { None, Popular, BestOffer, Saving };
  bool saves = savingFirst ? !_row->discountLabel.empty() : _row->label == Saving;
  if (discountNode) discountNode->setActive(saves);
  if (discountLabel) discountLabel->setText(_row->discountLabel);
  // A template with offerImage must also have popularLabel and bestOfferLabel, which are used
  // below without being optional.
  if (!offerImage) return;
  // Burst and banner exclude each other: a Popular row with a discount text shows only the burst
  // while savingFirst is set, and only the banner when it isn't.
  offerImage->setActive(!saves && (_row->label == Popular || _row->label == BestOffer));
  popularLabel->setActive(_row->label == Popular);
  bestOfferLabel->setActive(_row->label == BestOffer);
}

void ProductView::onClickBuy() {
  if (_row) StoreManager::Instance().buyProduct(_row->key);
}
