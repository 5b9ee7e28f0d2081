#pragma once

#include "engine/data/json.h"
#include "foundation/local_storage.h"

/// How the player's last races went: the race writes it, and the server finds rivals by it.
inline Json readRaceHistory() {
  Json history = parseJson(LocalStorage::GetString("RaceHistory"));
  return history.is_object() ? history : Json::object();
}
inline void writeRaceHistory(const Json& history) { LocalStorage::SetString("RaceHistory", writeJson(history)); }
