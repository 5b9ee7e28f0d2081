#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/drawing/changed_areas.h"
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
  bool changed = true;        ///< since the last picture; if not, its shadows serve again
  bool mayBeRough = false;    ///< the next picture comes soon, and nobody looks at edges
  PictureArea changedArea{};  ///< what looks different now
};

/// What quads must share to be drawn in one call.
struct PaintLook {
  enum class Kind { Plain, Letters } kind = Kind::Plain;
  std::shared_ptr<const Texture> texture;
  std::shared_ptr<const Material> material;
  LetterStyle style;
  ShineBand shine;
  glm::vec4 clip{-1e9f, -1e9f, 1e9f, 1e9f};  ///< min and max in the world's xy plane
  bool operator==(const PaintLook&) const = default;
  /// Another one as soon as anything looks different, also inside the texture or the material.
  uint64_t print() const;
};

struct PaintBatch : PaintLook {
  static constexpr float FaceAlone = 2;  ///< added to the x of its texture places, a letter shows no rim or shadow
  std::vector<PaintVertex> corners;
  std::vector<glm::vec4> places;  ///< rectangle of each element, to see what lies over what
  PictureArea area;               ///< of all of them on the picture
  uint64_t lookPrint = 0;
};

/// Batches from back to front, as one camera sees them.
struct PaintList {
  std::vector<PaintBatch> batches;
  size_t count = 0;    ///< of those in use
  size_t resting = 0;  ///< the first of them, which lie below a darkness
  glm::mat4 camera{1};
};

struct DrawingCounts {
  int calls = 0;
  int64_t bytes = 0;  ///< handed to the graphics memory in this frame
  float painted = 0;  ///< screens full of pixels; what lies over another counts too
};

/// Draws, or only counts: the same game runs on both. A picture is the scene with the screens over it; of both only
/// what has changed is drawn again.
class DrawingBackend {
 public:
  virtual ~DrawingBackend() = default;

  /// Levels without bytes may hold anything.
  virtual uint32_t makeTexture(const PixelView& pixels) {
    _textures[++_lastHandle] = sizeOf(pixels);
    return _lastHandle;
  }
  virtual void updateTexture(uint32_t, glm::ivec2, const PixelView&) {}
  virtual void dropTexture(uint32_t handle) { _textures.erase(handle); }
  /// What all textures hold together.
  int64_t textureBytes() const {
    int64_t sum = 0;
    for (const auto& [handle, bytes] : _textures) sum += bytes;
    return sum;
  }

  /// False when nothing is left of the last picture.
  virtual bool beginPicture() {
    counts = {};
    return true;
  }
  virtual void setModelTriangles(const std::vector<ModelVertex>& vertices, const std::vector<uint32_t>& indices) {
    counts.bytes += vertices.size() * sizeof(ModelVertex) + indices.size() * sizeof(uint32_t);
  }
  virtual void drawScene(const ModelView& view, const std::vector<ModelRow>& rows, const PaintList& paint,
                         const PictureArea& /*area*/) {
    counts.calls += 1 + (view.any ? (view.changed ? 5 : 1) : 0) + 2 * view.anySeeThrough + view.anyOutline;
    if (view.changed) counts.bytes += rows.size() * sizeof(ModelRow);
    count(paint);
  }
  /// A darkness comes: the last picture becomes that of what rests.
  virtual void restPicture() {}
  /// First what rests, in a picture of its own and only in the areas `resting`; over that the others, in `areas`.
  virtual void drawScreens(const PaintList& paint, const std::vector<PictureArea>& /*resting*/,
                           const std::vector<PictureArea>& /*areas*/, bool /*overScene*/) {
    count(paint);
  }
  virtual void endPicture(bool /*changed*/) {}
  /// The last picture and the scene alone, rows from the bottom; empty when nothing is drawn.
  virtual Pixels readPicture() { return {}; }
  virtual Pixels readScene() { return {}; }

  DrawingCounts counts;

 protected:
  static int64_t sizeOf(const PixelView& pixels) {
    int64_t sum = 0;
    for (size_t level = 0; level < pixels.levels.size(); ++level) {
      sum += int64_t(std::max(1, pixels.width >> level)) * std::max(1, pixels.height >> level);
    }
    return pixels.format == PixelFormat::Colour ? sum * 4 : sum;
  }
  void count(const PaintList& paint) {
    for (size_t i = 0; i < paint.count; ++i) counts.bytes += paint.batches[i].corners.size() * sizeof(PaintVertex);
    counts.calls += int(paint.count);
  }
  uint32_t _lastHandle = 0;
  std::map<uint32_t, int64_t> _textures;
};

DrawingBackend& drawingBackend();
void useDrawingBackend(std::unique_ptr<DrawingBackend> backend);
uint32_t drawingBackendNumber();  ///< another one after each change

class Window;
/// Draws with OpenGL ES 3 into the window's context.
std::unique_ptr<DrawingBackend> makeOpenGlBackend(std::shared_ptr<Window> window);
