/*
 * Keeps one registry of component classes for the program, built on first call.
 */
#include "engine/object/component_class.h"

ComponentClasses& componentClasses() {
  static ComponentClasses classes;
  return classes;
}
