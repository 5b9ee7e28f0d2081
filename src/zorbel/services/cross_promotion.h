#pragma once

#include "zorbel/services/shared.h"

/// Players who come from one game of the maker to another, and what they get for it.
namespace Zorbel::BCrossPromotionApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BCrossPromotionApi", "1.2.5", &ServiceAddresses::crossPromotion};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

enum class PromotionStatusEnum { PENDING, LAUNCHED, REWARDED, DEFAULT };
inline Members membersOf(PromotionStatusEnum) { return {{"PENDING", "LAUNCHED", "REWARDED", "DEFAULT"}}; }

struct Game : Record<Game> {
  Uuid Id;
  Text Name, Description;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("name", Name), f("description", Description);
  }
};

struct Profile : Record<Profile> {
  Text DisplayName, AvatarIconUrl;
  template <class F>
  void fields(F& f) {
    f("displayName", DisplayName), f("avatarIconUrl", AvatarIconUrl);
  }
};

struct User : Record<User> {
  using RegionEnum = Zorbel::RegionEnum;
  using PlatformEnum = Zorbel::PlatformEnum;
  Uuid Id;
  Text Username, DeviceId, VendorAdId;
  RegionEnum Region{};
  Nullable<PlatformEnum> Platform;
  Text Game;
  Nullable<Model::Profile> Profile;
  Data GameData;
  int Shard = 0;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("username", Username), f("deviceId", DeviceId), f("vendorAdId", VendorAdId), f("region", Region);
    f("platform", Platform, Optional), f("game", Game), f("profile", Profile), f("gameData", GameData);
    f("shard", Shard);
  }
};

struct CrossPromotion : Record<CrossPromotion> {
  using StatusEnum = PromotionStatusEnum;
  enum class TypeEnum { TYPE1, TYPE2 };
  friend Members membersOf(TypeEnum) { return {{"TYPE_1", "TYPE_2"}}; }
  Uuid Id;
  Nullable<Model::Game> Source, Game;
  Nullable<Model::User> User;
  StatusEnum Status{};
  TypeEnum Type{};
  template <class F>
  void fields(F& f) {
    f("id", Id), f("source", Source), f("game", Game), f("user", User), f("status", Status), f("type", Type);
  }
};

/// What a player sees of a promotion, in one language and on one platform.
struct CrossPromotionInfo : Record<CrossPromotionInfo> {
  enum class LanguageEnum {
    EN,
    ES,
    FR,
    IT,
    ZHHANS,
    ZH,
    PT,
    HI,
    AR,
    RU,
    DE,
    JA,
    NL,
    FA,
    HE,
    TR,
    KO,
    VI,
    ID,
    TH,
    ZHHANTTW,
    ZHHANTHK
  };
  friend Members membersOf(LanguageEnum) {
    return {{"EN", "ES", "FR", "IT", "ZH_HANS", "ZH", "PT", "HI", "AR", "RU",         "DE",
             "JA", "NL", "FA", "HE", "TR",      "KO", "VI", "ID", "TH", "ZH_HANT_TW", "ZH_HANT_HK"}};
  }
  using PlatformEnum = Zorbel::PlatformEnum;
  using StatusEnum = PromotionStatusEnum;
  Uuid Id;
  Nullable<Model::Game> Source, Game;
  LanguageEnum Language{};
  PlatformEnum Platform{};
  Text DisplayName, IconUrl, TrackerUrl;
  StatusEnum Status{};
  Map<std::string> Icons;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("source", Source), f("game", Game), f("language", Language), f("platform", Platform);
    f("displayName", DisplayName), f("iconUrl", IconUrl), f("trackerUrl", TrackerUrl), f("status", Status);
    f("icons", Icons);
  }
};

struct SseEmitter : Record<SseEmitter> {
  int64_t Timeout = 0;
  template <class F>
  void fields(F& f) {
    f("timeout", Timeout, Optional);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct CrossPromotionRestControllerV2Api : Base {
  using Base::Base;
  OPERATION(Award, Model::CrossPromotion(Uuid), "PUT /v2/cross-promotions/award", {query("game")});
  OPERATION(AwardTargetGame, Model::CrossPromotion(), "PUT /v2/cross-promotions/award-target");
  OPERATION(Create, Model::CrossPromotion(Uuid), "POST /v2/cross-promotions", {query("game")});
  OPERATION(Delete, void(Uuid), "DELETE /v2/cross-promotions", {query("game")});
  OPERATION(FindAll, List<Model::CrossPromotion>(), "GET /v2/cross-promotions");
  OPERATION(Launch, void(), "PUT /v2/cross-promotions/launch");
  OPERATION(ListCrossPromotionInfos, List<Model::CrossPromotionInfo>(), "GET /v2/cross-promotions/promotions");
  /// Waits for one whole reply, though the service could also tell its events one by one.
  OPERATION(ListenEvents, Model::SseEmitter(Text), "GET /v2/cross-promotions/listen/{deviceId}", {path("deviceId")},
            Keys::GameIdAndToken, {"application/json", "text/event-stream"});
};

}  // namespace Api

}  // namespace Zorbel::BCrossPromotionApi
