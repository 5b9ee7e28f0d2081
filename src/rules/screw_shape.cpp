/*
 * Builds the screw as one mesh from turned profiles and a flat sign for its colour. The sign
 * starts as a drawing path, becomes outlines in outlinesOf(), and cutMesh() lays each one just
 * above the dome with normals that imitate depth. The washer takes the next two free slots, so it
 * has to be added after the head, cut and shank.
 */
#include "rules/screw_shape.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

#include "engine/drawing/shapes.h"
#include "rules/toys/flat_measures.h"

namespace {

/// As the drawings have them, for a head of radius 42. An inner outline that turns the other way stays up.
const char* cutOf(ScrewColor color) {
  // Red has no case of its own and shares the default cross with None.
  switch (color) {
    case ScrewColor::Orange:
      return "M-21 -5H21V5H-21z";
    case ScrewColor::Yellow:
      return "M0 -23L6 -8 22 -7 10 3 14 19 0 10 -14 19 -10 3 -22 -7 -6 -8z";
    case ScrewColor::Green:
      return "M-3 -21h6l4 4v6l-4 4h-6l-4 -4v-6zM9 0h6l4 4v6l-4 4h-6l-4 -4v-6zM-15 0h6l4 4v6l-4 4h-6l-4 -4v-6z";
    case ScrewColor::LightBlue:
      return "M-5 -18H5L13 -13 18 -5V5L13 13 5 18H-5L-13 13 -18 5V-5L-13 -13zM-4 -9L-9 -4V4L-4 9H4L9 4V-4L4 -9z";
    case ScrewColor::Blue:
      return "M-5 -22H5V-3L21 7 16 15 0 6 -16 15 -21 7 -5 -3z";
    case ScrewColor::Purple:
      return "M-18 -16H18L6 0 18 16H-18L-6 0z";
    case ScrewColor::White:
      return "M-2 -22H2V-4L18 -13 20 -9 4 0 20 9 18 13 2 4V22H-2V4L-18 13 -20 9 -4 0 -20 -9 -18 -13 -2 -4z";
    case ScrewColor::Pink:
      return "M0 -11L6 -17H14L20 -11V-4L0 17 -20 -4V-11L-14 -17H-6z";
    case ScrewColor::Brown:
      return "M-9 -15H9L17 0 9 15H-9L-17 0z";
    case ScrewColor::LightPurple:
      return "M-16 -7h6l4 4v6l-4 4h-6l-4 -4v-6zM10 -7h6l4 4v6l-4 4h-6l-4 -4v-6z";
    case ScrewColor::Gray:
      return "M-18 -12H18V-6H-18zM-18 6H18V12H-18z";
    default:
      return "M-5 -21H5V-5H21V5H5V21H-5V5H-21V-5H-5z";
  }
}

/// Straight lines are all that a cut needs. What goes down in a drawing goes up here.
std::vector<Outline> outlinesOf(const char* path) {
  std::vector<Outline> outlines;
  glm::vec2 at(0);
  // A command holds until the next letter, so further pairs after L need no letter. M opens a new
  // outline for every pair, so lines after it must name their command. After z only a new letter
  // may follow.
  for (char command = 0; *path != 0;) {
    if (std::isalpha(*path)) command = *path++;
    if (command == 'z' || *path == ' ') {
      if (*path == ' ') ++path;
      continue;
    }
    char* end = nullptr;
    auto number = [&] {
      float value = std::strtof(path, &end);
      path = end;
      return value;
    };
    const bool relative = std::islower(command);
    const char kind = char(std::toupper(command));
    // H gives only x and V only y; the other coordinate keeps its value. Small letters add to the
    // last point: h6 from x -3 leads to 3.
    if (kind != 'V') at.x = number() + (relative ? at.x : 0);
    if (kind != 'H') at.y = number() + (relative ? at.y : 0);
    if (command == 'M') outlines.emplace_back();
    // Only the stored point is flipped; `at` stays in the drawing's directions, or relative steps
    // would go wrong.
    outlines.back().push_back({at.x, -at.y});
  }
  return outlines;
}

/// It lies flat on the dome, but its walls face each other as if it were cut in; an island's face outwards.
Mesh cutMesh(Outline outline, float height, bool isIsland) {
  constexpr float Scale = ScrewShape::HeadRadius / 42, Fatter = 2 * Scale, Wall = 2.4f * Scale;
  // One turning for all outlines, so that the normals and the order of the triangles fit both cuts
  // and islands.
  if (areaOf(outline) < 0) std::ranges::reverse(outline);
  glm::vec2 middle(0);
  // Scales the points in place while it averages them. The middle becomes the hub of a fan, so a
  // new cut must have a middle that sees all its corners.
  for (glm::vec2& point : outline) middle += (point *= Scale) / float(outline.size());
  const auto outwards = pointNormals(outline);
  const size_t count = outline.size();
  Mesh mesh;
  mesh.slots.resize(1);
  for (bool floor : {false, true}) {
    for (size_t i = 0; i < count; ++i) {
      // In drawing units a cut's outer ring lies 2 outside the outline and its inner ring 0.4
      // inside; an island's lie at 0 and 2.4 inside.
      glm::vec2 place = outline[i] + outwards[i] * ((isIsland ? 0 : Fatter) - (floor ? Wall : 0));
      glm::vec2 lean = floor ? glm::vec2(0) : glm::normalize(outwards[i]) * (isIsland ? 1.4f : -1.4f);
      mesh.vertices.push_back({{place.x, height, place.y}, glm::normalize(glm::vec3(lean.x, 1, lean.y)), 0.8f});
    }
  }
  mesh.vertices.push_back({{middle.x, height, middle.y}, {0, 1, 0}, 0.8f});
  auto triangle = [&](size_t a, size_t b, size_t c) {
    for (size_t corner : {a, b, c}) mesh.slots[0].push_back(uint16_t(corner));
  };
  // Vertices 0 to count - 1 are the outer ring, the next count the inner one, and 2 * count is the
  // middle. Each side gets one floor triangle and two for its wall.
  for (size_t i = 0; i < count; ++i) {
    size_t next = (i + 1) % count;
    triangle(2 * count, count + next, count + i);
    triangle(i, count + i, count + next);
    triangle(i, count + next, next);
  }
  return mesh;
}

}  // namespace

