#pragma once

#include <curl/curl.h>

#include <array>
#include <mutex>

#include "engine/http/http.h"

/// What the requests of one client share. Each of them keeps it alive.
struct HttpClientState {
  HttpClientState();
  ~HttpClientState();
  void addCookie(const HttpCookie& cookie);
  std::vector<HttpCookie> cookies(const std::string& address) const;
  /// Lets a request take and leave cookies here, and go by this client's proxy and certificate.
  void attach(CURL* request);

  mutable std::mutex mutex;  // for the texts; the shared cookies have locks of their own
  std::string proxy, certificate, key;

 private:
  CURLSH* _shared;
  std::array<std::mutex, CURL_LOCK_DATA_LAST> _locks;
};
