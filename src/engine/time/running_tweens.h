#pragma once

// What runs behind the handles of tween.h; only the sources beside this file look in here.

#include <algorithm>
#include <deque>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

#include "engine/object/who.h"
#include "engine/time/tween.h"

/// What few tweens have, kept out of the way of the many.
struct TweenExtras {
  std::function<float(float)> ease;
  std::shared_ptr<const Curve> curve;
  std::function<glm::vec4(const glm::vec4& start, const glm::vec4& end, float share)> path;
  std::function<void()> onStart, onStep, onComplete;
  Ref<Referable> owner;
  bool owned = false;
};

struct TweenData {
  uint64_t id = 0;
  Ref<Referable> target;
  const Property* property = nullptr;  // none: only the callbacks count
  Ease ease = DefaultEase;
  glm::vec4 start{0}, end{0}, last{0};
  double duration = 0, delay = 0, elapsed = 0;
  uint64_t addedInFrame = 0;
  int loops = 1;
  Repeat repeat = Repeat::FromStart;
  bool begun = false, fromGiven = false, isRelative = false, isAdditive = false;
  bool unscaled = false, paused = false, ended = false, completing = false;
  std::unique_ptr<TweenExtras> extras;

  TweenExtras& more() {
    if (!extras) extras = std::make_unique<TweenExtras>();
    return *extras;
  }
  Whose who(const char* what) const { return {what, target || !extras ? target : extras->owner}; }
  double length() const {
    return loops == Forever ? std::numeric_limits<double>::infinity() : delay + duration * loops;
  }
  bool isOver() const { return ended || (property && !target) || (extras && extras->owned && !extras->owner); }

  glm::vec4 read() const { return property && target ? property->read(*target.get()) : glm::vec4(0); }
  void write(const glm::vec4& value);

  void begin();
  float eased(float share) const;
  void show(double time);
  /// Shows the state `time` seconds after it was begun, its delay included. True when that is its end.
  bool advanceTo(double time);
  void finish();
};

struct SequenceData;

struct SequenceStep {
  double at = 0;
  std::optional<TweenData> tween;
  std::shared_ptr<SequenceData> inner;
  std::function<void()> call;
  bool done = false;

  double length() const;
};

struct SequenceData {
  uint64_t id = 0;
  Ref<Referable> owner;
  bool owned = false;
  std::vector<std::unique_ptr<SequenceStep>> steps;  // by their start, then as added; they stay where they are
  double length = 0, lastStart = 0, delay = 0;
  double elapsed = 0, time = 0;  // since it was begun; and in the current run
  uint64_t addedInFrame = 0;
  int loops = 1, run = 0;
  Repeat repeat = Repeat::FromStart;
  bool unscaled = false, paused = false, ended = false;
  std::function<void()> onComplete, onEnd;

  Whose who(const char* what) const { return {what, owner}; }
  bool isOver() const { return ended || (owned && !owner); }
  double wholeLength() const {
    return loops == Forever ? std::numeric_limits<double>::infinity() : delay + length * loops;
  }

  void add(double at, SequenceStep step);
  void showStep(SequenceStep& step, double now);

  /// Goes through every start and end between the last moment and `target`, in the order of time, so that one long
  /// frame tells the same story as many short ones.
  void runTo(double target);

  void showBackwards(double now);
  /// Back to the start of a run, with all that it drives.
  void rewind();

  /// Shows the state `total` seconds after it was begun, its delay included. True when that is its end.
  bool advanceTo(double total);
  void finish();
  void end();
};

struct Motions {
  std::vector<TweenData> tweens;    // by id, so oldest first
  std::deque<TweenData> newTweens;  // those that callbacks have started: they wait here, so that nothing moves
  std::vector<std::shared_ptr<SequenceData>> sequences;
  uint64_t lastId = 0;
  bool running = false;
};

Motions& motions();

/// While it lives, callbacks may start and clear what they like.
class TweensRun {
 public:
  ~TweensRun() {
    Motions& all = motions();
    all.running = _outer;
    if (_outer) return;
    std::move(all.newTweens.begin(), all.newTweens.end(), std::back_inserter(all.tweens));
    all.newTweens.clear();
  }

 private:
  bool _outer = std::exchange(motions().running, true);
};

template <class List>
auto* findById(List& list, uint64_t id) {
  auto idOf = [](const auto& entry) {
    if constexpr (requires { entry->id; })
      return entry->id;
    else
      return entry.id;
  };
  auto found = std::lower_bound(list.begin(), list.end(), id, [&](const auto& e, uint64_t id) { return idOf(e) < id; });
  return found != list.end() && idOf(*found) == id ? &*found : nullptr;
}

TweenData* findTween(uint64_t id);
SequenceData* findSequence(uint64_t id);
Tween addTween(TweenData data);
