/*
 * GLSL ES 3.00 sources, kept as pieces that are joined into programs. FullPicture hands `place` to
 * PlainSky, Backdrop, Soften and Show. ModelCorner feeds Model, Distance and Outline, and its
 * `pass` decides which objects are drawn, as it throws the corners of the others outside the view.
 * Distance writes a depth and a 1, so that Model can divide red by green and get the mean depth
 * around a place. PaintCorner feeds PaintInputs, which is continued by either Plain or Letters.
 * The names and types of outputs and inputs must agree between the stages, or a program does not
 * link.
 */
#pragma once

// The programs that run on the graphics card. Colours arrive linear and leave linear; the target encodes them.

namespace shaders {

// Has to be the first piece of every program, because GLSL ES accepts #version only at the very
// start; that is why the text begins right behind the bracket, without a line break. Fragment
// stages have no default precision for floats or shadow samplers, so it is set here for all. The
// two functions are the sRGB curve and its inverse, chosen per channel by step(): 0.5 on the
// screen is about 0.214 linear, and back. toScreenColour() must get no negative channel, as pow()
// is undefined there.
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

/// What is behind the model until the game brings a sky of its own.
inline constexpr const char* PlainSky = R"(
in vec2 place;
out vec4 colour;
void main() { colour = vec4(toLinear(vec3(0.65 + 0.1 * place.y)), 1.0); }
)";

/// The sky behind the model, with the soft shadow that the model throws on the ground.
inline constexpr const char* Backdrop = R"(
in vec2 place;
uniform sampler2D picture;
uniform vec4 ground;
uniform vec3 groundShade;
out vec4 colour;
void main() {
  colour = texelFetch(picture, ivec2(gl_FragCoord.xy), 0);
  vec2 away = (place * 2.0 - 1.0 - ground.xy) / ground.zw;
  float inside = max(1.0 - dot(away, away), 0.0);
  colour.rgb = mix(colour.rgb, groundShade, 0.60 * inside * inside * inside);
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
uniform vec3 eye;
uniform float middle;   // distance of the model's middle from the eye
flat out vec4 paint;
flat out vec4 surface;
out vec3 normal;
out vec3 world;
out vec3 inLight;
out float shade;
out float height;       // in its object, -1 to 1
out float away;         // from the eye, beyond the model's middle
vec4 row(int part) { return texelFetch(rows, ivec2(part, int(object)), 0); }
void main() {
  vec4 x = row(0), y = row(1), z = row(2), local = vec4(position, 1.0);
  vec4 own = row(6);
  surface = row(4);
  bool drawn = pass == 3.0 ? own.x > 0.0 && surface.w > 0.0 : own.x == pass;
  if (!drawn) { gl_Position = vec4(2.0, 2.0, 2.0, 1.0); return; }
  world = vec3(dot(x, local), dot(y, local), dot(z, local));
  normal = normalize(vec3(dot(x.xyz, normalAndShade.xyz), dot(y.xyz, normalAndShade.xyz), dot(z.xyz, normalAndShade.xyz)));
  shade = normalAndShade.w;
  height = clamp((world.y - own.y) * own.z, -1.0, 1.0);
  paint = pass == 3.0 ? row(5) : row(3);
  inLight = (light * vec4(world, 1.0)).xyz * 0.5 + 0.5;
  vec3 toEye = normalize(eye - world);
  // An outline comes a little nearer, so that it also shows around what lies flat on something.
  if (pass == 3.0) world += toEye * 0.045;
  gl_Position = camera * vec4(world, 1.0);
  away = gl_Position.w - middle;
  if (pass == 3.0) {
    vec2 outwards = (camera * vec4(normal, 0.0)).xy;
    float edge = smoothstep(0.5, 0.9, length(cross(normal, toEye))) * step(0.9, shade);  // no hollow has a part in it
    gl_Position.xy += normalize(outwards + 1e-6) * pixel * surface.w * gl_Position.w * edge;
  }
}
)";

