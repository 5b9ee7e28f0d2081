#include <GLES3/gl3.h>
// The extensions come after the version that they extend.
#include <GLES2/gl2ext.h>

#include <stdexcept>

#include "engine/drawing/backend.h"
#include "engine/drawing/game_shaders.h"
#include "engine/drawing/open_gl_program.h"
#include "engine/log/log.h"
#include "engine/window/screen.h"
#include "engine/window/window.h"

namespace {

constexpr int ShadowSize = 1024;
constexpr int RowTexels = sizeof(ModelRow) / sizeof(glm::vec4);
constexpr int MostQuads = 16384;  // in one call, so that indices fit into 16 bits

struct Target {
  GLuint frame = 0, texture = 0;
};

struct Buffers {
  GLuint vertices = 0, indices = 0, layout = 0;
};

bool hasExtension(std::string_view name) {
  GLint count = 0;
  glGetIntegerv(GL_NUM_EXTENSIONS, &count);
  for (GLuint i = 0; i < GLuint(count); ++i) {
    if (name == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i))) return true;
  }
  return false;
}
/// 32 for OpenGL ES 3.2.
int version() {
  GLint major = 3, minor = 0;
  glGetIntegerv(GL_MAJOR_VERSION, &major);
  glGetIntegerv(GL_MINOR_VERSION, &minor);
  return major * 10 + minor;
}

std::map<std::string, const char*>& paintShaders() {
  static std::map<std::string, const char*> sources;
  return sources;
}

struct Sky {
  const char* source = shaders::PlainSky;
  glm::vec3 groundShade{0.05f};
};
Sky& sky() {
  static Sky sky;
  return sky;
}

class OpenGlBackend final : public DrawingBackend {
 public:
  explicit OpenGlBackend(std::shared_ptr<Window> window)
      : _window(std::move(window)),
        _backdrop(shaders::FullPicture, {shaders::Backdrop}),
        _model(shaders::ModelCorner, {shaders::Model}),
        _modelDepth(shaders::ModelCorner, {shaders::Nothing}),
        _distance(shaders::ModelCorner, {shaders::Distance}),
        _soften(shaders::FullPicture, {shaders::Soften}),
        _outline(shaders::ModelCorner, {shaders::Outline}),
        _plain(shaders::PaintCorner, {shaders::PaintInputs, shaders::Plain}),
        _letters(shaders::PaintCorner, {shaders::PaintInputs, shaders::Letters}),
        _show(shaders::FullPicture, {shaders::Show}) {
    glGenVertexArrays(1, &_noCorners);
    makePictures();
    makeModelBuffers();
    makePaintBuffers();
    const uint8_t white[4] = {255, 255, 255, 255};
    _white = makeTexture(Pixels{PixelFormat::Colour, 1, 1, {{white, white + 4}}});
  }

