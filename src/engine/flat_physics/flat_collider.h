#pragma once

#include <vector>

#include "engine/data/fields.h"
#include "engine/object/object.h"

class b2Fixture;
class FlatBody;
class FlatCollider;
class FlatWorld;

/// One shape, in canvas units from its object's pivot. Templates write it as a list:
/// ["disc", x, y, radius], ["bar", x1, y1, x2, y2, radius] with round ends, ["box", x, y, width, height], or
/// ["arc", x, y, radius, from, to] in degrees, a thin wall.
struct FlatShape {
  enum class Kind { Disc, Bar, Box, Arc } kind = Kind::Disc;
  std::vector<float> numbers;

  static FlatShape disc(glm::vec2 middle, float radius) { return {Kind::Disc, {middle.x, middle.y, radius}}; }
  static FlatShape box(glm::vec2 middle, glm::vec2 size) { return {Kind::Box, {middle.x, middle.y, size.x, size.y}}; }
};

/// What two colliders do with each other, as told to one of them.
struct FlatContact {
  Ref<FlatCollider> own, other;
  glm::vec2 velocity{0};  ///< of the other one, seen from this one, before they pushed each other; units a second
};

/// Components on a collider's object, and on that of its body, hear what it meets: after the step in which it happened,
/// in order. They may change, move and end whatever they like.
class FlatContactHandler {
 public:
  virtual ~FlatContactHandler() = default;
  virtual void touched(const FlatContact&) {}  ///< both are solid
  virtual void entered(const FlatContact&) {}  ///< one of them is a sensor
  virtual void left(const FlatContact&) {}     ///< and the other has come out of it
};

/// Gives its object shapes in the flat world above it. It belongs to the body on its object or the nearest one above;
/// without one it stands where its object is.
class FlatCollider : public Component {
 public:
  template <class F>
  void fields(F& f) {
    f("shapes", _shapes), f("sensor", _sensor), f("bounce", _bounce), f("friction", _friction);
  }

  void setShapes(std::vector<FlatShape> shapes);
  bool isSensor() const { return _sensor; }
  void setSensor(bool sensor);  ///< a sensor lets everything through
  /// Holds for what it touches at this moment, too.
  void setSurface(float bounce, float friction);

  FlatBody* body() const;

  void enabled() override;
  void disabled() override;

 private:
  friend class FlatWorld;
  std::vector<FlatShape> _shapes;
  bool _sensor = false;
  float _bounce = 0, _friction = 0.4f;
  Ref<FlatWorld> _world;              // in which it takes part
  std::vector<b2Fixture*> _fixtures;  // none until the next step
  glm::mat3 _place{0};                // for which they were made
};

template <>
struct JsonConverter<FlatShape> {
  static void read(const Json& json, FlatShape& shape);
  static Json write(const FlatShape& shape);
};
