/*
 * Plays purchases through the whole shop, from the buy button to the goods in the purse, against a
 * test store that keeps its account in a file. An order stays under "pending" in that file until
 * the game confirms it, so a test can quit between paying and collecting, or write the file
 * itself, and see what the next start makes of it. A usual test arrives at home, notes the purse,
 * buys, collects and compares. Stores derived from ChangedStore stand in where the connection or
 * the list of purchases has to fail, and they are exchanged while the game is not running if it
 * must listen to them from the start.
 */
#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "changed_store.h"
#include "engine/files/files.h"
#include "engine/input/input.h"
#include "engine/time/main_queue.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "home/settings.h"
#include "puzzle/screens/level_failed_controller.h"
#include "recorded_reports.h"
#include "shop/energy_supple_controller.h"
#include "shop/offers.h"
#include "shop/shop_world.h"
#include "ui/core/notices.h"
#include "ui/widgets/coin_controller.h"

namespace {

class Buying : public ShopWorld {
 protected:
  // Reads the open notice and also closes it, so a second call finds only a further one. An empty
  // text means that none was open.
  static std::string notice() {
    auto shown = UIManager::Instance()->FindUI<NoticeController>();
    if (!shown) return "";
    step(2);
    std::string text = shown->content->text();
    shown->onClickYes();
    runFor(1);
    return text;
  }
  static std::string text(EnumTextKey key) { return LocaleManager::L(key); }

  static void expectPurse(Purse wanted) {
    EXPECT_NEAR(purse().energySeconds, wanted.energySeconds, 5) << "it runs out while one looks";
    // The energy has been compared with its tolerance; taking over the real value lets the next
    // line compare the rest exactly.
    wanted.energySeconds = purse().energySeconds;
    EXPECT_EQ(purse(), wanted);
  }

  using Closed = std::function<void()>;
  // Buys from an open offer. The title must be that of the table row, the closing callback must
  // come and the home screen return within 3 seconds, and the purse must have grown by the items
  // of the row.
  static void expectToSell(const char* key, const std::function<void(Closed)>& openOffer) {
    SCOPED_TRACE(key);
    const TableStoreItem& row = *TableManager::getStoreItem(key);
    ProfileManager::Instance().addUnlimitedEnergyTime(0, true);
    const Purse before = purse();
    // Shared, because a failed ASSERT leaves this function while the offer may still hold the
    // callback.
    auto isClosed = std::make_shared<bool>(false);
    openOffer([isClosed] { *isClosed = true; });
    auto* offer = on<OfferPopup>();
    ASSERT_TRUE(offer);
    EXPECT_EQ(offer->product->packLabel->text(), LocaleManager::L(row.locale_key));
    ASSERT_TRUE(press("body/buy"));
    ASSERT_TRUE(collect());
    EXPECT_TRUE(until([&] { return *isClosed && atHome(); }, 3));
    expectPurse(before + row.items);
  }
};

// Some keys begin or end like those of another family: "noadsbundle" is not NoAds and "mergepass"
// is not Pass. A new rule that looks at a part of the key has to keep these apart.
TEST(ProductFamilies, AreToldByTheKeyAlone) {
  struct {
    const char* key;
    ProductFamily family;
  } const cases[] = {{"noads", ProductFamily::NoAds},
                     {"noads2", ProductFamily::NoAds},
                     {"noadsbundle", ProductFamily::NoAdsBundle},
                     {"pass", ProductFamily::Pass},
                     {"mergepass", ProductFamily::MergePass},
                     {"endlesstier2", ProductFamily::EndlessTier},
                     {"mergetier1", ProductFamily::MergeTier},
                     {"vip1", ProductFamily::Vip},
                     {"bundle0", ProductFamily::Pack},
                     {"1plus2pack", ProductFamily::Pack},
                     {"pinballall", ProductFamily::Pinballs},
                     {"piggybank", ProductFamily::Pack}};
  for (const auto& [key, family] : cases) {
    EXPECT_EQ(familyOf(key), family) << key;
    EXPECT_EQ(productKeyOf(productIdOf(key)), key);
  }
}

/// A store that goes away while its sheet is open.
class VanishingStore final : public ChangedStore {
 public:
  // The listener is kept here too, since purchase() has to reach it without the base class.
  void listen(StoreListener* listener) override { _listener = listener, ChangedStore::listen(listener); }
  void purchase(const std::string&) override {
    // The news goes through the main queue, so it comes after purchase() has returned.
    mainQueue().push([this] { _listener->OnStoreDisconnected(); });
  }

