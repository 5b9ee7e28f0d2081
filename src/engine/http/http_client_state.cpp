/*
 * Keeps one client's cookies in a libcurl share object, beside a pool of easy handles and the
 * proxy and certificate texts. A Transfer takes a handle, has attach join it to these, and hands
 * it back at its end. The cookies live inside the library, so addCookie and cookies reach them
 * through short-lived handles on the same share, as lines of tab-separated text.
 */
#include "engine/http/http_client_state.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <memory>

#include "engine/http/transfers.h"

namespace {

std::string part(CURLU* address, CURLUPart which) {
  char* text = nullptr;
  if (curl_url_get(address, which, &text, 0) != CURLUE_OK) return {};
  std::string result = text;
  curl_free(text);
  return result;
}

/// One line of a cookie list: domain, hosts below it, path, secure, end, name and value between tabs.
std::optional<HttpCookie> readCookie(std::string_view line) {
  // The library puts this in front of the domain of a cookie that scripts may not see; left there,
  // no host would fit.
  constexpr std::string_view OnlyForHttp = "#HttpOnly_";
  if (line.starts_with(OnlyForHttp)) line.remove_prefix(OnlyForHttp.size());
  std::array<std::string, 7> parts;
  for (size_t i = 0; i < parts.size(); ++i) {
    size_t end = i + 1 < parts.size() ? line.find('\t') : line.size();
    if (end == line.npos) return {};
    parts[i] = line.substr(0, end);
    line.remove_prefix(std::min(end + 1, line.size()));
  }
  HttpCookie cookie{.name = parts[5], .value = parts[6], .domain = parts[0], .path = parts[2]};
  // The dot carries the second part on, as belongsTo and addCookie go by it alone: shop.example
  // with TRUE becomes .shop.example.
  if (parts[1] == "TRUE" && !cookie.domain.starts_with('.')) cookie.domain.insert(0, ".");
  cookie.secure = parts[3] == "TRUE";
  std::from_chars(parts[4].data(), parts[4].data() + parts[4].size(), cookie.expiresAt);
  return cookie;
}

// .shop.example fits shop.example and a.shop.example but not myshop.example, because the dot is
// put back before the ends are compared. Path /list fits /list and /list/a but not /listing.
bool belongsTo(const HttpCookie& cookie, const std::string& scheme, const std::string& host, const std::string& path) {
  bool below = cookie.domain.starts_with('.');
  std::string domain = cookie.domain.substr(below);
  bool hostFits = host == domain || (below && host.ends_with("." + domain));
  bool pathFits = path.starts_with(cookie.path) &&
                  (cookie.path.ends_with('/') || path.size() == cookie.path.size() || path[cookie.path.size()] == '/');
  return hostFits && pathFits && (!cookie.secure || scheme == "https");
}

}  // namespace

std::string hostOf(const std::string& address) {
  std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  return curl_url_set(parts.get(), CURLUPART_URL, address.c_str(), 0) == CURLUE_OK ? part(parts.get(), CURLUPART_HOST)
                                                                                   : "";
}

