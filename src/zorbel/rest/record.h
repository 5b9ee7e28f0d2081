#pragma once

#include "zorbel/rest/json_reader.h"

namespace Zorbel::Client {

/// The two kinds of fields. One that is required is always written, and must be there when it is read, though it may be
/// none; an optional one is left out while it is none, zero or the zero identifier.
inline constexpr Presence Required = Presence::Always, Optional = Presence::WhenNotDefault;

struct ValidationResult {
  std::string message, memberName;
};

/// Whether records leave out what is none, required or not. The log-in layer switches it on for the whole process.
void omitNullMembers(bool omit);

std::string writeJson(View value, bool indented);

/// What a service sends or gets. It names its fields once, in the order of the service's own description:
///
///   struct UserTag : Record<UserTag> {
///     Uuid Id;
///     Text Tag, Company;
///     template <class F>
///     void fields(F& f) { f("id", Id, Optional), f("tag", Tag), f("company", Company); }
///   };
template <class Self>
struct Record {
  std::string ToString() const { return shapeOf<Self>().text(self()); }
  std::string ToJson() const { return writeJson(View{&shapeOf<Self>(), self()}, true); }
  /// What the service would not accept. Callers may ask; nothing else does.
  std::vector<ValidationResult> Validate() const { return {}; }

 private:
  const Self* self() const { return static_cast<const Self*>(this); }
};

/// Hands on a record that was made to be sent: `complete(UserTag{.Tag = "gold"})` throws, for its company is none.
template <class T>
T complete(T record) {
  recordShapeOf<T>().requireComplete(&record);
  return record;
}

/// The base for values that stand for one of several schemas. They write and read themselves.
class AbstractOpenAPISchema {
 public:
  /// For reading a text as one of the schemas. The first finds out whether it is this one.
  static constexpr Client::SerializerSettings SerializerSettings{.refusesUnknownMembers = true},
      AdditionalPropertiesSerializerSettings{};

  virtual ~AbstractOpenAPISchema() = default;
  virtual View ActualInstance() const = 0;
  virtual void SetActualInstance(View instance) = 0;
  virtual std::string ToJson() const = 0;
  bool IsNullable() const { return _isNullable; }
  const std::string& SchemaType() const { return _schemaType; }

 protected:
  bool _isNullable = false;
  std::string _schemaType;
};

}  // namespace Zorbel::Client
