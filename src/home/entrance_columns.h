#pragma once

#include "engine/object/object.h"

/// Keeps the columns of icons above the tabs: where one has too many for the screen, all icons become smaller.
class EntranceColumns : public Component {
 public:
  std::vector<Ref<Object>> columns;
  float top = 172, bottom = 144;  ///< what the screen needs above and below them
  template <class F>
  void fields(F& f) {
    f("columns", columns), f("top", top), f("bottom", bottom);
  }
  void late() override;
};
