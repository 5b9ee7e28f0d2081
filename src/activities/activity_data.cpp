/*
 * Turns the record of one event run into JSON and back, and keeps it in local storage under a key
 * made of the event's name and id. Writing and parsing go by the same two lists, the common keys
 * and the fields that the event's kind names, so a field has to be on one of them to outlive a
 * restart. Reading first asks `SavedRuns::bringUp` for the run, then lets the type in the save
 * choose the record's class, and only then parses into it.
 */
#include "activities/activity_data.h"

#include "activities/event_kinds.h"
#include "activities/record_bounds.h"
#include "activities/saved_runs.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"

namespace {

const std::vector<const char*> CommonKeys{"activityId", "activityType", "instanceId",     "startTime",     "endTime",
                                          "finish",     "status",       "winCacheParam1", "winCacheParam2"};

// A kind that the table doesn't know has no fields of its own, so its save holds the nine common
// keys alone.
const std::vector<const char*>& keysOf(int activityType) {
  static const std::vector<const char*> None;
  const EventKind* kind = findEventKind(activityType);
  return kind ? kind->savedFields : None;
}

bool isLeftOut(const Json& member) { return member.is_null() || (member.is_array() && member.empty()); }

}  // namespace

ActivityData::ActivityData() : instanceId(TimeUtil::getTimeStampUTC()) {}

std::shared_ptr<ActivityData> ActivityData::make(int activityType) {
  const EventKind* kind = findEventKind(activityType);
  return kind && kind->makeRecord ? kind->makeRecord() : std::make_shared<ActivityData>();
}

Json ActivityData::ToJson() const {
  const Json all = writeValue(*this);
  Json saved = Json::object();
  for (const char* key : CommonKeys) saved[key] = all[key];
  for (std::string_view key : keysOf(activityType)) {
    // Only these two are dropped when null or empty; every other field of the kind is written even
    // then.
    bool isRacer = key == "selfData" || key == "robotData";
    if (!isRacer || !isLeftOut(all[key])) saved[key] = all[key];
  }
  return saved;
}

void ActivityData::Parse(const Json& json) {
  Json known = Json::object();  // what is missing reads as null, which empties its field
  for (const char* key : CommonKeys) known[key] = memberOf(json, key);
  // The type is taken from the JSON, since this object's own `activityType` is not filled until
  // `readValue` below.
  for (const char* key : keysOf(int(readInteger(json, "activityType")))) known[key] = memberOf(json, key);
  readValue(known, *this);
  const WithinReason bounds;
  fields(bounds);
}

// With a window from 100 to 200, the moment 200 is still open, 201 is past, and 99 is neither.
bool ActivityData::isOpen() const {
  int64_t now = TimeUtil::getTimeStampUTC();
  return startTime <= now && now <= endTime;
}

bool ActivityData::isPast() const { return endTime < TimeUtil::getTimeStampUTC(); }

std::string ActivityData::storageKey(const std::string& activityName, int activityId) {
  return format("{0}_{1}_data", activityName, activityId);
}

void ActivityData::SaveToLocal(const std::string& activityName, int activityId, const Json& data) {
  LocalStorage::SetString(storageKey(activityName, activityId), writeJson(data));
}

namespace {

/// The run of this moment, or null.
Json readRun(const std::string& key) {
  if (!SavedRuns::bringUp(key)) return {};
  const std::string text = LocalStorage::GetString(key);
  Json json = parseJson(text);
  if (json.is_object()) return json;
  // The text stays in storage; to the caller it is as if there were no run.
  Logging::LogErrorFormat("the saved event {0} can't be read: {1}", key, text);
  return {};
}

std::shared_ptr<ActivityData> parse(const Json& json) {
  if (json.is_null()) return nullptr;
  auto data = ActivityData::make(int(readInteger(json, "activityType")));
  data->Parse(json);
  return data;
}

}  // namespace

std::shared_ptr<ActivityData> ActivityData::ReadFromLocal(const std::string& activityName, int activityId) {
  return parse(readRun(storageKey(activityName, activityId)));
}

std::shared_ptr<ActivityData> ActivityData::ReadFromLocal(const std::string& activityName, int activityId,
                                                          int activityType) {
  Json json = readRun(storageKey(activityName, activityId));
  // Set before `parse`, which picks the class and the list of fields by the type. A null stays
  // null, so no record arises from an absent save.
  if (!json.is_null()) json["activityId"] = activityId, json["activityType"] = activityType;
  return parse(json);
}

void ActivityData::DeleteLocalData(const std::string& activityName, int activityId) {
  LocalStorage::DeleteKey(storageKey(activityName, activityId));
}

CollectItem CollectItem::Parse(const Json& section, int index) {
  auto item = readAs<CollectItem>(section);
  // The section's fields don't include its index, so it comes from the place in the array.
  item.rewardIndex = index;
  return item;
}
