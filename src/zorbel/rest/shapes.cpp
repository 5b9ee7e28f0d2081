/*
 * Turns values known only by a void pointer into JSON, into texts for people and into address
 * parameters, and fills them from parsed scalars. For plain types the overloaded read, write and
 * text functions do the work; PlainShape casts the pointer to its type and forwards to them. Days
 * and enumerations have shapes of their own that share the reading helpers. A read checks its
 * scalar before it stores anything, so a value that is refused with a JsonError stays as it was.
 */
#include "zorbel/rest/shapes.h"

#include <cmath>
#include <cstring>

namespace Zorbel::Client {

namespace {

using Kind = Scalar::Kind;

// Since it never returns, readers may use a parsed value right after the check that calls it.
[[noreturn]] void refuse(const char* expected) {
  throw JsonError(std::string("there is something else where ") + expected + " was expected");
}

/// A number that is none leaves its field as it is: at zero.
template <class Whole>
void readWhole(Whole& value, const Scalar& scalar) {
  if (scalar.kind == Kind::Null) return;
  // The bounds are checked before the narrowing below: an int32_t takes 2147483647, while
  // 2147483648 is refused instead of wrapping round. A scalar of Kind::Number is refused whatever
  // its value.
  bool fits = scalar.kind == Kind::Whole && scalar.whole >= std::numeric_limits<Whole>::min() &&
              scalar.whole <= std::numeric_limits<Whole>::max();
  if (!fits) refuse("a whole number of this size");
  value = Whole(scalar.whole);
}

template <class Real>
void readReal(Real& value, const Scalar& scalar) {
  if (scalar.kind == Kind::Null) return;
  // A whole number will do as well, because its scalar carries the same value in `number`.
  if (scalar.kind != Kind::Whole && scalar.kind != Kind::Number) refuse("a number");
  value = Real(scalar.number);
}

/// The shortest text that reads as the same number, and that is no whole one for a reader who cares.
template <class Real>
std::string realText(Real value, const char* ending) {
  std::string text = fmt::format("{}", value);
  // An exponent marks a real number as well as a point does, so 3 becomes "3.0" with the ending
  // ".0", but 1e+20 stays as it is.
  return text.find_first_of(".e") == text.npos ? text + ending : text;
}

/// Identifiers, moments and decimals come as a text, or as a number that is written out.
template <class T>
void readParsed(T& value, const Scalar& scalar, const char* expected) {
  if (scalar.kind == Kind::Null) return;
  // A scalar without a text, such as a flag, takes the same way out as a text that can't be
  // parsed.
  auto parsed = scalar.text ? T::parse(*scalar.text) : std::nullopt;
  if (!parsed) refuse(expected);
  value = *parsed;
}

void read(bool& value, const Scalar& scalar) {
  if (scalar.kind == Kind::Null) return;
  if (scalar.kind != Kind::Flag) refuse("true or false");
  value = scalar.whole != 0;
}
void write(const bool& value, JsonText& out) { out.raw(value ? "true" : "false"); }
std::string text(const bool& value) { return value ? "True" : "False"; }

void read(int32_t& value, const Scalar& scalar) { readWhole(value, scalar); }
void write(const int32_t& value, JsonText& out) { out.raw(std::to_string(value)); }
std::string text(const int32_t& value) { return std::to_string(value); }

void read(int64_t& value, const Scalar& scalar) { readWhole(value, scalar); }
void write(const int64_t& value, JsonText& out) { out.raw(std::to_string(value)); }
std::string text(const int64_t& value) { return std::to_string(value); }

void read(float& value, const Scalar& scalar) { readReal(value, scalar); }
// JSON has no infinity and no NaN, so these go as null. The test must come first, as realText
// would make "inf.0" of infinity.
void write(const float& value, JsonText& out) { out.raw(std::isfinite(value) ? realText(value, ".0") : "null"); }
std::string text(const float& value) { return realText(value, ""); }

void read(double& value, const Scalar& scalar) { readReal(value, scalar); }
void write(const double& value, JsonText& out) { out.raw(std::isfinite(value) ? realText(value, ".0") : "null"); }
std::string text(const double& value) { return realText(value, ""); }

void read(std::string& value, const Scalar& scalar) {
  // The kind decides, not the pointer, since a number may carry its text too. Null is refused
  // here; a text that may be none is a Nullable, whose shape handles null before it gets here.
  if (scalar.kind != Kind::Text) refuse("a text");
  value = *scalar.text;
}
void write(const std::string& value, JsonText& out) { out.text(value); }
std::string text(const std::string& value) { return value; }

void read(Uuid& value, const Scalar& scalar) { readParsed(value, scalar, "an identifier"); }
void write(const Uuid& value, JsonText& out) { out.text(value.text()); }
std::string text(const Uuid& value) { return value.text(); }

void read(DateTime& value, const Scalar& scalar) { readParsed(value, scalar, "a moment"); }
void write(const DateTime& value, JsonText& out) { out.text(value.text()); }
std::string text(const DateTime& value) { return value.text(); }

void read(Decimal& value, const Scalar& scalar) {
  if (scalar.kind == Kind::Whole) {
    // The digits of an int64_t, with or without a minus, always parse, so the result can be used
    // unchecked. Other numbers are parsed from their written text and don't pass through a double:
    // 0.10 keeps its last zero.
    value = *Decimal::parse(std::to_string(scalar.whole));
  } else {
    readParsed(value, scalar, "a decimal number");
  }
}
void write(const Decimal& value, JsonText& out) { out.raw(value.text()); }
std::string text(const Decimal& value) { return value.text(); }

// Takes a scalar of any kind. Unlike the other plain types it stores a null instead of leaving the
// old value.
void read(Json& value, const Scalar& scalar) {
  switch (scalar.kind) {
    case Kind::Null:
      value = nullptr;
      break;
    case Kind::Flag:
      value = scalar.whole != 0;
      break;
    case Kind::Whole:
      value = scalar.whole;
      break;
    case Kind::Number:
      value = scalar.number;
      break;
    case Kind::Text:
      value = *scalar.text;
  }
}
void write(const Json& value, JsonText& out) { out.tree(value); }
std::string text(const Json& value) {
  return value.is_null() ? "" : value.is_structured() ? writeJson(value) : toText(value);
}

template <class T>
class PlainShape final : public Shape {
 public:
  PlainShape() : Shape(std::is_same_v<T, Json> ? Kind::Any : Kind::Scalar) {}
  // The qualified name is needed because the member functions hide the free ones of the same name.
  // The cast is unchecked: the pointer must lead to a T.
  void read(void* value, const Scalar& scalar) const override { Client::read(*static_cast<T*>(value), scalar); }
  void write(const void* value, JsonText& out) const override { Client::write(at(value), out); }
  std::string text(const void* value) const override { return Client::text(at(value)); }
  std::string parameter(const void* value, const std::string& dateForm) const override {
    if constexpr (std::is_same_v<T, DateTime>) return at(value).text(dateForm);
    // Addresses get small letters, while text() gives "True" and "False" for people.
    if constexpr (std::is_same_v<T, bool>) return at(value) ? "true" : "false";
    return text(value);
  }
  bool isNone(const void* value) const override {
    if constexpr (std::is_same_v<T, Json>) return at(value).is_null();
    return false;
  }
  // Compares by the type's own equality, so a Decimal of "0.00" counts as default, just like "0".
  bool isDefault(const void* value) const override { return at(value) == T{}; }

