/*
 * Runs one game of a level by its rules: where the screws are, which boxes stand open, and what is
 * still under way. After the constructor, `begin`, `beginWith` or `goOnFrom` must give the screws
 * their colours before any move. Moves change the state at once or put a timed entry into
 * `underWay`; `advance` takes entries out in order of time, and `finish` carries out what they
 * bring, which may start more. What happened is passed on through `tell`. `checkEnd` decides about
 * winning and losing when nothing moves any more.
 */
#include "rules/level_play.h"

#include <algorithm>

#include "foundation/util.h"
#include "rules/level_times.h"

LevelPlay::LevelPlay(LevelSetting setting) : _setting(std::move(setting)) {
  _state.level = _setting.level;
  _state.prefab = _setting.row.prefabName;
  _state.holes.assign(size_t(_setting.board.holes), -1);
  for (bool locked : _setting.board.lockedSlots) _state.boxes.push_back({ScrewColor::None, !locked, {}, 0});
  _state.screws.resize(_setting.graph.countScrews());
  // Ids are positions in this list; `AssignColor2Screw` and `mayTake` use them as such.
  for (size_t i = 0; i < _state.screws.size(); ++i) _state.screws[i].id = int(i);
}

// --- the beginning ---

void LevelPlay::begin() {
  const TableLevelItem& row = _setting.row;
  std::vector<ScrewColor> colors = InitColors(PickColor(int(row.screw_counts.size())), row.screw_counts, countScrews());
  _unreachable = CalculateScrewOutDegrees(_state.screws, _setting.graph);
  std::vector<int> order = orderByDegree(_state.screws);
  if (row.screw_shuffle_interval.empty()) {
    Util::ShuffleList(colors);
  } else {
    shuffleInWindows(colors, row.screw_shuffle_range, row.screw_shuffle_interval);  // the first go to what is in reach
  }
  // Must come before the first boxes open: it also creates `_boxes`, from which their colours are
  // drawn.
  AssignColor2Screw(colors, order);
  openFirstBoxes();
}

// Colours go to the screws in the order of their ids, and the boxes come in the given order
// instead of being drawn.
void LevelPlay::beginWith(const std::vector<ScrewColor>& screwColors, const std::vector<ScrewColor>& boxColors) {
  std::vector<int> order;
  for (const ScrewPreferenceVo& screw : _state.screws) order.push_back(screw.id);
  _unreachable = CalculateScrewOutDegrees(_state.screws, _setting.graph);
  AssignColor2Screw(screwColors, order);
  _state.boxesToCome = boxColors;
  openFirstBoxes();
}

void LevelPlay::AssignColor2Screw(const std::vector<ScrewColor>& colors, const std::vector<int>& order) {
  // Surplus colours are ignored, and screws beyond the end of the list keep the colour they have.
  for (size_t i = 0; i < std::min(colors.size(), order.size()); ++i) _state.screws[size_t(order[i])].color = colors[i];
  _boxes.create(_state.screws);
}

void LevelPlay::openFirstBoxes() {
  for (int slot = 0; slot < int(_state.boxes.size()); ++slot) {
    if (_state.boxes[size_t(slot)].isUnlocked) bringBox(slot, NextBoxColor(ScrewColor::None, false));
  }
}

void LevelPlay::goOnFrom(LevelState state) {
  _isContinued = true;
  _state = std::move(state);
  for (const ScrewPreferenceVo& screw : _state.screws) {
    // The setting's graph still holds the screws that were already taken, and they would block
    // others in the analysis below.
    if (screw.status != eScrewStatus::Free) _setting.graph.removeScrew(screw.id);
  }
  // Never fewer holes than were saved, so bought ones stay; if the board now has more, the new
  // ones are empty.
  _state.holes.resize(std::max(_state.holes.size(), size_t(_setting.board.holes)), -1);
  for (size_t slot = 0; slot < _state.boxes.size(); ++slot)
    _state.boxes[slot].isUnlocked |= !_setting.board.lockedSlots[slot];
  _moved = _state.countMoved();
  _boxes.create(_state.screws);
  analyse();
  settle();
  // Older saves don't tell what was under way.
  for (int slot = 0; slot < int(_state.boxes.size()); ++slot) closeIfFull(slot);
  settle();
  // Without the fixed list, the coming boxes are drawn to suit the screws that are left.
  if (!doFixedBoxesFit()) _state.boxesToCome.reset();
  for (int slot = 0; slot < int(_state.boxes.size()); ++slot) {
    const LevelState::BoxInfo& box = _state.boxes[size_t(slot)];
    if (box.isUnlocked && box.boxColor == ScrewColor::None && needsBox())
      bringBox(slot, NextBoxColor(ScrewColor::None, false));
  }
  // The boxes just brought may suit screws that wait in the tray or the side box.
  sendWaiting();
  settle();
  // The saved game may have ended; `checkEnd` judges the state anew.
  _won = _lost = false;
  _happened.clear();  // nobody has seen it
  checkEnd();
}

