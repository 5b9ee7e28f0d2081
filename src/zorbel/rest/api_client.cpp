#include "zorbel/rest/api_client.h"

#include <algorithm>

#include "engine/ciphers/ciphers.h"
#include "zorbel/rest/client_utils.h"
#include "zorbel/rest/texts.h"

namespace Zorbel::Client {

namespace {

/// These tell of a body, which brings its own.
bool belongsToBody(const std::string& name) {
  const std::string header = lowerCase(name);
  return header.starts_with("content-") || header == "allow" || header == "expires" || header == "last-modified";
}

struct Body {
  std::string type, content;
};

/// A text inside a quoted header value.
std::string quoted(const std::string& text) {
  std::string result = "\"";
  for (char c : text) result += c == '"' || c == '\r' || c == '\n' ? percentEncode({&c, 1}) : std::string(1, c);
  return result + "\"";
}

Body multipartBody(const RequestOptions& options) {
  std::string boundary = makeUuid();
  std::ranges::transform(boundary, boundary.begin(), [](unsigned char c) { return char(std::toupper(c)); });
  boundary.insert(0, 9, '-');
  Body body{"multipart/form-data; boundary=" + boundary, ""};
  auto add = [&](const std::string& disposition, const std::string& type, const std::string& content) {
    body.content += "--" + boundary + "\r\nContent-Type: " + type + "\r\nContent-Disposition: form-data; " +
                    disposition + "\r\n\r\n" + content + "\r\n";
  };
  for (const auto& [name, value] : options.FormParameters) {
    add("name=" + quoted(name), "text/plain; charset=utf-8", value);
  }
  for (const auto& [name, files] : options.FileParameters) {
    for (const FileParameter& file : files) {
      if (file.ContentType.find_first_of("\r\n") != std::string::npos) {
        throw ArgumentError("a file's type holds a broken line", "ContentType");
      }
      add("name=" + quoted(name) + "; filename=" + quoted(file.Name), file.ContentType, file.Content);
    }
  }
  body.content += "--" + boundary + "--\r\n";
  return body;
}

std::optional<Body> bodyOf(const RequestOptions& options, SerializerSettings settings) {
  const auto* types = options.HeaderParameters.TryGetValue("Content-Type");
  const std::string type = types ? types->front() : "";
  if (type == "multipart/form-data") return multipartBody(options);
  if (type == "application/x-www-form-urlencoded") return Body{type, formText(options.FormParameters)};
  if (!options.Data.shape || options.Data.shape->isNone(options.Data.value)) return {};
  const View data = options.Data.shape->content(options.Data.value);
  if (data.shape == &shapeOf<FileParameter>()) {
    return Body{type.empty() ? "application/octet-stream" : type,
                static_cast<const FileParameter*>(data.value)->Content};
  }
  return Body{"application/json; charset=utf-8", writeJson(data, settings.indents)};
}

/// Says that a time limit ended a request; whatever else ended it goes on as it is.
[[noreturn]] void explain(const HttpError& problem, const HttpRequest& request, double timeout) {
  if (problem.kind != HttpError::Kind::TimeOut || timeout <= 0) throw;
  std::throw_with_nested(
      HttpError(problem.kind, fmt::format("[{}] {} was timeout.", request.method, withoutQuery(request.address))));
}

void fill(IApiResponse& reply, const HttpResponse& response, const Configuration& configuration,
          struct SerializerSettings settings, bool withCookies) {
  if (response.status >= 200 && response.status < 300) {
    reply.Decode(CustomJsonCodec(configuration, settings), response);
  }
  reply.StatusCode = response.status;
  reply.ErrorText = response.reason;
  reply.RawContent = response.body;
  Multimap<std::string, std::string> headers(isSameHeader);
  for (const auto& [name, value] : response.headers) headers.Add(name, value);
  for (const auto& [name, values] : headers) reply.Headers.Add(name, fmt::format("{}", fmt::join(values, ",")));
  if (withCookies) reply.Cookies = response.cookies;
}

}  // namespace

ApiClient::ApiClient(const Service& service, const Text& basePath)
    : ApiClient(service, std::make_shared<HttpClient>(), basePath) {
  _httpClientHandler = _httpClient;
}

ApiClient::ApiClient(const Service& service, std::shared_ptr<HttpClient> client, const Text& basePath,
                     std::shared_ptr<HttpClient> handler)
    : _service(service),
      _baseUrl((basePath ? basePath : service.globalConfiguration()->BasePath).value_or("")),
      _httpClient(std::move(client)),
      _httpClientHandler(std::move(handler)) {
  if (!_httpClient) throw ArgumentError("client cannot be null", "client");
  if (_baseUrl.empty()) throw ArgumentError("basePath cannot be empty", "basePath");
}

HttpRequest ApiClient::newRequest(const char* verb, const std::string& path, const RequestOptions& options,
                                  const Configuration& configuration) const {
  _service.requireAddress(_baseUrl);
  WebRequestPathBuilder address(_baseUrl, path);
  address.AddPathParameters(options.PathParameters);
  address.AddQueryParameters(options.QueryParameters);
  HttpRequest request{.method = verb, .address = address.GetFullUri(), .bytesAtMost = configuration.LargestReply};
  if (configuration.Timeout > 0) request.secondsAtMost = configuration.Timeout;

  if (configuration.UserAgent) request.headers.emplace_back("User-Agent", *configuration.UserAgent);
  for (const auto& [name, value] : configuration.DefaultHeaders) {
    if (belongsToBody(name) || !isSoundHeader(name, value)) {
      throw InvalidOperation("The default header \"" + name + "\" can't be sent with a request.");
    }
    request.headers.emplace_back(name, value);
  }
  for (const auto& [name, values] : options.HeaderParameters) {
    for (const std::string& value : values) {
      if (!belongsToBody(name)) request.headers.emplace_back(name, value);
    }
  }
  if (auto body = bodyOf(options, SerializerSettings)) {
    request.headers.emplace_back("Content-Type", body->type);
    request.body = std::move(body->content);
  }
  return request;
}

void ApiClient::prepareHandler(const RequestOptions& options, const Configuration& configuration) const {
  auto handler = [&](const char* what) -> HttpClient& {
    if (_httpClientHandler) return *_httpClientHandler;
    throw InvalidOperation(std::string(what) +
                           " not supported when the client is explicitly created without an HttpClientHandler, use the "
                           "proper constructor.");
  };
  if (configuration.Proxy) handler("Configuration `Proxy`").setProxy(*configuration.Proxy);
  if (const auto& pair = configuration.ClientCertificates) {
    handler("Configuration `ClientCertificates`").setCertificate(pair->certificate, pair->key);
  }
  for (const HttpCookie& cookie : options.Cookies) handler("Request property `CookieContainer`").addCookie(cookie);
}

namespace {

/// Under a policy that somebody set, the last failure comes as a reply. Its status says that there was no answer, so
/// that nobody takes it for a success.
Task<HttpResponse> sendUnderPolicy(const RetryConfiguration::Send& send) {
  Task<HttpResponse> outcome = RetryConfiguration::AsyncRetryPolicy(send), reply;
  outcome.onFinished([outcome, reply] {
    try {
      reply.set(outcome.get());
    } catch (const std::exception& problem) {
      reply.set({.status = 503, .reason = problem.what(), .headers = {}, .cookies = {}, .body = {}});
    }
  });
  return reply;
}

}  // namespace

void ApiClient::Exec(const char* verb, Path path, Parts options, Settings given, IApiResponse& reply) {
  const IReadableConfiguration configuration = given ? given : _service.globalConfiguration();
  HttpRequest request = newRequest(verb, path, options, *configuration);
  prepareHandler(options, *configuration);
  try {
    const HttpResponse response = RetryConfiguration::AsyncRetryPolicy
                                      ? sendUnderPolicy([&] { return _httpClient->send(request); }).wait()
                                      : _httpClient->exchange(request);
    fill(reply, response, *configuration, SerializerSettings, _httpClientHandler != nullptr);
  } catch (const HttpError& problem) {
    explain(problem, request, configuration->Timeout);
  }
}

Task<void> ApiClient::ExecAsync(const char* verb, Path path, Parts options, Settings given,
                                std::shared_ptr<IApiResponse> reply, const HttpCancel& cancel) {
  const IReadableConfiguration configuration = given ? given : _service.globalConfiguration();
  HttpRequest request = newRequest(verb, path, options, *configuration);
  request.cancel = cancel;
  Task<void> done;
  try {
    prepareHandler(options, *configuration);
  } catch (...) {
    done.fail(std::current_exception());
    return done;
  }
  auto send = [client = _httpClient, request] { return client->send(request); };
  Task<HttpResponse> answer = RetryConfiguration::AsyncRetryPolicy ? sendUnderPolicy(send) : send();
  answer.onFinished([=, settings = SerializerSettings, withCookies = _httpClientHandler != nullptr] {
    try {
      try {
        fill(*reply, answer.get(), *configuration, settings, withCookies);
      } catch (const HttpError& problem) {
        explain(problem, request, configuration->Timeout);
      }
      done.set();
    } catch (...) {
      done.fail(std::current_exception());
    }
  });
  return done;
}

}  // namespace Zorbel::Client
