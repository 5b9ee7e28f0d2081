/*
 * Fills reports on the wallet, shop, ads, player and session, and is the way out for level reports
 * too. Each report goes through sendToServer, which asks needSendLog, adds the common fields and
 * hands the event to FirebaseManager; errors go there directly, past that check. Ad reports share
 * the sessionId that logUserState sets, and both order reports share orderScene, so these must be
 * up to date before the reports are logged.
 */
#include "analytics/log_manager.h"

#include <algorithm>

#include "analytics/economy_events.h"
#include "analytics/firebase_manager.h"
#include "assets/table_manager.h"
#include "engine/data/json.h"
#include "foundation/device_helper.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/network_util.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"

// --- the way out ---

int64_t LogManager::profileAgeMilliseconds() {
  int64_t created = toInteger(ProfileManager::Instance().getCreateTime());
  // Without a positive creation time the age is 0, not the whole time since 1970.
  return created > 0 ? TimeUtil::getTimeStampUTC() - created : 0;
}

void LogManager::sendToServer(const std::string& eventName, LogEvent& logEvent) {
  // Asked first, so a report that is held back costs no further work.
  if (!needSendLog(eventName)) return;
  ProfileManager& profile = ProfileManager::Instance();
  // The common fields are written into the caller's event and overwritten on each send, which lets
  // logItemChange send one event twice.
  logEvent.curLevel = profile.getCurLevel();
  logEvent.cur_coins = profile.getMoney();
  // Whole days only: 36 hours after creation this is 1, and born_days_str becomes "001".
  logEvent.born_days = int(profileAgeMilliseconds() / TimeUtil::MILLISECS_PER_DAY);
  logEvent.cur_level_str = fmt::format("{:04}", logEvent.curLevel);
  logEvent.born_days_str = fmt::format("{:03}", logEvent.born_days);
  logEvent.remote_configs = writeJson(Json::object({{"vr", TableManager::getGameConfig().video_revives}}));
  FirebaseManager::Instance().trackEvent(eventName, logEvent);
}

bool LogManager::needSendLog(const std::string& eventName) const {
  auto contains = [](const std::vector<std::string>& list, const std::string& text) {
    return std::find(list.begin(), list.end(), text) != list.end();
  };
  // One purchase lets every event through, whatever the region or lists say.
  if (ProfileManager::Instance().getIapCount() >= 1) return true;
  std::string region = DeviceHelper::GetRegion();
  // For everybody else one of four reasons is enough: a listed region, an unknown one, an event on
  // the required list, or the stored "user_help" flag.
  return contains(allowCountryList, region) || region == "UNKNOWN REGION" || contains(requiredEventList, eventName) ||
         LocalStorage::GetBool("user_help");
}

namespace {

/// A list from outside that is none keeps the one in use.
void replaceList(std::vector<std::string>& list, const std::string& jsonConfig) {
  Json json = parseJson(jsonConfig);
  // A single element that is not text rejects the whole list. An empty array passes and empties
  // the list in use. The array check comes first, so the elements are looked at only in an array.
  bool sound =
      json.is_array() && std::all_of(json.begin(), json.end(), [](const Json& text) { return text.is_string(); });
  if (!sound) return Logging::LogErrorFormat("This is no list of texts: {0}", jsonConfig);
  list = json.get<std::vector<std::string>>();
}

}  // namespace

void LogManager::updateAllowCountryList(const std::string& jsonConfig) { replaceList(allowCountryList, jsonConfig); }
void LogManager::updateRequiredEventList(const std::string& jsonConfig) { replaceList(requiredEventList, jsonConfig); }

// --- wallet and shop ---

