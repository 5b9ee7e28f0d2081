#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/time/task.h"

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

struct HttpCookie {
  std::string name, value;
  std::string domain = {};  ///< a leading dot includes the hosts below it
  std::string path = "/";
  bool secure = false;    ///< only for https
  int64_t expiresAt = 0;  ///< UTC seconds; 0: with the client
};

/// Ends requests early, from any thread. Copies are the same switch.
class HttpCancel {
 public:
  void cancel() const;
  bool isCancelled() const { return *_cancelled; }

 private:
  std::shared_ptr<std::atomic<bool>> _cancelled = std::make_shared<std::atomic<bool>>(false);
};

struct HttpRequest {
  std::string method = "GET";
  std::string address;       ///< goes out unchanged, double slashes included: escape it before
  HttpHeaders headers = {};  ///< in this order and as they are; no others than the protocol itself needs
  std::optional<std::string> body = {};
  double secondsAtMost = 100;    ///< for the whole exchange; 0: no limit
  size_t bytesAtMost = 4 << 20;  ///< of the response; a longer one is no response. A ranking has a quarter of a million
  HttpCancel cancel = {};
};

struct HttpResponse {
  int status = 0;
  std::string reason = {};
  HttpHeaders headers = {};
  std::vector<HttpCookie> cookies = {};  ///< all that the client now holds for this address
  std::string body = {};
};

/// Why there is no response. Any status that a server answers with, 500 included, is a response.
class HttpError : public std::runtime_error {
 public:
  enum class Kind {
    NoConnection,  ///< the request never went out: it may be sent again
    NoAnswer,      ///< it did, and what came back is nothing, cut off or no HTTP: the server may have acted on it
    TooLong,       ///< there is an answer, of more than `bytesAtMost`
    TimeOut,       ///< like the next one, it may have come at any moment
    Cancelled
  };
  HttpError(Kind kind, const std::string& text) : std::runtime_error(text), kind(kind) {}
  const Kind kind;
};

/// Sends requests, many at once, on a thread of its own. It checks certificates, follows no redirects and sends nothing
/// twice, whatever happens. Requests of one client share its cookies.
///
/// A task's `onFinished` runs on the sending thread: it must not block there, and a `wait()` for another task throws.
/// Everything else is on the main thread.
class HttpClient {
 public:
  HttpClient();
  ~HttpClient();

  void setProxy(const std::string& address);
  void setCertificate(const std::string& certificate, const std::string& key);  ///< the client's own, as PEM
  void trust(const std::string& certificates);  ///< those who vouch for servers, as PEM, instead of the system's
  void addCookie(const HttpCookie& cookie);
  std::vector<HttpCookie> cookies(const std::string& address) const;

  /// Fails with an `HttpError`, or with std::invalid_argument for a request that can't be sent as it is.
  Task<HttpResponse> send(HttpRequest request);
  /// The same on this very thread, which it holds until the answer is there. Safe anywhere: it waits for no other
  /// thread. Throws what `send` fails with.
  HttpResponse exchange(HttpRequest request);

 private:
  std::shared_ptr<struct HttpClientState> _state;
};

/// For whoever needs no cookies or proxy of their own.
HttpClient& httpClient();

/// The names of headers are the same in any letters.
bool isSameHeader(std::string_view one, std::string_view other);
/// Whether a header can go out as it is, and is one alone.
bool isSoundHeader(std::string_view name, std::string_view value);
/// An address as a log may show it: queries carry tokens.
std::string withoutQuery(const std::string& address);
/// A text as one value of an address: all but plain letters, digits and "-", "_", ".", "~" as %XX.
std::string percentEncode(std::string_view text);
/// Where an address leads from another one, as a browser follows a link.
std::string resolveAddress(const std::string& base, const std::string& address);

int countOpenRequests();
/// Waits until no request is open, at most so long. On the stepped clock a frame does, or thousands of them would pass
/// while a server answers.
void waitForRequests(double secondsAtMost);
/// Ends all of them; when it returns, they have failed. The quit and the reset of the world do.
void cancelRequests();
