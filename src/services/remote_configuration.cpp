/*
 * Serves settings from a local JSON file through the main queue, so that callers get them as late
 * as they would from a distant source.
 */
#include "services/remote_configuration.h"

#include "engine/data/json.h"
#include "engine/files/files.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/time/main_queue.h"

namespace {

constexpr const char* FileName = "remote_config.json";

std::optional<RemoteValues> readValues() {
  std::optional<std::string> text = readFile(dataFolder() + "/" + FileName);
  if (!text) return std::nullopt;
  // A missing file is silent, while one that holds something other than an object is logged; both
  // give the caller none.
  Json json = parseJson(*text);
  if (!json.is_object()) {
    logError("{} holds no JSON object", FileName);
    return std::nullopt;
  }
  RemoteValues values;
  for (const auto& [key, value] : json.items()) {
    // Texts are taken without their quotes and other values as JSON: "on" gives on, 3 gives 3.
    values.emplace_back(key, value.is_string() ? value.get<std::string>() : writeJson(value));
  }
  return values;
}

class LocalRemoteConfiguration final : public RemoteConfigurationService {
 public:
  void fetch(std::function<void(std::optional<RemoteValues>)> answer) override {
    // The file is read when the queue gets to it, not at the call.
    mainQueue().push([answer = std::move(answer)] { answer(readValues()); });
  }
};

ServiceSlot<RemoteConfigurationService> current(&makeLocal<RemoteConfigurationService, LocalRemoteConfiguration>);

}  // namespace

RemoteConfigurationService& remoteConfiguration() { return *current; }
void useRemoteConfiguration(std::unique_ptr<RemoteConfigurationService> service) { current = std::move(service); }
