#pragma once

#include "engine/physics/body.h"

/// What a freed piece does: it springs off the way its last screw went, past the rest of the model, lands, hops out of
/// the picture, and ends when it has dropped far enough.
class AutoDestroy : public Component {
 public:
  static constexpr float _maxDistance = 30;
  void Init(const Ref<Body>& body, glm::vec3 wayOut);
  void start() override;
  void update() override;

 private:
  void land(float ground);

  Ref<Body> _rigidbody;
  glm::vec3 _pos{0};
  float _detlaTime = 0;  ///< while the bot plays
  float _side = -1;      ///< of the model on which it falls: towards the player, or away
  bool _hasLanded = false;
};
