/*
 * Turns JSON configurations into tables that the game looks up by key, day or level. Each
 * LoadConfig gets its document from ResManager and reads it through the fields of the row types.
 * Some tables then index the rows in maps, where a later row with the same key replaces the
 * earlier one. Lookups that return pointers point into the table itself.
 */
#include "assets/content_tables.h"

#include "assets/res_manager.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"

namespace {

Json configuration(const std::string& name) { return ResManager::Instance()->LoadJsonConfig(name); }

}  // namespace

TableStoreItem TableStoreItem::parse(const Json& node, ItemType itemType) {
  TableStoreItem item;
  // Must come before readValue: reading the price calls priceOf, which chooses by itemType.
  item.itemType = itemType;
  readValue(node, item);
  // "shop.pack.coins_5" gives "coins_5". Without a dot, rfind returns npos, and adding 1 wraps to
  // 0, so the whole id is the key.
  item.key = item.id.substr(item.id.rfind('.') + 1);
  item.originPrice = item.price;
  return item;
}

int TableStoreItem::priceOf(const Json& cost) const {
  // A coin price is an object with its amount under itemCount, a dollar price is the number
  // itself, and an ad product costs 0.
  if (itemType == ItemType::Coin) return int(readInteger(cost, "itemCount"));
  return itemType == ItemType::Dollar ? int(toInteger(cost)) : 0;
}

int TableStoreItem::getItemCountByType(ItemType itemType) const {
  for (const Item& item : items) {
    // The first match decides: two entries of one type aren't added up.
    if (item.itemType == itemType) return item.itemCount;
  }
  return 0;
}

void TableStore::parse(const Json& document) {
  for (auto [products, name, type] : {std::tuple(&dollarProducts, "dollarProducts", ItemType::Dollar),
                                      {&coinProducts, "coinProducts", ItemType::Coin},
                                      {&adProducts, "adProducts", ItemType::Ad}}) {
    // Parsing again replaces the old products, which ends all pointers that getTableStoreItem gave
    // out.
    products->clear();
    for (const Json& element : readAs<std::vector<Json>>(memberOf(document, name))) {
      TableStoreItem item = TableStoreItem::parse(element, type);
      (*products)[item.key] = std::move(item);
    }
  }
}

TableStore TableStore::LoadConfig() {
  TableStore table;
  table.parse(configuration("store"));
  return table;
}

const TableStoreItem* TableStore::getTableStoreItem(const std::string& key) const {
  // Where two sections share a key, dollar products win over coin products, and those over ad
  // products.
  for (const auto* products : {&dollarProducts, &coinProducts, &adProducts}) {
    if (auto found = products->find(key); found != products->end()) return &found->second;
  }
  return nullptr;
}

TableDailyBonus TableDailyBonus::LoadConfig() {
  TableDailyBonus table;
  for (TableDailyBonusItem& day : readAs<std::vector<TableDailyBonusItem>>(configuration("daily_bonus")))
    table.tableTableDailyBonusItems[day.dayId] = std::move(day);
  return table;
}

const TableDailyBonusItem* TableDailyBonus::getTableDailyBonusItem(int dayId) const {
  auto found = tableTableDailyBonusItems.find(dayId);
  return found == tableTableDailyBonusItems.end() ? nullptr : &found->second;
}

TableDailyWheel TableDailyWheel::LoadConfig(const std::string& configName) {
  return readAs<TableDailyWheel>(configuration(configName));
}

TableEncourageContent TableEncourageContent::LoadConfig() {
  return readAs<TableEncourageContent>(configuration("encourage_content"));
}

void TableMergeActivityTimeItem::afterReading() try {
  // The long long factor keeps the product in 64 bits; 597 hours in milliseconds would already
  // overflow an int. An offset of 2 adds 7200000.
  const int64_t offset = hourOffset * 3600000ll, end = TimeUtil::dateToTimeStamp(endDate);
  // Both dates are converted before either member is set, so a bad date leaves both times as they
  // were, 0 in a new row.
  startTime = TimeUtil::dateToTimeStamp(startDate) + offset, endTime = end + offset;
} catch (const std::exception& problem) {  // such an event never comes
  Logging::LogError(std::string("merge_activity_time: ") + problem.what());
}

TableMergeActivityTime TableMergeActivityTime::LoadConfig() {
  return readAs<TableMergeActivityTime>(configuration("merge_activity_time"));
}

TableGuide TableGuide::LoadConfig() {
  TableGuide table;
  for (const TableGuideItem& row : readAs<std::vector<TableGuideItem>>(configuration(CONFIG_NAME)))
    table.guideDic[row.levelId] = row.key;
  return table;
}

std::string TableGuide::getGuideKey(int level) const {
  auto found = guideDic.find(level);
  return found == guideDic.end() ? "" : found->second;
}

int TableGuide::getGuideLevel(const std::string& guideKey) const {
  // The map is ordered, so the lowest level with this key is found; 0 means none.
  for (const auto& [level, key] : guideDic) {
    if (key == guideKey) return level;
  }
  return 0;
}

void TableGuide::mergeGroup(const Json& groupJson) {
  for (const auto& [levelId, key] : readAs<std::vector<TableGuideItem>>(groupJson)) {
    auto same = std::ranges::find_if(guideDic, [&](const auto& entry) { return entry.second == key; });
    // A lesson moves rather than doubles: with 3 holding "swap", a row of 7 and "swap" erases 3
    // and fills 7. An entry at a negative level stays.
    if (same != guideDic.end() && same->first >= 0) guideDic.erase(same);
    guideDic[levelId] = key;
  }
}
