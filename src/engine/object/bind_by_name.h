#pragma once

#include "engine/object/object.h"

/// Fills each empty handle of a component with the part of its object that is called like the field. A template whose
/// parts bear these names binds nothing itself. To be called in `created`; a part that is missing leaves its handle at
/// none.
template <class T>
void bindByName(T& component);

struct NameBinder {
  const Object& root;

  template <class T>
  void operator()(const char* name, Ref<T>& handle, Presence = Presence::Always) const {
    Object* part = handle ? nullptr : root.findDeep(name);
    if (!part) return;
    if constexpr (std::is_same_v<T, Object>) {
      handle = part;
    } else {
      handle = part->get<T>();
    }
  }
  template <class T>
  void operator()(const char*, T&, Presence = Presence::Always) const {}
  template <class Get, class Set>
  void property(const char*, Get&&, Set&&, Presence = Presence::Always) const {}
};

template <class T>
void bindByName(T& component) {
  NameBinder binder{component.object()};
  component.fields(binder);
}
