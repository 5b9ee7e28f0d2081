#pragma once

#include "engine/object/object.h"

class Screw;

/// A key that hangs from a screw and flies to the player when its screw leaves.
class ElementKey : public Component {
 public:
  float keyAnchor = -0.08f;
  template <class F>
  void fields(F& f) {
    f("keyAnchor", keyAnchor);
  }
  static Ref<ElementKey> CreateKey(Screw& screw);
  void Init(Screw& screw);
  void RemoveFromScrew();

 private:
  void showWhenFree();
  Ref<Screw> _screw;
};
