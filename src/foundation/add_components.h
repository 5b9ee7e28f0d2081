#pragma once

#include "engine/object/component_class.h"
#include "foundation/singleton.h"

/// Makes component classes known to templates, each under its own name.
template <class... Classes>
void addComponents() {
  (componentClasses().add<Classes>(classNameOf<Classes>()), ...);
}
