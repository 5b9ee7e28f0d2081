#pragma once

#include <optional>

#include "engine/drawing/backend.h"
#include "engine/drawing/material.h"
#include "engine/drawing/mesh.h"
#include "engine/object/component.h"

/// Shows a mesh at its object's place, with a material for each of its slots.
class MeshRenderer : public Component {
 public:
  template <class F>
  void fields(F& f) {
    f("mesh", _mesh), f("materials", _materials), f("colours", _colours);
  }

  const std::shared_ptr<const Mesh>& mesh() const { return _mesh; }
  void setMesh(std::shared_ptr<const Mesh> mesh);
  const std::vector<std::shared_ptr<const Material>>& materials() const { return _materials; }
  std::shared_ptr<const Material> material() const { return _materials.empty() ? nullptr : _materials.front(); }
  void setMaterial(std::shared_ptr<const Material> material) { setMaterials({std::move(material)}); }
  void setMaterials(std::vector<std::shared_ptr<const Material>> materials);
  /// Colours a slot over its material's own.
  void setColour(Colour colour, size_t slot = 0);
  const std::vector<Colour>& colours() const { return _colours; }
  void setColours(std::vector<Colour> colours) { _colours = std::move(colours), ++_lookVersion; }
  /// A value that holds for this renderer alone, over its materials', as in "_Outline".
  void setOwn(std::string name, float value);

  Bounds worldBounds() const;

  void enabled() override;
  void disabled() override;

 private:
  friend class SceneModels;
  std::shared_ptr<const Mesh> _mesh;
  std::vector<std::shared_ptr<const Material>> _materials;
  std::vector<Colour> _colours;
  std::map<std::string, float, std::less<>> _own;
  uint32_t _lookVersion = 1;  // grows with each change of its look
};

/// Every mesh in the scene, laid into one buffer, so that the whole model costs a handful of draw calls.
class SceneModels {
 public:
  static constexpr float GroundBelow = 3.35f;  ///< how far below the middle of the picture the ground is

  void add(MeshRenderer& renderer);
  void remove(MeshRenderer& renderer);
  void changed(MeshRenderer& renderer);  ///< it shows another mesh
  /// How they stand now. What has changed since the last call is for the caller to draw.
  ModelView look(const class Camera& camera);
  const std::vector<ModelRow>& rows() const { return _rows; }
  void clear();
  size_t count() const { return _entries.size(); }

 private:
  struct Entry {
    MeshRenderer* renderer;
    uint32_t firstRow = 0;
    uint32_t placeVersion = 0, lookVersion = 0;
    Bounds bounds;
  };
  void layOut();
  bool refresh(Entry& entry);
  glm::vec4 groundShadow(const ModelView& view);
  PictureArea areaOf(const ModelView& view) const;

  std::vector<Entry> _entries;
  std::vector<ModelRow> _rows;
  bool _layoutNeeded = false, _changed = true;
  glm::mat4 _lastCamera{0};
  size_t _removedRows = 0;
  glm::vec2 _shadow{0};  // on the ground: its middle and half its width
  double _shadowMovedAt = 0;
  PictureArea _lastArea;  // on the picture, with their outlines
  glm::vec4 _lastGround{0};
};

SceneModels& sceneModels();
