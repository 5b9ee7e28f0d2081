#pragma once

#include <cstdint>
#include <random>

/// The one generator that all draws of the game share. Tests and the level-playing bot seed it.
class Random {
 public:
  Random() = default;
  explicit Random(uint64_t seed) : _engine(seed) {}
  void seed(uint64_t seed) { _engine.seed(seed); }
  /// One for another thread. Its draws follow from this one's seed.
  Random another() { return Random(_engine()); }
  /// At least `low`, below `high`; `low` when there is nothing in between.
  int integer(int low, int high) {
    if (high <= low) return low;
    return low + int(_engine() % uint64_t(int64_t(high) - low));
  }
  /// From `low` to `high`, both included.
  float number(float low, float high) {
    constexpr uint64_t Steps = (uint64_t(1) << 24) - 1;
    return low + (high - low) * float(_engine() & Steps) / float(Steps);
  }
  float share() { return number(0, 1); }

 private:
  std::mt19937_64 _engine{std::random_device{}()};
};

Random& gameRandom();