void LevelPlay::takeOver(const LevelState& earlier) {
  _state.collect = earlier.collect;
  _state.mergeCollect = earlier.mergeCollect;
  while (canOpenHole() && _state.holes.size() < earlier.holes.size()) _state.holes.push_back(-1);
  auto countOpen = [](const LevelState& level) {
    return std::ranges::count(level.boxes, true, &LevelState::BoxInfo::isUnlocked);
  };
  // `openSlot` returns false when no slot is locked or no box is needed, which ends the loop even
  // if the earlier game had more open.
  while (countOpen(_state) < countOpen(earlier) && openSlot()) {
  }
  settle();
  _happened.clear();  // nobody has seen it
}

// --- colours ---

/// Free holes of the boxes that stand open or come.
ColorHoles LevelPlay::BuildColorHoleCountDict() const {
  ColorHoles holes;
  for (const LevelState::BoxInfo& box : _state.boxes) {
    // Screws still in flight are in `boxScrews` from the moment they are sent, so their holes
    // don't count as free.
    int free = ScrewsInBox - int(box.boxScrews.size());
    if (box.isUnlocked && free > 0 && box.boxColor != ScrewColor::None) holes[box.boxColor] += free;
  }
  return holes;
}

void LevelPlay::analyse() {
  _unreachable = CalculateScrewOutDegrees(_state.screws, _setting.graph);
  _boxes.update(BuildColorHoleCountDict(), _state.screws);
}

void LevelPlay::analyseAfter(const ScrewPreferenceVo& screw, bool boxIsFull) {
  // A full box or `CalculateOutDegreePerScrew` asks for the whole analysis; otherwise only the
  // colour of the moved screw is brought up to date.
  if (boxIsFull || CalculateOutDegreePerScrew) return analyse();
  _boxes.update(screw.color, BuildColorHoleCountDict(), _state.screws);
}

/// In a damaged save they may not: some screws would wait for ever.
bool LevelPlay::doFixedBoxesFit() const {
  ColorHoles room = BuildColorHoleCountDict();
  for (ScrewColor color : _state.boxesToCome.value_or(std::vector<ScrewColor>())) room[color] += ScrewsInBox;
  for (const ScrewPreferenceVo& screw : _state.screws) {
    const ScrewState state = _state.stateOf(screw.id);
    if (state != ScrewState::InBox && state != ScrewState::Removed) --room[screw.color];
  }
  // Every colour must come out at exactly 0. With 2 red holes free and one red box to come,
  // ScrewsInBox + 2 red screws must still be outside the boxes; one more or one fewer and the list
  // doesn't fit.
  return std::ranges::all_of(room, [](const auto& color) { return color.second == 0; });
}

bool LevelPlay::needsBox() const {
  if (_state.boxesToCome) return !_state.boxesToCome->empty();
  const ColorHoles holes = BuildColorHoleCountDict();
  return std::ranges::any_of(_boxes.boxPreferenceVoList,
                             [&](const BoxPreferenceVo& box) { return !box.isExhausted(holes); });
}

