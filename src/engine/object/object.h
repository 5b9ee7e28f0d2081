#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/component.h"

/// How a canvas object lies in its parent's rectangle.
struct Anchoring {
  glm::vec2 min{0.5f};    ///< 0 to 1 in the parent's rectangle
  glm::vec2 max{0.5f};    ///< equal to `min`: fixed size; different: the rectangle stretches with its parent
  glm::vec2 pivot{0.5f};  ///< 0 to 1 in its own rectangle
  glm::vec2 position{0};  ///< of the pivot, seen from the anchor
  glm::vec2 size{0};      ///< added to the distance between the anchors
};

/// A rectangle seen from the pivot of the object that it belongs to.
struct Rectangle {
  glm::vec2 min{0}, max{0};
  glm::vec2 size() const { return max - min; }
  glm::vec2 centre() const { return (min + max) * 0.5f; }
  bool contains(glm::vec2 point) const {
    return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y;
  }
};

/// One node of the tree that everything in the game hangs on: a place in space with components.
/// Created by `world().create`, or from a template; ended by `destroy`.
class Object final : public Referable {
 public:
  std::string name;
  std::string tag;

  // --- the tree ---
  Object* parent() const { return _parent; }
  const std::vector<Object*>& children() const { return _children; }
  Object* child(size_t index) const { return index < _children.size() ? _children[index] : nullptr; }
  /// By path, as in "row/left"; an empty path is the object itself.
  Object* find(std::string_view path) const;
  /// By name, depth first, `depth` levels down at most.
  Object* findDeep(std::string_view name, int depth = 1000) const;
  /// The moved object comes last among its new siblings. A null parent hangs it on the root.
  void setParent(Object* parent, bool keepWorldPlace = true);
  size_t siblingIndex() const;
  void setSiblingIndex(size_t index);
  void setFirstSibling() { setSiblingIndex(0); }
  void setLastSibling() { setSiblingIndex(SIZE_MAX); }
  bool isBelow(const Object& ancestor) const;  ///< or the ancestor itself

  // --- activity ---
  bool isActive() const { return _active; }              ///< its own flag
  bool isActiveInTree() const { return _activeInTree; }  ///< and that of all its ancestors
  void setActive(bool active);
  /// Marked by `destroy`; alive to handles and searches until the end of the frame, but no longer laid out or hit.
  bool isDoomed() const;

  int layer() const { return _layer; }
  void setLayer(int layer) { _layer = layer; }

  // --- components ---
  template <class T>
  T& add();  ///< in component_class.h, which world.h brings along
  Component& add(const ComponentClass& componentClass);
  const std::vector<Component*>& components() const { return _components; }
  /// The first component of a class, of one derived from it, or that implements an interface.
  template <class T>
  T* get() const;
  template <class T>
  T* getInParents() const;  ///< on this object or the nearest one above
  template <class T>
  T* getBelow(bool inactiveToo = false) const;  ///< on this object or below, in document order
  template <class T>
  std::vector<T*> allBelow(bool inactiveToo = false) const;

  // --- place in space; angles in degrees, turned about z, then x, then y ---
  glm::vec3 localPosition() const;
  void setLocalPosition(glm::vec3 position);
  glm::quat localRotation() const { return _rotation; }
  void setLocalRotation(glm::quat rotation);
  glm::vec3 localAngles() const;  ///< as they were last set, so that -360 stays -360
  void setLocalAngles(glm::vec3 angles);
  glm::vec3 localScale() const { return _scale; }
  void setLocalScale(glm::vec3 scale);
  void setLocalScale(float scale) { setLocalScale(glm::vec3(scale)); }

  glm::vec3 position() const { return glm::vec3(worldMatrix()[3]); }
  void setPosition(glm::vec3 position);
  glm::quat rotation() const;
  void setRotation(glm::quat rotation);
  glm::vec3 angles() const;
  void setAngles(glm::vec3 angles);
  glm::vec3 worldScale() const;  ///< product of the scales up to the root
  const glm::mat4& worldMatrix() const;
  glm::vec3 toWorld(glm::vec3 localPoint) const;
  glm::vec3 toLocal(glm::vec3 worldPoint) const;
  glm::vec3 toWorldDirection(glm::vec3 localDirection) const { return rotation() * localDirection; }
  glm::vec3 up() const { return toWorldDirection({0, 1, 0}); }
  glm::vec3 forward() const { return toWorldDirection({0, 0, 1}); }
  glm::vec3 right() const { return toWorldDirection({1, 0, 0}); }
  /// Grows with each change of its place in the world: what bodies, colliders and batches compare.
  uint32_t placeVersion() const;

