#include <algorithm>

#include "rules/toys/toy.h"

namespace {

/// The toy is a tree: its largest body, then what touches that, and so on outwards. What lies on others is one step
/// further out than all of them.
class Tree {
 public:
  explicit Tree(const Toy& toy) : _toy(toy), _steps(toy.size(), NotYet) {}

  std::vector<int> stepsFromTheMiddle() {
    for (;;) {
      int next = -1, steps = 0;
      for (size_t i = 0; i < _toy.size(); ++i) {
        if (_steps[i] != NotYet) continue;
        const int reached = stepsTo(int(i));
        if (reached != NotYet && (next < 0 || reached < steps)) next = int(i), steps = reached;
      }
      if (next < 0) next = largestLeft(), steps = 0;
      if (next < 0) return _steps;
      _steps[size_t(next)] = steps;
    }
  }

 private:
  static constexpr int NotYet = -1;

  bool standsAlone(int piece) const { return _toy[piece].below.empty(); }

  int stepsTo(int piece) const {
    constexpr int OverACover = 100;  // only when there is no other way
    int steps = NotYet;
    if (!standsAlone(piece)) {
      for (int below : _toy[piece].below) {
        if (_steps[size_t(below)] == NotYet) return NotYet;
        steps = std::max(steps, _steps[size_t(below)] + 1);
      }
      return steps;
    }
    for (size_t i = 0; i < _toy.size(); ++i) {
      if (_steps[i] == NotYet || !_toy.touch(piece, int(i))) continue;
      const int over = _steps[i] + 1 + (standsAlone(int(i)) ? 0 : OverACover);
      if (steps == NotYet || over < steps) steps = over;
    }
    return steps;
  }

  int largestLeft() const {
    int largest = -1;
    for (size_t i = 0; i < _toy.size(); ++i) {
      if (_steps[i] != NotYet || !standsAlone(int(i))) continue;
      if (largest < 0 || _toy.pieces[i].area > _toy[largest].area) largest = int(i);
    }
    return largest;
  }

  const Toy& _toy;
  std::vector<int> _steps;
};

}  // namespace

/// The outermost pieces leave first, small before large. Screws may only be blocked by what leaves before their own
/// piece: so no two pieces can ever hold each other, and nothing is left hanging in the air.
void orderPieces(Toy& toy) {
  const std::vector<int> steps = Tree(toy).stepsFromTheMiddle();
  std::vector<int> order(toy.size());
  for (size_t i = 0; i < order.size(); ++i) order[i] = int(i);
  std::ranges::stable_sort(order, {}, [&](int piece) { return std::pair(-steps[size_t(piece)], toy[piece].area); });
  for (size_t i = 0; i < order.size(); ++i) toy[order[i]].order = int(i);
}
