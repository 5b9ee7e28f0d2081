#pragma once

#include <curl/curl.h>

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/http/http.h"

/// One request on its way.
class Transfer {
 public:
  static constexpr size_t LargestBody = 64 << 20;

  Transfer(HttpRequest request, std::shared_ptr<HttpClientState> client, Task<HttpResponse> task);
  ~Transfer();

  CURL* handle() const { return _handle; }
  bool isCancelled() const { return _request.cancel.isCancelled(); }
  void finish(CURLcode result);
  void cancel();

  int64_t number = 0;  ///< grows from one to the next

 private:
  void prepareHeaders();
  void prepareBody();
  void readHeader(std::string_view line);
  std::string describe(const std::string& what) const;

  HttpRequest _request;
  std::shared_ptr<HttpClientState> _client;
  Task<HttpResponse> _task;
  HttpResponse _response;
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
  void wait(double secondsAtMost) const;
  void cancelAll();

 private:
  void run();
  void takeNew();
  void endCancelled();
  void endFinished();
  void end(size_t index, const std::function<void(Transfer&)>& answer);

  CURLM* _multi;
  std::vector<std::unique_ptr<Transfer>> _running;  // only the thread touches these

  mutable std::mutex _mutex;
  mutable std::condition_variable _ended;
  std::vector<std::unique_ptr<Transfer>> _new;
  static inline std::atomic<int> _open = 0;
  int64_t _lastAdded = 0, _lastCancelled = 0;  // numbers; whoever comes after `cancelAll` is not meant
  bool _quit = false;
  std::thread _thread;
};

Transfers& transfers();
