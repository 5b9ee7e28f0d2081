#pragma once

#include "engine/http/http.h"
#include "zorbel/rest/configuration.h"
#include "zorbel/rest/file_parameter.h"
#include "zorbel/rest/json_reader.h"
#include "zorbel/rest/record.h"

namespace Zorbel::Client {

/// Writes the bodies of requests, and turns replies into what an operation expects.
class CustomJsonCodec {
 public:
  static constexpr const char* ContentType = "application/json";

  explicit CustomJsonCodec(const Configuration& configuration, SerializerSettings settings = {})
      : _configuration(configuration), _settings(settings) {}

  std::string RootElement, Namespace, DateFormat;  ///< notes for callers; the codec itself goes without

  std::string Serialize(View value) const { return writeJson(value, _settings.indents); }
  template <class T>
  std::string Serialize(const T& value) const {
    return Serialize(viewOf(value));
  }

  /// Texts are taken as they are; a body that is no JSON of the type gives an ApiException 500. No body is no value.
  template <class T>
  T Deserialize(const HttpResponse& response) const {
    if constexpr (std::is_same_v<T, Text>)
      return response.body;
    else if constexpr (std::is_same_v<T, Bytes>)
      return Bytes{response.body};
    else if constexpr (std::is_same_v<T, FileParameter> || std::is_same_v<T, Nullable<FileParameter>>)
      return file(response);
    else if constexpr (std::is_same_v<T, ByteStream>)
      return stream(response);
    else if constexpr (std::derived_from<T, AbstractOpenAPISchema>)
      return T::FromJson(response.body);
    else {
      T value{};
      read(response.body, {&shapeOf<T>(), &value});
      return value;
    }
  }

 private:
  FileParameter file(const HttpResponse& response) const;
  ByteStream stream(const HttpResponse& response) const;
  void read(const std::string& body, Slot target) const;

  const Configuration& _configuration;
  SerializerSettings _settings;
};

}  // namespace Zorbel::Client
