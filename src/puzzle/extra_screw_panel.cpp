#include "puzzle/extra_screw_panel.h"

#include "foundation/event_manager.h"
#include "foundation/view_extension_methods.h"
#include "puzzle/save_manager.h"
#include "puzzle/screw.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"

namespace {

Ref<ScrewBox> boxFor(const Screw& screw) { return ScrewGame::Instance()->boxForWaiting(screw.color); }

}  // namespace

// --- one hole ---

void ExtraScrewHole::Init() {
  if (_screw) destroy(&_screw->object());
  isFilled = false;
  setScrew(nullptr);
}

void ExtraScrewHole::late() {
  if (std::exchange(_screwChanged, false)) EventManager::Instance().TriggerEvent(EventKeys::ScrewChanged);
}

// --- the tray ---

void ExtraScrewPanel::Init() {
  for (const auto& hole : holes) hole->Init();
  setBoxShown(false);
  holesFilled = false;
  _currentHoleCount = std::min(initHoleCount, int(holes.size()));
  RefreshHoles(false);
  ViewExtensionMethods::RemoveAllChildren(*cacheNode);
  _cachedScrewList.clear();
}

void ExtraScrewPanel::RefreshHoles(bool anim) {
  constexpr float Margin = 0.2f, UnitsInWorld = 100;
  if (plate) {
    glm::vec2 size((float(_currentHoleCount) * holeWidth + Margin) * UnitsInWorld, plate->size().y);
    killTweens(plate);
    anim ? void(resize(plate, size, 0.2)) : plate->setSize(size);
  }
  for (int i = 0; i < int(holes.size()); ++i) {
    Ref<Object> hole = &holes[size_t(i)]->object();
    hole->setActive(i < _currentHoleCount);
    if (i >= _currentHoleCount) continue;
    killTweens(hole);
    if (anim) {
      moveLocal(hole, {placeOf(i), 0, 0}, 0.2);
    } else {
      hole->setLocalPosition({placeOf(i), 0, 0});
    }
  }
}

int ExtraScrewPanel::GetOccupiedHoles() const {
  int taken = 0;
  for (int i = 0; i < _currentHoleCount; ++i) taken += holes[size_t(i)]->isFilled;
  return taken;
}

Ref<Object> ExtraScrewPanel::GetHoleTarget(Screw& screw, int& holeIndex) {
  holeIndex = -1;
  for (int i = 0; i < _currentHoleCount && holeIndex < 0; ++i) {
    if (holes[size_t(i)]->isFilled) continue;
    holeIndex = i;
    holes[size_t(i)]->isFilled = true;
    holes[size_t(i)]->setScrew(&screw);
  }
  if (AreAllHolesFilled()) holesFilled = true;
  return holeIndex < 0 ? nullptr : &holes[size_t(holeIndex)]->object();
}

void ExtraScrewPanel::AddHole() {
  if (!CanAddHole()) return;
  Object& next = holes[size_t(_currentHoleCount)]->object();
  next.setActive(true);
  float x = _currentHoleCount > 0 ? holes[size_t(_currentHoleCount - 1)]->object().localPosition().x + holeWidth : 0;
  next.setLocalPosition({x, 0, 0});
  ++_currentHoleCount;
  RefreshHoles(true);
  SaveManager::Instance().HoleCountChanged(_currentHoleCount);
}

glm::vec3 ExtraScrewPanel::GetNextHolePos() const {
  return holes[size_t(std::max(0, _currentHoleCount - 1))]->object().position() + glm::vec3(holeWidth, 0, 0);
}

void ExtraScrewPanel::DebugSetMaxHole() {
  _currentHoleCount = int(holes.size());
  RefreshHoles(false);
  SaveManager::Instance().HoleCountChanged(_currentHoleCount);
}

// --- on to the boxes ---

void ExtraScrewPanel::CheckScrews() {
  SaveManager& save = SaveManager::Instance();
  for (int i = 0; i < _currentHoleCount; ++i) {
    ExtraScrewHole& hole = *holes[size_t(i)];
    Ref<Screw> screw = hole.screw();
    Ref<ScrewBox> box = screw ? boxFor(*screw) : nullptr;
    if (!box) continue;
    holesFilled = false;
    screw->StopMoveSeq();
    hole.isFilled = false;
    save.HoleScrewToBox(*screw, i, *box);
    screw->MoveToScrewBox(box, false);
    hole.setScrew(nullptr);
  }
  bool anyCached = !_cachedScrewList.empty();
  for (size_t i = _cachedScrewList.size(); i-- > 0;) {
    Ref<Screw> screw = _cachedScrewList[i];
    Ref<ScrewBox> box = screw ? boxFor(*screw) : nullptr;
    if (!box) continue;
    _cachedScrewList.erase(_cachedScrewList.begin() + std::ptrdiff_t(i));
    screw->StopMoveSeq();  // it may still be on its way here
    screw->animNode->setActive(true);
    save.CacheScrewToBox(*screw, *box);
    screw->MoveToScrewBox(box, true);
  }
  if (anyCached && _cachedScrewList.empty()) HideBoxNode();
}