ScrewColor LevelPlay::NextBoxColor(ScrewColor lastColor, bool isMatchHoleColor) {
  const bool easyMode = _state.easyBoxes > 0;
  // Each call uses up one easy box, even if the colour then comes from the fixed list. With
  // `easyBoxes` at 2, this call and the next count as easy.
  _state.easyBoxes = std::max(0, _state.easyBoxes - 1);
  if (auto& fixed = _state.boxesToCome) {
    if (fixed->empty()) return ScrewColor::None;
    ScrewColor next = fixed->front();
    fixed->erase(fixed->begin());
    return next;
  }
  _boxes.update(BuildColorHoleCountDict(), _state.screws);
  // For a slot that is opened as help: the easiest box whose colour waits in the tray. If none
  // matches, the usual draw below decides.
  if (isMatchHoleColor) {
    const std::vector<ScrewColor> waiting = GetColorSortedList();
    for (const BoxPreferenceVo& box : _boxes.boxPreferenceVoList) {  // the easiest first
      if (std::ranges::count(waiting, box.Color)) return box.Color;
    }
  }
  // Progress in percent of the screws in closed boxes: 30 of 120 give 25. The max avoids dividing
  // by 0 in a level without screws.
  BoxDraw::Moment moment{_moved * 100 / std::max(1, countScrews()), {}, lastColor};
  for (const LevelState::BoxInfo& box : _state.boxes) {
    if (box.isUnlocked && box.boxScrews.size() < ScrewsInBox) moment.busy.push_back(box.boxColor);
  }
  return _state.draw
      .FindBoxVoWithCurProgress(_boxes, _setting.row, easyMode ? _setting.boxesAfterRevive : _setting.boxes,
                                _setting.boxesUsually, moment)
      .value_or(ScrewColor::None);
}

std::vector<ScrewColor> LevelPlay::GetColorSortedList() const {
  std::vector<std::pair<ScrewColor, int>> counts;
  for (int screw : _state.holes) {
    if (screw < 0) continue;
    ScrewColor color = screwOf(screw).color;
    auto known = std::ranges::find(counts, color, &std::pair<ScrewColor, int>::first);
    known == counts.end() ? void(counts.push_back({color, 1})) : void(++known->second);
  }
  // Most frequent first; the stable sort leaves equal counts in the order of their first hole.
  // Red, blue, blue, green become blue, red, green.
  std::ranges::stable_sort(counts, std::greater(), &std::pair<ScrewColor, int>::second);
  std::vector<ScrewColor> colors;
  for (auto [color, count] : counts) colors.push_back(color);
  return colors;
}

// --- what is ---

bool LevelPlay::isStarted() const {
  const auto& locked = _setting.board.lockedSlots;
  // An extra hole or an opened slot counts as a start, even if no screw has been touched.
  bool bought = int(_state.holes.size()) > _setting.board.holes;
  for (size_t slot = 0; slot < locked.size(); ++slot) bought |= locked[slot] && _state.boxes[slot].isUnlocked;
  return bought || isMoving() || std::ranges::any_of(_state.screws, [](const ScrewPreferenceVo& screw) {
           return screw.status != eScrewStatus::Free;
         });
}

// A box that drops into a newly opened slot isn't busy: `row` offers it for screws while it is
// still dropping.
bool LevelPlay::isBusy(int slot) const {
  return std::ranges::any_of(_state.underWay, [&](const LevelState::UnderWay& next) {
    return next.which == slot && (next.what == next.BoxLeaves || next.what == next.BoxArrives);
  });
}

int LevelPlay::occupiedHoles() const {
  return int(std::ranges::count_if(_state.holes, [](int screw) { return screw >= 0; }));
}

int LevelPlay::firstLockedSlot() const {
  auto locked = std::ranges::find(_state.boxes, false, &LevelState::BoxInfo::isUnlocked);
  return locked == _state.boxes.end() ? -1 : int(locked - _state.boxes.begin());
}

int LevelPlay::countFlying(const std::vector<int>& screws) const {
  return int(std::ranges::count_if(_state.underWay, [&](const LevelState::UnderWay& next) {
    return next.what == next.ScrewLands && std::ranges::count(screws, next.which);
  }));
}

std::vector<BoxSlot> LevelPlay::row() const {
  std::vector<BoxSlot> row;
  for (const LevelState::BoxInfo& box : _state.boxes) {
    const int sent = int(box.boxScrews.size());
    // The size of `row` is the index of this box, as it hasn't been added yet. Room is judged by
    // the screws sent, but the last value passed on leaves out those still flying.
    bool takesScrews = box.isUnlocked && sent < ScrewsInBox && !isBusy(int(row.size()));
    row.push_back({box.boxColor, takesScrews, sent - countFlying(box.boxScrews)});
  }
  return row;
}

