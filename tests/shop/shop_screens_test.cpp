/*
 * Opens the game's screens on each shape of device, photographs them and checks that each can be
 * left again, then measures whether pack names and prices fit their labels. ShopScreens runs once
 * per shape and sends its screens through show, which opens, photographs and closes. Packs builds
 * single product views from the Shop prefabs below home and feeds them languages and prices. The
 * order of the pictures matters, because some screens change the state that later ones show.
 */
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "game/photographed_world.h"
#include "home/avatar_controller.h"
#include "home/change_name.h"
#include "home/rate_us.h"
#include "home/settings.h"
#include "shop/daily/daily_bonus_controller.h"
#include "shop/daily/daily_bonus_reward_controller.h"
#include "shop/daily/daily_reward_controller.h"
#include "shop/daily/daily_wheel_controller.h"
#include "shop/offers.h"
#include "shop/shop_world.h"
#include "shop/store_popup_controller.h"

namespace {

/// The screens around the player, the shop and every day on each shape of screen, left as pictures. Each has a way out.
class ShopScreens : public PhotographedWorld<ShopWorld>, public testing::WithParamInterface<glm::ivec2> {
 protected:
  // The device takes its shape before the world starts again, so that home is laid out for that
  // shape from the beginning.
  void SetUp() override {
    PhotographedWorld::SetUp();
    holdDevice(GetParam());
    startAgain();
    arrive(40);
  }
  /// Nobody's head is cut off.
  static void expectInSight(const UIPopupBase& popup) {
    const Object* hero = popup.object().findDeep("hero");
    if (!hero) return;
    // The middle of the hero's upper edge is carried into the popup's own space, whose origin is
    // the centre of the canvas. On a canvas 1280 high, an edge above 640 is therefore cut off.
    const float top = popup.object().toLocal(hero->toWorld({0, hero->size().y / 2, 0})).y;
    EXPECT_LE(top, Canvas::height() / 2) << popup.object().name;
  }
  /// Home itself, where nothing is to open.
  void show(const std::string& name, const std::function<void()>& open, int frames = 100) {
    if (open) open();
    step(frames);
    EXPECT_TRUE(UIManager::Instance()->frontPopup() || !open) << name;
    // The name ends in the width alone, so two shapes of equal width would write to the same
    // picture.
    photograph(format("{0}_{1}", name, GetParam().x));
    if (Ref<UIPopupBase> popup = onTop()) expectInSight(*popup);
    // Closing one popup may reveal or open another, so they are closed one at a time until none is
    // on top. The limit of 20 turns an endless chain into a failure.
    for (int times = 0; times < 20; ++times) {
      Ref<UIPopupBase> popup = onTop();
      if (!popup) return;
      Object* button = nullptr;
      // The first name that is found wins, so "close" is looked for only in a popup without
      // "btn_close".
      for (const char* way : {"btn_close", "close"}) button = button ? button : popup->object().findDeep(way);
      if (!button || !button->isActiveInTree()) {
        popup->Close();  // it asks, or pays
      } else if (!tap(Ref<Object>(button))) {
        // A visible close button that cannot be tapped is a failure, so it is not bypassed by
        // calling Close.
        break;
      }
      step(60);
    }
    ADD_FAILURE() << "no way out of " << onTop()->object().name;
  }
};

TEST_P(ShopScreens, AreWhole) {
  // The world is started again for each level. 40 comes last, and the pictures below are taken at
  // that level.
  for (int level : {17, 40}) {
    atLevel(level);
    startAgain();
    arrive(level);
    show(format("home{0}", level), {});
  }
  // These items are added before home_new so that the picture is taken while they are still new.
  ProfileManager::Instance().addItem(ItemType::AvatarFrame, 1, "", "", false, 18);
  ProfileManager::Instance().addItem(ItemType::AvatarFrame, 1, "", "", false, 12);
  for (int avatar = 13; avatar <= 16; ++avatar)
    ProfileManager::Instance().addItem(ItemType::Avatar, 1, "", "", false, avatar);
  step(5);
  show("home_new", {});
  // This must come before "profile": the first opening brings the new frames to the front and uses
  // up their newness, so the second shows the page as it usually opens.
  show("profile_frames", [] { AvatarController::createAndPopup(false, {}); });
  show("profile", [] { AvatarController::createAndPopup(false, {}); });
  show("name_first", [] { GuideChangeNameController::createAndPopup(nullptr, {}); });
  show("name", [] { ChangeNameController::createAndPopup(nullptr); });
  show("settings", [] { SettingController::createAndPopup("home"); });
  show("languages", [] { LocalePopupController::createAndPopup(); });
  show("rate", [] { RateusController::createAndPopup(5, {}); });
  show("like", [] { LikeusController::createAndPopup({}); });
  show("like_reward", [] { LikeusRewardController::createAndPopup(); });
  show("update", [] { UpdateController::createAndPopup(false, {}, true); });
  show("contact", [] { ContactUsController::createAndPopup({}); });
  show("privacy", [] { GDPRPopController::createAndPopup({}); });

  show("shop_popup", [] { StorePopupController::createAndPopup({}); });
  show("offer_first", [] { FirstPurchaseController::createAndPopup({}); });
  show("offer_combo", [] { OfferComboController::createAndPopup({}); });
  show("offer_add_slot", [] { OfferAddSlotController::createAndPopup({}); });
  show("offer_special", [] { OfferSpecialController::createAndPopup("bundle0", {}); });
  show("offer_ads", [] { RemoveAdsController::createAndPopup({}); });
  show("piggy", [] { PiggyBankController::createAndPopup({}); });
  show("bonus", [] { DailyBonusController::createAndPopup({}); });
  show("bonus_reward",
       [] { DailyBonusRewardController::createAndPopup(TableManager::getTableDailyBonusItem(7)->rewards, {}, 7); });
  show("daily_reward", [] { DailyRewardController::createAndPopup(); });
  show("wheel", [] { DailyWheelController::createAndPopup({}); });
  // Set after the first picture of the wheel, so that the second one shows it with the day's ads
  // used up.
  ProfileManager::Instance().setDailyWheelAdTimes(DailyWheelController::dailyAdMax);
  show("wheel_rests", [] { DailyWheelController::createAndPopup({}); });
  show("offer_champions", [] {
    // The clock jumps to the first moment of the sale and stays there for the shop picture below.
    gameClock().setUtcMilliseconds(championsDays().start);
    WorldCupOfferController::createAndPopup({});
  });
  // The shop page is reached through home's bottom bar and not as a popup, so it is photographed
  // here without show.
  ASSERT_TRUE(tap(home().bottomButton[0]));
  step(60);
  photograph(format("shop_{0}", GetParam().x));
}

INSTANTIATE_TEST_SUITE_P(OnAll, ShopScreens, EachShape);

/// Where packs are sold, and which.
class Packs : public ShopWorld {
 protected:
  // Each prefab of the Shop bundle is paired with the products it is tested with. The test of
  // names goes through all the keys, the test of prices takes the last one.
  const std::vector<std::pair<const char*, std::vector<const char*>>> places{
      {"ShopCellPack", {"bundle0", "bundle1", "bundle2", "bundle3", "bundle4", "bundle5"}},
      {"ShopCellNoAdsPack", {"noadsbundle"}},
      {"ShopCellNoAds", {"noads2"}},
      {"ShopCellFirstPack", {"firstpurchase"}},
      {"BottomPackFirst", {"firstpurchase"}},
      {"BottomPackRevive", {"failoffer"}},
      {"BottomPackSpecial", {"bundle0", "bundle1", "bundle2", "bundle3", "bundle4", "bundle5"}}};
  // The view is hung below homeRoot, so arrive must have run before.
  static ProductView* build(const char* place) {
    const auto cell = ResManager::Instance()->LoadScenePrefab("Shop", place);
    return instantiate(*cell, home().homeRoot.get()).get<ProductView>();
  }
};

TEST_F(Packs, HaveRoomForTheirNamesInEachLanguage) {
  arrive();
  for (const auto& [place, keys] : places) {
    ProductView* product = build(place);
    // The language numbers may have gaps, so those that are not supported are passed over.
    for (int language = 1; language <= LocaleManager::ChineseTraditional; ++language) {
      if (!LocaleManager::Supports(language)) continue;
      LocaleManager::Instance().ChangeLanguage(language);
      for (const char* key : keys) {
        product->show(key);
        product->packLabel->rebuild();
        EXPECT_TRUE(product->packLabel->fits()) << place << ": " << product->packLabel->text();
      }
    }
  }
  LocaleManager::Instance().ChangeLanguage(LocaleManager::English);
}

TEST_F(Packs, HaveRoomForTheirPricesInAnyMoney) {
  arrive();
  // The price is stored under the product's id before show is called, so that the view picks it
  // up. The result is the scale of the main price label, where 1 means full size.
  auto show = [](ProductView& product, const char* key, const char* price) {
    GameUtil::localizedPrices[productIdOf(key)] = price;
    product.show(key);
    // A view may lack either label here, but moneyLabel is needed for the result below.
    for (const Ref<Label>& label : {product.moneyLabel, product.moneyLabel2}) {
      if (!label) continue;
      label->rebuild();
      EXPECT_TRUE(label->text() == price && label->fits()) << product.object().name << ": " << price;
    }
    return product.moneyLabel->shrunkTo();
  };
  PiggyBankController::createAndPopup({});
  // The piggy bank is a popup with a product view of its own, so it is taken from the screen
  // instead of being built from a prefab.
  std::vector<std::pair<ProductView*, const char*>> products{{onTop()->object().get<ProductView>(), "piggybank"}};
  for (const auto& [place, keys] : places) products.emplace_back(build(place), keys.back());
  for (const auto& [product, key] : products) {
    // The long price goes first on the same view, so the short one also proves that the shrinking
    // is undone.
    EXPECT_LT(show(*product, key, "Rp 1.609.000,00"), 1);
    EXPECT_EQ(show(*product, key, "$4.99"), 1) << "a short one is as large as ever";
  }
}

}  // namespace
