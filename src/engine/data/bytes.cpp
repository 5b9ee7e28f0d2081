/*
 * Folds bytes into a 64-bit number, eight at a time, in the byte order of the machine.
 */
#include "engine/data/bytes.h"

uint64_t fingerprint(std::string_view bytes, uint64_t seed) {
  constexpr uint64_t Prime = 0x9E3779B97F4A7C15;
  uint64_t hash = seed ^ (bytes.size() * Prime);
  auto mix = [&](uint64_t word) {
    hash = (hash ^ word) * Prime;
    hash ^= hash >> 29;
  };
  size_t place = 0;
  for (; place + 8 <= bytes.size(); place += 8) {
    uint64_t word;
    std::memcpy(&word, bytes.data() + place, 8);
    mix(word);
  }
  // The remaining 0 to 7 bytes are filled up with zeros; the length in the starting value tells
  // "a" from "a" with a zero byte behind it.
  uint64_t last = 0;
  if (place < bytes.size()) std::memcpy(&last, bytes.data() + place, bytes.size() - place);
  mix(last);
  return hash ^ hash >> 32;
}
