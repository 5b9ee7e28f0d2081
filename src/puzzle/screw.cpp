#include "puzzle/screw.h"

#include "engine/drawing/shapes.h"
#include "engine/object/world.h"
#include "engine/text/label.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/logging.h"
#include "profile/profile_manager.h"
#include "puzzle/color_assigner.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/part.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "rules/screw_shape.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"

namespace {

const glm::vec3 SeatedAngles(-90, 0, 0);  // the head looks at the player

LayerMask blockingLayers() {
  static const LayerMask layers = layerMask(layerNamed("Part")) | layerMask(layerNamed("PartCube"));
  return layers;
}

/// All screws of a length share a mesh.
std::shared_ptr<const Mesh> meshOf(float length) {
  static std::map<int, std::shared_ptr<const Mesh>> meshes;
  auto& mesh = meshes[int(length * 100)];
  if (!mesh) mesh = std::make_shared<Mesh>(screwMesh(length));
  return mesh;
}

/// The short way from where it looks now, whatever its angles are.
Tween turnTo(const Ref<Object>& object, glm::quat end, double seconds) {
  auto start = std::make_shared<std::optional<glm::quat>>();
  return tweenValue(0, 1, seconds,
                    [object, end, start](double share) {
                      if (!*start) *start = object->rotation();
                      object->setRotation(glm::slerp(**start, end, float(share)));
                    })
      .owner(object);
}

}  // namespace

// --- life ---

void Screw::created() {
  animNode = object().find("anim");
  if (!animNode) animNode = &world().create("anim", &object());
  meshRenderer = animNode->get<MeshRenderer>();
  if (!meshRenderer) meshRenderer = &animNode->add<MeshRenderer>();
  meshRenderer->setMesh(meshOf(length));
  meshRenderer->setOwn("_Gloss", 1);
  meshRenderer->setOwn("_Metal", 0.6f);
  object().add<BoxCollider>().set({0, 0.03f, 0}, {0.4f, 0.25f, 0.4f});  // what a finger hits
}

void Screw::start() {
  if (const Object* parent = object().parent()) {
    if (Part* part = parent->get<Part>()) holdPiece(part);
  }
  if (length > LongScrew) _pullDistance = 0.45f;
  onShowHideAnalysis(nullptr);
  EventManager::Instance().AddListener(EventKeys::DoScrewOut, this, &Screw::onDoScrewOut);
  EventManager::Instance().AddListener(EventKeys::DebugShowHideAnalysis, this, &Screw::onShowHideAnalysis);
}

void Screw::destroyed() {
  stopListening();
  EventManager::Instance().RemoveListener(EventKeys::DebugShowHideAnalysis, this, &Screw::onShowHideAnalysis);
}
void Screw::stopListening() {
  EventManager::Instance().RemoveListener(EventKeys::DoScrewOut, this, &Screw::onDoScrewOut);
}

/// Players never pay for the numbers: they are made when a developer first asks.
void Screw::onShowHideAnalysis(const IEventParam*) {
  if (Analysis) return Analysis->onShowHideAnalysis();
  if (!ScrewGame::isUseAnalysis) return;
  auto numbers = ResManager::Instance()->LoadScrewCommonPrefab("AnalysisRelease");
  if (numbers) Analysis = instantiate(*numbers, &object()).get<AnalysisScript>();
  if (Analysis) Analysis->parentScrew = this;
}

void Screw::onDoScrewOut(const IEventParam* param) {
  auto* wish = dynamic_cast<const DoScrewOut*>(param);
  if (wish && vo && wish->id == vo->id) OnClickScrew();
}

// --- a tap ---

void Screw::OnClicked() {
  if (!UIManager::Instance()->canTouchPanel()) return;
  if (GameUIController::Instance()->useBoosterType == ItemType::None) return OnClickScrew();
  if (isMoving) return;  // it waits in the tray and holds nothing that could break
  if (_partCube) return _partCube->ShowBreakPartAnim();
  if (!_pieces.empty() && _pieces.front()) _pieces.front()->ShowBreakPartAnim();
}

