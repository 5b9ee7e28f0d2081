/*
 * Sends the game's requests to its server and turns whatever comes back into one result and one
 * Json for the caller. SendRequest seals and posts the body, readReply opens and sorts the answer
 * where it was received, and the handler then runs from the main queue. The race and temple run
 * calls wrap their callback twice: answerTo splits the outcome between the callback and a report,
 * and checked, around it, turns unusable numbers into a failure first. The server's time has its
 * own loop, in which InitServerTime repeats itself through a timer and counts failures in
 * tryCount.
 */
#include "server_calls/http_manager.h"

#include <fmt/format.h>

#include <cmath>

#include "analytics/log_manager.h"
#include "assets/table_manager.h"
#include "engine/http/http.h"
#include "engine/time/main_queue.h"
#include "foundation/event_manager.h"
#include "foundation/logging.h"
#include "foundation/network_util.h"
#include "foundation/server_clock.h"
#include "profile/profile_manager.h"
#include "server_calls/race_history.h"
#include "services/server_messages/envelope.h"
#include "services/server_messages/game_server_settings.h"
#include "services/server_messages/messages.h"

namespace {

using HttpResult = HttpManager::HttpResult;

struct Reply {
  HttpResult result;
  Json node;
  // Taken when the Reply is made, before it is queued for the main thread, so a wait in the queue
  // doesn't falsify it.
  double arrived = gameClock().realSeconds();
};

// An empty `kind` keeps the failure out of the log. The three fields are put in either way, and
// answerTo reads "error" and "text" from them.
Reply failure(HttpResult result, const std::string& error, const char* kind, const std::string& text) {
  if (*kind) Logging::LogError("[HttpManager] Request Error : " + error + " . detail : " + text);
  return {result, {{"error", error}, {"result", kind}, {"text", text}}};
}

// Sorts by how far the answer got: a status of 400 or more and an envelope that can't be opened
// are an Error, while an exception on the way is a TimeOut.
Reply readReply(const Task<HttpResponse>& task, const Envelope& envelope) {
  try {
    HttpResponse response = task.get();
    if (response.status >= 400) {
      // A 404 with the reason "Not Found" becomes "HTTP/1.1 404 Not Found"; the body is handed on
      // as it came, without opening the envelope.
      std::string error = fmt::format("HTTP/1.1 {} {}", response.status, response.reason);
      return failure(HttpResult::Error, error, "ProtocolError", response.body);
    }
    std::optional<Json> node = envelope.open(memberOf(parseJson(response.body), "data"));
    return node ? Reply{HttpResult::Succeed, std::move(*node)} : failure(HttpResult::Error, "", "", response.body);
  } catch (const std::exception& problem) {
    const auto* error = dynamic_cast<const HttpError*>(&problem);
    // A cancelled request is no fault: nothing is logged, and the object has no "error" or "text".
    if (error && error->kind == HttpError::Kind::Cancelled)
      return {HttpResult::TimeOut, Json::object()};  // by the game
    return failure(HttpResult::TimeOut, problem.what(), "ConnectionError", "");
  }
}

/// A number that the game can count with, or none.
bool fits(const Json& node, const char* name) {
  // What isn't a number passes, for only size is judged here: 1e9 itself still fits, -2e9 doesn't.
  // The limit stays below 2,147,483,647, the largest 32-bit integer.
  constexpr double Largest = 1e9;
  const Json& number = memberOf(node, name);
  return !number.is_number() || std::abs(number.get<double>()) <= Largest;
}

// Zero and less are refused too, so that InitServerTime tries again instead of setting the clock
// by them.
bool isUsableTime(const Json& node) {
  constexpr int64_t Year9999 = 253'402'300'799'999;
  const int64_t time = readInteger(node, "serverTs");
  return time > 0 && time <= Year9999;
}
bool isUsableRace(const Json& node) { return fits(node, "scoreNeed") && fits(node, "eventDuration"); }
bool isUsableTempleRun(const Json& node) { return fits(node, "selfScore") && fits(node, "selfRank"); }

/// An answer with numbers that can't be used is a failed one, like any other that can't be read.
HttpManager::ResponseHandler checked(bool (*isUsable)(const Json&), HttpManager::ResponseHandler handler) {
  // `isUsable` sees successful answers only; a failure goes through as it is. Either way the
  // handler runs once, and a refused answer reaches it as an Error with the whole answer as
  // "text".
  return [isUsable, handler = std::move(handler)](HttpResult result, const Json& node) {
    if (result != HttpResult::Succeed || isUsable(node)) return handler(result, node);
    Reply failed = failure(HttpResult::Error, "", "", writeJson(node));
    handler(failed.result, failed.node);
  };
}

Portrait ownPortrait() {
  const ProfileManager& profile = ProfileManager::Instance();
  return {.name = profile.getPlayerName(),
          .avatarId = profile.getAvatarId(),
          .frameId = profile.getAvatarFrame(),
          .passId = profile.getNameColorId()};
}

TempleRunRequest templeRunRequest(int score) {
  return {.profileId = ProfileManager::Instance().getProfileId(), .score = score, .player = ownPortrait()};
}

/// Hands an answer on, and reports a failure with the beginning of what went wrong.
template <class Report>
HttpManager::ResponseHandler answerTo(HttpManager::Callback callback, Report report) {
  // The callback may be empty. It runs before the report and gets an empty object after a failure,
  // while the report still reads the real node.
  return [callback = std::move(callback), report](HttpResult result, const Json& node) {
    bool succeeded = result == HttpResult::Succeed;
    if (callback) callback(succeeded, succeeded ? node : Json::object());
    if (succeeded) return;
    auto beginningOf = [&](const char* name) {
      std::string text = readText(node, name);
      // 99 characters stay whole, but 150 are cut to the first 98.
      return text.size() >= 100 ? text.substr(0, 98) : text;
    };
    report(beginningOf("error"), beginningOf("text"));
  };
}

}  // namespace

