#include "activities/saved_runs.h"

#include <algorithm>
#include <vector>

#include "activities/activity_window.h"
#include "activities/event_kinds.h"
#include "engine/data/fields.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"

namespace {

constexpr ptrdiff_t MostAside = 8;  // of those that were paid for, and as many of the others

/// A record beside the one at hand.
struct RunAside {
  Json record;
  bool isLeft = false;  ///< the player was done with it
  template <class F>
  void fields(F& f) {
    f("record", record), f("isLeft", isLeft);
  }

  ActivityWindow window() const {
    return ActivityWindow::between(readInteger(record, "startTime"), readInteger(record, "endTime"));
  }
  bool liesAhead() const { return window().liesAhead(); }
  bool isNow() const { return window().isNow; }
  bool isPaid() const {
    const EventKind* kind = findEventKind(int(readInteger(record, "activityType")));
    return kind && kind->isPaid && kind->isPaid(record);
  }
};

std::string placeAside(const std::string& key) { return key + "_aside"; }

std::vector<RunAside> readAside(const std::string& key) {
  return readAs<std::vector<RunAside>>(parseJson(LocalStorage::GetString(placeAside(key))));
}

void writeAside(const std::string& key, const std::vector<RunAside>& runs) {
  if (runs.empty()) return LocalStorage::DeleteKey(placeAside(key));
  LocalStorage::SetString(placeAside(key), writeJson(writeValue(runs)));
}

/// The oldest of its sort makes room for it, never the run of this moment.
void putAside(const std::string& key, RunAside run) {
  std::vector<RunAside> runs = readAside(key);
  auto mayGo = [isPaid = run.isPaid()](const RunAside& other) { return other.isPaid() == isPaid && !other.isNow(); };
  if (std::ranges::count_if(runs, mayGo) >= MostAside) runs.erase(std::ranges::find_if(runs, mayGo));
  runs.push_back(std::move(run));
  writeAside(key, runs);
  LocalStorage::DeleteKey(key);
}

RunAside atHand(const std::string& key) { return {parseJson(LocalStorage::GetString(key))}; }

}  // namespace

bool SavedRuns::bringUp(const std::string& key) {
  if (LocalStorage::HasKey(key)) {
    // One that is due within a day is worth waiting for, unless there is a run of this moment.
    constexpr int64_t Soon = TimeUtil::MILLISECS_PER_DAY;
    RunAside run = atHand(key);
    const bool givesWay =
        run.window().liesAhead(Soon) || (run.liesAhead() && std::ranges::any_of(readAside(key), &RunAside::isNow));
    if (!givesWay) return true;
    putAside(key, std::move(run));
  }
  std::vector<RunAside> runs = readAside(key);
  auto next = std::ranges::find_if(runs, &RunAside::isNow);
  if (next == runs.end())
    next = std::ranges::find_if(runs, [](const RunAside& run) { return !run.isLeft && !run.liesAhead(); });
  if (next == runs.end()) return false;
  LocalStorage::SetString(key, writeJson(next->record));
  runs.erase(next);
  writeAside(key, runs);
  return true;
}

void SavedRuns::leave(const std::string& key) {
  RunAside run = atHand(key);
  run.isLeft = !run.liesAhead();
  run.record.is_object() && !run.isNow() ? putAside(key, std::move(run)) : LocalStorage::DeleteKey(key);
}
