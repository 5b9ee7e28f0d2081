#pragma once

#include "engine/time/clock.h"
#include "foundation/singleton.h"

/// The time as the game's server tells it, which no player can set back. The server's client sets it; between its
/// answers it runs on by itself.
class ServerClock : public Singleton<ServerClock> {
 public:
  /// `arrived`: when it was told, in seconds of the running game, which may have been away since.
  void set(int64_t milliseconds, double arrived = gameClock().realSeconds()) {
    _atRequest = milliseconds, _gameTimeAtRequest = int64_t(arrived * 1000);
  }
  /// Milliseconds since 1970, or -1 until the server has answered for the first time.
  int64_t now() const { return _atRequest < 0 ? -1 : _atRequest + runningMilliseconds() - _gameTimeAtRequest; }

 private:
  static int64_t runningMilliseconds() { return int64_t(gameClock().realSeconds() * 1000); }

  int64_t _atRequest = -1, _gameTimeAtRequest = 0;
};
