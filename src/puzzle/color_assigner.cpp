#include "puzzle/color_assigner.h"

#include <chrono>

#include "analytics/log_manager.h"
#include "assets/table_manager.h"
#include "foundation/event_manager.h"
#include "foundation/logging.h"
#include "foundation/util.h"
#include "profile/profile_manager.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/save_manager.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "rules/dda.h"

bool ColorAssigner::s_OutputScrewInfos = false;

void ColorAssigner::created() {
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::UpdateScrewPreferenceValue, this, &ColorAssigner::onUpdateScrewReferenceValue);
  events.AddListener(EventKeys::ScrewStatusChanged, this, &ColorAssigner::OnScrewStatusChanged);
}
void ColorAssigner::destroyed() {
  EventManager& events = EventManager::Instance();
  events.RemoveListener(EventKeys::UpdateScrewPreferenceValue, this, &ColorAssigner::onUpdateScrewReferenceValue);
  events.RemoveListener(EventKeys::ScrewStatusChanged, this, &ColorAssigner::OnScrewStatusChanged);
}

// --- a level's start ---

void ColorAssigner::begin(ScrewLevel& screwLevel, const TableLevelItem& levelItem) {
  level = &screwLevel;
  _tableLevelItem = levelItem;
  _boxColorSeq.clear();
  _boxIndex = 0;
  _draw = {};
  _difficultyDic = &DDA::Apply(levelItem, LogManager::Instance().GetValidCurLevelFailTimes());
  _vos.clear();
  for (const auto& vo : screwLevel.vos) _vos.push_back(vo.get());
}

void ColorAssigner::AssignColor2Screw(const std::vector<ScrewColor>& screwColors, bool sortByDegree) {
  _screwColorCountDic.clear();
  std::vector<int> order;
  if (sortByDegree) {
    order = orderByDegree(_vos);
  } else {
    for (const ScrewPreferenceVo* vo : _vos) order.push_back(vo->id);
  }
  for (size_t i = 0; i < std::min(order.size(), screwColors.size()); ++i) {
    if (auto screw = level->GetScrewList()[size_t(order[i])]) screw->SetColor(screwColors[i]);
    ++_screwColorCountDic[int(screwColors[i])];
  }
  if (s_OutputScrewInfos) Logging::Log("ScrewColorStats," + writeJson(writeValue(_screwColorCountDic)));
}

void ColorAssigner::timed(const std::function<void()>& work) {
  using Clock = std::chrono::steady_clock;
  auto begun = Clock::now();
  work();
  double milliseconds = std::chrono::duration<double, std::milli>(Clock::now() - begun).count();
  LogManager::Instance().setDegreeTime(int(milliseconds));
  Logging::Log(fmt::format("耗时: {:.2f}ms", milliseconds));
}

void ColorAssigner::openBoxes(bool takeNumbers) {
  for (const Ref<ScrewBox>& box : ScrewGame::Instance()->screwBoxes) {
    if (!box->IsUnlocked()) continue;
    if (takeNumbers) box->SetBoxNumber();
    box->SetColor(NextBoxColor(ScrewColor::None, false, false));
    SaveManager::Instance().BoxInit(*box);
  }
}

void ColorAssigner::Init(ScrewLevel& screwLevel, const TableLevelItem& levelItem) {
  begin(screwLevel, levelItem);
  std::vector<ScrewColor> colors =
      InitColors(PickColor(int(levelItem.screw_counts.size())), levelItem.screw_counts, int(_vos.size()));
  Util::ShuffleList(colors);
  AssignColor2Screw(colors, false);
  _boxes.create(_vos);
  timed([this] { onUpdateScrewReferenceValue(nullptr); });
  openBoxes(true);
}

void ColorAssigner::InitWithColorStrategy(ScrewLevel& screwLevel, const TableLevelItem& levelItem) {
  begin(screwLevel, levelItem);
  std::vector<ScrewColor> colors =
      InitColors(PickColor(int(levelItem.screw_counts.size())), levelItem.screw_counts, int(_vos.size()));
  shuffleInWindows(colors, levelItem.screw_shuffle_range, levelItem.screw_shuffle_interval);
  timed([&] {
    analyse();
    AssignColor2Screw(colors, true);  // the front of the list goes to the most reachable screws
    _boxes.create(_vos);
    _boxes.update(BuildColorHoleCountDict(), _vos);
  });
  openBoxes(true);
}

void ColorAssigner::InitFixedSeq(ScrewLevel& screwLevel, const TableLevelItem& levelItem,
                                 const std::vector<ScrewColor>& screwColors, const std::vector<ScrewColor>& boxColors) {
  begin(screwLevel, levelItem);
  AssignColor2Screw(screwColors, false);
  _boxes.create(_vos);
  onUpdateScrewReferenceValue(nullptr);
  _boxColorSeq = boxColors;
  openBoxes(false);
}

