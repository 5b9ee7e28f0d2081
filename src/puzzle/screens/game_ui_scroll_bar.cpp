/*
 * Turns touches on a track into a share from 0 to 1 and sends it on as a scale. Presses, drags and
 * pinches end in one of the two setters, which clamp the share, stop the running tween, redraw
 * and, if asked, trigger ScrollScaleChange. _targetValue is where the bar is heading, and
 * _currentValue is what is drawn and sent on the way there.
 */
#include "puzzle/screens/game_ui_scroll_bar.h"

#include <cmath>

#include "engine/canvas/canvas.h"
#include "foundation/event_params.h"

void GameUIScrollBar::created() {
  EventManager::Instance().AddListener(EventKeys::ScrollScaleChangeWithPinch, this, &GameUIScrollBar::onPinch);
}

void GameUIScrollBar::Init() { SetValueWithTween(InitValue, true); }

void GameUIScrollBar::SetValue(float value, bool isSendEvent, bool isUseAnim) {
  if (isUseAnim) return SetValueWithTween(value, isSendEvent);
  _activeTweener.kill();
  _currentValue = _targetValue = std::clamp(value, 0.0f, 1.0f);
  draw();
  if (isSendEvent) sendScale();
}

void GameUIScrollBar::SetValueWithTween(float targetValue, bool isSendEvent) {
  _activeTweener.kill();
  _targetValue = std::clamp(targetValue, 0.0f, 1.0f);
  // Starts from the drawn value, so a new target in mid-flight causes no jump. The event goes out
  // at each step, and so the scale glides along with the handle.
  _activeTweener = tweenValue(_currentValue, _targetValue, 0.15, [this, isSendEvent](double value) {
                     _currentValue = float(value);
                     draw();
                     if (isSendEvent) sendScale();
                   }).owner(this);
}

void GameUIScrollBar::draw() {
  // At 0.4 the fill is 59.2 high, the dot stands at -13.2 and the text says 40%.
  trans_progress->setSize({23, 148 * _currentValue});
  trans_dot->setAnchoredPosition({trans_dot->anchoredPosition().x, 132 * _currentValue - 66});
  text_progress->setText(format("{0}%", int(std::nearbyint(100 * _currentValue))));
}

void GameUIScrollBar::sendScale() const {
  ScrollScaleChange change;
  change.value = MinScale + (MaxScale - MinScale) * _currentValue;
  EventManager::Instance().TriggerEvent(EventKeys::ScrollScaleChange, change);
}

float GameUIScrollBar::shareAt(const PointerEvent& event) const {
  Rectangle track = object().rectangle();
  // Beyond the ends of the track this falls outside 0 to 1; the setter clamps it.
  return (screenToLocal(object(), event.position).y - track.min.y) / track.size().y;
}

void GameUIScrollBar::pressed(const PointerEvent& event) {
  // The press decides for the whole drag: from the dot the value moves by the finger's way, from
  // elsewhere it follows the finger's place.
  _isAllowDrag = trans_dot->rectangle().contains(screenToLocal(*trans_dot, event.position));
  if (_isAllowDrag) {
    _previousDragPosition = screenToLocal(object(), event.position);
  } else {
    SetValueWithTween(shareAt(event), true);
  }
}

void GameUIScrollBar::drag(const PointerEvent& event) {
  if (!_isAllowDrag) return SetValueWithTween(shareAt(event), true);
  glm::vec2 at = screenToLocal(object(), event.position);
  // Adds to the target, not to the drawn value, which lags behind by the tween and would swallow
  // part of the movement.
  SetValueWithTween(_targetValue + (at.y - _previousDragPosition.y) / object().size().y, true);
  _previousDragPosition = at;
}

void GameUIScrollBar::onPinch(const ScrollScaleChangeWithPinch& pinch) { SetValue(pinch.value, true, false); }
