#include "zorbel/api/api_util.h"

#include "backend/apis/ad_event.h"
#include "backend/apis/configuration.h"
#include "backend/apis/cross_promotion.h"
#include "backend/apis/external_event.h"
#include "backend/apis/game/chat.h"
#include "backend/apis/game/help.h"
#include "backend/apis/game/sessions.h"
#include "backend/apis/game/teams.h"
#include "backend/apis/game/tournaments.h"
#include "backend/apis/game/wallet.h"
#include "backend/apis/leaderboard.h"
#include "backend/apis/level_progress.h"
#include "backend/apis/profanity_check.h"
#include "backend/apis/profile.h"
#include "backend/apis/purchase_verification.h"
#include "backend/apis/tournament.h"
#include "backend/apis/user.h"
#include "zorbel/api/rest_client.h"

namespace ZorbelApiClient {

using namespace Zorbel;

namespace {

std::string gameId;
std::shared_ptr<ILogger> logger = std::make_shared<ConsoleLogger>();

Client::Configuration withGameId(const Client::Service& service) {
  Client::Configuration configuration(service);
  configuration.ApiKeyPrefix = Authentication::GetApiKeyPrefix();
  return configuration;
}

Client::Configuration withTokenAndGameId(const Client::Service& service) {
  Client::Configuration configuration = withGameId(service);
  configuration.AccessToken = Authentication::TokenProvider()();
  return configuration;
}

template <class Api>
std::shared_ptr<Api> made(const Client::Service& service) {
  return std::make_shared<Api>(withTokenAndGameId(service));
}

}  // namespace

void ApiUtil::Init(const std::string& newGameId, const std::string& dataDirectory, std::shared_ptr<ILogger> newLogger) {
  if (newGameId.empty()) throw Client::ArgumentError("gameId cannot be null or empty", "gameId");
  if (dataDirectory.empty()) throw Client::ArgumentError("dataDirectory cannot be null or empty", "dataDirectory");
  gameId = newGameId;
  if (newLogger) logger = std::move(newLogger);
  Client::omitNullMembers(true);
  ZorbelApiClient::Authentication::Init(gameId, dataDirectory, logger);
}

void ApiUtil::Release() {
  gameId.clear();
  logger = std::make_shared<ConsoleLogger>();
  Client::omitNullMembers(false);
  ZorbelApiClient::Authentication::Release();
}

std::string ApiUtil::GameId() { return gameId; }
Client::Configuration::Texts ApiUtil::GetApiKeyPrefix() { return ZorbelApiClient::Authentication::GetApiKeyPrefix(); }

// --- the factories ---

template <class T>
using Made = ApiUtil::Made<T>;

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
  return std::make_shared<BConfigApi::Api::GameConfigRestControllerApi>(withGameId(BConfigApi::service));
}
Made<BConfigApi::Api::BuildInfoRestControllerApi> ApiUtil::BuildInfoApi() {
  return made<BConfigApi::Api::BuildInfoRestControllerApi>(BConfigApi::service);
}
Made<BConfigApi::Api::ProfilerLogRestControllerApi> ApiUtil::ProfilerApi() {
  return made<BConfigApi::Api::ProfilerLogRestControllerApi>(BConfigApi::service);
}
Made<BConfigApi::Api::LibraryVersionRestControllerApi> ApiUtil::LibraryVersionApi() {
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
  static BProfanityCheckApi::Api::ProfanityCheckApi api;
  return api;
}

Client::Configuration ApiUtil::GameApiConfiguration() { return withTokenAndGameId(BGameApi::service); }
Made<BGameApi::Api::WalletRestControllerApi> ApiUtil::WalletApi() {
  return made<BGameApi::Api::WalletRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::TeamRestControllerApi> ApiUtil::TeamApi() {
  return made<BGameApi::Api::TeamRestControllerApi>(BGameApi::service);
}
Made<BGameApi::Api::TournamentRestControllerApi> ApiUtil::TeamTournamentApi() {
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
  return "wss://" + IDefaults::TournamentNotificationApiUrl() +
         "/ws?token=" + ZorbelApiClient::Authentication::TokenProvider()() + "&gameId=" + gameId;
}

std::string ApiUtil::GetClaimOfferUrl(const std::string& offerSpecId) {
  auto authentication = Authentication();
  if (!authentication) {
    throw Client::InvalidOperation("Authentication failed. Please authenticate before making a claim.");
  }
  const auto user = authentication->CurrentUser();
  return Client::serviceAddresses().reward + "/offer-claims/" + percentEncode(offerSpecId) +
         "?deviceId=" + percentEncode(user.DeviceId.value_or("")) + "&partnerUserId=" + user.Id.text();
}

}  // namespace ZorbelApiClient
