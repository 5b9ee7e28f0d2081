/*
 * Does for the game what a desktop can: opens links and mails, shows alerts, finds level packs and
 * keeps the game's notifications. A link passes through openOnce and openOutside to a separate
 * opener process, whose end hearFrom awaits without holding up the game; if it can't start or soon
 * fails, tellUnopened shows the address in an alert. Notifications wait in a list until a call of
 * showDue finds them due and moves them to the shown ones, so it has to be called again and again.
 */
#include "services/device_services.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/files/files.h"
#include "engine/format/format.h"
#include "engine/http/http.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/clock.h"
#include "engine/time/main_queue.h"
#include "engine/time/routine.h"
#include "services/device_profile.h"
#include "services/system_form.h"

namespace {

/// The player can still go there, or write there, by himself.
void tellUnopened(const std::string& address) {
  logError("Nothing opens {}", address);
  std::string shown = "\n";
  for (char letter : address) {
    shown += letter;
    if (letter == '/' || letter == '?') shown += "\u200B";  // a long one goes on in the next line
  }
  deviceServices().showAlert("Spindlewick", format(systemWords("system_not_opened"), shown),
                             {systemWords("system_close")}, {});
}

/// None when the desktop has no way to open anything.
std::optional<pid_t> startOpener(std::string link) {
  std::string program = "xdg-open";
  // The link is one argument of the program and passes through no shell, so spaces or "&" in it
  // need no quoting.
  char* const command[] = {program.data(), link.data(), nullptr};
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  // Closes descriptors from 3 upwards in the new process, which would otherwise inherit the game's
  // open files.
  posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);  // a browser may outlive the game
  pid_t opener = 0;
  // Returns an error number instead of setting errno; 0 means that the process has started.
  const bool hasStarted = posix_spawnp(&opener, program.c_str(), &files, nullptr, command, environ) == 0;
  posix_spawn_file_actions_destroy(&files);
  return hasStarted ? std::optional(opener) : std::nullopt;
}

/// The desktop says in its own time whether it has a program for a link. What ends badly after longer than that was a
/// browser, which has shown the page.
Routine hearFrom(pid_t opener, std::string address) {
  constexpr double LongestSearch = 10;
  const double begun = gameClock().realSeconds();
  int end = 0;
  // WNOHANG makes waitpid return 0 while the opener still runs. Once it has ended, the same call
  // collects it, so no zombie stays behind. If waitpid itself fails, end stays 0 and no notice
  // appears.
  co_await until([&end, opener] { return waitpid(opener, &end, WNOHANG) != 0; });
  // A wait status other than 0 means an error code or a signal. Failing after 1 second brings the
  // notice, failing after 60 doesn't.
  if (end != 0 && gameClock().realSeconds() - begun < LongestSearch) tellUnopened(address);
}

/// Only links that a browser or mail program takes; never a file or a command of this machine.
void openOutside(const std::string& link, const std::string& address) {
  constexpr const char* Kinds[] = {"https://", "http://", "mailto:", "market://"};
  const bool isKnown = std::ranges::any_of(Kinds, [&](const char* kind) { return link.starts_with(kind); });
  const std::optional<pid_t> opener = isKnown ? startOpener(link) : std::nullopt;
  opener ? void(run(hearFrom(*opener, address))) : tellUnopened(address);
}

class DesktopServices final : public DeviceServices {
 public:
  void vibrate(int64_t, int) override { ++vibrations; }
  void openLink(const std::string& address) override { openOnce(address, address); }
  void composeMail(const std::string& subject, const std::string& body, const std::string& address) override {
    // The parts are encoded one by one, so that a "&" in the subject doesn't begin a new field. A
    // notice shows the plain address instead of this link.
    openOnce("mailto:" + percentEncode(address) + "?subject=" + percentEncode(subject) + "&body=" + percentEncode(body),
             address);
  }
  void showAlert(const std::string& title, const std::string& text, const std::vector<std::string>& buttons,
                 std::function<void(int)> answer) override {
    SystemForm form{.title = title, .text = text, .choices = {}};
    // Goes from the last button to the first, but each keeps its place in the caller's list as its
    // id: "No", "Yes" become 1 "Yes", then 0 "No". The test comes before the decrement, so the
    // unsigned index ends properly at 0 and an empty list gives no choices.
    for (size_t i = buttons.size(); i-- > 0;) form.choices.push_back({std::to_string(i), buttons[i]});
    openSystemScreen({"alert", [form](Object& canvas) { buildSystemForm(canvas, form); },
                      [answer = std::move(answer)](const std::string& pressed) {
                        if (answer) answer(std::atoi(pressed.c_str()));
                      }});
  }
  std::string levelPackFolder(const std::string& pack) override {
    std::string folder = dataFolder() + "/packs/" + pack;
    // A pack counts as delivered only when its marker file can be read; what the marker says
    // doesn't matter.
    return readFile(folder + "/complete") ? folder : "";
  }

 private:
  /// A browser takes its time to come: whoever goes on tapping gets one page, or one notice.
  void openOnce(const std::string& link, const std::string& address) {
    constexpr double Impatience = 2;
    const double now = gameClock().realSeconds();
    // Ignored taps don't renew the time: after opening at 0 seconds, a tap at 1.9 is dropped and
    // one at 2 opens the link again. Only the last link is remembered, so a different one opens at
    // once.
    if (link == _lastLink && now - _lastOpened < Impatience) return;
    _lastLink = link, _lastOpened = now;
    openOutside(link, address);
  }
  std::string _lastLink;
  double _lastOpened = 0;
};

ServiceSlot<DeviceServices> current(&makeLocal<DeviceServices, DesktopServices>);

}  // namespace

DeviceServices& deviceServices() { return *current; }
void useDeviceServices(std::unique_ptr<DeviceServices> services) { current = std::move(services); }

void Notifications::registerChannel(Channel channel) {
  // An id registered again replaces the earlier channel, so ids stay unique.
  std::erase_if(_channels, [&](const Channel& known) { return known.id == channel.id; });
  _channels.push_back(std::move(channel));
}

bool Notifications::isPermitted() const { return deviceProfile().notificationsAllowed; }

void Notifications::askPermission(std::function<void(bool granted)> answer) {
  // The permission is read when the queue runs, not when it is asked for, so this object must
  // still exist then.
  mainQueue().push([this, answer = std::move(answer)] { answer(isPermitted()); });
}

void Notifications::schedule(int seconds, std::string title, std::string text, std::string channel) {
  if (!deviceProfile().notificationsAllowed) return;
  // Widened before multiplying: 30 days are 2,592,000,000 milliseconds, too many for a 32-bit int.
  _waiting.push_back(
      {gameClock().utcMilliseconds() + int64_t(seconds) * 1000, std::move(title), std::move(text), std::move(channel)});
}

void Notifications::cancelAll() {
  _waiting.clear();
  _shown.clear();
}

void Notifications::showDue() {
  // Read once for both passes. With a second reading, a notification falling due in between would
  // be erased without having been shown.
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
