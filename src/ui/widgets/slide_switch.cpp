/*
 * Keeps a switch's state, knob and background in step, and ties a row of such switches to the
 * audio settings. A tap flips the state first and then raises clickEvent, while setSwitch() alone
 * raises nothing.
 */
#include "ui/widgets/slide_switch.h"

#include "engine/canvas/fade.h"
#include "ui/core/audio_manager.h"

void SlideSwitch::setSwitch(bool on, bool anim) {
  constexpr double Seconds = 0.2;
  _switchOn = on;
  // A track of 100 and a knob of 40 give 50 - 20 - 1 = 29, so the knob rests at 29 or -29.
  float way = rootNode->size().x / 2 - switchNode->size().x / 2 - 1, x = on ? way : -way;
  // A slide still running from an earlier tap would go on writing over the new position and alpha.
  killTweens(switchNode);
  killTweens(onImageBack);
  if (anim) {
    moveLocalX(switchNode, x, Seconds);
    fade(onImageBack, on ? 1 : 0, Seconds);
  } else {
    switchNode->setLocalPosition({x, switchNode->localPosition().y, 0});
    onImageBack->setAlpha(on ? 1 : 0);
  }
}

void SlideSwitch::onClick() {
  setSwitch(!_switchOn, true);
  clickEvent();
}

void AudioSwitches::start() {
  struct {
    bool (AudioManager::*isOn)() const;
    void (AudioManager::*turn)();
  } constexpr Sounds[] = {{&AudioManager::getMusicSwitch, &AudioManager::switchMusic},
                          {&AudioManager::getSoundSwitch, &AudioManager::switchSound},
                          {&AudioManager::getVibrateOn, &AudioManager::switchVibrate},
                          {&AudioManager::getVoiceSwitch, &AudioManager::switchVoice}};
  // Switches and settings pair up by index; whichever list is longer has its rest ignored.
  for (size_t i = 0; i < std::min(switches.size(), std::size(Sounds)); ++i) {
    switches[i]->setSwitch((AudioManager::Instance().*Sounds[i].isOn)(), false);
    switches[i]->clickEvent.add([turn = Sounds[i].turn] { (AudioManager::Instance().*turn)(); });
  }
}
