/*
 * Checks the rules that tables and texts must keep, and the way from there into the running game.
 * SetUp() reads the project's real content and swaps its levels for three small ones; the tests of
 * rules then spoil a copy and look for the complaint. Two others go further: one packs spoilt
 * tables into a bundle and has the game read them, the other builds the tables and levels and
 * loads a level through the managers the game uses. The data path points at the small content's
 * output, so a test must write or build bundles there before the game can read them.
 */
#include "assets/asset_packs.h"
#include "assets/download_manager.h"
#include "assets/font_loader.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "packer/built_levels.h"
#include "services/pack_delivery.h"
#include "small_content.h"

namespace {

// Holds two contents side by side: the real one in memory, and the small one on disk from the base
// class. They meet where a test writes the real tables into the small folder.
class TablesTest : public SmallContent {
 protected:
  void SetUp() override {
    SmallContent::SetUp();
    std::vector<std::string> problems;
    // Has to come without problems, otherwise the cases would start from content that is already
    // broken.
    real = readOverview(CONTENT_FOLDER, problems);
    ASSERT_EQ(problems, std::vector<std::string>());
    // The names stand for models that no file backs yet. A test that builds them writes the files
    // itself.
    real.levels = {"First", "Second", "Third"};
    real.tables["level_info"] = levelRows();
    // Must lie below the number of levels, which is now three. With 3 the check would complain, as
    // one of the cases shows.
    real.tables["game_config"]["repeat_start_level"] = 1;
    ResUtil::SetDataPath(folder / "output");
  }

  // The smallest rows that pass the checks. Progress and value belong together and have one entry
  // each; emptying one of them is a case below.
  static Json levelRows() {
    Json rows = Json::array();
    for (const char* model : {"First", "Second", "Third"}) {
      // The size is taken before the row is added, so the ids run 1, 2, 3.
      rows.push_back({{"id", rows.size() + 1},
                      {"prefab_name", model},
                      {"screw_counts", {1, 1}},
                      {"progress", {50}},
                      {"value", {0.5}},
                      {"weight_ids", {3}},
                      {"difficult_config_ref", "difficult_config"}});
    }
    return rows;
  }

