/*
 * Describes the leaderboard service: which boards exist, the rankings around or at the top of
 * them, and the submission of scores. The service constant is the template argument behind the
 * configuration types and the controllers' Base, which is how the operations find their address.
 * Boards are looked up with plain texts in the URL, while the ranking operations share one request
 * record sent as a body.
 */
#pragma once

#include "zorbel/services/shared.h"

/// Leaderboards by region and period, the ranks in them, and the scores that make them.
namespace Zorbel::BLeaderboardApi {

using namespace Zorbel::Client;
// Other templates take this object by reference as their argument. Being inline, it is one object
// in the whole program, so ServiceConfiguration<service> is the same type wherever the header is
// included.
inline const Service service{"Zorbel.BLeaderboardApi", "1.4.6", &ServiceAddresses::leaderboard};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct Leaderboard : Record<Leaderboard> {
  enum class TypeEnum { ALLTIME, MONTHLY };
  friend Members membersOf(TypeEnum) { return {{"ALL_TIME", "MONTHLY"}}; }
  using RegionEnum = Zorbel::RegionEnum;
  Uuid Id;
  Text Name;
  TypeEnum Type{};
  RegionEnum Region{};
  Text Period;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("name", Name), f("type", Type), f("region", Region), f("period", Period, Optional);
  }
};

struct Profile : Record<Profile> {
  Uuid UserId;
  Text DisplayName, AvatarIconUrl;
  int AvatarIconIndex = 0, BackgroundIndex = 0, FrameIndex = 0;
  template <class F>
  void fields(F& f) {
    f("userId", UserId), f("displayName", DisplayName), f("avatarIconUrl", AvatarIconUrl);
    f("avatarIconIndex", AvatarIconIndex), f("backgroundIndex", BackgroundIndex), f("frameIndex", FrameIndex);
  }
};

struct Ranking : Record<Ranking> {
  int Rank = 0;
  int64_t Value = 0;
  // Model:: is needed because the member hides the type of the same name. Check for null before
  // showing a name or an icon.
  Nullable<Model::Profile> Profile;
  template <class F>
  void fields(F& f) {
    f("rank", Rank), f("value", Value), f("profile", Profile);
  }
};

struct RankingRequest : Record<RankingRequest> {
  using RegionEnum = Zorbel::RegionEnum;
  // Starts as AE, the first enumerator, and not as "no region", so a caller has to set it on
  // purpose.
  RegionEnum Region{};
  Text Period;
  int ReferenceRank = 0, Threshold = 0, Size = 0;
  template <class F>
  void fields(F& f) {
    f("region", Region), f("period", Period, Optional), f("referenceRank", ReferenceRank), f("threshold", Threshold);
    f("size", Size);
  }
};

struct EnumEntriesRegion : Record<EnumEntriesRegion> {
  template <class F>
  void fields(F&) {}  // the service lists it, and never says what is in it
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct LeaderboardRestControllerApi : Base {
  using Base::Base;
  OPERATION(AllLeaderboards, List<Model::Leaderboard>(), "GET /v1/leaderboards");
  // The bindings follow the arguments, not the URL, and are matched to it by name. With the
  // arguments "P" and "TR" the path ends in region/TR/period/P. Swapping the two bindings alone
  // would swap the values without a compile error.
  OPERATION(LeaderboardByPeriodAndRegion, List<Model::Leaderboard>(Text, Text),
            "GET /v1/leaderboards/region/{region}/period/{period}", {path("period"), path("region")});
  OPERATION(LeaderboardsByPeriod, List<Model::Leaderboard>(Text), "GET /v1/leaderboards/period/{period}",
            {path("period")});
  OPERATION(LeaderboardsByRegion, List<Model::Leaderboard>(Text), "GET /v1/leaderboards/region/{region}",
            {path("region")});
  // Gives strings and not RegionEnum, so a region that the enum lacks can still be listed.
  OPERATION(Regions, List<std::string>(), "GET /v1/leaderboards/regions");
};

struct RankingRestControllerApi : Base {
  using Base::Base;
  OPERATION(NeighborRankings, List<Model::Ranking>(Model::RankingRequest), "POST /v1/rankings/neighbors",
            {body("rankingRequest")});
  OPERATION(TopRankings, List<Model::Ranking>(Model::RankingRequest), "POST /v1/rankings/top",
            {body("rankingRequest")});
  OPERATION(UserNeighborRankings, List<Model::Ranking>(Model::RankingRequest), "POST /v1/rankings/user-neighbors",
            {body("rankingRequest")});
};

struct ScoreRestControllerApi : Base {
  using Base::Base;
  OPERATION(SubmitScore, void(Text, int64_t), "POST /v1/scores", {query("region"), query("value")});
};

}  // namespace Api

}  // namespace Zorbel::BLeaderboardApi
