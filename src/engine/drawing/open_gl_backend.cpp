#include <epoxy/gl.h>

#include <stdexcept>

#include "engine/drawing/backend.h"
#include "engine/drawing/shaders.h"
#include "engine/log/log.h"
#include "engine/window/screen.h"
#include "engine/window/window.h"

namespace {

constexpr int ShadowSize = 1024;
constexpr int RowTexels = sizeof(ModelRow) / sizeof(glm::vec4);
constexpr int MostQuads = 16384;  // in one call, so that indices fit into 16 bits

/// Built when it is first used, so that a first picture need not wait for programs that it lacks.
class Program {
 public:
  Program(const char* corner, std::initializer_list<const char*> fragment)
      : _corner{shaders::Header, corner}, _fragment{shaders::Header} {
    _fragment.insert(_fragment.end(), fragment);
  }
  ~Program() { glDeleteProgram(_name); }
  Program(const Program&) = delete;

  void use() {
    if (!_name) build();
    glUseProgram(_name);
  }
  void set(const char* name, float value) { glUniform1f(place(name), value); }
  void set(const char* name, int value) { glUniform1i(place(name), value); }
  void set(const char* name, glm::vec2 value) { glUniform2fv(place(name), 1, &value.x); }
  void set(const char* name, glm::vec3 value) { glUniform3fv(place(name), 1, &value.x); }
  void set(const char* name, glm::vec4 value) { glUniform4fv(place(name), 1, &value.x); }
  void set(const char* name, const glm::mat4& value) { glUniformMatrix4fv(place(name), 1, GL_FALSE, &value[0].x); }

 private:
  void build() {
    _name = glCreateProgram();
    attach(GL_VERTEX_SHADER, _corner);
    attach(GL_FRAGMENT_SHADER, _fragment);
    glLinkProgram(_name);
    GLint linked = 0;
    glGetProgramiv(_name, GL_LINK_STATUS, &linked);
    if (!linked) {
      char text[1000] = "";
      glGetProgramInfoLog(_name, sizeof text, nullptr, text);
      throw std::runtime_error(std::string("A drawing program does not link: ") + text);
    }
  }
  void attach(GLenum kind, const std::vector<const char*>& parts) {
    GLuint shader = glCreateShader(kind);
    glShaderSource(shader, GLsizei(parts.size()), parts.data(), nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
      char text[1000] = "";
      glGetShaderInfoLog(shader, sizeof text, nullptr, text);
      throw std::runtime_error(std::string("A drawing program does not compile: ") + text);
    }
    glAttachShader(_name, shader);
    glDeleteShader(shader);
  }
  GLint place(const char* name) {
    for (auto& [known, place] : _places) {
      if (known == name) return place;
    }
    return _places.emplace_back(name, glGetUniformLocation(_name, name)).second;
  }

