/*
 * Checks the shop at two levels: shopCells as a plain function from the player's situation to an
 * ordered list of cells, and the shop page and popup by buying in a running world. The world tests
 * look up a cell by its product key, tap its buy button, collect the reward and then look at the
 * coins or at the screens that remain.
 */
#include "shop/shop_list.h"

#include "foundation/event_manager.h"
#include "shop/shop_world.h"
#include "shop/store_popup_controller.h"

namespace {

// Each key is followed by a space, so the expected strings end in one too. A cell without a key is
// the one that unfolds the rest and is written as "more".
std::string listOf(const ShopSituation& situation) {
  std::string list;
  for (const ShopCell& cell : shopCells(situation)) list += (cell.productKey.empty() ? "more" : cell.productKey) + " ";
  return list;
}

TEST(ShopList, FollowsWhatThePlayerHasAndIsOffered) {
  // A row names just the fields that differ from the defaults. With hasPaid alone the list starts
  // with bundle2 and bundle1; adding offersNoAds puts noadsbundle in the place of bundle2. With
  // more set, bundles 0 to 5 are listed and the "more" cell is gone.
  struct {
    ShopSituation situation;
    const char* list;
  } const cases[] = {
      {{.offersNoAds = true}, "noadsbundle coins1 coins2 more "},
      {{.offersNoAds = true, .offersFirstPack = true, .offersVideoCoins = true},
       "noadsbundle firstpurchase videocoin coins1 coins2 more "},
      {{}, "bundle2 coins1 coins2 more "},
      {{.hasPaid = true, .offersPass = true, .offersNoAds = true}, "pass noadsbundle coins1 coins2 more "},
      {{.hasPaid = true, .offersNoAds = true}, "noadsbundle bundle1 coins1 coins2 more "},
      {{.hasPaid = true}, "bundle2 bundle1 coins1 coins2 more "},
      {{.more = true, .offersPass = true, .offersNoAds = true},
       "pass noadsbundle bundle0 bundle1 bundle2 bundle3 bundle4 bundle5 noads2 coins1 coins2 coins3 coins4 coins5 "
       "coins6 "},
  };
  for (const auto& [situation, list] : cases) EXPECT_EQ(listOf(situation), list);
}

class ShopPage : public ShopWorld {
 protected:
  static Ref<StoreController> page() { return world().root().getBelow<StoreController>(); }
  // Null means either that no cell has this key or that its cell has no row at the moment. The
  // page must be open.
  static Ref<Object> cellOf(const std::string& key) {
    const auto& cells = page()->shopScrollView->cells();
    auto found = std::ranges::find(cells, key, &ShopCell::productKey);
    ListRow* row = found == cells.end() ? nullptr : page()->shopScrollView->rowOf(int(found - cells.begin()));
    return row ? row->root : nullptr;
  }
};

TEST_F(ShopPage, SellsWhatItsCellsShowAndGrowsWhenAsked) {
  arrive(13);
  ASSERT_TRUE(tap(home().bottomButton[0]));
  runFor(1);
  ASSERT_TRUE(page());
  ASSERT_TRUE(cellOf("coins1"));
  int coins = ProfileManager::Instance().getMoney();
  ASSERT_TRUE(tap(Ref<Object>(cellOf("coins1")->findDeep("buy"))));
  ASSERT_TRUE(collect());
  runFor(1);
  // The expected amount is read from the table, so the test survives a change of the pack's
  // contents.
  EXPECT_EQ(ProfileManager::Instance().getMoney(), coins + TableManager::getStoreItem("coins1")->items[0].itemCount);
  EXPECT_FALSE(cellOf("firstpurchase")) << "that was the first purchase";

  size_t before = page()->shopScrollView->cells().size();
  // The empty key finds the cell that unfolds the list.
  ASSERT_TRUE(tap(Ref<Object>(cellOf("")->findDeep("more"))));
  runFor(0.5);
  EXPECT_GT(page()->shopScrollView->cells().size(), before);
  // coins6 comes last in the unfolded list, so the view is scrolled to the end before its row is
  // asked for.
  page()->shopScrollView->scrollToItem(int(page()->shopScrollView->cells().size()) - 1, 0.3);
  runFor(1);
  EXPECT_TRUE(cellOf("coins6"));
  back();
  runFor(1);
  EXPECT_FALSE(page());
  EXPECT_TRUE(atHome());
}

TEST_F(ShopPage, OpensAboveWhereverCoinsRunOut) {
  arrive(8);
  int closed = 0;
  // Asking twice must not stack two shops: after one purchase one callback has run and home is
  // free again.
  StorePopupController::createAndPopup([&] { ++closed; });
  StorePopupController::createAndPopup([&] { ++closed; });
  runFor(1);
  ASSERT_TRUE(cellOf("coins1"));
  ASSERT_TRUE(tap(Ref<Object>(cellOf("coins1")->findDeep("buy"))));
  ASSERT_TRUE(collect());
  runFor(1);
  EXPECT_EQ(closed, 1);
  EXPECT_TRUE(atHome());
}

}  // namespace
