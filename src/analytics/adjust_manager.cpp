/*
 * Starts the attribution service, learns which campaign brought the player, passes that to
 * analytics, and sends tokens for levels, rewarded ads and purchases. init() opens two ways to the
 * same report: the service's change callback, and learnAttribution(), which asks by itself. Both
 * lead to reportAttribution(), which waits for FirebaseManager and then lets marks in LocalStorage
 * decide what is still to be sent. The log-in at the backend is held back until the first call of
 * EndFirstSessionDelay(), for which init() also starts a timer.
 */
#include "analytics/adjust_manager.h"

#include <algorithm>
#include <sstream>

#include "analytics/adjust_info_fetcher.h"
#include "analytics/attribution_tokens.h"
#include "analytics/firebase_manager.h"
#include "engine/log/log.h"
#include "engine/time/timers.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"
#include "zorbel/api/report_services.h"

using Zorbel::Api::Core::ZorbelApi;

namespace {

// If the delay was ended before the 45 seconds are over, the call here finds the flag set and does
// nothing.
Routine endDelayLate() {
  constexpr double LongestDelay = 45;
  co_await realSeconds(LongestDelay);
  AdjustManager::EndFirstSessionDelay();
}

/// A line for what has happened, and one for each thing that is known of it.
void logNews(const char* news, std::initializer_list<std::pair<const char*, std::string>> details) {
  Logging::Log(news);
  for (const auto& [label, value] : details) {
    // Empty details are left out, so callers can pass all fields without asking which were filled.
    if (!value.empty()) Logging::Log(label + value);
  }
}

void logChange(const AttributionRecord& record) {
  logNews("Attribution changed!", {{"Tracker name: ", record.trackerName},
                                   {"Tracker token: ", record.trackerToken},
                                   {"Network: ", record.network},
                                   {"Campaign: ", record.campaign},
                                   {"Adgroup: ", record.adgroup},
                                   {"Creative: ", record.creative},
                                   {"Click label: ", record.clickLabel}});
}

void logOutcome(const AttributionOutcome& outcome) {
  const char* news = outcome.isSession ? "Session tracked successfully!" : "Event tracked successfully!";
  // A failure replaces the news chosen above. WillRetry stays empty after a success, and logNews()
  // then drops its line.
  if (outcome.hasFailed) news = outcome.isSession ? "Session tracking failed!" : "Event tracking failed!";
  logNews(news, {{"Message: ", outcome.message},
                 {"Timestamp: ", outcome.timestamp},
                 {"Adid: ", outcome.id},
                 {"EventToken: ", outcome.eventToken},
                 {"CallbackId: ", outcome.callbackId},
                 {"JsonResponse: ", outcome.response},
                 {"WillRetry: ", !outcome.hasFailed  ? ""
                                 : outcome.willRetry ? "True"
                                                     : "False"}});
}

void logLink(const std::string& address) {
  Logging::Log("Deferred deeplink reported!");
  Logging::Log(address.empty() ? "Deeplink URL is null!" : "Deeplink URL: " + address);
}

/// Sends the event that stands for a number, if one does.
void trackNumber(const std::map<int, std::string>& tokens, int number) {
  // A number without an entry sends nothing: with tokens for 5 and 10, a 7 ends here.
  if (auto token = tokens.find(number); token != tokens.end()) attributionService().trackEvent(token->second);
}

}  // namespace

void AdjustManager::init() {
  AdjustManager& manager = Instance();
  // A second call would register the callbacks and start the timer again, so it ends here.
  if (std::exchange(manager.inited, true)) return;
  auto changed = [](const AttributionRecord& record) {
    // The record is copied into the queued function, because the reference need not outlive the
    // callback.
    mainQueue().push([record] {
      logChange(record);
      // Asked when the queue gets here, not when the news came. A campaign that changes after the
      // report is still logged, but not reported again.
      if (!AttributionLogged()) run(Instance().reportAttribution(record));
    });
  };
  attributionService().start({changed, &logOutcome, &logLink});
  run(endDelayLate());
  run(manager.learnAttribution());
}

