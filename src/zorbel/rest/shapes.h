#pragma once

#include "engine/data/ordered_map.h"
#include "zorbel/rest/errors.h"
#include "zorbel/rest/shape.h"
#include "zorbel/rest/values.h"

// The shapes of all types that records are made of.

namespace Zorbel::Client {

/// Texts, lists, maps and records may be none, which is not the same as empty.
template <class T>
using Nullable = std::optional<T>;
using Text = Nullable<std::string>;
template <class T>
using List = Nullable<std::vector<T>>;
template <class T>
using Map = Nullable<OrderedMap<std::string, T>>;

/// The texts on the wire for the members of an enumeration, in their order. A member's own name is its text without
/// signs: WORLDWIDE is "WORLD_WIDE". A record that has an enumeration tells them in a friend of this form:
///   friend Members membersOf(KindEnum) { return {{"BIG", "VERY_SMALL"}}; }
/// An enumeration without texts goes as its number.
struct Members {
  std::vector<std::string> texts;
  int first = 0;  ///< number of the first one
};

template <class T>
const Shape& shapeOf();
/// Made in one place for each plain type, so that other files needn't compile it.
template <class T>
const Shape& plainShapeOf();

class EnumShape final : public Shape {
 public:
  explicit EnumShape(Members members) : _members(std::move(members)) {}
  void read(void* value, const Scalar& scalar) const override;
  void write(const void* value, JsonText& out) const override;
  std::string text(const void* value) const override;
  std::string parameter(const void* value, const std::string& dateForm) const override;
  bool isDefault(const void* value) const override;
  bool isEnumeration() const override { return true; }
  template <class T>
  Nullable<std::string> wireText(T member) const {
    const std::string* text = wireTextOf(&member);
    return text ? Nullable<std::string>(*text) : std::nullopt;
  }

 private:
  const std::string* wireTextOf(const void* value) const;
  Members _members;
};

/// For moments of which only the day goes over the wire, as in "2024-02-29": `View{&converter, &moment}`.
class OpenAPIDateConverter final : public Shape {
 public:
  void read(void* moment, const Scalar& scalar) const override;
  void write(const void* moment, JsonText& out) const override;
  std::string text(const void* moment) const override;
};

template <class T>
class NullableShape final : public Shape {
 public:
  NullableShape() : Shape(shapeOf<T>().kind) {}
  void read(void* value, const Scalar& scalar) const override {
    auto& nullable = *static_cast<Nullable<T>*>(value);
    if (scalar.kind == Scalar::Kind::Null) return nullable.reset();
    shapeOf<T>().read(&nullable.emplace(), scalar);
  }
  void write(const void* value, JsonText& out) const override {
    at(value) ? shapeOf<T>().write(&*at(value), out) : out.raw("null");
  }
  std::string text(const void* value) const override { return at(value) ? shapeOf<T>().text(&*at(value)) : ""; }
  std::string parameter(const void* value, const std::string& dateForm) const override {
    return at(value) ? shapeOf<T>().parameter(&*at(value), dateForm) : "";
  }
  Slot content(void* value) const override { return {&shapeOf<T>(), &static_cast<Nullable<T>*>(value)->emplace()}; }
  View content(const void* value) const override {
    return at(value) ? View{&shapeOf<T>(), &*at(value)} : View{this, value};
  }
  bool isNone(const void* value) const override { return !at(value); }
  bool isEnumeration() const override { return shapeOf<T>().isEnumeration(); }

 private:
  static const Nullable<T>& at(const void* value) { return *static_cast<const Nullable<T>*>(value); }
};

template <class T>
class VectorShape final : public ListShape {
 public:
  Slot append(void* list) const override {
    return {&shapeOf<T>(), &static_cast<std::vector<T>*>(list)->emplace_back()};
  }
  void each(const void* list, const std::function<void(View)>& call) const override {
    for (const T& item : *static_cast<const std::vector<T>*>(list)) call({&shapeOf<T>(), &item});
  }
};

template <class T>
class OrderedMapShape final : public MapShape {
 public:
  Slot member(void* map, const std::string& name) const override {
    T& member = (*static_cast<OrderedMap<std::string, T>*>(map))[name];
    member = T{};  // of two members of one name, the last counts
    return {&shapeOf<T>(), &member};
  }
  void each(const void* map, const std::function<void(const std::string&, View)>& call) const override {
    for (const auto& [name, member] : *static_cast<const OrderedMap<std::string, T>*>(map)) {
      call(name, {&shapeOf<T>(), &member});
    }
  }
};

/// Of values that write themselves.
template <class T>
class OwnShape final : public Shape {
 public:
  void write(const void* value, JsonText& out) const override { out.raw(text(value)); }
  std::string text(const void* value) const override { return static_cast<const T*>(value)->ToJson(); }
};

/// Lists a record's fields. A text's name is that on the wire in capitals, "is_offensive" as IsOffensive, unless the
/// record gives one.
class FieldLister {
 public:
  explicit FieldLister(const void* record) : _record(static_cast<const char*>(record)) {}

  template <class T>
  void operator()(const char* wire, const T& field, Presence presence = Presence::Always, const char* name = nullptr) {
    add(wire, name, presence, shapeOf<T>(), size_t(reinterpret_cast<const char*>(&field) - _record));
  }
  std::vector<Field> fields;

 private:
  void add(const char* wire, const char* name, Presence presence, const Shape& shape, size_t place);
  const char* _record;
};

template <class T>
const RecordShape& recordShapeOf() {
  static const RecordShape shape = [] {
    T record;
    FieldLister lister(&record);
    record.fields(lister);
    return RecordShape(shortName(typeid(T)), std::move(lister.fields));
  }();
  return shape;
}

namespace shapes_detail {
template <class T>
struct Container;  // of what isn't one there is no shape
template <class T>
struct Container<Nullable<T>> {
  using Shape = NullableShape<T>;
};
template <class T>
struct Container<std::vector<T>> {
  using Shape = VectorShape<T>;
};
template <class T>
struct Container<OrderedMap<std::string, T>> {
  using Shape = OrderedMapShape<T>;
};
}  // namespace shapes_detail

template <class T>
const Shape& shapeOf() {
  if constexpr (std::is_enum_v<T>) {
    static_assert(sizeof(T) == sizeof(int));
    static const EnumShape shape([] {
      if constexpr (requires { membersOf(T{}); }) return membersOf(T{});
      return Members{};
    }());
    return shape;
  } else if constexpr (HasFields<T, FieldLister>) {
    return recordShapeOf<T>();
  } else if constexpr (requires { typename shapes_detail::Container<T>::Shape; }) {
    static const typename shapes_detail::Container<T>::Shape shape;
    return shape;
  } else if constexpr (requires(const T& value) { value.ToJson(); }) {
    static const OwnShape<T> shape;
    return shape;
  } else {
    return plainShapeOf<T>();
  }
}

template <class T>
View viewOf(const T& value) {
  return {&shapeOf<T>(), &value};
}

}  // namespace Zorbel::Client