// --- moves ---

bool LevelPlay::mayTake(int id) const {
  // The cast makes a negative id huge, so it fails the same test as one that is too large.
  return size_t(id) < _state.screws.size() && !_won && !_lost && !isTrayFull() &&
         screwOf(id).status == eScrewStatus::Free;
}

bool LevelPlay::take(int id) {
  if (!mayTake(id)) return false;
  ScrewPreferenceVo& screw = screwOf(id);
  if (int slot = slotForTap(row(), screw.color); slot >= 0) {
    sendToBox(id, slot);
    return true;
  }
  // Before the screw gets its hole, as `leave` empties whichever hole holds it, and before the new
  // status, as `leave` takes only free screws out of the graph.
  leave(id);
  int hole = int(std::ranges::find(_state.holes, -1) - _state.holes.begin());
  _state.holes[size_t(hole)] = id;
  screw.setStatus(eScrewStatus::Hole);
  start({.what = LevelState::UnderWay::ScrewLands, .which = id, .seconds = LevelTimes::Flight});
  analyseAfter(screw, false);
  tell({.what = Happening::ScrewToHole, .screw = id, .hole = hole});
  return true;
}

// Only starts the hammer; `strike` does the work when the time is up. A piece that no screw holds
// is refused.
bool LevelPlay::breakPiece(int piece) {
  if (_won || _lost || size_t(piece) >= graph().countPieces() || graph().holders(piece).empty()) return false;
  start({.what = LevelState::UnderWay::HammerStrikes, .which = piece, .seconds = LevelTimes::Hammer});
  return true;
}

bool LevelPlay::openHole() {
  if (_won || !canOpenHole()) return false;
  start({.what = LevelState::UnderWay::HoleOpens, .seconds = LevelTimes::Drill});
  return true;
}

// A lost game isn't refused here, nor in `openHole` and `openSlot`, because these can still save
// it.
bool LevelPlay::sweepTray() {
  if (_won || occupiedHoles() == 0) return false;
  start({.what = LevelState::UnderWay::BroomSweeps, .seconds = LevelTimes::Broom});
  return true;
}

bool LevelPlay::openSlot() {
  const int slot = firstLockedSlot();
  if (_won || slot < 0 || !needsBox()) return false;
  analyse();
  // The colour is chosen while the slot still counts as locked, so the empty slot isn't among the
  // busy boxes of the draw.
  bringBox(slot, NextBoxColor(ScrewColor::None, true));
  LevelState::BoxInfo& box = _state.boxes[size_t(slot)];
  box.isUnlocked = true;
  _lost = false;
  start({.what = LevelState::UnderWay::BoxDropsIn, .which = slot, .seconds = LevelTimes::DropIn});
  tell({.what = Happening::BoxDropsIn, .slot = slot, .color = box.boxColor});
  return true;
}

// Opens a slot if it can, which takes back the loss at once. Otherwise the tray is swept, and the
// loss lasts until `ReviveEnds`, which also starts drilling a hole if `addsHole` is set.
bool LevelPlay::revive(bool addsHole) {
  const bool opensSlot = openSlot();
  if (!opensSlot) {
    sweepTray();
    start({.what = LevelState::UnderWay::ReviveEnds, .which = int(addsHole), .seconds = LevelTimes::BroomDone});
  }
  // Set after `openSlot`, so the box it has just brought doesn't use up one of the new easy boxes.
  _state.easyBoxes = _setting.row.revive_easy_box_count;
  ++_state.revives;
  return opensSlot;
}

void LevelPlay::win() {
  if (_won || _lost) return;
  _won = true;
  tell({.what = Happening::Won});
}

void LevelPlay::lose() {
  if (_won || _lost) return;
  _lost = true;
  tell({.what = Happening::Lost});
}

// --- screws on their way ---

/// It is no longer where it was, and whatever it was about to do is off.
void LevelPlay::leave(int id) {
  // A screw may be sent on before it has landed; its old landing must not be finished as well.
  std::erase_if(_state.underWay,
                [&](const LevelState::UnderWay& next) { return next.what == next.ScrewLands && next.which == id; });
  std::ranges::replace(_state.holes, id, -1);
  std::erase(_state.cache, id);
  // Screws that aren't free left the graph earlier. Callers therefore set the new status only
  // after this call.
  if (screwOf(id).status != eScrewStatus::Free) return;
  _setting.graph.removeScrew(id);
  _state.collect += int(std::erase(_state.key, id));
}