// Returns at once; the handler comes later through the main queue. The envelope is copied into the
// callback because the answer is opened with the same one that sealed the request.
void HttpManager::SendRequest(const std::string& route, const Json& request, ResponseHandler handler, int timeOut) {
  const GameServerSettings& settings = gameServerSettings();
  Envelope envelope(settings.passPhrase);
  std::string body = envelope.seal(writeJson(request));
  // Covers the sealed body, the very text that is sent, so it is taken after sealing and before
  // `body` is moved away.
  std::string checksum = toHexadecimal(sha1(body));
  Task<HttpResponse> transfer =
      httpClient().send({.method = "POST",
                         .address = settings.address + route,
                         .headers = {{"Content-Type", "application/json"}, {"x-checksum", checksum}},
                         .body = std::move(body),
                         .secondsAtMost = double(timeOut)});
  // A ranking has thousands of rows: the thread that received it reads it, and no frame waits.
  transfer.onFinished([transfer, envelope, self = Ref(this), handler = std::move(handler)] {
    // readReply runs while the arguments are built, so before the push and not on the main thread.
    // The shared pointer lets the queued function be copied without copying all the rows.
    mainQueue().push([self, handler, reply = std::make_shared<Reply>(readReply(transfer, envelope))] {
      // The manager may have gone since the request was sent; then the answer is dropped.
      // SaveRaceRecord passes no handler at all.
      if (!self || !handler) return;
      // Set only while the handler runs, so answeredAt() gives the arrival inside it and the
      // present moment elsewhere.
      self->_answeredAt = reply->arrived;
      handler(reply->result, reply->node);
      // The handler may have destroyed the manager, so it is asked for again before it is touched.
      if (self) self->_answeredAt.reset();
    });
  });
}

void HttpManager::init() {
  GetPlayerRank();
  ReFetchServerTime();
}

// Below the level that unlocks the ranking nothing is sent, and `answered` isn't called either.
void HttpManager::GetPlayerRank(std::function<void(bool succeeded)> answered) {
  ProfileManager& profile = ProfileManager::Instance();
  int level = profile.getCurLevel();
  if (level < TableManager::getGameConfig().leader_board_unlock) return;
  RankRequest request{.profileId = profile.getProfileId(), .level = level, .player = ownPortrait()};
  SendRequest(HttpRoute::GetRank, writeValue(request),
              [answered = std::move(answered)](HttpResult result, const Json& node) {
                const bool succeeded = result == HttpResult::Succeed;  // otherwise the last ranking stays
                if (succeeded) {
                  // The profile is updated before the event, so that listeners find the new
                  // ranking there.
                  ProfileManager::Instance().updateRankInfo(node);
                  EventManager::Instance().TriggerEvent(EventKeys::RankUpdate);
                }
                if (answered) answered(succeeded);
              });
}

