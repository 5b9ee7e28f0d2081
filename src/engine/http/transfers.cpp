#include "engine/http/transfers.h"

#include <netinet/in.h>
#include <poll.h>

#include <algorithm>
#include <chrono>
#include <set>

#include "engine/log/log.h"

namespace {

bool hasHeader(const HttpHeaders& headers, std::string_view name) {
  return std::any_of(headers.begin(), headers.end(),
                     [&](const auto& header) { return isSameHeader(header.first, name); });
}

bool leadsToThisMachine(const std::string& address) {
  const std::string host = hostOf(address);
  return host == "localhost" || host == "[::1]" || host.starts_with("127.");
}

/// The connections that the library has opened: before a request goes out, it tells only their port on this machine.
class Sockets {
 public:
  void add(int socket) {
    std::lock_guard lock(_mutex);
    _all.insert(socket);
  }
  bool hasSomethingToHear(int port) {
    std::lock_guard lock(_mutex);
    return std::ranges::any_of(_all, [port](int socket) {
      pollfd connection{.fd = socket, .events = POLLIN, .revents = 0};
      return portOf(socket) == port && poll(&connection, 1, 0) != 0;
    });
  }

 private:
  static int portOf(int socket) {  // none when it has been closed, and the number stands for something else
    sockaddr_in6 place{};
    socklen_t size = sizeof place;
    return getsockname(socket, reinterpret_cast<sockaddr*>(&place), &size) == 0 ? ntohs(place.sin6_port) : 0;
  }
  std::mutex _mutex;
  std::set<int> _all;
};
Sockets& sockets() {
  static Sockets sockets;
  return sockets;
}

}  // namespace

