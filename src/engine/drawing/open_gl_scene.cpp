/*
 * Draws the models with their shadows, contact shade, outlines and sky, and prepares the pictures
 * this takes. When the models or the size have changed, `drawScene` uploads the rows, then draws
 * the shadow map and the softened distances, which the models' colours read afterwards. The
 * models, the sky behind them and the paint then go into the samples, which are joined into
 * `_scene`. The steps share OpenGL's state and lean on what the one before has left, so their
 * order matters. The sky's settings are shared by the whole program, while its picture belongs to
 * a backend.
 */
#include "engine/drawing/game_shaders.h"
#include "engine/drawing/open_gl_backend.h"

namespace {

constexpr int ShadowSize = 1024;
constexpr GLsizei LargeModel = 100000;  // corners of its triangles
// Each row of the models' data fills one line of a float texture, four floats to a texel.
constexpr int RowTexels = sizeof(ModelRow) / sizeof(glm::vec4);
// Also the value of `_rehearsal` that means there is nothing left to rehearse.
constexpr int RehearsalSteps = 6;

/// 32 for OpenGL ES 3.2.
int version() {
  GLint major = 3, minor = 0;
  glGetIntegerv(GL_MAJOR_VERSION, &major);
  glGetIntegerv(GL_MINOR_VERSION, &minor);
  return major * 10 + minor;
}

Sky& sky() {
  static Sky sky{shaders::PlainSky, {}};
  return sky;
}
uint32_t skiesSet = 0;
bool isInHurry = false;

/// Without a graphics card the processor draws, and each sample costs its time.
bool drawsWithoutCard() {
  const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return renderer.find("llvmpipe") != renderer.npos || renderer.find("softpipe") != renderer.npos;
}

}  // namespace

// Draws nothing yet: the higher number tells that a picture with an older `_skyNumber` is out of
// date.
void setSky(Sky newSky) {
  sky() = std::move(newSky);
  ++skiesSet;
}
uint32_t skyNumber() { return skiesSet; }

void hurryScene() { isInHurry = true; }
// Clears the wish as it is read, so each hurry is taken only once.
bool takeHurry() { return std::exchange(isInHurry, false); }

void OpenGlBackend::setModelTriangles(const std::vector<ModelVertex>& vertices, const std::vector<uint32_t>& indices) {
  DrawingBackend::setModelTriangles(vertices, indices);
  // Real triangles are here, so any rehearsal steps that remain are dropped.
  _rehearsal = RehearsalSteps;
  // The layout brings its index buffer along, which is why that one is filled below without being
  // bound.
  glBindVertexArray(_models.layout);
  glBindBuffer(GL_ARRAY_BUFFER, _models.vertices);
  glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(ModelVertex), vertices.data(), GL_STATIC_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(uint32_t), indices.data(), GL_STATIC_DRAW);
  _modelIndices = GLsizei(indices.size());
}

void OpenGlBackend::drawScene(const ModelView& view, const std::vector<ModelRow>& rows, const PaintList& paint,
                              const PictureArea& changed) {
  DrawingBackend::drawScene(view, rows, paint, changed);
  const bool anew = _sceneSize != _size;
  if (anew) makeScenePictures();
  // Shadows and distances don't depend on the changed area, so they are kept while the models stay
  // as they are; new pictures are empty and need them in any case.
  if (view.any && (view.changed || anew)) {
    uploadRows(rows);
    drawShadowMap(view);
    drawNearby(view);
  }
  const PixelArea area = pixelsOf(changed);
  // Rough means straight into `_scene`, with one sample for each pixel. It needs the depth that
  // exists only without a graphics card, and more than 100000 corners, about 33333 triangles.
  const bool isRough = view.mayBeRough && _sceneDepth && _modelIndices > LargeModel;
  glBindFramebuffer(GL_FRAMEBUFFER, isRough ? _scene.frame : _samples);
  glViewport(0, 0, _size.x, _size.y);
  cut(area);
  // A clear obeys the depth mask, which `drawPaint` left off in the picture before.
  glDepthMask(GL_TRUE);
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  drawModels(view);
  upload(paint);
  glEnable(GL_DEPTH_TEST);
  drawPaint(paint, 0, paint.count, area);
  if (isRough) return;
  copy(_samples, _scene.frame, area);
  const GLenum joined[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};  // phones need not store them
  glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, joined);
}

