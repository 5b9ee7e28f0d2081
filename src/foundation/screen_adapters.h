#pragma once

#include "engine/drawing/camera.h"
#include "engine/object/object.h"

/// Gives the canvas's camera the height that the screen's shape asks for.
class CameraAdapter : public Component {
 public:
  void created() override { Adapt(); }
  void Adapt();
};

/// The main camera, and a shake of it.
class MainCameraAdapter : public Component {
 public:
  Ref<Camera> camera;
  Ref<Object> lightNode;
  int designHeight = 1662;
  float baseOrthographicSize = 15.5f;

  template <class F>
  void fields(F& f) {
    f("camera", camera), f("lightNode", lightNode), f("designHeight", designHeight);
    f("baseOrthographicSize", baseOrthographicSize);
  }
  template <class F>
  void methods(F& f) {
    f("Shake", &MainCameraAdapter::Shake);
  }
  void created() override;
  void Shake();

 private:
  /// As the screen is wide, so much height must be seen for the level to fit.
  void fitToScreen();
  bool _shaking = false;
};

/// Makes its object smaller on tablets.
class PadAdapter : public Component {
 public:
  float PadScale = 0.77f;
  bool adaptAtAwake = false;
  template <class F>
  void fields(F& f) {
    f("PadScale", PadScale), f("adaptAtAwake", adaptAtAwake);
  }
  void created() override;
  void start() override { adapt(); }

 private:
  void adapt();
};

/// A page that fills the screen between the notch and the strip at the bottom; its background and lists reach beyond.
/// On tablets all on it is drawn smaller, and has more room.
class PageAdapter : public Component {
 public:
  float PadScale = 0.77f;
  template <class F>
  void fields(F& f) {
    f("PadScale", PadScale);
  }
  void created() override;
};

/// A background that covers the usual phones, and grows on longer ones until it covers them, too.
class BackgroundAdapter : public Component {
 public:
  void created() override;
};

/// Moves its object on tablets.
class PadAdapterOffset : public Component {
 public:
  glm::vec2 padOffset{0};
  template <class F>
  void fields(F& f) {
    f("padOffset", padOffset);
  }
  void start() override;
};

/// Moves its object out of the way of a notch (direction 1) or of the strip at the bottom (any other but 0).
class SafeAreaAdapter : public Component {
 public:
  int direction = 1;
  bool adaptBanner = false;
  template <class F>
  void fields(F& f) {
    f("direction", direction), f("adaptBanner", adaptBanner);
  }
  void created() override { Adapt(); }
  void Adapt();
};
