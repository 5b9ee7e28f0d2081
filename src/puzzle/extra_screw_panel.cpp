/*
 * Draws the tray's holes and the side box from the state of the level in play, which stays the
 * only source of their numbers. The first currentHoleCount holes are active and centred on the
 * plate. Each frame late compares the holes with those last reported, raises ScrewChanged on a
 * difference, and shows or hides the side box by whether the cache has screws.
 */
#include "puzzle/extra_screw_panel.h"

#include "foundation/event_manager.h"
#include "foundation/view_extension_methods.h"
#include "puzzle/screw_game.h"

namespace {

const LevelPlay& play() { return ScrewGame::Instance()->play(); }

}  // namespace

// --- what the level in play says of it ---

int ExtraScrewPanel::currentHoleCount() const { return int(play().state().holes.size()); }
bool ExtraScrewPanel::holesFilled() const { return play().isTrayFull(); }
int ExtraScrewPanel::GetOccupiedHoles() const { return play().occupiedHoles(); }
bool ExtraScrewPanel::CanAddHole() const { return play().canOpenHole(); }

// --- holes ---

void ExtraScrewPanel::Init() {
  setBoxShown(!play().state().cache.empty());
  RefreshHoles(false);
  for (const Ref<Object>& hole : holes) ViewExtensionMethods::RemoveAllChildren(*hole);
  ViewExtensionMethods::RemoveAllChildren(*cacheNode);
}

void ExtraScrewPanel::RefreshHoles(bool anim) {
  constexpr float Margin = 0.2f, UnitsInWorld = 100;
  const int open = currentHoleCount();
  if (plate) {
    // With holeWidth 0.78, five holes give (3.9 + 0.2) * 100 = 410.
    glm::vec2 size((float(open) * holeWidth + Margin) * UnitsInWorld, plate->size().y);
    killTweens(plate);
    anim ? void(resize(plate, size, 0.2)) : plate->setSize(size);
  }
  // placeOf centres the row: five holes of width 0.78 stand at -1.56, -0.78, 0, 0.78 and 1.56.
  for (int i = 0; i < int(holes.size()); ++i) {
    const Ref<Object>& hole = holes[size_t(i)];
    hole->setActive(i < open);
    if (i >= open) continue;
    killTweens(hole);
    if (anim) {
      moveLocal(hole, {placeOf(i), 0, 0}, 0.2);
    } else {
      hole->setLocalPosition({placeOf(i), 0, 0});
    }
  }
}

// The play must have opened the hole already. The sixth starts beside the fifth, at 1.56 + 0.78 =
// 2.34, and then glides with the others to its centred place, 1.95.
void ExtraScrewPanel::AddHole() {
  const int last = currentHoleCount() - 1;
  const float before = last > 0 ? holes[size_t(last - 1)]->localPosition().x : -holeWidth;
  holes[size_t(last)]->setLocalPosition({before + holeWidth, 0, 0});
  RefreshHoles(true);
}

glm::vec3 ExtraScrewPanel::GetNextHolePos() const {
  return holes[size_t(std::max(0, currentHoleCount() - 1))]->position() + glm::vec3(holeWidth, 0, 0);
}

void ExtraScrewPanel::DebugSetMaxHole() {
  ScrewGame::Instance()->openAllHoles();
  RefreshHoles(false);
}

/// Whoever shows the tray's boosters hears of a change once a frame, and the side box comes and goes with its screws.
void ExtraScrewPanel::late() {
  const LevelState& level = play().state();
  if (_shown != level.holes) {
    _shown = level.holes;
    EventManager::Instance().TriggerEvent(EventKeys::ScrewChanged);
  }
  level.cache.empty() ? HideBoxNode() : ShowBoxNode();
}

// --- the side box ---

void ExtraScrewPanel::setBoxShown(bool shown) {
  _sequence.kill();
  _boxShow = shown;
  boxNode->setActive(shown);
  ViewExtensionMethods::SetLocalPositionX(*boxNode, shown ? 0 : 2);
}

void ExtraScrewPanel::ShowBoxNode() {
  // late calls this every frame while the cache has screws, so only the first call may start the
  // slide.
  if (std::exchange(_boxShow, true)) return;
  // A hide still under way would otherwise switch the box off at its end.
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
