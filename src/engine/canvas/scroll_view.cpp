/*
 * Scrolls content along one axis by shifting its local position; offset() derives the scroll from
 * that position and setOffset() writes back only the difference. A drag keeps an offset without
 * resistance and shows a damped one; while no finger drags, late() springs or glides the content
 * on unscaled time. Listeners hear of moves through tellChange(), which setOffset() leaves to its
 * callers.
 */
#include "engine/canvas/scroll_view.h"

#include <cmath>

#include "engine/canvas/canvas.h"
#include "engine/time/clock.h"

namespace {
constexpr float Resistance = 0.4f;  // of a drag beyond the end
constexpr float GlideLeft = 0.1f;   // share of the speed that is left after a second
constexpr float SpringSeconds = 0.09f;
}  // namespace

float ScrollView::room() const {
  if (!_content) return 0;
  glm::vec2 spare = _content->size() * glm::vec2(_content->localScale()) - object().size();
  return std::max(0.0f, _horizontal ? spare.x : spare.y);
}

float ScrollView::offset() const {
  if (!_content) return 0;
  Rectangle view = object().rectangle(), own = _content->rectangle();
  glm::vec2 place = _content->localPosition(), scale = _content->localScale();
  return _horizontal ? view.min.x - (place.x + own.min.x * scale.x) : place.y + own.max.y * scale.y - view.max.y;
}

void ScrollView::setOffset(float offset) {
  if (!_content) return;
  float change = offset - this->offset();
  if (change == 0) return;
  glm::vec3 place = _content->localPosition();
  _horizontal ? place.x -= change : place.y += change;
  // The content is in place before contentMoved() runs, since RecyclingList picks its rows there
  // by the new offset and may set the offset again.
  _content->setLocalPosition(place);
  contentMoved();
}

void ScrollView::makeUpFor(float growth) {
  // The drag's own offset grows too, or the next drag step would jump back by the growth.
  _grabbedAt += growth;
  setOffset(offset() + growth);
}

float ScrollView::position() const {
  float all = room();
  if (all <= 0) return _horizontal ? 0 : 1;
  // With a room of 400, an offset of 100 is 0.25 when horizontal and 0.75 when vertical.
  return _horizontal ? offset() / all : 1 - offset() / all;
}

void ScrollView::setPosition(float position) {
  if (!std::isfinite(position)) return;
  setOffset((_horizontal ? position : 1 - position) * room());
  tellChange();
}

// Signed overshoot: with a room of 300, -20 gives -20, 320 gives 20, and what lies between gives
// 0.
float ScrollView::beyond(float offset) const { return offset < 0 ? offset : std::max(0.0f, offset - room()); }

void ScrollView::tellChange() {
  float now = offset();
  if (_telling || std::abs(now - _lastTold) < 0.01f) return;
  // Noted before the listeners run, so a move that one of them makes is still told by the next
  // call.
  _lastTold = now;
  _telling = true;
  onChanged();
  _telling = false;
}

void ScrollView::beginDrag(const PointerEvent&) {
  _dragging = true;
  _travelling = false;
  _speed = 0;
  _grabbedAt = offset();
  onBeginDrag();
}

void ScrollView::drag(const PointerEvent& event) {
  if (!_dragging) return;
  glm::vec2 moved = screenToLocal(object(), event.position) - screenToLocal(object(), event.position - event.delta);
  float change = _horizontal ? -moved.x : moved.y;
  _grabbedAt += change;
  float over = beyond(_grabbedAt);
  // A finger 50 units beyond the end shows the content only 20 beyond it.
  setOffset(_grabbedAt - over * (1 - Resistance));
  float seconds = float(std::max(gameClock().unscaledFrameTime(), 1e-4));
  _speed = glm::mix(_speed, change / seconds, 0.35f);
  tellChange();
}

void ScrollView::endDrag(const PointerEvent&) {
  if (!std::exchange(_dragging, false)) return;
  if (!_glides) _speed = 0;
  onEndDrag();
}

void ScrollView::late() {
  if (_dragging || !_content) return;
  float seconds = float(gameClock().unscaledFrameTime()), now = offset(), over = beyond(now);
  if (over != 0) {
    _speed = 0;
    // Exponential decay keeps the spring independent of the frame rate; below half a unit it snaps
    // to the end, or it would never arrive.
    float left = over * std::exp(-seconds / SpringSeconds);
    setOffset(now - over + (std::abs(left) < 0.5f ? 0 : left));
  } else if (_speed != 0) {
    setOffset(now + _speed * seconds);
    _speed *= std::pow(GlideLeft, seconds);
    if (std::abs(_speed) < 5) _speed = 0;
  }
  tellChange();
}

Tween scrollTo(const Ref<ScrollView>& view, float position, double seconds) {
  static constexpr Property Position{
      [](const Referable& target) { return glm::vec4(static_cast<const ScrollView&>(target).position()); },
      [](Referable& target, const glm::vec4& value) {
        auto& view = static_cast<ScrollView&>(target);
        // After a finger has taken over, the tween's remaining steps change nothing.
        if (view.isTravelling()) view.setPosition(value.x);
      }};
  if (view) view->beginTravel();
  return tween(Ref<Referable>(static_cast<Component*>(view.get())), Position, glm::vec4(position), seconds);
}
