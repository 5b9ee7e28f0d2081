/*
 * Sends HTTP requests to addresses given by the caller and turns the replies into typed values or
 * exceptions. RestClient builds its headers once and puts them on every request; its typed calls
 * pass the reply through one check of status and body. OfferClaimClient works alone on a shared
 * HttpClient and reports bad arguments through the task it returns.
 */
#include "zorbel/api/rest_client.h"

#include <algorithm>

namespace ZorbelApiClient {

std::string IDefaults::TournamentNotificationApiUrl() {
  return serviceAddresses().tournamentNotification + "/" + TournamentNotificationApiVersion;
}

RestClient::RestClient(std::string baseUrl, const std::string& token, const std::string& gameId)
    : _baseUrl(std::move(baseUrl)) {
  // An empty token adds no header at all, rather than a bare "Bearer ".
  if (!token.empty()) _headers.emplace_back("Authorization", "Bearer " + token);
  if (!gameId.empty()) _headers.emplace_back("X-GAME-ID", gameId);
}

Task<HttpResponse> RestClient::send(const char* verb, const std::string& endpoint,
                                    const std::optional<HttpContent>& content) {
  HttpRequest request{.method = verb, .address = resolveAddress(_baseUrl, endpoint), .headers = _headers};
  // A request without content, such as a GET, gets neither a body nor a Content-Type.
  if (content) {
    request.headers.emplace_back("Content-Type", content->type);
    request.body = content->content;
  }
  return _client.send(request);
}

void RestClient::read(const HttpResponse& response, Slot target, const std::string& type) {
  // The status is checked first, so that an error page is never parsed as a value: 204 passes, 304
  // throws with the body as its text.
  if (response.status < 200 || response.status > 299) throw RequestException(response.body, response.status);
  // The target stays as the caller made it, so an empty reply gives a default T.
  if (response.body.empty()) return;
  readJson(response.body, target);
  if (target.shape->isNone(target.value)) throw InvalidOperation("Failed to deserialize response of type " + type);
}

OfferClaimClient::OfferClaimClient(std::shared_ptr<HttpClient> httpClient) : _httpClient(std::move(httpClient)) {
  if (!_httpClient) throw ArgumentError("httpClient", "httpClient");
}

namespace {

/// "NotFound" for "404 Not Found".
std::string nameOfStatus(const HttpResponse& response) {
  std::string name = response.reason;
  // The parameter is an unsigned char because isalpha is undefined for negative values. A reason
  // without letters leaves nothing, and the number stands in, such as "404".
  std::erase_if(name, [](unsigned char c) { return !std::isalpha(c); });
  return name.empty() ? std::to_string(response.status) : name;
}

}  // namespace

Task<std::string> OfferClaimClient::ClaimOfferAsync(const std::string& baseUrl, const std::string& offerSpec,
                                                    const std::string& deviceId, const std::string& partnerUserId,
                                                    const HttpCancel& cancel) {
  Task<std::string> result;
  const std::pair<const char*, const std::string*> required[] = {
      {"baseUrl", &baseUrl}, {"offerSpec", &offerSpec}, {"deviceId", &deviceId}, {"partnerUserId", &partnerUserId}};
  // The first argument that is empty or blank, in the order listed, fails the task, and no request
  // is sent.
  for (auto [name, value] : required) {
    if (value->find_first_not_of(" \t\r\n") != value->npos) continue;
    result.fail(ArgumentError(std::string(name) + " is required.", name));
    return result;
  }
  // Trailing slashes are cut so that the path joins with just one: in "base//" the last other
  // character is at 3, so substr(0, 4) keeps "base".
  std::string address = baseUrl.substr(0, baseUrl.find_last_not_of('/') + 1) +
                        "/offer-claims?offerSpec=" + percentEncode(offerSpec) + "&deviceId=" + percentEncode(deviceId) +
                        "&partnerUserId=" + percentEncode(partnerUserId);
  Task<HttpResponse> answer =
      _httpClient->send({.method = "POST",
                         .address = address,
                         .headers = {{"Accept", "application/json"}, {"Content-Type", "text/plain; charset=utf-8"}},
                         .body = "",
                         .cancel = cancel});
  // The callback holds copies of both tasks, since this function has returned by the time a later
  // answer arrives. Any status outside 200 to 299 becomes an ApiError that keeps the reply's body
  // and status.
  answer.onFinished([=] {
    finishWith(result, answer, [&] {
      HttpResponse response = answer.get();
      if (response.status >= 200 && response.status <= 299) return response.body;
      throw ApiError(
          fmt::format("Offer claim request failed with status {} ({}).", response.status, nameOfStatus(response)),
          response.body, response.status);
    });
  });
  return result;
}

}  // namespace ZorbelApiClient
