/*
 * Plays clips by writing their tracks to the object and its children, frame by frame. Triggers,
 * numbers and direct calls all end in begin, which copies the clip and binds its tracks; runClips
 * then drives advance, which shows the pose, passes events and moves on to a loop, a queued clip
 * or the clip's own next. _run changes with every start and stop, so code that has called out to a
 * handler can tell that the clip under it was replaced.
 */
#include "engine/animation/animator.h"

#include "engine/bundles/bundle.h"
#include "engine/log/log.h"
#include "engine/object/component_class.h"
#include "engine/object/resting.h"
#include "engine/object/who.h"
#include "engine/time/clock.h"

namespace {
std::vector<Ref<Animator>> animators;  // all that are created, oldest first
}

void Animator::created() { animators.push_back(this); }
void Animator::destroyed() { std::erase(animators, Ref<Animator>(this)); }

// A clip frozen by the component's own switch goes on from where it was; otherwise the entry clip
// starts afresh. Waiting triggers come after the entry clip, so they win over it. The list is
// emptied before it is walked, since trigger may add to it again.
void Animator::enabled() {
  bool goesOn = std::exchange(_frozen, false);  // only its own switch was off
  if (!goesOn && !entry.empty()) begin(entry);
  for (const std::string& name : std::exchange(_waitingTriggers, {})) trigger(name);
}

// Still active in the tree means that only this component was switched off, not the object.
void Animator::disabled() { _frozen = object().isActiveInTree(); }

const Clip* Animator::find(const std::string& name) const {
  if (auto own = clips.find(name); own != clips.end()) return &own->second;
  if (!set) return nullptr;
  auto shared = set->find(name);
  return shared == set->end() ? nullptr : &shared->second;
}

// A trigger without a clip is ignored and leaves the current clip playing.
void Animator::trigger(const std::string& name) {
  if (!isRunning()) return _waitingTriggers.push_back(name);
  if (answers(name)) play(clipOf(name));
}

bool Animator::answers(const std::string& trigger) const { return find(clipOf(trigger)); }

// May return its own argument, so the result must not outlive the string passed in.
const std::string& Animator::clipOf(const std::string& trigger) const {
  auto given = triggers.find(trigger);
  return given == triggers.end() ? trigger : given->second;
}

void Animator::resetTrigger(const std::string& name) { std::erase(_waitingTriggers, name); }

// The name outlives the clip, so setting the same number again does not replay a clip that has
// already ended.
void Animator::setNumber(const std::string& parameter, int value) {
  auto choice = choices.find(parameter);
  if (choice == choices.end()) return;
  auto clip = choice->second.find(value);
  if (clip != choice->second.end() && clip->second != _name) play(clip->second);
}

// onEnd is stored after begin, because begin clears the callback of the clip before.
void Animator::play(const std::string& clip, std::function<void()> onEnd) {
  _queue.clear();
  begin(clip);
  if (_clip) {
    _onEnd = std::move(onEnd);
  } else if (onEnd) {
    guarded(Whose{"clip's end", this}, onEnd);  // nothing of that name: whoever waits must not wait for ever
  }
}

void Animator::queue(const std::string& clip) {
  if (_clip) {
    _queue.push_back(clip);
  } else {
    begin(clip);
  }
}

// The waiting callback is dropped without being called. Raising _run lets routines in ended go on
// and makes a running advance give up.
void Animator::stop() {
  _clip.reset();
  _queue.clear();
  _onEnd = nullptr;
  ++_run;
}

// An unknown name still ends the current clip, and the object keeps its last pose. The first pose
// is shown at once, but events at time 0 wait for the next advance, which _atStart tells to
// include them.
void Animator::begin(const std::string& name) {
  ++_run;
  _onEnd = nullptr;
  _bound.clear();
  _clip.reset();
  _name = name;
  const Clip* found = find(name);
  if (!found) return;
  _clip = *found;
  _time = 0;
  _atStart = true;
  for (size_t i = 0; i < _clip->tracks.size(); ++i) {
    const Clip::Track& track = _clip->tracks[i];
    Object* target = object().find(track.path);
    const AnimatedProperty* property = findAnimatedProperty(track.property);
    if (target && property) {
      // The track's index is kept because skipped tracks leave gaps between _bound and the clip's
      // tracks.
      _bound.push_back({i, target, property});
    } else {
      logWarning("clip {} of {}: nothing to move at {}.{}", name, object().name, track.path, track.property);
    }
  }
  show(0);
}

void Animator::show(float time) {
  for (Bound& bound : _bound) {
    if (!bound.object) continue;
    const Clip::Track& track = _clip->tracks[bound.track];
    if (bound.property->write) {
      bound.property->write(*bound.object, track.at(time));
    } else if (const std::string& text = track.textAt(time); std::exchange(bound.shown, &text) != &text) {
      bound.property->writeText(*bound.object, text);
    }
  }
}

