/*
 * Measures the local game server through HTTP, and its ranking once more without the way there.
 * `Servers` fills a database with people, puts the game server behind an HTTP server and points
 * the client's settings at it; `ask` then sends a request and waits until its handler has run.
 * `rankOnTheServer` calls `writeRankings` on a database of its own.
 */
#include "local_servers/game_server/game_server.h"

#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/time/clock.h"
#include "engine/time/main_queue.h"
#include "local_servers/game_server/rankings.h"
#include "profile/profile_manager.h"
#include "server_calls/http_manager.h"
#include "services/server_messages/game_server_settings.h"

namespace {

class Servers {
 public:
  explicit Servers(int players) {
    std::filesystem::remove_all(_folder);
    std::filesystem::create_directories(_folder);
    Random random;
    Database database(_file);
    // `People` counts its first settlers itself, so only the rest is added; for `askTheTime` that
    // is 0.
    People(database, 0, 1700000000, random).settle(players - People::FirstSettlers, 1700000000, random);
    _game.answerOn(_http);
    _http.start();
    // Follows the start of the server, whose address goes into the settings. The pass phrase has
    // to equal the one given to `_game`.
    gameServerSettings() = {_http.address() + "/", "0123456789abcdef"};
  }
  ~Servers() { std::filesystem::remove_all(_folder); }

 private:
  std::filesystem::path _folder = std::filesystem::temp_directory_path() / "spindlewick-bench-server";
  std::string _file = _folder / "server.db";
  // The clock stands still, in milliseconds, at the same moment that the people were settled at in
  // seconds.
  GameServer _game{{.file = _file, .passPhrase = "0123456789abcdef", .clock = [] { return int64_t(1700000000000); }}};
  // Declared after `_game`, so it is destroyed first, while the game that answers its requests
  // still exists.
  HttpServer _http;
};

/// From the call until the game's handler has the answer; a frame's wait for its turn left out.
void ask(const char* route, const Json& request, const std::function<void(const Json&)>& read) {
  // The handler writes to this local by reference, so the function may not return before it has
  // run.
  bool answered = false;
  HttpManager::Instance()->SendRequest(route, request, [&](auto, const Json& node) { read(node), answered = true; });
  while (!answered) waitForRequests(1), mainQueue().drain();
}

void askTheTime(benchmark::State& state) {
  Servers servers(People::FirstSettlers);
  // A request with next to no work behind it shows what the round trip costs by itself.
  for (auto _ : state) ask("system/gettime", Json::object(), [](const Json&) {});
}
BENCHMARK(askTheTime)->Unit(benchmark::kMicrosecond)->UseRealTime();

void rankAmongThousands(benchmark::State& state) {
  Servers servers(int(state.range(0)));
  RankRequest request{.profileId = "me", .level = 1500, .player = {.name = "Nell"}};
  const Json question = writeValue(request);
  for (auto _ : state) {
    // The profile takes in the answer here, so the client's share of a ranking is part of the
    // time.
    ask("rank/getrank", question, [&](const Json& answer) {
      ProfileManager::Instance().updateRankInfo(answer);
      state.counters["rows"] = double(answer["globalRankList"].size() + answer["localRankList"].size());
    });
  }
}
BENCHMARK(rankAmongThousands)->Arg(2000)->Arg(100000)->Unit(benchmark::kMicrosecond)->UseRealTime();

/// The server's own share of it, without the way there and back.
void rankOnTheServer(benchmark::State& state) {
  // The block below closes the database before its file is removed.
  auto file = std::filesystem::temp_directory_path() / "spindlewick-bench-people.db";
  {
    Random random;
    Database database(file);
    People people(database, 0, 1700000000, random);
    people.settle(100000 - int(people.count()), 1700000000, random);
    for (auto _ : state) benchmark::DoNotOptimize(writeRankings(people, 7, 1700000000));
  }
  std::filesystem::remove(file);
}
BENCHMARK(rankOnTheServer)->Unit(benchmark::kMicrosecond);

}  // namespace