Transfer::Transfer(HttpRequest request, std::shared_ptr<HttpClientState> client, Task<HttpResponse> task,
                   HttpClientState::Runs where)
    : _request(std::move(request)),
      _startedAfter(Transfers::cancellations),
      _client(std::move(client)),
      _task(std::move(task)),
      _where(where),
      _handle(_client->takeIdleHandle(where)) {
  // The system's proxy is for the way out: it has servers of its own at this machine's address.
  if (leadsToThisMachine(_request.address)) curl_easy_setopt(_handle, CURLOPT_PROXY, "");
  _client->attach(_handle);
  curl_easy_setopt(_handle, CURLOPT_PRIVATE, this);
  curl_easy_setopt(_handle, CURLOPT_ERRORBUFFER, _problem);
  curl_easy_setopt(_handle, CURLOPT_URL, _request.address.c_str());
  curl_easy_setopt(_handle, CURLOPT_PATH_AS_IS, 1L);
  curl_easy_setopt(_handle, CURLOPT_PROTOCOLS_STR, "http,https");
  // Later versions have no reason phrase, and forbid the blank that ends some of our header values.
  curl_easy_setopt(_handle, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
  curl_easy_setopt(_handle, CURLOPT_NOSIGNAL, 1L);
  // A server ends an idle connection, many after 5 s and some after 2, perhaps while the next request is on its way. So
  // only what follows at once takes the same connection.
  curl_easy_setopt(_handle, CURLOPT_MAXAGE_CONN, 1L);
  curl_easy_setopt(_handle, CURLOPT_QUICK_EXIT, 1L);  // a cancelled request does not wait for a slow name server
  curl_easy_setopt(_handle, CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
  curl_easy_setopt(_handle, CURLOPT_TIMEOUT_MS, long(std::max(0.0, _request.secondsAtMost) * 1000));
  prepareHeaders();
  prepareBody();
  allowOneStart();

  using Receiver = size_t (*)(char*, size_t, size_t, void*);
  curl_easy_setopt(_handle, CURLOPT_WRITEDATA, this);
  curl_easy_setopt(_handle, CURLOPT_WRITEFUNCTION, Receiver([](char* bytes, size_t, size_t size, void* self) {
                     auto& transfer = *static_cast<Transfer*>(self);
                     if (!transfer.hasRoomFor(size)) return size_t(0);
                     transfer._response.body.append(bytes, size);
                     return size;
                   }));
  curl_easy_setopt(_handle, CURLOPT_HEADERDATA, this);
  curl_easy_setopt(_handle, CURLOPT_HEADERFUNCTION, Receiver([](char* bytes, size_t, size_t size, void* self) {
                     return static_cast<Transfer*>(self)->readHeader({bytes, size}) ? size : size_t(0);
                   }));
}

Transfer::~Transfer() {
  _client->giveBack(_handle, _where);
  curl_slist_free_all(_headers);
}

/// The library sends a request again when a connection that has served before ends without an answer. The server may
/// have acted on the first one: a score would count twice.
void Transfer::allowOneStart() {
  curl_easy_setopt(_handle, CURLOPT_PREREQDATA, this);
  curl_easy_setopt(
      _handle, CURLOPT_PREREQFUNCTION, +[](void* self, char*, char*, int, int ownPort) {
        return static_cast<Transfer*>(self)->mayStart(ownPort) ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
      });
  curl_easy_setopt(
      _handle, CURLOPT_SOCKOPTFUNCTION, +[](void*, curl_socket_t socket, curlsocktype) {
        sockets().add(socket);
        return CURL_SOCKOPT_OK;
      });
}

/// Over TLS a connection that its server has ended passes for an open one: the farewell is taken for the beginning of
/// an answer, and a request into it is lost. Where nothing has been asked yet, there is nothing to hear.
bool Transfer::mayStart(int ownPort) {
  long newConnections = 0;
  curl_easy_getinfo(_handle, CURLINFO_NUM_CONNECTS, &newConnections);
  _isTooLate = _starts == 0 && newConnections == 0 && sockets().hasSomethingToHear(ownPort);
  return !_isTooLate && ++_starts == 1;
}

bool Transfer::beginsAnew(CURLcode result) {
  if (result != CURLE_ABORTED_BY_CALLBACK || !std::exchange(_isTooLate, false) || isCancelled()) return false;
  curl_easy_setopt(_handle, CURLOPT_FRESH_CONNECT, 1L);
  return true;
}

void Transfer::run() {
  // The library asks now and then whether to go on; it waits in between, so that others can end a request.
  curl_easy_setopt(_handle, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(_handle, CURLOPT_XFERINFODATA, this);
  curl_easy_setopt(
      _handle, CURLOPT_XFERINFOFUNCTION, +[](void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        return int(static_cast<Transfer*>(self)->isCancelled());
      });
  CURLcode result = curl_easy_perform(_handle);
  if (beginsAnew(result)) result = curl_easy_perform(_handle);
  if (result == CURLE_ABORTED_BY_CALLBACK && isCancelled()) return cancel();
  finish(result);
}

bool Transfer::isCancelled() const {
  return _request.cancel.isCancelled() || _startedAfter != Transfers::cancellations;
}

bool Transfer::hasRoomFor(size_t bytes) {
  _received += bytes;
  return _received <= _request.bytesAtMost;
}

void Transfer::prepareHeaders() {
  // The library adds some by itself unless they are switched off by an empty line.
  for (const char* added : {"Accept", "Content-Type", "Expect"}) {
    if (!hasHeader(_request.headers, added)) _headers = curl_slist_append(_headers, (std::string(added) + ":").c_str());
  }
  for (const auto& [name, value] : _request.headers) {
    bool blank = value.find_first_not_of(" \t") == value.npos;
    _headers = curl_slist_append(_headers, (blank ? name + ";" : name + ": " + value).c_str());
  }
  curl_easy_setopt(_handle, CURLOPT_HTTPHEADER, _headers);
}

void Transfer::prepareBody() {
  const std::string& method = _request.method;
  bool usuallyHasBody = method == "POST" || method == "PUT" || method == "PATCH";
  if (_request.body || usuallyHasBody) {
    if (!_request.body) _request.body.emplace();
    curl_easy_setopt(_handle, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(_request.body->size()));
    curl_easy_setopt(_handle, CURLOPT_POSTFIELDS, _request.body->data());
  } else if (method == "HEAD") {
    curl_easy_setopt(_handle, CURLOPT_NOBODY, 1L);
  }
  curl_easy_setopt(_handle, CURLOPT_CUSTOMREQUEST, method.c_str());
}

bool Transfer::readHeader(std::string_view line) {
  if (!hasRoomFor(line.size())) return false;
  while (line.ends_with('\n') || line.ends_with('\r')) line.remove_suffix(1);
  if (line.starts_with("HTTP/")) {  // an interim answer comes before the real one
    _response = {};
    _hasWholeHead = false;
    size_t status = line.find(' '), reason = status == line.npos ? status : line.find(' ', status + 1);
    if (reason != line.npos) _response.reason = line.substr(reason + 1);
  } else if (line.empty()) {
    _hasWholeHead = true;
  } else if (size_t colon = line.find(':'); colon != line.npos) {
    std::string_view value = line.substr(colon + 1);
    value.remove_prefix(std::min(value.find_first_not_of(" \t"), value.size()));
    _response.headers.emplace_back(line.substr(0, colon), value);
    if (isSameHeader(_response.headers.back().first, "Set-Cookie")) _client->mayHaveCookies = true;
  }
  return true;
}

std::string Transfer::describe(const std::string& what) const {
  return _request.method + " " + withoutQuery(_request.address) + ": " + what;
}

bool Transfer::hasReachedServer() const {
  long bytesSent = 0;  // over a connection that was open already, too
  curl_easy_getinfo(_handle, CURLINFO_REQUEST_SIZE, &bytesSent);
  return bytesSent > 0;
}

void Transfer::finish(CURLcode result) {
  if (result == CURLE_OK && !_hasWholeHead) {
    failWith(HttpError::Kind::NoAnswer, "the answer was cut");
  } else if (result == CURLE_OK) {
    long status = 0;
    curl_easy_getinfo(_handle, CURLINFO_RESPONSE_CODE, &status);
    _response.status = int(status);
    _response.cookies = _client->cookies(_request.address);
    _task.set(std::move(_response));
  } else if (result == CURLE_OPERATION_TIMEDOUT) {
    failWith(HttpError::Kind::TimeOut, "no answer in time");
  } else if (result == CURLE_WRITE_ERROR) {
    failWith(HttpError::Kind::TooLong, fmt::format("the answer has more than {} bytes", _request.bytesAtMost));
  } else if (_starts > 1) {
    failWith(HttpError::Kind::NoAnswer, "the connection ended without an answer");
  } else if (result == CURLE_UNSUPPORTED_PROTOCOL && hasReachedServer()) {
    failWith(HttpError::Kind::NoAnswer, "what answers there doesn't speak HTTP");
  } else if (result == CURLE_URL_MALFORMAT || result == CURLE_UNSUPPORTED_PROTOCOL) {
    _task.fail(std::invalid_argument(describe("this is no address to send to")));
  } else {
    failWith(hasReachedServer() ? HttpError::Kind::NoAnswer : HttpError::Kind::NoConnection,
             *_problem ? _problem : curl_easy_strerror(result));
  }
}

void Transfer::failWith(HttpError::Kind kind, const std::string& what) { _task.fail(HttpError(kind, describe(what))); }

void Transfer::cancel() { failWith(HttpError::Kind::Cancelled, "cancelled"); }

// --- the thread ---

Transfers::Transfers() {
  curl_global_init(CURL_GLOBAL_DEFAULT);
  _multi = curl_multi_init();
  _thread = std::thread([this] { run(); });
}

Transfers::~Transfers() {
  {
    std::lock_guard lock(_mutex);
    _quit = true;
  }
  wake();
  _thread.join();
  curl_multi_cleanup(_multi);
}

Transfers& transfers() {
  static Transfers transfers;
  return transfers;
}

void Transfers::add(std::unique_ptr<Transfer> transfer) {
  {
    std::lock_guard lock(_mutex);
    _new.push_back(std::move(transfer));
    ++_open;
  }
  wake();
}

void Transfers::countOpen(int change) {
  std::lock_guard lock(_mutex);
  _open += change;
  _silent = std::min<int>(_silent, _open);
  _ended.notify_all();
}

void Transfers::wake() { curl_multi_wakeup(_multi); }

void Transfers::wait(double secondsAtMost) {
  std::unique_lock lock(_mutex);
  const std::chrono::duration<double> patience(secondsAtMost);
  if (!_ended.wait_for(lock, patience, [this] { return _open <= _silent; })) _silent = _open;
}

void Transfers::cancelAll() {
  {
    std::lock_guard lock(_mutex);
    ++cancellations;
    _silent = 0;
  }
  wake();
  wait(2);
}

void Transfers::run() {
  TaskState::forbidWaitingHere();
  while (true) {
    takeNew();
    {
      std::lock_guard lock(_mutex);
      if (_quit) break;
    }
    endCancelled();
    int running = 0;
    curl_multi_perform(_multi, &running);
    endFinished();
    constexpr int LongestSleep = 1000;  // milliseconds; new and cancelled requests wake it at once
    curl_multi_poll(_multi, nullptr, 0, LongestSleep, nullptr);
  }
  for (auto& transfer : _running) curl_multi_remove_handle(_multi, transfer->handle());
  _running.clear();
}

void Transfers::takeNew() {
  std::lock_guard lock(_mutex);
  for (auto& transfer : _new) {
    curl_multi_add_handle(_multi, transfer->handle());
    _running.push_back(std::move(transfer));
  }
  _new.clear();
}

void Transfers::end(size_t index, const std::function<void(Transfer&)>& answer) {
  std::unique_ptr<Transfer> transfer = std::move(_running[index]);
  _running.erase(_running.begin() + ptrdiff_t(index));
  curl_multi_remove_handle(_multi, transfer->handle());
  guarded("answer to a request", [&] { answer(*transfer); });
  countOpen(-1);
}

void Transfers::endCancelled() {
  for (size_t i = _running.size(); i-- > 0;) {
    if (_running[i]->isCancelled()) end(i, [](Transfer& transfer) { transfer.cancel(); });
  }
}

void Transfers::endFinished() {
  int left = 0;
  while (CURLMsg* message = curl_multi_info_read(_multi, &left)) {
    if (message->msg != CURLMSG_DONE) continue;
    CURLcode result = message->data.result;
    auto found = std::find_if(_running.begin(), _running.end(),
                              [&](const auto& transfer) { return transfer->handle() == message->easy_handle; });
    if (found == _running.end()) continue;
    if ((*found)->beginsAnew(result)) {
      curl_multi_remove_handle(_multi, (*found)->handle());
      curl_multi_add_handle(_multi, (*found)->handle());
    } else {
      end(size_t(found - _running.begin()), [&](Transfer& transfer) { transfer.finish(result); });
    }
  }
}
