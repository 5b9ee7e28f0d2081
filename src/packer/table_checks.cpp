/*
 * Checks the packed config tables and texts against each other and against the sprites, fonts and
 * models at hand. isWhole() tells which tables and languages are missing; checkTables() runs a
 * table's own rules and then searches most tables for items; checkTexts() compares the languages
 * with English. Rules report through a TableCheck made for one table, which puts the file's name
 * before the problem. A broken rule is noted and the check goes on, so one run can tell many
 * problems.
 */
#include "packer/table_checks.h"

#include <numeric>

#include "assets/content_tables.h"
#include "assets/game_util.h"
#include "assets/level_tables.h"
#include "assets/locale_manager.h"
#include "assets/locale_text.h"
#include "foundation/time_util.h"

namespace {

/// The rules for one file. A row is named as a person would find it.
class TableCheck {
 public:
  // Content and problem list are held by reference and must outlast the check; the table's name is
  // its own copy.
  TableCheck(const ContentOverview& content, std::string table, std::vector<std::string>& problems)
      : _content(content), _table(std::move(table)), _problems(problems) {}

  // Throws when the table isn't there, so a check is made only for tables that content holds.
  const Json& json() const { return _content.tables.at(_table); }

  // Only takes note and never stops the caller. Code that can't go on after a broken rule must
  // test the condition again itself, as checkLevels does for a missing difficulty table.
  void require(bool holds, const std::string& row, const std::string& rule) {
    if (!holds) _problems.push_back("config/" + _table + ".json: " + row + ": " + rule);
  }
  // With `filled`, the text must also have a place "{0}" for a number or name. Without English
  // texts nothing is checked here, as isWhole() tells of that once instead of at each key.
  void requireText(const std::string& row, const std::string& key, bool filled = false) {
    auto english = _content.texts.find("en");
    if (english == _content.texts.end()) return;
    require(english->second.contains(key), row, "no text " + key);
    std::string text = readText(english->second, key);
    // A missing or empty text is excused here, so a missing key isn't reported a second time for
    // its lack of "{0}".
    require(!filled || text.empty() || text.find("{0}") != std::string::npos, row, "text " + key + " has no {0}");
  }
  // May return null, after reporting it. The product belongs to the store kept in this check, so
  // the pointer must not be used once the check is gone.
  const TableStoreItem* requireProduct(const std::string& row, const std::string& key) {
    // The store is parsed at the first question and kept, since one table may ask for many
    // products. Without a store table an empty one is parsed.
    if (!_store) _store.emplace().parse(_content.tables.contains("store") ? _content.tables.at("store") : Json());
    const TableStoreItem* product = _store->getTableStoreItem(key);
    require(product, row, "no product " + key);
    return product;
  }
  void requireItem(const std::string& row, const Item& item) {
    // Merge pieces are of use only to tables named "merge_..."; elsewhere an item must be of a
    // kind that can be given.
    const bool isPiece = item.itemType == ItemType::MergePiece && _table.starts_with("merge_");
    require(isPiece || itemKind(item.itemType).isGift, row, fmt::format("nobody can use item {}", int(item.itemType)));
    require(item.itemCount > 0, row, "an item with a count below 1");
    // An icon is needed in two sizes: an icon "x" asks for the sprites "common_atlas/x" and
    // "common_atlas/x_big". An item type without an icon needs neither.
    for (const char* size : {"", "_big"}) {
      std::string icon = GameUtil::itemIcon(item.itemType);
      require(icon.empty() || _content.sprites.contains("common_atlas/" + icon + size), row,
              "no sprite " + icon + size);
    }
  }
  /// Weights of a draw: none below 0, and something to draw.
  void requireWeights(const std::string& row, const std::vector<int>& weights) {
    // Both rules are needed: -1 and 5 add up to 4, yet one of them is below 0. An empty list adds
    // up to 0 and is reported by the second rule.
    require(std::all_of(weights.begin(), weights.end(), [](int weight) { return weight >= 0; }), row,
            "a weight below 0");
    require(std::accumulate(weights.begin(), weights.end(), 0) > 0, row, "no weight above 0");
  }

