/*
 * Picks a sky for a level and hands it to the engine as one shader program with a set of colours.
 * skyOf chooses the look by difficulty first and by level number after that, and hang turns the
 * look into the uniforms that the shader reads. All skies share the program, so they differ only
 * in the numbers of their SkyLook. The choice depends on nothing but its two arguments, which is
 * why a level keeps its sky.
 */
#include "puzzle/skies.h"

#include <algorithm>

#include "assets/level_tables.h"
#include "engine/drawing/game_shaders.h"

namespace {

/// Colours that warm towards the ground, with something faint in them: clouds, stars, a low sun. Drawn once for each
/// sky and each size of the picture.
constexpr const char* SkyProgram = R"(
in vec2 place;
uniform float aspect;
uniform vec3 top, middle, low;
uniform vec3 air;  // how much there is of: clouds, stars, sun
out vec4 colour;
vec2 from(vec2 point) { return (place - point) * vec2(1.0, 1.0 / aspect); }
float disc(vec2 point, float radius) { return smoothstep(radius + 0.004, radius - 0.004, length(from(point))); }
float cloud(vec2 point, float size) {
  vec2 away = from(point) / size;
  float puffs = max(max(1.0 - length(away - vec2(-0.52, 0.05)) / 0.42, 1.0 - length(away - vec2(0.02, 0.18)) / 0.62),
                    1.0 - length(away - vec2(0.60, 0.03)) / 0.38);
  return smoothstep(0.0, 0.03 / size, puffs) * smoothstep(-0.22, -0.19, away.y);
}
float random(vec2 seed) { return fract(sin(dot(seed, vec2(12.9898, 78.233))) * 43758.5453); }
float star(float cells) {
  vec2 field = place * vec2(cells, cells / aspect), cell = floor(field);
  vec2 away = fract(field) - 0.25 - 0.5 * vec2(random(cell), random(cell + 7.0));
  float size = 0.03 + 0.05 * random(cell + 3.0);
  return step(0.6, random(cell + 5.0)) * smoothstep(size, size * 0.4, length(away));
}
void main() {
  float down = 1.0 - place.y;
  vec3 sky = down < 0.55 ? mix(top, middle, down / 0.55) : mix(middle, low, (down - 0.55) / 0.45);
  vec3 bright = vec3(1.0);
  float clouds = max(max(cloud(vec2(0.10, 0.60), 0.20), cloud(vec2(0.93, 0.50), 0.24)),
                     max(cloud(vec2(0.20, 0.30), 0.17), cloud(vec2(0.88, 0.28), 0.14)));
  sky = mix(sky, bright, air.x * clouds);
  sky = mix(sky, bright, (1.0 - air.x) * 0.07 * disc(vec2(0.12, 0.76), 0.25));
  sky = mix(sky, bright, (1.0 - air.x) * 0.06 * disc(vec2(0.90, 0.60), 0.31));
  sky = mix(sky, bright, (1.0 - air.x) * 0.05 * disc(vec2(0.21, 0.26), 0.30));
  sky = mix(sky, bright, air.y * smoothstep(0.25, 0.6, place.y) * max(star(9.0), 0.6 * star(17.0)));
  vec2 sun = from(vec2(0.5, 0.30));
  sky = mix(sky, vec3(1.0, 0.90, 0.66), air.z * exp(-dot(sun, sun) * 5.0));
  vec2 glow = (place - vec2(0.5, 0.44)) / vec2(0.62, 0.34);
  sky = mix(sky, vec3(1.0, 0.97, 1.0), (0.42 - 0.2 * air.y) * exp(-dot(glow, glow) * 2.2));
  float noise = random(gl_FragCoord.xy) - 0.5;  // hides the steps of 8 bits
  colour = vec4(toLinear(sky + noise / 255.0), 1.0);
}
)";

// The three colours run from the top edge to the bottom, with middle reached at 55 % of the way
// down. The shader mixes them as they stand and calls toLinear only at the end, so they are not in
// linear light as shade is. In air, x also fades out the large pale discs: with no clouds these
// are at full strength, as in Evening.
struct SkyLook {
  glm::vec3 top, middle, low, air;
  glm::vec3 shade;  ///< of the ground below the toy, in linear light
};
constexpr SkyLook Morning{
    {0.30f, 0.56f, 0.90f}, {0.56f, 0.80f, 0.96f}, {1, 0.93f, 0.76f}, {0.30f, 0, 0}, {0.02f, 0.06f, 0.17f}},
    Meadow{{0.20f, 0.56f, 0.62f}, {0.50f, 0.80f, 0.74f}, {0.96f, 0.95f, 0.72f}, {0.22f, 0, 0}, {0.01f, 0.07f, 0.08f}},
    Rose{{0.80f, 0.40f, 0.66f}, {0.96f, 0.64f, 0.72f}, {1, 0.87f, 0.70f}, {0.24f, 0, 0}, {0.14f, 0.03f, 0.09f}},
    Evening{
        {0.478f, 0.420f, 0.878f}, {0.706f, 0.604f, 0.941f}, {1, 0.788f, 0.722f}, {0, 0, 0}, {0.075f, 0.035f, 0.16f}},
    Dusk{{0.36f, 0.22f, 0.52f}, {0.87f, 0.43f, 0.55f}, {1, 0.72f, 0.46f}, {0, 0.25f, 0.5f}, {0.09f, 0.02f, 0.07f}},
    Night{{0.16f, 0.14f, 0.42f}, {0.36f, 0.28f, 0.64f}, {0.80f, 0.50f, 0.70f}, {0, 0.8f, 0}, {0.03f, 0.015f, 0.09f}};

const SkyLook& skyOf(int level, int difficulty) {
  constexpr int LevelsEach = 6;  // so none of the pink toys stands before the pink sky
  constexpr const SkyLook* Day[] = {&Morning, &Meadow, &Rose, &Evening};
  // Difficulty outranks the level number: 1 gives Dusk, 2 and above give Night.
  if (difficulty > 0) return difficulty > 1 ? Night : Dusk;
  // Levels 1 to 6 get Morning, 7 to 12 Meadow, 13 to 18 Rose, 19 to 24 Evening, and 25 starts
  // again with Morning, as 24 / 6 % 4 is 0. Numbers below 1 count as 1, so that no negative value
  // is turned into a size_t.
  return *Day[size_t(std::max(level - 1, 0) / LevelsEach) % std::size(Day)];
}

void hang(const SkyLook& look) {
  // The names must match the uniforms declared in SkyProgram. The shade is no uniform of it and
  // goes along separately.
  setSky({SkyProgram, {{"top", look.top}, {"middle", look.middle}, {"low", look.low}, {"air", look.air}}, look.shade});
}

}  // namespace

// Evening stands in until hangSky is called for a level.
void registerSkies() { hang(Evening); }
void hangSky(const TableLevelItem& level) { hang(skyOf(level.levelId, level.difficult)); }
