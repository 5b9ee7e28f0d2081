/*
 * Gives setSky the shader that paints the background. It blends three colours downwards, lays
 * faint circles and a glow over them, adds noise and converts the result to linear light. The two
 * blends meet without a seam: at place.y 0.45, down is 0.55, where the first has reached the
 * middle colour and the second starts from it. Dividing by aspect keeps the circles round.
 */
#include "puzzle/evening_sky.h"

#include "engine/drawing/game_shaders.h"

namespace {

/// The evening sky, lilac that warms towards the ground. Drawn once for each size of the picture.
constexpr const char* EveningSky = R"(
in vec2 place;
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
  float noise = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5;  // hides the steps of 8 bits
  colour = vec4(toLinear(sky + noise / 255.0), 1.0);
}
)";

}  // namespace

void hangSky() { setSky(EveningSky, {0.075f, 0.035f, 0.16f}); }
