/*
 * Runs a piece from being held by screws to leaving the level, with its looks on the way. The
 * play's graph says which screws hold it. When none are left CheckScrews lets it fall or removes
 * it at once, and the hammer ends it through PartBreak; these ways out meet in leaveLevel, which
 * tells the other pieces. A Part with one screw left may swing on a hinge, which must go before it
 * falls. A held press makes a piece transparent and outlines its screws, and its end undoes both.
 */
#include "puzzle/part.h"
#include "puzzle/auto_destroy.h"

#include "analytics/log_manager.h"
#include "assets/res_manager.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/particles.h"
#include "engine/object/world.h"
#include "engine/store/store.h"
#include "engine/time/clock.h"
#include "engine/time/tween.h"
#include "foundation/event_params.h"
#include "profile/profile_manager.h"
#include "puzzle/booster_anims.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/core/ui_manager.h"

// --- held by screws ---

std::vector<Ref<Screw>> PartInterface::collidingScrews() const {
  auto game = ScrewGame::Instance();
  auto level = game->GetScrewLevel();
  // An empty list also means "not held" to CheckScrews. Ids from the graph are indices into the
  // level's screw list.
  if (!level || size_t(index) >= game->play().graph().countPieces()) return {};
  std::vector<Ref<Screw>> screws;
  for (int id : game->play().graph().holders(index)) screws.push_back(level->GetScrewList()[size_t(id)]);
  return screws;
}

void PartInterface::leaveLevel(EventKey<BlockInvalid> event) {
  // Set before the event, so a listener that leads back to CheckScrews or PartBreak finds the
  // piece already gone.
  _gone = true;
  if (auto level = ScrewGame::Instance()->GetScrewLevel()) level->RemovePart(*this);
  BlockInvalid gone;
  gone.block = &object();
  EventManager::Instance().TriggerEvent(event, gone);
}

// Each screw overwrites the last one's direction, so fall passes on that of the screw that left
// last.
void PartInterface::ScrewRemoved(const Ref<Screw>& screw) { _wayOut = screw->object().up(); }

void PartInterface::CheckScrews(bool destroyImmediately) {
  // Asks the graph and not the scene, so the play must have taken the screw out before this is
  // called.
  if (_gone || !collidingScrews().empty()) return;
  if (!destroyImmediately) return fall();
  beforeFall();
  leaveLevel(EventKeys::BlockInvalidOnly);
  destroy(&object());
}

void PartInterface::fall() {
  beforeFall();
  object().setParent(ScrewGame::Instance()->GetLevelRoot().get());  // it no longer turns with the model
  // Ends a press in progress while this component still exists to give the materials back and hide
  // the outlines.
  OnTouchUp();
  object().add<AutoDestroy>().Init(rigidbody, _wayOut);
  leaveLevel(EventKeys::BlockInvalid);
  Screw::fitUnderPieces();
  // Only the component goes; the object lives on and falls under AutoDestroy.
  destroy(Ref<Component>(this));  // what falls takes no touches
}

glm::vec3 PartInterface::GetPartMeshPos() const {
  auto shown = drawing();
  return shown ? shown->worldBounds().centre() : object().position();
}

void PartInterface::BlockedAnim() {
  constexpr float Rim = 5, Glow = 0.5f;
  auto shown = drawing();
  if (!shown) return;
  // A second tap starts the flash again instead of running two at once. At share 0.5 the outline
  // is 2.5 and the glow 0.25.
  killTweens(shown);
  tweenValue(1, 0, 0.45, [shown](double share) {
    // The drawing may be destroyed while the tween still runs.
    if (!shown) return;
    shown->setOwn("_Outline", Rim * float(share));
    shown->setOwn("_Glow", Glow * float(share));
  }).owner(shown);
}

// --- pressed ---

void PartInterface::OnTouchDown() {
  // While a booster is chosen a press leaves the piece opaque.
  if (!UIManager::Instance()->canTouchPanel() || hud().useBoosterType != ItemType::None) return;
  _dt = 0;
  _touch = true;
  _isTransparent = false;
}

void PartInterface::update() {
  constexpr float PressSeconds = 0.02f;
  if (!_touch || _isTransparent) return;
  _dt += float(gameClock().frameTime());
  // At 60 frames a second the first frame brings 0.017 seconds, too few, and the second 0.033, so
  // the piece clears on the second.
  if (_dt < PressSeconds) return;
  _isTransparent = true;
  SetTransparent();
}

void PartInterface::OnTouchUp() {
  _dt = 0;
  _touch = false;
  // Does its work only after SetTransparent, so it may be called at any time, as fall does.
  if (std::exchange(_isTransparent, false)) SetOpaque();
}

