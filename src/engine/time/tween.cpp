#include "engine/time/tween.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <limits>
#include <optional>
#include <vector>

#include "engine/log/log.h"
#include "engine/object/who.h"
#include "engine/time/clock.h"

namespace {

constexpr double Rounding = 1e-9;  // sums of frames must not miss their moment by a hair

/// What few tweens have, kept out of the way of the many.
struct Extras {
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
  std::unique_ptr<Extras> extras;

  Extras& more() {
    if (!extras) extras = std::make_unique<Extras>();
    return *extras;
  }
  Whose who(const char* what) const { return {what, target || !extras ? target : extras->owner}; }
  double length() const {
    return loops == Forever ? std::numeric_limits<double>::infinity() : delay + duration * loops;
  }
  bool isOver() const { return ended || (property && !target) || (extras && extras->owned && !extras->owner); }

  glm::vec4 read() const { return property && target ? property->read(*target.get()) : glm::vec4(0); }
  void write(const glm::vec4& value) {
    Referable* living = target.get();
    if (!property || !living) return;
    property->write(*living, isAdditive ? property->read(*living) + value - last : value);
    last = value;
  }

  void begin() {
    begun = true;
    if (!fromGiven) start = read();
    if (isRelative) end += start;
    last = start;
    if (extras && extras->onStart) guarded(who("tween's start"), extras->onStart);
  }

  float eased(float share) const {
    if (extras && extras->curve) return extras->curve->at(share);
    if (extras && extras->ease) return extras->ease(share);
    return ease(share);
  }

  void show(double time) {
    double runs = duration > 0 ? time / duration : loops;
    if (loops != Forever) runs = std::min(runs, double(loops));
    double whole = std::floor(runs);
    double share = runs - whole;
    if (runs > 0 && share == 0) share = 1, whole -= 1;  // the end of a run, not the start of the next
    if (repeat == Repeat::BackAndForth && std::fmod(whole, 2) >= 1) share = 1 - share;
    float way = eased(float(share));
    write(extras && extras->path ? extras->path(start, end, way) : start + (end - start) * way);
    if (extras && extras->onStep) guarded(who("tween's step"), extras->onStep);
  }

  /// Shows the state `time` seconds after it was begun, its delay included. True when that is its end.
  bool advanceTo(double time) {
    elapsed = time;
    if (time + Rounding < delay) return false;
    if (!begun) begin();
    if (ended) return true;
    bool atEnd = time + Rounding >= length();
    show(atEnd ? duration * loops : std::max(0.0, time - delay));  // a hair too early it would show its end
    return atEnd;
  }
  void finish() {
    ended = true;
    if (extras && extras->onComplete) guarded(who("tween's end"), std::exchange(extras->onComplete, {}));
  }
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

  void add(double at, SequenceStep step) {
    step.at = at;
    length = std::max(length, at + step.length());
    auto place = std::upper_bound(steps.begin(), steps.end(), at, [](double at, const auto& s) { return at < s->at; });
    steps.insert(place, std::make_unique<SequenceStep>(std::move(step)));
  }

  void showStep(SequenceStep& step, double now) {
    bool finished = true;
    if (step.tween) {
      finished = step.tween->advanceTo(now - step.at);
      const auto& extras = step.tween->extras;
      if (finished && extras && extras->onComplete) guarded(step.tween->who("tween's end"), extras->onComplete);
    } else if (step.inner) {
      finished = step.inner->advanceTo(now - step.at) || step.inner->isOver();
    } else if (step.call) {
      guarded(who("sequence's call"), step.call);
    }
    step.done = finished;
  }

  /// Goes through every start and end between the last moment and `target`, in the order of time, so that one long
  /// frame tells the same story as many short ones.
  void runTo(double target) {
    while (!isOver()) {
      double next = target;
      for (const auto& step : steps) {
        if (step->done) continue;
        double event = step->at > time ? step->at : step->at + step->length();
        next = std::min(next, std::max(event, time));
      }
      bool atTarget = next + Rounding >= target;
      time = atTarget ? target : next;
      for (size_t i = 0; i < steps.size() && !isOver(); ++i) {
        if (!steps[i]->done && steps[i]->at <= time + Rounding) showStep(*steps[i], time);  // which may add others
      }
      if (atTarget) return;
    }
  }