  // The tests change it freely, as each has its own fixture and reads it anew.
  ContentOverview real;
};

TEST_F(TablesTest, ARuleThatIsBrokenIsNamedWithFileAndRow) {
  // The place is a path into the table's JSON and counts from 0, while messages name rows by their
  // id or from 1: /level_info/1 is the row that they call level 2. The value is JSON text, hence
  // the quotes within quotes for a string.
  struct {
    const char *table, *place, *value, *problem;
  } const cases[] = {
      {"store", "/dollarProducts/0/price", "0", "store.json: coins1: a price below 1"},
      {"store", "/dollarProducts/3/price", "9.99", "store.json: coins4: a price that is no whole number of cents"},
      {"store", "/dollarProducts/1/id", R"("a.b.coins1")", "store.json: coins1: twice in the shop"},
      {"store", "/dollarProducts/0/item1/itemType", "14", "store.json: coins1: nobody can use item 14"},
      {"store", "/dollarProducts/0/item2", "{}", "store.json: coins1: nobody can use item 0"},
      {"store", "/dollarProducts/7/item5/itemType", "23",
       "bundle1: ui/shop/ShopCellPack.json has no PackItem for item 23"},
      {"game_config", "/piggy_bank/max_coin", "1", "store.json: piggybank: pays other coins"},
      {"game_config", "/item_unlock/hammer", "5", "item_unlock: two boosters on one level"},
      {"game_config", "/repeat_start_level", "3", "repeat_start_level: not below the number of levels"},
      {"game_config", "/revive_pack/0/0", R"("gone")", "revive_pack: no product gone"},
      {"game_config", "/no_ads_pack/pop_times", "[3]", "no_ads_pack: pop_times"},
      {"game_config", "/level_win_reward/multiplier/2", "[3, 5]", "level_win_reward: not three ascending factors"},
      {"level_info", "/1/id", "1", "level 1: levels are not numbered"},
      {"level_info", "/1/prefab_name", R"("Fourth")", "level 2: no model levels/Fourth.json"},
      {"level_info", "/1/screw_counts", "[0, 0]", "level 2, screw_counts: no weight above 0"},
      {"level_info", "/1/value", "[]", "level 2: progress and value"},
      {"level_info", "/1/screw_shuffle_range", "[1]", "level 2: screw_shuffle_interval"},
      {"level_info", "/1/difficult_config_ref", R"("none")", "level 2: no table none"},
      {"level_info", "/1",
       R"({"id": 2, "value": [0], "weight_ids": [1, 2], "difficult_config_ref": "difficult_config"})",
       "level 2: value 0 leaves nothing to draw in revive"},
      {"difficult_config", "/dda2", "[]", "difficult_config.json: dda2: no weight above 0"},
      {"daily_bonus", "/6/day", "8", "daily_bonus.json: days: not 1 to 7"},
      {"lucky_wheel", "/free/0/type", "19", "lucky_wheel.json: free, id 1: no sprite wheel_atlas/daily_wheel_item19"},
      {"lucky_wheel", "/free/0/rate", "-1", "lucky_wheel.json: free: a weight below 0"},
      {"encourage_content", "/level_win/0/number_hard", "[9, 1]", "level_win, id 1: a number without a range"},
      {"merge_activity_time", "/merge_activity_time/0", R"({"eventId": 7, "startDate": "2027-02-01"})",
       "no such event"},
      {"multi_tiers_activity", "/multi_tiers_activity/0/multiTiers/0/productId", R"("x")", "no product x"},
      {"multi_tiers_activity", "/multi_tiers_activity/0/multiTiers/0/productId", R"("coins1")", "coins1 is paid for"},
      {"pass_rewards", "/rewards/0/passReward/frameId", "7", "frame 7 is not the pass's"},
      {"win_streak_tiers", "/win_streak_tiers_1/1/box_ref", "9", "id 2: no sprite winstreak_box_9"},
      {"pinball_stages", "/pinball_stages_1/0/rewards/0/itemType", "14", "id 1: nobody can use item 14"},
      {"race", "/race/0/rankReward1/0/itemType", "999", "race.json: race, id 3001, rankReward1, 1: nobody can use"},
      {"race", "/race/0/rankReward1/0/itemType", "22", "nobody can use item 22"},
      {"collectReward", "/key_hunt/2/item/itemCount", "-5", "key_hunt, 3, item: an item with a count below 1"},
      {"merge_products", "/merge_pass_bakery/1/normalReward/0/itemCount", "0",
       "merge_pass_bakery, 2, normalReward, 1: an item with a count below 1"},
      {"weekly_quest_rewards", "/weekly_quest_chests/0/reward/0", R"({"itemTyp": 1, "itemCount": 60})",
       "reward, 1: nobody can use item 0"},
  };
  std::vector<std::string> problems;
  // The unchanged tables must pass first, so that each complaint below comes from its one change.
  checkTables(real, problems);
  ASSERT_EQ(problems, std::vector<std::string>());
  for (const auto& [table, place, value, problem] : cases) {
    // A copy for each case, so that the changes don't add up.
    ContentOverview changed = real;
    // A member that isn't there yet is added by this, as with screw_shuffle_range, which
    // levelRows() leaves out. A wrong path may therefore add something new and change no rule's
    // outcome; the search for the message shows that.
    changed.tables[table][Json::json_pointer(place)] = parseJson(value);
    problems.clear();
    checkTables(changed, problems);
    std::string all = fmt::format("{}", fmt::join(problems, "\n"));
    // More complaints may come with the expected one, since one value can break several rules.
    EXPECT_NE(all.find(problem), std::string::npos) << problem << "\n" << all;
  }
}

TEST_F(TablesTest, ALevelOfAnUnknownKindIsNamed) {
  std::vector<std::string> problems;
  // Dog has a kind that isn't among the kinds. The 7 is no row at all, so its message has an empty
  // name between the brackets.
  spellOutLevels(parseJson(R"({"kinds": {"easy": {}}, "levels": [{"prefab_name": "Cat", "kind": "easy"},
                                                                 {"prefab_name": "Dog", "kind": "esay"}, 7]})"),
                 problems);
  EXPECT_EQ(problems, (std::vector<std::string>{"config/level_info.json: level 2 (Dog): no kind esay",
                                                "config/level_info.json: level 3 (): no row of members"}));
}

TEST_F(TablesTest, ALevelThatCannotBeMeasuredIsNamedWithItsFile) {
  write("config/level_info.json", R"([{"id": 1, "prefab_name": "Cat"}])");
  // Valid as JSON, but 1e999 is far beyond the largest double of about 1.8e308, so the number
  // can't be held.
  write("levels/Cat.json", R"({"pieces": [{"size": 1e999}]})");
  std::vector<std::string> problems;
  // The level is left out of the result, not passed on with a wrong size.
  EXPECT_TRUE(builtLevels(folder / "content", problems).empty());
  EXPECT_EQ(problems, std::vector<std::string>{"levels/Cat.json: no JSON: one of its numbers is too large"});
}