void PartInterface::SetTransparent() {
  showTransparent(true);
  for (const auto& screw : collidingScrews()) {
    if (screw) screw->ShowOutline();
  }
  Screw::fitUnderPieces();
}

void PartInterface::SetOpaque() {
  showTransparent(false);
  for (const auto& screw : collidingScrews()) {
    if (screw) screw->HideOutline();
  }
  Screw::fitUnderPieces();
}

// --- the hammer ---

void PartInterface::OnClicked() {
  if (hud().useBoosterType == ItemType::Hammer) ShowBreakPartAnim();
}

void PartInterface::ShowBreakPartAnim() {
  auto game = ScrewGame::Instance();
  // The play is asked first; if it refuses, no hammer is spent.
  if (!game->breakPiece(index)) return;
  hud().HideBoosterTip();
  hud().spendHammer();
  LogManager::Instance().addUsedProps("hammer");
  // The callback owns the touch lock, so touches stay locked until the strike resets it. The lock
  // is shared because std::function must be able to copy what it holds.
  HammerAnim::CreateHammerAnim(GetPartMeshPos(), game->levelNode, [lock = std::make_shared<TouchLock>()]() mutable {
    lock.reset();
    hud().RefreshBooster(ItemType::Hammer, true);
    hud().useBoosterType = ItemType::None;
  });
}

/// What the hammer leaves of it, in its own colour.
void PartInterface::showShards() {
  auto level = ScrewGame::Instance()->levelNode;
  AudioManager::Instance().playEffectSound(AudioNames::BLOCK_BREAK);
  Ref<Object> hit = EffectManager::Instance()->showParticleEffect("HammerHit", level, GetPartMeshPos(), true);
  auto shown = drawing();
  if (auto* chips = hit ? hit->get<Particles>() : nullptr; chips && shown) {
    // The chips take the piece's first colour and a shade of it at 0.72, so a red of 0.5 becomes
    // 0.36. That needs the drawing, so PartBreak calls this before it destroys the object.
    const Colour light = shown->colours().empty() ? Colour() : shown->colours().front();
    constexpr float Dark = 0.72f;
    chips->look.colours = {light, {light.r * Dark, light.g * Dark, light.b * Dark, 1}};
  }
  shakePosition(level, 0.3, {0.09f, 0.06f, 0}, 24, 30, true);
}

void PartInterface::PartBreak() {
  if (_gone) return;
  showShards();
  // Moved out first, or screws below this object would be destroyed with it.
  for (Screw* screw : object().allBelow<Screw>()) screw->object().setParent(ScrewGame::Instance()->levelNode.get());
  leaveLevel(EventKeys::BlockInvalid);
  Screw::fitUnderPieces();
  destroy(&object());
}

// --- how a piece is drawn ---

void StandardRenderMode::Set(Material& material, StdBlendMode mode) {
  // Both modes write the same settings, so a material can be switched either way. The colour's
  // alpha is overwritten with 0.25 or 1, whatever it was.
  bool clear = mode == StdBlendMode::Transparent;
  material.setNumber("_Mode", clear ? 2 : 0);
  material.setNumber("_SrcBlend", clear ? 5 : 1);
  material.setNumber("_DstBlend", clear ? 10 : 0);
  material.setNumber("_ZWrite", clear ? 0 : 1);
  material.keywords.erase("_ALPHATEST_ON");
  material.keywords.erase("_ALPHAPREMULTIPLY_ON");
  clear ? void(material.keywords.insert("_ALPHABLEND_ON")) : void(material.keywords.erase("_ALPHABLEND_ON"));
  material.queue = clear ? 3000 : -1;
  Colour colour = material.colour();
  colour.a = clear ? 0.25f : 1;
  material.setColour("_Color", colour);
}

namespace {

std::vector<std::shared_ptr<const Material>> seeThrough(const std::vector<std::shared_ptr<const Material>>& materials) {
  std::vector<std::shared_ptr<const Material>> clear;
  for (const auto& material : materials) {
    // Works on copies, since the originals are needed again for the opaque look. A null material
    // is replaced by a new one.
    auto copy = material ? material->copy() : std::make_shared<Material>();
    StandardRenderMode::Set(*copy, StdBlendMode::Transparent);
    clear.push_back(std::move(copy));
  }
  // Always gives at least one material; the inner call has one entry and so goes no deeper.
  if (clear.empty()) return seeThrough({nullptr});
  return clear;
}

}  // namespace

