/*
 * Gathers the enabled meshes into one buffer of triangles and one table of rows, a row for each
 * slot of each mesh. Changes to a renderer just raise its version or ask for a new layout. The
 * work waits for look(), which lays out if needed, refreshes the rows whose versions differ, and
 * works out the light, the ground shadow and the part of the picture to draw again. That call also
 * uses up the change flag and replaces the last values, so a second one reports just what changed
 * in between.
 */
#include "engine/drawing/mesh_renderer.h"

#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/drawing/camera.h"
#include "engine/time/clock.h"
#include "engine/window/screen.h"

void MeshRenderer::enabled() { sceneModels().add(*this); }
void MeshRenderer::disabled() { sceneModels().remove(*this); }

void MeshRenderer::setMesh(std::shared_ptr<const Mesh> mesh) {
  _mesh = std::move(mesh);
  // Another mesh may have other slots, so rows and triangles are laid out anew; a new look needs
  // its rows refreshed and no more.
  sceneModels().changed(*this);
}
void MeshRenderer::setMaterials(std::vector<std::shared_ptr<const Material>> materials) {
  _materials = std::move(materials);
  ++_lookVersion;
}
void MeshRenderer::setColour(Colour colour, size_t slot) {
  if (_colours.size() <= slot) _colours.resize(slot + 1);
  if (_colours[slot] == colour) return;
  _colours[slot] = colour;
  ++_lookVersion;
}
void MeshRenderer::setOwn(std::string name, float value) {
  _own[std::move(name)] = value;
  ++_lookVersion;
}
Bounds MeshRenderer::worldBounds() const { return _mesh ? _mesh->bounds.placed(object().worldMatrix()) : Bounds(); }

// --- all of them together ---

SceneModels& sceneModels() {
  static SceneModels models;
  return models;
}

void SceneModels::add(MeshRenderer& renderer) {
  // Its versions start at 0 and a renderer's look at 1, so the first refresh fills the rows
  // completely.
  _entries.push_back({.renderer = &renderer, .bounds = {}});
  _layoutNeeded = true;
}

void SceneModels::remove(MeshRenderer& renderer) {
  for (Entry& entry : _entries) {
    if (entry.renderer != &renderer) continue;
    // Its triangles stay in the buffer, hidden, until enough of them have gathered to be worth a new layout.
    size_t slots = renderer._mesh ? renderer._mesh->slots.size() : 0;
    for (size_t i = 0; i < slots && entry.firstRow + i < _rows.size(); ++i) _rows[entry.firstRow + i] = {};
    _removedRows += slots;
    _changed = true;
  }
  std::erase_if(_entries, [&](const Entry& entry) { return entry.renderer == &renderer; });
  // Of 10 rows, 5 removed ones are carried along; a sixth brings a new layout.
  if (_entries.empty() || _removedRows * 2 > _rows.size()) _layoutNeeded = true;
}

void SceneModels::changed(MeshRenderer&) { _layoutNeeded = true; }

void SceneModels::clear() {
  _entries.clear();
  _rows.clear();
  // A width of 0 makes the next shadow appear in its place instead of gliding there.
  _shadow = {0, 0};
  _layoutNeeded = true;
}

void SceneModels::layOut() {
  _layoutNeeded = false;
  _changed = true;
  _removedRows = 0;
  std::vector<ModelVertex> vertices;
  std::vector<uint32_t> indices;
  uint32_t row = 0;
  for (Entry& entry : _entries) {
    entry.firstRow = row;
    // The rows are blank after a layout, so they must be filled again even where nothing moved.
    entry.placeVersion = entry.lookVersion = 0;
    const Mesh* mesh = entry.renderer->_mesh.get();
    if (!mesh) continue;
    for (const auto& slot : mesh->slots) {
      // A vertex belongs to one row, so one that two slots share is written twice.
      std::vector<int32_t> placed(mesh->vertices.size(), -1);
      for (uint16_t index : slot) {
        if (placed[index] < 0) {
          placed[index] = int32_t(vertices.size());
          const MeshVertex& from = mesh->vertices[index];
          ModelVertex& to = vertices.emplace_back();
          to.position = from.position;
          // From -1 to 1 into a signed byte: 0.5 becomes 63.5 and is rounded to 64.
          for (int axis = 0; axis < 3; ++axis) to.normal[axis] = int8_t(std::lround(from.normal[axis] * 127));
          to.shade = int8_t(std::lround(std::clamp(from.shade, 0.0f, 1.0f) * 127));
          to.object = row;
        }
        indices.push_back(uint32_t(placed[index]));
      }
      ++row;
    }
  }
  _rows.assign(row, {});
  drawingBackend().setModelTriangles(vertices, indices);
}

