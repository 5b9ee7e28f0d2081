#pragma once

#include "engine/text/label.h"

/// Words on buttons side by side are written in one size: the smallest that one of them needs for its room.
class SameLetters : public Component {
 public:
  std::vector<Ref<Label>> labels;
  template <class F>
  void fields(F& f) {
    f("labels", labels);
  }
  void late() override;

 private:
  std::vector<Ref<Label>> _shown;  ///< those that were seen last
};
