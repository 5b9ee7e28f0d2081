/*
 * Flips a component's own switch and tells the world, but only on a real change and once it has an
 * object.
 */
#include "engine/object/component.h"

#include "engine/object/world.h"

bool Component::isRunning() const { return _enabled && _object && _object->isActiveInTree(); }

void Component::setEnabled(bool enabled) {
  if (_enabled == enabled) return;
  _enabled = enabled;
  if (_object) world().announceActivity(*this);
}