 private:
  static const T& at(const void* value) { return *static_cast<const T*>(value); }
};

}  // namespace

// The static is made on the first call and lives until the program ends, so its address may be
// kept in slots, views and fields.
template <class T>
const Shape& plainShapeOf() {
  static const PlainShape<T> shape;
  return shape;
}
// The template's body is visible in this file alone, so a new plain type needs a line here, or its
// users won't link.
template const Shape& plainShapeOf<bool>();
template const Shape& plainShapeOf<int32_t>();
template const Shape& plainShapeOf<int64_t>();
template const Shape& plainShapeOf<float>();
template const Shape& plainShapeOf<double>();
template const Shape& plainShapeOf<std::string>();
template const Shape& plainShapeOf<Uuid>();
template const Shape& plainShapeOf<DateTime>();
template const Shape& plainShapeOf<Decimal>();
template const Shape& plainShapeOf<Json>();

// --- days ---

void OpenAPIDateConverter::read(void* moment, const Scalar& scalar) const {
  if (scalar.kind == Scalar::Kind::Null) return;
  DateTime day;
  readParsed(day, scalar, "a day");
  // The parser takes a time as well, so the day is written again and compared: "2024-02-29T10:00"
  // gives "2024-02-29", which differs, and is refused. The text can't be null here, or readParsed
  // would have thrown.
  if (text(&day) != *scalar.text) refuse("a day");
  *static_cast<DateTime*>(moment) = day;
}
void OpenAPIDateConverter::write(const void* moment, JsonText& out) const { out.text(text(moment)); }
std::string OpenAPIDateConverter::text(const void* moment) const {
  return static_cast<const DateTime*>(moment)->text("yyyy-MM-dd");
}

// --- enumerations ---

namespace {

// Needs a value of the size of an int, which shapeOf() asserts for each enumeration.
int numberOf(const void* value) {
  int number;  // no member's own type is known here
  std::memcpy(&number, value, sizeof number);
  return number;
}

}  // namespace

const std::string* EnumShape::wireTextOf(const void* value) const {
  // A number below the first wraps to a huge index, so the one comparison below covers both ends.
  // With first = 1 and two texts, 2 gives index 1, while 0 gives -1, which becomes huge, and so
  // null.
  size_t index = size_t(numberOf(value) - _members.first);
  return index < _members.texts.size() ? &_members.texts[index] : nullptr;
}

void EnumShape::read(void* value, const Scalar& scalar) const {
  if (scalar.kind == Scalar::Kind::Null) return;
  int number = 0;
  if (_members.texts.empty()) {
    readWhole(number, scalar);
  } else {
    // A scalar that isn't a text counts as not found. Otherwise the place in the list gives the
    // number: with first = 1, the second text reads as 2.
    auto found =
        scalar.kind == Scalar::Kind::Text ? std::ranges::find(_members.texts, *scalar.text) : _members.texts.end();
    if (found == _members.texts.end()) refuse("one of a few texts");
    number = int(found - _members.texts.begin()) + _members.first;
  }
  std::memcpy(value, &number, sizeof number);
}

void EnumShape::write(const void* value, JsonText& out) const {
  const std::string* text = wireTextOf(value);
  // A member without a text goes as its bare number, without quotes.
  text ? out.text(*text) : out.raw(std::to_string(numberOf(value)));
}

std::string EnumShape::parameter(const void* value, const std::string&) const {
  const std::string* wire = wireTextOf(value);
  // An address gets the wire text with its signs, "VERY_SMALL", where text() would give
  // "VERYSMALL".
  return wire ? *wire : text(value);
}

std::string EnumShape::text(const void* value) const {
  const std::string* wire = wireTextOf(value);
  // The prefix appears only if the enumeration has no texts at all: 3 is then "NUMBER_3". A number
  // outside a list of texts is shown as "3".
  if (!wire) return (_members.texts.empty() ? "NUMBER_" : "") + std::to_string(numberOf(value));
  std::string name = *wire;
  std::erase_if(name, [](unsigned char c) { return !std::isalnum(c); });
  return name;
}

// Zero is the default even if the first member has another number; with first = 1 no listed member
// is a default.
bool EnumShape::isDefault(const void* value) const { return numberOf(value) == 0; }

// --- the fields of a record ---

void FieldLister::add(const char* wire, const char* name, Presence presence, const Shape& shape, size_t place) {
  std::string shown = name ? name : "";
  for (const char* letter = wire; !name && *letter; ++letter) {
    // The test for the first letter must stand first, as it keeps letter[-1] from reading before
    // the text. In "is_offensive" the i and the o begin words, which gives "IsOffensive". A given
    // name ends the loop before its first step.
    bool begins = letter == wire || letter[-1] == '_';
    if (*letter != '_') shown += begins ? char(std::toupper(*letter)) : *letter;
  }
  // Only the address of the shape is kept, so the shape must outlive the field.
  fields.push_back({wire, shown, presence, &shape, place});
}

}  // namespace Zorbel::Client
