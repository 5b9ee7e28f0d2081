/*
 * Keeps the tree of objects and takes components through created, enabled, start, the frame's
 * hooks, disabled and destroyed. A change of activity is first spread down the tree and only then
 * announced, since a hook may alter the tree itself. Things end in two stages: burying runs the
 * last hooks and retires, while the memory stays until buryDoomed deletes it, so loops that are
 * still running hold valid pointers. For the same reason a buried component leaves null in the
 * hook lists, and buryDoomed sweeps those out.
 */
#include "engine/object/world.h"

#include <algorithm>

#include "engine/log/log.h"
#include "engine/object/who.h"

World::World() : _root(new Object()) {
  _root->name = "World";
  _root->_activeInTree = true;
}

World::~World() {
  clear();
  delete _root;
}

namespace {
// None means the game's tree. WorldInUse sets it and puts back what it found, so nested uses
// unwind in order.
World* inUse = nullptr;
}

World& gameWorld() {
  // Never destroyed: what its components belong to may be gone before it. Quitting clears it.
  static World& game = *new World();
  return game;
}
World& world() { return inUse ? *inUse : gameWorld(); }

WorldInUse::WorldInUse(World& tree) : _before(std::exchange(inUse, &tree)) {}
WorldInUse::~WorldInUse() { inUse = _before; }

Object& World::create(std::string name, Object* parent) {
  auto* object = new Object();
  object->name = std::move(name);
  object->_parent = parent ? parent : _root;
  object->_parent->_children.push_back(object);
  object->_activeInTree = object->_parent->_activeInTree;
  if (object->_parent->_anchoring) object->_anchoring = std::make_unique<Anchoring>();
  ++_objects;
  treeChanged();
  return *object;
}

Object* World::find(std::string_view name) const { return _root->findDeep(name); }

// --- activity ---

void World::changeActivity(Object& object) {
  treeChanged();
  layoutNeeded(object._parent ? *object._parent : object);
  std::vector<Component*> concerned;
  spreadActivity(object, object._parent && object._parent->_activeInTree, concerned);
  announceActivity(concerned);
}

void World::spreadActivity(Object& object, bool parentActive, std::vector<Component*>& concerned) {
  bool active = parentActive && object._active;
  // Below an object whose state stays the same nothing changes either: when a parent comes on, a
  // child that is itself switched off keeps its whole branch out of it.
  if (active == object._activeInTree) return;
  object._activeInTree = active;
  concerned.insert(concerned.end(), object._components.begin(), object._components.end());
  for (Object* child : object._children) spreadActivity(*child, active, concerned);
}

void World::create(Component& component) {
  // Set before the hook runs, so that a change of activity from inside `created` does not create
  // it twice.
  component._created = true;
  const HookSet& hooks = component._class->hooks;
  if (hooks.step) _stepping.push_back(&component);
  if (hooks.update) _updating.push_back(&component);
  if (hooks.late) _lating.push_back(&component);
  guarded(Hook{component, "created"}, [&] { component.created(); });
}

void World::announceActivity(const std::vector<Component*>& components) {
  // Hooks may change anything, so each component is asked anew; memory lives on until the end of the frame.
  for (Component* component : components) {
    if (!component->_created && component->_object->_activeInTree && !component->retired()) create(*component);
  }
  for (Component* component : components) announceActivity(*component);
}

void World::announceActivity(Component& component) {
  treeChanged();
  if (component.retired()) return;
  if (!component._created && component._object->_activeInTree) create(component);
  bool running = component.isRunning();
  // Only a difference from what was last announced counts: a component that an earlier hook
  // switches off again before its turn hears neither `enabled` nor `disabled`.
  if (running == component._announced || !component._created) return;
  component._announced = running;
  if (running) {
    // This may queue it twice, if it goes off and on before its start; runStarts passes over the
    // second entry by `_started`.
    if (!component._started) _waitingToStart.push_back(&component);
    guarded(Hook{component, "enabled"}, [&] { component.enabled(); });
  } else {
    guarded(Hook{component, "disabled"}, [&] { component.disabled(); });
  }
}

// --- the frame's hooks ---

void World::runStarts() {
  for (size_t i = 0; i < _waitingToStart.size(); ++i) {  // grows while it runs
    Component* component = _waitingToStart[i];
    // One that is off at this moment loses its place; being enabled again queues it anew.
    if (!component || component->_started || !component->_announced) continue;
    component->_started = true;
    if (component->_class->hooks.start) guarded(Hook{*component, "start"}, [&] { component->start(); });
  }
  _waitingToStart.clear();
}

void World::runHook(const std::vector<Component*>& list, void (Component::*hook)(), const char* name) {
  // The count is fixed up front, so what the hooks create waits for the next round; an index stays
  // good when the list grows or an entry turns null.
  for (size_t i = 0, count = list.size(); i < count; ++i) {
    Component* component = list[i];
    if (component && component->_started && component->_announced)
      guarded(Hook{*component, name}, [&] { (component->*hook)(); });
  }
}