void AdjustManager::EndFirstSessionDelay() {
  // The flag is set before anything else, so of the timer and the other callers just the first
  // gets through.
  if (std::exchange(Instance()._isEndFirstSessionDelayCalled, true)) return;
  attributionService().endFirstSessionDelay();
  guarded("log-in at the backend", [] { ZorbelApi::Init(std::make_shared<AdjustInfoFetcher>()); });
}

// --- where the player came from ---

namespace {

/// Set once the campaign has become a property of the user; older versions reported it without that.
constexpr const char* UserCampaign = "UserCampaign";

}  // namespace

Routine AdjustManager::learnAttribution() {
  // Stored before the early return and before the report, because sendToFirebase() puts it into
  // the event as "adid".
  _adid = co_await AdjustHelper::GetAdjustIdAsync();
  // Both marks have to be set. With the first alone, the attribution is fetched again so that the
  // user's properties can still be set.
  if (AttributionLogged() && LocalStorage::GetInt(UserCampaign) != 0) co_return;
  std::optional<AttributionRecord> record = co_await AdjustHelper::GetAttributionAsync();
  if (record) run(reportAttribution(*record));
}

// The record is taken by value: the routine is suspended below, and a reference to the caller's
// record could be dead when it resumes.
Routine AdjustManager::reportAttribution(AttributionRecord record) {
  if (record.network.empty()) co_return;
  // What follows talks to analyticsService() directly, past the list in which FirebaseManager
  // keeps early events, so it has to wait here.
  co_await until([] { return FirebaseManager::Instance().Initialized(); });
  // Asked after the wait, since two of these routines may be waiting side by side. The one that
  // resumes second finds the mark set and doesn't send the event again.
  if (!AttributionLogged()) {
    sendToFirebase(record);
  } else if (LocalStorage::GetInt(UserCampaign) == 0) {
    setUserChannel(record);
    LocalStorage::SetInt(UserCampaign, 1);
  }
}

void AdjustManager::sendToFirebase(const AttributionRecord& record) {
  std::string network = AdjustHelper::shortNetworkName(record.network);
  // Noted first: it is reported once, whatever happens to this run.
  SetAttributionLogged(true);
  SetAttributionNetwork(network);
  // The short name becomes part of the event's name, while the "network" parameter below carries
  // the full one.
  analyticsService().logEvent("c_adj_" + network, {});
  analyticsService().logEvent("c_adjust_attribution",
                              {{"trackerToken", record.trackerToken},
                               {"trackerName", record.trackerName},
                               {"network", record.network},
                               {"campaign", record.campaign},
                               {"adgroup", record.adgroup},
                               {"creative", record.creative},
                               {"clickLabel", record.clickLabel},
                               {"adid", _adid},
                               {"costType", record.costType},
                               {"costAmount", record.costAmount ? fmt::format("{}", *record.costAmount) : ""},
                               {"costCurrency", record.costCurrency},
                               {"fbInstallReferrer", record.installReferrer}});
  setUserChannel(record);
  Logging::Log("[AdjustManager] send to firebase : c_adj_" + network);
}

void AdjustManager::setUserChannel(const AttributionRecord& record) {
  analyticsService().setUserProperty("user_channel", AdjustHelper::shortNetworkName(record.network));
  analyticsService().setUserProperty("user_campaign", getCampaignShort(record.campaign));
  // The remote settings may be others for this campaign.
  after(rc_refetch_time, [] { FirebaseManager::Instance().fetchRemoteConfigFromServer(); });
}

