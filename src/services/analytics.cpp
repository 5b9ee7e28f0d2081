#include "services/analytics.h"

#include <cstdio>

#include "engine/data/json.h"
#include "engine/files/files.h"
#include "engine/time/clock.h"
#include "engine/time/main_queue.h"

namespace {

class LocalAnalytics final : public AnalyticsService {
 public:
  void start(std::function<void(bool)> answer) override {
    mainQueue().push([answer = std::move(answer)] { answer(true); });
  }
  void logEvent(const std::string& name, const AnalyticsParameters& parameters) override {
    Json values = Json::object();
    for (const auto& [key, value] : parameters) std::visit([&](const auto& given) { values[key] = given; }, value);
    write({{"event", name}, {"parameters", std::move(values)}});
  }
  void setUserProperty(const std::string& name, const std::string& value) override {
    write({{"property", name}, {"value", value}});
  }
  void reportError(const std::string& type, const std::string& message, const std::string& key) override {
    write({{"error", type}, {"message", message}, {"key", key}});
  }

 private:
  static constexpr long Largest = 4 << 20;  // bytes; then the file becomes the old one, and a new one begins

  void write(Json line) {
    std::string path = dataFolder() + "/analytics.log";
    if (!_file) _file.reset(std::fopen(path.c_str(), "ae"));
    if (!_file) return;  // a report is never worth a word to the player
    line["time"] = gameClock().utcMilliseconds();
    std::string text = writeJson(line) + "\n";
    std::fwrite(text.data(), 1, text.size(), _file.get());
    std::fflush(_file.get());
    if (std::ftell(_file.get()) < Largest) return;
    _file.reset();
    std::rename(path.c_str(), (path + ".old").c_str());
  }

  struct Close {
    void operator()(std::FILE* file) const { std::fclose(file); }
  };
  std::unique_ptr<std::FILE, Close> _file;
};

std::unique_ptr<AnalyticsService>& current() {
  static std::unique_ptr<AnalyticsService> service = makeLocalAnalytics();
  return service;
}

}  // namespace

std::unique_ptr<AnalyticsService> makeLocalAnalytics() { return std::make_unique<LocalAnalytics>(); }
AnalyticsService& analyticsService() { return *current(); }
void useAnalyticsService(std::unique_ptr<AnalyticsService> service) { current() = std::move(service); }
