/*
 * Hangs a key on a screw by a hinge and lets it dangle until the screw gives it up. CreateKey
 * makes the object under the screw and Init joins the two bodies. From then on each BlockInvalid
 * event decides anew whether the key is drawn. RemoveFromScrew ends this: it cuts the hinge, flies
 * the key to the UI anchor and counts it there.
 */
#include "puzzle/element_key.h"

#include "assets/res_manager.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/physics/body.h"
#include "engine/time/tween.h"
#include "foundation/event_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw.h"
#include "puzzle/screw_game.h"

// Gives null if the prefab is missing or has no ElementKey on it.
Ref<ElementKey> ElementKey::CreateKey(Screw& screw) {
  auto key = ResManager::Instance()->LoadScrewCommonPrefab("ElementKey");
  auto* made = key ? instantiate(*key, &screw.object()).get<ElementKey>() : nullptr;
  if (made) made->Init(screw);
  return made;
}

void ElementKey::Init(Screw& screw) {
  if (auto* shown = object().get<MeshRenderer>()) shown->setOwn("_Gloss", 1), shown->setOwn("_Metal", 0.5f);
  Body* body = object().get<Body>();
  if (!body) body = &object().add<Body>();
  body->setKinematic(false);
  Hinge* hinge = object().get<Hinge>();
  if (!hinge) hinge = &object().add<Hinge>();
  hinge->connectedBody = screw.rigidbody();
  hinge->anchor = {0, 0, keyAnchor};
  // The hinge wants its axis in the key's own space, so the screw's up is turned back by the key's
  // rotation.
  hinge->axis = glm::inverse(object().rotation()) * screw.object().up();
  hinge->refresh();
  body->addVelocity(object().right() * 0.1f);
  _screw = &screw;
  showWhenFree();
  EventManager::Instance().AddListener(EventKeys::BlockInvalid, this, &ElementKey::showWhenFree);
}

/// Under another piece it would stick out of that.
void ElementKey::showWhenFree() {
  auto* shown = object().get<MeshRenderer>();
  if (shown && _screw) shown->setEnabled(ScrewGame::Instance()->play().graph().GetPartsBlockScrew(_screw->id).empty());
}

void ElementKey::RemoveFromScrew() {
  if (auto* shown = object().get<MeshRenderer>()) shown->setEnabled(true);
  // With no screw, later BlockInvalid events leave the flying key visible.
  _screw = nullptr;
  auto game = ScrewGame::Instance();
  object().setParent(game->levelNode.get());
  if (Hinge* hinge = object().get<Hinge>()) destroy(Ref<Component>(hinge));
  // Kinematic, so that physics doesn't pull against the tween.
  if (Body* body = object().get<Body>()) body->setKinematic(true);
  glm::vec3 target = game->uiAnchorNode->position() + glm::vec3(0, 0.11f, 0);
  sequence(this).append(scale(&object(), 1, 0.5)).insert(0, move(&object(), target, 0.75)).call([this] {
    hud().AddKeyCount();
    destroy(&object());
  });
}