void OpenGlBackend::drawModels(const ModelView& view) {
  glDisable(GL_BLEND);
  glEnable(GL_DEPTH_TEST);
  // Equal depth must pass: what is seen through is drawn twice at the same depth, first as depth
  // alone and then in colour.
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

// Takes one step in each call. Step 1 makes the pictures and draws the backdrop, step 2 adds the
// models with shadows and distances, and steps 4 and 5 add outlines and what is seen through.
void OpenGlBackend::rehearseScene() {
  if (_rehearsal == RehearsalSteps) return;
  const int step = _rehearsal++;
  if (step == 0) return;                             // the loading screen itself comes first
  const bool isLast = _rehearsal == RehearsalSteps;  // samples are joined only where a pixel is, so it draws one
  const PictureArea beside{{2, 2}, {2, 2}}, corner{{-1, -1}, {-1, -1}};
  drawScene({.anySeeThrough = step > 3, .anyOutline = step > 3, .any = step > 1, .changed = step == 2},
            std::vector<ModelRow>(1), {}, isLast ? corner : beside);
  glDisable(GL_SCISSOR_TEST);
}

void OpenGlBackend::makeSamples() {
  GLint samples = 4;
  glGetIntegerv(GL_MAX_SAMPLES, &samples);
  // Four at most: a driver that offers 8 still gets 4.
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

void OpenGlBackend::makeScenePictures() {
  _sceneSize = _size;
  // Its size doesn't follow the picture's, so it is made only once.
  if (!_shadow) makeShadowMap();
  makeSamples();
  makeTarget(_scene, GL_SRGB8_ALPHA8, _size);  // the samples' own format, or joining them can come out black
  if (drawsWithoutCard()) {
    glDeleteRenderbuffers(1, &_sceneDepth);
    glGenRenderbuffers(1, &_sceneDepth);
    glBindRenderbuffer(GL_RENDERBUFFER, _sceneDepth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, _size.x, _size.y);
    // Goes to the frame that `makeTarget` has just left bound, so nothing may bind another in
    // between.
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _sceneDepth);
    requireWhole();
  }
  makeTarget(_skyPicture, GL_SRGB8_ALPHA8, _size);
  drawSky();

  // Older drivers can't draw distances; there pieces meet without contact shade.
  _drawsDistances = version() >= 32 || hasGlExtension("GL_EXT_color_buffer_float") ||
                    hasGlExtension("GL_EXT_color_buffer_half_float");
  for (GlTarget& target : _nearby) makeTarget(target, _drawsDistances ? GL_RG16F : GL_RG8, nearbySize());
  glDeleteRenderbuffers(1, &_nearbyDepth);
  glGenRenderbuffers(1, &_nearbyDepth);
  glBindRenderbuffer(GL_RENDERBUFFER, _nearbyDepth);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, nearbySize().x, nearbySize().y);
  glBindFramebuffer(GL_FRAMEBUFFER, _nearby[0].frame);
  // Only the first of the two needs depth: models are drawn into it, while the second only takes
  // part in softening.
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _nearbyDepth);
  requireWhole();
}