  std::vector<const char*> _corner, _fragment;
  GLuint _name = 0;
  std::vector<std::pair<std::string, GLint>> _places;
};

struct Target {
  GLuint frame = 0, texture = 0;
};

struct Buffers {
  GLuint vertices = 0, indices = 0, layout = 0;
};

class OpenGlBackend final : public DrawingBackend {
 public:
  explicit OpenGlBackend(std::shared_ptr<Window> window)
      : _window(std::move(window)),
        _sky(shaders::FullPicture, {shaders::Sky}),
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
    return name;
  }
  void updateTexture(uint32_t handle, glm::ivec2 corner, const Pixels& part) override {
    glBindTexture(GL_TEXTURE_2D, handle);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, corner.x, corner.y, part.width, part.height,
                    part.format == PixelFormat::Colour ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE, part.levels[0].data());
    counts.bytes += part.levels[0].size();
  }
  void dropTexture(uint32_t handle) override { glDeleteTextures(1, &handle); }

  void beginPicture() override {
    DrawingBackend::beginPicture();
    if (_size != screen().size) makePictures();
    glBindFramebuffer(GL_FRAMEBUFFER, _picture);
    glViewport(0, 0, _size.x, _size.y);
    glDisable(GL_SCISSOR_TEST);
    glDepthMask(GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  }

  void setModelTriangles(const std::vector<ModelVertex>& vertices, const std::vector<uint32_t>& indices) override {
    DrawingBackend::setModelTriangles(vertices, indices);
    glBindVertexArray(_models.layout);
    glBindBuffer(GL_ARRAY_BUFFER, _models.vertices);
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(ModelVertex), vertices.data(), GL_STATIC_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(uint32_t), indices.data(), GL_STATIC_DRAW);
    _modelIndices = GLsizei(indices.size());
  }

  void drawModels(const ModelView& view, const std::vector<ModelRow>& rows) override {
    DrawingBackend::drawModels(view, rows);
    const bool anew = _sceneSize != _size;
    if (anew) {
      makeScenePictures();
      glBindFramebuffer(GL_FRAMEBUFFER, _picture);
    }
    if (view.any && (view.changed || anew)) {
      uploadRows(rows);
      drawShadowMap(view);
      drawNearby(view);
    }
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    if (view.any) drawRows(_model, view, 1);
    if (view.anyOutline) drawRows(_outline, view, 3);
    // Last of what is solid, so that nothing is painted twice.
    _backdrop.use();
    _backdrop.set("ground", view.ground);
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

  void drawPaint(const std::vector<PaintBatch>& batches, size_t count, const glm::mat4& camera, bool depth) override {
    DrawingBackend::drawPaint(batches, count, camera, depth);
    if (count == 0) return;
    _corners.clear();
    for (size_t i = 0; i < count; ++i) {
      _corners.insert(_corners.end(), batches[i].corners.begin(), batches[i].corners.end());
    }
    glBindVertexArray(_paint.layout);
    glBindBuffer(GL_ARRAY_BUFFER, _paint.vertices);
    glBufferData(GL_ARRAY_BUFFER, _corners.size() * sizeof(PaintVertex), _corners.data(), GL_STREAM_DRAW);
    blend();
    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    depth ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    size_t first = 0;
    for (size_t i = 0; i < count; first += batches[i++].corners.size()) {
      const PaintBatch& batch = batches[i];
      cut(batch.clip, camera);
      Program& program = prepare(batch);
      program.set("camera", camera);
      program.set("shine", glm::vec4(batch.shine.across, batch.shine.place, batch.shine.softness));
      program.set("shineLight", batch.shine.light);
      glActiveTexture(GL_TEXTURE0);
      glBindTexture(GL_TEXTURE_2D, batch.texture ? batch.texture->handle() : _white);
      drawQuads(first, batch.corners.size() / 4);
    }
    glDisable(GL_SCISSOR_TEST);
  }

  void endPicture() override {
    resolve();
    if (!_window->isVisible()) return glFlush();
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
    glBindTexture(GL_TEXTURE_2D, _resolved.texture);
    glBindVertexArray(_noCorners);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    _window->show();
  }

  Pixels readPicture() override {
    resolve();  // also one that is never shown
    Pixels pixels{PixelFormat::Colour, _size.x, _size.y, {std::vector<uint8_t>(size_t(_size.x) * _size.y * 4)}};
    glBindFramebuffer(GL_FRAMEBUFFER, _resolved.frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, _size.x, _size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.levels[0].data());
    return pixels;
  }

 private:
  void resolve() {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _picture);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _resolved.frame);
    glBlitFramebuffer(0, 0, _size.x, _size.y, 0, 0, _size.x, _size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  }

  static void blend() {
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  }

  void makePictures() {
    _size = screen().size;
    GLint samples = 4;
    glGetIntegerv(GL_MAX_SAMPLES, &samples);
    samples = std::min(samples, 4);
    for (GLuint* old : {&_colourSamples, &_depthSamples}) glDeleteRenderbuffers(1, old);
    glDeleteFramebuffers(1, &_picture);

    glGenRenderbuffers(1, &_colourSamples);
    glBindRenderbuffer(GL_RENDERBUFFER, _colourSamples);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_SRGB8_ALPHA8, _size.x, _size.y);
    glGenRenderbuffers(1, &_depthSamples);
    glBindRenderbuffer(GL_RENDERBUFFER, _depthSamples);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, _size.x, _size.y);
    glGenFramebuffers(1, &_picture);
    glBindFramebuffer(GL_FRAMEBUFFER, _picture);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _colourSamples);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depthSamples);
    requireWhole();

    // The samples are joined into a texture of the same format; straight into the window they can come out black.
    makeTarget(_resolved, GL_SRGB8_ALPHA8, _size);
    _readsEncoded = epoxy_has_gl_extension("GL_EXT_texture_sRGB_decode");
    if (_readsEncoded) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SRGB_DECODE_EXT, GL_SKIP_DECODE_EXT);

    _sceneSize = {0, 0};
  }

  /// What only the scene needs: the loading screen comes sooner without it.
  void makeScenePictures() {
    _sceneSize = _size;
    makeTarget(_skyPicture, GL_SRGB8_ALPHA8, _size);
    glViewport(0, 0, _size.x, _size.y);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    _sky.use();
    _sky.set("aspect", float(_size.x) / float(_size.y));
    glBindVertexArray(_noCorners);
    glDrawArrays(GL_TRIANGLES, 0, 3);

    // Older drivers can't draw distances; there pieces meet without contact shade.
    _drawsDistances = epoxy_gl_version() >= 32 || epoxy_has_gl_extension("GL_EXT_color_buffer_float") ||
                      epoxy_has_gl_extension("GL_EXT_color_buffer_half_float");
    for (Target& target : _nearby) makeTarget(target, _drawsDistances ? GL_RG16F : GL_RG8, nearbySize());
    glDeleteRenderbuffers(1, &_nearbyDepth);
    glGenRenderbuffers(1, &_nearbyDepth);
    glBindRenderbuffer(GL_RENDERBUFFER, _nearbyDepth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, nearbySize().x, nearbySize().y);
    glBindFramebuffer(GL_FRAMEBUFFER, _nearby[0].frame);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _nearbyDepth);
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
    glBindFramebuffer(GL_FRAMEBUFFER, _picture);
    glViewport(0, 0, _size.x, _size.y);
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
    glBindFramebuffer(GL_FRAMEBUFFER, _picture);
    glViewport(0, 0, _size.x, _size.y);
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
    static const std::map<std::string, const char*> Sources{{"Custom/UI-GrayScale", shaders::Grey},
                                                            {"Custom/UISingleColor", shaders::SingleColour},
                                                            {"GuideHole", shaders::GuideHole},
                                                            {"ClearWindows", shaders::ClearWindows}};
    auto source = Sources.find(shader);
    if (source == Sources.end()) return _plain;
    auto& program = _special[shader];
    if (!program) {
      program = std::make_unique<Program>(shaders::PaintCorner,
                                          std::initializer_list<const char*>{shaders::PaintInputs, source->second});
    }
    return *program;
  }

  void cut(const glm::vec4& clip, const glm::mat4& camera) {
    if (clip.x <= -1e9f) return glDisable(GL_SCISSOR_TEST);
    auto pixel = [&](float x, float y) {
      glm::vec4 place = camera * glm::vec4(x, y, 0, 1);
      return (glm::vec2(place) / place.w * 0.5f + 0.5f) * glm::vec2(_size);
    };
    glm::ivec2 low = glm::round(pixel(clip.x, clip.y)), high = glm::round(pixel(clip.z, clip.w));
    glEnable(GL_SCISSOR_TEST);
    glScissor(low.x, low.y, std::max(0, high.x - low.x), std::max(0, high.y - low.y));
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
  Program _sky, _backdrop, _model, _modelDepth, _distance, _soften, _outline, _plain, _letters, _show;
  std::map<std::string, std::unique_ptr<Program>> _special;
  glm::ivec2 _size{0}, _sceneSize{0};
  GLuint _picture = 0, _colourSamples = 0, _depthSamples = 0;
  GLuint _shadow = 0, _shadowTexture = 0, _rows = 0, _white = 0, _noCorners = 0;
  size_t _rowsRoom = 0;
  Target _resolved, _skyPicture, _nearby[2];
  bool _readsEncoded = false, _drawsDistances = false;
  GLuint _nearbyDepth = 0;
  Buffers _models, _paint;
  GLsizei _modelIndices = 0;
  std::vector<PaintVertex> _corners;
};

}  // namespace

std::unique_ptr<DrawingBackend> makeOpenGlBackend(std::shared_ptr<Window> window) {
  return std::make_unique<OpenGlBackend>(std::move(window));
}