 private:
  StoreListener* _listener = nullptr;
};

TEST_F(Buying, WhenTheStoreGoesAwayThePurchaseEnds) {
  quitNow();
  useStoreService(std::make_unique<VanishingStore>());
  start();
  arrive();
  buy("bundle0");
  // Losing the store must also take back what the purchase had set: the waiting screen and the ban
  // on ads between levels.
  EXPECT_FALSE(UIManager::Instance()->getNetWaitingController()->isNetWaitingShow());
  EXPECT_FALSE(AdManager::Instance().getInterForbid());
  useStoreService(makeTestStore());  // it is back
  // The first try after the return only brings a notice; the shop connects again, and the next try
  // sells.
  buy("bundle0");
  ASSERT_FALSE(notice().empty()) << "the shop is asked again";
  const Purse before = purse();
  buy("bundle0");
  ASSERT_TRUE(collect());
  expectPurse(before + TableManager::getStoreItem("bundle0")->items);
}

TEST_F(Buying, EveryPackPaysWhatItShowsOnce) {
  // Both the date and the level matter: some packs are sold only in these days or from this level
  // on.
  startAgainAt(championsDays().start);
  arrive();
  atLevel(TableManager::getGameConfig().combo_offer_level);
  ASSERT_TRUE(StoreManager::Instance().canShowComboPack());
  for (const auto& [key, row] : TableManager::getStoreConfig().dollarProducts) {
    if (familyOf(key) != ProductFamily::Pack) continue;
    SCOPED_TRACE(key);
    ProfileManager::Instance().addUnlimitedEnergyTime(0, true);
    Purse before = purse(), after = before + row.items;
    // This pack comes with a free part that has a row of its own, so both rows are added to the
    // purse.
    if (key == "1plus2pack") after = after + TableManager::getStoreItem("1plus2packfree")->items;
    int bought = ProfileManager::Instance().getIapCount(), spent = ProfileManager::Instance().getIapTotal();
    buy(key);
    ASSERT_TRUE(collect());
    expectPurse(after);
    EXPECT_EQ(ProfileManager::Instance().getIapCount(), bought + 1);
    EXPECT_EQ(ProfileManager::Instance().getIapTotal(), spent + row.price);
  }
  Json account = parseJson(readFile(testStoreFile()).value_or(""));
  EXPECT_EQ(memberOf(account, "pending").size(), 0u) << "every order is confirmed";
}

TEST_F(Buying, APiggyBankBringsAsMuchMoreAsItPromises) {
  arrive();
  PiggyBankController::createAndPopup({});
  const int promised =
      std::stoi(on<PiggyBankController>()->object().find("body/discountNode/text")->get<Label>()->text());
  const TableStoreItem *bank = TableManager::getStoreItem("piggybank"), *purse = TableManager::getStoreItem("coins2");
  // The comparison makes sense only while both cost the same.
  ASSERT_EQ(bank->price, purse->price);
  // With 1500 coins in the bank against 1000 in the purse this gives 50, and the page may promise
  // from 46 to 50 percent.
  const int more = 100 * bank->getItemCountByType(ItemType::Coin) / purse->getItemCountByType(ItemType::Coin) - 100;
  EXPECT_LE(promised, more);
  EXPECT_GT(promised, more - 5) << "it may say so";
}

TEST_F(Buying, APurchaseIsReportedOnceWhateverHappensToItsOrderAndToTheService) {
  useAnalyticsService(std::make_unique<RecordedReports>());
  RecordedReports::sent.clear();
  RecordedReports::isAvailable = false;
  arrive();
  buy("bundle0");
  // Taken before the goods are collected, while the order is still pending. Writing it back later
  // makes the store deliver the same order again.
  const std::string unconfirmed = readFile(testStoreFile()).value();
  ASSERT_TRUE(collect());
  quitNow();
  EXPECT_TRUE(RecordedReports::sent.empty());
  // The reports that could not be sent must outlive the quit, and the repeated order must not add
  // to them.
  RecordedReports::isAvailable = true;
  writeFile(testStoreFile(), unconfirmed);  // as if the game had died before it could confirm
  start();
  arrive();
  EXPECT_EQ(memberOf(parseJson(readFile(testStoreFile()).value()), "pending").size(), 0u);
  EXPECT_EQ(std::ranges::count(RecordedReports::sent, "InAppPurchase", &RecordedReports::Sent::name), 1);
  EXPECT_EQ(std::ranges::count(RecordedReports::sent, "order_pay", &RecordedReports::Sent::name), 1);
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

TEST_F(Buying, OffersForAnyMomentSellWhatTheyShow) {
  arrive();
  expectToSell("permanent1", [](Closed closed) {
    // This page also calls back when it is closed without a purchase; only a purchase counts here.
    OfferAddSlotController::createAndPopup([closed](bool bought) { bought ? closed() : void(); });
  });
  expectToSell("bundle0", [](Closed closed) { OfferSpecialController::createAndPopup("bundle0", closed); });
}

TEST_F(Buying, NothingIsGivenForAPurchaseThatDidNotHappen) {
  arrive();
  Purse before = purse();
  for (const char* answer : {"cancel", "fail"}) {
    sheet = answer;
    buy("bundle0");
    EXPECT_FALSE(collect()) << answer;
    EXPECT_EQ(notice(), "") << answer;
  }
  // The sheet still answers "fail". The pack has said nothing about that, but here a notice is
  // expected.
  buy("noads");
  EXPECT_EQ(notice(), text(EnumTextKey::iap_buyfail));
  EXPECT_FALSE(StoreManager::Instance().purchaseInProgress);
  EXPECT_FALSE(UIManager::Instance()->getNetWaitingController()->isNetWaitingShow());
  EXPECT_EQ(purse(), before);
  EXPECT_TRUE(atHome());
}

TEST_F(Buying, AdsGoForGoodAndAlsoAfterANewInstall) {
  arrive();
  buy("noads");
  EXPECT_EQ(notice(), text(EnumTextKey::noads_desc));
  EXPECT_FALSE(purse().hasAds);
  quitNow();
  // Wipes what the game has saved, after it has quit and can't write any more. The account in the
  // store's file stays, as it does after a new install, and the ads must go again without another
  // purchase.
  store().removeAll();
  start();
  atLevel(3);
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<NoticeController>(); }));
  EXPECT_EQ(notice(), text(EnumTextKey::noads_desc));
  EXPECT_FALSE(purse().hasAds);
}

