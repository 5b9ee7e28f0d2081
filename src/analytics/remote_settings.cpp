/*
 * Takes settings from local storage or from the server and hands each to the function registered
 * for it in remoteSettings(). Names for the other kind of device are dropped on the way. Values
 * from the server are also put into a cache, which is stored and read back by
 * initRemoteConfigFromLocal(). Functions must be registered before values arrive, because a value
 * that finds none is not applied later by itself.
 */
#include "analytics/remote_settings.h"

#include <algorithm>
#include <charconv>

#include "analytics/ab_test_manager.h"
#include "analytics/firebase_manager.h"
#include "engine/lifetime/world_value.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "services/device_profile.h"

RemoteSettings& remoteSettings() {
  static DeviceValue<RemoteSettings> settings;
  return settings;
}

namespace {

constexpr const char *Stored = "LocalRemoteConfig", *JsonPrefix = "json_", *AppleSuffix = "_ios";

bool contains(const auto& names, const std::string& name) { return std::ranges::find(names, name) != std::end(names); }

/// Each setting exists twice, for either kind of device. The name that both share when this one is for us.
std::optional<std::string> nameHere(std::string key) {
  size_t suffix = key.find(AppleSuffix);
  bool isForApple = suffix != key.npos;
  // On iOS "init_coins_ios" gives "init_coins", and the plain "init_coins" gives nothing; on other
  // platforms it is the other way round.
  if (isForApple != (deviceProfile().platform == Platform::iOS)) return std::nullopt;
  if (isForApple) key.erase(suffix, std::string_view(AppleSuffix).size());
  return key;
}

std::optional<int> wholeNumber(const std::string& text) {
  int number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The whole text must be the number: "12" and "-3" pass, while "1.5", "12a", an empty text and a
  // number too big for int don't.
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

}  // namespace

std::string FirebaseManager::ConvertToSaveKey(const std::string& key) {
  constexpr const char* UseJsonKeys[] = {
      "offer_first_purchase", "offer_remove_ads", "level_duration", "rewarded_video_placements",
      "offer_1_plus_2",       "vip_subscription", "1_plus_2_offer", "incremental_play_on",
      "forest_carnival",      "level_win_reward", "world_cup_pack",
  };
  // The 4 is the length of "_ios". The suffix is cut only for the comparison:
  // "vip_subscription_ios" becomes "json_vip_subscription_ios", so nameHere() can still tell the
  // device. The prefix stays in the shared name, so such a setting must be registered as
  // "json_vip_subscription".
  std::string name = key.ends_with(AppleSuffix) ? key.substr(0, key.size() - 4) : key;
  return contains(UseJsonKeys, name) ? JsonPrefix + key : key;
}

void FirebaseManager::initRemoteConfigFromLocal() {
  const Json stored = parseJson(LocalStorage::GetString(Stored, "{}"));
  // Anything but an object is replaced by an empty one, so later values can be added by key.
  _cacheRemoteConfig = stored.is_object() ? stored : Json::object();
  if (!stored.is_object()) return;
  for (const auto& [key, value] : stored.items()) {
    if (key.starts_with(JsonPrefix)) {
      // The false keeps the cache as it is, since these values came from it. Functions in texts
      // are not called from here; they hear only of fetched values.
      SetRemoteConfigValue(key, toText(value), false);
    } else if (value.is_number_integer()) {
      setRemoteConfigValue(key, value.get<int>(), false);
    }
  }
}

void FirebaseManager::fetchRemoteConfigFromServer() {
  remoteConfiguration().fetch([](const std::optional<RemoteValues>& values) {
    // Without values nothing changes, and the settings already applied stay in force.
    if (values) Instance().fetchComplete(*values);
  });
}

void FirebaseManager::fetchComplete(const RemoteValues& fetched) {
  RemoteValues values = fetched;
  for (const auto& missing : ABTestManager::getDefaultGroup()) {
    // A default fills in only for a name the server didn't send. Names are compared as sent,
    // before ConvertToSaveKey() adds its prefix.
    if (!std::ranges::count(fetched, missing.first, &RemoteValues::value_type::first)) values.push_back(missing);
  }
  for (const auto& [sentKey, value] : values) {
    std::string key = ConvertToSaveKey(sentKey);
    if (auto name = nameHere(key)) {
      auto text = remoteSettings().texts.find(*name);
      // The text goes to its owner whatever it looks like, and the same value may then go on as
      // JSON or as a number. Text that is neither is not cached.
      if (text != remoteSettings().texts.end()) guarded(key.c_str(), [&] { text->second(value); });
    }
    if (key.starts_with(JsonPrefix)) {
      SetRemoteConfigValue(key, value, true);
    } else if (std::optional<int> number = wholeNumber(value)) {
      setRemoteConfigValue(key, *number, true);
    }
  }
  saveRemoteConfigToLocal();
}

void FirebaseManager::setRemoteConfigValue(const std::string& key, int value, bool fromServer) {
  std::optional<std::string> name = nameHere(key);
  if (!name) return;
  auto setting = remoteSettings().numbers.find(*name);
  if (setting != remoteSettings().numbers.end()) guarded(key.c_str(), [&] { setting->second(value); });
  // Cached under the full key, suffix included, so that nameHere() accepts it again at the next
  // start. This happens even when no function is registered.
  if (fromServer) _cacheRemoteConfig[key] = value;
}

void FirebaseManager::SetRemoteConfigValue(const std::string& key, const std::string& value, bool fromServer) {
  std::optional<std::string> name = nameHere(key);
  if (!name) return;
  Json json = parseJson(value);
  auto setting = remoteSettings().structures.find(*name);
  bool isKnown = setting != remoteSettings().structures.end();
  // isKnown is tested first because setting may be the end of the map. A refused value returns
  // before the cache is touched, so the one stored earlier survives.
  if (json.is_discarded() || (isKnown && json.type() != setting->second.kind)) {
    return Logging::LogErrorFormat("The remote setting {0} can't be used: {1}", key, value);
  }
  if (isKnown) guarded(key.c_str(), [&] { setting->second.apply(json); });
  if (fromServer) _cacheRemoteConfig[key] = value;
}

void FirebaseManager::saveRemoteConfigToLocal() {
  constexpr const char* SendRemoteConfigList[] = {
      "level_test",
      "inter_start_level",
      "inter_cd_level_win",
      "ad_revive_limit",
      "video_refresh_inter_cd",
      "init_coins",
      "daily_bonus_start_level",
      "offer_1_plus_2_start_level",
      "video_revives",
  };
  if (_cacheRemoteConfig.is_null()) return;
  LocalStorage::SetString(Stored, writeJson(_cacheRemoteConfig));
  AnalyticsParameters parameters;
  for (const auto& [key, value] : _cacheRemoteConfig.items()) {
    // The list holds shared names, but the report carries the full key, so "init_coins_ios" is
    // sent with its suffix.
    if (auto name = nameHere(key); name && contains(SendRemoteConfigList, *name)) {
      parameters.emplace_back(key, toInteger(value));
    }
  }
  analyticsService().logEvent("remote_config", parameters);
}