 private:
  const ContentOverview& _content;
  std::string _table;
  std::vector<std::string>& _problems;
  std::optional<TableStore> _store;
};

template <class T>
bool ascends(const std::vector<T>& numbers) {
  // Strictly: the comparison also objects to equal neighbours, so 1, 2, 3 ascends and 1, 2, 2 does
  // not. A single number or none ascends.
  return std::is_sorted(numbers.begin(), numbers.end(), std::less_equal<T>()) || numbers.size() < 2;
}

// --- the shop ---

/// Templates that show what a pack holds, and how the keys of their packs begin.
constexpr std::pair<std::string_view, std::string_view> PackTemplates[] = {
    {"shop/ShopCellPack", "bundle"},
    {"shop/ShopCellFirstPack", "firstpurchase"},
    {"shop/ShopCellNoAdsPack", "noadsbundle"},
    {"shop/BottomPackSpecial", "bundle"},
    {"shop/BottomPackFirst", "firstpurchase"},
    {"shop/BottomPackCombo", "1plus2pack"},
    {"shop/BottomPackRevive", "failoffer"},
    {"offerspecial/OfferSpecialPopup", "bundle"},
    {"offerrookie/FirstPurchase", "firstpurchase"},
    {"offercombo/OfferComboPopup", "1plus2pack"},
    {"offerremoveads/RemoveAdsPop", "noadsbundle"},
    {"offeraddslot/OfferAddSlotPopup", "permanent1"},
    {"world_cup_offer/WorldCupOfferPopup", "worldcuppack"},
    {"common/AdFreeCoin", "videocoin"}};

// Goes through the whole tree below the node. A PackItem that states no item counts as coins.
void collectPackItems(const Json& node, std::set<ItemType>& found) {
  if (node.contains("PackItem")) found.insert(ItemType(readInteger(node["PackItem"], "item", int(ItemType::Coin))));
  for (const Json& child : memberOf(node, "children")) collectPackItems(child, found);
}

/// A good without a PackItem would be sold, and never shown.
void checkPackItems(const ContentOverview& content, const TableStoreItem& pack, TableCheck& check) {
  for (const auto& [name, packs] : PackTemplates) {
    // A key can belong to several templates, and each must show all goods by itself: "bundle3" is
    // held against the three that stand beside "bundle". "noadsbundle" is not among them, as only
    // the beginning counts.
    if (!pack.key.starts_with(packs)) continue;
    std::vector<std::string> later;  // the build itself will tell them
    std::set<ItemType> shown;
    // The expanded tree is searched, because a PackItem may come from a template nested inside the
    // one named here.
    collectPackItems(content.templates.expand({{"template", name}}, "", later), shown);
    // A template without any PackItem is not held to the rule.
    if (shown.empty()) continue;
    shown.insert(ItemType::RemoveAds);  // the whole template is about it
    for (const Item& item : pack.items) {
      check.require(shown.contains(item.itemType), pack.key,
                    fmt::format("ui/{}.json has no PackItem for item {}", name, int(item.itemType)));
    }
  }
}

void checkStore(const ContentOverview& content, TableCheck& check) {
  // Products that code asks for by name.
  static constexpr const char* Needed[] = {
      "coins1",    "coins2",     "coins3",         "coins4",   "coins5",    "coins6",        "bundle0",
      "bundle1",   "bundle2",    "bundle3",        "bundle4",  "bundle5",   "firstpurchase", "1plus2pack",
      "noads",     "noads2",     "noadsbundle",    "pass",     "mergepass", "piggybank",     "worldcuppack",
      "failoffer", "permanent1", "1plus2packfree", "videocoin"};
  for (const char* key : Needed) check.requireProduct("products", key);

  // Shared by the three lists, so a key that stands once under dollars and once under coins is
  // found as well.
  std::set<std::string> keys;
  auto checkProducts = [&](const char* list, ItemType price) {
    for (const Json& node : memberOf(check.json(), list)) {
      TableStoreItem product = TableStoreItem::parse(node, price);
      check.require(keys.insert(product.key).second, product.key, "twice in the shop");
      // Products for watching an ad need no price.
      check.require(price == ItemType::Ad || product.price > 0, product.key, "a price below 1");
      // Compares the number as written with the price as parsed; where they differ, parsing has
      // lost a part of it.
      check.require(price != ItemType::Dollar || toNumber(memberOf(node, "price")) == product.price, product.key,
                    "a price that is no whole number of cents");
      // Goes through the members as written, not through product.items: there an empty item would
      // already be gone and could not be reported.
      for (const auto& [member, value] : node.items()) {
        if (!member.starts_with("item")) continue;
        const Item item = Item::Parse(value).value_or(Item());  // also an empty one, which the game leaves out
        // The switch that removes ads is no gift that requireItem() would know of, so it is let
        // through, but only in products with "noads" in their key.
        const bool isSwitch = item.itemType == ItemType::RemoveAds && product.key.find("noads") != std::string::npos;
        if (!isSwitch) check.requireItem(product.key, item);
      }
      if (!product.locale_key.empty()) check.requireText(product.key, product.locale_key);
      checkPackItems(content, product, check);
    }
  };
  checkProducts("dollarProducts", ItemType::Dollar);
  checkProducts("coinProducts", ItemType::Coin);
  checkProducts("adProducts", ItemType::Ad);

  // Parsed once more from this table to reach the piggy bank as a whole product.
  TableStore store;
  store.parse(check.json());
  auto config = content.tables.find("game_config");
  // Compared only when both sides exist. A missing bank has already been reported among the needed
  // products.
  if (const TableStoreItem* bank = store.getTableStoreItem("piggybank"); bank && config != content.tables.end()) {
    check.require(
        bank->getItemCountByType(ItemType::Coin) == readInteger(memberOf(config->second, "piggy_bank"), "max_coin"),
        "piggybank", "pays other coins than the full bank of game_config holds");
  }
}

void checkTiers(const ContentOverview&, TableCheck& check) {
  const Json& entries = memberOf(check.json(), "multi_tiers_activity");
  // The loop below still looks at whatever entries there are, even when their number is wrong.
  check.require(entries.is_array() && entries.size() == 1, "multi_tiers_activity", "not one entry");
  for (const Json& entry : entries) {
    std::string row = readText(entry, "id");
    check.require(readInteger(entry, "duration") > 0, row, "no duration");
    check.require(!memberOf(entry, "multiTiers").empty(), row, "no tiers");
    for (const Json& tier : memberOf(entry, "multiTiers")) {
      std::string key = readText(tier, "productId");
      const TableStoreItem* product = check.requireProduct(row, key);
      // Already reported by requireProduct(), and there are no items or price to look at.
      if (!product) continue;
      check.require(!product->items.empty() && product->items.size() <= 4, row, key + " holds not 1 to 4 items");
      // A tier at price 0 may have any key; one that is paid for needs "endlesstier" somewhere in
      // it.
      check.require(product->price == 0 || key.find("endlesstier") != std::string::npos, row,
                    key + " is paid for, and the shop can't tell by its name whose it is");
    }
  }
}

/// Profiles know the frame of the pass by its number.
void checkPass(const ContentOverview&, TableCheck& check) {
  constexpr int Frame = 4001;
  // Set by any step that gives the frame, and asked for after the loop: at least one step must
  // give it.
  bool hasFrame = false;
  for (const Json& step : memberOf(check.json(), "rewards")) {
    const Json& reward = memberOf(step, "passReward");
    const int64_t frame = readInteger(reward, "frameId");
    hasFrame |= frame == Frame;
    // A step may go without a frame, which reads as 0; any other number than the pass's own is an
    // error.
    check.require(frame == 0 || frame == Frame, "rewards", fmt::format("frame {} is not the pass's", frame));
  }
  check.require(hasFrame, "rewards", fmt::format("no frame {}", Frame));
}

/// What the tiers of the win streak and the stages of the pinball pay.
void checkEventRewards(const ContentOverview& content, TableCheck& check) {
  // Each member of the table is taken as a list of steps, and its name goes into the row.
  for (const auto& [list, steps] : check.json().items()) {
    for (const Json& step : steps) {
      const std::string row = list + ", id " + readText(step, "id");
      for (const Item& item : readAs<std::vector<Item>>(memberOf(step, "rewards"))) check.requireItem(row, item);
      // The reference is the end of a sprite's name: 3 asks for "winstreak_atlas/winstreak_box_3".
      // The name is built for steps without one too, but then not looked for.
      const std::string box = "winstreak_box_" + readText(step, "box_ref");
      check.require(!step.contains("box_ref") || content.sprites.contains("winstreak_atlas/" + box), row,
                    "no sprite " + box);
    }
  }
}

// --- the tuning sheet ---

void checkGameConfig(const ContentOverview& content, TableCheck& check) {
  const Json& config = check.json();
  auto levels = content.tables.find("level_info");
  if (levels != content.tables.end()) {
    int64_t repeat = readInteger(config, "repeat_start_level");
    // With 200 levels the value may be 0 to 199. The lower bound of 1 lets 0 pass when the level
    // table is empty.
    check.require(repeat >= 0 && repeat < std::max<int64_t>(1, levels->second.size()), "repeat_start_level",
                  "not below the number of levels");
  }
  for (const char* list : {"common", "free_common"}) {
    std::set<int64_t> ids;
    for (const Json& price : memberOf(config, list)) {
      ids.insert(readInteger(price, "id"));
      check.require(readInteger(price, "price") > 0 && readInteger(price, "count") > 0, list,
                    "a price or count below 1");
    }
    // The ids must be exactly these six: a missing one and an unknown one both make the sets
    // differ.
    check.require(ids == std::set<int64_t>{0, 1, 2, 3, 4, 5}, list, "not one price for each id from 0 to 5");
  }
  for (const char* list : {"revive_pack", "add_energy_pack", "buy_booster_pack"}) {
    // Two lists of product keys are expected, and each key in them must be in the store.
    const Json& packs = memberOf(config, list);
    check.require(packs.is_array() && packs.size() == 2, list, "not two lists");
    for (const Json& keys : packs) {
      for (const Json& key : keys) check.requireProduct(list, toText(key));
    }
  }
  for (const char* group : {"item_unlock", "item_unlock1"}) {
    // A set keeps equal levels once: boosters at 5, 8, 8 and 12 leave three entries and fail. Four
    // different levels are required, so a fifth booster would need this number changed.
    std::set<int64_t> unlocks;
    for (auto& [booster, level] : memberOf(config, group).items()) unlocks.insert(toInteger(level));
    check.require(unlocks.size() == 4, group, "two boosters on one level: one of their lessons would be lost");
  }
  auto popTimes = readAs<std::vector<int>>(memberOf(memberOf(config, "no_ads_pack"), "pop_times"));
  // Two equal times in a row are refused as well, since ascends() is strict.
  check.require(popTimes.size() >= 2 && ascends(popTimes), "no_ads_pack", "pop_times are not two or more, ascending");
  check.requireProduct("1_plus_2_offer", readText(memberOf(config, "1_plus_2_offer"), "product_id"));
  check.require(!readText(memberOf(memberOf(config, "vip_subscription"), "weekly_vip"), "product_id").empty(),
                "vip_subscription", "no product_id");

  const Json& win = memberOf(config, "level_win_reward");
  auto factors = readAs<std::vector<std::vector<int>>>(memberOf(win, "multiplier"));
  // Both lists have one entry for each difficulty, so their lengths must stay at three together.
  check.require(readAs<std::vector<int>>(memberOf(win, "base_reward")).size() == 3 && factors.size() == 3,
                "level_win_reward", "not a row for each of the three difficulties");
  for (const auto& row : factors) {
    // The first factor above 0 and a strict rise make the other two positive as well. The size is
    // tested first, so row[0] is not read from an empty row.
    check.require(row.size() == 3 && row[0] > 0 && ascends(row), "level_win_reward", "not three ascending factors");
  }
  const Json& days = memberOf(memberOf(config, "daily_reward"), "reward_list");
  check.require(!days.empty(), "daily_reward", "no day");
  for (size_t day = 0; day < days.size(); ++day) {
    // Days are counted from 1 in the report, though the list starts at 0.
    std::string row = fmt::format("daily_reward, day {}", day + 1);
    check.require(days[day].size() == 5, row, "not five items");
    for (const Json& item : days[day]) check.requireItem(row, Item::ParseShort(item).value_or(Item()));
  }
  const Json& videos = memberOf(config, "rewarded_video_placements");
  for (std::string window : {"revive_window_coins", "booster_window_coins"}) {
    // Values are needed only while the window's "_enabled" switch is on: for "revive_window_coins"
    // that is "revive_window_coins_enabled", with its list under "revive_window_coins_values".
    check.require(!readBool(videos, window + "_enabled") || !memberOf(videos, window + "_values").empty(), window,
                  "no values");
  }
  for (auto& [event, preview] : memberOf(config, "events_preview_levels").items()) {
    // The second entry is a text key and may be left out. Where it stands, its English text must
    // have a place "{0}".
    if (preview.size() > 1) check.requireText(event, toText(preview[1]), true);
  }
}

// --- levels ---

void checkLevels(const ContentOverview& content, TableCheck& check) {
  // Collects the models that levels name, for the search for idle models at the end.
  std::set<std::string> played;
  int expected = 1;
  for (const TableLevelItem& level : readAs<std::vector<TableLevelItem>>(check.json())) {
    std::string row = fmt::format("level {}", level.levelId);
    // Counts rows, not numbers: with 1, 2, 4, 5 both 4 and 5 are reported, because the fourth row
    // is still expected to be level 4.
    check.require(level.levelId == expected++, row, "levels are not numbered 1, 2, 3 and on");
    check.require(content.levels.contains(level.prefabName), row, "no model levels/" + level.prefabName + ".json");
    played.insert(level.prefabName);
    check.require(level.difficult >= 0 && level.difficult <= 2, row, "difficulty is not 0, 1 or 2");
    check.require(!level.screw_counts.empty() && level.screw_counts.size() <= 12, row, "not 1 to 12 colours");
    check.requireWeights(row + ", screw_counts", level.screw_counts);
    // One value belongs to each progress mark, and the marks must rise strictly.
    check.require(level.progress.size() == level.value.size() && ascends(level.progress), row,
                  "progress and value don't go together");
    // There may be more intervals than ranges but not fewer, and either both lists are empty or
    // neither is.
    check.require(level.screw_shuffle_interval.size() >= level.screw_shuffle_range.size() &&
                      level.screw_shuffle_interval.empty() == level.screw_shuffle_range.empty(),
                  row, "screw_shuffle_interval and screw_shuffle_range don't go together");
    for (int interval : level.screw_shuffle_interval) check.require(interval > 0, row, "an interval below 1");

    auto difficulty = content.tables.find(level.difficult_config_ref);
    check.require(difficulty != content.tables.end(), row, "no table " + level.difficult_config_ref);
    // The rules below need its sections. The model has been noted above, so this level still
    // counts as playing it.
    if (difficulty == content.tables.end()) continue;
    for (const char* section : {"common", "revive", "dda1", "dda2", "dda3"}) {
      auto rows = readAs<std::vector<TableDiffcultConfigItem>>(memberOf(difficulty->second, section));
      // Each value scales the weights of the rows listed in weightIds; the other rows keep theirs.
      // At least one weight must stay above 0 in every section, or there would be nothing to draw
      // at that point of the level.
      for (float factor : level.value) {
        bool drawable = std::any_of(rows.begin(), rows.end(), [&](const TableDiffcultConfigItem& item) {
          bool scaled = std::count(level.weightIds.begin(), level.weightIds.end(), item.id);
          // The product is cut to a whole number, so a small factor can wipe a row out: weight 3
          // times 0.3 is 0.9 and becomes 0, while weight 4 gives 1.2 and stays at 1.
          return int(scaled ? factor * float(item.weight) : float(item.weight)) > 0;
        });
        check.require(
            drawable, row,
            fmt::format("value {} leaves nothing to draw in {} of {}", factor, section, level.difficult_config_ref));
      }
    }
  }
  // The other direction: a model that no row names is reported under its own name.
  for (const std::string& model : content.levels) check.require(played.contains(model), model, "no level plays it");
}

void checkDifficulty(const ContentOverview&, TableCheck& check) {
  for (const char* section : {"common", "revive", "dda1", "dda2", "dda3"}) {
    // Made anew for each section, so the same id may stand in "common" and in "revive", but not
    // twice in one of them.
    std::set<int> ids;
    std::vector<int> weights;
    for (const auto& row : readAs<std::vector<TableDiffcultConfigItem>>(memberOf(check.json(), section))) {
      check.require(ids.insert(row.id).second, section, fmt::format("id {} twice", row.id));
      // Both ends may be equal, which makes a range of a single sum.
      check.require(row.sum_value.size() == 2 && row.sum_value[0] <= row.sum_value[1], section,
                    fmt::format("sum_value of id {} is no range", row.id));
      weights.push_back(row.weight);
    }
    check.requireWeights(section, weights);
  }
}

// Serves two tables, each with a check of its own, so unlock levels must differ within a table but
// may be the same across the two.
void checkElements(const ContentOverview&, TableCheck& check) {
  std::set<int> levels;
  for (const auto& element : readAs<std::vector<TableElementItem>>(check.json())) {
    check.require(levels.insert(element.unlockLevel).second, element.name, "a second element on its level");
    check.requireText(element.name, element.title);
    check.requireText(element.name, element.desc);
  }
}

// --- rewards and words ---

void checkDailyBonus(const ContentOverview&, TableCheck& check) {
  std::set<int64_t> days;
  for (const Json& node : check.json()) {
    TableDailyBonusItem day = TableDailyBonusItem::parse(node);
    std::string row = fmt::format("day {}", day.dayId);
    days.insert(day.dayId);
    check.require(!day.rewards.empty(), row, "no items");
    for (const Item& item : day.rewards) check.requireItem(row, item);
  }
  // Both tests are needed: a second row for day 3 beside all seven days leaves the set as it
  // should be, and only the count of 8 rows gives it away.
  check.require(check.json().size() == 7 && days == std::set<int64_t>{1, 2, 3, 4, 5, 6, 7}, "days", "not 1 to 7");
}

void checkWheel(const ContentOverview& content, TableCheck& check) {
  const Json& sectors = memberOf(check.json(), "free");
  check.require(sectors.size() == 8, "free", "not eight sectors");
  // Gathered from all sectors and judged together after the loop: a single sector may have a rate
  // of 0 as long as another one is above it.
  std::vector<int> rates;
  for (const Json& node : sectors) {
    TableWheelItem sector = TableWheelItem::parse(node);
    rates.push_back(sector.rate);
    const std::string row = fmt::format("free, id {}", sector.id);
    // The picture follows from the number of the item's type: type 5 needs
    // "wheel_atlas/daily_wheel_item5".
    const std::string picture = fmt::format("wheel_atlas/daily_wheel_item{}", int(sector.reward.itemType));
    check.requireItem(row, sector.reward);
    check.require(content.sprites.contains(picture), row, "no sprite " + picture);
  }
  check.requireWeights("free", rates);
  auto intervals = readAs<std::vector<int>>(memberOf(check.json(), "interval"));
  // The test for an empty list must come first, as there is no smallest element to read in one.
  check.require(!intervals.empty() && *std::min_element(intervals.begin(), intervals.end()) > 0, "interval",
                "no levels to win");
}

void checkEncouragement(const ContentOverview&, TableCheck& check) {
  for (auto& [list, rows] : check.json().items()) {
    check.require(!rows.empty(), list, "no rows");
    for (const auto& word : readAs<std::vector<EncourageContentData>>(rows)) {
      std::string row = fmt::format("{}, id {}", list, word.id);
      // Praise is filled with a number, so its text must have the place "{0}".
      check.requireText(row, word.content, true);
      // Both ranges are needed, the normal and the hard one, and each may consist of a single
      // number.
      for (const auto& range : {word.number_normal, word.number_hard}) {
        check.require(range.size() == 2 && range[0] <= range[1], row, "a number without a range");
      }
    }
  }
}

void checkMergeTimes(const ContentOverview& content, TableCheck& check) {
  // Stays empty when merge_activity is missing; then each row below is reported as naming no
  // event.
  std::set<int64_t> events;
  if (auto activities = content.tables.find("merge_activity"); activities != content.tables.end()) {
    for (const Json& event : memberOf(activities->second, "merge_activity")) events.insert(readInteger(event, "id"));
  }
  for (const Json& node : memberOf(check.json(), "merge_activity_time")) {
    std::string row = readText(node, "eventId") + " from " + readText(node, "startDate");
    check.require(events.contains(readInteger(node, "eventId")), row, "no such event in merge_activity");
    // Dates are compared as time stamps, and an event that ends the moment it begins is reported
    // too.
    check.require(
        TimeUtil::dateToTimeStamp(readText(node, "startDate")) < TimeUtil::dateToTimeStamp(readText(node, "endDate")),
        row, "ends before it begins");
  }
}

void checkFonts(const ContentOverview& content, TableCheck& check) {
  // Taken from all fonts together: a language is served when any one of them lists it.
  std::set<std::string> served;
  for (const Json& font : memberOf(check.json(), "sdfFonts")) {
    std::string name = readText(font, "name");
    check.require(content.fonts.contains(name), name, "no fonts/" + name + ".json");
    for (const Json& code : memberOf(font, "locales")) served.insert(toText(code));
  }
  // Asks for the languages the game can switch to, not for those that happen to have texts.
  for (int language : SwitchLanguageController::languages()) {
    const std::string code = LocaleManager::GetLanguageNameShort(language);
    check.require(served.contains(code), code, "no font");
    check.require(memberOf(check.json(), "spacingOptions").contains(code), code, "no spacing");
  }
}

/// What events pay, wherever it stands in their tables: whatever has an item's type or count is an item.
void checkItems(const Json& json, const std::string& row, TableCheck& check) {
  // One of the two members is enough, so an item that lacks the other is judged rather than
  // overlooked. The search ends here and does not look inside the item.
  if (json.contains("itemType") || json.contains("itemCount"))
    return check.requireItem(row, Item::Parse(json).value_or(Item()));
  // Counts plain values as well, so the number in a report is the place in the list, from 1.
  size_t number = 0;
  for (const auto& [name, value] : json.items()) {
    ++number;
    if (!value.is_structured()) continue;
    const std::string id = readText(value, "id");
    // Builds the path a person would follow. The first item among the rewards of event 3 is
    // reported as "merge_activity, id 3, rewards, 1": names in objects, ids in lists, and the
    // place in the list where there is no id.
    const std::string part = json.is_object() ? name : id.empty() ? std::to_string(number) : "id " + id;
    checkItems(value, row.empty() ? part : row + ", " + part, check);
  }
}

using Rules = void (*)(const ContentOverview&, TableCheck&);
// Also the list of tables that isWhole() demands: an entry added here makes its file required.
constexpr std::pair<const char*, Rules> RulesByTable[] = {
    {"game_config", checkGameConfig},
    {"level_info", checkLevels},
    {"element_info", checkElements},
    {"element_info_1", checkElements},
    {"store", checkStore},
    {"multi_tiers_activity", checkTiers},
    {"daily_bonus", checkDailyBonus},
    {"lucky_wheel", checkWheel},
    {"encourage_content", checkEncouragement},
    {"merge_activity_time", checkMergeTimes},
    {"sdf_fonts", checkFonts},
    {"pass_rewards", checkPass},
    {"win_streak_tiers", checkEventRewards},
    {"pinball_stages", checkEventRewards},
};

/// Their own rules look at what they sell or pay.
constexpr std::string_view TablesOfItems[] = {"store", "daily_bonus", "win_streak_tiers", "pinball_stages"};

/// The places of a text: "{0}" and on, each once.
std::set<std::string> placesOf(const std::string& text) {
  // A set, so neither order nor repetition matters: "{0} of {1}" and "{1}: {0}, {0}" have the same
  // places.
  std::set<std::string> places;
  for (size_t begin = text.find('{'); begin != std::string::npos; begin = text.find('{', begin + 1)) {
    places.insert(text.substr(begin, text.find('}', begin) - begin + 1));
  }
  return places;
}

}  // namespace

