#include "assets/content_tables.h"

#include "assets/res_manager.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"

namespace {

Json configuration(const std::string& name) { return ResManager::Instance()->LoadJsonConfig(name); }

/// Each element of a member that is an array; nothing for any other.
template <class Take>
void forEach(const Json& array, Take take) {
  if (!array.is_array()) return;
  for (const Json& element : array) take(element);
}

}  // namespace

TableStoreItem TableStoreItem::parse(const Json& node, ItemType itemType) {
  TableStoreItem item;
  item.id = readText(node, "id");
  item.key = item.id.substr(item.id.rfind('.') + 1);
  item.name = readText(node, "name");
  item.description = readText(node, "description");
  item.locale_key = readText(node, "locale_key");
  item.itemType = itemType;
  item.discountLabel = readText(node, "discountLabel");
  item.label = int(readInteger(node, "label"));
  const Json& price = memberOf(node, "price");
  if (itemType == ItemType::Dollar) item.price = int(toInteger(price));
  if (itemType == ItemType::Coin) item.price = int(readInteger(price, "itemCount"));
  for (int i = 1; i <= 8; ++i) {
    const Json& content = memberOf(node, "item" + std::to_string(i));
    if (content.is_object()) item.items.push_back(Item::Parse(content).value());
  }
  item.originPrice = item.price;
  item.discountPercent = int(readInteger(node, "discountPercent"));
  return item;
}

int TableStoreItem::getItemCountByType(ItemType itemType) const {
  for (const Item& item : items) {
    if (item.itemType == itemType) return item.itemCount;
  }
  return 0;
}

void TableStore::parse(const Json& document) {
  for (auto [products, name, type] : {std::tuple(&dollarProducts, "dollarProducts", ItemType::Dollar),
                                      {&coinProducts, "coinProducts", ItemType::Coin},
                                      {&adProducts, "adProducts", ItemType::Ad}}) {
    products->clear();
    forEach(memberOf(document, name), [&, products = products, type = type](const Json& element) {
      TableStoreItem item = TableStoreItem::parse(element, type);
      (*products)[item.key] = std::move(item);
    });
  }
}

TableStore TableStore::LoadConfig() {
  TableStore table;
  table.parse(configuration("store"));
  return table;
}

const TableStoreItem* TableStore::getTableStoreItem(const std::string& key) const {
  for (const auto* products : {&dollarProducts, &coinProducts, &adProducts}) {
    if (auto found = products->find(key); found != products->end()) return &found->second;
  }
  return nullptr;
}

TableDailyBonusItem TableDailyBonusItem::parse(const Json& node) {
  TableDailyBonusItem day{int(readInteger(node, "day")), {}};
  forEach(memberOf(node, "items"), [&](const Json& item) {
    day.rewards.emplace_back(ItemType(readInteger(item, "itemType")), int(readInteger(item, "itemCount")));
  });
  return day;
}

TableDailyBonus TableDailyBonus::LoadConfig() {
  TableDailyBonus table;
  forEach(configuration("daily_bonus"), [&](const Json& element) {
    TableDailyBonusItem day = TableDailyBonusItem::parse(element);
    table.tableTableDailyBonusItems[day.dayId] = std::move(day);
  });
  return table;
}

const TableDailyBonusItem* TableDailyBonus::getTableDailyBonusItem(int dayId) const {
  auto found = tableTableDailyBonusItems.find(dayId);
  return found == tableTableDailyBonusItems.end() ? nullptr : &found->second;
}

TableWheelItem TableWheelItem::parse(const Json& node) {
  return {int(readInteger(node, "id")), int(readInteger(node, "rate")),
          Item(ItemType(readInteger(node, "type")), int(readInteger(node, "amount")))};
}

TableDailyWheel TableDailyWheel::LoadConfig(const std::string& configName) {
  TableDailyWheel table;
  Json json = configuration(configName);
  forEach(memberOf(json, "purchase"),
          [&](const Json& node) { table.purchaseWheelItems.push_back(TableWheelItem::parse(node)); });
  forEach(memberOf(json, "free"),
          [&](const Json& node) { table.freeWheelItems.push_back(TableWheelItem::parse(node)); });
  table.wheelLevelInterval = CommonExtensionMethods::ToArray<int>(memberOf(json, "interval"));
  return table;
}

TableEncourageContent TableEncourageContent::LoadConfig() {
  TableEncourageContent table;
  readValue(configuration("encourage_content"), table);
  return table;
}

TableMergeActivityTimeItem TableMergeActivityTimeItem::parse(const Json& node) {
  int64_t offset = readInteger(node, "hourOffset") * 3600000;
  return {int(readInteger(node, "eventId")), TimeUtil::dateToTimeStamp(readText(node, "startDate")) + offset,
          TimeUtil::dateToTimeStamp(readText(node, "endDate")) + offset};
}

TableMergeActivityTime TableMergeActivityTime::LoadConfig() {
  TableMergeActivityTime table;
  forEach(memberOf(configuration("merge_activity_time"), "merge_activity_time"), [&](const Json& node) {
    try {
      table.timeItemList.push_back(TableMergeActivityTimeItem::parse(node));
    } catch (const std::exception& problem) {
      Logging::LogError(std::string("merge_activity_time: ") + problem.what());
    }
  });
  return table;
}

TableGuide TableGuide::LoadConfig() {
  TableGuide table;
  forEach(configuration(CONFIG_NAME),
          [&](const Json& node) { table.guideDic[int(readInteger(node, "levelId"))] = readText(node, "key"); });
  return table;
}

std::string TableGuide::getGuideKey(int level) const {
  auto found = guideDic.find(level);
  return found == guideDic.end() ? "" : found->second;
}

int TableGuide::getGuideLevel(const std::string& guideKey) const {
  for (const auto& [level, key] : guideDic) {
    if (key == guideKey) return level;
  }
  return 0;
}

void TableGuide::mergeGroup(const Json& groupJson) {
  forEach(groupJson, [&](const Json& node) {
    std::string key = readText(node, "key");
    auto same = std::find_if(guideDic.begin(), guideDic.end(), [&](const auto& entry) { return entry.second == key; });
    if (same != guideDic.end() && same->first >= 0) guideDic.erase(same);
    guideDic[int(readInteger(node, "levelId"))] = key;
  });
}
