#pragma once

#include "engine/canvas/canvas.h"

/// A page behind one of the home screen's tabs. It fades in over the one before it.
class HomeTabBase : public Component {
 public:
  Ref<CanvasGroup> rootNode;
  int viewIndex = 0;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode);
  }
  virtual void moveOpenAnim(int index);
  virtual void moveCloseAnim(bool returnHome);
  virtual void closeOver();
};
