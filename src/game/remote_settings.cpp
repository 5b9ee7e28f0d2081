/*
 * Connects the names of remote settings with the places in the game that they change.
 * joinRemoteSettings fills three tables of the shared RemoteSettings, for numbers, structured JSON
 * and plain texts, where each entry holds a handler that writes the value into a manager, a static
 * field or the game config. The handlers have to be joined before values arrive, or nothing takes
 * them. applyStoredRemoteSettings loads what was kept on the device.
 */
#include "game/remote_settings.h"

#include "activities/event_kinds.h"
#include "activities/pinball/pinball_activity.h"
#include "ads/ad_manager.h"
#include "analytics/adjust_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/log_manager.h"
#include "analytics/remote_settings.h"
#include "assets/table_manager.h"
#include "foundation/local_storage.h"
#include "profile/profile_manager.h"
#include "puzzle/rotate_object.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screens/revive_controller.h"
#include "shop/store_manager.h"

namespace {

ProfileManager& profile() { return ProfileManager::Instance(); }
AdManager& ads() { return AdManager::Instance(); }
TableGameConfig& config() { return TableManager::getGameConfig(); }

void setTipsType(int type) {
  // A number outside the enum's range is dropped and the former type stays, since the cast below
  // would accept it unchecked.
  if (type < int(eTipsType::Close) || type > int(eTipsType::ShowFloatTips_NoStaticTips_NoVoice)) return;
  EncourageTipsController::RemoteTipsType = eTipsType(type);
}

/// Who may go on for an ad wins more often, and gets fewer balls for it.
void setVideoRevives(int count) {
  // With 3 revives DifficultBall is 2 and NormalBall 1; with 0 they are 4 and 2. For the balls it
  // matters only whether the count is zero, while the config keeps the number itself.
  config().video_revives = count;
  PinballActivity::DifficultBall = count != 0 ? 2 : 4;
  PinballActivity::NormalBall = count != 0 ? 1 : 2;
}

void setLevelTimes(const Json& json) {
  // Without a level table the durations are dropped here and not kept for later.
  if (TableLevelInfo* levels = TableManager::GetLevelInfoTable()) levels->updateRemoteLevelTime(json);
}

RemoteSettings::Structured object(void (TableGameConfig::*parse)(const Json&)) {
  // Only the pointer to the parser is captured; config() is called when the JSON arrives, not when
  // the table is filled.
  return {Json::value_t::object, [parse](const Json& json) { (config().*parse)(json); }};
}
RemoteSettings::Structured list(std::function<void(const Json&)> apply) {
  return {Json::value_t::array, std::move(apply)};
}

}  // namespace