// checked has to stand outside answerTo: this way a race with unusable numbers reaches the
// callback as failed and is reported as well.
void HttpManager::JoinRace(Callback callback) {
  const ProfileManager& profile = ProfileManager::Instance();
  RaceRequest request{profile.getProfileId(), profile.getCurLevel(), profile.getPlayerName(), readRaceHistory()};
  SendRequest(
      HttpRoute::JoinRace, writeValue(request),
      checked(isUsableRace, answerTo(std::move(callback), [](const std::string& error, const std::string& text) {
                LogManager::Instance().logRaceJoin(0, 0, 0, "", "", "", "", error, text);
              })));
}

// Nobody hears how it went; a failure shows at most in the log.
void HttpManager::SaveRaceRecord(const Json& record) { SendRequest(HttpRoute::RaceSaveRecord, record, {}); }

void HttpManager::JoinTempleRun(int score, Callback callback) {
  SendRequest(
      HttpRoute::JoinTempleRun, writeValue(templeRunRequest(score)),
      checked(isUsableTempleRun, answerTo(std::move(callback), [](const std::string& error, const std::string& text) {
                LogManager::Instance().logTempleRunJoin(0, 0, "", 0, 0, "", error, text);
              })));
}

void HttpManager::TempleRunUpdate(int score, const std::string& tournamentName, bool getRank, Callback callback) {
  TempleRunUpdateRequest request{templeRunRequest(score), tournamentName, getRank};
  SendRequest(
      HttpRoute::TempleRunUpdate, writeValue(request),
      checked(isUsableTempleRun, answerTo(std::move(callback), [](const std::string& error, const std::string& text) {
                LogManager::Instance().logTempleRunUpdate(0, 0, "", 0, 0, 0, "", "", "", error, text);
              })));
}

void HttpManager::ChangeServerTime(bool getTime, bool reset, const std::string& timeStr, Callback callback) {
  SendRequest(HttpRoute::ChangeServerTime, writeValue(ChangeTimeRequest{getTime, reset, timeStr}),
              [callback = std::move(callback)](HttpResult result, const Json& node) {
                // The callback hears of success alone, so its first argument is always true here.
                if (result == HttpResult::Succeed && callback) callback(true, node);
              });
}

// --- the server's time ---

void HttpManager::ReFetchServerTime() {
  // Starts the count anew; InitServerTime by itself goes on counting from where it stood.
  tryCount = 0;
  InitServerTime();
}

/// Clocks may have been put right meanwhile, the server's among them.
void HttpManager::resumed() {
  if (NetworkUtil::isNetworkConnected()) ReFetchServerTime();
}

// One request and up to three more: failures 1, 2 and 3 each set the timer, the fourth makes
// tryCount 4 and ends it until ReFetchServerTime is called.
void HttpManager::InitServerTime() {
  constexpr int Retries = 3;
  constexpr double SecondsBetween = 5;
  // A retry still waiting would otherwise run beside this request. One that is already on its way
  // is not stopped.
  _nextTry.cancel();
  // Holding a bare `this` works because SendRequest drops the answer once the manager is gone.
  auto take = [this](HttpResult result, const Json& node) {
    if (result == HttpResult::Succeed) {
      // The server's time is paired with the moment it arrived, not with the present one. The
      // clock comes first, so that the daily bonus and the listeners find it set.
      ServerClock::Instance().set(readInteger(node, "serverTs"), answeredAt());
      ProfileManager::Instance().initDailyBouns();
      EventManager::Instance().TriggerEvent(EventKeys::ServerTimeUpdate);
    } else if (++tryCount <= Retries) {
      // Two requests can be under way at once, and the other's failure may have set the timer
      // already.
      _nextTry.cancel();
      _nextTry = after(this, SecondsBetween, [this] { InitServerTime(); });
    }
  };
  SendRequest(HttpRoute::GetServerTime, Json::object(), checked(isUsableTime, take));
}

int64_t HttpManager::GetServerTime() const { return ServerClock::Instance().now(); }

void HttpManager::DestroySelf() {
  // The count is static and doesn't go with the object, so it is cleared by hand.
  tryCount = 0;
  SingletonPersistent::DestroySelf();
}
