#pragma once

#include "engine/canvas/image.h"
#include "engine/object/event.h"

/// A knob that slides to one side for on and to the other for off.
class SlideSwitch : public Component {
 public:
  Ref<Object> rootNode, switchNode;  ///< the track and the knob
  Ref<Image> onImageBack;
  Event<> clickEvent;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode), f("switchNode", switchNode), f("onImageBack", onImageBack);
  }
  template <class F>
  void methods(F& f) {
    f("onClick", &SlideSwitch::onClick);
  }
  void setSwitch(bool on, bool anim);
  bool isOn() const { return _switchOn; }
  void onClick();

 private:
  bool _switchOn = false;
};

/// The player's four switches, in the settings and in a paused level.
class AudioSwitches : public Component {
 public:
  std::vector<Ref<SlideSwitch>> switches;  ///< music, sound, vibration, notifications
  template <class F>
  void fields(F& f) {
    f("switches", switches);
  }
  void start() override;
};