void Screw::OnClickScrew() {
  auto game = ScrewGame::Instance();
  auto tray = game->extraScrewPanel;
  if (game->gameWin || game->gameOver || tray->holesFilled || isMoving) return;
  DeviceHelper::Instance()->mediumVibrate();
  if (BlockedByOther()) return BlockMoveAnim();
  AudioManager::Instance().playEffectSound(AudioNames::PullScrew);

  if (Ref<ScrewBox> chosen = game->boxForTap(color)) {
    MoveScrewToTargetPos(chosen->GetHoleTarget(*this), chosen);
    SaveManager::Instance().ModelScrewToBox(*this, *chosen);
    SetColor(ScrewColor::None);
  } else {
    vo->setStatus(eScrewStatus::Hole);
    int holeIndex = -1;
    Ref<Object> hole = tray->GetHoleTarget(*this, holeIndex);
    if (!hole) return;
    MoveScrewToTargetPos(hole, nullptr);
    SaveManager::Instance().ModelScrewToHoles(*this, holeIndex);
    if (ScrewBox::CalculateOutDegreePerScrew)
      EventManager::Instance().TriggerEvent(EventKeys::UpdateScrewPreferenceValue);
    ScrewStatusChangedEventParam change;
    change.TargetScrew = this;
    EventManager::Instance().TriggerEvent(EventKeys::ScrewStatusChanged, &change);
  }
  stopListening();
  if (ProfileManager::Instance().getCurLevel() == 1 && game->GetGuideStep() == 1) game->GuideRotateScreen();
}

float Screw::GetScrewOutLength() const {
  auto game = ScrewGame::Instance();
  auto level = game ? game->GetScrewLevel() : nullptr;
  return (length - ScrewPlace::CapLength) * (level ? level->GetLevelScale() : 1);
}

ScrewPlace Screw::place() const {
  ScrewPlace place;
  place.position = object().position();
  place.rotation = object().rotation();
  place.scale = object().worldScale();
  place.length = length;
  place.levelScale = GetScrewOutLength() / (length - ScrewPlace::CapLength);
  for (const auto& piece : _pieces) {
    if (piece && piece->index >= 0) place.pieces.push_back(piece->index);
  }
  return place;
}

bool Screw::isOwn(const Object& piece) const {
  return std::ranges::any_of(_pieces, [&](auto& own) { return own && &own->object() == &piece; });
}

bool Screw::BlockedByOther() {
  ScrewPlace at = place();
  std::string name;
  auto blocks = [&](Object& piece) {
    if (isOwn(piece)) return false;
    name = piece.name;
    return true;
  };
  const char* when = nullptr;
  if (sweepMeets(at.block(), {}, blockingLayers(), blocks)) {
    when = "[Box] Blocked initially by ";
  } else if (sweepMeets(at.block(), at.up() * GetScrewOutLength(), blockingLayers(), blocks)) {
    when = "[Box] Blocked on move by ";
  }
  if (!when) return false;
  Logging::Log(when + name);
  DeviceHelper::Instance()->lightVibrate();
  return true;
}

void Screw::BlockMoveAnim() {
  const float size = length > LongScrew ? 1.2f : 1;
  killTweens(animNode);
  Sequence wiggle = sequence(animNode);
  for (auto [height, seconds] : {std::pair(0.08f, 0.016), {-0.08f, 0.05}, {0.02f, 0.07}, {-0.01f, 0.08}, {0.0f, 0.08}})
    wiggle.append(moveLocalY(animNode, height * size, seconds));
}

bool Screw::CheckBlockWithOffset(float percent, std::string& collideName) {
  ScrewPlace at = place();
  collideName.clear();
  return sweepMeets(at.block(), at.up() * GetScrewOutLength() * percent, blockingLayers(), [&](Object& piece) {
    if (isOwn(piece)) return false;
    collideName = piece.name;
    return true;
  });
}

