/*
 * Plays the hammer, drill and broom as timed routines on objects made from prefabs. Each flies to
 * its target, acts, and calls back at the moment when the booster should take effect, then removes
 * itself. Drill and broom also bring back the bottom tools and refresh their counts at the end.
 */
#include "puzzle/booster_anims.h"

#include "assets/res_manager.h"
#include "engine/drawing/camera.h"
#include "foundation/device_helper.h"
#include "foundation/view_extension_methods.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_game.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/guide/soft_change.h"

namespace {

// Null when the prefab can't be loaded. The callers then call back at once, so that the booster
// works without its picture.
template <class T>
T* create(const char* name, const Ref<Object>& parent) {
  auto found = ResManager::Instance()->LoadScrewCommonPrefab(name);
  return found ? instantiate(*found, parent.get()).get<T>() : nullptr;
}

void trigger(Object& object, const char* name) {
  if (auto* animator = object.getBelow<Animator>()) animator->trigger(name);
}

}  // namespace

// --- hammer ---

void HammerAnim::CreateHammerAnim(glm::vec3 targetPos, const Ref<Object>& parent, std::function<void()> callback) {
  auto* hammer = create<HammerAnim>("HammerAnim", parent);
  if (!hammer) return callback();
  run(hammer, hammer->PlayAnim(targetPos, std::move(callback)));
}

Routine HammerAnim::PlayAnim(glm::vec3 targetPos, std::function<void()> callback) {
  const glm::vec3 _startPos(0, 0, -8);
  object().setLocalPosition(_startPos);
  // The target comes in world space, but the flight runs in the parent's, as the start does.
  glm::vec3 target = object().parent()->toLocal(targetPos);
  co_await moveLocal(&object(), target, 0.5);
  trigger(object(), "Hammer");
  co_await seconds(0.5);
  ScrewGame::Instance()->enableAutoRotate = true;
  AudioManager::Instance().playEffectSound(AudioNames::HAMMER);
  // The blow falls 1 second in, half for the flight and half for the swing; the hammer itself
  // stays until about 1.85.
  callback();
  co_await seconds(0.35);
  co_await moveLocal(&object(), _startPos, 0.5);
  destroy(&object());
}

// --- drill ---

void DrillAnim::CreateDrillAnim(const Ref<Object>& parent, std::function<void()> callback) {
  auto* drill = create<DrillAnim>("DrillAnim", parent);
  if (!drill) return callback();
  // Whether a lesson is running is read here, once, and holds for the whole animation.
  run(drill, drill->PlayAnim(std::move(callback), !hud().isTeaching));
}

Routine DrillAnim::PlayAnim(std::function<void()> callback, bool hidesTools) {
  auto game = ScrewGame::Instance();
  Ref<Object> self = &object();
  // It stops half a unit before the hole, so that the last stretch goes straight in, and it backs
  // out the same way.
  glm::vec3 target = game->extraScrewPanel->GetNextHolePos(), front = target - glm::vec3(0, 0, 0.5f);
  object().setPosition(game->UIPosToWorldPos(hud().boosterImgNodes[0]->position()));
  if (hidesTools) vanishSoftly(hud().bottomNode);
  co_await move(self, front, 0.35);
  // Not awaited: the turn runs during the move into the hole and takes just as long.
  turnLocal(rootNode, {0, -100, 0}, 0.15);
  co_await move(self, target, 0.15);
  AudioManager::Instance().playEffectSound(AudioNames::Drill);
  EffectManager::Instance()->showParticleEffect("DrillFrog", game->levelNode, target, true);
  trigger(object(), "Play");
  co_await seconds(0.5);  // now it opens
  co_await move(self, front, 0.2);
  co_await scale(self, 0, 0.2);
  // Called once the drill has shrunk away, about 1.4 seconds in; the tools follow 0.4 later.
  if (callback) callback();
  co_await seconds(0.4);
  appearSoftly(hud().bottomNode);
  hud().refreshAddHoleCount(true);
  destroy(&object());
}

// --- broom ---

void BroomAnim::CreateBroomAnim(std::function<void()> callback) {
  auto* broom = create<BroomAnim>("BroomAnim", &hud().object());
  if (!broom) return callback();
  run(broom, broom->PlayAnim(std::move(callback)));
}

Routine BroomAnim::PlayAnim(std::function<void()> callback) {
  auto game = ScrewGame::Instance();
  const glm::vec2 target = game->TargetToUIPos(*game->extraScrewPanel->broomNode);
  object().setPosition(hud().boosterImgNodes[2]->position());
  vanishSoftly(hud().bottomNode);
  co_await move(&object(), {target, 0}, 0.83);
  // Runs beside this routine. Its sweep takes 0.65 seconds and the waits below add up to 0.7, so
  // the broom is hidden only after it has finished.
  run(this, BroomCleanAnim());
  co_await seconds(0.3);
  AudioManager::Instance().playEffectSound(AudioNames::Broom);
  co_await seconds(0.4);
  if (rootNode) rootNode->setActive(false);
  co_await seconds(0.5);
  if (callback) callback();
  appearSoftly(hud().bottomNode);
  hud().refreshCleanerCount(true);
  destroy(&object());
}

Routine BroomAnim::BroomCleanAnim() {
  trigger(object(), "animation");
  Ref<Object> self = &object();
  // A short swing back from where it stands, then a sweep to a fixed local x: 600 on a screen 1080
  // wide.
  co_await moveLocalX(self, -30, 0.25).relative();
  co_await moveLocalX(self, DeviceHelper::Instance()->getUIScreenSize().x / 2 + 60, 0.4);
}
