#pragma once

#include <span>
#include <vector>

#include "engine/drawing/backend.h"
#include "engine/drawing/changed_areas.h"
#include "engine/drawing/painter.h"

/// Joins quads that look alike into one draw call, also across others in between that they do not touch.
class BatchPainter final : public Painter {
 public:
  /// Starts anew; what follows is seen by this camera.
  void begin(const glm::mat4& camera);
  const PaintList& list() const { return _list; }
  /// All that was painted, from back to front.
  const std::vector<PaintedElement>& elements() const { return _elements; }
  std::span<const PaintedElement> resting() const { return std::span(_elements).first(_resting); }
  std::span<const PaintedElement> awake() const { return std::span(_elements).subspan(_resting); }
  /// Lets go of the textures: a closed bundle's must not live on here.
  void end();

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

  void restSoFar() override { _list.resting = _list.count, _resting = _elements.size(); }
  void setShine(const ShineBand& band) override { _shine = band; }

 private:
  void add(PaintBatch::Kind kind, const std::shared_ptr<const Texture>& texture,
           const std::shared_ptr<const Material>& material, const LetterStyle& style, const PaintVertex* corners,
           size_t count);
  PaintBatch& batchFor(const PaintLook& look, const glm::vec4& place);
  uint64_t printOf(const PaintVertex* corners, size_t count, uint64_t lookPrint);

  PaintList _list;  // its batches are kept from frame to frame with their memory
  std::vector<PaintedElement> _elements;
  size_t _resting = 0;  // the first of them
  std::vector<glm::vec4> _clips;
  std::vector<glm::vec3> _scales;  // x, y: what is added; z: factor
  std::vector<PaintVertex> _scaled, _letters, _rounded;
  float _finestMove = 0;  // in the world; none: every move counts
  ShineBand _shine;
};