/// Its list of past purchases can't be had: it fails, or the store goes away.
class ForgetfulStore final : public ChangedStore {
 public:
  // Tells which way the restore fails: with true it begins and the list then fails, with false it
  // is refused and the store disconnects.
  explicit ForgetfulStore(bool begins) : _begins(begins) {}
  void listen(StoreListener* listener) override {
    ChangedStore::listen(listener);
    _listener = listener;
  }
  // Does nothing, so no list of purchases comes by this way either.
  void fetchPurchases() override {}
  void restoreTransactions(std::function<void(bool, const std::string&)> answer) override {
    mainQueue().push([this, answer = std::move(answer)] {
      answer(_begins, "");
      _begins ? _listener->OnPurchasesFetchedFailed(PurchaseFailure::StoreUnavailable, "no answer")
              : _listener->OnStoreDisconnected();
    });
  }

 private:
  const bool _begins;
  StoreListener* _listener = nullptr;
};

TEST_F(Buying, ARestoreSaysWhatItHasFound) {
  deviceProfile().platform = Platform::iOS;
  const auto restore = [] {
    SettingController::createAndPopup("");
    runFor(1);
    auto settings = UIManager::Instance()->FindUI<SettingController>();
    settings->onClickRestore();
    runFor(1);
    const std::string answer = notice();
    // Reading the first notice has closed it, so a text here would mean a second answer to one
    // tap.
    EXPECT_EQ(notice(), "") << "one answer is enough";
    EXPECT_FALSE(settings->loadingEffect->isActive());
    settings->Close();
    runFor(1);
    return answer;
  };
  arrive();
  // Nothing has been bought yet, so the same tap gives another answer than after the purchase
  // below.
  EXPECT_EQ(restore(), text(EnumTextKey::iap_failres));
  buy("noads");
  EXPECT_EQ(notice(), text(EnumTextKey::noads_desc));
  EXPECT_EQ(restore(), text(EnumTextKey::iap_successres));

  for (const bool begins : {true, false}) {
    quitNow();
    useStoreService(std::make_unique<ForgetfulStore>(begins));
    start();
    arrive();
    EXPECT_EQ(restore(), text(EnumTextKey::iap_initialize)) << begins;
  }
  logged();  // it is reported
  // A single failure could be used up by the start itself; with two the shop still isn't ready
  // when the restore is asked for.
  testStoreSettings().failingConnections = 2;
  startAgain();
  ASSERT_TRUE(until([] { return atHome(); }));
  EXPECT_EQ(restore(), text(EnumTextKey::iap_initialize));
}