// An empty campaign becomes the word "null", so the property has a value in that case too.
std::string AdjustManager::getCampaignShort(std::string campaign) {
  constexpr size_t TooLong = 36;
  if (campaign.empty()) return "null";
  for (const std::string& prefix : attributionTokens().foreignPrefixes) {
    // A prefix counts only with a separator behind it: "Foo" is taken from "Foo_summer" and "Foo
    // summer", but not from "Foobar".
    if (!campaign.starts_with(prefix + "_") && !campaign.starts_with(prefix + " ")) continue;
    // One more than the prefix, to take the separator along. The loop then ends, so at most one
    // prefix goes.
    campaign.erase(0, prefix.size() + 1);
    break;
  }
  // Measured after the prefix is gone. A name of 36 or more is cut to 35, and one of 35 stays
  // whole.
  if (campaign.size() >= TooLong) campaign.resize(TooLong - 1);
  return campaign;
}

// --- what the player did ---

int AdjustManager::logLevelComplete(int level) {
  constexpr const char* HighestLevel = "adjustLevel";
  // With 7 stored, a 5 or another 7 ends here. After a 9, a late 8 no longer counts.
  if (LocalStorage::GetInt(HighestLevel) >= level) return 0;
  LocalStorage::SetInt(HighestLevel, level);
  trackNumber(attributionTokens().levels, level);
  return 0;
}

void AdjustManager::logAdWatched(const std::string& adType) {
  if (adType == "rewarded") {
    // The same count picks the token and goes to the backend, so both hear the same number.
    int count = LocalStorage::AddInt("adjustRewardedAdCount");
    trackNumber(attributionTokens().rewardedAds, count);
    ZorbelApi::ProgressService().SendRewardedWatchedInfoEventAsync(count);
  }
  LocalStorage::AddInt("adjustAdCount");
}

void AdjustManager::LogPurchase(float price, const std::string& currency, const std::string& productId,
                                const std::string&, const std::string& purchaseToken) {
  if (productId.find("vip") != productId.npos) return;
  const auto& tokens = attributionTokens().purchases;
  // The key is what follows the last dot: "game.shop.coins2" gives "coins2". Without a dot,
  // rfind() returns npos, adding 1 wraps to 0, and the whole id is the key.
  auto token = tokens.find(productId.substr(productId.rfind('.') + 1));
  if (token == tokens.end()) {
    return Logging::LogError("[AdjustManager] log purchase event : has not token : " + productId);
  }
  attributionService().trackPurchase({token->second, price, currency, productId, purchaseToken});
}

void AdjustManager::LogSubscription(float price, const std::string& transactionId, const std::string& sku,
                                    const std::string& signature, const std::string& purchaseToken) {
  // The price goes out as text with two decimals, 4.5 as "4.50", and the currency is fixed to USD.
  attributionService().trackSubscription({fmt::format("{:.2f}", price), "USD", sku, transactionId, signature,
                                          purchaseToken,
                                          format("{0:yyyyMMdd_HHmmss}", calendarTime(TimeUtil::getTimeStampSecond()))});
}

// --- what is kept of it ---

bool AdjustManager::AttributionLogged() { return LocalStorage::GetInt("AttributionLogged") == 1; }
void AdjustManager::SetAttributionLogged(bool logged) { LocalStorage::SetInt("AttributionLogged", logged ? 1 : 0); }
std::string AdjustManager::AttributionNetwork() { return LocalStorage::GetString("AttributionNetwork"); }
void AdjustManager::SetAttributionNetwork(const std::string& network) {
  LocalStorage::SetString("AttributionNetwork", network);
}

bool AdjustManager::IsServerLevelCompletedBanNetwork(const std::string& network) {
  return std::ranges::count(Instance()._adjServerLevelCompletedBanNetworks, network) > 0;
}
// An empty text leaves the list as it was; any other replaces it as a whole.
void AdjustManager::UpdateServerLevelCompletedBanNetworks(const std::string& commaSeparated) {
  if (commaSeparated.empty()) return;
  auto& banned = Instance()._adjServerLevelCompletedBanNetworks;
  banned.clear();
  std::istringstream names(commaSeparated + ",");
  // Split at commas alone. Blanks around a name stay part of it, and
  // IsServerLevelCompletedBanNetwork() compares whole names.
  for (std::string name; std::getline(names, name, ',');) banned.push_back(name);
}