TEST_F(TablesTest, TextsNeedEveryKeyAndTheSamePlacesInEachLanguage) {
  // Leaves two languages, so that the list of complaints below can be compared as a whole.
  real.texts.clear();
  // Keys count from 1, and the last one is included. Each gets the same text, with one place to
  // fill.
  for (int key = 1; key <= TextKeyCount; ++key) {
    real.texts["en"][textKeyName(EnumTextKey(key))] = "Level {0}";
  }
  real.texts["de"] = real.texts["en"];
  std::vector<std::string> problems;
  checkTexts(real, problems);
  ASSERT_EQ(problems, std::vector<std::string>());
  // Four changes make five complaints. The key taken from English is told twice: it is missing
  // there, and the German text that remains has no counterpart.
  real.texts["de"]["level_number"] = "Stufe {1}";
  real.texts["de"].erase("common_ok");
  real.texts["de"]["old"] = "alt";
  real.texts["en"].erase("common_yes");
  checkTexts(real, problems);
  EXPECT_EQ(problems, (std::vector<std::string>{
                          "texts/en.json: common_yes: is missing", "texts/de.json: common_ok: is missing",
                          "texts/de.json: level_number: fills other places than in English",
                          "texts/de.json: common_yes: is not in en.json", "texts/de.json: old: is not in en.json"}));
}

/// French puts a space before some marks. It must be one at which no line ends.
TEST_F(TablesTest, NoLineOfATextCanBeginWithAMark) {
  for (const auto& [code, texts] : real.texts) {
    for (const auto& [key, text] : texts.items()) {
      // These are ordinary spaces, at which a line may break. A space that doesn't break is
      // another character and is not found by this search.
      for (const char* mark : {" !", " ?", " :", " ;"}) {
        EXPECT_EQ(toText(text).find(mark), std::string::npos) << code << ": " << key;
      }
    }
  }
}

/// Remote settings and later versions bring tables of any shape: whatever stands in them, the game goes on.
TEST_F(TablesTest, TablesOfAnyShapeAreReadWithoutHarm) {
  // The game deciphers the tables with this key and vector, so they must be packed with the same;
  // otherwise the spoilt contents would never be reached.
  const std::string key = ResManager::GetBundleKey(), vector = EncryptUtil::settings().vector;
  // The texts are packed as a list of rows with id, key and value, not as an object from key to
  // text.
  real.texts["en"] = Json::array({{{"id", 1}, {"key", "common_ok"}, {"value", "OK"}}});
  // The fixed seed makes a failing round come back in the next run.
  std::mt19937 random(3);
  const Json others[] = {nullptr, -1, 1e300, "text", "", Json::array(), Json::object(), Json::array({nullptr}), true};
  for (int round = 0; round < 150; ++round) {
    BundleWriter writer;
    // Takes its table by value, so the real one stays whole and each round starts from it again.
    auto spoil = [&](Json table) {
      // One to five spots are replaced, by the number of the round: round 0 changes one, round 4
      // five, round 5 one again.
      for (int i = 0; i < 1 + round % 5; ++i) {  // somewhere in the tree stands something else
        Json* place = &table;
        // Starts at the root and goes on downwards with a chance of four in five, until it meets a
        // value that holds nothing. The table as a whole can be replaced too. Each spot is sought
        // from the root again, because an earlier replacement may have removed what was below it.
        while (place->is_structured() && !place->empty() && random() % 5) {
          place = &*std::next(place->begin(), std::ptrdiff_t(random() % place->size()));
        }
        *place = others[random() % std::size(others)];
      }
      return writeJson(table);
    };
    for (const auto& [name, table] : real.tables) {
      writer.add("text", name, EncryptUtil::Encrypt(spoil(table), key, vector));
    }
    // Unlike the tables, the texts go in without being enciphered.
    writer.add("text", "locale_en", spoil(real.texts["en"]));
    resetWorld();
    writeFile(output("Config/configs.ab"), writer.write());

    // From here on nothing is compared: the round passes when the calls come back. A new reader of
    // a table belongs in this list to be covered.
    TableGameConfig& config = TableManager::getGameConfig();
    int price = 0, count = 0;
    config.getItemPrice(ItemType::Hammer, false, price, count);
    for (int difficulty = 0; difficulty < 3; ++difficulty) {
      config.levelWinBase(difficulty), config.levelWinMultiplier(difficulty);
    }
    TableManager::getStoreItem("coins1");
    TableManager::getTableDailyBonusItem(1);
    TableManager::getDailyWheel();
    TableManager::getEncourageContent();
    TableManager::GetTableMergeActivityTime();
    TableManager::GetUnlockElementInfo(1);
    // Numbers below the first level, on it, just past the three rows and far beyond them.
    for (int level : {0, 1, 4, 1000000}) {
      TableManager::GetTableDiffcultConfig(TableManager::GetLevelInfoItem(level).difficult_config_ref);
    }
    AssetPackConfig::GetOnDemandAssetPackName("Second");
    LocaleManager::Instance().Init();
    LocaleManager::Instance().ResetTexts();
    FontLoader::Instance()->Init();
    step();
  }
}

