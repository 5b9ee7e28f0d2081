#pragma once

#include <vector>

#include "engine/drawing/backend.h"
#include "engine/drawing/painter.h"

/// Joins quads that look alike into one draw call, also across others in between that they do not touch.
class BatchPainter final : public Painter {
 public:
  void quad(const std::shared_ptr<const Texture>& texture, const PaintVertex corners[4],
            const std::shared_ptr<const Material>& material) override {
    quads(texture, corners, 4, material);
  }
  void quads(const std::shared_ptr<const Texture>& texture, const PaintVertex* corners, size_t count,
             const std::shared_ptr<const Material>& material) override;
  void letters(const std::shared_ptr<const Texture>& field, const PaintVertex* corners, size_t count,
               const LetterStyle& style) override;
  void pushClip(glm::vec2 min, glm::vec2 max) override;
  void popClip() override;
  void pushScale(glm::vec2 middle, float factor) override;
  void popScale() override { _scales.pop_back(); }

  void setShine(const ShineBand& band) override { _shine = band; }

  void flush(const glm::mat4& camera, bool depth);

 private:
  void add(PaintBatch::Kind kind, const std::shared_ptr<const Texture>& texture,
           const std::shared_ptr<const Material>& material, const LetterStyle& style, const PaintVertex* corners,
           size_t count);

  std::vector<PaintBatch> _batches;  // kept from frame to frame with their memory
  size_t _used = 0;
  std::vector<glm::vec4> _clips;
  std::vector<glm::vec3> _scales;  // x, y: what is added; z: factor
  std::vector<PaintVertex> _scaled, _letters;
  ShineBand _shine;
};
