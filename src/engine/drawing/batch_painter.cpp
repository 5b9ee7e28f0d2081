/*
 * Collects the quads of one picture into batches that can each be drawn in one call, and notes for
 * every visible element a print and an area, from which it can be seen what has changed. begin()
 * must come first, as it sets the camera by which areas and the finest move are measured. Each
 * painting call ends in add(), which applies the scale, clip and shine of that moment, drops what
 * cannot be seen, and lets batchFor() choose the batch. Pushes and pops must pair up, since
 * popping does not check for an empty stack.
 */
#include "engine/drawing/batch_painter.h"

#include "engine/data/bytes.h"
#include "engine/window/screen.h"

namespace {

constexpr float FinestMove = 0.25f;  // of a pixel
constexpr glm::vec4 Everything(-1e9f, -1e9f, 1e9f, 1e9f);

bool overlap(const glm::vec4& a, const glm::vec4& b) { return a.x < b.z && b.x < a.z && a.y < b.w && b.y < a.w; }

}  // namespace

void BatchPainter::quads(const std::shared_ptr<const Texture>& texture, const PaintVertex* corners, size_t count,
                         const std::shared_ptr<const Material>& material) {
  add(PaintBatch::Kind::Plain, texture, material, {}, corners, count);
}

void BatchPainter::letters(const std::shared_ptr<const Texture>& field, const PaintVertex* corners, size_t count,
                           const LetterStyle& style) {
  const bool hasRim = style.outlineWidth > 0 || style.underlayColour.a > 0;
  // Four corners are a single letter, which has no neighbour to cover, so it needs no second
  // round.
  if (hasRim && count > 4) {
    // The rim of one letter would cover the face of the one before it, so all faces follow once more.
    _letters.assign(corners, corners + count);
    _letters.insert(_letters.end(), corners, corners + count);
    // The second round is told apart by its shifted texture places. Two letters thus become
    // sixteen corners: eight with rims, then eight with faces alone.
    for (size_t i = count; i < _letters.size(); ++i) _letters[i].texture.x += PaintBatch::FaceAlone;
    corners = _letters.data();
    count = _letters.size();
  }
  add(PaintBatch::Kind::Letters, field, nullptr, style, corners, count);
}

void BatchPainter::begin(const glm::mat4& camera) {
  // This must run before anything is reset, because end() relies on the old count to know which
  // batches still hold textures and corners.
  end();
  _list.camera = camera;
  const bool isFlat = camera[2][3] == 0;
  // Without perspective a pixel is equally large everywhere, and the picture is 2 / camera[1][1]
  // world units high. For 10 units on 1000 pixels that entry is 0.2, and a quarter of a pixel
  // comes to 0.0025 units. With perspective there is no such single size, so 0 turns the rounding
  // off.
  _finestMove = isFlat ? FinestMove * 2 / (std::abs(camera[1][1]) * float(screen().size.y)) : 0;
  _elements.clear();
  _resting = 0;
  _clips.clear();
  _scales.clear();
  _shine = {};
}

void BatchPainter::end() {
  for (size_t i = 0; i < _list.count; ++i) {
    PaintBatch& batch = _list.batches[i];
    // clear() keeps the memory of the vectors, so the next picture can fill the same batches
    // without allocating again.
    batch.corners.clear();
    batch.places.clear();
    batch.area = {};
    batch.texture.reset();
    batch.material.reset();
  }
  _list.count = _list.resting = 0;
}

