#pragma once

#include "engine/data/fields.h"
#include "engine/drawing/graphic.h"
#include "engine/drawing/sprite.h"

enum class FillDirection { None, Horizontal, Vertical };

/// A sprite in its object's rectangle, or a plain colour without one. Sprites with borders keep their corners.
class Image : public Graphic {
 public:
  template <class F>
  void fields(F& f) {
    f("sprite", _sprite), f("colour", _colour), f("material", material), f("hits", takesHits);
    f("fill", _fill), f("direction", _direction), f("native", _native), f("keepShape", _keepShape);
  }

  const std::shared_ptr<const Sprite>& sprite() const { return _sprite; }
  void setSprite(std::shared_ptr<const Sprite> sprite) { _sprite = std::move(sprite); }
  void setNativeSize();
  float fill() const { return _fill; }
  void setFill(float share) { _fill = std::clamp(share, 0.0f, 1.0f); }

  /// Decides for itself where it takes hits; points are seen from its pivot.
  std::function<bool(glm::vec2)> hitFilter;

  void created() override;
  void paint(Painter& painter, float alpha) override;
  bool isHitAt(glm::vec2 point) const override;
  std::optional<Rectangle> hiddenPart() const override;

 private:
  std::shared_ptr<const Sprite> _sprite;
  float _fill = 1;
  FillDirection _direction = FillDirection::None;
  bool _native = false;
  bool _keepShape = false;  ///< fits the sprite into the rectangle without stretching it
};

template <>
struct JsonConverter<FillDirection> {
  static void read(const Json& json, FillDirection& value);
  static Json write(const FillDirection& value);
};
