#include "rules/quick_game.h"

#include <algorithm>

#include "foundation/util.h"
#include "rules/box_choice.h"
#include "rules/colour_choice.h"

namespace {

constexpr int ScrewsInBox = 3;

class Game {
 public:
  Game(const LevelGraph& model, const TableLevelItem& level, const TableDiffcultConfig& difficulty, int openBoxes,
       int extraHoles)
      : _graph(model),
        _level(level),
        _difficulty(difficulty),
        _records(model.countScrews()),
        _row(size_t(openBoxes)),
        _holeCount(extraHoles) {
    for (size_t i = 0; i < _records.size(); ++i) {
      _records[i].id = int(i);
      _screws.push_back(&_records[i]);
    }
    CalculateScrewOutDegrees(_screws, _graph);
    colourScrews();
    _boxes.create(_screws);
    _boxes.update(freeHoles(), _screws);
    for (BoxSlot& slot : _row) bringBox(slot);
  }

  QuickGame play() {
    QuickGame result;
    while (int(_holes.size()) < _holeCount) {
      int screw = choose();
      if (screw < 0) break;
      take(screw);
      result.mostParked = std::max(result.mostParked, int(_holes.size()));
    }
    result.left = int(_records.size()) - _gone;
    result.won = result.left == 0;
    return result;
  }

 private:
  void colourScrews() {
    std::vector<ScrewColor> colors =
        InitColors(PickColor(int(_level.screw_counts.size())), _level.screw_counts, int(_records.size()));
    std::vector<int> order = orderByDegree(_screws);
    if (_level.screw_shuffle_interval.empty()) {
      Util::ShuffleList(colors);
    } else {
      shuffleInWindows(colors, _level.screw_shuffle_range, _level.screw_shuffle_interval);
    }
    for (size_t i = 0; i < colors.size(); ++i) _records[size_t(order[i])].color = colors[i];
  }

  ColorHoles freeHoles() const {
    ColorHoles holes;
    for (const BoxSlot& slot : _row) {
      if (slot.takesScrews) holes[slot.color] += ScrewsInBox - slot.landed;
    }
    return holes;
  }

  void bringBox(BoxSlot& slot) {
    _boxes.RemoveExhaustedBoxVo(freeHoles());
    BoxDraw::Moment moment{_gone * 100 / int(_records.size()), {}, slot.color};
    for (const BoxSlot& other : _row) {
      if (other.takesScrews) moment.busy.push_back(other.color);
    }
    auto color = _draw.FindBoxVoWithCurProgress(_boxes, _level, _difficulty.dic, _difficulty.dic, moment);
    slot = {color.value_or(ScrewColor::None), color.has_value(), 0};
  }

  /// A screw that a box waits for, else the first on the way to the nearest such screw, else any that can leave.
  int choose() const {
    const ScrewPreferenceVo *nearest = nullptr, *any = nullptr;
    for (const ScrewPreferenceVo& screw : _records) {
      if (screw.status != eScrewStatus::Free) continue;
      if (!any && screw.OutDegree == 1) any = &screw;
      if (slotForTap(_row, screw.color) >= 0 && (!nearest || screw.OutDegree < nearest->OutDegree)) nearest = &screw;
    }
    if (nearest) {
      for (int id : nearest->OutPathScrews) {
        if (_records[size_t(id)].OutDegree == 1) return id;
      }
    }
    return any ? any->id : -1;
  }

  void take(int screw) {
    ScrewPreferenceVo& record = _records[size_t(screw)];
    _graph.removeScrew(screw);
    if (int slot = slotForTap(_row, record.color); slot >= 0) {
      seat(record, _row[size_t(slot)]);
    } else {
      record.setStatus(eScrewStatus::Hole);
      _holes.push_back(screw);
      analyse();
    }
  }

  void seat(ScrewPreferenceVo& screw, BoxSlot& slot) {
    screw.setStatus(eScrewStatus::Box);
    slot.takesScrews = ++slot.landed < ScrewsInBox;
    analyse();
    if (slot.takesScrews) return;
    _gone += ScrewsInBox;
    bringBox(slot);
    for (size_t i = 0; i < _holes.size();) {
      ScrewPreferenceVo& waiting = _records[size_t(_holes[i])];
      int next = slotForWaiting(_row, waiting.color);
      if (next < 0) {
        ++i;
        continue;
      }
      _holes.erase(_holes.begin() + std::ptrdiff_t(i));
      seat(waiting, _row[size_t(next)]);
      i = 0;  // another box may have come
    }
  }

  void analyse() {
    CalculateScrewOutDegrees(_screws, _graph);
    _boxes.update(freeHoles(), _screws);
  }

  LevelGraph _graph;
  const TableLevelItem& _level;
  const TableDiffcultConfig& _difficulty;
  std::vector<ScrewPreferenceVo> _records;
  std::vector<ScrewPreferenceVo*> _screws;
  std::vector<BoxSlot> _row;
  std::vector<int> _holes;
  BoxPreferences _boxes;
  BoxDraw _draw;
  int _holeCount = 0, _gone = 0;
};

}  // namespace

QuickGame playQuickly(const LevelGraph& model, const TableLevelItem& level, const TableDiffcultConfig& difficulty,
                      int openBoxes, int extraHoles) {
  return Game(model, level, difficulty, openBoxes, extraHoles).play();
}
