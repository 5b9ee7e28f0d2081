#pragma once

#include "engine/object/component_class.h"
#include "foundation/singleton.h"

/// Makes component classes known to templates, each under its own name, wherever it lives.
template <class... Classes>
void addComponents() {
  auto own = [](const std::string& name) { return name.substr(name.rfind(':') + 1); };
  (componentClasses().add<Classes>(own(classNameOf<Classes>())), ...);
}
