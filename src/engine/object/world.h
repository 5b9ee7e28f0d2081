#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/object/component_class.h"
#include "engine/object/object.h"

/// The one tree of objects and the life cycle of what hangs in it.
class World {
 public:
  World();
  ~World();

  Object& root() const { return *_root; }  ///< always active, never destroyed
  /// A new empty object, last below `parent` (the root when there is none).
  Object& create(std::string name, Object* parent = nullptr);
  Object* find(std::string_view name) const;  ///< by name, in the whole tree
  template <class T>
  std::vector<T*> all() const {  ///< every active component of a class, in document order
    return _root->allBelow<T>();
  }

  /// Grows whenever something is added, moved in the tree, switched on or off, or ended: what lists of the tree
  /// compare.
  uint64_t treeVersion() const { return _treeVersion; }
  void treeChanged() { ++_treeVersion; }

  /// True from the quit notice on. Nothing long-lived may be created any more.
  bool isQuitting() const { return _quitting; }
  size_t countObjects() const { return _objects; }
  bool hasDoomed() const { return !_doomedObjects.empty(); }  ///< something was destroyed and still stands

  /// Whoever lays out rectangles hooks in here: told which object has changed, and asked to settle all of it before
  /// somebody reads a size.
  std::function<void(Object&)> onLayoutNeeded;
  std::function<void()> onLayout;
  void setLayoutPending(bool pending) { _layoutPending = pending; }
  /// Something that an object shows has changed the size that it would like to have.
  void noteLayout(Object& object) { layoutNeeded(object); }

  // --- what a frame does with the tree; only the frame function and the quit call these ---
  void runStarts();
  void runSteps();
  void runUpdates();
  void runLates();
  void buryDoomed();
  void announce(void (Component::*notice)(), const char* name);
  void announceFocus(bool focused);
  void beginQuit() { _quitting = true; }
  void beginAnew() { _quitting = false; }
  /// Ends every object, hooks included; the root stays.
  void clear();

 private:
  friend class Object;
  friend class Component;
  friend class Template;
  friend void destroy(const Ref<Object>&);
  friend void destroy(const Ref<Component>&);
  friend void destroyNow(const Ref<Object>&);

  /// Passes an object's new activity down and tells every component that it concerns.
  void changeActivity(Object& object);
  void spreadActivity(Object& object, bool parentActive, std::vector<Component*>& concerned);
  /// `created` for all that are new, parents first, then `enabled` or `disabled` for all that changed.
  void announceActivity(const std::vector<Component*>& components);
  void announceActivity(Component& component);
  void create(Component& component);

  void runHook(const std::vector<Component*>& list, void (Component::*hook)(), const char* name);
  void bury(Object& object);
  void bury(const std::vector<Component*>& components);
  void settleLayout() {
    if (_layoutPending && onLayout) onLayout();
  }
  void layoutNeeded(Object& object) {
    if (onLayoutNeeded) onLayoutNeeded(object);
  }

  Object* _root;
  std::vector<Component*> _waitingToStart;
  std::vector<Component*> _stepping, _updating, _lating;  // oldest first; a dead one leaves none in its place
  std::vector<Ref<Object>> _doomedObjects;
  std::vector<Ref<Component>> _doomedComponents;
  std::vector<Object*> _deadObjects;  // already buried; their memory goes with the frame
  std::vector<Component*> _deadComponents;
  size_t _objects = 0;
  static inline uint64_t _treeVersion = 1;  // one count for all trees, so that no list takes one for another
  bool _layoutPending = false;
  bool _quitting = false;
};

/// The tree that everything goes to: the game's, or a system screen's while its own frame runs.
World& world();
World& gameWorld();  ///< whosever frame runs

/// Puts another tree in the game's place for as long as it lives.
class WorldInUse {
 public:
  explicit WorldInUse(World& tree);
  ~WorldInUse();
  WorldInUse(const WorldInUse&) = delete;

 private:
  World* _before;
};