TEST_F(Buying, ABundleThatWasPaidOnAFullDiskGivesAllItHolds) {
  arrive();
  buy("noadsbundle");
  quitNow();
  store().removeAll();  // nothing of the purchase was kept
  // Set after the wipe, which would otherwise take the level away again.
  atLevel(3);
  start();
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<StoreRewardController>(); }));
  // The reward page is already open, but its goods are still to come: they are paid by the time
  // collect() is done.
  const Purse before = purse();
  ASSERT_TRUE(collect());
  expectPurse(before + TableManager::getStoreItem("noadsbundle")->items);
}

TEST_F(Buying, AStoreThatWasNotThereIsAskedAgain) {
  atLevel(3);
  // Each failure is used up by one try. The first purchase finds no connection, the second finds
  // no product list, and each makes the shop ask again, so the third can succeed.
  testStoreSettings().failingConnections = 1;
  ASSERT_TRUE(until([] { return atHome(); }));
  testStoreSettings().failingFetches = 1;
  for (const char* wrong : {"no connection", "no list"}) {
    buy("bundle0");
    EXPECT_EQ(notice(), text(EnumTextKey::iap_initialize)) << wrong;
  }
  runFor(1);
  // One product that the store doesn't offer must not keep the others from being sold.
  testStoreSettings().unavailable = {productIdOf("bundle1")};
  buy("bundle0");
  EXPECT_TRUE(collect());
}

TEST_F(Buying, TwoOrdersAtOnceAreShownOneAfterTheOtherAndBothConfirmed) {
  arrive();
  Purse before = purse();
  auto item = [](const char* key) { return TableManager::getStoreItem(key)->items; };
  // The second purchase is made before the goods of the first are collected, so two rewards are
  // waiting at once.
  buy("coins1");
  buy("coins2");
  for (int order = 0; order < 2; ++order) {
    // Exactly one page in each round: the second may appear only after the first is gone, or one
    // tap could close both.
    EXPECT_EQ(UIManager::Instance()->object().allBelow<StoreRewardController>().size(), 1u) << order;
    collect();
    runFor(1);
  }
  EXPECT_EQ(purse(), before + item("coins1") + item("coins2"));
  EXPECT_EQ(memberOf(parseJson(readFile(testStoreFile()).value_or("")), "pending").size(), 0u);
}

