/*
 * Draws with OpenGL into pictures of its own and puts the finished one on the window. The
 * constructor sets up programs, pictures and buffers; after that a picture goes from
 * beginPicture(), which makes new targets when the screen's size has changed, to endPicture(),
 * which shows the result. GL keeps its state from call to call, so the helpers leave their
 * bindings, scissor and blending behind for the next step. A target that the driver can't draw
 * into ends in an exception.
 */
#include "engine/drawing/open_gl_backend.h"

#include <stdexcept>

#include "engine/drawing/game_shaders.h"
#include "engine/log/log.h"
#include "engine/window/screen.h"

bool hasGlExtension(std::string_view name) {
  GLint count = 0;
  glGetIntegerv(GL_NUM_EXTENSIONS, &count);
  for (GLuint i = 0; i < GLuint(count); ++i) {
    if (name == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i))) return true;
  }
  return false;
}

OpenGlBackend::OpenGlBackend(std::shared_ptr<Window> window)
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
  // An empty vertex array for draws that fill the picture: their three corners come from no
  // buffer.
  glGenVertexArrays(1, &_noCorners);
  makePictures();
  makeModelBuffers();
  makePaintBuffers();
  setModelTriangles(std::vector<ModelVertex>(3), {0, 1, 2});  // to rehearse with
  _rehearsal = 0;
  const uint8_t white[4] = {255, 255, 255, 255};
  _white = makeTexture(Pixels{PixelFormat::Colour, 1, 1, {{white, white + 4}}});
}

uint32_t OpenGlBackend::makeTexture(const PixelView& pixels) {
  GLuint name = 0;
  glGenTextures(1, &name);
  glBindTexture(GL_TEXTURE_2D, name);
  // Rows lie close together: 5 pixels of one byte take 5 bytes, where GL would otherwise step by
  // 8.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  bool colour = pixels.format == PixelFormat::Colour;
  for (size_t level = 0; level < pixels.levels.size(); ++level) {
    glTexImage2D(GL_TEXTURE_2D, GLint(level), colour ? GL_SRGB8_ALPHA8 : GL_R8, std::max(1, pixels.width >> level),
                 std::max(1, pixels.height >> level), 0, colour ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE,
                 pixels.levels[level].data());
    counts.bytes += pixels.levels[level].size();
  }
  bool small = pixels.levels.size() > 1;
  // Without this, a texture whose small levels don't go down to 1 by 1 counts as incomplete and
  // can't be sampled.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, GLint(pixels.levels.size()) - 1);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, small ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  _textures[name] = sizeOf(pixels);
  return name;
}

void OpenGlBackend::updateTexture(uint32_t handle, glm::ivec2 corner, const PixelView& part) {
  glBindTexture(GL_TEXTURE_2D, handle);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  for (size_t level = 0; level < part.levels.size(); ++level) {
    // Corner and size are halved for each level, so they have to divide evenly: corner 8 becomes 4
    // and then 2, corner 5 would lose its half.
    glTexSubImage2D(GL_TEXTURE_2D, GLint(level), corner.x >> level, corner.y >> level, part.width >> level,
                    part.height >> level, part.format == PixelFormat::Colour ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE,
                    part.levels[level].data());
    counts.bytes += part.levels[level].size();
  }
}

void OpenGlBackend::dropTexture(uint32_t handle) {
  DrawingBackend::dropTexture(handle);
  glDeleteTextures(1, &handle);
}

bool OpenGlBackend::beginPicture() {
  DrawingBackend::beginPicture();
  // False tells the caller that the earlier picture is gone and all of it must be drawn.
  const bool isKept = _size == screen().size;
  if (!isKept) makePictures();
  // makePictures() sets `_sceneSize` to 0, so the sky waits until the scene has the new size as
  // well.
  if (_sceneSize == _size && _skyNumber != skyNumber()) drawSky();  // also while a loading screen hides it
  rehearseScene();
  return isKept;
}

void OpenGlBackend::endPicture(bool changed) {
  // Nothing is shown on a hidden window, but the commands are still sent on their way.
  if (!_window->isVisible()) return changed ? glFlush() : void();
  if (!changed && !_window->isStale()) return;
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  // glClear() keeps to the scissor, so one left by cut() would leave old pixels around the
  // picture.
  glDisable(GL_SCISSOR_TEST);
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

OpenGlBackend::PixelArea OpenGlBackend::pixelsOf(const PictureArea& area) const {
  // Rounded outwards with a pixel to spare: on 800 pixels, -0.5 to 0.5 is 200 to 600 and becomes
  // 199 to 601.
  const glm::vec2 size(_size);
  return {glm::clamp(glm::ivec2(glm::floor((area.min * 0.5f + 0.5f) * size)) - 1, glm::ivec2(0), _size),
          glm::clamp(glm::ivec2(glm::ceil((area.max * 0.5f + 0.5f) * size)) + 1, glm::ivec2(0), _size)};
}

void OpenGlBackend::cut(const PixelArea& area) {
  // glScissor() refuses a negative size; with 0 an area that is turned round lets nothing through.
  const glm::ivec2 size = glm::max(area.max - area.min, glm::ivec2(0));
  glEnable(GL_SCISSOR_TEST);
  glScissor(area.min.x, area.min.y, size.x, size.y);
}

Pixels OpenGlBackend::read(const GlTarget& target) const {
  Pixels pixels{PixelFormat::Colour, _size.x, _size.y, {std::vector<uint8_t>(size_t(_size.x) * _size.y * 4)}};
  glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, _size.x, _size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.levels[0].data());
  return pixels;
}

void OpenGlBackend::copy(GLuint from, GLuint to, const PixelArea& area) {
  // A blit keeps to the scissor too, so one from an earlier step could cut it short.
  cut(area);
  const auto [low, high] = area;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
  glBlitFramebuffer(low.x, low.y, high.x, high.y, low.x, low.y, high.x, high.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void OpenGlBackend::blend() {
  glEnable(GL_BLEND);
  // Alpha has factors of its own so that cover adds up: 0.5 over 0.5 gives 0.75, where the
  // colours' factors would give 0.5.
  glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void OpenGlBackend::makePictures() {
  _size = screen().size;
  _sceneSize = {0, 0};
  makeTarget(_resting, GL_SRGB8_ALPHA8, _size);
  makeTarget(_picture, GL_SRGB8_ALPHA8, _size);
  _readsEncoded = hasGlExtension("GL_EXT_texture_sRGB_decode");
  // Acts on the texture bound last, so `_picture` has to be made after `_resting`.
  if (_readsEncoded) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SRGB_DECODE_EXT, GL_SKIP_DECODE_EXT);
}

void OpenGlBackend::makeTarget(GlTarget& target, GLenum format, glm::ivec2 size) {
  // Storage from glTexStorage2D() can't be resized, hence new names each time; GL ignores a name
  // of 0 here.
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

void OpenGlBackend::requireWhole() {
  // Looks at the framebuffer that is bound now, so it belongs right after the attaching.
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
    throw std::runtime_error("The graphics driver can't draw into pictures of this size.");
  }
}

std::unique_ptr<DrawingBackend> makeOpenGlBackend(std::shared_ptr<Window> window) {
  return std::make_unique<OpenGlBackend>(std::move(window));
}
