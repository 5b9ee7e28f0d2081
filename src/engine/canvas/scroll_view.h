#pragma once

#include "engine/canvas/pointer.h"
#include "engine/object/event.h"
#include "engine/time/tween.h"

/// Moves content of any size under a finger; it glides on and springs back at the ends.
class ScrollView : public Component, public DragHandler, public PressHandler {
 public:
  Event<> onChanged;  ///< its listeners may write the position; that does not call them again
  Event<> onBeginDrag, onEndDrag;

  template <class F>
  void fields(F& f) {
    f("content", _content), f("horizontal", _horizontal), f("glides", _glides), f("enabled", _takesDrags);
  }

  Ref<Object> content() const { return _content; }
  bool isHorizontal() const { return _horizontal; }
  bool takesDrags() const override { return _takesDrags; }
  void setTakesDrags(bool takes) { _takesDrags = takes; }
  void setGlides(bool glides) { _glides = glides; }

  /// Vertical: 0 at the bottom, 1 at the top; horizontal: 0 at the left, 1 at the right.
  float position() const;
  void setPosition(float position);
  /// How far the content can move, in canvas units.
  float room() const;
  /// Code scrolls it over time from now on, until the player takes over with a finger.
  void beginTravel() { _speed = 0, _travelling = true; }
  bool isTravelling() const { return _travelling; }

  void pressed(const PointerEvent&) override { _speed = 0; }
  void beginDrag(const PointerEvent& event) override;
  void drag(const PointerEvent& event) override;
  void endDrag(const PointerEvent& event) override;
  void late() override;

 protected:
  /// How far the content has moved away from its start: its top when vertical, its left otherwise.
  float offset() const;
  void setOffset(float offset);
  /// What lies before the view has grown by so much: what is in it stays where the player sees it, also under a finger.
  void makeUpFor(float growth);
  virtual void contentMoved() {}
  void tellChange();

 private:
  float beyond(float offset) const;

  Ref<Object> _content;
  bool _horizontal = false, _glides = true, _takesDrags = true;
  bool _dragging = false, _telling = false, _travelling = false;
  float _speed = 0;      // canvas units a second
  float _grabbedAt = 0;  // offset without resistance while dragging
  float _lastTold = -1;
};

Tween scrollTo(const Ref<ScrollView>& view, float position, double seconds);