// Passes the events after from, up to and including to. With steps 0 to 0.1 and 0.1 to 0.2, an
// event at 0.1 comes once, in the first step; includeStart adds those lying exactly at from.
void Animator::passEvents(float from, float to, bool includeStart) {
  const uint64_t run = _run;
  for (size_t i = 0; _run == run && _clip && i < _clip->events.size(); ++i) {
    // A copy, since a handler may start another clip and so destroy the one this event belongs to.
    const Clip::Moment moment = _clip->events[i];
    if (moment.time > to || moment.time < from || (moment.time == from && !includeStart)) continue;
    // Counted before any handler runs and even if no method has that name, as routines waiting in
    // event watch this count.
    ++_eventCounts[{moment.method, moment.text}];
    guarded(Whose{"clip's event", this}, [&] {
      if (auto method = findMethodOn(object(), moment.method)) method(moment.text);
      onEvent(moment.method, moment.text);
    });
  }
}

int Animator::countEvents(const std::string& name, const std::string& text) const {
  int count = 0;
  for (const auto& [event, times] : _eventCounts) {
    if (event.first == name && (text.empty() || event.second == text)) count += times;
  }
  return count;
}

float Animator::progress() const { return _clip && _clip->length > 0 ? std::min(1.0f, _time / _clip->length) : 1; }

// Time left over at a clip's end is carried on. With length 1, time 0.9 and a step of 0.25, the
// end is shown and a loop goes on with 0.15.
void Animator::advance(float seconds) {
  constexpr float Rounding = 1e-5f;
  constexpr int MostEnds = 100;  // clips without length that follow each other must not hold up the frame
  for (int ends = 0; _clip && ends < MostEnds; ++ends) {
    const uint64_t run = _run;
    float end = _clip->length;
    float next = std::min(_time + seconds, end);
    // An end missed only by rounding counts as reached, rather than leaving a sliver for another
    // frame.
    if (next + Rounding >= end) next = end;
    seconds = std::max(0.0f, _time + seconds - end);
    show(next);
    passEvents(_time, next, std::exchange(_atStart, false));
    if (_run != run || !_clip) return;  // an event has started another clip
    _time = next;
    if (next < end) return;
    // A queued clip breaks an endless loop, but only when the current round is complete.
    if (_clip->loop && _queue.empty()) {
      _time = 0;
      _atStart = true;
      // A loop without length would spin here. With no time left the last pose stays for this
      // frame and the start follows on the next.
      if (end <= 0 || seconds <= 0) return;
      continue;
    }
    std::string following = _clip->next;
    // The queue goes before the clip's own next.
    if (!_queue.empty()) following = _queue.front(), _queue.erase(_queue.begin());
    auto onEnd = std::exchange(_onEnd, {});
    // Cleared before the callback, which therefore finds nothing playing and may start a clip
    // itself; the changed _run then ends this advance.
    _clip.reset();
    if (onEnd) guarded(Whose{"clip's end", this}, onEnd);
    if (_run != run) return;
    ++_run;
    if (following.empty()) return;
    begin(following);
  }
}

/// An endless one that tells nobody anything.
static bool onlyDecorates(const Clip& clip) { return clip.loop && clip.events.empty(); }

void runClips() {
  constexpr float Slow = 1.2f;  // seconds: whoever comes round so calmly needs no more than thirty pictures for each
  // The count is taken first so that animators created by events do not lengthen the loop; the
  // second bound holds when events destroy some.
  for (size_t i = 0, count = animators.size(); i < count && i < animators.size(); ++i) {
    Animator* animator = animators[i].get();
    if (!animator || !animator->_clip || !animator->isRunning() || !animator->hasStarted()) continue;
    const Clip& clip = *animator->_clip;
    // A waiting queue needs the loop's end on time, so such a clip is not treated as mere
    // decoration.
    const bool decorates = animator->_queue.empty() && onlyDecorates(clip);
    if (decorates && isResting(animator->object())) continue;
    const double seconds = decorates && clip.length >= Slow ? gameClock().calmFrameTime() : gameClock().frameTime();
    // With no time passed nothing is written and no event is looked for.
    if (seconds > 0) animator->advance(float(seconds));
  }
}

// Both readers unpack JSON into a shared object, so many animators can use one clip set.
void registerAnimation() {
  componentClasses().add<Animator>("Animator");
  addAssetReader("clips", [](std::string_view bytes, Bundle&) {
    auto clips = std::make_shared<ClipSet>();
    readValue(readPackedJson(bytes), *clips);
    return clips;
  });
  addAssetReader("curve", [](std::string_view bytes, Bundle&) {
    auto curve = std::make_shared<Curve>();
    readValue(readPackedJson(bytes), *curve);
    return curve;
  });
}
