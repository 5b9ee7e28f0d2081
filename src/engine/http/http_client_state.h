#pragma once

#include <curl/curl.h>

#include <array>
#include <atomic>
#include <mutex>
#include <vector>

#include "engine/http/http.h"

/// What the requests of one client share. Each of them keeps it alive.
struct HttpClientState {
  HttpClientState();
  ~HttpClientState();
  void addCookie(const HttpCookie& cookie);
  std::vector<HttpCookie> cookies(const std::string& address) const;
  /// Lets a request take and leave cookies here, and go by this client's proxy and certificate.
  void attach(CURL* request);

  /// Handles for requests that run on their caller's thread. Each keeps its connections open for the next one.
  CURL* takeIdleHandle();
  void giveBack(CURL* handle);

  mutable std::mutex mutex;  // for the texts and handles; the shared cookies have locks of their own
  std::string proxy, certificate, key;
  std::atomic<bool> mayHaveCookies = false;  // most never do, and need not look for them

 private:
  std::vector<CURL*> _idle;
  CURLSH* _shared;
  std::array<std::mutex, CURL_LOCK_DATA_LAST> _locks;
};
