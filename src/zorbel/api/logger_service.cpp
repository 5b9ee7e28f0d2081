#include "zorbel/api/logger_service.h"

#include "engine/log/log.h"
#include "foundation/thread_dispatcher.h"
#include "foundation/zorbel_util.h"
#include "zorbel/api/api_util.h"
#include "zorbel/api/report_services.h"

namespace Zorbel::Api::Core::Services {

using namespace Client;
using ZorbelApiClient::ApiUtil;

// --- performance ---

void LoggerService::Init() {
  _profilerLogRestControllerApi = ApiUtil::ProfilerApi();
  _userTagRestControllerApi = ApiUtil::UserTagApi();
}

void LoggerService::SendProfilerRecorderDataToServerAsync(std::vector<std::optional<PerformanceLogFile>> logfiles,
                                                          std::function<void(bool)> onComplete) {
  if (!isReady("SendProfilerRecorderDataToServerAsync", _profilerLogRestControllerApi != nullptr)) return;
  run(upload(std::move(logfiles), std::move(onComplete)));
}

namespace {

BConfigApi::Model::ProfilerLog toProfilerLog(const PerformanceLogFile& file) {
  return {.VersionName = file.VersionName,
          .VersionCode = file.VersionCode,
          .Platform = ZorbelUtil::IsAndroid() ? BothPlatformsEnum::ANDROID : BothPlatformsEnum::IOS,
          .Device = file.DeviceModel,
          .Ram = double(file.DeviceRAM),
          .ProfiledAt = file.Created_At,
          .ProfilerData = file.ProfilerDatas,
          .EventData = file.EventDatas};
}

}  // namespace

Routine LoggerService::upload(std::vector<std::optional<PerformanceLogFile>> logfiles,
                              std::function<void(bool)> onComplete) {
  bool sent = true;
  try {
    for (const auto& file : logfiles) {
      if (!file) {
        logError("Profiler Recorder log returned null or empty!");
        co_return;
      }
      co_await _profilerLogRestControllerApi->SaveAsync(toProfilerLog(*file));
    }
    logInformation("Profiler log data has been sent successfully!");
  } catch (const std::exception& problem) {
    logError("{} --> {}", "SendProfilerRecorderDataToServerAsync", problem.what());
    sent = false;
  }
  if (onComplete) onComplete(sent);
}

// --- the player's tag ---

namespace {

using TagApi = std::shared_ptr<BUserApi::Api::UserTagRestControllerApi>;

Routine readTag(TagApi api, Task<std::optional<BUserApi::Model::UserTag>> result) {
  try {
    if (!api) throw InvalidOperation("There is no client for user tags yet.");
    auto tag = co_await api->Get1Async();
    if (tag) logInformation("User Tag is : {}", tag->ToString());
    result.set(tag);
  } catch (...) {
    result.fail(std::current_exception());
  }
}

Routine saveTag(TagApi api, std::string tag, std::string company) {
  try {
    co_await api->SaveAsync(tag, company);
    logInformation("User Tag Saved : {}", tag);
  } catch (const std::exception& problem) {
    logError("User Tag not saved : {}", problem.what());
  }
}

}  // namespace

Task<std::optional<BUserApi::Model::UserTag>> LoggerService::GetUserTag() {
  Task<std::optional<BUserApi::Model::UserTag>> result;
  run(readTag(_userTagRestControllerApi, result));
  return result;
}

void LoggerService::SetUserTag(const std::string& tag, const std::string& company) {
  if (isReady("SetUserTag", _userTagRestControllerApi != nullptr))
    run(saveTag(_userTagRestControllerApi, tag, company));
}

}  // namespace Zorbel::Api::Core::Services