void World::runSteps() { runHook(_stepping, &Component::step, "step"); }
void World::runUpdates() { runHook(_updating, &Component::update, "update"); }
void World::runLates() { runHook(_lating, &Component::late, "late"); }

void World::announce(void (Component::*notice)(), const char* name) {
  for (Component* component : _root->allBelow<Component>()) {
    if (!component->retired()) guarded(Hook{*component, name}, [&] { (component->*notice)(); });
  }
}

void World::announceFocus(bool focused) {
  for (Component* component : _root->allBelow<Component>()) {
    if (!component->retired()) guarded(Hook{*component, "focus"}, [&] { component->focus(focused); });
  }
}

// --- the end of things ---

void destroy(const Ref<Object>& object) {
  Object* doomed = object.get();
  // Only noted here, and once per object; the hooks and the removal follow in buryDoomed, and
  // until then it stands in the tree.
  if (!doomed || doomed->_doomed || doomed == &world().root()) return;
  doomed->_doomed = true;
  world()._doomedObjects.push_back(object);
  if (doomed->_parent) world().layoutNeeded(*doomed->_parent);
}

void destroy(const Ref<Component>& component) {
  Component* doomed = component.get();
  if (!doomed || doomed->_doomed) return;
  doomed->_doomed = true;
  world()._doomedComponents.push_back(component);
}

void destroyNow(const Ref<Object>& object) {
  if (Object* doomed = object.get(); doomed && doomed != &world().root()) world().bury(*doomed);
}

void World::bury(const std::vector<Component*>& components) {
  treeChanged();
  for (Component* component : components) {
    // Cleared before the call, so that a burial started inside the hook does not say `disabled` a
    // second time.
    if (std::exchange(component->_announced, false))
      guarded(Hook{*component, "disabled"}, [&] { component->disabled(); });
  }
  for (Component* component : components) {
    if (component->_created && !component->retired())
      guarded(Hook{*component, "destroyed"}, [&] { component->destroyed(); });
  }
  for (Component* component : components) {
    if (component->retired()) continue;  // one of the hooks has ended it already
    component->retire();
    component->_announced = false;
    _deadComponents.push_back(component);
    const HookSet& hooks = component->_class->hooks;
    auto forget = [&](std::vector<Component*>& list) {
      std::replace(list.begin(), list.end(), component, (Component*)nullptr);
    };
    if (hooks.step) forget(_stepping);
    if (hooks.update) forget(_updating);
    if (hooks.late) forget(_lating);
    if (!component->_started) forget(_waitingToStart);
  }
}

void World::bury(Object& object) {
  std::vector<Component*> components;
  std::vector<Object*> objects;
  auto collect = [&](auto& self, Object& place) -> void {
    objects.push_back(&place);
    components.insert(components.end(), place._components.begin(), place._components.end());
    for (Object* child : place._children) self(self, *child);
  };
  collect(collect, object);
  bury(components);
  // Kept in, such an object would be deleted twice and counted off `_objects` twice.
  std::erase_if(objects, [](const Object* dead) { return dead->retired(); });  // ended already by one of the hooks
  for (Object* dead : objects) {
    dead->_activeInTree = false;
    dead->retire();
  }
  _deadObjects.insert(_deadObjects.end(), objects.begin(), objects.end());
  _objects -= objects.size();
  // The hooks may have hung dying objects elsewhere, and new things on and below them: nobody living keeps a dead one,
  // and what is new dies with it.
  for (Object* dead : objects) {
    if (Object* parent = dead->_parent; parent && !parent->retired()) std::erase(parent->_children, dead);
    // Goes by index up to the current size, since each burial runs hooks that may add yet more.
    for (size_t i = 0; i < dead->_components.size(); ++i) {
      if (!dead->_components[i]->retired()) bury({dead->_components[i]});
    }
    for (size_t i = 0; i < dead->_children.size(); ++i) {
      if (!dead->_children[i]->retired()) bury(*dead->_children[i]);
    }
  }
  object._parent = nullptr;
}

void World::buryDoomed() {
  while (!_doomedObjects.empty() || !_doomedComponents.empty()) {  // the hooks may doom more
    // The batch is taken out first, so what the hooks doom lands in the emptied list and gets the
    // next turn of the outer loop.
    for (const auto& component : std::exchange(_doomedComponents, {})) {
      if (!component) continue;
      // It leaves its object's list first, or a later burial of the object would come upon a
      // component already deleted.
      std::erase(component->_object->_components, component.get());
      bury({component.get()});
    }
    for (const auto& object : std::exchange(_doomedObjects, {})) {
      if (object) bury(*object);
    }
  }
  if (_deadObjects.empty() && _deadComponents.empty()) return;
  for (Component* component : _deadComponents) delete component;
  for (Object* object : _deadObjects) delete object;
  _deadComponents.clear();
  _deadObjects.clear();
  for (auto* list : {&_stepping, &_updating, &_lating}) std::erase(*list, nullptr);
}

// Each burial takes its object off the root's children, so the loop ends once the hooks add
// nothing more; buryDoomed then frees the memory.
void World::clear() {
  while (!_root->_children.empty()) bury(*_root->_children.back());
  buryDoomed();
  _waitingToStart.clear();
}