  uint32_t makeTexture(const PixelView& pixels) override {
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    bool colour = pixels.format == PixelFormat::Colour;
    for (size_t level = 0; level < pixels.levels.size(); ++level) {
      glTexImage2D(GL_TEXTURE_2D, GLint(level), colour ? GL_SRGB8_ALPHA8 : GL_R8, std::max(1, pixels.width >> level),
                   std::max(1, pixels.height >> level), 0, colour ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE,
                   pixels.levels[level].data());
      counts.bytes += pixels.levels[level].size();
    }
    bool small = pixels.levels.size() > 1;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, GLint(pixels.levels.size()) - 1);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, small ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    _textures[name] = sizeOf(pixels);
    return name;
  }
  void updateTexture(uint32_t handle, glm::ivec2 corner, const PixelView& part) override {
    glBindTexture(GL_TEXTURE_2D, handle);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    for (size_t level = 0; level < part.levels.size(); ++level) {
      glTexSubImage2D(GL_TEXTURE_2D, GLint(level), corner.x >> level, corner.y >> level, part.width >> level,
                      part.height >> level, part.format == PixelFormat::Colour ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE,
                      part.levels[level].data());
      counts.bytes += part.levels[level].size();
    }
  }
  void dropTexture(uint32_t handle) override {
    DrawingBackend::dropTexture(handle);
    glDeleteTextures(1, &handle);
  }

  bool beginPicture() override {
    DrawingBackend::beginPicture();
    if (_size == screen().size) return true;
    makePictures();
    return false;
  }

  void setModelTriangles(const std::vector<ModelVertex>& vertices, const std::vector<uint32_t>& indices) override {
    DrawingBackend::setModelTriangles(vertices, indices);
    glBindVertexArray(_models.layout);
    glBindBuffer(GL_ARRAY_BUFFER, _models.vertices);
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(ModelVertex), vertices.data(), GL_STATIC_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(uint32_t), indices.data(), GL_STATIC_DRAW);
    _modelIndices = GLsizei(indices.size());
  }

  /// Into samples of their own, around what has changed; joined they lie under the screens.
  void drawScene(const ModelView& view, const std::vector<ModelRow>& rows, const PaintList& paint,
                 const PictureArea& changed) override {
    DrawingBackend::drawScene(view, rows, paint, changed);
    const bool anew = _sceneSize != _size;
    if (anew) makeScenePictures();
    if (view.any && (view.changed || anew)) {
      uploadRows(rows);
      drawShadowMap(view);
      drawNearby(view);
    }
    const PixelArea area = pixelsOf(changed);
    glBindFramebuffer(GL_FRAMEBUFFER, _samples);
    glViewport(0, 0, _size.x, _size.y);
    cut(area);
    glDepthMask(GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    drawModels(view);
    upload(paint);
    glEnable(GL_DEPTH_TEST);
    drawPaint(paint, area, changed);
    copy(_samples, _scene.frame, area);
    const GLenum joined[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};  // phones need not store them
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, joined);
  }

  void drawScreens(const PaintList& paint, const std::vector<PictureArea>& areas, bool overScene) override {
    DrawingBackend::drawScreens(paint, areas, overScene);
    upload(paint);
    for (const PictureArea& changed : areas) {
      const PixelArea area = pixelsOf(changed);
      if (overScene) copy(_scene.frame, _picture.frame, area);
      glBindFramebuffer(GL_FRAMEBUFFER, _picture.frame);
      glViewport(0, 0, _size.x, _size.y);
      cut(area);
      if (!overScene) {
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
      }
      glDisable(GL_DEPTH_TEST);
      drawPaint(paint, area, changed);
    }
    glDisable(GL_SCISSOR_TEST);
  }

  void endPicture(bool changed) override {
    if (!_window->isVisible()) return changed ? glFlush() : void();
    if (!changed && !_window->isStale()) return;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glm::ivec4 area = _window->pictureArea();
    glm::ivec2 room = _window->pixels();
    glViewport(0, 0, room.x, room.y);
    glClearColor(0.04f, 0.02f, 0.08f, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glViewport(area.x, area.y, area.z, area.w);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    _show.use();
    _show.set("encoded", int(_readsEncoded));
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _picture.texture);
    glBindVertexArray(_noCorners);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    _window->show();
  }

  Pixels readPicture() override { return read(_picture); }
  Pixels readScene() override { return read(_scene); }

 private:
  struct PixelArea {
    glm::ivec2 min, max;
  };

  /// With a pixel around it, for edges that are rounded another way.
  PixelArea pixelsOf(const PictureArea& area) const {
    const glm::vec2 size(_size);
    return {glm::clamp(glm::ivec2(glm::floor((area.min * 0.5f + 0.5f) * size)) - 1, glm::ivec2(0), _size),
            glm::clamp(glm::ivec2(glm::ceil((area.max * 0.5f + 0.5f) * size)) + 1, glm::ivec2(0), _size)};
  }

  static void cut(const PixelArea& area) {
    const glm::ivec2 size = glm::max(area.max - area.min, glm::ivec2(0));
    glEnable(GL_SCISSOR_TEST);
    glScissor(area.min.x, area.min.y, size.x, size.y);
  }

  Pixels read(const Target& target) const {
    Pixels pixels{PixelFormat::Colour, _size.x, _size.y, {std::vector<uint8_t>(size_t(_size.x) * _size.y * 4)}};
    glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, _size.x, _size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.levels[0].data());
    return pixels;
  }

  void drawModels(const ModelView& view) {
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    if (view.any) drawRows(_model, view, 1);
    if (view.anyOutline) drawRows(_outline, view, 3);
    // Last of what is solid, so that nothing is painted twice.
    _backdrop.use();
    _backdrop.set("ground", view.ground);
    _backdrop.set("groundShade", sky().groundShade);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _skyPicture.texture);
    glBindVertexArray(_noCorners);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    if (view.anySeeThrough) {
      // Depth first, so that only the nearest surface is seen through and no inner walls show.
      glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
      drawRows(_modelDepth, view, 2);
      glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
      blend();
      drawRows(_model, view, 2);
    }
  }

  void upload(const PaintList& paint) {
    _corners.clear();
    for (size_t i = 0; i < paint.count; ++i) {
      _corners.insert(_corners.end(), paint.batches[i].corners.begin(), paint.batches[i].corners.end());
    }
    glBindVertexArray(_paint.layout);
    glBindBuffer(GL_ARRAY_BUFFER, _paint.vertices);
    glBufferData(GL_ARRAY_BUFFER, _corners.size() * sizeof(PaintVertex), _corners.data(), GL_STREAM_DRAW);
  }

  /// What of the uploaded batches lies in an area.
  void drawPaint(const PaintList& paint, const PixelArea& area, const PictureArea& changed) {
    glBindVertexArray(_paint.layout);
    glBindBuffer(GL_ARRAY_BUFFER, _paint.vertices);
    blend();
    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    size_t first = 0;
    for (size_t i = 0; i < paint.count; first += paint.batches[i++].corners.size()) {
      const PaintBatch& batch = paint.batches[i];
      if (!batch.area.touches(changed)) continue;
      cut(batch.clip.x <= -1e9f ? area : clipped(area, batch.clip, paint.camera));
      Program& program = prepare(batch);
      program.set("camera", paint.camera);
      program.set("shine", glm::vec4(batch.shine.across, batch.shine.place, batch.shine.softness));
      program.set("shineLight", batch.shine.light);
      glActiveTexture(GL_TEXTURE0);
      glBindTexture(GL_TEXTURE_2D, batch.texture ? batch.texture->handle() : _white);
      drawQuads(first, batch.corners.size() / 4);
    }
  }

  PixelArea clipped(const PixelArea& area, const glm::vec4& clip, const glm::mat4& camera) const {
    auto pixel = [&](float x, float y) {
      glm::vec4 place = camera * glm::vec4(x, y, 0, 1);
      return glm::ivec2(glm::round((glm::vec2(place) / place.w * 0.5f + 0.5f) * glm::vec2(_size)));
    };
    return {glm::max(area.min, pixel(clip.x, clip.y)), glm::min(area.max, pixel(clip.z, clip.w))};
  }

  static void copy(GLuint from, GLuint to, const PixelArea& area) {
    cut(area);
    const auto [low, high] = area;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glBlitFramebuffer(low.x, low.y, high.x, high.y, low.x, low.y, high.x, high.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  }

  static void blend() {
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  }

  void makePictures() {
    _size = screen().size;
    _sceneSize = {0, 0};
    makeTarget(_picture, GL_SRGB8_ALPHA8, _size);
    _readsEncoded = hasExtension("GL_EXT_texture_sRGB_decode");
    if (_readsEncoded) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SRGB_DECODE_EXT, GL_SKIP_DECODE_EXT);
  }

  /// Several samples for each pixel, for smooth edges.
  void makeSamples() {
    GLint samples = 4;
    glGetIntegerv(GL_MAX_SAMPLES, &samples);
    samples = std::min(samples, 4);
    for (GLuint* old : {&_colourSamples, &_depthSamples}) glDeleteRenderbuffers(1, old);
    glDeleteFramebuffers(1, &_samples);

    glGenRenderbuffers(1, &_colourSamples);
    glBindRenderbuffer(GL_RENDERBUFFER, _colourSamples);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_SRGB8_ALPHA8, _size.x, _size.y);
    glGenRenderbuffers(1, &_depthSamples);
    glBindRenderbuffer(GL_RENDERBUFFER, _depthSamples);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, _size.x, _size.y);
    glGenFramebuffers(1, &_samples);
    glBindFramebuffer(GL_FRAMEBUFFER, _samples);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _colourSamples);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depthSamples);
    requireWhole();
  }

  /// What only the scene needs: the loading screen comes sooner without it.
  void makeScenePictures() {
    _sceneSize = _size;
    if (!_shadow) makeShadowMap();
    makeSamples();
    makeTarget(_scene, GL_SRGB8_ALPHA8, _size);  // the samples' own format, or joining them can come out black
    glDisable(GL_SCISSOR_TEST);
    makeTarget(_skyPicture, GL_SRGB8_ALPHA8, _size);
    glViewport(0, 0, _size.x, _size.y);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    Program drawsSky(shaders::FullPicture, {sky().source});
    drawsSky.use();
    drawsSky.set("aspect", float(_size.x) / float(_size.y));
    glBindVertexArray(_noCorners);
    glDrawArrays(GL_TRIANGLES, 0, 3);

    // Older drivers can't draw distances; there pieces meet without contact shade.
    _drawsDistances =
        version() >= 32 || hasExtension("GL_EXT_color_buffer_float") || hasExtension("GL_EXT_color_buffer_half_float");
    for (Target& target : _nearby) makeTarget(target, _drawsDistances ? GL_RG16F : GL_RG8, nearbySize());
    glDeleteRenderbuffers(1, &_nearbyDepth);
    glGenRenderbuffers(1, &_nearbyDepth);
    glBindRenderbuffer(GL_RENDERBUFFER, _nearbyDepth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, nearbySize().x, nearbySize().y);
    glBindFramebuffer(GL_FRAMEBUFFER, _nearby[0].frame);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _nearbyDepth);
    requireWhole();
  }

  void makeShadowMap() {
    glGenTextures(1, &_shadowTexture);
    glBindTexture(GL_TEXTURE_2D, _shadowTexture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, ShadowSize, ShadowSize);
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
      glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glGenFramebuffers(1, &_shadow);
    glBindFramebuffer(GL_FRAMEBUFFER, _shadow);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, _shadowTexture, 0);
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
    requireWhole();
  }

  /// A texture that can be drawn into; both stay bound.
  static void makeTarget(Target& target, GLenum format, glm::ivec2 size) {
    glDeleteFramebuffers(1, &target.frame);
    glDeleteTextures(1, &target.texture);
    glGenTextures(1, &target.texture);
    glBindTexture(GL_TEXTURE_2D, target.texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, size.x, size.y);
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
      glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    glGenFramebuffers(1, &target.frame);
    glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.texture, 0);
    requireWhole();
  }

  static void requireWhole() {
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
      throw std::runtime_error("The graphics driver can't draw into pictures of this size.");
    }
  }

  void makeModelBuffers() {
    glGenVertexArrays(1, &_models.layout);
    glGenBuffers(1, &_models.vertices);
    glGenBuffers(1, &_models.indices);
    glBindVertexArray(_models.layout);
    glBindBuffer(GL_ARRAY_BUFFER, _models.vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _models.indices);
    auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
    glEnableVertexAttribArray(0);
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(ModelVertex), offset(offsetof(ModelVertex, position)));
    glEnableVertexAttribArray(1);
    glVertexAttribPointer(1, 4, GL_BYTE, GL_TRUE, sizeof(ModelVertex), offset(offsetof(ModelVertex, normal)));
    glEnableVertexAttribArray(2);
    glVertexAttribIPointer(2, 1, GL_UNSIGNED_INT, sizeof(ModelVertex), offset(offsetof(ModelVertex, object)));

    glGenTextures(1, &_rows);
    glBindTexture(GL_TEXTURE_2D, _rows);
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
      glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
  }

  void makePaintBuffers() {
    std::vector<uint16_t> indices;
    for (int quad = 0; quad < MostQuads; ++quad) {
      for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(uint16_t(quad * 4 + corner));
    }
    glGenVertexArrays(1, &_paint.layout);
    glGenBuffers(1, &_paint.vertices);
    glGenBuffers(1, &_paint.indices);
    glBindVertexArray(_paint.layout);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _paint.indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(uint16_t), indices.data(), GL_STATIC_DRAW);
    for (GLuint attribute : {0, 1, 2}) glEnableVertexAttribArray(attribute);
  }

  void uploadRows(const std::vector<ModelRow>& rows) {
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _rows);
    if (rows.size() > _rowsRoom) {
      _rowsRoom = std::max<size_t>(128, rows.size() * 3 / 2);
      glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, RowTexels, GLsizei(_rowsRoom), 0, GL_RGBA, GL_FLOAT, nullptr);
    }
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, RowTexels, GLsizei(rows.size()), GL_RGBA, GL_FLOAT, rows.data());
  }

  void drawShadowMap(const ModelView& view) {
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_FRAMEBUFFER, _shadow);
    glViewport(0, 0, ShadowSize, ShadowSize);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
    ModelView fromLight = view;
    fromLight.camera = view.light;
    drawRows(_modelDepth, fromLight, 1);
    glDisable(GL_POLYGON_OFFSET_FILL);
  }

  /// Softened distances from the eye, in a quarter of the picture's size.
  void drawNearby(const ModelView& view) {
    glm::ivec2 size = nearbySize();
    glViewport(0, 0, size.x, size.y);
    glBindFramebuffer(GL_FRAMEBUFFER, _nearby[0].frame);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    if (_drawsDistances) drawRows(_distance, view, 1);
    glDisable(GL_DEPTH_TEST);
    _soften.use();
    glBindVertexArray(_noCorners);
    for (int target : {1, 0}) {
      glBindFramebuffer(GL_FRAMEBUFFER, _nearby[target].frame);
      glBindTexture(GL_TEXTURE_2D, _nearby[1 - target].texture);
      _soften.set("along", glm::vec2(target, 1 - target) / glm::vec2(size));
      glDrawArrays(GL_TRIANGLES, 0, 3);
    }
  }
  glm::ivec2 nearbySize() const { return (_size + 3) / 4; }

  void drawRows(Program& program, const ModelView& view, float pass) {
    program.use();
    program.set("rows", 0);
    program.set("shadow", 1);
    program.set("nearby", 2);
    program.set("camera", view.camera);
    program.set("light", view.light);
    program.set("eye", view.eye);
    program.set("toLight", view.toLight);
    program.set("pass", pass);
    program.set("middle", view.middle);
    program.set("pixel", 2.0f / glm::vec2(_size));
    glActiveTexture(GL_TEXTURE1);
    bool readsShadow = &program == &_model;
    glBindTexture(GL_TEXTURE_2D, readsShadow ? _shadowTexture : 0);
    glActiveTexture(GL_TEXTURE2);
    glBindTexture(GL_TEXTURE_2D, readsShadow ? _nearby[0].texture : 0);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _rows);
    glBindVertexArray(_models.layout);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);                          // as solids look in a left-handed world
    glCullFace(pass == 3 ? GL_FRONT : GL_BACK);  // an outline is the far side, grown: it shows only around the model
    glDrawElements(GL_TRIANGLES, _modelIndices, GL_UNSIGNED_INT, nullptr);
    glDisable(GL_CULL_FACE);
  }

  Program& prepare(const PaintBatch& batch) {
    if (batch.kind == PaintBatch::Kind::Letters) {
      const LetterStyle& style = batch.style;
      constexpr float Spread = 8;  // texels from a letter's edge to the end of its field
      _letters.use();
      _letters.set("rim", style.outlineColour.vector());
      _letters.set("under", style.underlayColour.vector());
      _letters.set("widths", glm::vec4(style.dilation, style.outlineWidth, style.underlayDilation, Spread));
      _letters.set("underOffset", style.underlayOffset);
      return _letters;
    }
    Program& program = batch.material ? special(batch.material->shader) : _plain;
    program.use();
    if (batch.material) {
      for (auto& [name, value] : batch.material->numbers) program.set(name.c_str(), value);
      for (auto& [name, value] : batch.material->vectors) program.set(name.c_str(), value);
      for (auto& [name, value] : batch.material->colours) program.set(name.c_str(), value.vector());
    }
    return program;
  }

  Program& special(const std::string& shader) {
    auto source = paintShaders().find(shader);
    if (source == paintShaders().end()) return _plain;
    auto& program = _special[shader];
    if (!program) {
      program = std::make_unique<Program>(shaders::PaintCorner,
                                          std::initializer_list<const char*>{shaders::PaintInputs, source->second});
    }
    return *program;
  }

  void drawQuads(size_t firstCorner, size_t quads) {
    for (size_t done = 0; done < quads; done += MostQuads) {
      size_t base = (firstCorner + done * 4) * sizeof(PaintVertex);
      auto offset = [base](size_t bytes) { return reinterpret_cast<const void*>(base + bytes); };
      glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(PaintVertex), offset(offsetof(PaintVertex, position)));
      glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(PaintVertex), offset(offsetof(PaintVertex, texture)));
      glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(PaintVertex),
                            offset(offsetof(PaintVertex, colour)));
      glDrawElements(GL_TRIANGLES, GLsizei(std::min<size_t>(quads - done, MostQuads) * 6), GL_UNSIGNED_SHORT, nullptr);
    }
  }

  std::shared_ptr<Window> _window;  // its context must outlive everything below
  Program _backdrop, _model, _modelDepth, _distance, _soften, _outline, _plain, _letters, _show;
  std::map<std::string, std::unique_ptr<Program>> _special;
  glm::ivec2 _size{0}, _sceneSize{0};
  GLuint _samples = 0, _colourSamples = 0, _depthSamples = 0;
  GLuint _shadow = 0, _shadowTexture = 0, _rows = 0, _white = 0, _noCorners = 0;
  size_t _rowsRoom = 0;
  Target _picture, _scene, _skyPicture, _nearby[2];
  bool _readsEncoded = false, _drawsDistances = false;
  GLuint _nearbyDepth = 0;
  Buffers _models, _paint;
  GLsizei _modelIndices = 0;
  std::vector<PaintVertex> _corners;
};

}  // namespace

void addPaintShader(const std::string& name, const char* source) { paintShaders()[name] = source; }
void setSky(const char* source, glm::vec3 groundShade) { sky() = {source, groundShade}; }

std::unique_ptr<DrawingBackend> makeOpenGlBackend(std::shared_ptr<Window> window) {
  return std::make_unique<OpenGlBackend>(std::move(window));
}
