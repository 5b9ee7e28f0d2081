#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/template_fields.h"

/// The hooks that a class overrides.
struct HookSet {
  bool start = false, step = false, update = false, late = false;
};

/// What the world knows about a class of components: how to make one, which hooks it has and how its fields are read
/// from a template. There is one for each class, made on first use.
struct ComponentClass {
  std::string name;  ///< as templates write it; empty for a class that no template names
  HookSet hooks;
  Component* (*make)() = nullptr;
  void (*read)(Component&, TemplateReader&) = nullptr;  ///< fields from the template's JSON
  void (*copy)(Component&, TemplateCopier&) = nullptr;  ///< fields from the template's prototype, handles bound anew
  void (*findMethod)(Component&, MethodFinder&) = nullptr;
  bool (*isA)(const Component&) = nullptr;  ///< the component is of this class or of one derived from it
};

/// Runs through the fields of any component; one without a `fields` function has none.
template <class T, class Visitor>
void visitFields(Component& component, Visitor& visitor) {
  if constexpr (HasFields<T, Visitor>) static_cast<T&>(component).fields(visitor);
}

/// Methods that buttons and clip events may name: `template <class F> void methods(F& f) { f("onLeft", &X::onLeft); }`
template <class T, class Visitor>
void visitMethods(Component& component, Visitor& visitor) {
  if constexpr (requires(T& t) { t.methods(visitor); }) {
    visitor.owner = &component;
    static_cast<T&>(component).methods(visitor);
  }
}

template <class T>
ComponentClass& componentClassOf() {
  static ComponentClass result{
      .name = {},
      .hooks = {.start = !std::is_same_v<decltype(&T::start), void (Component::*)()>,
                .step = !std::is_same_v<decltype(&T::step), void (Component::*)()>,
                .update = !std::is_same_v<decltype(&T::update), void (Component::*)()>,
                .late = !std::is_same_v<decltype(&T::late), void (Component::*)()>},
      .make = []() -> Component* { return new T(); },
      .read = &visitFields<T, TemplateReader>,
      .copy = &visitFields<T, TemplateCopier>,
      .findMethod = &visitMethods<T, MethodFinder>,
      .isA = [](const Component& component) { return dynamic_cast<const T*>(&component) != nullptr; },
  };
  return result;
}

/// The classes that templates may name. Each room lists its own in one function, called by the program's start.
class ComponentClasses {
 public:
  template <class T>
  void add(std::string name) {
    ComponentClass& entry = componentClassOf<T>();
    entry.name = std::move(name);
    _byName[entry.name] = &entry;
  }
  const ComponentClass* find(std::string_view name) const {
    auto found = _byName.find(name);
    return found == _byName.end() ? nullptr : found->second;
  }

 private:
  std::map<std::string, const ComponentClass*, std::less<>> _byName;
};

ComponentClasses& componentClasses();

template <class T>
T& Object::add() {
  return static_cast<T&>(add(componentClassOf<T>()));
}

/// The method that "Class.method" names on the nearest such component from `object` upwards; empty when there is none.
std::function<void(const std::string&)> findMethodUpwards(const Object& object, std::string_view classAndMethod);
/// The method of that name on one of the object's own components.
std::function<void(const std::string&)> findMethodOn(const Object& object, std::string_view method);
