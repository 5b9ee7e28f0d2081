#pragma once

// The programs that run on the graphics card. Colours arrive linear and leave linear; the target encodes them.

namespace shaders {

inline constexpr const char* Header = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
vec3 toLinear(vec3 c) { return mix(c / 12.92, pow((c + 0.055) / 1.055, vec3(2.4)), step(0.04045, c)); }
vec3 toScreenColour(vec3 c) { return mix(c * 12.92, 1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c)); }
)";

/// A triangle that covers the picture.
inline constexpr const char* FullPicture = R"(
out vec2 place;
void main() {
  place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
  gl_Position = vec4(place * 2.0 - 1.0, 0.9999, 1.0);
}
)";

/// The evening sky, lilac that warms towards the ground, with the soft shadow that the model throws on it.
inline constexpr const char* Sky = R"(
in vec2 place;
uniform vec4 ground;
uniform float aspect;
out vec4 colour;
float circle(vec2 middle, float radius) {
  vec2 away = (place - middle) * vec2(1.0, 1.0 / aspect);
  return smoothstep(radius + 0.004, radius - 0.004, length(away));
}
void main() {
  vec3 top = vec3(0.478, 0.420, 0.878), middle = vec3(0.706, 0.604, 0.941), low = vec3(1.0, 0.788, 0.722);
  float down = 1.0 - place.y;
  vec3 sky = down < 0.55 ? mix(top, middle, down / 0.55) : mix(middle, low, (down - 0.55) / 0.45);
  sky = mix(sky, vec3(1.0), 0.07 * circle(vec2(0.12, 0.76), 0.25));
  sky = mix(sky, vec3(1.0), 0.06 * circle(vec2(0.90, 0.60), 0.31));
  sky = mix(sky, vec3(1.0), 0.05 * circle(vec2(0.21, 0.26), 0.30));
  vec2 glow = (place - vec2(0.5, 0.44)) / vec2(0.62, 0.34);
  sky = mix(sky, vec3(1.0, 0.97, 1.0), 0.42 * exp(-dot(glow, glow) * 2.2));
  if (ground.z > 0.0) {
    vec2 away = (place * 2.0 - 1.0 - ground.xy) / ground.zw;
    sky = mix(sky, vec3(0.20, 0.11, 0.36), 0.42 * exp(-dot(away, away) * 1.9));
  }
  float noise = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5;  // hides the steps of 8 bits
  colour = vec4(toLinear(sky + noise / 255.0), 1.0);
}
)";

/// Places a corner by the row of values that its object has.
inline constexpr const char* ModelCorner = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normalAndShade;
layout(location = 2) in uint object;
uniform sampler2D rows;
uniform mat4 camera;
uniform mat4 light;
uniform float pass;     // which rows it draws: 1 solid, 2 see-through, 3 outlines
uniform vec2 pixel;
flat out vec4 paint;
flat out vec4 surface;
out vec3 normal;
out vec3 world;
out vec3 inLight;
out float shade;
vec4 row(int part) { return texelFetch(rows, ivec2(part, int(object)), 0); }
void main() {
  vec4 x = row(0), y = row(1), z = row(2), local = vec4(position, 1.0);
  float own = row(6).x;
  surface = row(4);
  bool drawn = pass == 3.0 ? own > 0.0 && surface.w > 0.0 : own == pass;
  if (!drawn) { gl_Position = vec4(2.0, 2.0, 2.0, 1.0); return; }
  world = vec3(dot(x, local), dot(y, local), dot(z, local));
  normal = normalize(vec3(dot(x.xyz, normalAndShade.xyz), dot(y.xyz, normalAndShade.xyz), dot(z.xyz, normalAndShade.xyz)));
  shade = normalAndShade.w;
  paint = pass == 3.0 ? row(5) : row(3);
  inLight = (light * vec4(world, 1.0)).xyz * 0.5 + 0.5;
  gl_Position = camera * vec4(world, 1.0);
  if (pass == 3.0) {
    vec2 out2 = (camera * vec4(normal, 0.0)).xy;
    gl_Position.xy += normalize(out2 + 1e-6) * pixel * surface.w * gl_Position.w;
    gl_Position.z += 0.002 * gl_Position.w;
  }
}
)";

