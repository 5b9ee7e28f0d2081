#include "ui/guide/guide_shaders.h"

#include "engine/drawing/game_shaders.h"

namespace {

/// Dims everything but a hole. "_MaskType" says which: -2 a circle, -1 a rectangle, 0 two circles, 1 a rectangle,
/// 2 a lying and 3 a standing bar with round corners. Places and sizes are in the plane of the canvas.
constexpr const char* GuideHole = R"(
uniform vec4 _Center;
uniform vec4 _Origin;
uniform vec4 _TopOri;
uniform float _Slider;
uniform float _SliderX;
uniform float _SliderY;
uniform float _Raid;
uniform float _MaskType;
uniform vec4 _Canvas;  // middle of the canvas in the world, and world units for one of its own
float box(vec2 away, vec2 half_, float corner) {
  vec2 beyond = abs(away) - half_ + corner;
  return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - corner;
}
float holeAt(vec2 at) {
  vec2 half_ = _Origin.zw * 0.5;
  if (_MaskType < -1.5) return _Slider > 0.0 ? length(at - _Center.xy) - _Slider : 1e6;
  if (_MaskType < -0.5) return box(at - _Center.xy, vec2(_SliderX, _SliderY), 12.0);
  if (_MaskType < 0.5) return min(length(at - _Origin.xy) - _Origin.z, length(at - _TopOri.xy) - _TopOri.z);
  if (_MaskType < 1.5) return box(at - _Origin.xy, half_, 0.0);
  vec2 ends = _MaskType < 2.5 ? vec2(2.0 * _Raid, 0.0) : vec2(0.0, 2.0 * _Raid);
  return box(at - _Origin.xy, half_ + ends, _Raid);
}
void main() {
  colour = vec4(paint.rgb, paint.a * smoothstep(-2.0, 4.0, holeAt((world - _Canvas.xy) / _Canvas.z)));
}
)";

/// Dims everything but up to four rectangles, each given by its middle and half its size in the mask's own 0 to 1.
constexpr const char* ClearWindows = R"(
uniform vec4 _Color;
uniform vec4 _Area1;
uniform vec4 _Area2;
uniform vec4 _Area3;
uniform vec4 _Area4;
float outside(vec4 area, vec2 pixels) {
  const float Corner = 14.0;
  vec2 beyond = (abs(place - area.xy) - area.zw) * pixels + Corner;
  return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - Corner;
}
void main() {
  vec2 pixels = 1.0 / max(vec2(abs(dFdx(place.x)) + abs(dFdy(place.x)), abs(dFdx(place.y)) + abs(dFdy(place.y))), 1e-6);
  float away = min(min(outside(_Area1, pixels), outside(_Area2, pixels)),
                   min(outside(_Area3, pixels), outside(_Area4, pixels)));
  colour = vec4(toLinear(_Color.rgb), _Color.a * paint.a * smoothstep(-1.0, 1.5, away));
}
)";

}  // namespace

void addGuideShaders() {
  addPaintShader("GuideHole", GuideHole);
  addPaintShader("ClearWindows", ClearWindows);
}
