/*
 * Gives access to tweens and sequences through handles that hold only an id. Each setter looks its
 * motion up anew and does nothing when it is gone, so a handle may outlive it. A motion is skipped
 * in the frame it was added, which leaves time to finish a chain of setters before it moves.
 * Adding a tween or a sequence to another sequence hands it over: from then on that sequence
 * drives it, and its old handle no longer controls it.
 */
#include "engine/time/tween.h"

#include "engine/time/clock.h"
#include "engine/time/running_tweens.h"

// --- one tween ---

Tween& Tween::ease(Ease ease) {
  if (auto* data = findTween(_id)) data->ease = ease;
  return *this;
}
// Goes before a plain Ease, and a curve goes before both, in whatever order they are set.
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
    // Written at once, so the target shows the start value during the delay too, not only from the
    // first step on.
    if (data->property && data->target) data->property->write(*data->target.get(), start);
  }
  return *this;
}
Tween& Tween::relative() {
  if (auto* data = findTween(_id)) data->isRelative = true;
  return *this;
}
Tween& Tween::additive() {
  // What is added has to be a distance, so the end is taken as relative too.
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
// The tween then ends with this owner as well as with its target.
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
// Ends it where it stands, without onComplete; the entry is erased after the next walk.
void Tween::kill() {
  if (auto* data = findTween(_id)) data->ended = true;
}
void Tween::complete() {
  auto* data = findTween(_id);
  // The completing flag stops a callback of this tween from completing it again from inside.
  if (!data || data->isOver() || data->loops == Forever || std::exchange(data->completing, true)) return;
  // Sends tweens started by the callbacks to the waiting list, so that data keeps pointing at this
  // one.
  TweensRun running;
  // The length includes the delay, so a tween that has not begun does so now. A delay of 1 and 3
  // loops of 2 seconds give 7.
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
  // Can be added even during a run: the list holds shared pointers, so the sequences themselves do
  // not move.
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
    // The emptied entry stays in the list until the next sweep, and the mark keeps it from running
    // beside the step. A tween that was not found gives an empty step of no length.
    data->ended = true;
  }
  return step;
}

}  // namespace

Sequence& Sequence::append(Tween tween) {
  // The old length is kept as lastStart before add extends it. Appending 2 seconds at length 3
  // sets lastStart to 3 and length to 5, and a join then starts at 3.
  if (auto* data = findSequence(_id)) data->lastStart = data->length, data->add(data->length, takeTween(tween));
  return *this;
}
Sequence& Sequence::append(Sequence inner) {
  auto* data = findSequence(_id);
  auto* found = findById(motions().sequences, inner.id());
  if (!data || !found) return *this;
  SequenceStep step;
  // Copied out first, because found points into the list that the next line changes. Off that
  // list, the inner sequence is no longer advanced by runTweens as well.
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
  // The pause counts as the last start, so a join after it runs alongside the pause and not after
  // it.
  if (auto* data = findSequence(_id)) data->lastStart = data->length, data->length += seconds;
  return *this;
}
// Takes no time and leaves lastStart alone, so a later join still starts with what was appended
// before.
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
  // Calls onEnd but not onComplete; the test leaves alone a sequence that has ended but is still
  // in the list.
  if (auto* data = findSequence(_id); data && !data->ended) data->end();
}
void Sequence::complete() {
  auto* found = findById(motions().sequences, _id);
  if (!found || (*found)->isOver() || (*found)->loops == Forever) return;
  // Shares ownership, since a callback may clear the list while the sequence is still at work.
  // advanceTo finishes it, so there is no separate finish here.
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
// One run only, without delay or loops, both of which remaining counts in.
double Sequence::length() const {
  auto* data = findSequence(_id);
  return data ? data->length : 0;
}
