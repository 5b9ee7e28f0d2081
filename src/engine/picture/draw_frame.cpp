/*
 * Draws each frame by comparing what is painted now with what `last` remembers, and hands the
 * backend only the areas that differ. `drawFrame` paints the canvases first, since they may hide
 * the scene, then the scene, whose changes also count for the screens above it. `last` is
 * overwritten only after the comparisons. The rest reads pictures back, cuts them and writes them
 * as PNG.
 */
#include "engine/picture/draw_frame.h"

#include <png.h>

#include "engine/canvas/canvas.h"
#include "engine/drawing/batch_painter.h"
#include "engine/drawing/game_shaders.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/drawing/sprite_picture.h"
#include "engine/log/log.h"
#include "engine/object/world.h"

namespace {

bool drawing = true;

/// What the last picture showed, to find what is different now.
struct LastPicture {
  std::vector<PaintedElement> scene, screens;
  size_t resting = 0;  ///< the first of the screens' elements, which lie below a darkness
  bool showsScene = false, mayBeRough = false;
  uint32_t backend = 0;
  uint32_t sky = 0;
  // Both start set, so that the first picture is drawn whole.
  bool isLost = true, isSceneLost = true;
};
LastPicture last;

/// Draws again what has changed in the scene. Tells where that was.
PictureArea drawScene(const Camera& camera) {
  static BatchPainter painter;
  painter.begin(camera.matrix());
  paintScene(painter, camera.object().position(), camera.object().forward());
  ModelView view = sceneModels().look(camera);
  view.mayBeRough = takeHurry();
  // The first fine picture after a rough one is drawn whole, or rough parts would remain wherever
  // nothing changed.
  if (std::exchange(last.mayBeRough, view.mayBeRough) && !view.mayBeRough) last.isSceneLost = true;
  if (std::exchange(last.sky, skyNumber()) != skyNumber()) last.isSceneLost = true;
  PictureArea area = std::exchange(last.isSceneLost, false) ? PictureArea::everything() : view.changedArea;
  for (const PictureArea& changed : changedAreas(last.scene, painter.elements())) area.add(changed);
  if (view.changed || !area.isEmpty()) drawingBackend().drawScene(view, sceneModels().rows(), painter.list(), area);
  last.scene = painter.elements();
  painter.end();
  return area;
}

}  // namespace

void setDrawing(bool on) { drawing = on; }

void drawFrame() {
  if (!drawing) return;
  static BatchPainter screens;
  DrawingBackend& backend = drawingBackend();
  // `beginPicture()` comes first in the condition so that it runs whatever the backend's number
  // is. Another backend doesn't hold the last picture.
  const bool kept = backend.beginPicture() && last.backend == drawingBackendNumber();
  const bool all = !kept || std::exchange(last.isLost, false);
  last.backend = drawingBackendNumber();
  // Or-ed, because a frame without a scene leaves the flag standing for the next one that has it.
  last.isSceneLost |= all;
  tidyPicturePages();

  screens.begin(canvasMatrix());
  const bool hidesScene = paintCanvases(screens);
  // When a darkness comes, what lies below it is on the last picture already, but for a few changes.
  const size_t rests = screens.resting().size();
  // Rests anew when the elements below the darkness are closer in number to the whole last picture
  // than to the part already resting. With 4 resting of 10 the middle is 7: 8 elements rest anew,
  // 7 don't.
  if (rests > 0 && (last.resting == 0 || rests * 2 > last.resting + last.screens.size())) {
    backend.restPicture();
    // All of the last picture is now the resting part, so the comparison below must run against
    // all its elements.
    last.resting = last.screens.size();
  }
  std::vector<PictureArea> resting = changedAreas(std::span(last.screens).first(last.resting), screens.resting()),
                           areas = changedAreas(last.screens, screens.elements());
  const Camera* camera = hidesScene ? nullptr : Camera::ofScene();
  if (camera) {
    const PictureArea changed = drawScene(*camera);
    // The scene lies beneath both, so its changes go into both lists.
    addArea(resting, changed), addArea(areas, changed);
  }
  // A scene that comes or goes changes what lies behind every element, which comparing elements
  // can't show.
  if (all || bool(camera) != last.showsScene) resting = areas = {PictureArea::everything()};
  if (!resting.empty() || !areas.empty()) backend.drawScreens(screens.list(), resting, areas, camera);
  backend.counts.painted += paintedIn(resting, screens.resting()) + paintedIn(areas, screens.awake());
  last.showsScene = camera;
  last.screens = screens.elements();
  last.resting = screens.resting().size();
  screens.end();
  backend.endPicture(!areas.empty());
}

Pixels lastPicture() { return drawingBackend().readPicture(); }

Pixels pictureOf(const Camera& camera) {
  // `drawScene` clears only `isSceneLost`. `isLost` stays set, so the next frame replaces this
  // camera's view completely.
  last.isLost = last.isSceneLost = true;
  drawingBackend().beginPicture();
  drawScene(camera);
  return drawingBackend().readScene();
}

Pixels cutOut(const Pixels& pixels, const Rectangle& area) {
  if (pixels.levels.empty()) return {};
  const glm::ivec2 size(pixels.width, pixels.height);
  // Clamping `max` from `min` upwards keeps the size from going negative. In a picture 100 wide, x
  // from -5 to 30.7 becomes 0 to 30.
  glm::ivec2 min = glm::clamp(glm::ivec2(area.min), glm::ivec2(0), size),
             max = glm::clamp(glm::ivec2(area.max), min, size);
  if (min.x == max.x || min.y == max.y) return {};
  const int perPixel = pixels.bytesPerPixel();
  Pixels part{pixels.format, max.x - min.x, max.y - min.y, {{}}};
  for (int y = min.y; y < max.y; ++y) {
    const uint8_t* row = &pixels.levels[0][size_t(y * size.x + min.x) * size_t(perPixel)];
    part.levels[0].insert(part.levels[0].end(), row, row + part.width * perPixel);
  }
  return part;
}

bool writePicture(const std::string& file) { return writePicture(file, lastPicture()); }

// Expects four bytes a pixel and drops the fourth.
bool writePicture(const std::string& file, const Pixels& pixels) {
  if (pixels.levels.empty()) return false;
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(pixels.width);
  image.height = png_uint_32(pixels.height);
  image.format = PNG_FORMAT_RGB;
  std::vector<uint8_t> rows(size_t(pixels.width) * pixels.height * 3);
  for (int y = 0; y < pixels.height; ++y) {
    for (int x = 0; x < pixels.width; ++x) {
      // Rows are stored bottom up but PNG wants the top first: of 3 rows, the file's row 0 is row
      // 2 here.
      const uint8_t* from = &pixels.levels[0][(size_t(pixels.height - 1 - y) * pixels.width + x) * 4];
      std::copy(from, from + 3, &rows[(size_t(y) * pixels.width + x) * 3]);
    }
  }
  bool written = png_image_write_to_file(&image, file.c_str(), 0, rows.data(), 0, nullptr) != 0;
  if (!written) logError("Picture {} can't be written: {}", file, image.message);
  return written;
}
