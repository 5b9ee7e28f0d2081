#pragma once

#include "engine/drawing/camera.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/lifetime/world_value.h"
#include "engine/time/tween.h"
#include "foundation/event_keys.h"

/// Turns the model under the player's finger, keeps what is left of it in the middle, and turns it slowly when nobody
/// does anything.
class RotateObject : public Component {
 public:
  static inline WorldValue<float> minRotateSpeed{0.1f}, maxRotateSpeed{20}, dragThresholdAngle{3}, smoothFactor{10};
  static inline WorldValue<bool> IsAutoAdjustRotationCenter{true};
  static inline WorldValue<float> AutoAlignCenterThreshold{0.1f};
  static constexpr float waitTime = 5, autoRotateSpeed = 9;

  void InitAutoAlignCenter();
  /// Its middle is higher from now on.
  void raise(float by);
  /// Reads the fingers; each frame in which not exactly two touch.
  void Rotate();
  /// This press has turned the model, so it is no tap.
  bool HasRotated() const { return accumulatedRotateAngle >= dragThresholdAngle; }
  /// While two fingers zoom: the one that stays begins a new turn from where it is.
  void beginAnew() { _beginsAnew = true, _dt = 0; }

  // --- what is left glides to the middle, also under a finger that aims at a screw ---
  bool isGliding() const;
  double secondsOfGlide() const;
  /// A ray to where the model stood when the glide began, as it meets the model now.
  Ray beforeGlide(const Ray& ray) const;

  void update() override;

  // --- not called by this game, but open to whoever builds on it ---
  const Bounds& CurrentBounds() const { return _currentBounds; }

 private:
  void beginDrag(glm::vec2 position);
  void UpdateDrag(glm::vec2 position);
  void EndDrag(glm::vec2 position);
  bool RotateByDelta(glm::vec2 delta);
  static float CalculateRotateAngle(glm::vec2 delta);
  void HandleAutoRotation(float seconds);
  void ApplyRotate(float seconds);
  void ComputeLocalGeometryCenter();
  void RecenterModel(bool smooth, float duration);
  void Recalculation();
  void forget(const BlockInvalid& gone, bool recalculate);
  void onBlockInvalid(const BlockInvalid& gone) { forget(gone, true); }
  void onBlockInvalidOnly(const BlockInvalid& gone) { forget(gone, false); }
  void onBlockRecalculation() { Recalculation(); }

  bool _rotateFlag = false, _beginsAnew = false;
  float _dt = 0, accumulatedRotateAngle = 0;
  glm::vec2 lastTouchPos{0};
  glm::quat _targetRotation{1, 0, 0, 0};
  glm::vec3 _lastCenter{0}, _initialPos{0};
  float _originL = 0, _initialRadius = 0;
  Ref<Object> _modelRoot;
  Tween _glide;
  double _glideSince = 0;
  glm::mat4 _placeBeforeGlide{1};
  std::vector<Ref<Object>> _pieces;
  Bounds _currentBounds;
};
