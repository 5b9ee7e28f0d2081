#pragma once

#include "engine/http/http.h"
#include "zorbel/rest/file_parameter.h"
#include "zorbel/rest/multimap.h"

namespace Zorbel::Client {

/// The parts of one request.
struct RequestOptions {
  OrderedMap<std::string, std::string> PathParameters;  ///< for the names in braces in the path
  Multimap<std::string, std::string> QueryParameters;
  Multimap<std::string, std::string> HeaderParameters;  ///< "Content-Type" also chooses the form of the body
  OrderedMap<std::string, std::string> FormParameters;
  Multimap<std::string, FileParameter> FileParameters;
  std::vector<HttpCookie> Cookies;
  View Data;  ///< the body; it has to live until the call that sends it returns
};

/// Names and values as a form sends them.
std::string formText(const OrderedMap<std::string, std::string>& form);

/// Builds an address from a base, a path with names in braces, and a query.
class WebRequestPathBuilder {
 public:
  WebRequestPathBuilder(std::string baseUrl, std::string path) : _baseUrl(std::move(baseUrl)), _path(std::move(path)) {}
  void AddPathParameters(const OrderedMap<std::string, std::string>& parameters);
  void AddQueryParameters(const Multimap<std::string, std::string>& parameters);
  std::string GetFullUri() const { return _baseUrl + _path + _query.substr(0, _query.size() - 1); }

 private:
  std::string _baseUrl, _path, _query = "?";
};

}  // namespace Zorbel::Client
