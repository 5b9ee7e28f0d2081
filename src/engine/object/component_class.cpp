#include "engine/object/component_class.h"

#include "engine/object/object.h"

ComponentClasses& componentClasses() {
  static ComponentClasses classes;
  return classes;
}
