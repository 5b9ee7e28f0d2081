#pragma once

#include <functional>

#include "engine/data/json.h"
#include "engine/lifetime/world_value.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "foundation/singleton.h"

/// The client of the game's own server, which ranks players, finds rivals and tells the time. Every answer comes on the
/// main thread, on a later frame; while there is none the game plays on.
class HttpManager : public SingletonPersistent<HttpManager> {
 public:
  struct HttpRoute {
    static constexpr const char* GetRank = "rank/getrank";
    static constexpr const char* JoinRace = "/boatrace/join";
    static constexpr const char* RaceSaveRecord = "/boatrace/savescoreseq";
    static constexpr const char* ChangeServerTime = "system/changetime";
    static constexpr const char* GetServerTime = "system/gettime";
    static constexpr const char* JoinTempleRun = "templerun/join";
    static constexpr const char* TempleRunUpdate = "templerun/update";
  };
  enum class HttpResult { Succeed, Error, TimeOut };
  using ResponseHandler = std::function<void(HttpResult, const Json&)>;
  /// Whether it worked, and the answer: an empty object when it did not.
  using Callback = std::function<void(bool, const Json&)>;

  /// Asks for the first ranking and the time. Once, by the start-up.
  void init();
  void GetPlayerRank(std::function<void(bool succeeded)> answered = {});
  void JoinRace(Callback callback);
  void SaveRaceRecord(const Json& record);
  void JoinTempleRun(int score, Callback callback);
  void TempleRunUpdate(int score, const std::string& tournamentName, bool getRank, Callback callback);
  /// For developers; a failure calls nobody.
  void ChangeServerTime(bool getTime, bool reset, const std::string& timeStr, Callback callback);

  /// Tries again three times, five seconds apart.
  void InitServerTime();
  void ReFetchServerTime();
  int64_t GetServerTime() const;  ///< milliseconds since 1970; -1 until the server has told it
  /// For whoever handles an answer: when it came, in seconds of the running game. The game may have been away since.
  double answeredAt() const { return _answeredAt.value_or(gameClock().realSeconds()); }
  void resumed() override;

  static void DestroySelf();

  /// The handler is called once. After a failure it gets "error", "result" and "text", what the server said.
  void SendRequest(const std::string& route, const Json& request, ResponseHandler handler, int timeOut = 20);

  static inline WorldValue<int> tryCount;

 private:
  std::optional<double> _answeredAt;
  Timer _nextTry;
};
