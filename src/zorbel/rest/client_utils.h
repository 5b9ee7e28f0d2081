#pragma once

#include <istream>

#include "zorbel/rest/configuration.h"
#include "zorbel/rest/multimap.h"
#include "zorbel/rest/record.h"

namespace Zorbel::Client {

/// How values become parts of an address, and which media types a request names.
struct ClientUtils {
  /// Without a configuration, moments take the round-trip form.
  static std::string ParameterToString(View value, const Configuration* configuration = nullptr);
  template <class T>
  static std::string ParameterToString(const T& value, const Configuration* configuration = nullptr) {
    return ParameterToString(viewOf(value), configuration);
  }

  /// "multi" gives a pair for each item of a list; "deepObject" one for each member of a map, as name[key]. With any
  /// other format a list is one value with commas, and a map's own keys are the names.
  static Multimap<std::string, std::string> ParameterToMultiMap(const std::string& collectionFormat,
                                                                const std::string& name, View value,
                                                                const Configuration* configuration = nullptr);
  template <class T>
  static Multimap<std::string, std::string> ParameterToMultiMap(const std::string& collectionFormat,
                                                                const std::string& name, const T& value) {
    return ParameterToMultiMap(collectionFormat, name, viewOf(value));
  }

  static Text SelectHeaderContentType(const std::vector<std::string>& contentTypes);
  static Text SelectHeaderAccept(const std::vector<std::string>& accepts);
  static bool IsJsonMime(const std::string& mime);
  static std::string SanitizeFilename(const std::string& filename);

  /// The text that a member of an enumeration has on the wire; none for one without.
  template <class T>
  static Text GetEnumMemberAttrValue(T member) {
    return static_cast<const EnumShape&>(shapeOf<T>()).wireText(member);
  }
  template <class T>
  static bool HasEnumMemberAttrValue(T member) {
    return GetEnumMemberAttrValue(member).has_value();
  }

  template <class T>
  static Text Serialize(const T& value) {
    View view = viewOf(value);
    return view.shape->isNone(view.value) ? Text() : Text(writeJson(view, false));
  }
  static std::string Base64Encode(const std::string& text);
  static std::string ReadAsBytes(std::istream& inputStream);
};

}  // namespace Zorbel::Client
