#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

/// Settings that can change without a new version of the game: names and texts, in the order of their source.
using RemoteValues = std::vector<std::pair<std::string, std::string>>;

class RemoteConfigurationService {
 public:
  virtual ~RemoteConfigurationService() = default;
  /// Answers once, on the main thread, on a later frame; none when they can't be had.
  virtual void fetch(std::function<void(std::optional<RemoteValues>)> answer) = 0;
};

/// Reads "remote_config.json" in the data folder, one object with a member for each setting, anew on each fetch. So a
/// developer can try any value; without the file nothing changes.
RemoteConfigurationService& remoteConfiguration();
void useRemoteConfiguration(std::unique_ptr<RemoteConfigurationService> service);
