#include "engine/drawing/batch_painter.h"

namespace {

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
  if (hasRim && count > 4) {
    // The rim of one letter would cover the face of the one before it, so all faces follow once more.
    _letters.assign(corners, corners + count);
    _letters.insert(_letters.end(), corners, corners + count);
    for (size_t i = count; i < _letters.size(); ++i) _letters[i].texture.x += PaintBatch::FaceAlone;
    corners = _letters.data();
    count = _letters.size();
  }
  add(PaintBatch::Kind::Letters, field, nullptr, style, corners, count);
}

void BatchPainter::add(PaintBatch::Kind kind, const std::shared_ptr<const Texture>& texture,
                       const std::shared_ptr<const Material>& material, const LetterStyle& style,
                       const PaintVertex* corners, size_t count) {
  if (count == 0) return;
  if (!_scales.empty() && _scales.back().z != 1) {
    _scaled.assign(corners, corners + count);
    const glm::vec3& scale = _scales.back();
    for (PaintVertex& corner : _scaled) {
      corner.position = {glm::vec2(corner.position) * scale.z + glm::vec2(scale), corner.position.z};
    }
    corners = _scaled.data();
  }
  const glm::vec4 clip = _clips.empty() ? Everything : _clips.back();
  glm::vec4 place(1e9f, 1e9f, -1e9f, -1e9f);
  for (size_t i = 0; i < count; ++i) {
    const glm::vec3& corner = corners[i].position;
    place = {std::min(place.x, corner.x), std::min(place.y, corner.y), std::max(place.z, corner.x),
             std::max(place.w, corner.y)};
  }
  if (!overlap(place, clip)) return;

  // Into the earliest batch of the same look that nothing painted since covers, so that the cells of a list, each with
  // its picture and text, share theirs.
  PaintBatch* target = nullptr;
  for (size_t i = _used; i-- > 0;) {
    PaintBatch& batch = _batches[i];
    if (batch.kind == kind && batch.texture == texture && batch.material == material && batch.clip == clip &&
        batch.style == style && batch.shine == _shine) {
      target = &batch;
    }
    if (std::any_of(batch.places.begin(), batch.places.end(), [&](auto& other) { return overlap(place, other); })) {
      break;
    }
  }
  if (!target) {
    if (_used == _batches.size()) _batches.emplace_back();
    target = &_batches[_used++];
    target->kind = kind;
    target->texture = texture;
    target->material = material;
    target->style = style;
    target->shine = _shine;
    target->clip = clip;
  }
  target->corners.insert(target->corners.end(), corners, corners + count);
  target->places.push_back(place);
}

void BatchPainter::pushClip(glm::vec2 min, glm::vec2 max) {
  glm::vec4 clip(min, max);
  if (!_clips.empty()) {
    const glm::vec4& outer = _clips.back();
    clip = {glm::max(min, glm::vec2(outer)), glm::min(max, glm::vec2(outer.z, outer.w))};
  }
  _clips.push_back(clip);
}

void BatchPainter::pushScale(glm::vec2 middle, float factor) {
  glm::vec3 outer = _scales.empty() ? glm::vec3(0, 0, 1) : _scales.back();
  _scales.push_back({middle * (1 - factor) * outer.z + glm::vec2(outer), factor * outer.z});
}

void BatchPainter::popClip() { _clips.pop_back(); }

void BatchPainter::flush(const glm::mat4& camera, bool depth) {
  drawingBackend().drawPaint(_batches, _used, camera, depth);
  for (size_t i = 0; i < _used; ++i) {
    _batches[i].corners.clear();
    _batches[i].places.clear();
    _batches[i].texture.reset();  // a closed bundle's textures must not live on here
    _batches[i].material.reset();
  }
  _used = 0;
  _clips.clear();
}
