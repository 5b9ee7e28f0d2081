/*
 * Fits the columns of icons to the screen and moves icons smoothly when the set of them changes.
 * In late the layout is settled first, then compared with the places of the last frame; a
 * difference or an unfinished move starts glide. Afterwards all columns get one common scale,
 * taken from the highest.
 */
#include "home/entrance_columns.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/object/world.h"
#include "engine/time/clock.h"
#include "engine/time/tween.h"
#include "foundation/device_helper.h"
#include "foundation/view_extension_methods.h"

static float heightOf(const Object& column) {
  constexpr float Gap = 12;
  float height = 0;
  for (size_t i = 0; i < column.children().size(); ++i) {
    if (const Object* icon = column.child(i); icon->isActive()) height += icon->size().y * icon->localScale().y + Gap;
  }
  return height;
}

/// One step on the way there, ever slower; all of it while home comes up.
float EntranceColumns::towards(float goal, float from, float slowest) const {
  // The step shrinks with the distance, and slowest keeps it from fading out before the goal. From
  // 0 to 100 with slowest 150 and a frame of 0.02 seconds it is (1000 + 150) * 0.02 = 23. The
  // clamp stops it from overshooting.
  const float step = (10 * std::abs(goal - from) + slowest) * float(gameClock().frameTime());
  return _arriving > 0 ? goal : std::clamp(goal, from - step, from + step);
}

std::vector<EntranceColumns::Place> EntranceColumns::places() const {
  std::vector<Place> places;
  places.reserve(_places.size());
  for (const Ref<Object>& column : columns) {
    for (Object* icon : column->children()) {
      // A doomed icon is still among the children but no longer counts as standing there.
      if (icon->isActive() && !icon->isDoomed()) places.push_back({icon, icon->localPosition().y});
    }
  }
  return places;
}

/// From where the icons stood to where the layout puts them. New ones grow, and need more room in each frame.
void EntranceColumns::glide() {
  auto lastOf = [this](const Place& place) { return std::ranges::find(_places, place.icon, &Place::icon); };
  for (const Place& place : places()) {
    if (_arriving == 0 && lastOf(place) == _places.end()) scale(place.icon, 1, 0.25).from(glm::vec3(0));
  }
  // Gliding has moved icons away from their layout places, so the layout must run again before
  // places can read the goals.
  for (const Ref<Object>& column : columns) world().noteLayout(*column);
  settleLayout();
  std::vector<Place> now = places();
  _moves = false;
  for (Place& place : now) {
    const float goal = place.height;
    if (auto last = lastOf(place); last != _places.end()) place.height = towards(goal, last->height, 150);
    if (place.height != goal) ViewExtensionMethods::SetLocalPositionY(*place.icon, place.height);
    // A new icon that is still growing keeps the glide going, even when the others have arrived.
    _moves = _moves || place.height != goal || place.icon->localScale().y != 1;
  }
  _places = std::move(now);
}

void EntranceColumns::late() {
  settleLayout();
  if (_moves || places() != _places) glide();

  // Starting at 1 keeps the division below from meeting a zero when no icon is shown.
  float notch = std::abs(DeviceHelper::Instance()->getSafeAreaOffset(1).y), highest = 1;
  for (const Ref<Object>& column : columns) highest = std::max(highest, heightOf(*column));
  const float size = std::min(1.0f, (Canvas::height() - notch - top - bottom) / highest);
  for (const Ref<Object>& column : columns) {
    if (const float last = column->localScale().x; size != last) column->setLocalScale(towards(size, last, 0.1f));
  }
  _arriving = std::max(0, _arriving - 1);
}
