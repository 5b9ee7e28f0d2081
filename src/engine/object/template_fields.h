#pragma once

// The visitors that run through a component's `fields` for a template.

#include <functional>

#include "engine/data/fields.h"
#include "engine/object/object.h"
#include "engine/object/template.h"

/// One field of a component as a template gives it.
struct TemplateField {
  const void* source = nullptr;  ///< in the prototype; none when the template does not give it
  std::vector<int> targets;      ///< for handles: objects of the template by position
  std::shared_ptr<Json> json;    ///< for fields behind a setter
};

namespace template_detail {

template <class T>
struct Handle : std::false_type {};
template <class T>
struct Handle<Ref<T>> : std::true_type {
  using Target = T;
};
template <class T>
struct Asset : std::false_type {};
template <class T>
struct Asset<std::shared_ptr<const T>> : std::true_type {
  using Target = T;
};
template <class T>
struct List : std::false_type {
  using Element = void;
};
template <class T>
struct List<std::vector<T>> : std::true_type {
  using Element = T;
};

template <class T>
Ref<T> componentOn(Object& object) {
  if constexpr (std::is_same_v<T, Object>) {
    return &object;
  } else {
    return object.get<T>();
  }
}

}  // namespace template_detail

/// Reads a component's fields from the template's JSON into its prototype.
class TemplateReader {
 public:
  TemplateReader(const Json& json, const Template& owner, int node, std::vector<TemplateField>& fields,
                 TemplateSource& source)
      : _json(json), _owner(owner), _node(node), _fields(fields), _source(source) {}

  template <class T>
  void operator()(const char* name, T& value, Presence presence = Presence::Always) {
    using namespace template_detail;
    TemplateField& field = _fields.emplace_back();
    const Json* given = take(name);
    if (!given) {
      if constexpr (Handle<T>::value) bindByName<typename Handle<T>::Target>(name, field, presence);
      return;
    }
    if constexpr (Handle<T>::value) {
      if (!given->is_null()) bind<typename Handle<T>::Target>(name, *given, field);
    } else if constexpr (Handle<typename List<T>::Element>::value) {
      for (const Json& path : *given) bind<typename Handle<typename List<T>::Element>::Target>(name, path, field);
    } else if constexpr (Asset<T>::value) {
      value = asset<typename Asset<T>::Target>(name, *given);
      field.source = &value;
    } else if constexpr (Asset<typename List<T>::Element>::value) {
      value.clear();
      for (const Json& text : *given)
        value.push_back(asset<typename Asset<typename List<T>::Element>::Target>(name, text));
      field.source = &value;
    } else {
      readValue(*given, value);
      if constexpr (std::is_enum_v<T> && HasConverter<T>) {
        if (writeValue(value) != *given) unknownWord(name, *given);
      }
      field.source = &value;
    }
  }
  template <class Get, class Set>
  void property(const char* name, Get&&, Set&&, Presence = Presence::Always) {
    TemplateField& field = _fields.emplace_back();
    if (const Json* given = take(name)) field.json = std::make_shared<Json>(*given);
  }

  /// Reports members that no field has asked for.
  void checkAllTaken();

 private:
  const Json* take(const char* name);
  int findBelow(int place, std::string_view path) const;
  /// Paths start at the component's own object or else at the nearest one above that has them, so that a template works
  /// alike alone and inside another.
  int findTarget(const char* name, const Json& path);
  /// The objects below the component's own that bear a name, in document order.
  std::vector<int> findNamed(std::string_view name) const;
  void missingPart(std::string_view name);
  void missingComponent(const char* name, const Json& path);
  void unknownWord(const char* name, const Json& word);
  std::shared_ptr<const void> findAsset(const char* kind, const char* name, const Json& text);
  const std::vector<Component*> prototypesAt(int node) const;

  template <class T>
  bool fits(int node) const {
    if constexpr (std::is_same_v<T, Object>) return true;
    for (Component* prototype : prototypesAt(node)) {
      if (dynamic_cast<T*>(prototype)) return true;
    }
    return false;
  }
  template <class T>
  void bind(const char* name, const Json& path, TemplateField& field) {
    int target = findTarget(name, path);
    if (target < 0) return;
    if (!fits<T>(target)) return missingComponent(name, path);
    field.targets.push_back(target);
  }
  /// A handle that the template doesn't give is the first part below that is called like the field; `null` leaves it at
  /// none.
  template <class T>
  void bindByName(std::string_view name, TemplateField& field, Presence presence) {
    for (int below : findNamed(name)) {
      if (fits<T>(below)) return field.targets.push_back(below);
    }
    if (presence == Presence::Always) missingPart(name);
  }
  template <class T>
  std::shared_ptr<const T> asset(const char* name, const Json& text) {
    return std::static_pointer_cast<const T>(findAsset(AssetKind<T>::name, name, text));
  }

  const Json& _json;
  const Template& _owner;
  int _node;
  std::vector<TemplateField>& _fields;
  TemplateSource& _source;
  std::vector<std::string> _taken;
};

/// Copies the given fields into a new instance and binds its handles to the instance's own objects.
class TemplateCopier {
 public:
  TemplateCopier(const std::vector<TemplateField>& fields, Object* const* objects)
      : _next(fields.data()), _objects(objects) {}

  template <class T>
  void operator()(const char*, T& value, Presence = Presence::Always) {
    using namespace template_detail;
    const TemplateField& field = *_next++;
    if constexpr (Handle<T>::value) {
      if (!field.targets.empty()) value = componentOn<typename Handle<T>::Target>(*_objects[field.targets[0]]);
    } else if constexpr (Handle<typename List<T>::Element>::value) {
      for (int target : field.targets) {
        value.push_back(componentOn<typename Handle<typename List<T>::Element>::Target>(*_objects[target]));
      }
    } else {
      if (field.source) value = *static_cast<const T*>(field.source);
    }
  }
  template <class Get, class Set>
  void property(const char*, Get&& get, Set&& set, Presence = Presence::Always) {
    const TemplateField& field = *_next++;
    if (!field.json) return;
    std::decay_t<decltype(get())> value = get();
    readValue(*field.json, value);
    set(std::move(value));
  }

 private:
  const TemplateField* _next;
  Object* const* _objects;
};

/// Finds a method that a button or a clip event names.
class MethodFinder {
 public:
  explicit MethodFinder(std::string_view wanted) : _wanted(wanted) {}

  template <class T>
  void operator()(const char* name, void (T::*method)()) {
    if (_wanted != name) return;
    found = [target = Ref<T>(static_cast<T*>(owner)), method](const std::string&) { (*target.*method)(); };
  }
  template <class T>
  void operator()(const char* name, void (T::*method)(const std::string&)) {
    if (_wanted != name) return;
    found = [target = Ref<T>(static_cast<T*>(owner)), method](const std::string& text) { (*target.*method)(text); };
  }

  Component* owner = nullptr;
  std::function<void(const std::string&)> found;

 private:
  std::string_view _wanted;
};
