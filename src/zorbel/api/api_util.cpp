/*
 * Makes the clients for the back-end services and builds two addresses that need the player's
 * identity. Init stores the game id and the logger for the whole program and sets up
 * Authentication with them; Release puts the initial state back. Most factories return a new
 * client whose configuration combines the service's own settings with the key prefix and the
 * access token. The prefix and the token come from Authentication at the moment of the call, so
 * Init has to run before the factories are used.
 */
#include "zorbel/api/api_util.h"

#include "zorbel/api/rest_client.h"
#include "zorbel/services/ad_event.h"
#include "zorbel/services/configuration.h"
#include "zorbel/services/cross_promotion.h"
#include "zorbel/services/external_event.h"
#include "zorbel/services/game/chat.h"
#include "zorbel/services/game/help.h"
#include "zorbel/services/game/sessions.h"
#include "zorbel/services/game/teams.h"
#include "zorbel/services/game/tournaments.h"
#include "zorbel/services/game/wallet.h"
#include "zorbel/services/leaderboard.h"
#include "zorbel/services/level_progress.h"
#include "zorbel/services/profanity_check.h"
#include "zorbel/services/profile.h"
#include "zorbel/services/purchase_verification.h"
#include "zorbel/services/tournament.h"
#include "zorbel/services/user.h"

