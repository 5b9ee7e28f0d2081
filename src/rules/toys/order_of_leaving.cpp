#include <algorithm>

#include "rules/toys/toy.h"

namespace {

/// The toy is a tree: its largest body, then what touches that, and so on outwards. What lies on others is one step
/// further out than all of them.
class Tree {
 public:
  explicit Tree(Toy& toy) : _toy(toy), _steps(toy.size(), NotYet) {}

  /// From the middle to each piece. Settles as well what each stands on.
  std::vector<int> steps() {
    for (;;) {
      Step next;
      int piece = -1;
      for (size_t i = 0; i < _toy.size(); ++i) {
        if (_steps[i] != NotYet) continue;
        const Step step = stepTo(int(i));
        if (step.from >= 0 && (piece < 0 || step.count < next.count)) piece = int(i), next = step;
      }
      if (piece < 0) piece = largestLeft();
      if (piece < 0) return _steps;
      _steps[size_t(piece)] = next.count;
      _toy[piece].carrier = next.from;
    }
  }

 private:
  static constexpr int NotYet = -1;
  struct Step {
    int from = -1, count = 0;
  };

  bool standsAlone(int piece) const { return _toy[piece].below.empty(); }

  Step stepTo(int piece) const {
    constexpr int OverACover = 100;  // only when there is no other way
    Step step;
    if (!standsAlone(piece)) {
      for (int below : _toy[piece].below) {
        if (_steps[size_t(below)] == NotYet) return {};
        if (_steps[size_t(below)] >= step.count) step = {below, _steps[size_t(below)] + 1};
      }
      return step;
    }
    for (size_t i = 0; i < _toy.size(); ++i) {
      if (_steps[i] == NotYet) continue;
      const int count = _steps[i] + 1 + (standsAlone(int(i)) ? 0 : OverACover);
      if ((step.from < 0 || count < step.count) && _toy.touch(piece, int(i))) step = {int(i), count};
    }
    return step;
  }

  int largestLeft() const {
    int largest = -1;
    for (size_t i = 0; i < _toy.size(); ++i) {
      if (_steps[i] != NotYet || !standsAlone(int(i))) continue;
      if (largest < 0 || _toy.pieces[i].area > _toy[largest].area) largest = int(i);
    }
    return largest;
  }

  Toy& _toy;
  std::vector<int> _steps;
};

}  // namespace

/// The outermost pieces leave first, small before large. Screws may only be blocked by what leaves before their own
/// piece: so no two pieces can ever hold each other, and nothing is left hanging in the air.
void orderPieces(Toy& toy) {
  const std::vector<int> steps = Tree(toy).steps();
  std::vector<int> order(toy.size());
  for (size_t i = 0; i < order.size(); ++i) order[i] = int(i);
  std::ranges::stable_sort(order, {}, [&](int piece) { return std::pair(-steps[size_t(piece)], toy[piece].area); });
  for (size_t i = 0; i < order.size(); ++i) toy[order[i]].order = int(i);
}
