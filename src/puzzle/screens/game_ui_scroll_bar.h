/*
 * Declares a zoom bar that keeps its position as a share of the track and translates it into a
 * scale only when it sends it, so callers of the setters pass shares, not scales.
 */
#pragma once

#include "engine/canvas/pointer.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "foundation/event_keys.h"

/// How near the model is: a handle on a track, which two fingers move as well.
class GameUIScrollBar : public Component, public PressHandler, public DragHandler {
 public:
  // InitValue is a share, the other two are scales: 0.4 gives 0.8 + 0.5 * 0.4 = 1.0, the natural
  // size.
  static constexpr float InitValue = 0.4f, MaxScale = 1.3f, MinScale = 0.8f;
  Ref<Object> trans_progress, trans_dot;
  Ref<Label> text_progress;
  template <class F>
  void fields(F& f) {
    f("trans_progress", trans_progress), f("trans_dot", trans_dot), f("text_progress", text_progress);
  }

  void Init();
  void SetValue(float value, bool isSendEvent, bool isUseAnim);
  void SetValueWithTween(float targetValue, bool isSendEvent);
  float getCurrentValue() const { return _currentValue; }

  void created() override;
  void pressed(const PointerEvent& event) override;
  void drag(const PointerEvent& event) override;

 private:
  void draw();
  void sendScale() const;
  float shareAt(const PointerEvent& event) const;
  void onPinch(const ScrollScaleChangeWithPinch& pinch);

  // Set by a press and read by the drags that follow it.
  bool _isAllowDrag = false;
  float _currentValue = InitValue, _targetValue = InitValue;
  glm::vec2 _previousDragPosition{0};
  Tween _activeTweener;
};
