#pragma once

#include <string>

#include "engine/object/reference.h"

class Object;
struct ComponentClass;
class Component;
void destroy(const Ref<Component>& component);

/// A piece of behaviour on an object. Override the hooks that you need, in public: the world finds out by itself
/// which ones a class has, and calls no others.
class Component : public Referable {
 public:
  virtual void created() {}    ///< once, when its object is first active; before the call that made it returns
  virtual void enabled() {}    ///< whenever it becomes effectively active
  virtual void start() {}      ///< once, after whatever its creator did next and before its first update
  virtual void step() {}       ///< before each physics step
  virtual void update() {}     ///< each frame
  virtual void late() {}       ///< each frame, after everything has moved
  virtual void disabled() {}   ///< whenever it stops being effectively active, and before it is destroyed
  virtual void destroyed() {}  ///< once, if it was ever created
  virtual void paused() {}     ///< the game goes to the background
  virtual void resumed() {}
  virtual void focus(bool) {}
  virtual void quit() {}

  Object& object() const { return *_object; }
  const ComponentClass& componentClass() const { return *_class; }

  /// Its own switch, apart from its object's.
  bool isEnabled() const { return _enabled; }
  void setEnabled(bool enabled);
  /// True while its switch is on and its object is active in the tree.
  bool isRunning() const;
  /// True once its `start` has run: only then do steps, updates, clips and drawing serve it.
  bool hasStarted() const { return _started; }

 private:
  friend class Object;
  friend class World;
  friend class Template;
  friend void destroy(const Ref<Component>&);

  Object* _object = nullptr;
  const ComponentClass* _class = nullptr;
  bool _enabled = true;
  bool _created = false;
  bool _announced = false;  // enabled() has run without its disabled()
  bool _started = false;
  bool _doomed = false;
};