  // --- rectangle of a canvas object ---
  bool isRectangle() const { return _anchoring != nullptr; }
  Anchoring anchoring() const { return _anchoring ? *_anchoring : Anchoring{}; }
  void setAnchoring(const Anchoring& anchoring);
  glm::vec2 anchoredPosition() const { return anchoring().position; }
  void setAnchoredPosition(glm::vec2 position);
  glm::vec2 size() const { return rectangle().size(); }
  /// Whatever its anchors are, afterwards the rectangle has this size around its pivot.
  void setSize(glm::vec2 size);
  void setWidth(float width) { setSize({width, size().y}); }
  void setHeight(float height) { setSize({size().x, height}); }
  /// The pivot stays in place, and the rectangle shifts around it.
  void setPivot(glm::vec2 pivot);
  /// Seen from its own pivot. Settles pending layout first.
  Rectangle rectangle() const;
  /// Bottom left, top left, top right, bottom right.
  void worldCorners(glm::vec3 corners[4]) const;

 private:
  friend class World;
  friend class Template;
  friend void destroy(const Ref<Object>&);
  friend void destroyNow(const Ref<Object>&);

  Object();
  ~Object() override;

  void placeChanged();
  void rectangleChanged();
  glm::vec2 anchorPoint() const;
  glm::mat4 localMatrix() const;
  template <class T, class Visit>
  bool visitBelow(bool inactiveToo, Visit&& visit) const;

  Object* _parent = nullptr;
  std::vector<Object*> _children;
  std::vector<Component*> _components;
  std::unique_ptr<Anchoring> _anchoring;
  glm::vec3 _position{0};  // of a rectangle: only z counts, the rest follows from its anchoring
  glm::quat _rotation{1, 0, 0, 0};
  glm::vec3 _angles{0};
  glm::vec3 _scale{1};
  mutable glm::mat4 _world{1};
  mutable uint32_t _placeVersion = 1;
  mutable bool _worldValid = false;
  bool _anglesValid = true;
  bool _active = true;
  bool _activeInTree = false;
  bool _doomed = false;
  int _layer = 0;
};

/// Ends an object with everything that hangs below it at the end of the frame. None, or one already marked: nothing.
void destroy(const Ref<Object>& object);
/// Ends one component alone, by the same rules.
void destroy(const Ref<Component>& component);
/// Ends an object inside the call, hooks included.
void destroyNow(const Ref<Object>& object);

template <class T>
T* Object::get() const {
  for (Component* component : _components) {
    if (auto* found = dynamic_cast<T*>(component)) return found;
  }
  return nullptr;
}

template <class T>
T* Object::getInParents() const {
  for (const Object* object = this; object; object = object->_parent) {
    if (T* found = object->get<T>()) return found;
  }
  return nullptr;
}

template <class T, class Visit>
bool Object::visitBelow(bool inactiveToo, Visit&& visit) const {
  if (!inactiveToo && !_activeInTree) return false;
  for (Component* component : _components) {
    if (auto* found = dynamic_cast<T*>(component); found && visit(found)) return true;
  }
  for (Object* below : _children) {
    if (below->visitBelow<T>(inactiveToo, visit)) return true;
  }
  return false;
}

template <class T>
T* Object::getBelow(bool inactiveToo) const {
  T* result = nullptr;
  visitBelow<T>(inactiveToo, [&](T* found) { return (result = found) != nullptr; });
  return result;
}

template <class T>
std::vector<T*> Object::allBelow(bool inactiveToo) const {
  std::vector<T*> result;
  visitBelow<T>(inactiveToo, [&](T* found) { return result.push_back(found), false; });
  return result;
}