/// Glossy, friendly plastic in evening light: one light from above and a little from the left, wrapped around the
/// form, violet instead of black in the shade, a lamp mirrored in every round edge, and a soft rim. Each piece is a
/// little lighter on top, and dark where another one lies on it.
inline constexpr const char* Model = R"(
flat in vec4 paint;
flat in vec4 surface;
in vec3 normal;
in vec3 world;
in vec3 inLight;
in float shade;
in float height;
in float away;
uniform vec3 eye;
uniform vec3 toLight;
uniform sampler2DShadow shadow;
uniform sampler2D nearby;  // how far away the surfaces around a place are, times how many there are; how many
uniform vec2 pixel;
out vec4 colour;
float lit() {
  float sum = 0.0;
  for (float x = -1.0; x <= 1.0; x += 2.0)
    for (float y = -1.0; y <= 1.0; y += 2.0)
      sum += texture(shadow, vec3(inLight.xy + vec2(x, y) * (1.1 / 1024.0), inLight.z - 0.0025));
  return sum / 4.0;
}
float touched() {
  vec2 around = texture(nearby, gl_FragCoord.xy * pixel * 0.5).rg;
  if (around.y < 0.01) return 0.0;
  float behind = max(away - around.x / around.y - 0.004, 0.0);
  return behind / (behind + 0.07);
}
void main() {
  vec3 n = normalize(normal), toEye = normalize(eye - world);
  float wrapped = clamp((dot(n, toLight) + 0.5) / 1.4, 0.0, 1.0);
  float open = mix(0.30, 1.0, lit());
  float light = wrapped * wrapped * (3.0 - 2.0 * wrapped);
  light = min(light, mix(light * 0.55, 1.0, open)) * mix(0.55, 1.0, open);
  float contact = 1.0 - 0.62 * touched();
  vec3 dark = paint.rgb * vec3(0.40, 0.28, 0.58) + vec3(0.010, 0.004, 0.022);
  vec3 bright = paint.rgb * (vec3(1.10, 1.05, 1.01) + vec3(0.17, 0.16, 0.13) * height) + 0.035 * max(height, 0.0);
  vec3 result = mix(dark, bright, light * mix(0.72, 1.0, shade) * contact);
  result += paint.rgb * vec3(0.10, 0.075, 0.14) * (0.5 + 0.5 * n.y) * contact;          // the sky's own light
  vec3 mirrored = reflect(-toEye, n);
  if (surface.y > 0.0) {                                                                // metal mirrors a soft horizon
    float band = smoothstep(-0.15, 0.75, mirrored.y) - 0.45 * smoothstep(0.75, 1.0, mirrored.y);
    result += paint.rgb * band * 0.45 * surface.y * contact;
  }
  result += paint.rgb * surface.z;
  float most = max(max(result.r, result.g), max(result.b, 0.001)), over = max(most - 0.85, 0.0);
  result *= (min(most, 0.85) + over * 0.18 / (over + 0.18)) / most;                      // white things keep their form
  float gloss = surface.x * open * contact;
  vec2 lamp = vec2(dot(mirrored, vec3(0.89, 0.10, -0.44)), dot(mirrored, vec3(0.29, 0.62, 0.73)));
  float facesLamp = dot(mirrored, vec3(-0.31, 0.78, -0.54));
  vec2 inLamp = smoothstep(vec2(0.36, 0.27), vec2(0.24, 0.15), abs(lamp));
  result += (step(0.0, facesLamp) * inLamp.x * inLamp.y * 0.55 + pow(max(facesLamp, 0.0), 10.0) * 0.12) * gloss;
  float rim = 1.0 - max(dot(n, toEye), 0.0);
  result += rim * rim * rim * (0.35 + 0.65 * max(n.y, 0.0)) * vec3(0.18, 0.15, 0.25) * contact;
  colour = vec4(result, paint.a);
}
)";

/// What lies near a place on the screen: from it the model finds out where one piece touches another.
inline constexpr const char* Distance = R"(
in float away;
out vec4 colour;
void main() { colour = vec4(away, 1.0, 0.0, 1.0); }
)";

/// Softens along one direction.
inline constexpr const char* Soften = R"(
in vec2 place;
uniform sampler2D picture;
uniform vec2 along;
out vec4 colour;
void main() {
  colour = texture(picture, place) * 0.227;
  colour += (texture(picture, place + along * 1.385) + texture(picture, place - along * 1.385)) * 0.316;
  colour += (texture(picture, place + along * 3.231) + texture(picture, place - along * 3.231)) * 0.070;
}
)";