bool isWhole(const ContentOverview& content, std::vector<std::string>& problems) {
  // The list may already hold problems of others; only those added from here on decide the answer.
  const size_t before = problems.size();
  for (auto [table, rules] : RulesByTable) {
    if (!content.tables.contains(table)) problems.push_back(fmt::format("config/{}.json: is missing", table));
  }
  for (int language : SwitchLanguageController::languages()) {
    const std::string code = LocaleManager::GetLanguageNameShort(language);
    if (!content.texts.contains(code)) problems.push_back("texts/" + code + ".json: is missing");
  }
  return problems.size() == before;
}

void checkTables(const ContentOverview& content, std::vector<std::string>& problems) {
  auto apply = [&](const std::string& table, Rules rules) {
    TableCheck check(content, table, problems);
    // A table of an unexpected form can make its rules throw. That becomes one problem of this
    // table, what was found before stays in the list, and the other tables still get their turn.
    try {
      rules(content, check);
    } catch (const std::exception& problem) {
      check.require(false, "table", problem.what());
    }
  };
  for (auto [table, rules] : RulesByTable) {
    // A missing table is passed over, as isWhole() is the one to report it.
    if (content.tables.contains(table)) apply(table, rules);
  }
  for (const auto& [table, json] : content.tables) {
    // Difficulty tables are known by how their names begin, because levels refer to them by name
    // and there may be several.
    if (table.starts_with("difficult")) apply(table, checkDifficulty);
    // Without this their items would be judged twice, and those the shop's own rules let through
    // would be reported after all.
    if (std::ranges::count(TablesOfItems, table)) continue;
    apply(table, [](const ContentOverview&, TableCheck& check) { checkItems(check.json(), "", check); });
  }
}

