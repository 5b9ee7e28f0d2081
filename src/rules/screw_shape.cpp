#include "rules/screw_shape.h"

#include <cmath>
#include <glm/gtc/constants.hpp>

#include "engine/drawing/shapes.h"

Mesh screwMesh(float length) {
  constexpr float R = ScrewShape::HeadRadius, H = ScrewShape::HeadHeight;
  Mesh mesh;
  // A round rim that catches the light, a groove, and a low dome. It is some forty pixels wide: few triangles do.
  mesh.append(turnedMesh({{0, H * 0.98f},
                          {R * 0.58f, H * 0.90f},
                          {R * 0.67f, H * 0.74f},
                          {R * 0.79f, H},
                          {R * 0.94f, H * 0.84f},
                          {R, H * 0.36f},
                          {R * 0.97f, 0},
                          {0, 0}},
                         18),
              glm::mat4(1), 0);

  constexpr float Arm = R * 0.50f, Half = R * 0.155f;
  Outline plus;
  for (int quarter = 0; quarter < 4; ++quarter) {
    float c = std::cos(glm::half_pi<float>() * float(quarter)), s = std::sin(glm::half_pi<float>() * float(quarter));
    for (glm::vec2 corner : {glm::vec2(Arm, -Half), glm::vec2(Arm, Half), glm::vec2(Half, Half)}) {
      plus.push_back({corner.x * c - corner.y * s, corner.x * s + corner.y * c});
    }
  }
  plus = roundOutline(plus, Half * 0.8f, 2);
  // It lies flat on the dome, but its walls face each other as if it were cut in.
  const auto outwards = pointNormals(plus);
  const size_t count = plus.size();
  Mesh crossMesh;
  crossMesh.slots.resize(1);
  for (bool floor : {false, true}) {
    for (size_t i = 0; i < count; ++i) {
      glm::vec2 place = plus[i] - outwards[i] * (floor ? Half * 0.4f : 0);
      glm::vec2 inwards = floor ? glm::vec2(0) : -glm::normalize(outwards[i]) * 1.4f;
      crossMesh.vertices.push_back(
          {{place.x, H * 1.02f, place.y}, glm::normalize(glm::vec3(inwards.x, 1, inwards.y)), 0.8f});
    }
  }
  crossMesh.vertices.push_back({{0, H * 1.02f, 0}, {0, 1, 0}, 0.8f});
  auto triangle = [&](size_t a, size_t b, size_t c) {
    for (size_t corner : {a, b, c}) crossMesh.slots[0].push_back(uint16_t(corner));
  };
  for (size_t i = 0; i < count; ++i) {
    size_t next = (i + 1) % count;
    triangle(2 * count, count + next, count + i);
    triangle(i, count + i, count + next);
    triangle(i, count + next, next);
  }
  mesh.append(crossMesh, glm::mat4(1), 1);

  // The thread: ridges that narrow towards the tip.
  float end = -(length - H);
  std::vector<glm::vec2> shank{{0.062f, 0}};
  int ridges = std::max(3, int(length / 0.06f));
  for (int ridge = 0; ridge < ridges; ++ridge) {
    float y = end * (float(ridge) + 0.5f) / float(ridges), taper = ridge + 2 >= ridges ? 0.75f : 1;
    shank.push_back({0.046f * taper, y + 0.008f});
    shank.push_back({0.066f * taper, y - 0.006f});
  }
  shank.push_back({0.02f, end});
  shank.push_back({0, end});
  mesh.append(turnedMesh(shank, 8), glm::mat4(1), 2);
  return mesh;
}
