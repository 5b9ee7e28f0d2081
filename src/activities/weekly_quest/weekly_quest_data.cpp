/*
 * Saves and loads the quest's record, base fields first, with one field list serving both
 * directions so they match.
 */
#include "activities/weekly_quest/weekly_quest_data.h"

Json WeeklyQuestActivityData::ToJson() const {
  Json json = ActivityData::ToJson();
  JsonWriter writer{json};
  const_cast<WeeklyQuestActivityData*>(this)->ownFields(writer);
  return json;
}

void WeeklyQuestActivityData::Parse(const Json& json) {
  ActivityData::Parse(json);
  JsonReader reader{json};
  ownFields(reader);
}
