/*
 * Counts timers down once a frame and makes the calls that are due, while handles find their
 * entries by id. During run, new timers wait in _added and ended ones are only marked, so the
 * entry whose call is running stays in place. Ids only grow and both lists keep their order, which
 * the binary search in find relies on.
 */
#include "engine/time/timers.h"

#include <algorithm>
#include <cmath>

#include "engine/log/log.h"
#include "engine/object/who.h"
#include "engine/time/clock.h"

// A null owner means a timer without one; owned records this, because an owner that has gone looks
// just as empty later.
Timer addTimer(const Ref<Referable>* owner, double seconds, std::function<void()> call, bool repeats) {
  Timers& all = timers();
  Timers::Entry entry{.id = ++all._lastId,
                      .owner = owner ? *owner : nullptr,
                      .owned = owner != nullptr,
                      .repeats = repeats,
                      .period = seconds,
                      .remaining = seconds,
                      .addedInFrame = gameClock().frame(),
                      .call = std::move(call)};
  (all._running ? all._added : all._entries).push_back(std::move(entry));
  return Timer(all._lastId);
}

Timer after(const Ref<Referable>& owner, double seconds, std::function<void()> call) {
  return addTimer(&owner, seconds, std::move(call), false);
}
Timer after(double seconds, std::function<void()> call) { return addTimer(nullptr, seconds, std::move(call), false); }
Timer every(const Ref<Referable>& owner, double seconds, std::function<void()> call) {
  return addTimer(&owner, seconds, std::move(call), true);
}
Timer every(double seconds, std::function<void()> call) { return addTimer(nullptr, seconds, std::move(call), true); }

Timers::Entry* Timers::find(uint64_t id) {
  for (auto* list : {&_entries, &_added}) {
    auto found =
        std::lower_bound(list->begin(), list->end(), id, [](const Entry& e, uint64_t id) { return e.id < id; });
    // An ended entry counts as gone even before it is erased, so a one-shot timer is already not
    // running inside its own call.
    if (found != list->end() && found->id == id && !found->ended) return &*found;
  }
  return nullptr;
}

void Timers::run() {
  _running = true;
  const uint64_t frame = gameClock().frame();
  for (Entry& entry : _entries) {
    if (entry.owned && !entry.owner) entry.ended = true;
    // The frame in which a timer was added does not count towards its time.
    if (entry.ended || entry.paused || entry.addedInFrame == frame) continue;
    entry.remaining -= entry.unscaled ? gameClock().unscaledFrameTime() : gameClock().frameTime();
    constexpr double Rounding = 1e-9;  // sums of frames must not miss their moment by a hair
    if (entry.remaining > Rounding) continue;
    if (entry.repeats) {
      // With a period of 1 and 2.5 seconds overdue, missed is 2 and remaining becomes -2.5 + 3 =
      // 0.5: one call now, the next on the old beat.
      double missed = entry.period > 0 ? std::floor(-entry.remaining / entry.period + Rounding) : 0;
      entry.remaining += entry.period * (missed + 1);
      // Without a period it fires each frame; the reset keeps the overdue time from piling up.
      if (entry.period <= 0) entry.remaining = 0;
    } else {
      entry.ended = true;
    }
    guarded(Whose{"timer", entry.owner}, entry.call);
  }
  _running = false;
  // Erased before the new ones are appended; their ids are higher, so the list stays sorted.
  std::erase_if(_entries, [](const Entry& entry) { return entry.ended; });
  std::move(_added.begin(), _added.end(), std::back_inserter(_entries));
  _added.clear();
}

void Timers::clear() {
  for (Entry& entry : _entries) entry.ended = true;
  // While run walks the entries they may only be marked, and run erases them afterwards. Nobody
  // walks _added, so it can be emptied at once.
  if (!_running) _entries.clear();
  _added.clear();
}

size_t Timers::count() const {
  return std::count_if(_entries.begin(), _entries.end(),
                       [](const Entry& entry) { return !entry.ended && (!entry.owned || entry.owner); });
}

Timer& Timer::unscaled() {
  if (auto* entry = timers().find(_id)) entry->unscaled = true;
  return *this;
}
void Timer::cancel() {
  if (auto* entry = timers().find(_id)) entry->ended = true;
}
void Timer::pause() {
  if (auto* entry = timers().find(_id)) entry->paused = true;
}
void Timer::resume() {
  if (auto* entry = timers().find(_id)) entry->paused = false;
}
bool Timer::isRunning() const {
  auto* entry = timers().find(_id);
  // An owner may have gone since the last run, before the entry was marked.
  return entry && (!entry->owned || entry->owner);
}
double Timer::remaining() const {
  auto* entry = timers().find(_id);
  return entry ? entry->remaining : 0;
}

Timers& timers() {
  static Timers timers;
  return timers;
}
