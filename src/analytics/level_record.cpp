/*
 * Counts what happens in one level, turns it into text for reports and into JSON for the save, and
 * reads it back. The short keys in toJson and readFromJson must stay in step, or saved counts are
 * lost.
 */
#include "analytics/level_record.h"

#include "engine/format/format.h"
#include "foundation/time_util.h"

LevelRecord::LevelRecord() : level_ts(TimeUtil::getTimeStampUTC()) {}

int LevelRecord::getPlaySecond() const { return int((TimeUtil::getTimeStampUTC() - level_ts) / 1000); }

void LevelRecord::addReviveTimes(int screwsOut, int screwsInAll) {
  ++revive_times;
  addRevivePos(screwsOut, screwsInAll);
}

void LevelRecord::addAdReviveTimes(int screwsOut, int screwsInAll) {
  ++ad_revive_times;
  addRevivePos(screwsOut, screwsInAll);
}

void LevelRecord::addRevivePos(int screwsOut, int screwsInAll) {
  // A level without screws gives 0 instead of a division by zero. With 30 of 40 screws out, 75 is
  // appended.
  float share = screwsInAll > 0 ? float(screwsOut) / float(screwsInAll) : 0;
  revive_pos.push_back(int(roundEven(share * 100)));
}

int LevelRecord::boostersFromAds(const std::string& itemTypeName) const {
  return int(readInteger(reward_boosters, itemTypeName));
}

std::string LevelRecord::usedPropsToLogStr() const {
  constexpr std::pair<const char*, const char*> FromAds[] = {
      {"h_r", "Hammer"}, {"u_r", "AddBox"}, {"b_r", "Cleaner"}, {"a_r", "AddHole"}};
  // Works on a copy, so the record keeps only its own counts. With "hammer" at 2 and one Hammer
  // from an ad, the text also gets "h_r" with 1.
  Json result = used_props;
  for (auto [key, itemType] : FromAds) {
    if (int count = boostersFromAds(itemType); count > 0) result[key] = count;
  }
  return writeJson(result);
}

Json LevelRecord::toJson() const {
  return {{"lt", level_ts},   {"rt", revive_times}, {"art", ad_revive_times}, {"fp", first_fail_type},
          {"up", used_props}, {"rp", revive_pos},   {"rb", reward_boosters}};
}

LevelRecord LevelRecord::readFromJson(const Json& json) {
  LevelRecord record;
  if (!json.is_object() || json.empty()) return record;
  record.level_ts = readInteger(json, "lt");
  record.revive_times = int(readInteger(json, "rt"));
  record.ad_revive_times = int(readInteger(json, "art"));
  record.first_fail_type = readText(json, "fp");
  auto take = [&](const char* name, Json& into) {
    // The target still holds its empty default, whose type decides what is accepted: an array
    // saved under "up" is ignored.
    if (const Json& saved = memberOf(json, name); saved.type() == into.type()) into = saved;
  };
  take("up", record.used_props);
  take("rp", record.revive_pos);
  take("rb", record.reward_boosters);
  return record;
}
