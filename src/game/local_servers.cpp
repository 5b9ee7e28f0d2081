/*
 * Decides for the game server and for the backend services whether they are reached at a given
 * address or played inside this process. The settings come from the content folder. If either has
 * no address, both local servers are started behind one HTTP port, and only the one without an
 * address is pointed there. The game's tables give the local game server its race and tournament
 * rules, so the data path and the cipher must be set before `findServers` is called.
 */
#include "game/local_servers.h"

#include "activities/activity_type.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/files/files.h"
#include "engine/frame/frame.h"
#include "engine/time/clock.h"
#include "local_servers/backend_server/backend_server.h"
#include "local_servers/game_server/game_server.h"
#include "services/device_profile.h"
#include "services/server_messages/game_server_settings.h"
#include "zorbel/rest/configuration.h"

namespace {

struct ServerSettings {
  GameServerSettings game;
  std::optional<Zorbel::Client::ServiceAddresses> backend;  ///< of the maker's services
  template <class F>
  void fields(F& f) {
    f("game", game), f("backend", backend);
  }
};

struct LocalServers {
  LocalServers(GameServerOptions gameOptions, BackendServerOptions backendOptions)
      : game(std::move(gameOptions)), backend(std::move(backendOptions)) {
    // Both servers add their answers before the port opens, so that no early request finds a route
    // missing.
    game.answerOn(http);
    backend.answerOn(http);
    http.start();
  }
  GameServer game;
  BackendServer backend;
  HttpServer http;  // ends before those that answer on it
};
std::unique_ptr<LocalServers> servers;

RaceRules readRaceRules() {
  const Json race = ResManager::Instance()->LoadJsonConfig("race");
  const Json& entry = memberOf(race, "race").at(0);
  // The table counts in milliseconds, the rules in seconds.
  return {.goal = int(readInteger(entry, "beatLevels")), .seconds = int(readInteger(entry, "eventTime") / 1000)};
}

TournamentRules readTournamentRules() {
  const Json events = ResManager::Instance()->LoadJsonConfig("collect_activity");
  const Json& entries = memberOf(events, "collect");
  auto entry = std::ranges::find_if(
      entries, [](const Json& one) { return readInteger(one, "activityType") == ActivityType::TEMPLE_RUN; });
  if (entry == entries.end()) return {};  // no such event at present
  TournamentRules rules{.opensAt = {}, .lasts = readInteger(*entry, "duration") / 1000};
  readValue(memberOf(*entry, "multiples"), rules.multiples);
  auto open = [&](int64_t day, const Json& slot) {
    // Seconds from the start of the week, with day 1 as the first. Day 3 at 36000000 milliseconds
    // gives 2 * 86400 + 36000 = 208800.
    rules.opensAt.push_back((day - 1) * 86400 + readInteger(slot, "time") / 1000);
  };
  const Json& slots = memberOf(*entry, "startTime");
  const std::vector<int>& days = TableManager::getGameConfig().templeRunOpenWeekDays;
  // Days from the game's configuration go first, and all of them open at the time of the first
  // slot. Only if there are none does the next loop take each slot with its own day; otherwise it
  // runs over an empty list.
  for (int day : days) open(day, slots.at(0));
  for (const Json& slot : days.empty() ? slots : Json()) open(readInteger(slot, "dayOfWeek"), slot);
  return rules;
}

void startServers(const std::string& passPhrase) {
  int64_t now = gameClock().utcMilliseconds();
  // The game server's events follow the same tables as the game's.
  servers =
      std::make_unique<LocalServers>(GameServerOptions{.file = dataFolder() + "/server.db",
                                                       .passPhrase = passPhrase,
                                                       .country = deviceProfile().region,
                                                       .zone = int(gameClock().localOffsetSeconds(now / 1000) / 3600),
                                                       .clock = [] { return gameClock().utcMilliseconds(); },
                                                       .race = readRaceRules(),
                                                       .tournament = readTournamentRules()},
                                     BackendServerOptions{.file = dataFolder() + "/backend.db",
                                                          .clock = [] { return gameClock().utcMilliseconds(); }});
}

/// The routes of the services begin with a slash.
struct CutSlashes {
  void operator()(const char*, std::string& address) const {
    // Called for each address by the settings' own `fields`, so addresses needn't be named here.
    // Without the cut, joining address and route would double the slash.
    if (address.ends_with('/')) address.pop_back();
  }
};

}  // namespace

void findServers(const std::string& contentFolder) {
  // Being static, this hooks the stop to the world's reset once, however often servers are looked
  // for.
  [[maybe_unused]] static bool hooked = (onWorldReset(&stopLocalServers), true);
  // A missing file counts as an empty record: no address for either, so both are played here. A
  // file that is there but can't be read is an error.
  auto settings = readRecord<ServerSettings>(readFile(contentFolder + "/servers.json").value_or("{}"));
  if (!settings) throw std::runtime_error("The addresses in " + contentFolder + "/servers.json can't be read");
  // A reference to the shared settings, not to the record just read: the pass phrase and address
  // set below are seen by the whole game.
  GameServerSettings& game = gameServerSettings() = settings->game;
  const bool playsGame = game.address.empty(), playsBackend = !settings->backend;
  // Must be set before the servers start, since the local one is given the same phrase. Eight
  // random bytes make 16 digits.
  if (playsGame) game.passPhrase = toHexadecimal(randomBytes(8));
  if (playsGame || playsBackend) startServers(game.passPhrase);
  if (playsGame) game.address = servers->http.address();
  if (!game.address.ends_with('/')) game.address += '/';  // its routes don't
  if (playsBackend) {
    Zorbel::Client::useOneServer(servers->http.address());
  } else {
    const CutSlashes cutSlashes;
    settings->backend->fields(cutSlashes);
    Zorbel::Client::serviceAddresses() = *settings->backend;
  }
}

// Ends the HTTP port and both servers. With none running it does nothing.
void stopLocalServers() { servers.reset(); }