namespace {

// Alpha is no light and stays as it is; a channel of 0.5 becomes about 0.214.
glm::vec4 linear(const Colour& colour) {
  auto part = [](float value) {
    return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
  };
  return {part(colour.r), part(colour.g), part(colour.b), colour.a};
}

/// What the shadow map covers. Pieces that fall out of sight don't take its sharpness along, and whole steps keep the
/// shadows still while the model turns.
Bounds litRoom(const Bounds& all) {
  constexpr float Step = 0.5f;
  const glm::vec3 most(5, 7, 5);
  // Rounded outwards: a box from -1.3 to 1.3 is lit from -1.5 to 1.5.
  glm::vec3 min = glm::floor(glm::clamp(all.min, -most, most) / Step) * Step;
  glm::vec3 max = glm::ceil(glm::clamp(all.max, -most, most) / Step) * Step;
  // At least one step wide, so that the light's radius in look() can't be 0.
  return {min, glm::max(max, min + Step)};
}

/// What throws the soft shadow on the ground: neither screws nor what has fallen past it.
bool throwsShadow(const Bounds& object, float ground) {
  return std::max(object.size().x, object.size().y) > 0.5f && object.max.y > ground;
}

}  // namespace

/// Brings the entry's rows up to date. True when anything changed.
bool SceneModels::refresh(Entry& entry) {
  const MeshRenderer& renderer = *entry.renderer;
  if (!renderer._mesh || !renderer.hasStarted()) return false;
  uint32_t placeVersion = renderer.object().placeVersion();
  if (placeVersion == entry.placeVersion && renderer._lookVersion == entry.lookVersion) return false;
  entry.bounds = renderer.worldBounds();
  // Transposed, so that its first three columns are the matrix's rows; the last row, 0 0 0 1, is
  // left out.
  const glm::mat4 place = glm::transpose(renderer.object().worldMatrix());
  for (size_t slot = 0; slot < renderer._mesh->slots.size(); ++slot) {
    ModelRow& row = _rows[entry.firstRow + slot];
    for (int i = 0; i < 3; ++i) row.place[i] = place[i];
    row.pass.y = entry.bounds.centre().y;
    // `(y - pass.y) * pass.z` goes from -1 to 1 over the box's height: a height of 4 gives 0.5.
    // Flat ones count as 0.3 high, which keeps the division finite.
    row.pass.z = 2 / std::max(entry.bounds.size().y, 0.3f);
    // A piece that has just moved is done here.
    if (renderer._lookVersion == entry.lookVersion) continue;
    static const Material plain;
    const Material* material = &plain;
    if (!renderer._materials.empty()) {
      // The last material serves the slots beyond it: with two materials, slot 2 takes number 1.
      const auto& given = renderer._materials[std::min(slot, renderer._materials.size() - 1)];
      if (given) material = given.get();
    }
    auto value = [&](std::string_view name, float otherwise) {
      auto own = renderer._own.find(name);
      return own != renderer._own.end() ? own->second : material->number(name, otherwise);
    };
    bool coloured = slot < renderer._colours.size();
    row.colour = linear(coloured ? renderer._colours[slot] : material->colour());
    // The renderer's colour replaces the material's, but the alphas multiply: 0.5 and 0.5 give
    // 0.25.
    if (coloured) row.colour.a *= material->colour().a;
    row.surface = {value("_Gloss", 0.5f), value("_Metal", 0), value("_Glow", 0), value("_Outline", 0)};
    row.outline = linear(material->colours.contains("_OutlineColor") ? material->colour("_OutlineColor") : Colour());
    // 2 is see-through and 1 solid; look() takes a row of 0 as nothing to show.
    row.pass.x = material->blends() || row.colour.a < 1 ? 2 : 1;
  }
  entry.placeVersion = placeVersion;
  entry.lookVersion = renderer._lookVersion;
  return true;
}

