#pragma once

#include <algorithm>
#include <vector>

/// What one ball scores. All bumpers fill together: some hits fill them, the next one pays more and closes them.
class PinballTurn {
 public:
  enum class Bumpers { Filling, Full, Closed };
  struct Hit {
    int points = 0;
    bool isMax = false;      ///< the one on full bumpers
    bool isUpgrade = false;  ///< it has filled them
  };

  PinballTurn() = default;
  PinballTurn(int hitsToFill, std::vector<int> scores) : _hitsToFill(hitsToFill), _scores(std::move(scores)) {}

  /// Of a hit at this moment.
  int points(int bet) const {
    const size_t level = bumpers == Bumpers::Filling ? 0 : 1;
    return level < _scores.size() ? _scores[level] * bet : 0;
  }
  Hit hit(int bet) {
    Hit hit{points(bet), bumpers == Bumpers::Full, false};
    ++hits;
    if (bumpers != Bumpers::Filling) {
      bumpers = Bumpers::Closed;
    } else if (hits >= _hitsToFill) {
      bumpers = Bumpers::Full;
      hit.isUpgrade = true;
    }
    return hit;
  }

  void reset() { hits = 0, bumpers = Bumpers::Filling; }

  /// What the ball brings in a hole. Nobody scores more than twenty times his bet by staying up for long.
  static int score(int points, int bet, int ratio) {
    constexpr int Most = 20;
    const int base = std::max(points, 1);
    return (base > Most * bet ? bet : base) * ratio;
  }

  int hits = 0;
  Bumpers bumpers = Bumpers::Filling;

 private:
  int _hitsToFill = 1;
  std::vector<int> _scores;
};
