#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/data/json.h"

/// Builds a tree from a parser's events. It refuses what would hurt whoever walks the tree later, an endless depth, and
/// a text of brackets alone, which takes thirty times its length. It takes as long for an object of a million members
/// as for a million objects of one.
class JsonBuilder {
 public:
  static constexpr size_t LargestDepth = 256;
  static constexpr size_t MostValues = 1 << 20;  ///< forty times what the game's largest tree has

  explicit JsonBuilder(Json& target) : _target(&target) {}
  size_t depth() const { return _open.size(); }

  // The events, by the names that the parser calls them.
  bool null() { return place(nullptr); }
  bool boolean(bool value) { return place(value); }
  bool number_integer(int64_t value) { return place(value); }
  bool number_unsigned(uint64_t value) { return place(value); }
  bool number_float(double value, const std::string&) { return place(value); }
  bool string(const std::string& value) { return place(value); }  // the parser writes on in its own
  bool binary(Json::binary_t&) { return false; }
  bool start_object(size_t) { return open(Json::object()); }
  bool start_array(size_t) { return open(Json::array()); }
  bool key(std::string& name);
  bool end_object() { return close(); }
  bool end_array() { return close(); }
  bool parse_error(size_t, const std::string&, const Json::exception&) { return false; }

 private:
  using Places = std::unordered_map<std::string, size_t>;
  struct Open {
    Json* container;
    std::unique_ptr<Places> places;  // of its members, once there are many
  };
  bool place(Json value) {
    put(std::move(value));
    return ++_values <= MostValues;
  }
  Json* put(Json value);
  bool open(Json container);
  bool close();

  Json* _target;  // where the next value goes; none inside a list
  std::vector<Open> _open;
  size_t _values = 0;
};
