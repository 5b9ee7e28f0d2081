#pragma once

#include <functional>
#include <string>
#include <vector>

#include "assets/res_loader.h"
#include "engine/canvas/button.h"
#include "engine/object/object.h"
#include "engine/time/tween.h"

/// Names the template that a screen was made from, and the bundle to give back when it ends.
struct UILoader : ResLoader {
  std::string UIType;
  static UILoader Create(const std::string& uiType, const ResLoader& loader) { return {loader, uiType}; }
};

/// Where a screen opens, from the lowest to the highest.
enum class UILayer { Scene, Panel, Popup, HighestPopup, NetHighestPopup, Tips, Mask, Guide, None };

/// Root of every screen, popup, tip and overlay.
class UIBase : public Component {
 public:
  /// Stays when it is closed, only switched off, and is handed out again.
  bool IsPermanent = false;

  virtual UILayer layer() const { return UILayer::None; }
  virtual void Init() {}
  virtual void Open() { Show(); }
  virtual void Close();
  virtual void DestroySelf();
  virtual void Show();
  virtual void Hide();
  /// A sequence that ends with this screen.
  virtual Sequence CreateSequence();
  virtual void ClearSequence();
  void SetUILoader(UILoader loader) { _loader = std::move(loader); }

 private:
  UILoader _loader;
  std::vector<Sequence> _sequenceList;
};

template <UILayer Layer>
class UILayerBase : public UIBase {
 public:
  UILayer layer() const override { return Layer; }
};
using UIPanelBase = UILayerBase<UILayer::Panel>;
using UIMaskBase = UILayerBase<UILayer::Mask>;
using UIGuideBase = UILayerBase<UILayer::Guide>;
using UISceneBase = UILayerBase<UILayer::Scene>;

/// An invisible button over the whole screen, above all that the parent holds by now.
Button& addScreenButton(Object& parent);

/// Shows its object a while after it has started.
class Delay : public Component {
 public:
  float delayTime = 1;
  template <class F>
  void fields(F& f) {
    f("delayTime", delayTime);
  }
  void start() override;
};