void BatchPainter::add(PaintBatch::Kind kind, const std::shared_ptr<const Texture>& texture,
                       const std::shared_ptr<const Material>& material, const LetterStyle& style,
                       const PaintVertex* corners, size_t count) {
  if (count == 0) return;
  if (!_scales.empty() && _scales.back().z != 1) {
    // The caller's corners are const, so scaled ones go into a buffer of their own. It must not be
    // _letters, from which the corners may be coming.
    _scaled.assign(corners, corners + count);
    const glm::vec3& scale = _scales.back();
    for (PaintVertex& corner : _scaled) {
      corner.position = {glm::vec2(corner.position) * scale.z + glm::vec2(scale), corner.position.z};
    }
    corners = _scaled.data();
  }
  glm::vec3 low = corners[0].position, high = low;
  for (size_t i = 1; i < count; ++i) {
    low = glm::min(low, corners[i].position);
    high = glm::max(high, corners[i].position);
  }
  const glm::vec4 clip = _clips.empty() ? Everything : _clips.back(), place(low.x, low.y, high.x, high.y);
  // Only the bounding rectangle is compared. Edges that merely touch do not count as overlapping.
  if (!overlap(place, clip)) return;

  PictureArea area = PictureArea::of({glm::max(glm::vec2(low), glm::vec2(clip)), low.z},
                                     {glm::min(glm::vec2(high), glm::vec2(clip.z, clip.w)), high.z}, _list.camera);
  // The picture reaches from -1 to 1 both ways. What lies wholly outside gets neither a batch nor
  // an element, so its movements cause no painting.
  area = {glm::max(area.min, glm::vec2(-1)), glm::min(area.max, glm::vec2(1))};
  if (area.isEmpty()) return;
  PaintBatch& batch = batchFor({kind, texture, material, style, _shine, clip}, place);
  batch.corners.insert(batch.corners.end(), corners, corners + count);
  batch.places.push_back(place);
  batch.area.add(area);
  // One call makes one element, however many quads it has, so a whole text counts as changed when
  // one of its letters does.
  _elements.push_back({printOf(corners, count, batch.lookPrint), area});
}

/// Alike for corners that have moved by less than anybody sees: a slow movement need not paint anew in each frame.
uint64_t BatchPainter::printOf(const PaintVertex* corners, size_t count, uint64_t lookPrint) {
  if (_finestMove > 0) {
    _rounded.assign(corners, corners + count);
    // Only the print sees rounded places; the batch already has the exact ones. At a finest move
    // of 0.0025, 1.0004 and 1.0010 both round to 400 and print alike.
    for (PaintVertex& corner : _rounded) corner.position = glm::round(corner.position / _finestMove);
    corners = _rounded.data();
  }
  return fingerprint({reinterpret_cast<const char*>(corners), count * sizeof(PaintVertex)}, lookPrint);
}

/// The earliest batch of the same look that nothing painted since covers, so that the cells of a list, each with its
/// picture and text, share theirs.
PaintBatch& BatchPainter::batchFor(const PaintLook& look, const glm::vec4& place) {
  PaintBatch* target = nullptr;
  // Goes from the topmost batch downwards and stops at the resting ones, so nothing painted after
  // restSoFar() ends up below the darkness.
  for (size_t i = _list.count; i-- > _list.resting;) {
    PaintBatch& batch = _list.batches[i];
    // This comes before the test for overlap on purpose: a quad may join a batch that it covers,
    // as it is drawn after the corners already there, but it may not go below that batch.
    if (static_cast<const PaintLook&>(batch) == look) target = &batch;
    if (std::any_of(batch.places.begin(), batch.places.end(), [&](auto& other) { return overlap(place, other); })) {
      break;
    }
  }
  if (target) return *target;
  // Batches beyond the count are left over from earlier pictures and are used again first. Growing
  // the vector may move them all, so references to batches must not be kept across calls.
  if (_list.count == _list.batches.size()) _list.batches.emplace_back();
  target = &_list.batches[_list.count++];
  static_cast<PaintLook&>(*target) = look;
  target->lookPrint = look.print();
  return *target;
}

void BatchPainter::pushClip(glm::vec2 min, glm::vec2 max) {
  glm::vec4 clip(min, max);
  if (!_clips.empty()) {
    const glm::vec4& outer = _clips.back();
    // The inner clip is cut to the outer one, so nesting can only narrow what is seen.
    clip = {glm::max(min, glm::vec2(outer)), glm::min(max, glm::vec2(outer.z, outer.w))};
  }
  _clips.push_back(clip);
}

void BatchPainter::pushScale(glm::vec2 middle, float factor) {
  glm::vec3 outer = _scales.empty() ? glm::vec3(0, 0, 1) : _scales.back();
  // Joins both scales into one, inner first, so that add() needs only the last entry. With middle
  // 10 and factor 2 alone, -10 is added after doubling: 10 stays at 10, and 12 goes to 14.
  _scales.push_back({middle * (1 - factor) * outer.z + glm::vec2(outer), factor * outer.z});
}

void BatchPainter::popClip() { _clips.pop_back(); }