std::string Screw::CheckBlockCritical() {
  std::string shorter, longer;
  bool same = CheckBlockWithOffset(1 - tolerance, shorter) == CheckBlockWithOffset(1 + tolerance, longer);
  return same ? "" : longer;
}

// --- flights ---

/// Out along its axis while it turns, over to its place, and in.
Sequence Screw::flight(glm::vec3 end, float sizeAtEnd, std::function<void()> leaves) {
  Ref<Object> self = &object();
  _moveSequence.kill();
  killTweens(animNode);
  animFlag = true;
  _moveSequence = sequence(this)
                      .append(move(self, object().up() * _pullDistance, 0.3).relative().ease(sineOut))
                      .join(turnLocal(animNode, {0, -360, 0}, 0.3).relative().ease(linear))
                      .call(std::move(leaves))
                      .append(move(self, end - glm::vec3(0, 0, 0.5f), 0.4))
                      .join(turnTo(self, glm::quat(glm::radians(SeatedAngles)), 0.4))
                      .join(scale(self, glm::vec3(sizeAtEnd, 1, sizeAtEnd), 0.4))
                      .append(move(self, end, 0.33))
                      .join(turnLocal(animNode, {0, 180, 0}, 0.33).relative());
  return _moveSequence;
}

void Screw::leaveModel() {
  ProfileManager::Instance().setCurLevelEnter("enter");  // a level left untouched costs no event anything
  leavePieces();
  if (_key) _key->RemoveFromScrew();
  _key = nullptr;
  CheckHideOutline();
}

void Screw::MoveScrewToTargetPos(const Ref<Object>& targetNode, const Ref<ScrewBox>& screwBox) {
  isMoving = true;
  Ref<Object> field = ScrewGame::Instance()->levelNode;
  glm::vec3 up = object().up(), head = object().position() + up * 0.05f;
  object().setParent(field.get());
  leaveModel();
  if (auto chips = EffectManager::Instance()->showParticleEffect("ScrewPull", field, head, true))
    chips->setRotation(object().rotation() * glm::angleAxis(glm::radians(-90.0f), glm::vec3(1, 0, 0)));

  flight(targetNode->position(), screwInHoleScale, [this] { CheckParts(); }).call([this, targetNode, screwBox] {
    AudioManager::Instance().playEffectSound(AudioNames::ScrewSet);
    object().setParent(targetNode.get());
    animFlag = false;
    if (screwBox) screwBox->ScrewBoxFullAnim();
    ScrewGame::Instance()->CheckGameOver(0.5f);
  });
}

void Screw::MoveToScrewBox(const Ref<ScrewBox>& screwBox, bool scaleAnim) {
  leaveModel();
  Ref<Object> hole = screwBox->GetHoleTarget(*this);
  isMoving = true;
  object().setParent(ScrewGame::Instance()->levelNode.get());
  SetColor(ScrewColor::None);
  Sequence way = flight(hole->position(), screwInHoleScale, {});
  if (scaleAnim) way.insert(0, scale(animNode, 1, 0.3));
  way.call([this, hole, screwBox] {
    object().setParent(hole.get());
    animFlag = false;
    screwBox->ScrewBoxFullAnim();
  });
}

void Screw::MoveScrewToCacheNode(const Ref<Object>& targetNode, double delay) {
  leaveModel();
  isMoving = true;
  Sequence way = flight(targetNode->position(), screwInCacheScale, [this] { CheckParts(); });
  way.delay(delay).join(scale(animNode, 0, 0.33)).call([this] {
    animFlag = false;
    animNode->setActive(false);
  });
}

void Screw::StopMoveSeq() {
  _moveSequence.kill();
  killTweens(&object());
  animFlag = false;
  animNode->setLocalAngles({0, 0, 0});
  CheckParts();
}

// --- the pieces that it holds ---

void Screw::holdPiece(const Ref<PartInterface>& piece) {
  _pieces.push_back(piece);
  piece->collidingScrews.push_back(this);
}

