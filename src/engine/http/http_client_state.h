#pragma once

#include <curl/curl.h>

#include <array>
#include <atomic>
#include <map>
#include <mutex>
#include <vector>

#include "engine/http/http.h"

/// "shop.example" of "https://shop.example:8443/list"; empty for what is no address.
std::string hostOf(const std::string& address);

/// What the requests of one client share. Each of them keeps it alive.
struct HttpClientState {
  HttpClientState();
  ~HttpClientState();
  void addCookie(const HttpCookie& cookie);
  std::vector<HttpCookie> cookies(const std::string& address) const;
  /// Lets a request take and leave cookies here, and go by this client's proxy and certificate.
  void attach(CURL* request);

  enum class Runs { OnCallersThread, AmongOthers };
  /// Handles that wait for their next request. Those of callers' threads each keep their own connections open.
  CURL* takeIdleHandle(Runs where);
  void giveBack(CURL* handle, Runs where);

  mutable std::mutex mutex;  // for the texts and handles; the shared cookies have locks of their own
  std::string proxy, certificate, key, trusted;
  std::atomic<bool> mayHaveCookies = false;  // most never do, and need not look for them

 private:
  std::map<Runs, std::vector<CURL*>> _idle;
  CURLSH* _shared;
  std::array<std::mutex, CURL_LOCK_DATA_LAST> _locks;
};