void joinRemoteSettings() {
  RemoteSettings& remote = remoteSettings();
  // This assignment replaces the whole table, so the settings of the events can be added only
  // after it. Switches written as x == 1 are off for every other number, while
  // first_purchase_price asks for 2 and iap_verify_type for 0.
  remote.numbers = {
      // the player
      {"init_coins", [](int x) { profile().addInitCoins(x); }},
      {"rate_us_show_1", [](int x) { profile().rateUsShow1 = x; }},
      {"rate_us_show_2", [](int x) { profile().rateUsShow2 = x; }},
      {"rate_us_show_3", [](int x) { profile().rateUsShow3 = x; }},
      {"check_internet_connection", [](int x) { profile().checkInternet = x; }},
      // levels
      {"level_test", [](int x) { TableManager::setLevelGroup(x); }},
      {"enable_dda", [](int x) { TableManager::SetEnableDDA(x); }},
      {"video_revives", &setVideoRevives},
      {"incremental_revive_coins", [](int x) { ReviveController::ReviveIncreaseCoins = x == 1; }},
      {"auto_adjust_rotation_center", [](int x) { RotateObject::IsAutoAdjustRotationCenter = x == 1; }},
      {"save_level_progress", [](int x) { SaveManager::FeatureEnabled = x == 1; }},
      {"encouragement_words_mode", &setTipsType},
      {"daily_bonus_start_level", [](int x) { config().daily_bonus_unlock = x; }},
      // ads and purchases
      {"banner_start_level", [](int x) { ads().BannerStartLevel = x; }},
      {"banner_close_button", [](int x) { ads().BannerCloseButton = x; }},
      {"show_remove_ads", [](int x) { ads().showRemoveAdsPack = x == 1; }},
      {"nefta_enabled", [](int x) { AdManager::NeftaEnabled = x == 1; }},
      {"first_purchase_price", [](int x) { StoreManager::Instance().useExtraFirstPurchase = x == 2; }},
      {"iap_verify_type", [](int x) { StoreManager::Instance().useS2SIAPVerify = x == 0; }},
      {"rc_refetch_time", [](int x) { AdjustManager::Instance().rc_refetch_time = x; }},
  };
  for (const EventKind& kind : eventKinds()) {
    // A kind without a setting name has no remote level. The handler copies the pointer and not
    // the kind, so the level it points to must live as long as the table.
    if (kind.remoteOpenLevel.setting)
      remote.numbers[kind.remoteOpenLevel.setting] = [level = kind.remoteOpenLevel.level](int x) { *level = x; };
  }
  // Each entry states the JSON type it expects beside its handler, an array for list and an object
  // for object, so a setting that changes its shape needs both changed.
  remote.structures = {
      {"json_offer_popup_list", list([](const Json& json) { readValue(json, config().pop_offer_list); })},
      {"json_allow_country_list",
       list([](const Json& json) { LogManager::Instance().updateAllowCountryList(writeJson(json)); })},
      {"json_required_event_list",
       list([](const Json& json) { LogManager::Instance().updateRequiredEventList(writeJson(json)); })},
      {"json_level_duration", list(&setLevelTimes)},
      {"json_rewarded_video_placements",
       {Json::value_t::object, [](const Json& json) { ads().setRewardedAdInfo(json); }}},
      {"json_offer_first_purchase", object(&TableGameConfig::parseFirstOffer)},
      {"json_offer_remove_ads", object(&TableGameConfig::parseRemoveAdsOffer)},
      {"json_offer_1_plus_2", object(&TableGameConfig::parseComboOffer)},
      {"json_vip_subscription", object(&TableGameConfig::parseVipSubscription)},
      {"json_incremental_play_on", object(&TableGameConfig::parseExtraTime)},
      {"json_forest_carnival", object(&TableGameConfig::parseTempleRunConfig)},
      {"json_level_win_reward", object(&TableGameConfig::parseLevelWinConfig)},
      {"json_world_cup_pack", object(&TableGameConfig::parseWorldCupOffer)},
  };
  remote.texts = {
      {"update_soft_version", [](const std::string& text) { LocalStorage::SetString("update_soft_version", text); }},
      {"update_hard_version", [](const std::string& text) { LocalStorage::SetString("update_hard_version", text); }},
      {"interstitial_first_install_cap_values",
       [](const std::string& text) { ads().setInterFirstInstallCapInfo(text, true); }},
      {"interstitial_normal_cap_values", [](const std::string& text) { ads().setInterNormalCapInfo(text, true); }},
      {"interstitial_on_level_end_cap_values",
       [](const std::string& text) { ads().setInterLocationCapInfo(text, true); }},
      {"adj_server_event_banned_networks", &AdjustManager::UpdateServerLevelCompletedBanNetworks},
  };
}

void applyStoredRemoteSettings() {
  // The stored config comes after the three caps, so where both touch the same cap the stored
  // config has the last word.
  ads().initLocalInterFirstInstallCapInfo();
  ads().initLocalInterNormalCapInfo();
  ads().initLocalInterLocationCapInfo();
  FirebaseManager::Instance().initRemoteConfigFromLocal();
}
