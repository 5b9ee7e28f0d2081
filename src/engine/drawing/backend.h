#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/drawing/material.h"
#include "engine/drawing/painter.h"
#include "engine/drawing/texture.h"

/// A corner of the scene's triangles. All meshes lie in one buffer; `object` names the row of placed values.
struct ModelVertex {
  glm::vec3 position;
  int8_t normal[3];
  int8_t shade;
  uint32_t object;
};

/// What one placed mesh needs each frame; read by the shaders as seven texels.
struct ModelRow {
  glm::vec4 place[3];  ///< rows of the world matrix
  glm::vec4 colour;    ///< linear, straight alpha
  glm::vec4 surface;   ///< gloss, metal, glow, outline width
  glm::vec4 outline;   ///< its colour
  glm::vec4 pass;      ///< 0 hidden, 1 solid, 2 see-through; middle height in the world; 1 / half its height
};

struct ModelView {
  glm::mat4 camera{1};
  glm::mat4 light{1};
  glm::vec3 eye{0}, toLight{0, 1, 0};
  float middle = 0;     ///< how far the model's middle is from the eye
  glm::vec4 ground{0};  ///< middle and half size of the soft shadow below the model, on the screen; no size: none
  bool anySeeThrough = false, anyOutline = false, any = false;
  bool changed = true;  ///< since the last picture; if not, its shadows serve again
};

/// Quads that share everything but their corners.
struct PaintBatch {
  static constexpr float FaceAlone = 2;  ///< added to the x of its texture places, a letter shows no rim or shadow
  enum class Kind { Plain, Letters } kind = Kind::Plain;
  std::shared_ptr<const Texture> texture;
  std::shared_ptr<const Material> material;
  LetterStyle style;
  ShineBand shine;
  glm::vec4 clip{-1e9f, -1e9f, 1e9f, 1e9f};  ///< min and max in the world's xy plane
  std::vector<PaintVertex> corners;
  std::vector<glm::vec4> places;  ///< rectangle of each element, to see what lies over what
};

struct DrawingCounts {
  int calls = 0;
  int64_t bytes = 0;  ///< handed to the graphics memory in this frame
};

/// Draws, or only counts: the same game runs on both.
class DrawingBackend {
 public:
  virtual ~DrawingBackend() = default;

  virtual uint32_t makeTexture(const PixelView&) { return ++_lastHandle; }
  virtual void updateTexture(uint32_t, glm::ivec2, const Pixels&) {}
  virtual void dropTexture(uint32_t) {}

  virtual void beginPicture() { counts = {}; }
  virtual void setModelTriangles(const std::vector<ModelVertex>& vertices, const std::vector<uint32_t>& indices) {
    counts.bytes += vertices.size() * sizeof(ModelVertex) + indices.size() * sizeof(uint32_t);
  }
  virtual void drawModels(const ModelView& view, const std::vector<ModelRow>& rows) {
    counts.calls += 1 + (view.any ? (view.changed ? 5 : 1) : 0) + 2 * view.anySeeThrough + view.anyOutline;
    if (view.changed) counts.bytes += rows.size() * sizeof(ModelRow);
  }
  virtual void drawPaint(const std::vector<PaintBatch>& batches, size_t count, const glm::mat4& camera,
                         bool /*depth*/) {
    for (size_t i = 0; i < count; ++i) counts.bytes += batches[i].corners.size() * sizeof(PaintVertex);
    counts.calls += int(count);
    (void)camera;
  }
  virtual void endPicture() {}
  /// The last picture, rows from the bottom; empty when nothing is drawn.
  virtual Pixels readPicture() { return {}; }

  DrawingCounts counts;

 protected:
  uint32_t _lastHandle = 0;
};

DrawingBackend& drawingBackend();
void useDrawingBackend(std::unique_ptr<DrawingBackend> backend);
uint32_t drawingBackendNumber();  ///< another one after each change

class Window;
/// Draws with OpenGL ES 3 into the window's context.
std::unique_ptr<DrawingBackend> makeOpenGlBackend(std::shared_ptr<Window> window);
