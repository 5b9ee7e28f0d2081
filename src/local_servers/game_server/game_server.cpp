/*
 * Answers the game's sealed requests for rankings, races, time and tournaments. Each route goes
 * through answer, which checks and opens the envelope, runs the handler on the question and seals
 * its JSON text again. Handlers share the simulated people, the tournaments and one random source,
 * and take the time from now(), which includes a shift that developers can set.
 */
#include "local_servers/game_server/game_server.h"

#include <fmt/chrono.h>

#include <ctime>

#include "local_servers/game_server/rankings.h"

// The order of the members matters: people is built from the database, and tournaments from both,
// so each must be declared after what it uses.
struct GameServer::State {
  State(const GameServerOptions& options, int64_t now, Random& random)
      : database(options.file),
        people(database, options.zone, now, random),
        tournaments(database, people, options.tournament) {
    database.runAll("CREATE TABLE IF NOT EXISTS races (profile TEXT PRIMARY KEY, record) WITHOUT ROWID");
  }
  Database database;
  People people;
  Tournaments tournaments;
};

GameServer::GameServer(GameServerOptions options)
    : _options(std::move(options)), _envelope(_options.passPhrase), _random(gameRandom().another()) {}
GameServer::~GameServer() = default;

void GameServer::answerOn(HttpServer& server) {
  const std::pair<const char*, Handler> routes[] = {
      {"/rank/getrank", &GameServer::rank},
      {"//boatrace/join", &GameServer::joinRace},
      {"//boatrace/savescoreseq", &GameServer::saveRace},
      {"/system/gettime", &GameServer::tellTime},
      {"/system/changetime", &GameServer::changeTime},
      {"/templerun/join", &GameServer::joinTempleRun},
      {"/templerun/update", &GameServer::updateTempleRun},
  };
  for (const auto& [path, handler] : routes) {
    server.on("POST", path, [this, handler](const ReceivedRequest& request) { return answer(request, handler); });
  }
}

HttpResponse GameServer::answer(const ReceivedRequest& request, Handler handler) {
  try {
    // The checksum covers the body exactly as it was received, so it is compared before parsing. A
    // missing header counts as a mismatch.
    if (request.header("x-checksum") != toHexadecimal(sha1(request.body))) throw BadRequest("the checksum is wrong");
    std::optional<Json> question = _envelope.open(parseJson(request.body));
    if (!question) throw BadRequest("the envelope can't be opened");
    // A BadRequest thrown inside the handler also ends as a 400 below; other exceptions pass
    // through.
    return jsonResponse("{\"data\":" + _envelope.seal((this->*handler)(*question)) + "}");
  } catch (const BadRequest& problem) {
    return {.status = 400, .body = problem.what()};
  }
}

int64_t GameServer::now() const { return (_options.clock() + _timeShift) / 1000; }

GameServer::State& GameServer::state() {
  if (!_state) {
    openOrStartAnew(_options.file, [this] { _state = std::make_unique<State>(_options, now(), _random); });
  }
  return *_state;
}

// --- what it is asked ---

std::string GameServer::rank(const Json& request) {
  auto asked = readRequest<RankRequest>(request);
  size_t self = state().people.meet(asked.profileId, asked.player, asked.level);
  std::string country = writeJson(_options.country);
  return "{\"localRankCountry\":" + country + "," + writeRankings(state().people, self, now()) + "}";
}

std::string GameServer::joinRace(const Json& request) {
  auto asked = readRequest<RaceRequest>(request);
  Json answer = matchRace(asked, state().people, _options.race, now(), _random);
  // One seat is for somebody who has really rowed this race.
  auto others = state().database.run(
      "SELECT record FROM races WHERE profile <> ?1"
      " LIMIT 1 OFFSET ?2 % (SELECT max(1, count(*)) FROM races WHERE profile <> ?1)",
      asked.profileId, _random.integer(0, 1 << 30));
  if (others.next()) answer["historyRecords"].back() = parseJson(others.text(0));
  return writeJson(answer);
}

std::string GameServer::saveRace(const Json& request) {
  auto record = readRequest<RaceRecord>(request);
  // One record is kept per profile, so a later race replaces the earlier one.
  state().database.run("INSERT OR REPLACE INTO races VALUES (?, ?)", record.profileId, writeJson(writeValue(record)));
  return "{}";
}

std::string GameServer::tellTime(const Json&) { return writeJson({{"serverTs", _options.clock() + _timeShift}}); }

std::string GameServer::changeTime(const Json& request) {
  auto asked = readRequest<ChangeTimeRequest>(request);
  if (asked.reset) {
    _timeShift = 0;
  } else if (!asked.getTime) {
    // strptime fills only the fields in its pattern, so the zeroed start gives 0 seconds.
    std::tm wanted{};
    if (!strptime(asked.timeStr.c_str(), "%Y-%m-%d %H:%M", &wanted))
      throw BadRequest("a time looks like 2031-05-04 13:00");
    // Keeping the difference lets the changed clock run on. With the clock at 1000000 ms and 5000
    // s wanted, the shift is 4000000 and now() gives 5000. It lives in memory only and is 0 again
    // after a restart.
    _timeShift = timegm(&wanted) * 1000 - _options.clock();
  }
  return writeJson({{"newTime", fmt::format("{:%Y-%m-%d %H:%M:%S}", fmt::gmtime(std::time_t(now())))}});
}

std::string GameServer::joinTempleRun(const Json& request) {
  return writeJson(state().tournaments.join(readRequest<TempleRunRequest>(request), now(), _random));
}

std::string GameServer::updateTempleRun(const Json& request) {
  return writeJson(state().tournaments.update(readRequest<TempleRunUpdateRequest>(request), now(), _random));
}
