#pragma once

#include <gtest/gtest.h>

#include <optional>
#include <random>
#include <string>

/// What a test leaves to chance, the same each time. `GTEST_RANDOM_SEED=7` brings something else, as does each round of
/// `--gtest_shuffle --gtest_repeat=100`; a failure tells which seed brings it again.
class Dice : public std::mt19937 {
 public:
  /// Each number has a chance of its own.
  void sow(int number) {
    const int given =
        GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : GTEST_FLAG_GET(random_seed);
    seed(unsigned(number + 1000 * given));
    _told.emplace(__FILE__, __LINE__, "GTEST_RANDOM_SEED=" + std::to_string(given));
  }
  size_t pick(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(*this); }

 private:
  std::optional<testing::ScopedTrace> _told;
};