void LogManager::logItemChange(const std::string& item_type, const std::string& reason, int left_num, int change_num,
                               const std::string& param) {
  ItemChangeEvent event;
  event.item_type = item_type, event.reason = reason, event.left_num = left_num, event.change_num = change_num;
  size_t cut = param.find('#');
  event.param1 = param.substr(0, cut);
  // Takes what lies between the first and second '#': "a#b#c" gives "a" and "b", and the rest is
  // dropped. With "a#b" the second find returns npos; the length is then huge and substr stops at
  // the end. Without any '#', param2 stays unset.
  if (cut != param.npos) event.param2 = param.substr(cut + 1, param.find('#', cut + 1) - cut - 1);
  sendToServer(LogType::ITEM_CHANGE, event);
  bool isEnergy = item_type.find("Energy") != item_type.npos;
  // Payers' changes go out a second time under another name, except for item types whose name
  // contains "Energy".
  if (ProfileManager::Instance().getIapCount() >= 1 && !isEnergy) sendToServer(LogType::ITEM_CHANGE_PAYER, event);
}

void LogManager::logOrderSubmit(const std::string& item_id, float order_amount, const std::string& currecy_type) {
  OrderSubmit event;
  // Read from shared state, not passed in: orderScene must be set before the order is submitted
  // and still hold when logOrderPay reads it.
  event.order_from = orderScene;
  event.item_id = item_id, event.order_amount = order_amount, event.currency_type = currecy_type;
  sendToServer(LogType::ORDER_SUBMIT, event);
}

void LogManager::logOrderPay(const std::string& pay_result, const std::string& order_id, const std::string& item_id,
                             float order_amount, const std::string& currecy_type, const std::string& reason,
                             const std::string& ext_reason, int errorFrom, const std::string& subscriptionInfo) {
  OrderPay event;
  event.order_from = orderScene;
  event.pay_result = pay_result, event.order_id = order_id, event.item_id = item_id, event.order_amount = order_amount;
  event.currency_type = currecy_type, event.fail_reason = reason, event.ext_reason = ext_reason;
  event.errorFrom = errorFrom;
  // Without subscription details the five pieces stay unset and are not sent.
  if (!subscriptionInfo.empty()) {
    constexpr size_t LongestPiece = 90;
    LogText* pieces[] = {&event.params1, &event.params2, &event.params3, &event.params4, &event.params5};
    // Cuts the text into pieces of 90: 200 characters give 90, 90 and 20, then two empty texts,
    // which are still sent. Anything past 450 is dropped. The std::min keeps the start within the
    // text, since substr throws beyond its end.
    for (size_t i = 0; i < std::size(pieces); ++i) {
      *pieces[i] = subscriptionInfo.substr(std::min(i * LongestPiece, subscriptionInfo.size()), LongestPiece);
    }
  }
  sendToServer(LogType::ORDER_PAY, event);
}

void LogManager::logRateResult(const std::string& result, int stars) {
  RateResult event;
  event.result = result, event.stars = stars;
  sendToServer(LogType::RATE_RESULT, event);
}

void LogManager::logRateEvent(const std::string& result) {
  RateEvent event;
  event.result = result;
  sendToServer(LogType::RATE_EVENT, event);
}

// --- errors ---

void LogManager::logError(const std::string& errorType, const std::string& errorMessage, const std::string& customKey) {
  FirebaseManager::Instance().LogError(errorType, errorMessage, customKey);
}
void LogManager::logRecoverError(const std::string& errorType, const std::string& errorMessage) {
  // The prefix keeps recovered errors apart from others of the same type.
  logError("RecoverError_" + errorType, errorMessage);
}
void LogManager::LogOnDemandResourcesError(const std::string& errorType, const std::string& errorMsg) {
  logError(errorType, errorMsg);
}

// --- ads, player, session ---

namespace {

constexpr int64_t MillisecondsPerHour = 3600000;

template <class Event>
void fillAd(Event& event, const std::string& adsource_id, const std::string& network_type,
            const std::string& network_placement_id, const std::string& ad_slot_name) {
  event.adsource_id = adsource_id, event.network_type = network_type;
  event.network_placement_id = network_placement_id, event.ad_slot_name = ad_slot_name;
  // Read from the store when the report is made; nothing here raises these counters.
  event.total_ads = LocalStorage::GetInt("adjustAdCount");
  event.total_videos = LocalStorage::GetInt("adjustRewardedAdCount");
}

}  // namespace

