#pragma once

#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

/// Writes plain values one after the other, for packed content.
class ByteWriter {
 public:
  template <class T>
    requires std::is_trivially_copyable_v<T>
  void write(const T& value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof(T));
  }
  void writeText(std::string_view text) {
    write(uint32_t(text.size()));
    bytes.append(text);
  }
  template <class T>
  void writeList(const std::vector<T>& list) {
    writeText({reinterpret_cast<const char*>(list.data()), list.size() * sizeof(T)});
  }
  std::string bytes;
};

/// Reads them back. Whatever does not fit into the bytes that are there throws, and reads nothing outside them.
class ByteReader {
 public:
  explicit ByteReader(std::string_view bytes) : _rest(bytes) {}

  std::string_view take(size_t count) {
    if (count > _rest.size()) throw std::runtime_error("packed content is cut short");
    std::string_view taken = _rest.substr(0, count);
    _rest.remove_prefix(count);
    return taken;
  }
  template <class T>
    requires std::is_trivially_copyable_v<T>
  T read() {
    T value;
    std::memcpy(&value, take(sizeof(T)).data(), sizeof(T));
    return value;
  }
  std::string_view readText() { return take(read<uint32_t>()); }
  template <class T>
  std::vector<T> readList() {
    std::string_view raw = readText();
    if (raw.size() % sizeof(T) != 0) throw std::runtime_error("packed list has a broken length");
    std::vector<T> list(raw.size() / sizeof(T));
    if (!raw.empty()) std::memcpy(list.data(), raw.data(), raw.size());
    return list;
  }
  bool atEnd() const { return _rest.empty(); }

 private:
  std::string_view _rest;
};

/// A quick fingerprint of bytes, to notice damage and change; no protection against malice.
uint64_t fingerprint(std::string_view bytes, uint64_t seed = 0);
