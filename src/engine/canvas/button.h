#pragma once

#include "engine/canvas/pointer.h"
#include "engine/data/fields.h"
#include "engine/object/event.h"

/// Takes a tap. It gives under the finger and springs back. The template can name a method as "Class.method" of the
/// nearest such component upwards.
class Button : public Component, public PressHandler, public ClickHandler {
 public:
  Event<> onClick;

  template <class F>
  void fields(F& f) {
    f("click", _click), f("interactable", _interactable), f("still", _still);
  }

  const std::string& method() const { return _click; }
  bool isInteractable() const { return _interactable; }
  void setInteractable(bool interactable) { _interactable = interactable; }
  /// True while no canvas group above keeps input away.
  bool takesInput() const;

  void stayDown(bool stays);  ///< after a tap, until what it has begun is there
  /// How large it is drawn at this moment, 1 at rest.
  float give() const;

  void pressed(const PointerEvent& event) override;
  void released(const PointerEvent& event) override;
  void clicked(const PointerEvent& event) override;
  void press();  ///< as if tapped

 private:
  std::string _click;
  bool _interactable = true;
  bool _still = false;  ///< does not move when pressed: full-screen ones
  bool _down = false, _staysDown = false;
  double _changedAt = -10;
  uint64_t _clickedIn = 0;  ///< the frame
};

/// A button that stays on or off and shows a mark while it is on.
class Toggle : public Component, public ClickHandler {
 public:
  Event<bool> onChanged;

  template <class F>
  void fields(F& f) {
    f("on", _on), f("mark", _mark, Presence::WhenSet), f("offMark", _offMark, Presence::WhenSet);
    f("interactable", _interactable);
  }
  bool isOn() const { return _on; }
  void setOn(bool on);
  void setOnSilently(bool on);
  void setInteractable(bool interactable) { _interactable = interactable; }

  void created() override { setOnSilently(_on); }
  void clicked(const PointerEvent&) override;

 private:
  bool _on = false;
  bool _interactable = true;
  Ref<Object> _mark, _offMark;
};