void LevelPlay::sendToBox(int id, int slot) {
  ScrewPreferenceVo& screw = screwOf(id);
  leave(id);
  std::vector<int>& inBox = _state.boxes[size_t(slot)].boxScrews;
  inBox.push_back(id);
  screw.setStatus(eScrewStatus::Box);
  const bool isFull = inBox.size() == ScrewsInBox;
  // The box counts as full as soon as its last screw is sent, though `closeIfFull` waits until all
  // have landed.
  if (isFull) {
    for (int taken : inBox) screwOf(taken).setStatus(eScrewStatus::Used);
  }
  start({.what = LevelState::UnderWay::ScrewLands, .which = id, .seconds = LevelTimes::Flight});
  analyseAfter(screw, isFull);
  tell({.what = Happening::ScrewToBox, .screw = id, .slot = slot, .hole = int(inBox.size()) - 1});
}

void LevelPlay::sendToCache(int id, double delay) {
  ScrewPreferenceVo& screw = screwOf(id);
  leave(id);
  _state.cache.push_back(id);
  screw.setStatus(eScrewStatus::Cache);
  start({.what = LevelState::UnderWay::ScrewLands, .which = id, .seconds = delay + LevelTimes::Flight});
  analyseAfter(screw, false);
  tell({.what = Happening::ScrewToCache, .screw = id, .seconds = delay});
}

/// From the tray and the side box on to boxes that have room: the tray from its first hole on, then the newest of the
/// side box.
void LevelPlay::sendWaiting() {
  // A copy, because `sendToBox` changes both the tray and the side box during the loop.
  std::vector<int> waiting = _state.holes;
  waiting.insert(waiting.end(), _state.cache.rbegin(), _state.cache.rend());
  for (int id : waiting) {
    // `row` is asked again for each screw, since the one before may have taken the last room.
    int slot = id < 0 ? -1 : slotForWaiting(row(), screwOf(id).color);
    if (slot >= 0) sendToBox(id, slot);
  }
}

// --- boxes ---

/// None: that slot stays without one.
void LevelPlay::bringBox(int slot, ScrewColor color) {
  // Numbers go up across all slots: with boxes 3 and 5 present, the next is 6. A slot left without
  // a box keeps its old number.
  int latest = 0;
  for (const LevelState::BoxInfo& box : _state.boxes) latest = std::max(latest, box.boxNumber);
  LevelState::BoxInfo& box = _state.boxes[size_t(slot)];
  box.boxColor = color;
  if (color != ScrewColor::None) box.boxNumber = latest + 1;
}

void LevelPlay::closeIfFull(int slot) {
  LevelState::BoxInfo& box = _state.boxes[size_t(slot)];
  // Emptying the box below also means that a second call for the same box stops here.
  if (box.boxScrews.size() < ScrewsInBox || countFlying(box.boxScrews) > 0) return;
  _moved += ScrewsInBox;
  // Adds up the occupied holes at each closing: 2 at one box and 3 at the next make 5.
  _state.occupiedHoles += occupiedHoles();
  Happening closes{.what = Happening::BoxCloses, .slot = slot, .color = box.boxColor};
  if (auto& pieces = _state.merge; pieces && pieces->contains(box.boxNumber)) {
    closes.piece = pieces->at(box.boxNumber);
    _state.mergeCollect.push_back(closes.piece);
  }
  // Must come before the colour is cleared: `lastColor` carries it on to the draw of the next box.
  // The slot is empty from now on, but `isBusy` keeps screws out until the next box has arrived.
  start({.what = LevelState::UnderWay::BoxLeaves,
         .which = slot,
         .lastColor = box.boxColor,
         .seconds = LevelTimes::Leaving * _setting.board.boxTime});
  box.boxColor = ScrewColor::None;
  box.boxScrews.clear();
  tell(closes);
}

// --- boosters at work ---

