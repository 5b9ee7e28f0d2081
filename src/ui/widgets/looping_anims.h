#pragma once

#include "engine/canvas/image.h"
#include "engine/time/tween.h"

// Small movements that never end, for buttons, icons and spinners.

/// Turns a wheel on an ad button.
class AdIconEffect : public Component {
 public:
  Ref<Image> iconAd;
  Ref<Object> loadingNode;
  float anglePerSec = 180;
  template <class F>
  void fields(F& f) {
    f("iconAd", iconAd), f("loadingNode", loadingNode), f("anglePerSec", anglePerSec);
  }
  void update() override;
};

/// A spinner that its owner shows and hides.
class LoadingEffect : public Component {
 public:
  Ref<Object> animNode;
  float anglePerSec = 180;
  template <class F>
  void fields(F& f) {
    f("animNode", animNode), f("anglePerSec", anglePerSec);
  }
  void showLoading(bool show);
  void update() override;

 private:
  bool _animFlag = false;
};

/// Turns clockwise, slowly.
class RotateEffect : public Component {
 public:
  float rotateTime = 20;  ///< seconds for a whole turn
  template <class F>
  void fields(F& f) {
    f("rotateTime", rotateTime);
  }
  void update() override;
};

/// Two quick pulses and a short rest.
class QuickBreathAnim : public Component {
 public:
  void start() override;
  void stopAnim();
  void destroyed() override { stopAnim(); }

 private:
  Sequence _sequence;
};

/// The same in height alone, when its owner wants it.
class QuickVerticalBreathAnim : public Component {
 public:
  void StartAnim();
  void StopAnim();
  void destroyed() override { StopAnim(); }

 private:
  Sequence _sequence;
};

/// Two pulses and a long rest.
class SlowBreathAnim : public Component {
 public:
  void start() override { StartAnim(); }
  void StartAnim();
  void Stop() { _sequence.kill(); }
  void Reset() { object().setLocalScale(1); }
  void destroyed() override { Stop(); }

 private:
  Sequence _sequence;
};