// --- the side box ---

bool ExtraScrewPanel::CanCacheScrews() const {
  for (int i = 0; i < _currentHoleCount; ++i) {
    if (holes[size_t(i)]->screw()) return true;
  }
  return false;
}

void ExtraScrewPanel::CacheScrews() {
  holesFilled = false;
  for (int i = 0; i < _currentHoleCount; ++i) {
    ExtraScrewHole& hole = *holes[size_t(i)];
    Ref<Screw> screw = hole.screw();
    if (!screw) continue;
    MoveToCacheNode(*screw, 0.1f * float(i));
    hole.isFilled = false;
    hole.setScrew(nullptr);
  }
  ShowBoxNode();
}

void ExtraScrewPanel::MoveToCacheNode(Screw& screw, float delay) {
  _cachedScrewList.push_back(&screw);
  SaveManager::Instance().ScrewToCache(screw);
  screw.vo->setStatus(eScrewStatus::Cache);
  if (ScrewBox::CalculateOutDegreePerScrew)
    EventManager::Instance().TriggerEvent(EventKeys::UpdateScrewPreferenceValue);
  ScrewStatusChangedEventParam change;
  change.TargetScrew = &screw;
  EventManager::Instance().TriggerEvent(EventKeys::ScrewStatusChanged, &change);
  screw.object().setParent(cacheNode.get());
  screw.MoveScrewToCacheNode(cacheNode, delay);
}

void ExtraScrewPanel::setBoxShown(bool shown) {
  _sequence.kill();
  _boxShow = shown;
  boxNode->setActive(shown);
  ViewExtensionMethods::SetLocalPositionX(*boxNode, shown ? 0 : 2);
}

void ExtraScrewPanel::ShowBoxNode() {
  if (std::exchange(_boxShow, true)) return;
  _sequence.kill();
  boxNode->setActive(true);
  ViewExtensionMethods::SetLocalPositionX(*boxNode, 2);
  _sequence = sequence(this).append(moveLocalX(boxNode, -0.2f, 0.2)).append(moveLocalX(boxNode, 0, 0.15));
}

void ExtraScrewPanel::HideBoxNode() {
  if (!std::exchange(_boxShow, false)) return;
  _sequence.kill();
  _sequence = sequence(this)
                  .wait(0.3)
                  .append(moveLocalX(boxNode, -0.2f, 0.15))
                  .append(moveLocalX(boxNode, 2, 0.2))
                  .call([this] { boxNode->setActive(false); });
}

// --- a saved level ---

void ExtraScrewPanel::SetHoleScrew(int holeIndex, Screw& screw) {
  ExtraScrewHole& hole = *holes.at(size_t(holeIndex));
  screw.vo->setStatus(eScrewStatus::Hole);
  screw.sitIn(hole.object(), Screw::screwInHoleScale);
  if (hole.isFilled) return;
  hole.isFilled = true;
  hole.setScrew(&screw);
}

void ExtraScrewPanel::AddCachedScrew(Screw& screw) {
  _cachedScrewList.push_back(&screw);
  screw.vo->setStatus(eScrewStatus::Cache);
  screw.sitIn(*cacheNode, Screw::screwInCacheScale);
  screw.animNode->setActive(false);
}

void ExtraScrewPanel::InitRecoverInfo(bool showBox, int holeCount) {
  setBoxShown(showBox);
  while (_currentHoleCount < holeCount && CanAddHole()) AddHole();
  if (AreAllHolesFilled()) holesFilled = true;
}

std::vector<ScrewColor> ExtraScrewPanel::GetColorSortedList() const {
  std::vector<std::pair<ScrewColor, int>> counts;
  for (int i = 0; i < _currentHoleCount; ++i) {
    Ref<Screw> screw = holes[size_t(i)]->screw();
    if (!screw) continue;
    auto known = std::ranges::find(counts, screw->color, &std::pair<ScrewColor, int>::first);
    known == counts.end() ? void(counts.push_back({screw->color, 1})) : void(++known->second);
  }
  std::ranges::stable_sort(counts, std::greater(), &std::pair<ScrewColor, int>::second);
  std::vector<ScrewColor> colors;
  for (auto [color, count] : counts) colors.push_back(color);
  return colors;
}
