/*
 * Gives shop tests a world in which payments run against a test store and system screens answer by
 * script. A test usually calls arrive, buys by a tap or with buy, takes the reward with collect
 * and compares two Purse snapshots. The member sheet decides how the purchase sheet is answered.
 */
#pragma once

#include <filesystem>

#include "assets/table_manager.h"
#include "game/game_world.h"
#include "services/platform_store.h"
#include "shop/offers.h"
#include "shop/store_manager.h"
#include "shop/store_reward_controller.h"

/// A player at home who can pay: the test store's sheet is answered as `sheet` says.
class ShopWorld : public GameWorld {
 protected:
  void SetUp() override {
    // Removed before the world starts, so that purchases left by an earlier run are not found.
    std::filesystem::remove(testStoreFile());
    GameWorld::SetUp();
    // The script reads sheet at the time of the question, so a test can change the answer between
    // two purchases. Screens other than consent and purchase are answered with "watch".
    scriptSystemScreens([this](const std::string& name) {
      return name == "consent" ? "accept" : name == "purchase" ? sheet : std::string("watch");
    });
  }
  void TearDown() override {
    GameWorld::TearDown();
    // The file goes after the world, so that nothing written while it ends is left behind.
    std::filesystem::remove(testStoreFile());
  }

  /// At home, with everything closed that has opened by itself.
  void arrive(int level = 3) {
    atLevel(level);
    // Being home is not enough, as payments become ready separately. A failed assertion leaves
    // arrive but not the test that called it.
    ASSERT_TRUE(until([] { return controller().EnterGameFinish && StoreManager::Instance().isPaymentInited; }));
    // This gives popups that open by themselves time to appear. The loop below waits as long after
    // each one it closes, since another may follow.
    runFor(1);
    while (Ref<UIPopupBase> popup = onTop()) popup->Close(), runFor(1);
    ASSERT_TRUE(atHome());
  }
  /// Takes what the reward popup shows, if there is one.
  static bool collect() {
    // False here means that no reward came within two seconds; at the end it means that the popup
    // did not close within six.
    if (!until([] { return UIManager::Instance()->ExistsUI<StoreRewardController>(); }, 2)) return false;
    while (!on<StoreRewardController>()) onTop()->Close();  // what else had to be said
    runFor(1.2);
    tap(glm::vec2(360, 1100));
    return until([] { return !UIManager::Instance()->ExistsUI<StoreRewardController>(); }, 6);
  }
  static void buy(const std::string& key) {
    StoreManager::Instance().buyProduct(key);
    runFor(0.2);
  }

  /// The first time at which their pack is sold.
  static WorldCupOfferController::Window championsDays() {
    // The first entry of open_time is a pair of start and end, in UTC milliseconds.
    const Json& times = memberOf(TableManager::getGameConfig().world_cup_pack, "open_time")[0];
    return {toInteger(times[0]), toInteger(times[1])};
  }

  // A snapshot of what purchases can change. Adding items to one gives the purse to expect
  // afterwards: 100 coins plus a Coin item of 500 make 600.
  struct Purse {
    int coins, holes, cleaners, hammers, rockets, energySeconds;
    bool hasAds;
    bool operator==(const Purse&) const = default;
    Purse operator+(const std::vector<Item>& items) const {
      Purse sum = *this;
      for (const Item& item : items) {
        switch (item.itemType) {
          case ItemType::Coin:
            sum.coins += item.itemCount;
            break;
          case ItemType::AddHole:
            sum.holes += item.itemCount;
            break;
          case ItemType::Cleaner:
            sum.cleaners += item.itemCount;
            break;
          case ItemType::Hammer:
            sum.hammers += item.itemCount;
            break;
          case ItemType::Rocket:
            sum.rockets += item.itemCount;
            break;
          case ItemType::UnlimitedEnergy:
            // The count of this item is in seconds.
            sum.energySeconds += item.itemCount;
            break;
          case ItemType::RemoveAds:
            // Ads are a state and not an amount, so the item's count does not matter.
            sum.hasAds = false;
            break;
          default:
            break;
        }
      }
      return sum;
    }
  };
  static Purse purse() {
    const ProfileManager& player = ProfileManager::Instance();
    int64_t start = 0, end = 0;
    player.getUnlimitedEnergyTime(start, end);
    // The values must keep the order of Purse's fields: two exchanged counts would still compile.
    return {player.getMoney(),       player.getAddHoleCount(), player.getCleanerCount(), player.getHammerCount(),
            player.getRocketCount(), int(end - start),         !player.getRemoveAdFlag()};
  }
  /// Free energy runs out meanwhile.
  static void expectPurse(const Purse& expected, int seconds = 20) {
    Purse now = purse();
    // Energy is compared with a tolerance, so 1785 passes for an expected 1800. It is then set
    // equal so that the comparison below is exact for all the rest.
    EXPECT_NEAR(now.energySeconds, expected.energySeconds, seconds);
    now.energySeconds = expected.energySeconds;
    EXPECT_EQ(now, expected);
  }
  // With this operator googletest prints a readable purse when a comparison fails.
  friend std::ostream& operator<<(std::ostream& out, const Purse& purse) {
    return out << purse.coins << " coins, " << purse.holes << " holes, " << purse.cleaners << " cleaners, "
               << purse.hammers << " hammers, " << purse.rockets << " rockets, " << purse.energySeconds
               << " s of energy" << (purse.hasAds ? ", ads" : ", no ads");
  }

  std::string sheet = "buy";
};