void PartMesh::start() {
  auto renderer = meshRenderer();
  auto* level = object().getInParents<ScrewLevel>();
  if (level && level->levelType == LevelType::Cube && renderer)
    renderer->setColours({ScrewGame::Instance()->GetPlankMaterial()});
  // Kept after the plank colours are set, because SetOpaque puts back exactly this list.
  if (renderer) originalMats = renderer->materials();
}

void PartMesh::SetTransparent() {
  auto renderer = meshRenderer();
  if (!renderer) return;
  // Made at the first press and reused for later ones.
  if (transparentMats.empty()) transparentMats = seeThrough(originalMats);
  renderer->setMaterials(transparentMats);
}

void PartMesh::SetOpaque() {
  if (auto renderer = meshRenderer()) renderer->setMaterials(originalMats);
}

// --- pieces ---

void Part::created() {
  rigidbody = object().get<Body>();
  if (!rigidbody) rigidbody = &object().add<Body>();
}

void Part::start() {
  // Held still by its screws, it ignores physics until AddStableJoint lets it swing.
  rigidbody->setKinematic(true);
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::ScrollScaleChange, this, &Part::onScaleChanged);
  // Another piece's leaving may be what frees this one to swing, so both kinds of leaving are
  // heard.
  for (const auto& gone : {EventKeys::BlockInvalid, EventKeys::BlockInvalidOnly})
    events.AddListener(gone, this, &Part::swingIfFree);
}

void Part::step() {
  // The flag is used up even without a joint. Otherwise the anchor from the start of the swing is
  // put back.
  if (!std::exchange(_resetJoint, false) || !_joint) return;
  _joint->anchor = _initJointAnchor;
  _joint->refresh();
}

void Part::dropJoint() {
  if (_joint) destroy(Ref<Component>(_joint.get()));
  _joint = nullptr;
}

void Part::ScrewRemoved(const Ref<Screw>& screw) {
  PartInterface::ScrewRemoved(screw);
  dropJoint();
}

void Part::CheckScrews(bool destroyImmediately) {
  PartInterface::CheckScrews(destroyImmediately);
  // If the piece has just fallen, the graph names no holders and this does nothing.
  swingIfFree();
}

/// What lies on it is held by a screw of its own that goes on into this piece, or hides one of this piece's: it must
/// leave first.
void Part::swingIfFree() {
  // A piece that began with one screw never swings; one that began with three can after the second
  // has left.
  if (!canRotate || _initScrewCount < 2) return;
  const std::vector<Ref<Screw>> screws = collidingScrews();
  if (screws.size() == 1 && screws.front() && screws.front()->letsSwing(*this)) AddStableJoint(screws.front());
}

/// The piece hangs on its last screw and swings.
void Part::AddStableJoint(const Ref<Screw>& anchorScrew) {
  // Events may ask again and again, but a piece gets only one hinge.
  if (_joint || !anchorScrew) return;
  anchorScrew->object().setParent(object().parent());  // it stays where it is while the piece moves
  _joint = &object().add<Hinge>();
  _joint->connectedBody = anchorScrew->rigidbody();
  _joint->anchor = _initJointAnchor = object().toLocal(anchorScrew->object().position());
  // The screw's up, turned from the world into the piece's own space, as the hinge expects.
  _joint->axis = glm::inverse(object().rotation()) * anchorScrew->object().up();
  rigidbody->drag = 1;
  rigidbody->angularDrag = 0.05f;
  rigidbody->setKinematic(false);
  _joint->refresh();
  Screw::fitUnderPieces();
}

void Part::beforeFall() { dropJoint(); }

void Part::showTransparent(bool transparent) {
  if (auto* mesh = object().get<PartMesh>()) transparent ? mesh->SetTransparent() : mesh->SetOpaque();
}

// --- blocks ---

void PartCube::created() {
  rigidbody = object().get<Body>();
  if (!rigidbody) rigidbody = &object().add<Body>();
}

void PartCube::start() {
  auto* level = object().getInParents<ScrewLevel>();
  auto* collider = object().get<BoxCollider>();
  // Every block gets the level's cubeSize as its collider, around the centre it already has.
  if (level && collider) collider->set(collider->centre, glm::vec3(level->cubeSize));
  if (auto shown = drawing()) originalMat = shown->materials();
}

void PartCube::AddScrew(const Ref<Screw>& screw) { screw->SetPartCube(this); }

void PartCube::showTransparent(bool transparent) {
  // Unlike PartMesh it makes the clear copies anew each time, and originalMat stays as it was.
  if (auto shown = drawing()) shown->setMaterials(transparent ? seeThrough(originalMat) : originalMat);
}
