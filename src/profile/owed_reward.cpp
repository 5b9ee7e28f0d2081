/*
 * Backs a promise of items with a record in local storage, all records sharing one JSON map under
 * a single key. A new promise writes its record at once, and an item is struck off that record
 * before it is added to the profile. The ids of promises alive in this run are kept in a list
 * apart, by which the leftover functions tell an earlier run's records from those that a living
 * object will still pay.
 */
#include "profile/owed_reward.h"

#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/object/world.h"
#include "engine/store/store.h"
#include "engine/time/clock.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "profile/profile_manager.h"

namespace {

constexpr const char* Key = "owedRewards";

/// One record in the store for everything that is owed, by the time and order in which it was promised.
struct OwedRecord {
  std::vector<Item> items;
  std::string reason, param;
  bool resetNextTime = false;
  template <class F>
  void fields(F& f) {
    f("items", items), f("reason", reason), f("param", param), f("resetNextTime", resetNextTime);
  }
};
using OwedRecords = std::map<std::string, OwedRecord>;

OwedRecords readRecords() {
  OwedRecords records;
  std::string text = LocalStorage::GetString(Key);
  if (text.empty()) return records;
  Json json = parseJson(text);
  if (!json.is_object()) Logging::LogErrorFormat("what is owed can't be read: {0}", text);
  readValue(json, records);
  for (auto& [id, record] : records)  // a damaged number would take things away
    std::erase_if(record.items, [](const Item& item) { return item.itemCount < 1; });
  // Comes after the filter above, which can leave a record without items.
  std::erase_if(records, [](const auto& entry) { return entry.second.items.empty(); });
  return records;
}

void writeRecords(const OwedRecords& records) {
  store().save();
  if (records.empty()) return LocalStorage::DeleteKey(Key);
  LocalStorage::SetString(Key, writeJson(writeValue(records)));
}

/// Those that this run has promised and will keep by itself.
std::vector<std::string>& promisedNow() {
  static WorldValue<std::vector<std::string>> ids;
  return ids;
}

// The time separates one run from another, since the counter starts again at 1; the counter
// separates promises made within one millisecond.
std::string newId() {
  static int count = 0;
  return format("{0}_{1}", gameClock().utcMilliseconds(), ++count);
}

}  // namespace

OwedReward::OwedReward(std::vector<Item> items, std::string reason, std::string param, bool resetNextTime)
    : OwedReward(Leftover(), newId(), std::move(items), std::move(reason), std::move(param), resetNextTime) {
  // Only a new promise writes here. A leftover comes from a record that is already in the store.
  write();
}

// Members are initialised in the order of their declaration, so `_items` is filled before `_given`
// takes its size from it, with every flag false.
OwedReward::OwedReward(Leftover, std::string id, std::vector<Item> items, std::string reason, std::string param,
                       bool resetNextTime)
    : _items(std::move(items)),
      _given(_items.size()),
      _reason(std::move(reason)),
      _param(std::move(param)),
      _resetNextTime(resetNextTime),
      _id(std::move(id)) {
  promisedNow().push_back(_id);
}

OwedReward::~OwedReward() {
  for (size_t i = 0; i < _items.size() && !world().isQuitting(); ++i)  // else the next start does
    guarded("what was owed", [&] { give(i); });
  // The id goes last: while the rest is being given, the record still lists it, and `payLeftovers`
  // would otherwise take it for an earlier run's debt.
  std::erase(promisedNow(), _id);
}

void OwedReward::write() const {
  OwedRecords records = readRecords();
  // Starts again with no items and collects those not yet given, so the record follows from
  // `_given` alone.
  OwedRecord& record = records[_id] = {{}, _reason, _param, _resetNextTime};
  for (size_t i = 0; i < _items.size(); ++i) {
    if (!_given[i]) record.items.push_back(_items[i]);
  }
  if (record.items.empty()) records.erase(_id);
  writeRecords(records);
}

void OwedReward::give() {
  for (size_t i = 0; i < _items.size(); ++i) give(i);
}

void OwedReward::give(size_t index) {
  if (_given.at(index)) return;
  // Flag and record change before the item is added, so a repeated call, even one made from within
  // `addItem`, stops at the check above.
  _given[index] = true;
  write();
  const Item& item = _items[index];
  ProfileManager::Instance().addItem(item.itemType, item.itemCount, _reason, _param, _resetNextTime, item.itemId);
}

std::vector<std::shared_ptr<OwedReward>> OwedReward::takeLeftovers(const std::string& reason) {
  std::vector<std::shared_ptr<OwedReward>> taken;
  for (const auto& [id, record] : readRecords()) {
    if (record.reason != reason || std::ranges::count(promisedNow(), id)) continue;
    // The constructor lists the id as promised, so a second call finds nothing while the first
    // holder lives. It is private, hence `new` instead of `make_shared`.
    taken.emplace_back(new OwedReward(Leftover(), id, record.items, record.reason, record.param, record.resetNextTime));
  }
  return taken;
}

void OwedReward::payLeftovers() {
  // The loop runs over a copy of the records, so `give` may rewrite the store meanwhile.
  for (const auto& [id, record] : readRecords()) {
    if (std::ranges::count(promisedNow(), id)) continue;
    OwedReward(Leftover(), id, record.items, record.reason, record.param, record.resetNextTime).give();
  }
}
