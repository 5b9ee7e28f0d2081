/*
 * Advances the tweens and then the sequences by one frame, and drops those that have ended. A
 * tween is shown as a function of its elapsed time: advanceTo deals with delay and end, show finds
 * the run and the share of it, and write applies the value. A sequence drives the tweens and inner
 * sequences in its steps itself, stopping at each start and end on the way. Callbacks may start or
 * end motions meanwhile, so tweens are only marked as ended during the walk, and new ones wait in
 * a second list until it is over.
 */
#include "engine/time/running_tweens.h"

#include <algorithm>
#include <cmath>

#include "engine/log/log.h"
#include "engine/object/resting.h"
#include "engine/time/clock.h"

static constexpr double Rounding = 1e-9;  // sums of frames must not miss their moment by a hair

// --- one tween ---

void TweenData::write(const glm::vec4& value) {
  Referable* living = target.get();
  if (!property || !living) return;
  // An additive tween writes only its change since the last write, so others can move the same
  // property too. With the property at 5, last at 2 and value at 3, it writes 6.
  property->write(*living, isAdditive ? property->read(*living) + value - last : value);
  last = value;
}

// Happens once, after the delay, so a start that was not given is what the property holds by then.
// Later runs keep these values; adding start to a relative end again would push the end further
// away each time.
void TweenData::begin() {
  begun = true;
  if (!fromGiven) start = read();
  if (isRelative) end += start;
  last = start;
  if (extras && extras->onStart) guarded(who("tween's start"), extras->onStart);
}

float TweenData::eased(float share) const {
  // A curve goes before a function, and a function before the plain ease.
  if (extras && extras->curve) return extras->curve->at(share);
  if (extras && extras->ease) return extras->ease(share);
  return ease(share);
}

// Takes the time without the delay. With a duration of 2 and 2 loops, time 3 gives 1.5 runs: whole
// 1, share 0.5. Time 4 gives whole 2 and share 0, which becomes whole 1 and share 1; going back
// and forth, that odd run turns the share into 0, so it ends where it began.
void TweenData::show(double time) {
  // A zero duration counts as all its runs done, which also avoids the division.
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

// Reports the end but leaves finish to the caller: a tween of its own finishes for good, while one
// in a sequence may be shown again in the next run.
bool TweenData::advanceTo(double time) {
  elapsed = time;
  if (time + Rounding < delay) return false;
  if (!begun) begin();
  // The start callback may have killed it, and then nothing more is written.
  if (ended) return true;
  bool atEnd = time + Rounding >= length();
  // At the end the exact full time is shown, so the last value does not depend on how the frames
  // added up.
  show(atEnd ? duration * loops : std::max(0.0, time - delay));  // a hair too early it would show its end
  return atEnd;
}

void TweenData::finish() {
  ended = true;
  // The callback is taken out before it runs, so it can't run a second time.
  if (extras && extras->onComplete) guarded(who("tween's end"), std::exchange(extras->onComplete, {}));
}

// --- one sequence ---

double SequenceStep::length() const { return tween ? tween->length() : inner ? inner->wholeLength() : 0; }

void SequenceData::add(double at, SequenceStep step) {
  step.at = at;
  length = std::max(length, at + step.length());
  // Searches past equal starts, so steps with the same start keep the order in which they were
  // added.
  auto place = std::upper_bound(steps.begin(), steps.end(), at, [](double at, const auto& s) { return at < s->at; });
  steps.insert(place, std::make_unique<SequenceStep>(std::move(step)));
}

void SequenceData::showStep(SequenceStep& step, double now) {
  bool finished = true;
  if (step.tween) {
    finished = step.tween->advanceTo(now - step.at);
    const auto& extras = step.tween->extras;
    // Called without being taken out, unlike in finish, so that it runs again in each run of the
    // sequence.
    if (finished && extras && extras->onComplete) guarded(step.tween->who("tween's end"), extras->onComplete);
  } else if (step.inner) {
    // An inner sequence that was ended from outside returns false. Without isOver its step would
    // stay undone, and runTo would stop at its past end again and again.
    finished = step.inner->advanceTo(now - step.at) || step.inner->isOver();
  } else if (step.call) {
    guarded(who("sequence's call"), step.call);
  }
  step.done = finished;
}

// With a tween from 0 to 1, a call at 3 and a target of 5, it stops at 1, 3 and 5.
void SequenceData::runTo(double target) {
  while (!isOver()) {
    double next = target;
    for (const auto& step : steps) {
      if (step->done) continue;
      double event = step->at > time ? step->at : step->at + step->length();
      // A callback may add a step that lies in the past; it is due now, as time must not go back
      // within a run.
      next = std::min(next, std::max(event, time));
    }
    bool atTarget = next + Rounding >= target;
    time = atTarget ? target : next;
    // Goes by index, since a callback may add steps and make the vector move its contents. It may
    // also kill the sequence, so isOver is asked before each step.
    for (size_t i = 0; i < steps.size() && !isOver(); ++i) {
      if (!steps[i]->done && steps[i]->at <= time + Rounding) showStep(*steps[i], time);  // which may add others
    }
    if (atTarget) return;
  }
}

// Only tweens are shown on the way back; calls and inner sequences are left out.
void SequenceData::showBackwards(double now) {
  for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
    if ((*step)->tween) (*step)->tween->show(std::clamp(length - now - (*step)->at, 0.0, (*step)->length()));
  }
}

