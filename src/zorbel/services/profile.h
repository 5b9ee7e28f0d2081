/*
 * Reads and updates the profile of the current player, and reads the public profiles of others by
 * their ids. Profile serves as both the body and the answer of Update, while PublicProfile is a
 * smaller record that is only read here.
 */
#pragma once

#include "zorbel/services/shared.h"

/// One profile for each player who is signed in, and the public part of others'.
namespace Zorbel::BProfileApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BProfileApi", "29.0.0", &ServiceAddresses::profile};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct Profile : Record<Profile> {
  enum class GenderEnum { MALE, FEMALE, UNKNOWN };
  friend Members membersOf(GenderEnum) { return {{"MALE", "FEMALE", "UNKNOWN"}}; }
  using RegionEnum = Zorbel::RegionEnum;
  using PlatformEnum = Zorbel::PlatformEnum;
  Text DisplayName, AvatarIconUrl;
  GenderEnum Gender{};
  int Age = 0;
  RegionEnum Region{};
  PlatformEnum Platform{};
  int AvatarIconIndex = 0, BackgroundIndex = 0, FrameIndex = 0;
  // Two levels of keys: the outer one picks the group and the inner one the value, as in
  // Data["group"]["name"].
  Map<Map<Json>> Data;  ///< free data, in groups
  template <class F>
  void fields(F& f) {
    f("displayName", DisplayName), f("avatarIconUrl", AvatarIconUrl), f("gender", Gender), f("age", Age);
    f("region", Region), f("platform", Platform), f("avatarIconIndex", AvatarIconIndex);
    f("backgroundIndex", BackgroundIndex), f("frameIndex", FrameIndex), f("data", Data);
  }
};

// Leaves out gender, age, region and platform, and adds the user's id. A field added to Profile
// does not show up here by itself.
struct PublicProfile : Record<PublicProfile> {
  Uuid UserId;
  Text DisplayName, AvatarIconUrl;
  int AvatarIconIndex = 0, BackgroundIndex = 0, FrameIndex = 0;
  Map<Map<Json>> Data;
  template <class F>
  void fields(F& f) {
    f("userId", UserId), f("displayName", DisplayName), f("avatarIconUrl", AvatarIconUrl);
    f("avatarIconIndex", AvatarIconIndex), f("backgroundIndex", BackgroundIndex), f("frameIndex", FrameIndex);
    f("data", Data);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct ProfileRestControllerApi : Base {
  using Base::Base;
  OPERATION(Get, Model::Profile(), "GET /v1/profiles");
  // The ids all go into one part of the path, so the URL grows with the list.
  OPERATION(PublicProfilesOf, List<Model::PublicProfile>(List<Uuid>), "GET /v1/profiles/public/{userIds}",
            {path("userIds")});
  // Takes a whole Profile, and none of its fields is marked Optional. A fresh one holds MALE, age
  // 0, region AE and platform IOS, so start from what Get returned and change that, rather than
  // filling in a new one.
  OPERATION(Update, Model::Profile(Model::Profile), "PUT /v1/profiles", {body("profile")});
};

}  // namespace Api

}  // namespace Zorbel::BProfileApi
