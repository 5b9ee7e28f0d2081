#pragma once

#include <GLES3/gl3.h>
// The extensions come after the version that they extend.
#include <GLES2/gl2ext.h>

#include "engine/drawing/backend.h"
#include "engine/drawing/open_gl_program.h"
#include "engine/window/window.h"

/// A texture that can be drawn into.
struct GlTarget {
  GLuint frame = 0, texture = 0;
};

struct GlBuffers {
  GLuint vertices = 0, indices = 0, layout = 0;
};

bool hasGlExtension(std::string_view name);

/// Draws with OpenGL ES 3.0. The scene, with its shadows and its sky, lies in open_gl_scene.cpp; what is flat, in
/// open_gl_paint.cpp.
class OpenGlBackend final : public DrawingBackend {
 public:
  explicit OpenGlBackend(std::shared_ptr<Window> window);

  uint32_t makeTexture(const PixelView& pixels) override;
  void updateTexture(uint32_t handle, glm::ivec2 corner, const PixelView& part) override;
  void dropTexture(uint32_t handle) override;
  bool beginPicture() override;
  void setModelTriangles(const std::vector<ModelVertex>& vertices, const std::vector<uint32_t>& indices) override;
  /// Into samples of their own, around what has changed; joined they lie under the screens.
  void drawScene(const ModelView& view, const std::vector<ModelRow>& rows, const PaintList& paint,
                 const PictureArea& changed) override;
  void restPicture() override { copy(_picture.frame, _resting.frame, {{0, 0}, _size}); }
  void drawScreens(const PaintList& paint, const std::vector<PictureArea>& resting,
                   const std::vector<PictureArea>& areas, bool overScene) override;
  void endPicture(bool changed) override;
  Pixels readPicture() override { return read(_picture); }
  Pixels readScene() override { return read(_scene); }

 private:
  struct PixelArea {
    glm::ivec2 min, max;
    bool touches(const PixelArea& o) const {
      return min.x < o.max.x && o.min.x < max.x && min.y < o.max.y && o.min.y < max.y;
    }
  };
  /// With a pixel around it, for edges that are rounded another way.
  PixelArea pixelsOf(const PictureArea& area) const;
  static void cut(const PixelArea& area);
  Pixels read(const GlTarget& target) const;
  void drawModels(const ModelView& view);
  void upload(const PaintList& paint);
  /// Uploaded batches, over what another picture shows.
  void drawOver(GLuint ground, const GlTarget& target, const PaintList& paint, size_t first, size_t end,
                const std::vector<PictureArea>& areas);
  /// What of them lies in an area.
  void drawPaint(const PaintList& paint, size_t first, size_t end, const PixelArea& area);
  PixelArea clipped(const PixelArea& area, const glm::vec4& clip, const glm::mat4& camera) const;
  static void copy(GLuint from, GLuint to, const PixelArea& area);
  static void blend();
  void makePictures();
  /// Several samples for each pixel, for smooth edges.
  void makeSamples();
  /// What only the scene needs: the loading screen comes sooner without it.
  void makeScenePictures();
  void drawSky();
  void makeShadowMap();
  /// A texture that can be drawn into; both stay bound.
  static void makeTarget(GlTarget& target, GLenum format, glm::ivec2 size);
  static void requireWhole();
  void makeModelBuffers();
  void makePaintBuffers();
  void uploadRows(const std::vector<ModelRow>& rows);
  /// A driver makes a program ready when it first draws with it, and the first model would wait for all of them. So
  /// they draw a hidden triangle before, a few in each picture, while the player still looks at the loading screen.
  void rehearseScene();
  void drawShadowMap(const ModelView& view);
  /// Softened distances from the eye, in a quarter of the picture's size.
  void drawNearby(const ModelView& view);
  glm::ivec2 nearbySize() const { return (_size + 3) / 4; }

  void drawRows(Program& program, const ModelView& view, float pass);
  Program& prepare(const PaintBatch& batch);
  Program& special(const std::string& shader);
  void drawQuads(size_t firstCorner, size_t quads);

  std::shared_ptr<Window> _window;  // its context must outlive everything below
  Program _backdrop, _model, _modelDepth, _distance, _soften, _outline, _plain, _letters, _show;
  std::map<std::string, std::unique_ptr<Program>> _special;
  std::unique_ptr<Program> _sky;
  const char* _skySource = nullptr;
  uint32_t _skyNumber = 0;  ///< of the one that `_skyPicture` shows
  glm::ivec2 _size{0}, _sceneSize{0};
  GLuint _samples = 0, _colourSamples = 0, _depthSamples = 0;
  GLuint _shadow = 0, _shadowTexture = 0, _rows = 0, _white = 0, _noCorners = 0;
  size_t _rowsRoom = 0;
  GlTarget _picture, _resting, _scene, _skyPicture, _nearby[2];
  bool _readsEncoded = false, _drawsDistances = false;
  int _rehearsal = 0;  ///< the step that is next
  GLuint _nearbyDepth = 0;
  GLuint _sceneDepth = 0;  ///< none where samples cost little
  GlBuffers _models, _paint;
  GLsizei _modelIndices = 0;
  std::vector<PaintVertex> _corners;
};
