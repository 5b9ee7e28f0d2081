#pragma once

#include "zorbel/rest/json_reader.h"
#include "zorbel/services/tournament.h"

/// A second, smaller client, for addresses that no description covers.
namespace ZorbelApiClient {

using namespace Zorbel::Client;

/// The body of a request with its type.
struct HttpContent {
  std::string type, content;
};

class ApiError : public std::runtime_error {
 public:
  ApiError(const std::string& message, std::string responseContent, int statusCode)
      : std::runtime_error(message), ResponseContent(std::move(responseContent)), StatusCode(statusCode) {}
  std::string ResponseContent;
  int StatusCode;
};

/// Any status outside 200 to 299; its text is the reply's.
class RequestException : public std::runtime_error {
 public:
  RequestException(const std::string& message, int statusCode) : std::runtime_error(message), StatusCode(statusCode) {}
  const int StatusCode;
};

struct IDefaults {
  static constexpr const char* TournamentNotificationApiVersion = "v1.0.11";

  // --- not called by this game, but open to whoever builds on it ---
  static std::string TournamentNotificationApiUrl();  ///< without a scheme
  /// Easy on people who read and write by hand.
  static SerializerSettings JsonSerializerOptions() { return {.ignoresCase = true, .indents = true}; }
};

/// Bound to one base address, a token and a game id; what is empty is not sent.
class RestClient {
 public:
  RestClient(std::string baseUrl, const std::string& token, const std::string& gameId);

  Task<HttpResponse> GetAsync(const std::string& endpoint) { return send("GET", endpoint); }  ///< whatever its status
  template <class T>
  Task<T> GetAsync(const std::string& endpoint) {
    return handled<T>(send("GET", endpoint));
  }
  using Form = OrderedMap<std::string, std::string>;

  /// No body is no value; a JSON null where there has to be one is an error.
  template <class T>
  static T HandleResponseAsync(const HttpResponse& response) {
    T value{};
    read(response, {&shapeOf<T>(), &value}, shortName(typeid(T)));
    return value;
  }

  // --- not called by this game, but open to whoever builds on it ---
  template <class T>
  Task<T> PostAsync(const std::string& endpoint, const HttpContent& content) {
    return handled<T>(send("POST", endpoint, content));
  }
  template <class T>
  Task<T> PutAsync(const std::string& endpoint, const HttpContent& content) {
    return handled<T>(send("PUT", endpoint, content));
  }
  template <class T, class Data>
  Task<T> PostJsonDataAsync(const std::string& endpoint, const Data& data) {
    return PostAsync<T>(endpoint, CreateJsonContent(data));
  }
  template <class T, class Data>
  Task<T> PutJsonDataAsync(const std::string& endpoint, const Data& data) {
    return PutAsync<T>(endpoint, CreateJsonContent(data));
  }
  template <class T>
  Task<T> PostFormDataAsync(const std::string& endpoint, const Form& parameters) {
    return PostAsync<T>(endpoint, formContent(parameters));
  }
  template <class T>
  Task<T> PutFormDataAsync(const std::string& endpoint, const Form& data) {
    return PutAsync<T>(endpoint, formContent(data));
  }
  template <class Data>
  static HttpContent CreateJsonContent(const Data& data) {
    return {"application/json; charset=utf-8", writeJson(viewOf(data), false)};
  }

 private:
  Task<HttpResponse> send(const char* verb, const std::string& endpoint,
                          const std::optional<HttpContent>& content = {});
  static HttpContent formContent(const Form& form) { return {"application/x-www-form-urlencoded", formText(form)}; }
  static void read(const HttpResponse& response, Slot target, const std::string& type);
  template <class T>
  static Task<T> handled(Task<HttpResponse> response) {
    Task<T> result;
    response.onFinished([=] { finishWith(result, response, [&] { return HandleResponseAsync<T>(response.get()); }); });
    return result;
  }

  std::string _baseUrl;
  HttpHeaders _headers;
  HttpClient _client;
};

/// Claims what an offer promised.
class OfferClaimClient {
 public:
  explicit OfferClaimClient(std::shared_ptr<HttpClient> httpClient);

  // --- not called by this game, but open to whoever builds on it ---
  Task<std::string> ClaimOfferAsync(const std::string& baseUrl, const std::string& offerSpec,
                                    const std::string& deviceId, const std::string& partnerUserId,
                                    const HttpCancel& cancel = {});

 private:
  std::shared_ptr<HttpClient> _httpClient;
};

// --- what tournaments tell ---

enum class MatchStatus { PENDING, STARTED, FINISHED };

struct UserJoinedInfo : Record<UserJoinedInfo> {
  Text TournamentName, MatchId;
  ZorbelApiClient::MatchStatus MatchStatus{};
  Text UserId;
  template <class F>
  void fields(F& f) {
    f("tournamentName", TournamentName), f("matchId", MatchId), f("matchStatus", MatchStatus), f("userId", UserId);
  }
};

struct ScoreInfo : Record<ScoreInfo> {
  int64_t Score = 0;
  int Rank = 0;
  Text UserId;
  DateTime CreatedAt, UpdatedAt;
  template <class F>
  void fields(F& f) {
    f("score", Score), f("rank", Rank), f("userId", UserId), f("createdAt", CreatedAt), f("updatedAt", UpdatedAt);
  }
};

struct ScoreInfoList : Record<ScoreInfoList> {
  Text DeviceId;
  Nullable<Zorbel::BTournamentApi::Model::Match> Match;
  List<ScoreInfo> Scores;
  template <class F>
  void fields(F& f) {
    f("deviceId", DeviceId), f("match", Match), f("scores", Scores);
  }
};

struct ServerSentEvent : Record<ServerSentEvent> {
  int Id = 0;
  int64_t Timestamp = 0;
  Text Channel, Message;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("timestamp", Timestamp), f("channel", Channel), f("message", Message);
  }
};

struct MatchFinishedInfo : Record<MatchFinishedInfo> {
  Text MatchId;
  MatchStatus Status{};
  template <class F>
  void fields(F& f) {
    f("matchId", MatchId), f("status", Status);
  }
};

struct WebSocketMessage : Record<WebSocketMessage> {
  Text Type;
  Map<Json> Content;
  template <class F>
  void fields(F& f) {
    f("type", Type), f("content", Content);
  }
};

}  // namespace ZorbelApiClient
