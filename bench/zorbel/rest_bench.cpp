#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

#include "../tests/wire_server.h"
#include "zorbel/rest/json_reader.h"
#include "zorbel/services/game/teams.h"
#include "zorbel/services/user.h"

// A client of the maker's services beside the libraries that it stands on.

namespace {

using namespace Zorbel;

const std::string Tag = R"({"id":"3f2b1c9e-8a41-4d0b-9c57-0e6d2f7a1b34","tag":"gold","company":"larkvane"})";

/// Runs calls on a thread of its own, one after the other, and lets the caller sleep until each is done.
class Aside {
 public:
  ~Aside() {
    hand([this] { _quit = true; });
  }
  void hand(std::function<void()> call) {
    std::unique_lock lock(_mutex);
    _call = std::move(call);
    _changed.notify_all();
    _changed.wait(lock, [this] { return !_call; });
  }

 private:
  void run() {
    std::unique_lock lock(_mutex);
    while (!_quit) {
      _changed.wait(lock, [this] { return bool(_call); });
      _call();
      _call = {};
      _changed.notify_all();
    }
  }
  std::mutex _mutex;
  std::condition_variable _changed;
  std::function<void()> _call;
  bool _quit = false;
  std::jthread _thread{[this] { run(); }};
};

/// One small record over the loopback, by libcurl alone: a handle that is kept, and a text. Aside, the request runs on
/// a thread of its own, as whoever goes on meanwhile has to do it.
void getWithLibcurl(benchmark::State& state) {
  WireServer server;
  server.answer(Tag);
  const std::string address = server.address() + "/v1/user-tags";
  std::string body;
  CURL* request = curl_easy_init();
  curl_easy_setopt(request, CURLOPT_URL, address.c_str());
  curl_easy_setopt(request, CURLOPT_WRITEDATA, &body);
  curl_easy_setopt(
      request, CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t, size_t size, void* body) {
        static_cast<std::string*>(body)->append(bytes, size);
        return size;
      });
  auto get = [&] {
    body.clear();
    curl_easy_perform(request);
  };
  Aside aside;
  for (auto _ : state) state.range(0) ? aside.hand(get) : get();
  if (body != Tag) state.SkipWithError("another answer");
  curl_easy_cleanup(request);
}
BENCHMARK(getWithLibcurl)->ArgName("aside")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond)->UseRealTime();

/// The same request as a caller makes it: all headers, the record read.
void getRecord(benchmark::State& state) {
  WireServer server;
  server.answer(Tag);
  BUserApi::Api::UserTagRestControllerApi api(server.address());
  const bool waits = state.range(0);
  Client::Nullable<BUserApi::Model::UserTag> tag;
  for (auto _ : state) tag = waits ? api.Get1() : api.Get1Async().wait();
  if (!tag || tag->Tag != "gold") state.SkipWithError("another answer");
}
BENCHMARK(getRecord)->ArgName("blocking")->Arg(1)->Arg(0)->Unit(benchmark::kMicrosecond)->UseRealTime();

std::string manyTeams() {
  BGameApi::Model::TeamResponse team;
  team.Name = "The Rusty Spanners", team.Code = "A7X92", team.Description = "We like it loose.";
  team.AvatarUrl = "https://larkvane.example/avatars/17.png", team.TotalScore = 12345, team.MemberCount = 28;
  return Client::writeJson(Client::viewOf(std::vector(10'000, team)), false);
}

void parseTeamsWithJsonLibrary(benchmark::State& state) {
  const std::string text = manyTeams();
  for (auto _ : state) benchmark::DoNotOptimize(Json::parse(text));
}
BENCHMARK(parseTeamsWithJsonLibrary)->Unit(benchmark::kMillisecond);

void readTeams(benchmark::State& state) {
  const std::string text = manyTeams();
  for (auto _ : state) {
    auto teams = Client::readJsonAs<Client::List<BGameApi::Model::TeamResponse>>(text);
    if (teams->size() != 10'000) state.SkipWithError("some are missing");
  }
}
BENCHMARK(readTeams)->Unit(benchmark::kMillisecond);

}  // namespace