// Leaves begun set in the tweens, so they keep their first start and end, and onStart is not
// called again.
void SequenceData::rewind() {
  time = 0;
  for (auto& step : steps) {
    step->done = false;
    if (!step->inner) continue;
    step->inner->run = 0;
    step->inner->ended = false;
    step->inner->rewind();
  }
}

// Plays each run it passes to its end before the next begins. With length 2, 3 loops and a total
// of 5, runs 0 and 1 are shown up to 2, then run 2 up to 1. Unlike the tween's advanceTo, it calls
// finish itself.
bool SequenceData::advanceTo(double total) {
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
    // An endless sequence without length would never use up the time, so it gets one run per call.
    if (length <= 0 && loops == Forever) return false;
  }
  return false;
}

// The sequence is not yet ended while onComplete runs; onEnd follows once it is.
void SequenceData::finish() {
  if (onComplete) guarded(who("sequence's end"), std::exchange(onComplete, {}));
  end();
}

// Also reached by a kill or the loss of the owner, where onComplete stays silent. Taking onEnd out
// first makes sure it runs once.
void SequenceData::end() {
  ended = true;
  if (onEnd) guarded(who("sequence's release"), std::exchange(onEnd, {}));
}

// --- all of them ---

Motions& motions() {
  static Motions motions;
  return motions;
}

// The pointer holds only until a tween is added or erased, since the vector may move its contents.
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
  // During a run, growing the main list could move the very tween whose callback is adding this
  // one.
  all.running ? all.newTweens.push_back(std::move(data)) : all.tweens.push_back(std::move(data));
  return Tween(all.lastId);
}

static double frameTimeFor(bool unscaled) {
  return unscaled ? gameClock().unscaledFrameTime() : gameClock().frameTime();
}

static bool rests(const Ref<Referable>& mover) {
  if (!isAnyResting()) return false;
  const Referable* living = mover.get();
  if (const auto* component = dynamic_cast<const Component*>(living)) return isResting(component->object());
  const auto* object = dynamic_cast<const Object*>(living);
  return object && isResting(*object);
}

void runTweens() {
  Motions& all = motions();
  const uint64_t frame = gameClock().frame();
  {
    TweensRun running;
    for (TweenData& tween : all.tweens) {
      if (tween.isOver()) tween.ended = true;
      if (tween.ended || tween.paused || tween.addedInFrame == frame) continue;
      // An endless tween without extras has no end or callback that anyone could miss, so it may
      // stand still while its target rests. Its elapsed time stops too, and it goes on from there.
      if (tween.loops == Forever && !tween.extras && rests(tween.target)) continue;
      if (tween.advanceTo(tween.elapsed + frameTimeFor(tween.unscaled)) && !tween.ended) tween.finish();
    }
  }
  std::erase_if(all.tweens, [](const TweenData& tween) { return tween.ended; });

  // The count is taken first, so sequences that callbacks add are left for later; the second test
  // covers a list that callbacks have shortened.
  for (size_t i = 0, count = all.sequences.size(); i < count && i < all.sequences.size(); ++i) {
    // This copy keeps the sequence alive if its own callback clears the list.
    auto sequence = all.sequences[i];
    if (!sequence->ended && sequence->isOver()) sequence->end();
    if (sequence->ended || sequence->paused || sequence->addedInFrame == frame) continue;
    if (sequence->loops == Forever && rests(sequence->owner)) continue;
    sequence->advanceTo(sequence->elapsed + frameTimeFor(sequence->unscaled));
  }
  std::erase_if(all.sequences, [](const auto& sequence) { return sequence->ended; });
}

void clearTweens() {
  for (TweenData& tween : motions().tweens) tween.ended = true;
  for (TweenData& tween : motions().newTweens) tween.ended = true;
  // During a run the marks are enough: runTweens erases the entries after its walk.
  if (!motions().running) motions().tweens.clear();
  for (auto& sequence : std::exchange(motions().sequences, {})) sequence->ended = true;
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
  // The first test keeps an empty target from matching the tweens that have none and only make
  // calls.
  auto kill = [&](TweenData& tween) { tween.ended = tween.ended || (tween.target && tween.target == target); };
  for (TweenData& tween : motions().tweens) kill(tween);
  for (TweenData& tween : motions().newTweens) kill(tween);
  for (auto& sequence : motions().sequences) {
    for (auto& step : sequence->steps) {
      // The step stays and only loses what it writes to, so the sequence keeps its timing and the
      // step's callbacks.
      if (step->tween && step->tween->target == target) step->tween->property = nullptr, step->tween->target = nullptr;
    }
  }
}
