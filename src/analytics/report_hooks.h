#pragma once

#include <functional>
#include <optional>
#include <string>

/// What reports ask of the rooms beside them, and who else hears of levels and ads. The program joins them at its
/// start; until then the answers are those of a game without these rooms.
struct ReportHooks {
  struct ScrewCount {
    int removed = 0, total = 0;
  };
  /// Of the level in play.
  std::function<ScrewCount()> screws = [] { return ScrewCount(); };
  std::function<int()> highestCombo = [] { return 0; };
  /// The dynamic difficulty of a level after so many fails that count.
  std::function<int(int levelId, int validFails)> difficulty = [](int, int) { return 0; };
  /// Where a purchase was started.
  std::function<std::string()> orderScene = [] { return std::string("none"); };

  /// A level was reached: the social service.
  std::function<void(int level)> levelReached = [](int) {};
  /// A level was won: attribution and achievements; and the backend, which needs to hear it only for some players.
  std::function<void(int level)> levelWon = [](int) {};
  std::function<void(int level)> achieveLevel = [](int) {};
  std::function<void(int level)> sendLevelToBackend = [](int) {};
  /// The network that brought this player: none while nothing is known, empty when nobody did.
  std::function<std::optional<std::string>()> attributionNetwork = [] { return std::optional<std::string>(); };
  std::function<bool(const std::string& network)> isBannedNetwork = [](const std::string&) { return false; };

  std::function<void()> revived = [] {};  ///< every timed event
  std::function<void(const std::string& booster)> boosterUsed = [](const std::string&) {};
};
ReportHooks& reportHooks();
