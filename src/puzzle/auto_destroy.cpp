/*
 * Throws a freed piece clear of the model by setting its body's speed once, then watches it each
 * frame. The first time it falls past the ground line it gets a thud, dust and a new push, and
 * afterwards it drops on until it is far enough below its start to be destroyed.
 */
#include "puzzle/auto_destroy.h"

#include "engine/drawing/camera.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/time/clock.h"
#include "puzzle/screw_game.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"

/// No finger means it any more, and nothing stands in its way: what was set into others would be thrown apart.
void AutoDestroy::Init(const Ref<Body>& body, glm::vec3 wayOut) {
  constexpr float AlongScrew = 2.6f, Up = 1.2f, Outwards = 2.2f, Behind = 0.6f;
  object().setLayer(0);
  _rigidbody = body;
  if (!body) return;
  // Only a way out clearly towards positive z goes to that side; a sideways one, with z at 0, goes
  // to the negative.
  _side = wayOut.z > Behind ? 1.0f : -1.0f;
  const glm::vec3 speed = wayOut * AlongScrew + glm::vec3(0, Up, _side * Outwards);
  body->setKinematic(true);  // what swung was held back
  body->drag = 0;
  body->setKinematic(false);
  body->setVelocity(speed);
  body->setAngularVelocity({speed.y * -0.8f, speed.x * 0.6f, speed.x * -0.9f});
}

void AutoDestroy::start() { _pos = object().position(); }

void AutoDestroy::land(float ground) {
  constexpr float Thud = 0.7f, UsualWidth = 1.6f;
  _hasLanded = true;
  const Bounds bounds = object().getBelow<MeshRenderer>(true)->worldBounds();
  // A piece 0.8 wide gets 0.5, so its dust is half size and its sound value about 0.99 instead of
  // 0.7.
  const float weight = glm::clamp(bounds.size().x / UsualWidth, 0.5f, 1.2f);
  AudioManager::Instance().playEffectSound(AudioNames::BLOCK_PLACE, Thud / std::sqrt(weight));
  const glm::vec3 place(bounds.centre().x, ground, bounds.centre().z);
  if (auto dust =
          EffectManager::Instance()->showParticleEffect("PartLand", ScrewGame::Instance()->levelNode, place, true))
    dust->setLocalScale(weight);
  const glm::vec3 speed = _rigidbody->velocity();
  // Falling at 8 it hops up at 2.8; the limits keep the hop visible after a slow fall and low
  // after a fast one.
  _rigidbody->setVelocity({speed.x * 0.5f, glm::clamp(-speed.y * 0.35f, 1.5f, 3.5f), _side * 5});
  _rigidbody->setAngularVelocity({-3, 1, 0});
}

void AutoDestroy::update() {
  constexpr float SecondsForTheBot = 1;
  constexpr float LeastSpeed = 1;  // what stood on the ground doesn't land there
  const Camera* camera = Camera::ofScene();
  auto* shown = object().getBelow<MeshRenderer>(true);
  if (!_hasLanded && camera && shown && _rigidbody && _rigidbody->velocity().y < -LeastSpeed) {
    const float ground = camera->object().position().y - SceneModels::GroundBelow;
    if (shown->worldBounds().min.y < ground) land(ground);
  }
  // Starts again from 0 whenever the bot isn't playing.
  _detlaTime = ScrewGame::isBotPlaying ? _detlaTime + float(gameClock().frameTime()) : 0;
  if (_pos.y - object().position().y > _maxDistance || _detlaTime > SecondsForTheBot) destroy(&object());
}
