/*
 * Loads the player's profile and tag from the backend, keeps the latest copy in memory and tells
 * listeners when it changes. Each Init fetches its client and starts a read that nobody awaits, so
 * failures there end in the log. Updates instead return a task that carries the failure to the
 * caller. The copy is stored before the event is raised, so a listener that reads the service sees
 * the new value.
 */
#include "zorbel/api/player_services.h"

#include "foundation/zorbel_logger.h"
#include "zorbel/api/api_util.h"

namespace Zorbel::Api::Core::Services {

using namespace Client;
using ZorbelApiClient::ApiUtil;

// --- the profile ---

void ProfileService::Init() {
  _profileApi = ApiUtil::ProfileApi();
  run(InitializeProfile());
}

void ProfileService::take(const std::optional<Profile>& received) {
  // An empty reply keeps the profile held so far and raises no event.
  if (!received) return;
  profile = received;
  ProfileUpdated(*profile);
}

Routine ProfileService::InitializeProfile() {
  ZorbelLogger::Log("ProfileService → Setting profile...");
  try {
    auto received = co_await _profileApi->GetAsync();
    if (received) ZorbelLogger::Log("ProfileService → Set profile... " + received->ToString());
    take(received);
  } catch (const std::exception& problem) {
    ZorbelLogger::LogError(problem.what());
  }
}

Task<void> ProfileService::UpdateProfile() {
  Task<void> result;
  // The task is copied into the routine, and its copies share one outcome: finishing it there
  // finishes the one returned here.
  run(update(result));
  return result;
}

Routine ProfileService::update(Task<void> result) {
  try {
    // Thrown inside the try, so a call before Init fails the task instead of throwing at the
    // caller.
    if (!_profileApi) throw InvalidOperation("There is no client for profiles yet.");
    take(co_await _profileApi->UpdateAsync(profile));
    result.set();
  } catch (...) {
    result.fail(std::current_exception());
  }
}

// --- the tag ---

void UserTagService::Init() {
  _userTagApi = ApiUtil::UserTagApi();
  run(Initialize());
}

Routine UserTagService::Initialize() {
  ZorbelLogger::Log("UserTagService → Setting tag and company...");
  try {
    auto received = co_await _userTagApi->Get1Async();
    if (!received) co_return;
    ZorbelLogger::Log("UserTagService → Set tag... " + received->Tag.value_or(""));
    userTag = received;
    UserTagUpdated(*userTag);
  } catch (const std::exception& problem) {
    ZorbelLogger::LogError(problem.what());
  }
}

Task<void> UserTagService::UpdateUserTag(const std::string& tag, const std::string& company) {
  Task<void> result;
  run(update(tag, company, result));
  return result;
}

// The texts are taken by value because the routine can outlast the references given to
// UpdateUserTag.
Routine UserTagService::update(std::string tag, std::string company, Task<void> result) {
  try {
    if (!_userTagApi) throw InvalidOperation("There is no client for user tags yet.");
    const Text saved = co_await _userTagApi->SaveAsync(tag, company.empty() ? Text() : Text(company));
    // A reply without a value leaves the held tag alone and raises no event, but the task still
    // finishes without an error.
    if (saved) {
      UserTag updated;
      updated.Tag = tag;
      // Company() reads the tag still held, so this must run before userTag is replaced. With "ab"
      // and "cd" held, an update to "xy" without a company gives "xy" and "cd".
      updated.Company = company.empty() ? Company() : company;
      userTag = updated;
      UserTagUpdated(*userTag);
      ZorbelLogger::Log("UserTagService → Tag updated: " + tag);
      if (!company.empty()) ZorbelLogger::Log("UserTagService → Company updated: " + company);
    }
    result.set();
  } catch (...) {
    result.fail(std::current_exception());
  }
}

}  // namespace Zorbel::Api::Core::Services