void Screw::SetPartCube(const Ref<PartCube>& cube) {
  _partCube = cube;
  holdPiece(cube);
}

void Screw::leavePieces() {
  for (const auto& piece : _pieces) {
    if (piece) piece->ScrewRemoved(this);
  }
  if (auto level = ScrewGame::Instance()->GetScrewLevel(); level && size_t(id) < level->graph.countScrews())
    level->graph.removeScrew(id);
}

void Screw::CheckParts() {
  for (const auto& piece : std::vector(_pieces)) {
    if (piece) piece->CheckScrews(false);
  }
}

void Screw::RemoveFromPart() {
  leavePieces();
  CheckParts();
}

void Screw::RestoreRemoveScrew() {
  object().setParent(ScrewGame::Instance()->levelNode.get());  // its piece may go at once
  leavePieces();
  for (const auto& piece : std::vector(_pieces)) {
    if (piece) piece->CheckScrews(true);
  }
}

// --- back into its saved place ---

void Screw::RestoreToDestroyed() {
  RestoreRemoveScrew();
  destroy(&object());
}
void Screw::RestoreToCache() {
  isMoving = true;
  RestoreRemoveScrew();
  ScrewGame::Instance()->extraScrewPanel->AddCachedScrew(*this);
}
void Screw::RestoreToHole(int holeIndex) {
  isMoving = true;
  RestoreRemoveScrew();
  ScrewGame::Instance()->extraScrewPanel->SetHoleScrew(holeIndex, *this);
}
void Screw::RestoreToBox(int boxIndex, int boxHoleIndex) {
  isMoving = true;
  RestoreRemoveScrew();
  ScrewGame::Instance()->screwBoxes.at(size_t(boxIndex))->SetScrew(boxHoleIndex, *this);
  SetColor(ScrewColor::None);
}

void Screw::sitIn(Object& hole, float size) {
  object().setParent(ScrewGame::Instance()->levelNode.get(), false);
  object().setLocalScale({size, 1, size});
  object().setPosition(hole.position());
  object().setRotation(glm::quat(glm::radians(SeatedAngles)));
  object().setParent(&hole);
}

// --- looks ---

void Screw::SetColor(ScrewColor newColor) {
  color = newColor;
  if (newColor == ScrewColor::None) return;  // it keeps its looks
  _originalColor = newColor;
  vo->color = newColor;
  const auto& colours = ScrewGame::Instance()->colorAssigner->allColors;
  if (size_t(newColor) >= colours.size()) return;
  const Colour head = colours[size_t(newColor)];
  constexpr float Cross = 0.62f;
  meshRenderer->setColours({head, {head.r * Cross, head.g * Cross, head.b * Cross, 1}, Colour::fromText("#c4cade")});
}

void Screw::ShowOutline() {
  meshRenderer->setOwn("_Outline", 4);
  _outline = true;
}
void Screw::HideOutline() {
  meshRenderer->setOwn("_Outline", 0);
  _outline = false;
}

void Screw::AddKey() { _key = ElementKey::CreateKey(*this); }

Ref<Body> Screw::rigidbody() {
  if (!_rigidbody) {
    Object& joint = world().create("Joint", &object());
    joint.setLocalPosition({0, 0.005f, 0});
    joint.setLayer(object().layer());
    _rigidbody = &joint.add<Body>();
  }
  return _rigidbody;
}

// --- numbers for developers ---

void AnalysisScript::onShowHideAnalysis() {
  if (_textRoot) _textRoot->setActive(ScrewGame::isUseAnalysis);
}

void AnalysisScript::start() {
  onShowHideAnalysis();
  if (_idText && parentScrew) _idText->setText(std::to_string(parentScrew->id));
  refreshText(0);
}

void AnalysisScript::refreshText(int value) {
  if (!ScrewGame::isUseAnalysis || !_text) return;
  if (value == 0 && parentScrew && parentScrew->vo) value = parentScrew->vo->OutDegree;
  _text->setText(value == 0 ? "" : std::to_string(value));
}
