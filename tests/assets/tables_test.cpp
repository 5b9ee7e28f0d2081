/*
 * Checks how tables turn raw numbers and JSON into the values the game works with, and that the
 * cipher reverses itself. The parsers are fed small JSON texts and their results are compared with
 * values worked out by hand. Only the cipher needs setting up first, because decryption takes its
 * vector from the settings.
 */
#include "assets/content_tables.h"
#include "assets/encrypt_util.h"
#include "assets/game_config.h"
#include "assets/level_tables.h"
#include "test_world.h"

namespace {

class Tables : public TestWorld {};

// Levels after the last row repeat the rows behind repeatStart. With 1000 rows and a start of 200
// a round has 800 levels: 1001 gives row 201 in round 1, 1800 gives row 1000, and 1801 gives row
// 201 in round 2.
TEST_F(Tables, PastTheLastLevelTheyComeRoundAgain) {
  struct {
    int level, rows, repeatStart, row, rounds;
  } const cases[] = {{1000, 1000, 200, 1000, 0}, {1001, 1000, 200, 201, 1}, {1800, 1000, 200, 1000, 1},
                     {1801, 1000, 200, 201, 2},  {4, 3, 0, 1, 1},           {0, 3, 1, 0, 0}};
  for (const auto& [level, rows, repeatStart, row, rounds] : cases) {
    EXPECT_EQ(TableLevelInfo::convert(level, rows, repeatStart), std::pair(row, rounds)) << level;
  }
}

TEST_F(Tables, ARemoteGroupChangesWhatItNamesAndNothingElse) {
  TableGameConfig config;
  config.parseFirstOffer(parseJson(R"({"start_level": 9, "pop_interval": 5, "pop_location": ["home"]})"));
  // The second group names only the interval, so level and location stay. The interval comes in
  // seconds and is kept in milliseconds: 60 becomes 60000.
  config.parseFirstOffer(parseJson(R"({"pop_interval": 60})"));
  EXPECT_EQ(config.first_offer_level, 9);
  EXPECT_EQ(config.first_offer_pop_interval, 60000);
  EXPECT_EQ(config.first_offer_pop_location, std::vector<std::string>{"home"});

  config.parseRemoveAdsOffer(parseJson(R"({"pop_times": [1, 3]})"));
  EXPECT_EQ(config.no_ads_pack_pop_times, (std::vector{1, 3, 5, 7, 9, 11, 13, 15, 17, 19, 21, 23}));

  // Each row of multipliers is kept with the largest first. Only two base rewards are given, so
  // index 2 takes the last one, 20.
  config.parseLevelWinConfig(parseJson(R"({"base_reward": [10, 20], "multiplier": [[1, 2, 3], [2, 3, 5]]})"));
  EXPECT_EQ(config.level_win_multiplier, (std::vector<std::vector<int>>{{3, 2, 1}, {5, 3, 2}}));
  EXPECT_EQ(config.levelWinBase(2), 20) << "the hardest levels pay no less than hard ones";
  config.parseLevelWinConfig(parseJson(R"({"base_reward": [15, 30]})"));
  EXPECT_EQ(config.levelWinMultiplier(0), (std::vector{5, 3, 2})) << "the most is in the middle of the bar, as ever";
}

// "net.game.pack" is found as "pack", ahead of the coin product of that name. item2 is a bare 7
// and no item, so it is left out. The price is a plain number for money and an itemCount for
// coins, and an ad product costs 0 whatever it says.
TEST_F(Tables, ProductsAreKnownByTheLastPartOfTheirName) {
  TableStore store;
  store.parse(parseJson(R"({
    "dollarProducts": [{"id": "net.game.pack", "price": 499, "item1": {"itemType": 1, "itemCount": 5}, "item2": 7,
                        "item3": {"itemType": 13, "itemCount": 2}}],
    "coinProducts": [{"id": "pack", "price": {"itemCount": 1}}, {"id": "hammer", "price": {"itemCount": 900}}],
    "adProducts": [{"id": "free", "price": 5}]})"));
  EXPECT_EQ(store.getTableStoreItem("pack")->price, 499) << "money comes before coins";
  EXPECT_EQ(store.getTableStoreItem("pack")->items, (std::vector<Item>{{ItemType::Coin, 5}, {ItemType::Hammer, 2}}));
  EXPECT_EQ(store.getTableStoreItem("hammer")->price, 900);
  EXPECT_EQ(store.getTableStoreItem("free")->price, 0);
  EXPECT_FALSE(store.getTableStoreItem("gone"));
}

TEST_F(Tables, AnEventBeginsAtTheHourOfItsOffset) {
  auto window = TableMergeActivityTimeItem::parse(
      parseJson(R"({"eventId": 3, "startDate": "2024-03-01", "endDate": "2024-03-02", "hourOffset": -8})"));
  // Midnight UTC of 1 March 2024 is 1709251200000; the offset of -8 hours takes off 28800000, so
  // the event starts at 16:00 UTC the day before.
  EXPECT_EQ(window.startTime, 1709222400000);
  EXPECT_EQ(window.endTime - window.startTime, 86400000);
}

TEST_F(Tables, TheCipherGivesBackWhatWentInOrThrows) {
  const std::string vector = "0123456789abcdef";
  EncryptUtil::setSettings({"", "", vector});
  for (size_t size : {0, 1, 15, 16, 17, 1000}) {
    std::string plain(size, 'x'), hidden = EncryptUtil::EncryptBytes(plain, "key", vector);
    // Padding is added even to full blocks: 15 bytes become 16, but 16 become 32.
    EXPECT_EQ(hidden.size(), (size / 16 + 1) * 16);
    EXPECT_EQ(EncryptUtil::DecryptBytes(hidden, "key"), plain);
    // Without its first byte the length is no longer a multiple of 16.
    EXPECT_THROW(EncryptUtil::DecryptBytes(hidden.substr(1), "key"), std::exception);
  }
  // The three leading bytes are a UTF-8 byte order mark, which does not come back with the text.
  EXPECT_EQ(EncryptUtil::Decrypt(EncryptUtil::Encrypt("\xEF\xBB\xBFtext", "key", vector), "key"), "text");
  EXPECT_THROW(EncryptUtil::Decrypt("no Base64!", "key"), std::exception);
  EXPECT_THROW(EncryptUtil::EncryptBytes("x", "key", "short"), std::exception);
}

}  // namespace
