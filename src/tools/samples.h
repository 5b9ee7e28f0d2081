#pragma once

#include "engine/canvas/button.h"
#include "engine/text/label.h"
#include "engine/time/task.h"

// How the maker's own libraries are used: the first thing to read for whoever makes another game with them. The game
// itself never comes here; the developers' panel opens them.

/// A button that shows and hides one ad inside the scene.
class ImmersiveAdTestButtonExampleFeature : public Component {
 public:
  Ref<Button> ImmersiveAdButton;
  bool ImmersiveAdShowing = false;
  Ref<Label> ImmersiveAdButtonText;
  Ref<Object> ImmersiveAdObject;
  template <class F>
  void fields(F& f) {
    f("ImmersiveAdButton", ImmersiveAdButton), f("ImmersiveAdShowing", ImmersiveAdShowing);
    f("ImmersiveAdButtonText", ImmersiveAdButtonText), f("ImmersiveAdObject", ImmersiveAdObject);
  }
};

/// Ads in two shapes, on the canvas and in the scene.
class ImmersiveAdTestPanelExample : public Component {
 public:
  using Feature = ImmersiveAdTestButtonExampleFeature;
  Ref<Feature> oneByOneImmersiveAdCanvasFeature, sixByFiveImmersiveAdCanvasFeature, oneByOneImmersiveAd3DFeature,
      sixByFiveImmersiveAd3DFeature;
  template <class F>
  void fields(F& f) {
    f("oneByOneImmersiveAdCanvasFeature", oneByOneImmersiveAdCanvasFeature);
    f("sixByFiveImmersiveAdCanvasFeature", sixByFiveImmersiveAdCanvasFeature);
    f("oneByOneImmersiveAd3DFeature", oneByOneImmersiveAd3DFeature);
    f("sixByFiveImmersiveAd3DFeature", sixByFiveImmersiveAd3DFeature);
  }
  void start() override;
  void destroyed() override;
  void ToggleButton(Feature& feature);
};

namespace Zorbel::Api::Demo {

/// Listens to the log-in and to the player's profile, and calls each service once.
class SampleZorbelApi : public Component {
 public:
  void enabled() override;
  void disabled() override;
  /// An error in any call ends it, and is the task's.
  Task<void> SampleMethods();

 private:
  static void HandleAuthenticated();
  uint64_t _authenticated = 0, _updated = 0;
};

}  // namespace Zorbel::Api::Demo
