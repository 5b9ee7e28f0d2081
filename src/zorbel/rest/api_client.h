#pragma once

#include "zorbel/rest/api_response.h"
#include "zorbel/rest/request_options.h"

namespace Zorbel::Client {

/// Ends a task with what `make` gives once another one has succeeded, or with the error of either.
template <class T, class Before, class Make>
void finishWith(const Task<T>& task, const Before& before, Make make) {
  try {
    before.get();
    task.set(make());
  } catch (...) {
    task.fail(std::current_exception());
  }
}

using Path = const std::string&;
using Parts = const RequestOptions&;
using Settings = const IReadableConfiguration&;

/// The seven verbs, for whoever waits.
class ISynchronousClient {
 public:
  virtual ~ISynchronousClient() = default;
  /// Fills the reply, whatever its status. Without a configuration the service's global one holds.
  virtual void Exec(const char* verb, Path path, Parts options, Settings settings, IApiResponse& reply) = 0;

  template <class T>
  ApiResponse<T> Call(const char* verb, Path path, Parts options, Settings settings) {
    ApiResponse<T> reply;
    Exec(verb, path, options, settings, reply);
    return reply;
  }
  template <class T>
  ApiResponse<T> Get(Path path, Parts options = {}, Settings settings = {}) {
    return Call<T>("GET", path, options, settings);
  }
  template <class T>
  ApiResponse<T> Post(Path path, Parts options = {}, Settings settings = {}) {
    return Call<T>("POST", path, options, settings);
  }
  template <class T>
  ApiResponse<T> Put(Path path, Parts options = {}, Settings settings = {}) {
    return Call<T>("PUT", path, options, settings);
  }
  template <class T>
  ApiResponse<T> Delete(Path path, Parts options = {}, Settings settings = {}) {
    return Call<T>("DELETE", path, options, settings);
  }
  template <class T>
  ApiResponse<T> Head(Path path, Parts options = {}, Settings settings = {}) {
    return Call<T>("HEAD", path, options, settings);
  }
  template <class T>
  ApiResponse<T> Options(Path path, Parts options = {}, Settings settings = {}) {
    return Call<T>("OPTIONS", path, options, settings);
  }
  template <class T>
  ApiResponse<T> Patch(Path path, Parts options = {}, Settings settings = {}) {
    return Call<T>("PATCH", path, options, settings);
  }
};

/// The same for whoever goes on meanwhile. What follows a task runs on the thread that ended the transfer.
class IAsynchronousClient {
 public:
  virtual ~IAsynchronousClient() = default;
  virtual Task<void> ExecAsync(const char* verb, Path path, Parts options, Settings settings,
                               std::shared_ptr<IApiResponse> reply, const HttpCancel& cancel) = 0;

  template <class T>
  Task<ApiResponse<T>> CallAsync(const char* verb, Path path, Parts options, Settings settings,
                                 const HttpCancel& cancel) {
    auto reply = std::make_shared<ApiResponse<T>>();
    Task<ApiResponse<T>> result;
    Task<void> done = ExecAsync(verb, path, options, settings, reply, cancel);
    done.onFinished([=] { finishWith(result, done, [&] { return std::move(*reply); }); });
    return result;
  }
  template <class T>
  Task<ApiResponse<T>> GetAsync(Path path, Parts options = {}, Settings settings = {}, const HttpCancel& cancel = {}) {
    return CallAsync<T>("GET", path, options, settings, cancel);
  }
  template <class T>
  Task<ApiResponse<T>> PostAsync(Path path, Parts options = {}, Settings settings = {}, const HttpCancel& cancel = {}) {
    return CallAsync<T>("POST", path, options, settings, cancel);
  }
  template <class T>
  Task<ApiResponse<T>> PutAsync(Path path, Parts options = {}, Settings settings = {}, const HttpCancel& cancel = {}) {
    return CallAsync<T>("PUT", path, options, settings, cancel);
  }
  template <class T>
  Task<ApiResponse<T>> DeleteAsync(Path path, Parts options = {}, Settings settings = {},
                                   const HttpCancel& cancel = {}) {
    return CallAsync<T>("DELETE", path, options, settings, cancel);
  }
  template <class T>
  Task<ApiResponse<T>> HeadAsync(Path path, Parts options = {}, Settings settings = {}, const HttpCancel& cancel = {}) {
    return CallAsync<T>("HEAD", path, options, settings, cancel);
  }
  template <class T>
  Task<ApiResponse<T>> OptionsAsync(Path path, Parts options = {}, Settings settings = {},
                                    const HttpCancel& cancel = {}) {
    return CallAsync<T>("OPTIONS", path, options, settings, cancel);
  }
  template <class T>
  Task<ApiResponse<T>> PatchAsync(Path path, Parts options = {}, Settings settings = {},
                                  const HttpCancel& cancel = {}) {
    return CallAsync<T>("PATCH", path, options, settings, cancel);
  }
};

/// Carries every operation of the clients: it builds the request, sends it once, and turns the reply into a response.
/// An HTTP failure is a response, too; no answer is an HttpError, whose kind tells a time limit from a cancellation.
class ApiClient final : public ISynchronousClient, public IAsynchronousClient {
 public:
  /// Over an HTTP client of its own. Without a base path it talks to where the service's global configuration says.
  explicit ApiClient(const Service& service, const Text& basePath = {});
  /// Over a caller's, which it uses as it is: only with its handler, the same client again, may requests set its proxy,
  /// its certificate and its cookies.
  ApiClient(const Service& service, std::shared_ptr<HttpClient> client, const Text& basePath = {},
            std::shared_ptr<HttpClient> handler = nullptr);

  Zorbel::Client::SerializerSettings SerializerSettings;

  void Exec(const char* verb, Path path, Parts options, Settings settings, IApiResponse& reply) override;
  Task<void> ExecAsync(const char* verb, Path path, Parts options, Settings settings,
                       std::shared_ptr<IApiResponse> reply, const HttpCancel& cancel) override;

 private:
  HttpRequest newRequest(const char* verb, const std::string& path, const RequestOptions& options,
                         const Configuration& configuration) const;
  void prepareHandler(const RequestOptions& options, const Configuration& configuration) const;

  const Service& _service;
  std::string _baseUrl;
  std::shared_ptr<HttpClient> _httpClient, _httpClientHandler;
};

}  // namespace Zorbel::Client