  void showBackwards(double now) {
    for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
      if ((*step)->tween) (*step)->tween->show(std::clamp(length - now - (*step)->at, 0.0, (*step)->length()));
    }
  }

  /// Back to the start of a run, with all that it drives.
  void rewind() {
    time = 0;
    for (auto& step : steps) {
      step->done = false;
      if (!step->inner) continue;
      step->inner->run = 0;
      step->inner->ended = false;
      step->inner->rewind();
    }
  }

  /// Shows the state `total` seconds after it was begun, its delay included. True when that is its end.
  bool advanceTo(double total) {
    elapsed = total;
    total -= delay;
    if (total < 0) return false;
    while (!isOver()) {
      double inRun = total - run * length;
      bool backwards = repeat == Repeat::BackAndForth && run % 2 == 1;
      double reached = std::min(inRun, length);
      if (backwards) {
        showBackwards(reached);
      } else {
        runTo(reached);
      }
      if (isOver() || inRun + Rounding < length) return false;
      if (loops != Forever && run + 1 >= loops) return finish(), true;
      ++run;
      rewind();
      if (length <= 0 && loops == Forever) return false;
    }
    return false;
  }
  void finish() {
    if (onComplete) guarded(who("sequence's end"), std::exchange(onComplete, {}));
    end();
  }
  void end() {
    ended = true;
    if (onEnd) guarded(who("sequence's release"), std::exchange(onEnd, {}));
  }
};

double SequenceStep::length() const { return tween ? tween->length() : inner ? inner->wholeLength() : 0; }

struct Motions {
  std::vector<TweenData> tweens;    // by id, so oldest first
  std::deque<TweenData> newTweens;  // those that callbacks have started: they wait here, so that nothing moves
  std::vector<std::shared_ptr<SequenceData>> sequences;
  uint64_t lastId = 0;
  bool running = false;
};

Motions& motions() {
  static Motions motions;
  return motions;
}

