#pragma once

#include <curl/curl.h>

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/http/http_client_state.h"

/// One request on its way.
class Transfer {
 public:
  /// On its caller's thread it runs by `run`, else among all others on theirs.
  Transfer(HttpRequest request, std::shared_ptr<HttpClientState> client, Task<HttpResponse> task,
           HttpClientState::Runs where);
  ~Transfer();

  CURL* handle() const { return _handle; }
  bool isCancelled() const;
  void run();
  /// Whether it has found its connection closed before it was sent. Then it may begin once more, on a new one.
  bool beginsAnew(CURLcode result);
  void finish(CURLcode result);
  void cancel();

 private:
  void prepareHeaders();
  void prepareBody();
  bool readHeader(std::string_view line);
  bool hasRoomFor(size_t bytes);
  void allowOneStart();
  bool mayStart(int ownPort);
  bool hasReachedServer() const;
  void failWith(HttpError::Kind kind, const std::string& what);
  std::string describe(const std::string& what) const;

  HttpRequest _request;
  int _startedAfter;
  std::shared_ptr<HttpClientState> _client;
  Task<HttpResponse> _task;
  HttpResponse _response;
  size_t _received = 0;
  int _starts = 0;
  bool _isTooLate = false;     ///< the server has ended the connection, or said something else than an answer
  bool _hasWholeHead = false;  ///< the library takes an answer for whole whose headers end half-way
  HttpClientState::Runs _where;
  CURL* _handle;
  curl_slist* _headers = nullptr;
  char _problem[CURL_ERROR_SIZE] = "";
};

/// The thread that all transfers run on.
class Transfers {
 public:
  Transfers();
  ~Transfers();
  void add(std::unique_ptr<Transfer> transfer);
  void wake();
  static int count() { return _open; }  ///< asking starts no thread
  void countOpen(int change);
  void wait(double secondsAtMost);  ///< once for each request: a server that stays silent holds nobody up again
  void cancelAll();
  static inline std::atomic<int> cancellations = 0;  ///< of all at once; a transfer from before the last one ends

 private:
  void run();
  void takeNew();
  void endCancelled();
  void endFinished();
  void end(size_t index, const std::function<void(Transfer&)>& answer);

  CURLM* _multi;
  std::vector<std::unique_ptr<Transfer>> _running;  // only the thread touches these

  std::mutex _mutex;
  std::condition_variable _ended;
  std::vector<std::unique_ptr<Transfer>> _new;
  static inline std::atomic<int> _open = 0;
  int _silent = 0;  // of the open ones, those that nobody waits for any more
  bool _quit = false;
  std::thread _thread;
};

Transfers& transfers();

/// Counts a request that runs on its caller's thread.
struct OpenRequest {
  OpenRequest() { transfers().countOpen(1); }
  ~OpenRequest() { transfers().countOpen(-1); }
};
