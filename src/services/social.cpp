/*
 * Plays the part of a social network on a device that has none. Events go to a report file, while
 * logging in and sharing end in refusals that come through the main queue, as real answers would.
 */
#include "services/social.h"

#include "engine/lifetime/world_value.h"
#include "engine/time/main_queue.h"
#include "services/report_file.h"

namespace {

class LocalSocial final : public SocialService {
 public:
  bool isReady() const override { return _isReady; }
  // Ready only once the queue has run, just before `done` hears of it. The second callback is
  // dropped, as no screen here ever covers the game.
  void start(std::function<void()> done, std::function<void(bool)>) override {
    mainQueue().push([this, done = std::move(done)] {
      _isReady = true;
      done();
    });
  }
  void activateApp() override { logEvent("activate_app"); }
  void logEvent(const std::string& name) override { _file.write({{"event", name}}); }
  void logIn(const std::vector<std::string>&, std::function<void(bool)> answer) override {
    mainQueue().push([answer = std::move(answer)] { answer(false); });
  }
  void share(const SharedLink&, std::function<void(ShareEnd)> answer) override {
    // Reported as failed and not as cancelled, since the player has not turned anything down.
    mainQueue().push([answer = std::move(answer)] { answer({.failed = true}); });
  }

 private:
  bool _isReady = false;
  ReportFile _file{"social.log"};
};

ServiceSlot<SocialService> current(&makeLocal<SocialService, LocalSocial>);

}  // namespace

SocialService& socialService() { return *current; }
void useSocialService(std::unique_ptr<SocialService> service) { current = std::move(service); }
