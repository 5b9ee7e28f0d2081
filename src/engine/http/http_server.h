#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/http/http.h"

/// A request as a server of ours receives it.
struct ReceivedRequest {
  std::string method, address;  ///< the address as it was sent, without host: "/v1/wallet/a%20b?times=2"
  HttpHeaders headers;
  std::string body;
  HttpHeaders query;   ///< names and values, unescaped, in their order
  HttpHeaders places;  ///< what stood in the places of the route's path, unescaped

  /// The first value of a name, whose capitals don't matter in a header; none when it is absent.
  std::optional<std::string> header(std::string_view name) const;
  std::optional<std::string> queried(std::string_view name) const;
  std::string place(std::string_view name) const;
};

/// Answers HTTP on a free port of this machine, which nobody outside can reach. Lets a server that the game can't have
/// be played by one of ours.
///
///   server.on("GET", "/v1/wallet/{key}", [](const ReceivedRequest& request) { return jsonResponse(...); });
///
/// Answers run on the server's thread, one after the other. What one throws becomes status 500.
class HttpServer {
 public:
  using Answer = std::function<HttpResponse(const ReceivedRequest&)>;
  static constexpr size_t LargestBody = 1 << 20;  ///< a longer request is cut off

  HttpServer();
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;

  /// A path fits part by part; where several do, the one with fewer places does. Before `start`.
  void on(std::string method, std::string_view path, Answer answer);
  /// Throws std::runtime_error when this machine has no port to give.
  void start();
  /// Waits for the answer that is being made; every connection ends.
  void stop();

  std::string address() const;  ///< "http://127.0.0.1:41873", from `start` on

 private:
  friend struct Conversation;
  struct Route {
    std::string method;
    std::vector<std::string> parts;
    Answer answer;
  };
  HttpResponse answer(ReceivedRequest& request) const;

  std::vector<Route> _routes;
  std::shared_ptr<struct MHD_Daemon> _listener;
  int _port = 0;
};

HttpResponse jsonResponse(std::string body, int status = 200);