void ColorAssigner::InitRecoverSeq(ScrewLevel& screwLevel, const TableLevelItem& levelItem) {
  begin(screwLevel, levelItem);
  auto game = ScrewGame::Instance();
  const LevelSave save = SaveManager::Instance().save();
  const auto& screws = screwLevel.GetScrewList();
  AssignColor2Screw(save.colors, false);
  int removed = 0;
  for (size_t i = 0; i < save.states.size(); ++i) {
    if (save.states[i] != ScrewState::Removed) continue;
    _vos[i]->setStatus(eScrewStatus::Used);
    screws[i]->RestoreToDestroyed();
    ++removed;
  }
  _boxes.create(_vos);
  SaveManager::Instance().RecoverLevel(screwLevel);
  for (size_t box = 0; box < save.boxes.size(); ++box) {
    game->screwBoxes[box]->RecoverBox(save.boxes[box]);
    for (size_t hole = 0; hole < save.boxes[box].boxScrews.size(); ++hole)
      screws[size_t(save.boxes[box].boxScrews[hole])]->RestoreToBox(int(box), int(hole));
  }
  bool anyCached = false;
  for (size_t i = 0; i < save.states.size(); ++i) {
    if (save.states[i] == ScrewState::InHole) {
      auto hole = std::ranges::find(save.holes, int(i));
      screws[i]->RestoreToHole(int(hole - save.holes.begin()));
    } else if (save.states[i] == ScrewState::InCache) {
      screws[i]->RestoreToCache();
      anyCached = true;
    }
  }
  timed([this] { onUpdateScrewReferenceValue(nullptr); });
  game->extraScrewPanel->InitRecoverInfo(anyCached, int(save.holes.size()));
  game->curMovedScrewCount = removed;
  game->CheckLevelRecoverStart();
}

// --- the next box ---

ScrewColor ColorAssigner::NextBoxColor(ScrewColor lastColor, bool isMatchHoleColor, bool easyMode) {
  if (!_boxColorSeq.empty()) return _boxIndex < _boxColorSeq.size() ? _boxColorSeq[_boxIndex++] : ScrewColor::None;
  if (!level) return ScrewColor::None;
  auto game = ScrewGame::Instance();
  _boxes.RemoveExhaustedBoxVo(BuildColorHoleCountDict());

  if (std::vector<ScrewColor> waiting = game->extraScrewPanel->GetColorSortedList();
      isMatchHoleColor && !waiting.empty()) {
    // The list is in order of difficulty: the first that waits in a hole is the easiest.
    for (const BoxPreferenceVo& box : _boxes.boxPreferenceVoList) {
      if (std::ranges::count(waiting, box.Color)) return box.Color;
    }
  }
  BoxDraw::Moment moment;
  moment.progress = game->curMovedScrewCount * 100 / std::max(1, level->getScrewTotal());
  moment.lastColor = lastColor;
  for (const Ref<ScrewBox>& box : game->screwBoxes) {
    if (box->IsUnlocked() && !box->holesFilled) moment.busy.push_back(box->Color());
  }
  const TableDiffcultConfig& table = TableManager::GetTableDiffcultConfig(_tableLevelItem.difficult_config_ref);
  auto color = _draw.FindBoxVoWithCurProgress(_boxes, _tableLevelItem, easyMode ? table.reviveDic : *_difficultyDic,
                                              table.dic, moment);
  if (color) return *color;
  Logging::Log("找不到可用color, 已经没有合适的颜色进行输出, 不再生成盒子");
  return ScrewColor::None;
}

// --- keeping up with the level ---

ColorHoles ColorAssigner::BuildColorHoleCountDict() const {
  ColorHoles holes;
  for (const Ref<ScrewBox>& box : ScrewGame::Instance()->screwBoxes) {
    if (box->IsUnlocked() && !box->holesFilled && !box->isOver && box->Color() != ScrewColor::None)
      holes[box->Color()] += box->AvailableHoleCount();
  }
  return holes;
}

void ColorAssigner::analyse() {
  for (int id : CalculateScrewOutDegrees(_vos, level->graph)) {
    const ProfileManager& profile = ProfileManager::Instance();
    int current = profile.getCurLevel();
    Logging::LogErrorFormat("[Level_{0}][{1}]{2}: {3}", current,
                            TableManager::GetLevelInfoItem(profile.convertToCfgLevel(current).first).prefabName,
                            format("screw_{0}", id), _vos[size_t(id)]->OutDegree);
  }
}

void ColorAssigner::onUpdateScrewReferenceValue(const IEventParam*) {
  if (!level || _vos.empty()) return;
  analyse();
  _boxes.update(BuildColorHoleCountDict(), _vos);
  EventManager::Instance().TriggerEvent(EventKeys::PreferenceValueComplete);
}

void ColorAssigner::OnScrewStatusChanged(const IEventParam* param) {
  auto* change = dynamic_cast<const ScrewStatusChangedEventParam*>(param);
  if (!level || !change || ScrewBox::CalculateOutDegreePerScrew || change->holesFilled || !change->TargetScrew) return;
  _boxes.update(change->TargetScrew->color, BuildColorHoleCountDict(), _vos);
  EventManager::Instance().TriggerEvent(EventKeys::PreferenceValueComplete);
}
