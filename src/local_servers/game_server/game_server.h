#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/http/http_server.h"
#include "engine/random/random.h"
#include "local_servers/game_server/race.h"
#include "local_servers/game_server/tournaments.h"
#include "services/server_messages/envelope.h"

struct GameServerOptions {
  std::string file;        ///< where it keeps what it knows
  std::string passPhrase;  ///< shared with the game
  std::string country = "US";
  int zone = 0;                    ///< hours that the player's home is ahead of UTC
  std::function<int64_t()> clock;  ///< UTC milliseconds; asked on the server's thread
  RaceRules race = {};
  TournamentRules tournament = {};
};

/// Plays the game's own server: it ranks the players, finds rivals for a race, holds a weekly tournament and tells the
/// time. It trusts nobody: whatever the game would never send is refused and changes nothing.
class GameServer {
 public:
  explicit GameServer(GameServerOptions options);
  ~GameServer();
  /// Answers from there on. The server must stop before this one ends.
  void answerOn(HttpServer& server);

 private:
  using Handler = std::string (GameServer::*)(const Json& request);  ///< answers with a JSON text
  HttpResponse answer(const ReceivedRequest& request, Handler handler);

  std::string rank(const Json& request);
  std::string joinRace(const Json& request);
  std::string saveRace(const Json& request);
  std::string tellTime(const Json& request);
  std::string changeTime(const Json& request);
  std::string joinTempleRun(const Json& request);
  std::string updateTempleRun(const Json& request);

  int64_t now() const;  ///< seconds
  /// What lies in the file, opened with the first question that needs it.
  struct State;
  State& state();

  GameServerOptions _options;
  Envelope _envelope;
  int64_t _timeShift = 0;  ///< milliseconds, for developers
  Random _random;
  std::unique_ptr<State> _state;
};
