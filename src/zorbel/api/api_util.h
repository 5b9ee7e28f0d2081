#pragma once

#include "zorbel/api/authentication.h"

namespace Zorbel {
// Only who calls an operation needs its service's file.
namespace BUserApi::Api {
struct UserRestControllerApi;
struct UserTagRestControllerApi;
}  // namespace BUserApi::Api
namespace BProfileApi::Api {
struct ProfileRestControllerApi;
}
namespace BLevelApi::Api {
struct ProgressLogRestControllerV2Api;
}
namespace BPurchaseVerificationApi::Api {
struct PurchaseVerificationRestControllerApi;
}
namespace BConfigApi::Api {
struct GameConfigRestControllerApi;
struct BuildInfoRestControllerApi;
struct ProfilerLogRestControllerApi;
struct LibraryVersionRestControllerApi;
}  // namespace BConfigApi::Api
namespace BGameApi::Api {
struct WalletRestControllerApi;
struct TeamRestControllerApi;
struct TournamentRestControllerApi;
struct ParticipationRestControllerApi;
struct MemberRestControllerApi;
struct HelpRestControllerApi;
struct HelpInventoryRestControllerApi;
struct RewardRestControllerApi;
struct RoomRestControllerApi;
struct MessageRestControllerApi;
struct SessionRestControllerApi;
struct EventLogRestControllerApi;
}  // namespace BGameApi::Api
namespace BCrossPromotionApi::Api {
struct CrossPromotionRestControllerV2Api;
}
namespace BTournamentApi::Api {
struct TournamentRestControllerApi;
}
namespace BLeaderboardApi::Api {
struct LeaderboardRestControllerApi;
struct RankingRestControllerApi;
struct ScoreRestControllerApi;
}  // namespace BLeaderboardApi::Api
namespace BExternalEventApi::Api {
struct ExternalEventRestControllerApi;
}
namespace BAdEventService::Api {
struct AdEventRestControllerApi;
}
namespace BProfanityCheckApi::Api {
struct ProfanityCheckApi;
}
}  // namespace Zorbel

namespace ZorbelApiClient {

/// The one place where the game gets clients of the maker's services. Each call makes a new one, with the game's id and
/// the access token of that moment.
class ApiUtil {
 public:
  /// Without a logger, the one before goes on; the first is the console.
  static void Init(const std::string& gameId, const std::string& dataDirectory, std::shared_ptr<ILogger> logger);
  /// Back to the state before `Init`.
  static void Release();

  static std::shared_ptr<ZorbelApiClient::Authentication> Authentication() {
    return ZorbelApiClient::Authentication::Instance();
  }
  static Zorbel::Client::Configuration::Texts GetApiKeyPrefix();

  template <class T>
  using Made = std::shared_ptr<T>;
  static Made<Zorbel::BUserApi::Api::UserRestControllerApi> UserApi();
  static Made<Zorbel::BUserApi::Api::UserTagRestControllerApi> UserTagApi();
  static Made<Zorbel::BProfileApi::Api::ProfileRestControllerApi> ProfileApi();
  static Made<Zorbel::BLevelApi::Api::ProgressLogRestControllerV2Api> ProgressLogApi();
  static Made<Zorbel::BPurchaseVerificationApi::Api::PurchaseVerificationRestControllerApi> PurchaseVerificationApi();
  static Made<Zorbel::BConfigApi::Api::ProfilerLogRestControllerApi> ProfilerApi();

  static std::string GameId();

  // --- not called by this game, but open to whoever builds on it ---
  static Made<Zorbel::BConfigApi::Api::GameConfigRestControllerApi> GameConfigApi();  ///< without the token
  static Made<Zorbel::BConfigApi::Api::BuildInfoRestControllerApi> BuildInfoApi();
  static Made<Zorbel::BConfigApi::Api::LibraryVersionRestControllerApi> LibraryVersionApi();  ///< without any keys
  static Made<Zorbel::BCrossPromotionApi::Api::CrossPromotionRestControllerV2Api> CrossPromotionApi();
  static Made<Zorbel::BTournamentApi::Api::TournamentRestControllerApi> TournamentApi();
  static Made<Zorbel::BLeaderboardApi::Api::LeaderboardRestControllerApi> LeaderboardApi();
  static Made<Zorbel::BLeaderboardApi::Api::RankingRestControllerApi> RankingApi();
  static Made<Zorbel::BLeaderboardApi::Api::ScoreRestControllerApi> ScoresApi();
  static Made<Zorbel::BExternalEventApi::Api::ExternalEventRestControllerApi> ExternalEventApi();
  static Made<Zorbel::BAdEventService::Api::AdEventRestControllerApi> AdEventApi();
  static Zorbel::BProfanityCheckApi::Api::ProfanityCheckApi& ProfanityApi();  ///< the one that is kept

  static Zorbel::Client::Configuration GameApiConfiguration();  ///< of those below
  static Made<Zorbel::BGameApi::Api::WalletRestControllerApi> WalletApi();
  static Made<Zorbel::BGameApi::Api::TeamRestControllerApi> TeamApi();
  static Made<Zorbel::BGameApi::Api::TournamentRestControllerApi> TeamTournamentApi();
  static Made<Zorbel::BGameApi::Api::ParticipationRestControllerApi> TeamParticipationApi();
  static Made<Zorbel::BGameApi::Api::MemberRestControllerApi> TeamMemberApi();
  static Made<Zorbel::BGameApi::Api::HelpRestControllerApi> TeamHelpApi();
  static Made<Zorbel::BGameApi::Api::HelpInventoryRestControllerApi> TeamHelpInventoryApi();
  static Made<Zorbel::BGameApi::Api::RewardRestControllerApi> TeamRewardApi();
  static Made<Zorbel::BGameApi::Api::RoomRestControllerApi> MessageRoomApi();
  static Made<Zorbel::BGameApi::Api::MessageRestControllerApi> MessageApi();
  static Made<Zorbel::BGameApi::Api::SessionRestControllerApi> SessionApi();
  static Made<Zorbel::BGameApi::Api::EventLogRestControllerApi> EventLogApi();

  /// Holds the access token: not for logs.
  static std::string TournamentApiWebSocketUrl();
  static std::string GetClaimOfferUrl(const std::string& offerSpecId);
};

}  // namespace ZorbelApiClient
