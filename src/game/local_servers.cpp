#include "game/local_servers.h"

#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/files/files.h"
#include "engine/frame/frame.h"
#include "engine/time/clock.h"
#include "services/device_profile.h"
#include "services/game_server/game_server.h"
#include "services/game_server/game_server_settings.h"

namespace {

struct ServerSettings {
  GameServerSettings game;
  template <class F>
  void fields(F& f) {
    f("game", game);
  }
};

struct LocalServers {
  explicit LocalServers(GameServerOptions options) : game(std::move(options)) {
    game.answerOn(http);
    http.start();
  }
  GameServer game;
  HttpServer http;  // ends before those that answer on it
};
std::unique_ptr<LocalServers> servers;

RaceRules readRaceRules() {
  const Json race = ResManager::Instance()->LoadJsonConfig("race");
  const Json& entry = memberOf(race, "race").at(0);
  return {.goal = int(readInteger(entry, "beatLevels")), .seconds = int(readInteger(entry, "eventTime") / 1000)};
}

TournamentRules readTournamentRules() {
  constexpr int TempleRun = 6;
  const Json events = ResManager::Instance()->LoadJsonConfig("collect_activity");
  const Json& entries = memberOf(events, "collect");
  auto entry =
      std::ranges::find_if(entries, [](const Json& one) { return readInteger(one, "activityType") == TempleRun; });
  TournamentRules rules{.opensAt = {}, .lasts = readInteger(*entry, "duration") / 1000};
  readValue(memberOf(*entry, "multiples"), rules.multiples);
  auto open = [&](int64_t day, const Json& slot) {
    rules.opensAt.push_back((day - 1) * 86400 + readInteger(slot, "time") / 1000);
  };
  const Json& slots = memberOf(*entry, "startTime");
  const std::vector<int>& days = TableManager::getGameConfig().templeRunOpenWeekDays;
  for (int day : days) open(day, slots.at(0));
  for (const Json& slot : days.empty() ? slots : Json()) open(readInteger(slot, "dayOfWeek"), slot);
  return rules;
}

void startGameServer(GameServerSettings& settings) {
  int64_t now = gameClock().utcMilliseconds();
  settings.passPhrase = toHexadecimal(randomBytes(8));
  // Its events follow the same tables as the game's.
  servers =
      std::make_unique<LocalServers>(GameServerOptions{.file = dataFolder() + "/server.db",
                                                       .passPhrase = settings.passPhrase,
                                                       .country = deviceProfile().region,
                                                       .zone = int(gameClock().localOffsetSeconds(now / 1000) / 3600),
                                                       .clock = [] { return gameClock().utcMilliseconds(); },
                                                       .race = readRaceRules(),
                                                       .tournament = readTournamentRules()});
  settings.address = servers->http.address() + "/";
}

}  // namespace

void findServers(const std::string& contentFolder) {
  [[maybe_unused]] static bool hooked = (onWorldReset(&stopLocalServers), true);
  auto settings = readRecord<ServerSettings>(readFile(contentFolder + "/servers.json").value_or("{}"));
  if (!settings) throw std::runtime_error("The addresses in " + contentFolder + "/servers.json can't be read");
  gameServerSettings() = settings->game;
  if (gameServerSettings().address.empty()) startGameServer(gameServerSettings());
}

void stopLocalServers() { servers.reset(); }
