#pragma once

#include <typeinfo>

#include "engine/http/http.h"
#include "zorbel/rest/custom_json_codec.h"
#include "zorbel/rest/multimap.h"

namespace Zorbel::Client {

/// What came back of a request, whatever type its body has.
class IApiResponse {
 public:
  IApiResponse() = default;
  IApiResponse(const IApiResponse&) = default;
  IApiResponse& operator=(const IApiResponse&) = default;
  IApiResponse(IApiResponse&&) = default;  // bodies may be large
  IApiResponse& operator=(IApiResponse&&) = default;
  virtual ~IApiResponse() = default;
  virtual const std::type_info& ResponseType() const = 0;
  virtual View Content() const = 0;
  virtual void Decode(const CustomJsonCodec& codec, const HttpResponse& reply) = 0;

  int StatusCode = 0;
  Multimap<std::string, std::string> Headers{isSameHeader};  ///< found in any letters
  Text ErrorText;                                            ///< the reply's reason phrase
  std::vector<HttpCookie> Cookies;
  Text RawContent;
};

template <class T>
class ApiResponse final : public IApiResponse {
 public:
  ApiResponse() = default;
  ApiResponse(int statusCode, Multimap<std::string, std::string> headers, T data, Text rawContent = {})
      : ApiResponse(statusCode, std::move(data), std::move(rawContent)) {
    Headers = std::move(headers);
  }
  ApiResponse(int statusCode, T data, Text rawContent = {}) : Data(std::move(data)) {
    StatusCode = statusCode;
    RawContent = std::move(rawContent);
  }
  const std::type_info& ResponseType() const override { return typeid(T); }
  View Content() const override { return viewOf(Data); }
  void Decode(const CustomJsonCodec& codec, const HttpResponse& reply) override { Data = codec.Deserialize<T>(reply); }

  T Data{};
};

/// The error of every call: the status of the reply, 400 for a missing argument, 500 for a body that can't be read.
class ApiException : public std::runtime_error {
 public:
  explicit ApiException(int errorCode = 0, const std::string& message = "", Text errorContent = {},
                        Multimap<std::string, std::string> headers = {})
      : std::runtime_error(message),
        ErrorCode(errorCode),
        ErrorContent(std::move(errorContent)),
        Headers(std::move(headers)) {}

  /// The token that came with the call has ended, or the service takes it no more.
  bool RefusesToken() const { return ErrorCode == 401; }

  int ErrorCode;
  Text ErrorContent;  ///< the reply's body
  Multimap<std::string, std::string> Headers;
};

}  // namespace Zorbel::Client
