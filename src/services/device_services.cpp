#include "services/device_services.h"

#include <SDL.h>

#include "engine/files/files.h"
#include "engine/http/http.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/clock.h"
#include "engine/time/main_queue.h"
#include "services/device_profile.h"
#include "services/system_form.h"

namespace {

class DesktopServices final : public DeviceServices {
 public:
  void vibrate(int64_t, int) override { ++vibrations; }
  bool openLink(const std::string& address) override {
    // Only links that a browser or mail program takes; never a file or a command of this machine.
    bool known = address.starts_with("https://") || address.starts_with("http://") || address.starts_with("mailto:") ||
                 address.starts_with("market://");
    if (known && SDL_OpenURL(address.c_str()) == 0) return true;
    logError("Nothing opens {}", address);
    return false;
  }
  bool composeMail(const std::string& subject, const std::string& body, const std::string& address) override {
    return openLink("mailto:" + percentEncode(address) + "?subject=" + percentEncode(subject) +
                    "&body=" + percentEncode(body));
  }
  void showAlert(const std::string& title, const std::string& text, const std::vector<std::string>& buttons,
                 std::function<void(int)> answer) override {
    SystemForm form{.title = title, .text = text, .choices = {}};
    for (size_t i = buttons.size(); i-- > 0;) form.choices.push_back({std::to_string(i), buttons[i]});
    openSystemScreen({"alert", [form](Object& canvas) { buildSystemForm(canvas, form); },
                      [answer = std::move(answer)](const std::string& pressed) {
                        if (answer) answer(std::atoi(pressed.c_str()));
                      }});
  }
  std::string levelPackFolder(const std::string& pack) override {
    std::string folder = dataFolder() + "/packs/" + pack;
    return readFile(folder + "/complete") ? folder : "";
  }
};

ServiceSlot<DeviceServices> current(&makeLocal<DeviceServices, DesktopServices>);

}  // namespace

DeviceServices& deviceServices() { return *current; }
void useDeviceServices(std::unique_ptr<DeviceServices> services) { current = std::move(services); }

void Notifications::registerChannel(Channel channel) {
  std::erase_if(_channels, [&](const Channel& known) { return known.id == channel.id; });
  _channels.push_back(std::move(channel));
}

bool Notifications::isPermitted() const { return deviceProfile().notificationsAllowed; }

void Notifications::askPermission(std::function<void(bool granted)> answer) {
  mainQueue().push([this, answer = std::move(answer)] { answer(isPermitted()); });
}

void Notifications::schedule(int seconds, std::string title, std::string text, std::string channel) {
  if (!deviceProfile().notificationsAllowed) return;
  _waiting.push_back(
      {gameClock().utcMilliseconds() + int64_t(seconds) * 1000, std::move(title), std::move(text), std::move(channel)});
}

void Notifications::cancelAll() {
  _waiting.clear();
  _shown.clear();
}

void Notifications::showDue() {
  int64_t now = gameClock().utcMilliseconds();
  for (const ScheduledNotification& notification : _waiting) {
    if (notification.dueAt > now) continue;
    logInformation("Notification: {}: {}", notification.title, notification.text);
    _shown.push_back(notification);
  }
  std::erase_if(_waiting, [now](const ScheduledNotification& notification) { return notification.dueAt <= now; });
}

Notifications& notifications() {
  static DeviceValue<Notifications> notifications;
  return notifications;
}