HttpClientState::HttpClientState() {
  transfers();  // sets the library up, and outlives whoever uses it
  _shared = curl_share_init();
  curl_share_setopt(_shared, CURLSHOPT_USERDATA, this);
  curl_share_setopt(
      _shared, CURLSHOPT_LOCKFUNC, +[](CURL*, curl_lock_data what, curl_lock_access, void* self) {
        // One lock for each kind of data, as the library also locks kinds that aren't shared here,
        // such as the share itself.
        static_cast<HttpClientState*>(self)->_locks[what].lock();
      });
  curl_share_setopt(
      _shared, CURLSHOPT_UNLOCKFUNC,
      +[](CURL*, curl_lock_data what, void* self) { static_cast<HttpClientState*>(self)->_locks[what].unlock(); });
  curl_share_setopt(_shared, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
}

HttpClientState::~HttpClientState() {
  // The share can't be freed while a handle is joined to it; the idle ones were parted from it in
  // giveBack.
  for (const auto& [where, handles] : _idle) {
    for (CURL* handle : handles) curl_easy_cleanup(handle);
  }
  curl_share_cleanup(_shared);
}

CURL* HttpClientState::takeIdleHandle(Runs where) {
  std::lock_guard lock(mutex);
  std::vector<CURL*>& idle = _idle[where];
  if (idle.empty()) return curl_easy_init();
  CURL* handle = idle.back();
  idle.pop_back();
  return handle;
}

void HttpClientState::giveBack(CURL* handle, Runs where) {
  // A reset keeps the share and the open connections, so the share has to be taken off by hand.
  // All of this comes before the handle is in the list, where another thread may take it at once.
  curl_easy_setopt(handle, CURLOPT_SHARE, nullptr);
  curl_easy_setopt(handle, CURLOPT_COOKIEFILE, nullptr);  // the reset forgets its list without freeing it
  curl_easy_reset(handle);
  std::lock_guard lock(mutex);
  _idle[where].push_back(handle);
}

void HttpClientState::attach(CURL* request) {
  std::lock_guard lock(mutex);
  curl_easy_setopt(request, CURLOPT_SHARE, _shared);
  curl_easy_setopt(request, CURLOPT_COOKIEFILE, "");  // keeps cookies, reads no file
  // An empty proxy leaves the option alone, so the one that Transfer switches off for this machine
  // stays off unless the client names its own.
  if (!proxy.empty()) curl_easy_setopt(request, CURLOPT_PROXY, proxy.c_str());
  auto give = [&](CURLoption option, std::string& bytes) {
    // The library copies the bytes, so the strings may change as soon as the lock is gone.
    curl_blob blob{bytes.data(), bytes.size(), CURL_BLOB_COPY};
    if (!bytes.empty()) curl_easy_setopt(request, option, &blob);
  };
  give(CURLOPT_SSLCERT_BLOB, certificate);
  give(CURLOPT_SSLKEY_BLOB, key);
  give(CURLOPT_CAINFO_BLOB, trusted);
}

void HttpClientState::addCookie(const HttpCookie& cookie) {
  bool below = cookie.domain.starts_with('.');
  std::string line = fmt::format("{}\t{}\t{}\t{}\t{}\t{}\t{}", cookie.domain, below ? "TRUE" : "FALSE", cookie.path,
                                 cookie.secure ? "TRUE" : "FALSE", cookie.expiresAt, cookie.name, cookie.value);
  // Six tabs in all means that no field brings one of its own, which would push the later fields
  // out of place.
  bool sound = !cookie.name.empty() && !cookie.domain.empty() && std::count(line.begin(), line.end(), '\t') == 6 &&
               line.find_first_of("\r\n;") == line.npos;
  if (!sound) throw std::invalid_argument("Cookie " + cookie.name + " can't be sent as it is");
  std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> request(curl_easy_init(), curl_easy_cleanup);
  attach(request.get());
  curl_easy_setopt(request.get(), CURLOPT_COOKIELIST, line.c_str());
  mayHaveCookies = true;
}

std::vector<HttpCookie> HttpClientState::cookies(const std::string& address) const {
  if (!mayHaveCookies) return {};
  std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  if (curl_url_set(parts.get(), CURLUPART_URL, address.c_str(), 0) != CURLUE_OK) return {};
  std::string scheme = part(parts.get(), CURLUPART_SCHEME), host = part(parts.get(), CURLUPART_HOST),
              path = part(parts.get(), CURLUPART_PATH);

  std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> request(curl_easy_init(), curl_easy_cleanup);
  curl_easy_setopt(request.get(), CURLOPT_SHARE, _shared);
  curl_easy_setopt(request.get(), CURLOPT_COOKIEFILE, "");
  curl_slist* lines = nullptr;
  // This lists the cookies of all hosts, so each is checked against the address below.
  curl_easy_getinfo(request.get(), CURLINFO_COOKIELIST, &lines);
  std::vector<HttpCookie> result;
  for (curl_slist* line = lines; line; line = line->next) {
    if (auto cookie = readCookie(line->data); cookie && belongsTo(*cookie, scheme, host, path)) {
      result.push_back(std::move(*cookie));
    }
  }
  curl_slist_free_all(lines);
  return result;
}
