#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/data/fields.h"
#include "zorbel/rest/json_text.h"

namespace Zorbel::Client {

class Shape;

/// A place for a value, and one to look at, whose type only the shape knows.
struct Slot {
  const Shape* shape = nullptr;
  void* value = nullptr;
};
struct View {
  const Shape* shape = nullptr;
  const void* value = nullptr;
};

/// A value without others inside, as a parser meets it.
struct Scalar {
  enum class Kind { Null, Flag, Whole, Number, Text } kind;
  int64_t whole = 0;                  ///< a flag is 0 or 1
  double number = 0;                  ///< of a whole one, too
  const std::string* text = nullptr;  ///< a text, or a number as it was written
};

/// What all values of one type have in common on the wire and in texts. There is one for each type, made when it is
/// first asked for by `shapeOf<T>()`; whoever reads, writes or shows values needs no templates.
class Shape {
 public:
  enum class Kind { Scalar, List, Map, Record, Any };

  explicit Shape(Kind kind = Kind::Scalar) : kind(kind) {}
  virtual ~Shape() = default;
  const Kind kind;

  virtual void read(void* value, const Scalar& scalar) const;  ///< throws a JsonError when it is of another type
  virtual void write(const void* value, JsonText& out) const = 0;
  virtual std::string text(const void* value) const = 0;  ///< as people read it
  /// As it stands in an address; moments in this form.
  virtual std::string parameter(const void* value, const std::string& /*dateForm*/) const { return text(value); }

  virtual Slot content(void* value) const { return {this, value}; }  ///< makes room in one that may be none
  virtual View content(const void* value) const { return {this, value}; }
  virtual bool isNone(const void*) const { return false; }
  virtual bool isDefault(const void* value) const { return isNone(value); }
  virtual bool isEnumeration() const { return false; }
};

class ListShape : public Shape {
 public:
  ListShape() : Shape(Kind::List) {}
  virtual Slot append(void* list) const = 0;
  virtual void each(const void* list, const std::function<void(View)>& call) const = 0;

  void write(const void* list, JsonText& out) const override;
  std::string text(const void*) const override { return "List"; }
  std::string parameter(const void* list, const std::string& dateForm) const override;
};

class MapShape : public Shape {
 public:
  MapShape() : Shape(Kind::Map) {}
  virtual Slot member(void* map, const std::string& name) const = 0;
  virtual void each(const void* map, const std::function<void(const std::string&, View)>& call) const = 0;

  void write(const void* map, JsonText& out) const override;
  std::string text(const void*) const override { return "Map"; }
};

/// One field of a record: its name on the wire and in texts, when it is written, and where in the record it lies.
struct Field {
  std::string wire, name;
  Presence presence;
  const Shape* shape;
  size_t place;

  Slot in(void* record) const { return {shape, static_cast<char*>(record) + place}; }
  View in(const void* record) const { return {shape, static_cast<const char*>(record) + place}; }
  std::string parameterName() const;  ///< the name with a small first letter
};

class RecordShape : public Shape {
 public:
  RecordShape(std::string name, std::vector<Field> fields);
  const std::string name;
  const std::vector<Field> fields;

  /// The place of a field by its name on the wire, most likely the expected one; the number of fields when there is
  /// none.
  size_t find(const std::string& wire, size_t expected) const;
  /// Throws for the first required value that is none.
  void requireComplete(const void* record) const;

  void write(const void* record, JsonText& out) const override;
  std::string text(const void* record) const override;
  size_t wirePlace(size_t index) const { return _wireOrder[index]; }

 private:
  std::vector<size_t> _wireOrder;  // enumerations stand first on the wire
};

/// A class's own name, without the spaces that it lies in.
std::string shortName(const std::type_info& type);

}  // namespace Zorbel::Client