TEST_F(Buying, WhoHasJustBoughtFreeEnergyPaysForNoOther) {
  playLevel(12);
  ProfileManager& player = ProfileManager::Instance();
  // With no energy left and 1000 coins in the purse, the player could pay for energy with coins;
  // the pack bought next must make that needless.
  player.costEnergy(player.getEnergy(), "", "");
  player.setMoney(1000);
  LevelFailedController::createAndPopup();
  step(60);
  ASSERT_TRUE(press("BasePopup/againForEnergy"));
  const Ref<EnergySuppleController> page = on<EnergySuppleController>();
  ASSERT_TRUE(page);
  buy("bundle1");
  step(90);
  const Ref<StoreRewardController> goods = UIManager::Instance()->FindUI<StoreRewardController>();
  tap(glm::vec2(360, 1100));
  // The reference is empty once the page has been destroyed, so both a closed page and a closing
  // one will do.
  EXPECT_TRUE(!page || page->isClosing());
  const auto bars = goods->object().allBelow<CoinController>();
  ASSERT_EQ(bars.size(), 1u) << "the lost level has none that is seen";
  // The label must reach the old coins plus those of the pack, written in groups of three digits.
  const std::string sum = Util::toThreeParts(1000 + TableManager::getStoreItem("bundle1")->items[0].itemCount);
  // Ends on either event, and the next line tells which came first: the page must not close before
  // the count is complete.
  EXPECT_TRUE(until([&] { return goods->isClosing() || bars[0]->moneyLabel->text() == sum; }, 3));
  EXPECT_FALSE(goods->isClosing()) << "it counts to the end";
  EXPECT_TRUE(on<LevelFailedController>());
  ASSERT_TRUE(press("BasePopup/again"));
  EXPECT_TRUE(until(inLevel, 10)) << "for nothing";
}

TEST_F(Buying, NoPackLeavesFromUnderAFinger) {
  arrive(40);
  EnergySuppleController::createAndPopup({});
  runFor(1);
  const Ref<ScrollView> packs = on<EnergySuppleController>()->packs->scrollView->object().getBelow<ScrollView>(true);
  // A finger that rests on the list stops it from turning by itself, even for six seconds; the
  // turning starts again once it is lifted.
  input().down(0, screenPointOf(packs->object()));
  runFor(6);
  EXPECT_EQ(packs->position(), 0);
  input().up(0, screenPointOf(packs->object()));
  ASSERT_TRUE(until([&] { return packs->position() > 0; }, 6)) << "they turn by themselves";
  // Just after a turn has begun, the new pack slides under a finger that was aimed at the one
  // before. The first tap is therefore ignored, and the second one buys.
  runFor(0.3);
  const Ref<Object> price = packs->content()->child(1)->findDeep("buy");
  tap(screenPointOf(*price));
  EXPECT_FALSE(collect()) << "that was meant for the last one";
  // The point is worked out anew, as the list may have moved on since the first tap.
  tap(screenPointOf(*price));
  EXPECT_TRUE(collect());
}

TEST_F(Buying, AnOrderThatNobodyKnowsStaysOpen) {
  arrive();
  quitNow();
  // An order for a product that is in no table. Confirming it would take it off the pending list
  // with nothing given for it, so it stays there, is not counted as a purchase and leaves one line
  // in the log.
  writeFile(testStoreFile(),
            R"({"pending": [{"productId": "net.larkvane.spindlewick.gone", "transactionId": "1", "orderId": "2"}]})");
  start();
  arrive();
  Purse before = purse();
  runFor(1);
  EXPECT_EQ(purse(), before);
  EXPECT_EQ(ProfileManager::Instance().getIapCount(), 0);
  EXPECT_EQ(memberOf(parseJson(readFile(testStoreFile()).value_or("")), "pending").size(), 1u);
  EXPECT_EQ(logged().size(), 1u);
}

TEST_F(Buying, AnOrderIsShownAndPaidOnceHoweverOftenItComes) {
  arrive();
  const Purse before = purse();
  ProfileManager::Instance().setPigBankCoin(500);
  // The same order comes at three starts. At the first its reward is shown and the pig emptied
  // from 500 to 0, but the game ends before the tap. At the second it is shown again and
  // collected. At the third nothing is shown and the purse stays as it was.
  for (int start = 1; start <= 3; ++start) {
    SCOPED_TRACE(start);
    quitNow();
    // Without an orderId, only the transaction is left to tell that this order has been seen
    // before.
    writeFile(testStoreFile(), R"({"pending": [{"productId": "net.larkvane.spindlewick.piggybank",
                                                "transactionId": "1"}]})");  // not every store names an order
    // The loop variable hides the method of the same name.
    this->start();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish && StoreManager::Instance().isPaymentInited; }));
    if (start == 1) {
      ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<StoreRewardController>(); }));
      EXPECT_EQ(ProfileManager::Instance().getPiggyBankCoin(), 0);
      // New savings after the pig was paid out. If the order were handled afresh at a later start,
      // these 70 would be lost.
      ProfileManager::Instance().setPigBankCoin(70);  // the game ends before the player can tap
      continue;
    }
    EXPECT_EQ(collect(), start == 2) << "what is paid late is shown";
    EXPECT_EQ(purse(), before + TableManager::getStoreItem("piggybank")->items);
    EXPECT_EQ(ProfileManager::Instance().getPiggyBankCoin(), 70) << "one order, one pig";
  }
}

