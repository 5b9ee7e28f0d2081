#pragma once

#include "engine/object/event.h"
#include "engine/time/routine.h"
#include "zorbel/services/profile.h"
#include "zorbel/services/user.h"

/// What the maker's backend keeps about the player. It is read once after the log-in, and never stored on the device.
namespace Zorbel::Api::Core::Services {

class ProfileService {
 public:
  using Profile = BProfileApi::Model::Profile;
  void Init();

  std::optional<Profile> profile;
  Event<const Profile&> ProfileUpdated;  ///< on the main thread

  // --- not called by this game, but open to whoever builds on it ---
  /// Sends the profile, and takes what comes back.
  Task<void> UpdateProfile();

 private:
  Routine InitializeProfile();
  Routine update(Task<void> result);
  void take(const std::optional<Profile>& received);
  std::shared_ptr<BProfileApi::Api::ProfileRestControllerApi> _profileApi;
};

class UserTagService {
 public:
  using UserTag = BUserApi::Model::UserTag;
  void Init();

  std::optional<UserTag> userTag;
  Event<const UserTag&> UserTagUpdated;
  std::string Tag() const { return userTag ? userTag->Tag.value_or("") : ""; }
  std::string Company() const { return userTag ? userTag->Company.value_or("") : ""; }

  // --- not called by this game, but open to whoever builds on it ---
  bool HasTag() const { return userTag.has_value(); }
  /// Without a company the earlier one stays.
  Task<void> UpdateUserTag(const std::string& tag, const std::string& company);

 private:
  Routine Initialize();
  Routine update(std::string tag, std::string company, Task<void> result);
  std::shared_ptr<BUserApi::Api::UserTagRestControllerApi> _userTagApi;
};

}  // namespace Zorbel::Api::Core::Services
