#pragma once

#include <cxxabi.h>

#include <memory>
#include <typeinfo>
#include <vector>

#include "engine/lifetime/world_value.h"
#include "engine/object/world.h"

/// A plain manager: made on first access, kept for the life of the process or until the world is reset.
template <class T>
class Singleton {
 public:
  static T& Instance() {
    if (!slot()) slot() = std::make_shared<T>();
    return *slot();
  }
  static bool InstanceExists() { return slot() != nullptr; }
  /// Empties the slot; whoever still uses the old object keeps a working one.
  static void Release() {
    if (slot()) released().push_back(std::exchange(slot(), nullptr));
  }

 private:
  static std::shared_ptr<T>& slot() {
    static WorldValue<std::shared_ptr<T>> slot;
    return slot;
  }
  static std::vector<std::shared_ptr<T>>& released() {
    static WorldValue<std::vector<std::shared_ptr<T>>> released;
    return released;
  }
};

template <class T>
std::string classNameOf() {
  int status = 0;
  std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(typeid(T).name(), nullptr, nullptr, &status),
                                              std::free);
  return status == 0 ? name.get() : typeid(T).name();
}

/// A manager that is a component: the first access finds it in the tree or makes an object for it, named after the
/// class. Once the game is quitting none is made, and the access reads as none.
template <class T>
class SingletonPersistent : public Component {
 public:
  static Ref<T> Instance() {
    Ref<T>& slot = SingletonPersistent::slot();
    if (slot) return slot;
    slot = world().root().getBelow<T>();
    if (!slot && !world().isQuitting()) slot = &world().create(classNameOf<T>()).template add<T>();
    return slot;
  }
  static bool InstanceExists() { return bool(slot()); }
  static void DestroySelf() {
    if (slot()) destroyNow(&slot()->object());
    slot() = nullptr;
  }

  /// An override calls this one, before or after its own work.
  void created() override {
    if (!slot()) {
      slot() = static_cast<T*>(this);
    } else if (slot().get() != static_cast<T*>(this)) {
      destroyNow(&object());  // a duplicate
    }
  }

 private:
  static Ref<T>& slot() {
    static Ref<T> slot;
    return slot;
  }
};

/// A component that registers itself when it is created, and is never found or made on access.
template <class T>
class SingletonBehaviour : public Component {
 public:
  static Ref<T>& instance() {
    static Ref<T> slot;
    return slot;
  }
  void created() override {
    if (!instance()) {
      instance() = static_cast<T*>(this);
    } else if (instance().get() != static_cast<T*>(this)) {
      destroy(&object());
    }
  }
};

/// The same, emptied again with its component.
template <class T>
class SingletonOnce : public SingletonBehaviour<T> {
 public:
  static Ref<T> Instance() { return SingletonBehaviour<T>::instance(); }
  void destroyed() override {
    if (Instance().get() == static_cast<T*>(this)) SingletonBehaviour<T>::instance() = nullptr;
  }
};
