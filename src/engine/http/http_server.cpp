/*
 * Serves HTTP on the loopback address through libmicrohttpd, whose one thread calls the functions
 * of Conversation. For a request, begin stores the raw address, receive gathers headers and body
 * over several calls, then has HttpServer::answer choose a route and run it, and reply queues the
 * result; end frees what was gathered. Routes are read on that thread without a lock, so they have
 * to be complete before start.
 */
#include "engine/http/http_server.h"

#include <arpa/inet.h>
#include <microhttpd.h>

#include <algorithm>
#include <cstring>

#include "engine/log/log.h"

namespace {

std::string unescape(std::string_view text) {
  std::string result(text);
  // Decoding happens in place and returns the new length: a%20b shrinks from 5 characters to 3,
  // and the rest is cut off.
  result.resize(MHD_http_unescape(result.data()));
  return result;
}

/// "/v1/wallet/" gives "", "v1", "wallet", "".
std::vector<std::string> split(std::string_view text, char sign) {
  std::vector<std::string> parts;
  for (size_t end; (end = text.find(sign)) != text.npos; text.remove_prefix(end + 1)) {
    parts.emplace_back(text.substr(0, end));
  }
  parts.emplace_back(text);
  return parts;
}

bool isPlace(const std::string& part) { return part.starts_with('{') && part.ends_with('}'); }

HttpHeaders readQuery(std::string_view text) {
  HttpHeaders query;
  if (text.empty()) return query;
  // Pairs are divided before they are unescaped, so a %26 inside a value doesn't end it; a=1&b
  // gives a with 1 and b with an empty value.
  for (const std::string& pair : split(text, '&')) {
    size_t equals = pair.find('=');
    query.emplace_back(unescape(pair.substr(0, equals)),
                       equals == pair.npos ? std::string() : unescape(pair.substr(equals + 1)));
  }
  return query;
}

std::optional<std::string> firstOf(const HttpHeaders& pairs, std::string_view name, bool exactly) {
  auto found = std::ranges::find_if(
      pairs, [&](const auto& pair) { return exactly ? pair.first == name : isSameHeader(pair.first, name); });
  return found == pairs.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace

std::optional<std::string> ReceivedRequest::header(std::string_view name) const {
  return firstOf(headers, name, false);
}
std::optional<std::string> ReceivedRequest::queried(std::string_view name) const { return firstOf(query, name, true); }
std::string ReceivedRequest::place(std::string_view name) const { return firstOf(places, name, true).value_or(""); }

HttpResponse jsonResponse(std::string body, int status) {
  return {.status = status, .headers = {{"Content-Type", "application/json"}}, .body = std::move(body)};
}

// --- what is answered ---

void HttpServer::on(std::string method, std::string_view path, Answer answer) {
  _routes.push_back({std::move(method), split(path, '/'), std::move(answer)});
}

HttpResponse HttpServer::answer(ReceivedRequest& request) const {
  std::string_view address = request.address;
  size_t question = std::min(address.find('?'), address.size());
  // Without a question mark, question is the size, and one more would make substr throw. For
  // /a?x=1 it is 2, and the query starts at 3.
  request.query = readQuery(address.substr(std::min(question + 1, address.size())));
  std::vector<std::string> parts = split(address.substr(0, question), '/');

  const Route* best = nullptr;
  auto fits = [&](const Route& route) {
    // The number of parts has to agree as well. /v1/wallet/ doesn't fit /v1/wallet/{key}, since
    // its last part is empty.
    return route.method == request.method &&
           std::ranges::equal(route.parts, parts, [](const std::string& wanted, const std::string& given) {
             return isPlace(wanted) ? !given.empty() : wanted == given;
           });
  };
  auto places = [](const Route& route) { return std::ranges::count_if(route.parts, isPlace); };
  for (const Route& route : _routes) {
    // /v1/wallet/main wins over /v1/wallet/{key} with 0 places against 1; among equals the route
    // added first stays.
    if (fits(route) && (!best || places(route) < places(*best))) best = &route;
  }
  if (!best) return {.status = 404};
  for (size_t i = 0; i < parts.size(); ++i) {
    const std::string& part = best->parts[i];
    if (isPlace(part)) request.places.emplace_back(part.substr(1, part.size() - 2), unescape(parts[i]));
  }
  // Stands when the answer throws, as the assignment then doesn't happen.
  HttpResponse response{.status = 500};
  guarded("answer of the local server", [&] { response = best->answer(request); });
  return response;
}

// --- the listener ---

/// Whoever has asked something may ask again; whoever connects and says nothing takes a place from others.
constexpr unsigned SecondsBetweenRequests = 60, SecondsUntilFirstRequest = 3;

/// One request on its way in. The library makes it with the first line and ends it after the answer.
struct Conversation {
  ReceivedRequest request;

  // This callback gets the address before the library cuts off the query and unescapes it. What it
  // returns comes back as conversation in receive and end.
  static void* begin(void*, const char* address, MHD_Connection*) {
    auto* conversation = new Conversation;
    conversation->request.address = address;
    return conversation;
  }
  static void end(void*, MHD_Connection*, void** conversation, MHD_RequestTerminationCode) {
    delete static_cast<Conversation*>(std::exchange(*conversation, nullptr));
  }

  /// Called with the headers, then with each piece of the body, then once more to be answered.
  static MHD_Result receive(void* server, MHD_Connection* connection, const char*, const char* method, const char*,
                            const char* bytes, size_t* size, void** conversation) {
    ReceivedRequest& request = static_cast<Conversation*>(*conversation)->request;
    // No method yet marks the first call, which brings the headers alone; MHD_YES without an
    // answer asks for what follows.
    if (request.method.empty()) {
      MHD_set_connection_option(connection, MHD_CONNECTION_OPTION_TIMEOUT, SecondsBetweenRequests);
      request.method = method;
      MHD_get_connection_values_n(connection, MHD_HEADER_KIND, &addHeader, &request.headers);
      return MHD_YES;
    }
    if (*size > 0) {
      // 1048576 bytes still pass; with one more, MHD_NO closes the connection without an answer.
      if (request.body.size() + *size > HttpServer::LargestBody) return MHD_NO;
      // The size has to be left at 0, or the library takes the bytes for unread and offers them
      // again.
      request.body.append(bytes, std::exchange(*size, 0));
      return MHD_YES;
    }
    return reply(connection, static_cast<HttpServer*>(server)->answer(request));
  }
  static MHD_Result addHeader(void* headers, MHD_ValueKind, const char* name, size_t nameSize, const char* value,
                              size_t valueSize) {
    static_cast<HttpHeaders*>(headers)->emplace_back(std::string(name, nameSize),
                                                     value ? std::string(value, valueSize) : std::string());
    return MHD_YES;
  }

  static MHD_Result reply(MHD_Connection* connection, const HttpResponse& response) {
    // The bytes are copied because the response is a temporary of receive, gone before the library
    // has to send them. Queueing takes a reference of its own, so ours can go at the end.
    std::unique_ptr<MHD_Response, decltype(&MHD_destroy_response)> answer(
        MHD_create_response_from_buffer(response.body.size(), const_cast<char*>(response.body.data()),
                                        MHD_RESPMEM_MUST_COPY),
        MHD_destroy_response);
    for (const auto& [name, value] : response.headers) {
      MHD_add_response_header(answer.get(), name.c_str(), value.c_str());
    }
    return MHD_queue_response(connection, unsigned(response.status), answer.get());
  }
};

HttpServer::HttpServer() = default;
// Members go in reverse order: _listener stops the thread before _routes, which that thread reads,
// is destroyed.
HttpServer::~HttpServer() = default;

void HttpServer::start() {
  constexpr unsigned Connections = 256;
  // The port stays 0, which lets the system choose a free one; it is asked for below, once the
  // listener is bound.
  sockaddr_in place{};
  place.sin_family = AF_INET;
  place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  MHD_Daemon* listener =
      MHD_start_daemon(MHD_USE_AUTO_INTERNAL_THREAD, 0, nullptr, nullptr, &Conversation::receive, this,  //
                       MHD_OPTION_SOCK_ADDR, &place,                                                     //
                       MHD_OPTION_URI_LOG_CALLBACK, &Conversation::begin, nullptr,                       //
                       MHD_OPTION_NOTIFY_COMPLETED, &Conversation::end, nullptr,                         //
                       MHD_OPTION_CONNECTION_LIMIT, Connections,                                         //
                       MHD_OPTION_CONNECTION_TIMEOUT, SecondsUntilFirstRequest, MHD_OPTION_END);
  if (!listener) throw std::runtime_error(std::string("No server can be started: ") + std::strerror(errno));
  _listener.reset(listener, MHD_stop_daemon);
  _port = MHD_get_daemon_info(listener, MHD_DAEMON_INFO_BIND_PORT)->port;
}

// Must not be called from an Answer, which would wait for the thread it runs on. A second call
// does nothing.
void HttpServer::stop() { _listener.reset(); }

std::string HttpServer::address() const { return "http://127.0.0.1:" + std::to_string(_port); }