Mesh screwMesh(float length, ScrewColor color) {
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

  // The first outline must be a cut: its turning is the measure for the rest. One that turns
  // against it is an island, which takes the head's slot and lies slightly higher, to show above
  // the cut around it.
  float turning = 0;
  for (const Outline& outline : outlinesOf(cutOf(color))) {
    const float area = areaOf(outline);
    if (turning == 0) turning = area;
    const bool isIsland = area * turning < 0;
    mesh.append(cutMesh(outline, H * (isIsland ? 1.04f : 1.02f), isIsland), glm::mat4(1), isIsland ? 0 : 1);
  }

  // The thread: ridges that narrow towards the tip.
  float end = -(length - H);
  std::vector<glm::vec2> shank{{0.062f, 0}};
  // A length of 0.22 gives 3 ridges, centred at about -0.023, -0.07 and -0.117, of which the last
  // two are narrower. The length must exceed HeadHeight for the shank to hang down.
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

void addWasher(Mesh& screw) {
  constexpr float R = ScrewShape::HeadRadius, Top = 0.016f, Edge = -0.004f, Foot = -0.05f;  // round surfaces fall away
  constexpr int Segments = 16;
  // Read before the first append, which adds a slot; after screwMesh() the light parts go to 3 and
  // the dark rim to 4.
  const size_t light = screw.slots.size();
  screw.append(turnedMesh({{R * 0.9f, Top}, {R * 1.2f, Top}}, Segments), glm::mat4(1), light);
  screw.append(turnedMesh({{R * 1.2f, Top}, {ScrewShape::WasherRadius, Edge}, {R * 1.25f, Foot}}, Segments),
               glm::mat4(1), light + 1);
  screw.append(turnedMesh({{R * 1.25f, Foot}, {R * 0.9f, 0}}, Segments), glm::mat4(1), light);  // behind thin pieces
}
