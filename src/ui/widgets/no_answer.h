#pragma once

#include "engine/object/component.h"
#include "engine/object/event.h"
#include "engine/text/label.h"

/// Stands where an answer of the server should be: it says why there is none, and a tap asks again.
class NoAnswer : public Component {
 public:
  Event<> onRetry;

  Ref<Label> text;
  template <class F>
  void fields(F& f) {
    f("text", text);
  }
  template <class F>
  void methods(F& f) {
    f("onClickRetry", &NoAnswer::onClickRetry);
  }
  void show();
  void hide() { object().setActive(false); }
  void onClickRetry() { onRetry(); }
};
