#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/http/http_server.h"

struct BackendServerOptions {
  std::string file;                ///< where it keeps what it knows
  std::function<int64_t()> clock;  ///< UTC milliseconds; asked on the server's thread
};

/// Plays those of the maker's services that a game meets: it registers devices, renews their tokens, keeps profiles and
/// tags, and hears of progress and purchases. Whoever asks for a player's things has to show a token of its own making.
class BackendServer {
 public:
  static constexpr int64_t TokenLasts = 86400, RefreshTokenLasts = 90 * 86400;  ///< seconds

  explicit BackendServer(BackendServerOptions options);
  ~BackendServer();
  /// Answers from there on. The server must stop before this one ends.
  void answerOn(HttpServer& server);

 private:
  using Handler = HttpResponse (BackendServer::*)(const ReceivedRequest& request);
  using PlayerHandler = HttpResponse (BackendServer::*)(const ReceivedRequest& request, const std::string& player);
  HttpResponse answerPlayer(const ReceivedRequest& request, PlayerHandler handler);

  HttpResponse registerDevice(const ReceivedRequest& request);
  HttpResponse refreshTokens(const ReceivedRequest& request);
  HttpResponse tellProfile(const ReceivedRequest& request, const std::string& player);
  HttpResponse keepProfile(const ReceivedRequest& request, const std::string& player);
  HttpResponse tellTag(const ReceivedRequest& request, const std::string& player);
  HttpResponse keepTag(const ReceivedRequest& request, const std::string& player);
  HttpResponse hearProgress(const ReceivedRequest& request, const std::string& player);
  HttpResponse hearPurchase(const ReceivedRequest& request, const std::string& player);

  enum class TokenKind { Access, Refresh };
  std::string makeToken(const std::string& player, TokenKind kind);
  std::string makeTokens(const std::string& player);
  /// Whose token it is; empty for one that is foreign, ended or of the other kind.
  std::string ownerOf(const std::string& token, TokenKind kind);

  int64_t now() const { return _options.clock() / 1000; }  ///< seconds
  struct State;
  State& state();  ///< opened with the first question that needs it

  BackendServerOptions _options;
  std::unique_ptr<State> _state;
};
