#pragma once

#include "zorbel/services/configuration.h"
#include "zorbel/services/user.h"

namespace Zorbel::Api::Core::Services {

/// One record of how well the game ran.
struct PerformanceLogFile {
  std::string VersionName;
  int VersionCode = 0;
  std::string Platform;
  Client::DateTime Created_At;
  std::string DeviceModel;
  int DeviceRAM = 0;
  std::vector<BConfigApi::Model::PerformanceLogEntry> ProfilerDatas;
  std::vector<BConfigApi::Model::EventDataLogEntry> EventDatas;
};

class LoggerService {
 public:
  void Init();
  /// One after the other. An empty entry ends the upload without a word to the caller.
  void SendProfilerRecorderDataToServerAsync(std::vector<std::optional<PerformanceLogFile>> logfiles,
                                             std::function<void(bool)> onComplete);
  Task<std::optional<BUserApi::Model::UserTag>> GetUserTag();
  void SetUserTag(const std::string& tag, const std::string& company);

 private:
  Routine upload(std::vector<std::optional<PerformanceLogFile>> logfiles, std::function<void(bool)> onComplete);
  std::shared_ptr<BConfigApi::Api::ProfilerLogRestControllerApi> _profilerLogRestControllerApi;
  std::shared_ptr<BUserApi::Api::UserTagRestControllerApi> _userTagRestControllerApi;
};

}  // namespace Zorbel::Api::Core::Services