void checkTexts(const ContentOverview& content, std::vector<std::string>& problems) {
  auto english = content.texts.find("en");
  // English is the measure for the others; without it there is nothing to compare with.
  if (english == content.texts.end()) return;
  // Text keys that code knows count from 1 up to and including TextKeyCount.
  for (int key = 1; key <= TextKeyCount; ++key) {
    const char* name = textKeyName(EnumTextKey(key));
    if (!english->second.contains(name)) problems.push_back(std::string("texts/en.json: ") + name + ": is missing");
  }
  for (const auto& [code, texts] : content.texts) {
    auto report = [&, code = code](const std::string& key, const char* rule) {
      problems.push_back("texts/" + code + ".json: " + key + ": " + rule);
    };
    // English goes through this as well, so an empty English text is reported under en.json. In
    // any language an empty text counts as missing, and its places are then not compared.
    for (auto& [key, text] : english->second.items()) {
      if (toText(memberOf(texts, key)).empty()) {
        report(key, "is missing");
      } else if (placesOf(toText(text)) != placesOf(readText(texts, key))) {
        report(key, "fills other places than in English");
      }
    }
    // The other direction: keys that this language has and English lacks.
    for (auto& [key, text] : texts.items()) {
      if (!english->second.contains(key)) report(key, "is not in en.json");
    }
  }
}