/// While it lives, callbacks may start and clear what they like.
class Running {
 public:
  ~Running() {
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

TweenData* findTween(uint64_t id) {
  if (TweenData* found = findById(motions().tweens, id)) return found;
  return findById(motions().newTweens, id);
}

SequenceData* findSequence(uint64_t id) {
  auto* found = findById(motions().sequences, id);
  return found ? found->get() : nullptr;
}

Tween addTween(TweenData data) {
  Motions& all = motions();
  data.id = ++all.lastId;
  data.addedInFrame = gameClock().frame();
  all.running ? all.newTweens.push_back(std::move(data)) : all.tweens.push_back(std::move(data));
  return Tween(all.lastId);
}

double frameTimeFor(bool unscaled) { return unscaled ? gameClock().unscaledFrameTime() : gameClock().frameTime(); }

}  // namespace

void runTweens() {
  Motions& all = motions();
  const uint64_t frame = gameClock().frame();
  {
    Running running;
    for (TweenData& tween : all.tweens) {
      if (tween.isOver()) tween.ended = true;
      if (tween.ended || tween.paused || tween.addedInFrame == frame) continue;
      if (tween.advanceTo(tween.elapsed + frameTimeFor(tween.unscaled)) && !tween.ended) tween.finish();
    }
  }
  std::erase_if(all.tweens, [](const TweenData& tween) { return tween.ended; });

  for (size_t i = 0, count = all.sequences.size(); i < count && i < all.sequences.size(); ++i) {
    auto sequence = all.sequences[i];
    if (!sequence->ended && sequence->isOver()) sequence->end();
    if (sequence->ended || sequence->paused || sequence->addedInFrame == frame) continue;
    sequence->advanceTo(sequence->elapsed + frameTimeFor(sequence->unscaled));
  }
  std::erase_if(all.sequences, [](const auto& sequence) { return sequence->ended; });
}

void clearTweens() {
  for (TweenData& tween : motions().tweens) tween.ended = true;
  for (TweenData& tween : motions().newTweens) tween.ended = true;
  if (!motions().running) motions().tweens.clear();
  for (auto& sequence : std::exchange(motions().sequences, {})) sequence->end();
}

size_t countTweens() {
  auto running = [](const auto& list) {
    return std::count_if(list.begin(), list.end(), [](const auto& entry) {
      if constexpr (requires { entry->isOver(); })
        return !entry->isOver();
      else
        return !entry.isOver();
    });
  };
  return running(motions().tweens) + running(motions().newTweens) + running(motions().sequences);
}

void killTweens(const Ref<Referable>& target) {
  auto kill = [&](TweenData& tween) { tween.ended = tween.ended || (tween.target && tween.target == target); };
  for (TweenData& tween : motions().tweens) kill(tween);
  for (TweenData& tween : motions().newTweens) kill(tween);
  for (auto& sequence : motions().sequences) {
    for (auto& step : sequence->steps) {
      if (step->tween && step->tween->target == target) step->tween->property = nullptr, step->tween->target = nullptr;
    }
  }
}

// --- one tween ---

Tween& Tween::ease(Ease ease) {
  if (auto* data = findTween(_id)) data->ease = ease;
  return *this;
}
Tween& Tween::ease(std::function<float(float)> ease) {
  if (auto* data = findTween(_id)) data->more().ease = std::move(ease);
  return *this;
}
Tween& Tween::ease(std::shared_ptr<const Curve> curve) {
  if (auto* data = findTween(_id)) data->more().curve = std::move(curve);
  return *this;
}
Tween& Tween::delay(double seconds) {
  if (auto* data = findTween(_id)) data->delay = seconds;
  return *this;
}
Tween& Tween::from(glm::vec4 start) {
  if (auto* data = findTween(_id)) {
    data->start = start;
    data->fromGiven = true;
    if (data->property && data->target) data->property->write(*data->target.get(), start);
  }
  return *this;
}
Tween& Tween::relative() {
  if (auto* data = findTween(_id)) data->isRelative = true;
  return *this;
}
Tween& Tween::additive() {
  if (auto* data = findTween(_id)) data->isAdditive = data->isRelative = true;
  return *this;
}
Tween& Tween::loops(int times, Repeat repeat) {
  if (auto* data = findTween(_id)) data->loops = times, data->repeat = repeat;
  return *this;
}
Tween& Tween::unscaled() {
  if (auto* data = findTween(_id)) data->unscaled = true;
  return *this;
}
Tween& Tween::owner(const Ref<Referable>& owner) {
  if (auto* data = findTween(_id)) data->more().owner = owner, data->more().owned = true;
  return *this;
}
Tween& Tween::onStart(std::function<void()> call) {
  if (auto* data = findTween(_id)) data->more().onStart = std::move(call);
  return *this;
}
Tween& Tween::onStep(std::function<void()> call) {
  if (auto* data = findTween(_id)) data->more().onStep = std::move(call);
  return *this;
}
Tween& Tween::onComplete(std::function<void()> call) {
  if (auto* data = findTween(_id)) data->more().onComplete = std::move(call);
  return *this;
}
void Tween::kill() {
  if (auto* data = findTween(_id)) data->ended = true;
}
void Tween::complete() {
  auto* data = findTween(_id);
  if (!data || data->isOver() || data->loops == Forever || std::exchange(data->completing, true)) return;
  Running running;
  data->advanceTo(data->length());
  if (!data->ended) data->finish();
}
void Tween::pause() {
  if (auto* data = findTween(_id)) data->paused = true;
}
void Tween::resume() {
  if (auto* data = findTween(_id)) data->paused = false;
}
bool Tween::isRunning() const {
  auto* data = findTween(_id);
  return data && !data->isOver();
}
double Tween::remaining() const {
  auto* data = findTween(_id);
  return data ? std::max(0.0, data->length() - data->elapsed) : 0;
}

// --- one sequence ---

Sequence sequence() {
  Motions& all = motions();
  auto data = std::make_shared<SequenceData>();
  data->id = ++all.lastId;
  data->addedInFrame = gameClock().frame();
  all.sequences.push_back(std::move(data));
  return Sequence(all.lastId);
}

Sequence sequence(const Ref<Referable>& owner) {
  Sequence result = sequence();
  SequenceData* data = findSequence(result.id());
  data->owner = owner;
  data->owned = true;
  return result;
}

namespace {

/// From here on the sequence drives the tween.
SequenceStep takeTween(const Tween& tween) {
  SequenceStep step;
  if (TweenData* data = findTween(tween.id())) {
    step.tween = std::move(*data);
    data->extras.reset();
    data->ended = true;
  }
  return step;
}

}  // namespace

Sequence& Sequence::append(Tween tween) {
  if (auto* data = findSequence(_id)) data->lastStart = data->length, data->add(data->length, takeTween(tween));
  return *this;
}
Sequence& Sequence::append(Sequence inner) {
  auto* data = findSequence(_id);
  auto* found = findById(motions().sequences, inner.id());
  if (!data || !found) return *this;
  SequenceStep step;
  step.inner = *found;
  std::erase(motions().sequences, step.inner);
  data->lastStart = data->length;
  data->add(data->length, std::move(step));
  return *this;
}
Sequence& Sequence::join(Tween tween) {
  if (auto* data = findSequence(_id)) data->add(data->lastStart, takeTween(tween));
  return *this;
}
Sequence& Sequence::insert(double at, Tween tween) {
  if (auto* data = findSequence(_id)) data->add(at, takeTween(tween));
  return *this;
}
Sequence& Sequence::wait(double seconds) {
  if (auto* data = findSequence(_id)) data->lastStart = data->length, data->length += seconds;
  return *this;
}
Sequence& Sequence::call(std::function<void()> call) {
  auto* data = findSequence(_id);
  return callAt(data ? data->length : 0, std::move(call));
}
Sequence& Sequence::callAt(double at, std::function<void()> call) {
  SequenceStep step;
  step.call = std::move(call);
  if (auto* data = findSequence(_id)) data->add(at, std::move(step));
  return *this;
}
Sequence& Sequence::loops(int times, Repeat repeat) {
  if (auto* data = findSequence(_id)) data->loops = times, data->repeat = repeat;
  return *this;
}
Sequence& Sequence::delay(double seconds) {
  if (auto* data = findSequence(_id)) data->delay = seconds;
  return *this;
}
Sequence& Sequence::unscaled() {
  if (auto* data = findSequence(_id)) data->unscaled = true;
  return *this;
}
Sequence& Sequence::onComplete(std::function<void()> call) {
  if (auto* data = findSequence(_id)) data->onComplete = std::move(call);
  return *this;
}
Sequence& Sequence::onEnd(std::function<void()> call) {
  if (auto* data = findSequence(_id)) data->onEnd = std::move(call);
  return *this;
}
void Sequence::kill() {
  if (auto* data = findSequence(_id); data && !data->ended) data->end();
}
void Sequence::complete() {
  auto* found = findById(motions().sequences, _id);
  if (!found || (*found)->isOver() || (*found)->loops == Forever) return;
  auto data = *found;
  data->advanceTo(data->wholeLength());
}
void Sequence::pause() {
  if (auto* data = findSequence(_id)) data->paused = true;
}
void Sequence::resume() {
  if (auto* data = findSequence(_id)) data->paused = false;
}
bool Sequence::isRunning() const {
  auto* data = findSequence(_id);
  return data && !data->isOver();
}
double Sequence::remaining() const {
  auto* data = findSequence(_id);
  return data ? std::max(0.0, data->wholeLength() - data->elapsed) : 0;
}
double Sequence::length() const {
  auto* data = findSequence(_id);
  return data ? data->length : 0;
}

// --- what can be moved ---

namespace {

Object& asObject(Referable& target) { return static_cast<Object&>(target); }
const Object& asObject(const Referable& target) { return static_cast<const Object&>(target); }

template <glm::vec3 (Object::*Get)() const, void (Object::*Set)(glm::vec3)>
constexpr Property whole{[](const Referable& target) { return glm::vec4((asObject(target).*Get)(), 0); },
                         [](Referable& target, const glm::vec4& value) { (asObject(target).*Set)(glm::vec3(value)); }};

template <glm::vec3 (Object::*Get)() const, void (Object::*Set)(glm::vec3), int Axis>
constexpr Property oneAxis{[](const Referable& target) { return glm::vec4((asObject(target).*Get)()[Axis]); },
                           [](Referable& target, const glm::vec4& value) {
                             glm::vec3 changed = (asObject(target).*Get)();
                             changed[Axis] = value.x;
                             (asObject(target).*Set)(changed);
                           }};

constexpr Property anchoredPosition{
    [](const Referable& target) { return glm::vec4(asObject(target).anchoredPosition(), 0, 0); },
    [](Referable& target, const glm::vec4& value) { asObject(target).setAnchoredPosition(glm::vec2(value)); }};
constexpr Property rectangleSize{
    [](const Referable& target) { return glm::vec4(asObject(target).size(), 0, 0); },
    [](Referable& target, const glm::vec4& value) { asObject(target).setSize(glm::vec2(value)); }};

constexpr auto& LocalPlace = whole<&Object::localPosition, &Object::setLocalPosition>;
constexpr auto& WorldPlace = whole<&Object::position, &Object::setPosition>;

Tween tweenObject(const Ref<Object>& object, const Property& property, glm::vec4 end, double seconds) {
  return tween(Ref<Referable>(object), property, end, seconds);
}

}  // namespace

Tween tween(const Ref<Referable>& target, const Property& property, glm::vec4 end, double seconds) {
  TweenData data;
  data.target = target;
  data.property = &property;
  data.end = end;
  data.duration = seconds;
  return addTween(std::move(data));
}

Tween tweenValue(double from, double to, double seconds, std::function<void(double)> step) {
  TweenData data;
  data.duration = seconds;
  data.more().path = [=, step = std::move(step)](const glm::vec4&, const glm::vec4&, float share) {
    step(share >= 1 ? to : from + (to - from) * double(share));
    return glm::vec4(0);
  };
  return addTween(std::move(data));
}

Tween moveLocal(const Ref<Object>& object, glm::vec3 end, double seconds) {
  return tweenObject(object, LocalPlace, glm::vec4(end, 0), seconds);
}
Tween moveLocalX(const Ref<Object>& object, float end, double seconds) {
  return tweenObject(object, oneAxis<&Object::localPosition, &Object::setLocalPosition, 0>, glm::vec4(end), seconds);
}
Tween moveLocalY(const Ref<Object>& object, float end, double seconds) {
  return tweenObject(object, oneAxis<&Object::localPosition, &Object::setLocalPosition, 1>, glm::vec4(end), seconds);
}
Tween move(const Ref<Object>& object, glm::vec3 end, double seconds) {
  return tweenObject(object, WorldPlace, glm::vec4(end, 0), seconds);
}
Tween moveX(const Ref<Object>& object, float end, double seconds) {
  return tweenObject(object, oneAxis<&Object::position, &Object::setPosition, 0>, glm::vec4(end), seconds);
}
Tween moveY(const Ref<Object>& object, float end, double seconds) {
  return tweenObject(object, oneAxis<&Object::position, &Object::setPosition, 1>, glm::vec4(end), seconds);
}
Tween moveAnchored(const Ref<Object>& object, glm::vec2 end, double seconds) {
  return tweenObject(object, anchoredPosition, glm::vec4(end, 0, 0), seconds);
}
Tween resize(const Ref<Object>& object, glm::vec2 end, double seconds) {
  return tweenObject(object, rectangleSize, glm::vec4(end, 0, 0), seconds);
}
Tween scale(const Ref<Object>& object, float end, double seconds) { return scale(object, glm::vec3(end), seconds); }
Tween scale(const Ref<Object>& object, glm::vec3 end, double seconds) {
  return tweenObject(object, whole<&Object::localScale, &Object::setLocalScale>, glm::vec4(end, 0), seconds);
}
Tween turnLocal(const Ref<Object>& object, glm::vec3 endAngles, double seconds) {
  return tweenObject(object, whole<&Object::localAngles, &Object::setLocalAngles>, glm::vec4(endAngles, 0), seconds);
}
Tween turn(const Ref<Object>& object, glm::vec3 endAngles, double seconds) {
  return tweenObject(object, whole<&Object::angles, &Object::setAngles>, glm::vec4(endAngles, 0), seconds);
}

namespace {

/// Leads a movement along a cubic Bezier path; its two control points are found when the start is known.
template <class Controls>
Tween bend(Tween tween, Controls controls) {
  struct Path {
    glm::vec4 first{0}, second{0};
    std::vector<float> lengths;  // up to each of its pieces' ends: the share of the way is measured along the path
  };
  constexpr int Pieces = 32;
  findTween(tween.id())->more().path = [=, path = std::make_shared<Path>()](const glm::vec4& start,
                                                                            const glm::vec4& end, float share) {
    auto at = [&](float t) {
      float u = 1 - t;
      return u * u * u * start + 3 * u * u * t * path->first + 3 * u * t * t * path->second + t * t * t * end;
    };
    std::vector<float>& lengths = path->lengths;
    if (lengths.empty()) {
      std::tie(path->first, path->second) = controls(start, end);
      lengths.push_back(0);
      for (int i = 1; i <= Pieces; ++i) {
        lengths.push_back(lengths.back() + glm::distance(at(float(i) / Pieces), at(float(i - 1) / Pieces)));
      }
    }
    float wanted = share * lengths.back();
    int piece = 1;
    while (piece < Pieces && lengths[size_t(piece)] < wanted) ++piece;
    float before = lengths[size_t(piece) - 1], covered = lengths[size_t(piece)] - before;
    return at((float(piece - 1) + (covered > 0 ? (wanted - before) / covered : 1)) / Pieces);
  };
  return tween;
}

}  // namespace

Tween moveAlong(const Ref<Object>& object, glm::vec3 end, glm::vec3 firstControl, glm::vec3 secondControl,
                double seconds, bool local) {
  return bend(tweenObject(object, local ? LocalPlace : WorldPlace, glm::vec4(end, 0), seconds),
              [=](const glm::vec4&, const glm::vec4&) {
                return std::pair(glm::vec4(firstControl, 0), glm::vec4(secondControl, 0));
              });
}

Tween moveInArc(const Ref<Object>& object, glm::vec3 end, float height, double seconds, bool local) {
  return bend(tweenObject(object, local ? LocalPlace : WorldPlace, glm::vec4(end, 0), seconds),
              [=](const glm::vec4& start, const glm::vec4& end) {
                glm::vec4 top((start.x + end.x) / 2, std::max(start.y, end.y) + height, (start.z + end.z) / 2, 0);
                return std::pair(top, top);
              });
}

Tween shakePosition(const Ref<Object>& object, double seconds, glm::vec3 strength, int vibrato, float randomness,
                    bool fadeOut) {
  Tween result = tweenObject(object, LocalPlace, glm::vec4(0), seconds);
  TweenData& data = *findTween(result.id());
  data.isRelative = true;  // it ends where it began
  data.ease = linear;
  int swings = std::max(1, int(vibrato * seconds));
  data.more().path = [=](const glm::vec4& start, const glm::vec4&, float share) {
    if (share >= 1) return start;
    // Each swing goes to the other side, turned by a share of a right angle that looks random and never repeats.
    auto target = [&](int swing) {
      if (swing <= 0 || swing >= swings) return glm::vec3(0);
      float turn = glm::radians(randomness) * std::sin(swing * 12.9898f) + (swing % 2) * 3.14159265f;
      float force = fadeOut ? 1 - float(swing) / swings : 1;
      return strength * force * glm::vec3(std::cos(turn), std::sin(turn), std::cos(turn));
    };
    float place = share * swings;
    int swing = int(place);
    return start + glm::vec4(glm::mix(target(swing), target(swing + 1), sineInOut(place - swing)), 0);
  };
  return result;
}