TEST_F(Buying, TheComboWindowOpensWhenAskedAndRests) {
  arrive();
  StoreManager& shop = StoreManager::Instance();
  EXPECT_FALSE(shop.canShowComboPack());
  EXPECT_EQ(shop.comboOfferEnd(), 0) << "too early for it";
  const TableGameConfig& config = TableManager::getGameConfig();
  atLevel(config.combo_offer_level);
  EXPECT_TRUE(shop.canShowComboPack());
  // Three of the five packs are left, in the order given.
  EXPECT_EQ(shop.formatBottomPackList({"bundle0", "pass", "1plus2pack", "bundle1", "bundle2"}),
            (std::vector<std::string>{"bundle0", "pass", "1plus2pack"}));
  int64_t end = shop.comboOfferEnd();
  // Moves the clock and asks in one go. Asking can open a new window, so the order of the calls
  // below matters.
  auto at = [&](int64_t time) {
    gameClock().setUtcMilliseconds(time);
    return shop.canShowComboPack();
  };
  // The window is open up to the last millisecond before its end. The rest then lasts through end
  // + cooling time, and one millisecond later a new window opens.
  EXPECT_TRUE(at(end - 1));
  EXPECT_FALSE(at(end));
  EXPECT_FALSE(at(end + config.combo_offer_cooling_time));
  EXPECT_TRUE(at(end + config.combo_offer_cooling_time + 1));
  end = shop.comboOfferEnd();
  // Going back 400 days leaves an end far in the future, which must not count as a window of more
  // than a year. The new end may lie at most 398 days before the old one, which is two days from
  // the new present.
  EXPECT_TRUE(at(end - 400 * TimeUtil::MILLISECS_PER_DAY));
  EXPECT_LE(shop.comboOfferEnd(), end - 398 * TimeUtil::MILLISECS_PER_DAY) << "the clock was wrong when it opened";
}

/// A page that is left open goes at the end of its offer, and neither it nor any other sells it later.
TEST_F(Buying, AnOfferForAWhileIsSoldUntilItsEnd) {
  startAgainAt(championsDays().start);
  arrive();
  atLevel(TableManager::getGameConfig().combo_offer_level);
  ASSERT_TRUE(StoreManager::Instance().canShowComboPack());
  // Both ends are read before the first case moves the clock.
  const struct {
    const char* key;
    int64_t end;
    void (*open)();
  } offers[] = {
      {"1plus2pack", StoreManager::Instance().comboOfferEnd(), [] { OfferComboController::createAndPopup({}); }},
      {"worldcuppack", championsDays().end, [] { WorldCupOfferController::createAndPopup({}); }}};
  for (const auto& offer : offers) {
    SCOPED_TRACE(offer.key);
    offer.open();
    runFor(2);
    ASSERT_TRUE(on<OfferPopup>());
    // Exactly the end, which no longer belongs to the offer. The page is open at that moment and
    // must go by itself, and a purchase tried afterwards must bring nothing.
    gameClock().setUtcMilliseconds(offer.end);
    const Purse before = purse();
    buy(offer.key);
    EXPECT_FALSE(collect());
    EXPECT_EQ(purse().coins, before.coins);
    EXPECT_FALSE(onTop());
  }
}

TEST(CoinPictures, GrowWithTheCoins) {
  // The step lies exactly at 1000: 999 coins still show picture 1, and one more shows picture 2.
  for (auto [coins, picture] : {std::pair(50, 1), {999, 1}, {1000, 2}, {5000, 4}, {25000, 6}})
    EXPECT_EQ(StoreManager::coinPicture(coins), picture) << coins;
}

}  // namespace
