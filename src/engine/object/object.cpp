/*
 * Keeps the tree of objects, the place of each in space and, for canvas objects, a rectangle that
 * follows the parent's. A change of place only marks cached world matrices as out of date, from
 * the object downwards; `worldMatrix` computes them again when next asked. Setters in world space
 * turn their value into local terms through the parent and hand it to the local setters. Moves in
 * the tree, changes of activity and new anchoring are reported to the world.
 */
#include "engine/object/object.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/object/angles.h"
#include "engine/object/world.h"

Object::Object() = default;
Object::~Object() = default;

// --- the tree ---

Object* Object::find(std::string_view path) const {
  const Object* place = this;
  // Each turn cuts one step off the path: "row/left" looks for "row" among the children, then for
  // "left" among that child's. The first child of a name wins, and a missing step ends the loop
  // with null.
  while (!path.empty() && place) {
    size_t end = std::min(path.find('/'), path.size());
    std::string_view step = path.substr(0, end);
    path.remove_prefix(std::min(end + 1, path.size()));
    auto found = std::find_if(place->_children.begin(), place->_children.end(),
                              [&](Object* child) { return child->name == step; });
    place = found == place->_children.end() ? nullptr : *found;
  }
  return const_cast<Object*>(place);
}

Object* Object::findDeep(std::string_view name, int depth) const {
  if (depth <= 0) return nullptr;
  for (Object* child : _children) {
    if (child->name == name) return child;
    // A child's whole branch is searched before its next sibling, so a deep match in the first
    // branch beats a direct child further on.
    if (Object* found = child->findDeep(name, depth - 1)) return found;
  }
  return nullptr;
}

void Object::setParent(Object* parent, bool keepWorldPlace) {
  Object* target = parent ? parent : &world().root();
  // Hanging an object below itself would close a ring, and the walks up the parents would never
  // end.
  if (target->isBelow(*this)) return;
  // Read before the move, while the old parent still counts.
  glm::vec3 oldPosition = position(), oldScale = worldScale();
  glm::quat oldRotation = rotation();
  if (_parent) {
    std::erase(_parent->_children, this);
    world().layoutNeeded(*_parent);
  }
  _parent = target;
  _parent->_children.push_back(this);
  _worldValid = true;  // or the change would not reach the children
  placeChanged();
  if (keepWorldPlace) {
    glm::vec3 outer = _parent->worldScale();
    // World scale is a product, so the outer part is divided out: 6 under a parent of 2 becomes 3.
    // Where the parent's scale is 0 the old value stays, as no local scale could restore it.
    for (int i = 0; i < 3; ++i) oldScale[i] = outer[i] != 0 ? oldScale[i] / outer[i] : oldScale[i];
    setLocalScale(oldScale);
    setRotation(oldRotation);
    setPosition(oldPosition);
  }
  world().changeActivity(*this);
}

size_t Object::siblingIndex() const {
  if (!_parent) return 0;
  return std::find(_parent->_children.begin(), _parent->_children.end(), this) - _parent->_children.begin();
}

void Object::setSiblingIndex(size_t index) {
  if (!_parent) return;
  auto& siblings = _parent->_children;
  // Taken out first, so `index` counts among the remaining siblings; one past the end, such as
  // SIZE_MAX, is cut to the last place.
  std::erase(siblings, this);
  siblings.insert(siblings.begin() + std::min(index, siblings.size()), this);
  world().treeChanged();
  world().layoutNeeded(*_parent);
}

bool Object::isBelow(const Object& ancestor) const {
  for (const Object* object = this; object; object = object->_parent) {
    if (object == &ancestor) return true;
  }
  return false;
}

void Object::setActive(bool active) {
  if (_active == active) return;
  _active = active;
  world().changeActivity(*this);
}

bool Object::isDoomed() const {
  for (const Object* object = this; object; object = object->_parent) {
    if (object->_doomed) return true;
  }
  return false;
}

Component& Object::add(const ComponentClass& componentClass) {
  Component* component = componentClass.make();
  component->_object = this;
  // Only the address is kept, so the class must outlive the component; those from
  // `componentClassOf` are static.
  component->_class = &componentClass;
  _components.push_back(component);
  if (_activeInTree) world().announceActivity(*component);
  return *component;
}

// --- place in space ---

void Object::placeChanged() {
  // This shortcut rests on a rule: while an object's matrix is valid, so are those of its
  // ancestors, because `worldMatrix` brings the parent up to date first.
  if (!_worldValid) return;  // then everything below is out of date already
  _worldValid = false;
  for (Object* child : _children) child->placeChanged();
}

void Object::rectangleChanged() {
  placeChanged();
  world().layoutNeeded(*this);
}

glm::vec3 Object::localPosition() const {
  if (!_anchoring) return _position;
  return {anchorPoint() + _anchoring->position, _position.z};
}

void Object::setLocalPosition(glm::vec3 position) {
  // Stored relative to the anchor: with the anchor at (100, 0), a local position of (130, 20) is
  // kept as (30, 20).
  if (_anchoring) _anchoring->position = glm::vec2(position) - anchorPoint();
  _position = position;
  placeChanged();
}

void Object::setLocalRotation(glm::quat rotation) {
  _rotation = glm::normalize(rotation);
  // The angles last set no longer describe this rotation, so `localAngles` derives them from the
  // quaternion until they are set again.
  _anglesValid = false;
  placeChanged();
}

