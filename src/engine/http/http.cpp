/*
 * Checks HTTP requests and starts them, and holds the helpers for headers and addresses.
 * HttpClient::send hands a Transfer to the shared transfers and returns its task at once, while
 * exchange runs a Transfer on the calling thread and reads the same kind of task. Both give it the
 * client's state, whose settings are written under a mutex.
 */
#include "engine/http/http.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>

#include "engine/http/http_client_state.h"
#include "engine/http/transfers.h"

void HttpCancel::cancel() const {
  *_cancelled = true;
  // The flag is set before the wake, so that the sender finds it when it looks. With no request
  // open, transfers() isn't touched at all.
  if (countOpenRequests() > 0) transfers().wake();
}

HttpClient::HttpClient() : _state(std::make_shared<HttpClientState>()) {}
HttpClient::~HttpClient() = default;

void HttpClient::setProxy(const std::string& address) {
  std::lock_guard lock(_state->mutex);
  _state->proxy = address;
}

void HttpClient::setCertificate(const std::string& certificate, const std::string& key) {
  // One lock covers both values, so nobody holding the mutex meets a new certificate with an old
  // key.
  std::lock_guard lock(_state->mutex);
  _state->certificate = certificate;
  _state->key = key;
}

void HttpClient::trust(const std::string& certificates) {
  std::lock_guard lock(_state->mutex);
  _state->trusted = certificates;
}

void HttpClient::addCookie(const HttpCookie& cookie) { _state->addCookie(cookie); }
std::vector<HttpCookie> HttpClient::cookies(const std::string& address) const { return _state->cookies(address); }

namespace {

// The length is given because a plain literal would end at its null character, which would then go
// unnoticed.
bool isOneLine(std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) == text.npos; }

/// Whatever could smuggle a second header or request into the first.
void requireSound(const HttpRequest& request) {
  bool sound = isOneLine(request.address) && !request.method.empty() &&
               std::all_of(request.method.begin(), request.method.end(), [](char c) { return c >= 'A' && c <= 'Z'; });
  for (const auto& [name, value] : request.headers) sound = sound && isSoundHeader(name, value);
  if (!sound) throw std::invalid_argument(withoutQuery(request.address) + ": the request holds a broken line");
  // The library would take "ranks/list" for a machine of that name, and ask the network for it.
  if (request.address.find("://") == request.address.npos)
    throw std::invalid_argument(withoutQuery(request.address) + ": this is no address to send to");
}

}  // namespace

Task<HttpResponse> HttpClient::send(HttpRequest request) {
  Task<HttpResponse> task;
  try {
    requireSound(request);
    transfers().add(std::make_unique<Transfer>(std::move(request), _state, task, HttpClientState::Runs::AmongOthers));
  } catch (const std::invalid_argument& problem) {
    // A refused request reaches the caller through the task, as a failed transfer does, whereas
    // exchange throws it directly.
    task.fail(problem);
  }
  return task;
}

HttpResponse HttpClient::exchange(HttpRequest request) {
  requireSound(request);
  // Declared outside the block, for it is read after the transfer has been destroyed. Its get()
  // throws if the exchange failed.
  Task<HttpResponse> task;
  {
    Transfer transfer(std::move(request), _state, task, HttpClientState::Runs::OnCallersThread);
    OpenRequest open;
    transfer.run();
  }
  return task.get();
}

HttpClient& httpClient() {
  static HttpClient client;
  return client;
}

bool isSameHeader(std::string_view one, std::string_view other) {
  return std::ranges::equal(
      one, other, {}, [](unsigned char c) { return std::tolower(c); }, [](unsigned char c) { return std::tolower(c); });
}

bool isSoundHeader(std::string_view name, std::string_view value) {
  // A colon ends the name in a header line, so one inside it would shift the rest into the value.
  return !name.empty() && isOneLine(name) && isOneLine(value) && name.find_first_of(": ") == name.npos;
}

std::string withoutQuery(const std::string& address) { return address.substr(0, address.find_first_of("?#")); }

std::string percentEncode(std::string_view text) {
  constexpr std::string_view Plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.~";
  std::string result;
  // Goes byte by byte, unsigned so that the hex stays at two digits: a space gives %20, and "é" in
  // UTF-8 gives %C3%A9.
  for (unsigned char c : text) {
    Plain.find(char(c)) != Plain.npos ? result += char(c) : result += fmt::format("%{:02X}", c);
  }
  return result;
}

std::string resolveAddress(const std::string& base, const std::string& address) {
  std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  char* text = nullptr;
  // The order matters: with the base already set, libcurl resolves a relative address against it.
  // From /shop/list, "item" leads to /shop/item.
  bool sound = curl_url_set(parts.get(), CURLUPART_URL, base.c_str(), 0) == CURLUE_OK &&
               curl_url_set(parts.get(), CURLUPART_URL, address.c_str(), 0) == CURLUE_OK &&
               curl_url_get(parts.get(), CURLUPART_URL, &text, 0) == CURLUE_OK;
  if (!sound) throw std::invalid_argument(withoutQuery(base) + " leads nowhere with this address");
  // Copied first, because the text belongs to libcurl and is released on the next line.
  std::string resolved = text;
  curl_free(text);
  return resolved;
}

int countOpenRequests() { return Transfers::count(); }
void waitForRequests(double secondsAtMost) {
  if (countOpenRequests() > 0) transfers().wait(secondsAtMost);
}
void cancelRequests() {
  if (countOpenRequests() > 0) transfers().cancelAll();
}