/// Where that shadow lies on the screen. It glides, as pieces come and go.
glm::vec4 SceneModels::groundShadow(const ModelView& view) {
  const float ground = view.eye.y - GroundBelow;
  Bounds model;
  for (const Entry& entry : _entries) {
    if (throwsShadow(entry.bounds, ground)) model.add(entry.bounds);
  }
  // Half the shadow's width is 0.56 of the model's: 5 wide gives 2.8, 7 wide stops at 3.4. Without
  // a model the middle stays and the width goes to 0.
  glm::vec2 wanted(model.isEmpty() ? _shadow.x : model.centre().x, std::min(model.size().x * 0.56f, 3.4f));
  const bool arrived = _shadow.y == 0 || glm::distance(_shadow, wanted) < 1e-3f;
  constexpr double Haste = 8;
  const double now = gameClock().realSeconds(), passed = now - std::exchange(_shadowMovedAt, now);
  // What is left of the way shrinks with time and not with frames: after 0.1 seconds it is
  // exp(-0.8), about 45 %.
  _shadow = arrived ? wanted : glm::mix(wanted, _shadow, float(std::exp(-Haste * passed)));
  auto place = [&](float x) {
    glm::vec4 clip = view.camera * glm::vec4(x, ground, 0, 1);
    return glm::vec2(clip) / clip.w;
  };
  glm::vec2 left = place(_shadow.x - _shadow.y), right = place(_shadow.x + _shadow.y);
  return {(left + right) * 0.5f, std::max((right.x - left.x) * 0.5f, 1e-3f), 0.05f};
}

/// Where they show, with their outlines and a pixel around them.
PictureArea SceneModels::areaOf(const ModelView& view) const {
  PictureArea area;
  for (const Entry& entry : _entries) {
    if (!entry.bounds.isEmpty()) area.add(PictureArea::of(entry.bounds.min, entry.bounds.max, view.camera));
  }
  if (area.isEmpty()) return area;
  float rim = 0;
  for (const ModelRow& row : _rows) rim = std::max(rim, row.surface.w);
  // The picture is 2 wide, so a pixel is 2 / size: an outline of 3 on 800 pixels adds 8 / 800 =
  // 0.01.
  const glm::vec2 around = 2 * (rim + 1) / glm::vec2(screen().size);
  return {area.min - around, area.max + around};
}

ModelView SceneModels::look(const Camera& camera) {
  // Comes before the refresh, which writes to the rows that the layout hands out.
  if (_layoutNeeded) layOut();
  ModelView view;
  Bounds all;
  for (Entry& entry : _entries) {
    _changed |= refresh(entry);
    all.add(entry.bounds);
  }
  for (const ModelRow& row : _rows) {
    view.any = view.any || row.pass.x > 0;
    view.anySeeThrough = view.anySeeThrough || row.pass.x == 2;
    view.anyOutline = view.anyOutline || row.surface.w > 0;
  }
  view.camera = camera.matrix();
  view.eye = camera.object().position();
  view.toLight = glm::normalize(glm::vec3(-0.42f, 0.85f, -1));
  if (view.any) {
    const Bounds lit = litRoom(all);
    const float radius = glm::length(lit.size()) / 2;
    const glm::vec3 centre = lit.centre();
    // A box around the sphere that holds the lit room: 2 by 4 by 4 has a diagonal of 6 and so a
    // radius of 3, and the depth runs from 0 to 6.
    view.light = glm::orthoLH_NO(-radius, radius, -radius, radius, 0.0f, 2 * radius) *
                 glm::lookAtLH(centre + view.toLight * radius, centre, glm::vec3(0, 0, 1));
    view.middle = (view.camera * glm::vec4(centre, 1)).w;
    view.ground = groundShadow(view);
  }
  // The flag is taken first, or a camera that moved would leave it set for the next picture too.
  view.changed = std::exchange(_changed, false) || view.camera != _lastCamera;
  _lastCamera = view.camera;
  if (view.changed) {
    // The exchange gives the old area and leaves the new one in `_lastArea`; both are needed, or
    // moved pieces would leave traces.
    view.changedArea = std::exchange(_lastArea, areaOf(view));
    view.changedArea.add(_lastArea);
  }
  if (view.ground != _lastGround) {
    // The shadow may glide on after the models rest, so its old and new places are added even when
    // `changed` is false.
    for (const glm::vec4& ground : {std::exchange(_lastGround, view.ground), view.ground}) {
      const glm::vec2 middle(ground), half(ground.z, ground.w);
      view.changedArea.add(PictureArea{middle - half, middle + half});
    }
  }
  return view;
}