void OpenGlBackend::drawSky() {
  _skyNumber = skyNumber();
  // Compares pointers, not text. A sky with the same source and new values is drawn again without
  // a new program.
  if (std::exchange(_skySource, sky().source) != sky().source)
    _sky = std::make_unique<Program>(shaders::FullPicture, std::initializer_list<const char*>{sky().source});
  glBindFramebuffer(GL_FRAMEBUFFER, _skyPicture.frame);
  // A cut left from an earlier area would leave the rest of the sky undrawn.
  glDisable(GL_SCISSOR_TEST);
  glViewport(0, 0, _size.x, _size.y);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  _sky->use();
  _sky->set("aspect", float(_size.x) / float(_size.y));
  for (const auto& [name, value] : sky().values) _sky->set(name, value);
  glBindVertexArray(_noCorners);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

void OpenGlBackend::makeShadowMap() {
  glGenTextures(1, &_shadowTexture);
  glBindTexture(GL_TEXTURE_2D, _shadowTexture);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, ShadowSize, ShadowSize);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
  // Lookups give the share of passed comparisons instead of a depth. Without this mode a depth
  // texture can't be filtered linearly in OpenGL ES 3.0.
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

void OpenGlBackend::makeModelBuffers() {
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
  // Textures of 32-bit floats can't be filtered in plain OpenGL ES 3.0, and the default filter
  // would want smaller levels that this one lacks.
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
}

void OpenGlBackend::uploadRows(const std::vector<ModelRow>& rows) {
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, _rows);
  if (rows.size() > _rowsRoom) {
    // Leaves half as much again, so that a growing scene seldom needs new storage: 200 rows make
    // room for 300, a single one for 128.
    _rowsRoom = std::max<size_t>(128, rows.size() * 3 / 2);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, RowTexels, GLsizei(_rowsRoom), 0, GL_RGBA, GL_FLOAT, nullptr);
  }
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, RowTexels, GLsizei(rows.size()), GL_RGBA, GL_FLOAT, rows.data());
}

void OpenGlBackend::drawShadowMap(const ModelView& view) {
  glDisable(GL_SCISSOR_TEST);
  glBindFramebuffer(GL_FRAMEBUFFER, _shadow);
  glViewport(0, 0, ShadowSize, ShadowSize);
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
  glClear(GL_DEPTH_BUFFER_BIT);
  glEnable(GL_POLYGON_OFFSET_FILL);
  // Pushes depths a little away from the light, more on slopes, so that lit surfaces don't shade
  // themselves. It must go off again, or it would shift the picture's depths too.
  glPolygonOffset(2, 4);
  ModelView fromLight = view;
  fromLight.camera = view.light;
  drawRows(_modelDepth, fromLight, 1);
  glDisable(GL_POLYGON_OFFSET_FILL);
}

// Relies on `drawShadowMap` just before it for the depth test and mask being on, and blending and
// the cut being off.
void OpenGlBackend::drawNearby(const ModelView& view) {
  glm::ivec2 size = nearbySize();
  glViewport(0, 0, size.x, size.y);
  glBindFramebuffer(GL_FRAMEBUFFER, _nearby[0].frame);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  if (_drawsDistances) drawRows(_distance, view, 1);
  glDisable(GL_DEPTH_TEST);
  _soften.use();
  glBindVertexArray(_noCorners);
  // Softens sideways from the first into the second, then upwards back into the first, where
  // `drawRows` looks for the result. At 480 by 270 the steps are (1/480, 0) and (0, 1/270).
  for (int target : {1, 0}) {
    glBindFramebuffer(GL_FRAMEBUFFER, _nearby[target].frame);
    glBindTexture(GL_TEXTURE_2D, _nearby[1 - target].texture);
    _soften.set("along", glm::vec2(target, 1 - target) / glm::vec2(size));
    glDrawArrays(GL_TRIANGLES, 0, 3);
  }
}

// Draws the triangles of all models in one call, whatever the pass: 1 for solid ones, 2 for those
// seen through, 3 for outlines. The program gets the number to tell them apart.
void OpenGlBackend::drawRows(Program& program, const ModelView& view, float pass) {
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
  // One pixel, measured where the picture runs from -1 to 1: 0.0025 at a width of 800.
  program.set("pixel", 2.0f / glm::vec2(_size));
  glActiveTexture(GL_TEXTURE1);
  // The other programs get no texture here, because some of them draw into these very textures,
  // and reading what is being drawn into has no defined result.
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