// Fragment stage for pass 3 of ModelCorner, which then takes `paint` from row 5 instead of row 3
// and pushes the corners outwards by surface.w. That push is multiplied by gl_Position.w to cancel
// the later perspective division, so an outline is as wide far away as close by. The colour goes
// out as it came, without light or conversion, so the row must hold it linear already. `flat` has
// to stand here as it does in ModelCorner, or the two do not link.
inline constexpr const char* Outline = R"(
flat in vec4 paint;
out vec4 colour;
void main() { colour = paint; }
)";

// For drawing where the colour does not matter. It reads no input, so it fits behind any corner
// stage, and it discards nothing, so each fragment keeps the depth that its corners gave it. The
// zero is written out because an output that is left unset has an undefined value.
inline constexpr const char* Nothing = R"(
out vec4 colour;
void main() { colour = vec4(0.0); }
)";

// Corner stage for flat pictures and letters; the three locations must match the vertex layout
// that the painter's corners are sent in. The tint is made linear here, before it is spread over
// the quad, so blends between corners run in linear light; alpha is no colour and stays as it is.
// `world` is the position before the camera, which lets one band of light run on across
// neighbouring quads. `place` must pass unchanged, since Letters reads an x above 1.5 as a sign:
// 2.3 means the face alone, at 0.3.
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

// No program by itself: it has no main() and goes between Header and either Plain or Letters.
// shone() measures how far a place is from the middle of the band along shine.xy. The light is
// full up to 1 - shine.w and gone at 1: with a softness of 0.25 it is full to 0.75 and half at
// 0.875. The length of shine.xy therefore sets the width, and 0.01 makes the band reach 100 units
// to either side. The early return also keeps smoothstep() from two equal edges, for which it is
// undefined.
inline constexpr const char* PaintInputs = R"(
in vec2 place;
in vec2 world;
in vec4 paint;
uniform sampler2D picture;
uniform vec4 shine;       // a band of light: its direction, its place along it, its softness; no softness: none
uniform vec3 shineLight;
out vec4 colour;
vec3 shone(vec3 dull) {
  if (shine.w <= 0.0) return dull;
  return dull + shineLight * (1.0 - smoothstep(1.0 - shine.w, 1.0, abs(dot(world, shine.xy) - shine.z)));
}
)";

// Picture times tint, with the band of light mixed in by the resulting alpha. If picture and tint
// both have alpha 0.5, the result has 0.25 and takes a quarter of the light, so what fades out
// loses its shine as well. Like Letters, it does not multiply the colour by alpha at the end; the
// blending has to suit both.
inline constexpr const char* Plain = R"(
void main() {
  colour = texture(picture, place) * paint;
  colour.rgb = mix(colour.rgb, shone(colour.rgb), colour.a);  // a soft shadow does not light up
}
)";

/// Letters from distances to their edge, with a rim and a shadow below.
inline constexpr const char* Letters = R"(
uniform vec4 rim;        // colour of the outline
uniform vec4 under;      // colour of the underlay
uniform vec4 widths;     // dilation, outline, underlay dilation, spread in texels
uniform vec2 underOffset;
void main() {
  bool alone = place.x > 1.5;  // the face without rim and shadow
  vec2 at = alone ? place - vec2(2.0, 0.0) : place;
  vec2 texel = 1.0 / vec2(textureSize(picture, 0));
  float away = texture(picture, at).r * 2.0 - 1.0;
  float soft = max(length(vec2(dFdx(place.x), dFdy(place.y)) / texel) / widths.w * 0.75, 0.02);
  float face = clamp((away + widths.x) / soft + 0.5, 0.0, 1.0);
  vec3 own = shone(paint.rgb);
  vec4 result = vec4(own, face);
  if (widths.y > 0.0 && !alone) {
    float whole = clamp((away + widths.x + widths.y) / soft + 0.5, 0.0, 1.0);
    result = vec4(mix(toLinear(rim.rgb), own, face), max(face, whole * rim.a));
  }
  if (under.a > 0.0 && !alone) {
    float below = texture(picture, at - underOffset * widths.w * texel).r * 2.0 - 1.0;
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
uniform bool encoded;  // the driver hands them out as they lie there
out vec4 colour;
void main() {
  colour = vec4(texture(picture, place).rgb, 1.0);
  if (!encoded) colour.rgb = toScreenColour(colour.rgb);
}
)";

}  // namespace shaders
