#pragma once

#include <string>

#include "engine/object/reference.h"

class Component;

// What errors say about who was at work. It costs nothing while all is well.

/// "timer of box_3"
struct Whose {
  const char* what;
  Ref<Referable> owner;
};
std::string describe(const Whose& whose);

/// "Screw.update of screw_12"
struct Hook {
  const Component& component;
  const char* name;
};
std::string describe(const Hook& hook);
