#pragma once

#include "assets/content_tables.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/item.h"

/// How many of one kind a pack holds; it hides where the pack has none.
class PackItem : public Component {
 public:
  ItemType item = ItemType::Coin;
  Ref<Label> count;
  template <class F>
  void fields(F& f) {
    f("item", item), f("count", count);
  }
  void show(const std::vector<Item>& items);
  static void showAll(const Object& parent, const std::vector<Item>& items);
};

/// Draws a row of the store table: price, name, contents and tags. Shop cells, offers and the bars at the foot of
/// popups all have one; what a template lacks is left out.
class ProductView : public Component {
 public:
  Ref<Label> moneyLabel, originLabel, packLabel, discountLabel;
  Ref<Label> moneyLabel2;                                ///< the price once more, on another button
  Ref<Object> discountNode;                              ///< a burst with what the pack saves
  Ref<Object> offerImage, popularLabel, bestOfferLabel;  ///< a banner with one of two words
  Ref<Image> coinImage;                                  ///< a picture that grows with the coins
  std::shared_ptr<const Atlas> shopAtlas;
  bool savingFirst = true;  ///< the burst takes the banner's place whenever there is something to save
  template <class F>
  void fields(F& f) {
    constexpr Presence Maybe = Presence::WhenSet;  // each offer shows some of these
    f("moneyLabel", moneyLabel), f("moneyLabel2", moneyLabel2, Maybe), f("originLabel", originLabel, Maybe);
    f("packLabel", packLabel, Maybe), f("discountLabel", discountLabel, Maybe), f("discountNode", discountNode, Maybe);
    f("offerImage", offerImage, Maybe), f("popularLabel", popularLabel, Maybe);
    f("bestOfferLabel", bestOfferLabel, Maybe), f("coinImage", coinImage, Maybe);
    f("shopAtlas", shopAtlas), f("savingFirst", savingFirst);
  }
  template <class F>
  void methods(F& f) {
    f("onClickBuy", &ProductView::onClickBuy);
  }

  /// False, and nothing is to be seen, when the store table has no such row.
  bool show(const std::string& productKey);
  const TableStoreItem* row() const { return _row; }
  void onClickBuy();

  void created() override;

 private:
  void refreshPrice();
  void refreshTags();
  void onStoreUpdate() { refreshPrice(); }
  const TableStoreItem* _row = nullptr;
};