void LogManager::logAdStart(const std::string& adsource_id, const std::string& network_type,
                            const std::string& network_placement_id, const std::string& ad_slot_name) {
  ADStart event;
  fillAd(event, adsource_id, network_type, network_placement_id, ad_slot_name);
  sendToServer(LogType::AD_START, event);
}

void LogManager::logAdClose(const std::string& adsource_id, const std::string& network_type,
                            const std::string& network_placement_id, const std::string& ad_slot_name, int get_reward,
                            const std::string& error) {
  ADClose event;
  fillAd(event, adsource_id, network_type, network_placement_id, ad_slot_name);
  event.get_reward = get_reward, event.error = error;
  // Whole hours: 90 minutes after creation gives 1.
  event.hours_after_install = int(profileAgeMilliseconds() / MillisecondsPerHour);
  event.sessions_after_install = sessionId;
  sendToServer(LogType::AD_CLOSE, event);
}

void LogManager::logIntersAd(const std::string& placement) {
  IntersAd event;
  event.placement = placement;
  event.total_ads = LocalStorage::GetInt("adjustAdCount");
  event.hours_after_install = int(profileAgeMilliseconds() / MillisecondsPerHour);
  event.sessions_after_install = sessionId;
  sendToServer(LogType::AD_INTERS, event);
}

void LogManager::LogUserCreate() { logCustomEvent(LogType::USER_CREATE); }

void LogManager::logCustomEvent(const std::string& event_name) {
  // A bare LogEvent: the name is the message, and only the common fields go with it. needSendLog
  // checks the name as for any other report.
  LogEvent event;
  sendToServer(event_name, event);
}

void LogManager::logUserState() {
  UserStateEvent event;
  event.level_id = ProfileManager::Instance().getCurLevel();
  event.net = NetworkUtil::isNetworkConnected();
  sendToServer(LogType::USER_STATE, event);
  // Each call counts as a new session, so this belongs at the start of a run and only once. Ad
  // reports made earlier carry the former number.
  sessionId = LocalStorage::AddInt("sessionId");
  // addWinStreak counts on from this member, so a win logged before the load would not build on
  // the stored streak.
  win_streak = LocalStorage::GetInt("win_streak");
}

void LogManager::logUserRegion(const std::string& IP, const std::string& country, const std::string& region) {
  UserRegionEvent event;
  event.ip = IP, event.country = country, event.region = region;
  sendToServer(LogType::USER_REGION, event);
}

void LogManager::logUserFeedback(const std::string& location) {
  // Borrows the guide event's record for its location; the event name alone marks it as feedback.
  ViewGuideEvent event;
  event.location = location;
  sendToServer(LogType::USER_FEEDBACK, event);
}

void LogManager::logCheckConnect(const std::string& enter_from) {
  CheckConnectEvent event;
  event.enter_from = enter_from;
  sendToServer(LogType::CHECK_CONNECTION, event);
}

void LogManager::logChangeName() {
  const ProfileManager& profile = ProfileManager::Instance();
  ChangeNameEvent event;
  // Taken from the profile at this moment, so the new name must be stored there before the call.
  event.name = profile.getPlayerName(), event.avatar_id = profile.getAvatarId();
  event.frame_id = profile.getAvatarFrame();
  sendToServer(LogType::CHANGE_NAME, event);
}

void LogManager::logDailyBonusShow(int day, const std::string& position) {
  DailyBonusShowEvent event;
  event.days = day, event.position = position;
  sendToServer(LogType::DAILY_BONUS_SHOW, event);
}

void LogManager::logDailyBonusClaim(int day, const std::string& position, const std::string& rewards) {
  DailyBonusClaimEvent event;
  // rewards goes out as the caller wrote it, next to the same day and position that the show
  // report carries.
  event.days = day, event.position = position, event.rewards = rewards;
  sendToServer(LogType::DAILY_BONUS_CLAIMED, event);
}
