#include "zorbel/rest/shape.h"

#include <cxxabi.h>

#include <algorithm>

#include "zorbel/rest/errors.h"

namespace Zorbel::Client {

void Shape::read(void*, const Scalar&) const { throw JsonError("a value is of another type than expected"); }

void ListShape::write(const void* list, JsonText& out) const {
  out.open('[');
  each(list, [&](View item) { item.shape->write(item.value, out); });
  out.close(']');
}

std::string ListShape::parameter(const void* list, const std::string& dateForm) const {
  std::string joined;
  bool first = true;
  each(list, [&](View item) {
    if (!std::exchange(first, false)) joined += ',';
    joined += item.shape->parameter(item.value, dateForm);
  });
  return joined;
}

void MapShape::write(const void* map, JsonText& out) const {
  out.open('{');
  each(map, [&](const std::string& name, View member) { out.name(name), member.shape->write(member.value, out); });
  out.close('}');
}

std::string Field::parameterName() const {
  std::string result = name;
  result[0] = char(std::tolower(result[0]));
  return result;
}

RecordShape::RecordShape(std::string name, std::vector<Field> fields)
    : Shape(Kind::Record), name(std::move(name)), fields(std::move(fields)) {
  for (bool enumerations : {true, false}) {
    for (size_t i = 0; i < this->fields.size(); ++i) {
      if (this->fields[i].shape->isEnumeration() == enumerations) _wireOrder.push_back(i);
    }
  }
}

size_t RecordShape::find(const std::string& wire, size_t expected) const {
  if (expected < fields.size() && fields[expected].wire == wire) return expected;
  return size_t(std::ranges::find(fields, wire, &Field::wire) - fields.begin());
}

void RecordShape::requireComplete(const void* record) const {
  for (const Field& field : fields) {
    if (field.presence != Presence::Always || !field.shape->isNone(field.in(record).value)) continue;
    throw ArgumentError(field.parameterName() + " is a required property for " + name + " and cannot be null",
                        field.parameterName());
  }
}

void RecordShape::write(const void* record, JsonText& out) const {
  out.open('{');
  for (size_t index : _wireOrder) {
    const Field& field = fields[index];
    const void* value = field.in(record).value;
    bool leftOut = field.shape->isNone(value)
                       ? out.omitsNulls || field.presence != Presence::Always
                       : field.presence == Presence::WhenNotDefault && field.shape->isDefault(value);
    if (leftOut) continue;
    out.name(field.wire);
    field.shape->write(value, out);
  }
  out.close('}');
}

std::string RecordShape::text(const void* record) const {
  std::string text = "class " + name + " {\n";
  for (const Field& field : fields) {
    text += "  " + field.name + ": " + field.shape->text(field.in(record).value) + "\n";
  }
  return text + "}\n";
}

std::string shortName(const std::type_info& type) {
  int status = 0;
  std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
  std::string whole = status == 0 ? name.get() : type.name();
  size_t space = whole.rfind("::");
  return space == whole.npos ? whole : whole.substr(space + 2);
}

}  // namespace Zorbel::Client