glm::vec3 Object::localAngles() const { return _anglesValid ? _angles : toAngles(_rotation); }

void Object::setLocalAngles(glm::vec3 angles) {
  _rotation = fromAngles(angles);
  _angles = angles;
  _anglesValid = true;
  placeChanged();
}

void Object::setLocalScale(glm::vec3 scale) {
  _scale = scale;
  placeChanged();
}

void Object::setPosition(glm::vec3 position) { setLocalPosition(_parent ? _parent->toLocal(position) : position); }

glm::quat Object::rotation() const { return _parent ? _parent->rotation() * _rotation : _rotation; }

void Object::setRotation(glm::quat rotation) {
  setLocalRotation(_parent ? glm::inverse(_parent->rotation()) * rotation : rotation);
}

glm::vec3 Object::angles() const { return toAngles(rotation()); }
void Object::setAngles(glm::vec3 angles) { setRotation(fromAngles(angles)); }

// Multiplied axis by axis, without regard to rotations in between.
glm::vec3 Object::worldScale() const { return _parent ? _parent->worldScale() * _scale : _scale; }

glm::mat4 Object::localMatrix() const {
  // Scaling the columns of the rotation applies scale first, then rotation, then position.
  glm::mat3 turned = glm::mat3_cast(_rotation);
  return glm::mat4(glm::vec4(turned[0] * _scale.x, 0), glm::vec4(turned[1] * _scale.y, 0),
                   glm::vec4(turned[2] * _scale.z, 0), glm::vec4(localPosition(), 1));
}

const glm::mat4& Object::worldMatrix() const {
  if (!_worldValid) {
    _world = _parent ? _parent->worldMatrix() * localMatrix() : localMatrix();
    _worldValid = true;
    // Counted when computed, not when set: several changes between two reads raise it by one.
    ++_placeVersion;
  }
  return _world;
}

uint32_t Object::placeVersion() const {
  // Brings a pending change into the count before it is read.
  worldMatrix();
  return _placeVersion;
}

glm::vec3 Object::toWorld(glm::vec3 localPoint) const { return glm::vec3(worldMatrix() * glm::vec4(localPoint, 1)); }

glm::vec3 Object::toLocal(glm::vec3 worldPoint) const {
  const glm::mat4& matrix = worldMatrix();
  // A matrix flattened by a scale of 0 has no inverse; the plain offset from the object's origin
  // stands in, free of division by zero.
  if (std::abs(glm::determinant(glm::mat3(matrix))) < 1e-20f) return worldPoint - glm::vec3(matrix[3]);
  return glm::vec3(glm::inverse(matrix) * glm::vec4(worldPoint, 1));
}

// --- rectangle ---

glm::vec2 Object::anchorPoint() const {
  if (!_parent || !_parent->_anchoring) return {0, 0};
  Rectangle outer = _parent->rectangle();
  // With anchors apart, the pivot picks the point between them: in a parent from -100 to 100 with
  // anchors 0 and 1, a pivot of 0.25 gives -50.
  return outer.min + outer.size() * glm::mix(_anchoring->min, _anchoring->max, _anchoring->pivot);
}

Rectangle Object::rectangle() const {
  if (!_anchoring) return {};
  world().settleLayout();
  glm::vec2 size = _anchoring->size;
  if (_anchoring->min != _anchoring->max && _parent) {
    // A width of -20 with anchors 0 and 1 in a parent 200 wide makes 180, which a pivot of 0.5
    // lays from -90 to 90.
    size += _parent->rectangle().size() * (_anchoring->max - _anchoring->min);
  }
  return {-size * _anchoring->pivot, size * (1.0f - _anchoring->pivot)};
}

void Object::setAnchoring(const Anchoring& anchoring) {
  if (_anchoring) {
    *_anchoring = anchoring;
  } else {
    _anchoring = std::make_unique<Anchoring>(anchoring);
  }
  rectangleChanged();
}

void Object::setAnchoredPosition(glm::vec2 position) {
  Anchoring changed = anchoring();
  changed.position = position;
  if (_anchoring) {
    *_anchoring = changed;
    // A new position leaves the size alone, so no layout is asked for here.
    placeChanged();
  } else {
    setAnchoring(changed);
  }
}

void Object::setSize(glm::vec2 size) {
  Anchoring changed = anchoring();
  // Only the difference is added, which keeps the stretched share: if -20 now gives 180 and 150 is
  // wanted, it becomes -50.
  changed.size += size - (_anchoring ? rectangle().size() : glm::vec2(0));
  if (_anchoring && changed.size == _anchoring->size) return;
  setAnchoring(changed);
}

void Object::setPivot(glm::vec2 pivot) {
  Anchoring changed = anchoring();
  // The anchor point depends on the pivot when the anchors differ, so the local position is noted
  // before the change and set again after it.
  glm::vec3 place = localPosition();
  changed.pivot = pivot;
  setAnchoring(changed);
  setLocalPosition(place);
}

void Object::worldCorners(glm::vec3 corners[4]) const {
  Rectangle own = rectangle();
  corners[0] = toWorld({own.min, 0});
  corners[1] = toWorld({own.min.x, own.max.y, 0});
  corners[2] = toWorld({own.max, 0});
  corners[3] = toWorld({own.max.x, own.min.y, 0});
}
