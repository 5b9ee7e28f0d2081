#pragma once

#include "engine/object/component.h"

/// Keeps a column of icons above the tabs: where there are too many for the screen, all of them become smaller.
class EntranceColumn : public Component {
 public:
  float top = 172, bottom = 190;  ///< what the screen needs above and below it
  template <class F>
  void fields(F& f) {
    f("top", top), f("bottom", bottom);
  }
  void late() override;
};
