#include "zorbel/rest/json_reader.h"

#include <optional>

#include "engine/data/json_builder.h"
#include "zorbel/rest/texts.h"

namespace Zorbel::Client {

namespace {

using Kind = Scalar::Kind;

/// Takes the parser's events to where they belong.
class Reader {
 public:
  Reader(Slot target, SerializerSettings settings) : _next(target), _settings(settings) {}

  bool null() {
    return take({Kind::Null}, [](JsonBuilder& tree) { return tree.null(); });
  }
  bool boolean(bool value) {
    return take({Kind::Flag, value}, [&](JsonBuilder& tree) { return tree.boolean(value); });
  }
  bool number_integer(int64_t value) {
    return take({Kind::Whole, value, double(value)}, [&](JsonBuilder& tree) { return tree.number_integer(value); });
  }
  bool number_unsigned(uint64_t value) {
    if (value <= uint64_t(std::numeric_limits<int64_t>::max())) return number_integer(int64_t(value));
    std::string written = std::to_string(value);
    return take({Kind::Number, 0, double(value), &written},
                [&](JsonBuilder& tree) { return tree.number_unsigned(value); });
  }
  bool number_float(double value, const std::string& written) {
    return take({Kind::Number, 0, value, &written},
                [&](JsonBuilder& tree) { return tree.number_float(value, written); });
  }
  bool string(std::string& value) {
    return take({Kind::Text, 0, 0, &value}, [&](JsonBuilder& tree) { return tree.string(value); });
  }
  bool binary(Json::binary_t&) { return false; }

  bool start_object(size_t) { return open(true); }
  bool start_array(size_t) { return open(false); }
  bool end_object() { return close(true); }
  bool end_array() { return close(false); }
  bool key(std::string& name);
  bool parse_error(size_t position, const std::string&, const Json::exception&) {
    // Not the parser's own words: they quote the text.
    throw JsonError("the text is no JSON from its byte " + std::to_string(position) + " on");
  }

 private:
  static constexpr size_t MostOpened = 100000;  // an empty record is two letters of text, and here some hundred bytes

  struct Open {
    Slot slot;            // of the list, map or record; none while its content is skipped
    size_t expected = 0;  // place on the wire of a record's next member
    uint64_t seen = 0;    // fields, by their bits
  };

  /// Where the next value goes; without a shape, nowhere.
  Slot target() {
    bool inList = !_open.empty() && _open.back().slot.shape && _open.back().slot.shape->kind == Shape::Kind::List;
    if (inList) return static_cast<const ListShape*>(_open.back().slot.shape)->append(_open.back().slot.value);
    return std::exchange(_next, {});
  }

  template <class PutIntoTree>
  bool take(const Scalar& scalar, PutIntoTree put) {
    if (_tree) return put(*_tree);
    if (Slot slot = target(); slot.shape) slot.shape->read(slot.value, scalar);
    return true;
  }
  bool open(bool object);
  bool close(bool object);

  Slot _next;
  const SerializerSettings _settings;
  std::vector<Open> _open;
  size_t _opened = 0;                // records, maps and lists so far
  std::optional<JsonBuilder> _tree;  // while a value of any kind is read
};

bool Reader::open(bool object) {
  if (_open.size() + (_tree ? _tree->depth() : 0) >= JsonBuilder::LargestDepth) {
    throw JsonError("the text is nested too deep");
  }
  if (++_opened > MostOpened) throw JsonError("the text holds more records than any service sends");
  if (!_tree) {
    Slot slot = target();
    if (slot.shape) slot = slot.shape->content(slot.value);
    if (!slot.shape || slot.shape->kind != Shape::Kind::Any) {
      bool fits =
          !slot.shape || (object ? slot.shape->kind == Shape::Kind::Map || slot.shape->kind == Shape::Kind::Record
                                 : slot.shape->kind == Shape::Kind::List);
      if (!fits)
        throw JsonError(object ? "there is an object that was not expected" : "there is a list that was not expected");
      _open.push_back({slot});
      return true;
    }
    _tree.emplace(*static_cast<Json*>(slot.value));
  }
  return object ? _tree->start_object(0) : _tree->start_array(0);
}

bool Reader::close(bool object) {
  if (_tree) {
    object ? _tree->end_object() : _tree->end_array();
    if (_tree->depth() == 0) _tree.reset();
    return true;
  }
  const Open ended = _open.back();
  _open.pop_back();
  if (!ended.slot.shape || ended.slot.shape->kind != Shape::Kind::Record) return true;
  const auto& record = static_cast<const RecordShape&>(*ended.slot.shape);
  for (size_t i = 0; i < record.fields.size(); ++i) {
    bool lacks = record.fields[i].presence == Presence::Always && !(ended.seen >> i & 1);
    if (lacks) throw JsonError("a " + record.name + " lacks its required member " + record.fields[i].wire);
  }
  return true;
}

size_t findIgnoringCase(const RecordShape& record, const std::string& name) {
  auto wire = [](const Field& field) { return lowerCase(field.wire); };
  return size_t(std::ranges::find(record.fields, lowerCase(name), wire) - record.fields.begin());
}

bool Reader::key(std::string& name) {
  if (_tree) return _tree->key(name);
  Open& open = _open.back();
  _next = {};
  if (!open.slot.shape) return true;
  if (open.slot.shape->kind == Shape::Kind::Map) {
    _next = static_cast<const MapShape*>(open.slot.shape)->member(open.slot.value, name);
    return true;
  }
  const auto& record = static_cast<const RecordShape&>(*open.slot.shape);
  size_t expected = open.expected < record.fields.size() ? record.wirePlace(open.expected) : record.fields.size();
  size_t index = record.find(name, expected);
  if (index == record.fields.size() && _settings.ignoresCase) index = findIgnoringCase(record, name);
  if (index == record.fields.size()) {
    if (_settings.refusesUnknownMembers) throw JsonError("a " + record.name + " has no member " + name);
    return true;
  }
  if (index == expected) ++open.expected;
  open.seen |= uint64_t(1) << index;
  _next = record.fields[index].in(open.slot.value);
  return true;
}

}  // namespace

void readJson(std::string_view text, Slot target, SerializerSettings settings) {
  Reader reader(target, settings);
  if (!Json::sax_parse(text, &reader)) throw JsonError("the text holds more values than any service sends");
}

}  // namespace Zorbel::Client