/// Glossy, friendly plastic in evening light: one light from above and a little from the left, wrapped around the
/// form, violet instead of black in the shade, one small bright spot and a soft rim.
inline constexpr const char* Model = R"(
flat in vec4 paint;
flat in vec4 surface;
in vec3 normal;
in vec3 world;
in vec3 inLight;
in float shade;
uniform vec3 eye;
uniform vec3 toLight;
uniform sampler2DShadow shadow;
out vec4 colour;
float lit() {
  float sum = 0.0;
  float bias = 0.0025;
  for (int x = -1; x <= 1; ++x)
    for (int y = -1; y <= 1; ++y)
      sum += texture(shadow, vec3(inLight.xy + vec2(x, y) * (1.4 / 1024.0), inLight.z - bias));
  return sum / 9.0;
}
void main() {
  vec3 n = normalize(normal), toEye = normalize(eye - world);
  float facing = dot(n, toLight);
  float wrapped = clamp((facing + 0.5) / 1.4, 0.0, 1.0);
  float open = mix(0.32, 1.0, lit());
  float light = wrapped * wrapped * (3.0 - 2.0 * wrapped);
  light = min(light, mix(light * 0.55, 1.0, open)) * mix(0.55, 1.0, open);
  vec3 dark = paint.rgb * vec3(0.42, 0.30, 0.58) + vec3(0.010, 0.004, 0.022);
  vec3 bright = paint.rgb * vec3(1.16, 1.10, 1.05);
  vec3 result = mix(dark, bright, light * mix(0.72, 1.0, shade));
  result += paint.rgb * vec3(0.30, 0.22, 0.42) * (0.5 + 0.5 * n.y) * 0.35;               // the sky's own light
  vec3 between = normalize(toLight + toEye);
  float shine = max(dot(n, between), 0.0);
  float gloss = surface.x;
  result += (pow(shine, 90.0) * 0.85 + pow(shine, 14.0) * 0.10) * gloss * open * vec3(1.0, 0.98, 0.94);
  float rim = pow(1.0 - max(dot(n, toEye), 0.0), 3.0);
  result += rim * (0.35 + 0.65 * max(n.y, 0.0)) * vec3(0.42, 0.36, 0.60) * 0.42;
  if (surface.y > 0.0) {                                                                // metal mirrors a soft horizon
    vec3 mirrored = reflect(-toEye, n);
    float band = smoothstep(-0.15, 0.75, mirrored.y) - 0.45 * smoothstep(0.75, 1.0, mirrored.y);
    result += paint.rgb * band * 0.45 * surface.y;
  }
  result += paint.rgb * surface.z;
  colour = vec4(result, paint.a);
}
)";

inline constexpr const char* Outline = R"(
flat in vec4 paint;
out vec4 colour;
void main() { colour = paint; }
)";

inline constexpr const char* Nothing = R"(
out vec4 colour;
void main() { colour = vec4(0.0); }
)";

inline constexpr const char* PaintCorner = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 texturePlace;
layout(location = 2) in vec4 tint;
uniform mat4 camera;
out vec2 place;
out vec2 world;
out vec4 paint;
void main() {
  place = texturePlace;
  world = position.xy;
  paint = vec4(toLinear(tint.rgb), tint.a);
  gl_Position = camera * vec4(position, 1.0);
}
)";

inline constexpr const char* PaintInputs = R"(
in vec2 place;
in vec2 world;
in vec4 paint;
uniform sampler2D picture;
out vec4 colour;
)";

inline constexpr const char* Plain = R"(
void main() { colour = texture(picture, place) * paint; }
)";

inline constexpr const char* Grey = R"(
void main() {
  vec4 c = texture(picture, place) * paint;
  colour = vec4(vec3(dot(c.rgb, vec3(0.2126, 0.7152, 0.0722))), c.a);
}
)";

/// Only the shape counts: everything takes the one colour.
inline constexpr const char* SingleColour = R"(
uniform vec4 _Color;
void main() { colour = vec4(toLinear(_Color.rgb), texture(picture, place).a * paint.a * _Color.a); }
)";

/// Dims everything but a hole. "_MaskType" says which: -2 a circle, -1 a rectangle, 0 two circles, 1 a rectangle,
/// 2 a lying and 3 a standing bar with round corners. Places and sizes are in the plane of the canvas.
inline constexpr const char* GuideHole = R"(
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

/// Letters from distances to their edge, with a rim and a shadow below.
inline constexpr const char* Letters = R"(
uniform vec4 rim;        // colour of the outline
uniform vec4 under;      // colour of the underlay
uniform vec4 widths;     // dilation, outline, underlay dilation, spread in texels
uniform vec2 underOffset;
void main() {
  vec2 texel = 1.0 / vec2(textureSize(picture, 0));
  float away = texture(picture, place).r * 2.0 - 1.0;
  float soft = max(length(vec2(dFdx(place.x), dFdy(place.y)) / texel) / widths.w * 0.75, 0.02);
  float face = clamp((away + widths.x) / soft + 0.5, 0.0, 1.0);
  vec4 result = vec4(paint.rgb, face);
  if (widths.y > 0.0) {
    float whole = clamp((away + widths.x + widths.y) / soft + 0.5, 0.0, 1.0);
    result = vec4(mix(toLinear(rim.rgb), paint.rgb, face), max(face, whole * rim.a));
  }
  if (under.a > 0.0) {
    float below = texture(picture, place - underOffset * widths.w * texel).r * 2.0 - 1.0;
    float shape = clamp((below + widths.z + widths.x) / soft + 0.5, 0.0, 1.0) * under.a;
    float all = result.a + shape * (1.0 - result.a);
    result = vec4(mix(toLinear(under.rgb), result.rgb, all > 0.0 ? result.a / all : 0.0), all);
  }
  colour = vec4(result.rgb, result.a * paint.a);
}
)";

/// Brings the finished picture into the window, which wants encoded colours.
inline constexpr const char* Show = R"(
in vec2 place;
uniform sampler2D picture;
out vec4 colour;
void main() { colour = vec4(toScreenColour(texture(picture, place).rgb), 1.0); }
)";

}  // namespace shaders