/// The way of a level from its source to the player who has come to it.
TEST_F(TablesTest, LevelsLieInThePacksWhereTheGameFetchesThem) {
  // The first level that no longer fits into the first pack.
  constexpr size_t Fetched = AssetPackConfig::LevelsInPack + 1;
  real.tables["game_config"]["repeat_start_level"] = 1;
  Json& levels = real.tables["level_info"];
  // Copied out before the list is overwritten in the next statement, which would take these rows
  // with it.
  const std::vector<Json> others(levels.begin() + 1, levels.end());
  levels = Json::array({levels[0]});
  while (levels.size() < Fetched - 1) levels.push_back(levels[0]);
  // The rows of First now fill the first pack. Second follows as number Fetched and Third comes
  // right after it, so both lie beyond it.
  for (const Json& row : others) levels.push_back(row);
  // Repeated rows all carry the id 1, but levels must be numbered in order from 1.
  for (size_t i = 0; i < levels.size(); ++i) levels[i]["id"] = i + 1;
  for (const auto& [name, table] : real.tables) write("config/" + name + ".json", writeJson(table));
  // The tables name these sprites by number, and the build refuses those that are missing. Tiny
  // empty pictures are enough, as nothing here looks at them.
  for (const std::string& sprite : real.sprites) {
    if (sprite.starts_with("common_atlas/reward_icon") || sprite.starts_with("winstreak_atlas/winstreak_box") ||
        sprite.starts_with("wheel_atlas/daily_wheel_item"))
      write("ui/" + sprite + ".svg", "<art width='4' height='4'></art>");
  }
  for (const std::string& model : real.levels) write("levels/" + model + ".json", R"({"size": [1, 1]})");
  // Each font the real content knows gets a recipe under its name, all with the same face, so that
  // the tables that name them find them.
  for (const std::string& font : real.fonts) {
    write("fonts/" + font + ".json", R"({"faces": [{"file": "quicksand/Quicksand-Bold.ttf"}]})");
  }
  ASSERT_EQ(build(), std::vector<std::string>());
  // The first pack comes with the game as a bundle. What lies beyond is not there and must be
  // fetched.
  EXPECT_TRUE(std::filesystem::exists(output("Screw/first.ab")));
  EXPECT_FALSE(std::filesystem::exists(output("Screw/second.ab")));

  // Stands in for a download: packs are taken from the folder into which the build has put them.
  localDeliverySettings().folder = output("packs");
  // Tells three outcomes apart: true for a model, false when the game was told that there is none,
  // and nothing when no answer came within two steps.
  auto load = [&](int level) {
    std::optional<bool> found;
    ResManager::Instance()->LoadLevelPrefabAsync(TableManager::GetLevelInfoItem(level),
                                                 [&](const auto& model) { found = model != nullptr; });
    step(2);
    return found;
  };
  EXPECT_EQ(load(1), true);
  // Shows that the settings of the built table have arrived, and not merely the defaults.
  EXPECT_EQ(TableManager::getGameConfig().combo_offer_product_key, "1plus2pack");
  EXPECT_EQ(logged(), std::vector<std::string>());
  // The same level is asked for before and after its pack is fetched, so the change from false to
  // true is the work of the download.
  EXPECT_EQ(load(int(Fetched)), false);
  std::string pack = AssetPackConfig::GetOnDemandAssetPackName("Second");
  EXPECT_EQ(pack, "levels_ap_1");
  auto task = DownloadManager::Instance()->StartOrAttach(pack, DownloadMode::Foreground);
  step(10);
  EXPECT_EQ(task->State, DownloadState::Succeeded);
  EXPECT_EQ(load(int(Fetched)), true);
  // Players may come further than there are levels. Such a number must still lead to a row whose
  // model can be loaded.
  EXPECT_EQ(load(1000000), true);
}

}  // namespace
