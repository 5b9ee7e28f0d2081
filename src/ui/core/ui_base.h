#pragma once

#include <functional>
#include <string>
#include <vector>

#include "assets/res_manager.h"
#include "engine/object/object.h"
#include "engine/time/tween.h"

/// Names the template that a screen was made from, and the bundle to give back when it ends.
struct UILoader : ResLoader {
  std::string UIType;
  static UILoader Create(const std::string& uiType, const ResLoader& loader) { return {loader, uiType}; }
};

/// Root of every screen, popup, tip and overlay. Its kind decides on which layer it opens.
class UIBase : public Component {
 public:
  /// Stays when it is closed, only switched off, and is handed out again.
  bool IsPermanent = false;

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

class UIPanelBase : public UIBase {};
class UIMaskBase : public UIBase {};
class UIGuideBase : public UIBase {};
class UISceneBase : public UIBase {};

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
