#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

/// What the device does for the game beyond answering questions. The desktop's own versions are honest: they say what
/// they did, and claim nothing that did not happen.
class DeviceServices {
 public:
  virtual ~DeviceServices() = default;

  virtual void vibrate(int64_t milliseconds, int amplitude) = 0;
  int vibrations = 0;  ///< asked for so far; all that a desktop does about them
  /// Opens an address outside the game. The player sees one that nothing opens.
  virtual void openLink(const std::string& address) = 0;
  virtual void composeMail(const std::string& subject, const std::string& body, const std::string& address) = 0;
  /// A native alert with one or two buttons, the last one for going on. `answer` gets the number of the pressed one, on
  /// a later frame.
  virtual void showAlert(const std::string& title, const std::string& text, const std::vector<std::string>& buttons,
                         std::function<void(int)> answer) = 0;
  /// Folder of a delivered level pack; empty when it is not there.
  virtual std::string levelPackFolder(const std::string& pack) = 0;
};

DeviceServices& deviceServices();
void useDeviceServices(std::unique_ptr<DeviceServices> services);

struct ScheduledNotification {
  int64_t dueAt = 0;  ///< UTC milliseconds
  std::string title, text, channel;
};

/// Notifications of the game itself. What falls due while the program runs is shown; a program that does not run shows
/// nothing, and nobody says otherwise.
class Notifications {
 public:
  struct Channel {
    std::string id, name, description;
    bool important = false;
  };
  void registerChannel(Channel channel);
  bool isPermitted() const;
  /// Answers on a later frame, as the device profile says.
  void askPermission(std::function<void(bool granted)> answer);

  void schedule(int seconds, std::string title, std::string text, std::string channel);
  void cancelAll();
  const std::vector<ScheduledNotification>& waiting() const { return _waiting; }
  const std::vector<ScheduledNotification>& shown() const { return _shown; }
  void showDue();
  void clear() { _waiting.clear(), _shown.clear(); }

 private:
  std::vector<ScheduledNotification> _waiting, _shown;
  std::vector<Channel> _channels;
};
Notifications& notifications();