namespace ZorbelApiClient {

using namespace Zorbel;

namespace {

std::string gameId;
// Starts with a console logger, so there is one to hand on even if Init is given none.
std::shared_ptr<ILogger> logger = std::make_shared<ConsoleLogger>();

Client::Configuration withGameId(const Client::Service& service) {
  // Starts from the service's settings and adds the key prefix that Authentication supplies. No
  // token is asked for here.
  Client::Configuration configuration(service);
  configuration.ApiKeyPrefix = Authentication::GetApiKeyPrefix();
  return configuration;
}

Client::Configuration withTokenAndGameId(const Client::Service& service) {
  Client::Configuration configuration = withGameId(service);
  // The first call gets the provider, the second asks it for a token. This happens for each client
  // made, so a client starts with what the provider gives at that moment.
  configuration.AccessToken = Authentication::TokenProvider()();
  return configuration;
}

template <class Api>
std::shared_ptr<Api> made(const Client::Service& service) {
  return std::make_shared<Api>(withTokenAndGameId(service));
}

}  // namespace

void ApiUtil::Init(const std::string& newGameId, const std::string& dataDirectory, std::shared_ptr<ILogger> newLogger) {
  // Both checks come before any change, so a call that throws leaves the earlier state as it was.
  if (newGameId.empty()) throw Client::ArgumentError("gameId cannot be null or empty", "gameId");
  if (dataDirectory.empty()) throw Client::ArgumentError("dataDirectory cannot be null or empty", "dataDirectory");
  gameId = newGameId;
  // A null logger keeps the present one, which is the console logger unless an earlier Init
  // replaced it.
  if (newLogger) logger = std::move(newLogger);
  Client::omitNullMembers(true);
  // Comes last because it is handed the id and the logger chosen above.
  ZorbelApiClient::Authentication::Init(gameId, dataDirectory, logger);
}

void ApiUtil::Release() {
  gameId.clear();
  // A new console logger and not null, so that a later Init without a logger still has one.
  logger = std::make_shared<ConsoleLogger>();
  Client::omitNullMembers(false);
  ZorbelApiClient::Authentication::Release();
}

// Empty before Init and after Release.
std::string ApiUtil::GameId() { return gameId; }
Client::Configuration::Texts ApiUtil::GetApiKeyPrefix() { return ZorbelApiClient::Authentication::GetApiKeyPrefix(); }

// --- the factories ---

template <class T>
using Made = ApiUtil::Made<T>;

// Made, the return type, is an alias for the class's own pointer type; made, in the body, is the
// helper that builds the client with prefix and token.
Made<BUserApi::Api::UserRestControllerApi> ApiUtil::UserApi() {
  return made<BUserApi::Api::UserRestControllerApi>(BUserApi::service);
}
Made<BUserApi::Api::UserTagRestControllerApi> ApiUtil::UserTagApi() {
  return made<BUserApi::Api::UserTagRestControllerApi>(BUserApi::service);
}
Made<BProfileApi::Api::ProfileRestControllerApi> ApiUtil::ProfileApi() {
  return made<BProfileApi::Api::ProfileRestControllerApi>(BProfileApi::service);
}
Made<BLevelApi::Api::ProgressLogRestControllerV2Api> ApiUtil::ProgressLogApi() {
  return made<BLevelApi::Api::ProgressLogRestControllerV2Api>(BLevelApi::service);
}
Made<BPurchaseVerificationApi::Api::PurchaseVerificationRestControllerApi> ApiUtil::PurchaseVerificationApi() {
  return made<BPurchaseVerificationApi::Api::PurchaseVerificationRestControllerApi>(BPurchaseVerificationApi::service);
}
Made<BConfigApi::Api::GameConfigRestControllerApi> ApiUtil::GameConfigApi() {
  // Goes without the token, so making this client does not ask the token provider, unlike the two
  // below that use the same service.
  return std::make_shared<BConfigApi::Api::GameConfigRestControllerApi>(withGameId(BConfigApi::service));
}
Made<BConfigApi::Api::BuildInfoRestControllerApi> ApiUtil::BuildInfoApi() {
  return made<BConfigApi::Api::BuildInfoRestControllerApi>(BConfigApi::service);
}
Made<BConfigApi::Api::ProfilerLogRestControllerApi> ApiUtil::ProfilerApi() {
  return made<BConfigApi::Api::ProfilerLogRestControllerApi>(BConfigApi::service);
}
Made<BConfigApi::Api::LibraryVersionRestControllerApi> ApiUtil::LibraryVersionApi() {
  // Built with the client's own defaults: neither the service's settings nor the prefix or token
  // are passed in.
  return std::make_shared<BConfigApi::Api::LibraryVersionRestControllerApi>();
}

Made<BCrossPromotionApi::Api::CrossPromotionRestControllerV2Api> ApiUtil::CrossPromotionApi() {
  return made<BCrossPromotionApi::Api::CrossPromotionRestControllerV2Api>(BCrossPromotionApi::service);
}
Made<BTournamentApi::Api::TournamentRestControllerApi> ApiUtil::TournamentApi() {
  return made<BTournamentApi::Api::TournamentRestControllerApi>(BTournamentApi::service);
}
Made<BLeaderboardApi::Api::LeaderboardRestControllerApi> ApiUtil::LeaderboardApi() {
  return made<BLeaderboardApi::Api::LeaderboardRestControllerApi>(BLeaderboardApi::service);
}
Made<BLeaderboardApi::Api::RankingRestControllerApi> ApiUtil::RankingApi() {
  return made<BLeaderboardApi::Api::RankingRestControllerApi>(BLeaderboardApi::service);
}
Made<BLeaderboardApi::Api::ScoreRestControllerApi> ApiUtil::ScoresApi() {
  return made<BLeaderboardApi::Api::ScoreRestControllerApi>(BLeaderboardApi::service);
}
Made<BExternalEventApi::Api::ExternalEventRestControllerApi> ApiUtil::ExternalEventApi() {
  return made<BExternalEventApi::Api::ExternalEventRestControllerApi>(BExternalEventApi::service);
}
Made<BAdEventService::Api::AdEventRestControllerApi> ApiUtil::AdEventApi() {
  return made<BAdEventService::Api::AdEventRestControllerApi>(BAdEventService::service);
}
BProfanityCheckApi::Api::ProfanityCheckApi& ApiUtil::ProfanityApi() {
  // One shared object, unlike the clients above: it is built at the first call, safely even if
  // threads race for it, and lives until the program ends. Callers get a reference and don't own
  // it, and Release leaves it alone.
  static BProfanityCheckApi::Api::ProfanityCheckApi api;
  return api;
}

// The same configuration that the factories below get, for a caller that wants it without a
// client. The token is fetched anew on each call.
Client::Configuration ApiUtil::GameApiConfiguration() { return withTokenAndGameId(BGameApi::service); }
Made<BGameApi::Api::WalletRestControllerApi> ApiUtil::WalletApi() {
  return made<BGameApi::Api::WalletRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::TeamRestControllerApi> ApiUtil::TeamApi() {
  return made<BGameApi::Api::TeamRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::TournamentRestControllerApi> ApiUtil::TeamTournamentApi() {
  // Not the client that TournamentApi() returns: the class has the same name but belongs to the
  // game service's namespace.
  return made<BGameApi::Api::TournamentRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::ParticipationRestControllerApi> ApiUtil::TeamParticipationApi() {
  return made<BGameApi::Api::ParticipationRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::MemberRestControllerApi> ApiUtil::TeamMemberApi() {
  return made<BGameApi::Api::MemberRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::HelpRestControllerApi> ApiUtil::TeamHelpApi() {
  return made<BGameApi::Api::HelpRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::HelpInventoryRestControllerApi> ApiUtil::TeamHelpInventoryApi() {
  return made<BGameApi::Api::HelpInventoryRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::RewardRestControllerApi> ApiUtil::TeamRewardApi() {
  return made<BGameApi::Api::RewardRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::RoomRestControllerApi> ApiUtil::MessageRoomApi() {
  return made<BGameApi::Api::RoomRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::MessageRestControllerApi> ApiUtil::MessageApi() {
  return made<BGameApi::Api::MessageRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::SessionRestControllerApi> ApiUtil::SessionApi() {
  return made<BGameApi::Api::SessionRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::EventLogRestControllerApi> ApiUtil::EventLogApi() {
  return made<BGameApi::Api::EventLogRestControllerApi>(BGameApi::service);
}

// --- addresses ---

std::string ApiUtil::TournamentApiWebSocketUrl() {
  // The token is read when the address is built, so a new connection should ask for a new address.
  // With token abc and game demo the query is token=abc&gameId=demo.
  return "wss://" + IDefaults::TournamentNotificationApiUrl() +
         "/ws?token=" + ZorbelApiClient::Authentication::TokenProvider()() + "&gameId=" + gameId;
}

std::string ApiUtil::GetClaimOfferUrl(const std::string& offerSpecId) {
  auto authentication = Authentication();
  // A claim names the player it is for, so without an authentication this throws and gives no
  // partial address.
  if (!authentication) {
    throw Client::InvalidOperation("Authentication failed. Please authenticate before making a claim.");
  }
  const auto user = authentication->CurrentUser();
  // The offer's id becomes part of the path and is encoded, so that a character with a meaning in
  // addresses can't change it: a space turns into %20. A missing device id leaves the parameter in
  // place with an empty value.
  return Client::serviceAddresses().reward + "/offer-claims/" + percentEncode(offerSpecId) +
         "?deviceId=" + percentEncode(user.DeviceId.value_or("")) + "&partnerUserId=" + user.Id.text();
}

}  // namespace ZorbelApiClient
