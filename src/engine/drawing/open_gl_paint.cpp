/*
 * Paints flat quads, both for the screens and for what lies among the scene's models. `upload`
 * joins the corners of all batches into one vertex buffer; `drawPaint` then draws those batches
 * that touch an area, with a program chosen for each. The upload must come first and from the same
 * list, since a batch's corners are found by counting through the batches before it. `drawOver`
 * repeats this for each changed area, after laying the ground there.
 */
#include "engine/drawing/game_shaders.h"
#include "engine/drawing/open_gl_backend.h"

namespace {

constexpr int MostQuads = 16384;  // in one call, so that indices fit into 16 bits

std::map<std::string, const char*>& paintShaders() {
  static std::map<std::string, const char*> sources;
  return sources;
}

}  // namespace

// Only the pointer is kept, so the source must outlive its use. A later source under the same name
// does not reach a backend that has already made that program.
void addPaintShader(const std::string& name, const char* source) { paintShaders()[name] = source; }

void OpenGlBackend::drawScreens(const PaintList& paint, const std::vector<PictureArea>& resting,
                                const std::vector<PictureArea>& areas, bool overScene) {
  DrawingBackend::drawScreens(paint, resting, areas, overScene);
  upload(paint);
  // A frame of 0 stands for no ground: `drawOver` then clears to black.
  GLuint ground = overScene ? _scene.frame : 0;
  // With 10 batches of which 6 rest, 0 to 5 go over the ground into `_resting`, and 6 to 9 go over
  // that into `_picture`. With no resting areas the first step draws nothing and the kept picture
  // serves again.
  if (paint.resting > 0) {
    drawOver(ground, _resting, paint, 0, paint.resting, resting);
    ground = _resting.frame;
  }
  drawOver(ground, _picture, paint, paint.resting, paint.count, areas);
}

void OpenGlBackend::drawOver(GLuint ground, const GlTarget& target, const PaintList& paint, size_t first, size_t end,
                             const std::vector<PictureArea>& areas) {
  for (const PictureArea& changed : areas) {
    const PixelArea area = pixelsOf(changed);
    if (ground) copy(ground, target.frame, area);
    glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
    glViewport(0, 0, _size.x, _size.y);
    cut(area);
    if (!ground) {
      glClearColor(0, 0, 0, 1);
      glClear(GL_COLOR_BUFFER_BIT);
    }
    glDisable(GL_DEPTH_TEST);
    drawPaint(paint, first, end, area);
  }
}

void OpenGlBackend::upload(const PaintList& paint) {
  _corners.clear();
  for (size_t i = 0; i < paint.count; ++i) {
    _corners.insert(_corners.end(), paint.batches[i].corners.begin(), paint.batches[i].corners.end());
  }
  glBindVertexArray(_paint.layout);
  glBindBuffer(GL_ARRAY_BUFFER, _paint.vertices);
  glBufferData(GL_ARRAY_BUFFER, _corners.size() * sizeof(PaintVertex), _corners.data(), GL_STREAM_DRAW);
}

void OpenGlBackend::drawPaint(const PaintList& paint, size_t first, size_t end, const PixelArea& area) {
  glBindVertexArray(_paint.layout);
  glBindBuffer(GL_ARRAY_BUFFER, _paint.vertices);
  blend();
  glDisable(GL_CULL_FACE);
  // Paint writes no depth, so batches cover each other in the list's order even where the depth
  // test is on. The mask stays off afterwards: whoever clears depth must turn it on first.
  glDepthMask(GL_FALSE);
  size_t corner = 0;
  // The count moves on in the loop's head, so that skipped batches count too: after batches of 4
  // and 8 corners the third starts at corner 12.
  for (size_t i = 0; i < end; corner += paint.batches[i++].corners.size()) {
    const PaintBatch& batch = paint.batches[i];
    if (i < first || !pixelsOf(batch.area).touches(area)) continue;
    cut(batch.clip.x <= -1e9f ? area : clipped(area, batch.clip, paint.camera));
    Program& program = prepare(batch);
    program.set("camera", paint.camera);
    program.set("shine", glm::vec4(batch.shine.across, batch.shine.place, batch.shine.softness));
    program.set("shineLight", batch.shine.light);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, batch.texture ? batch.texture->handle() : _white);
    drawQuads(corner, batch.corners.size() / 4);
  }
}

// Takes two opposite corners of the clip through the camera, from -1..1 to 0..1 to pixels: in a
// picture 800 wide, 0.25 becomes 0.625 and then pixel 500.
OpenGlBackend::PixelArea OpenGlBackend::clipped(const PixelArea& area, const glm::vec4& clip,
                                                const glm::mat4& camera) const {
  auto pixel = [&](float x, float y) {
    glm::vec4 place = camera * glm::vec4(x, y, 0, 1);
    return glm::ivec2(glm::round((glm::vec2(place) / place.w * 0.5f + 0.5f) * glm::vec2(_size)));
  };
  return {glm::max(area.min, pixel(clip.x, clip.y)), glm::min(area.max, pixel(clip.z, clip.w))};
}

void OpenGlBackend::makePaintBuffers() {
  std::vector<uint16_t> indices;
  for (int quad = 0; quad < MostQuads; ++quad) {
    for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(uint16_t(quad * 4 + corner));
  }
  glGenVertexArrays(1, &_paint.layout);
  glGenBuffers(1, &_paint.vertices);
  glGenBuffers(1, &_paint.indices);
  glBindVertexArray(_paint.layout);
  // The bound layout remembers this buffer, so drawing needs only the layout.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _paint.indices);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(uint16_t), indices.data(), GL_STATIC_DRAW);
  for (GLuint attribute : {0, 1, 2}) glEnableVertexAttribArray(attribute);
}

Program& OpenGlBackend::prepare(const PaintBatch& batch) {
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
    // A name that the program lacks has the place -1, which OpenGL ignores; so these values do no
    // harm when `special` falls back to `_plain`.
    for (auto& [name, value] : batch.material->numbers) program.set(name.c_str(), value);
    for (auto& [name, value] : batch.material->vectors) program.set(name.c_str(), value);
    for (auto& [name, value] : batch.material->colours) program.set(name.c_str(), value.vector());
  }
  return program;
}

Program& OpenGlBackend::special(const std::string& shader) {
  auto source = paintShaders().find(shader);
  if (source == paintShaders().end()) return _plain;
  auto& program = _special[shader];
  if (!program) {
    program = std::make_unique<Program>(shaders::PaintCorner,
                                        std::initializer_list<const char*>{shaders::PaintInputs, source->second});
  }
  return *program;
}

// The indices start at 0 in each call, so the attributes' offsets move instead: 20000 quads go as
// 16384 and then 3616, the second call beginning 65536 corners later. `_paint.vertices` must be
// bound, because the offsets refer to the bound buffer.
void OpenGlBackend::drawQuads(size_t firstCorner, size_t quads) {
  for (size_t done = 0; done < quads; done += MostQuads) {
    size_t base = (firstCorner + done * 4) * sizeof(PaintVertex);
    auto offset = [base](size_t bytes) { return reinterpret_cast<const void*>(base + bytes); };
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(PaintVertex), offset(offsetof(PaintVertex, position)));
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(PaintVertex), offset(offsetof(PaintVertex, texture)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(PaintVertex), offset(offsetof(PaintVertex, colour)));
    glDrawElements(GL_TRIANGLES, GLsizei(std::min<size_t>(quads - done, MostQuads) * 6), GL_UNSIGNED_SHORT, nullptr);
  }
}