void LevelPlay::strike(int piece) {
  if (size_t(piece) >= graph().countPieces()) return;
  tell({.what = Happening::PieceBreaks, .piece = piece});
  // A copy, since sending a free screw away removes it from the graph whose list this is.
  for (int id : std::vector(graph().holders(piece))) {
    int slot = slotForWaiting(row(), screwOf(id).color);
    slot >= 0 ? sendToBox(id, slot) : sendToCache(id, 0);
  }
}

void LevelPlay::sweep() {
  const std::vector<int> holes = _state.holes;
  for (size_t hole = 0; hole < holes.size(); ++hole) {
    // The delay follows the hole's index, so empty holes leave a pause: screws in holes 0 and 2
    // start 2 * BetweenSwept apart.
    if (holes[hole] >= 0) sendToCache(holes[hole], LevelTimes::BetweenSwept * double(hole));
  }
}

// --- time ---

void LevelPlay::start(LevelState::UnderWay next) {
  // Keeps the queue sorted by the time left; of equal times, the one started first is finished
  // first.
  auto later = std::ranges::upper_bound(_state.underWay, next.seconds, {}, &LevelState::UnderWay::seconds);
  _state.underWay.insert(later, next);
}

// Entries hold the time they have left. With 0.2 and 0.5 in the queue, 0.3 seconds finish the
// first, and the second has 0.5 - 0.2 - 0.1 = 0.2 left.
void LevelPlay::advance(double seconds) {
  std::vector<LevelState::UnderWay>& queue = _state.underWay;
  auto pass = [&](double time) {
    for (LevelState::UnderWay& next : queue) next.seconds -= time;
  };
  while (!queue.empty() && queue.front().seconds <= seconds) {
    const LevelState::UnderWay done = queue.front();
    queue.erase(queue.begin());
    // Before `finish`, so that whatever it starts counts from this moment and may still end within
    // the same call.
    pass(done.seconds);
    seconds -= done.seconds;
    finish(done);
    checkEnd();
  }
  pass(seconds);
}

void LevelPlay::finish(const LevelState::UnderWay& done) {
  using enum LevelState::UnderWay::What;
  const int slot = done.which;
  switch (done.what) {
    case ScrewLands:
      tell({.what = Happening::ScrewLands, .screw = done.which});
      for (size_t i = 0; i < _state.boxes.size(); ++i) {
        // A screw that landed in the tray or the side box is found in no box, and nothing more
        // follows.
        if (std::ranges::count(_state.boxes[i].boxScrews, done.which)) return closeIfFull(int(i));
      }
      return;
    case BoxLeaves: {
      // Once all screws are in closed boxes, no further colour is drawn and the slot ends.
      ScrewColor next = _moved == countScrews() ? ScrewColor::None : NextBoxColor(done.lastColor, false);
      bringBox(slot, next);
      if (next == ScrewColor::None) return tell({.what = Happening::SlotEnds, .slot = slot});
      start({.what = BoxArrives,
             .which = slot,
             .seconds = LevelTimes::BeforeSlideIn + LevelTimes::SlideIn * _setting.board.boxTime});
      return tell({.what = Happening::NextBox, .slot = slot, .color = next});
    }
    case BoxArrives:
    case BoxDropsIn:
      tell({.what = done.what == BoxArrives ? Happening::BoxArrives : Happening::SlotOpened, .slot = slot});
      return sendWaiting();
    case HammerStrikes:
      return strike(done.which);
    case HoleOpens:
      // Asked again because another drill may have finished since this one was started.
      if (!canOpenHole()) return;
      _state.holes.push_back(-1);
      return tell({.what = Happening::HoleOpens, .hole = int(_state.holes.size()) - 1});
    case BroomSweeps:
      return sweep();
    case ReviveEnds:
      _lost = false;
      return tell(
          {.what = Happening::ReviveEnds, .hole = done.which > 0 && openHole() ? int(_state.holes.size()) : -1});
  }
}

/// A level ends when nothing moves any more that could still turn it.
void LevelPlay::checkEnd() {
  // While something moves, a landing or a new box may still relieve a full tray, so a loss has to
  // wait. A level without screws neither wins nor loses here.
  if (isMoving() || _state.screws.empty()) return;
  if (_moved == countScrews()) return win();
  if (isTrayFull()) lose();
}
