/*
 * Shows a screw from its place in the model to its seat, and asks the level in play what the screw
 * may do. A tap goes through the rules, then through a sweep against the pieces that could bar it,
 * and ends either in a knock or in a move handed to the game. flyTo builds the flight and land
 * ends it; both go through leaveModel, which works only once. The object itself carries place and
 * collider, while animNode below it carries the mesh, the wiggle and the shrinking. The pieces in
 * _pieces are held from start until CheckParts lets go of them.
 */
#include "puzzle/screw.h"

#include "assets/res_manager.h"
#include "engine/drawing/shapes.h"
#include "engine/object/world.h"
#include "engine/text/label.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/logging.h"
#include "profile/profile_manager.h"
#include "puzzle/color_assigner.h"
#include "puzzle/element_key.h"
#include "puzzle/part.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "rules/level_times.h"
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

/// All screws of a length and colour share a mesh; in a model, one with a washer.
std::shared_ptr<const Mesh> meshOf(float length, ScrewColor color, bool hasWasher) {
  static std::map<std::tuple<int, ScrewColor, bool>, std::shared_ptr<const Mesh>> meshes;
  // The key counts whole hundredths: lengths 0.221 and 0.224 both give 22 and share the mesh of
  // whichever was asked for first.
  auto& known = meshes[{int(length * 100), color, hasWasher}];
  if (known) return known;
  Mesh mesh = screwMesh(length, color);
  if (hasWasher) addWasher(mesh);
  return known = std::make_shared<Mesh>(std::move(mesh));
}

/// To a place beside a seat that may be moving itself.
Tween moveBeside(const Ref<Object>& object, const Ref<Object>& seat, glm::vec3 offset, double seconds) {
  // Filled at the first step and not when the tween is built, because earlier steps of the same
  // sequence still move the object. The seat is read anew at each step: halfway from x 0 to a seat
  // at x 2 the object is at 1, and if the seat has gone on to 4 by then, at 2.
  auto start = std::make_shared<std::optional<glm::vec3>>();
  return tweenValue(0, 1, seconds,
                    [=](double share) {
                      if (!*start) *start = object->position();
                      if (seat) object->setPosition(glm::mix(**start, seat->position() + offset, float(share)));
                    })
      .owner(object);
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
  // An "anim" child that is already there is reused with its renderer; otherwise both are made.
  // The red mesh is a placeholder until SetColor picks the real one.
  animNode = object().find("anim");
  if (!animNode) animNode = &world().create("anim", &object());
  meshRenderer = animNode->get<MeshRenderer>();
  if (!meshRenderer) meshRenderer = &animNode->add<MeshRenderer>();
  meshRenderer->setMesh(meshOf(length, ScrewColor::Red, true));
  meshRenderer->setOwn("_Gloss", 1);
  meshRenderer->setOwn("_Metal", 0.6f);
  // It sits on the object and not on animNode, so a screw that wiggles or is drawn small keeps its
  // full touch area.
  object().add<BoxCollider>().set({0, 0.03f, 0}, {0.4f, 0.25f, 0.4f});  // what a finger hits
}

void Screw::start() {
  if (const Object* parent = object().parent()) {
    // The part it hangs under is held before those named in also, because OnClicked and letsSwing
    // take the front of _pieces for its own. The other names are looked up from the parent's
    // parent, and a name without a Part is skipped.
    if (Part* part = parent->get<Part>()) holdPiece(part);
    for (const std::string& name : also) {
      const Ref<Object> carrier = parent->parent() ? parent->parent()->find(name) : nullptr;
      if (Part* part = carrier ? carrier->get<Part>() : nullptr) holdPiece(part);
    }
  }
  if (length > LongScrew) _pullDistance = 0.45f;
  onShowHideAnalysis();
  EventManager::Instance().AddListener(EventKeys::DoScrewOut, this, &Screw::onDoScrewOut);
  EventManager::Instance().AddListener(EventKeys::DebugShowHideAnalysis, this, &Screw::onShowHideAnalysis);
}

/// Players never pay for the numbers: they are made when a developer first asks.
void Screw::onShowHideAnalysis() {
  if (Analysis) return Analysis->onShowHideAnalysis();
  if (!ScrewGame::isUseAnalysis) return;
  auto numbers = ResManager::Instance()->LoadScrewCommonPrefab("AnalysisRelease");
  if (numbers) Analysis = instantiate(*numbers, &object()).get<AnalysisScript>();
  if (Analysis) Analysis->parentScrew = this;
}

void Screw::onDoScrewOut(const DoScrewOut& wish) {
  if (wish.id == id) OnClickScrew();
}

// --- what the level in play says of it ---

const ScrewPreferenceVo& Screw::vo() const {
  static const ScrewPreferenceVo unknown;  // while the level is being set up
  auto game = ScrewGame::Instance();
  // A negative id turns into a huge size_t and fails the same comparison as one past the end, so
  // both give the unknown record.
  return game && size_t(id) < game->play().state().screws.size() ? game->play().state().screws[size_t(id)] : unknown;
}

ScrewColor Screw::color() const {
  const ScrewPreferenceVo& known = vo();
  bool isInBox = known.status == eScrewStatus::Box || known.status == eScrewStatus::Used;
  return isInBox ? ScrewColor::None : known.color;
}

// --- a tap ---

void Screw::OnClicked() {
  if (!UIManager::Instance()->canTouchPanel()) return;
  // With a booster chosen, the tap goes to the front piece and the screw stays where it is.
  if (hud().useBoosterType == ItemType::None) return OnClickScrew();
  if (isMoving()) return;  // it waits in the tray and holds nothing that could break
  if (!_pieces.empty() && _pieces.front()) _pieces.front()->ShowBreakPartAnim();
}

void Screw::OnClickScrew() {
  auto game = ScrewGame::Instance();
  // Asked before anything is felt or heard, so a screw that may not be taken gives no sign at all.
  // A DoScrewOut event enters here too, past the panel and booster checks of OnClicked.
  if (!game->play().mayTake(id)) return;
  DeviceHelper::Instance()->mediumVibrate();
  if (BlockedByOther()) {
    BlockMoveAnim();
    return showBlocker();
  }
  // Used up by the next land(), so a flight that no tap began lands without the sound.
  _landsAloud = true;
  AudioManager::Instance().playEffectSound(AudioNames::PullScrew);
  glm::vec3 head = object().position() + object().up() * 0.05f;
  if (auto chips = EffectManager::Instance()->showParticleEffect("ScrewPull", game->levelNode, head, true))
    chips->setRotation(object().rotation() * glm::angleAxis(glm::radians(-90.0f), glm::vec3(1, 0, 0)));
  game->take(*this);
}

float Screw::GetScrewOutLength() const {
  auto game = ScrewGame::Instance();
  auto level = game ? game->GetScrewLevel() : nullptr;
  // Only the part below the cap has to come out, measured in the scale of the level, or in scale 1
  // while there is no level.
  return (length - ScrewPlace::CapLength) * (level ? level->GetLevelScale() : 1);
}

ScrewPlace Screw::place() const {
  ScrewPlace place;
  place.position = object().position();
  place.rotation = object().rotation();
  place.scale = object().worldScale();
  place.length = length;
  // Dividing the scaled way by the unscaled one gives the level's scale back. The length must
  // differ from CapLength, or this divides by zero.
  place.levelScale = GetScrewOutLength() / (length - ScrewPlace::CapLength);
  for (const auto& piece : _pieces) {
    if (piece && piece->index >= 0) place.pieces.push_back(piece->index);
  }
  return place;
}

bool Screw::isOwn(const Object& piece) const {
  return std::ranges::any_of(_pieces, [&](auto& own) { return own && &own->object() == &piece; });
}

/// A piece that swings on its last screw may lay a screw bare. It never bars another one: two could bar each other.
bool Screw::BlockedByOther() {
  ScrewPlace at = place();
  _blocker = nullptr;
  // The graph names the pieces that may bar this screw, and the sweeps then test where those
  // pieces are now. Both have to agree, so a piece that has merely swung into the way is passed
  // over.
  const std::vector<int> barring = ScrewGame::Instance()->play().graph().GetPartsBlockScrew(id);
  auto blocks = [&](Object& piece) {
    const auto* part = piece.get<PartInterface>();
    if (!part || !std::ranges::count(barring, part->index)) return false;
    // Kept for showBlocker, which runs after this and has no other way to know the piece.
    _blocker = &piece;
    return true;
  };
  const char* when = nullptr;
  // The first sweep has no distance and finds a piece that already overlaps the screw; the second
  // follows the whole way out along its axis. They differ only in what is logged.
  if (sweepMeets(at.block(), {}, blockingLayers(), blocks)) {
    when = "[Box] Blocked initially by ";
  } else if (sweepMeets(at.block(), at.up() * GetScrewOutLength(), blockingLayers(), blocks)) {
    when = "[Box] Blocked on move by ";
  }
  if (!when) return false;
  Logging::Log(when + _blocker->name);
  DeviceHelper::Instance()->lightVibrate();
  return true;
}

void Screw::BlockMoveAnim() {
  struct Step {
    float height, tilt;
    double seconds;
  };
  // Heights and tilts are targets in animNode's own space, and the last step brings both back to
  // zero after 0.296 seconds in all. A long screw moves 1.2 times as far, so its first step rises
  // to 0.096, but it tilts no more than a short one.
  constexpr Step Steps[] = {
      {0.08f, 6, 0.016}, {-0.08f, -16, 0.05}, {0.02f, 11, 0.07}, {-0.01f, -5, 0.08}, {0, 0, 0.08}};
  const float size = length > LongScrew ? 1.2f : 1;
  // A second tap during the wiggle starts it afresh, so two never pull at the same node.
  killTweens(animNode);
  Sequence wiggle = sequence(animNode);
  for (const Step& step : Steps) {
    wiggle.append(moveLocalY(animNode, step.height * size, step.seconds));
    wiggle.join(turnLocal(animNode, {0, 0, step.tilt}, step.seconds));
  }
}

void Screw::showBlocker() {
  constexpr float Knock = 0.8f;
  AudioManager::Instance().playEffectSound(AudioNames::BLOCK_PLACE, Knock);
  EffectManager::Instance()->showParticleEffect("ScrewBlocked", ScrewGame::Instance()->levelNode,
                                                object().position() + object().up() * 0.1f, true);
  if (auto* piece = _blocker ? _blocker->get<PartInterface>() : nullptr) piece->BlockedAnim();
}

bool Screw::CheckBlockWithOffset(float percent, std::string& collideName) {
  ScrewPlace at = place();
  collideName.clear();
  return sweepMeets(at.block(), at.up() * GetScrewOutLength() * percent, blockingLayers(), [&](Object& piece) {
    // Every piece but its own counts here, whatever the graph says, unlike in BlockedByOther. A
    // percent of 1 is the whole way out, and collideName stays empty when nothing is met.
    if (isOwn(piece)) return false;
    collideName = piece.name;
    return true;
  });
}

std::string Screw::CheckBlockCritical() {
  std::string shorter, longer;
  // With a tolerance of 0.02 the two ways are 0.98 and 1.02 of the full one. A piece met only by
  // the longer one is named; met by both or by neither, the answer is empty.
  bool same = CheckBlockWithOffset(1 - tolerance, shorter) == CheckBlockWithOffset(1 + tolerance, longer);
  return same ? "" : longer;
}

// --- flights ---

/// Out along its axis while it turns, over to its place, and in.
void Screw::flyTo(const Ref<Object>& seat, float sizeThere, bool hides, double delay) {
  Ref<Object> self = &object();
  _moveSequence.kill();
  killTweens(animNode);
  animNode->setLocalAngles({0, 0, 0});  // it may have been knocked askew
  // _seat is set only between flyTo and the landing. If it is set here, the sequence just killed
  // may not have reached its CheckParts, so the pieces are let go now; if it had, the list is
  // empty and nothing happens.
  if (_seat) CheckParts();              // called off on its way, it is out already
  leaveModel();
  _seat = seat, _sizeThere = sizeThere, _hides = hides;
  // From here on it no longer follows the piece it was parented to, which may fall when let go.
  object().setParent(ScrewGame::Instance()->levelNode.get());

  // The pieces are let go only after the pull, when the screw is out of them. It then heads for a
  // point 0.5 off the seat in z, turning and taking its new width on the way, and goes straight in
  // from there. The two turns of 360 degrees cancel out. The sequence does not seat the screw:
  // land() has to follow, which parents it and clears _seat.
  _moveSequence =
      sequence(this)
          .append(move(self, object().up() * _pullDistance, LevelTimes::PullOut).relative().ease(sineOut))
          .join(turnLocal(animNode, {0, -360, 0}, LevelTimes::PullOut).relative().ease(linear))
          .call([this] { CheckParts(); })
          .append(moveBeside(self, seat, {0, 0, -0.5f}, LevelTimes::Over))
          .join(turnTo(self, glm::quat(glm::radians(SeatedAngles)), LevelTimes::Over))
          .join(scale(self, glm::vec3(sizeThere, 1, sizeThere), LevelTimes::Over))
          .append(moveBeside(self, seat, {0, 0, 0}, LevelTimes::In))
          .join(turnLocal(animNode, {0, 360, 0}, LevelTimes::In).relative())  // what is cut into it stands upright
          .delay(delay);
  if (hides) _moveSequence.join(scale(animNode, 0, LevelTimes::In));
  // sitIn left a hidden screw inactive at scale 0, so it has to be switched on and grows back to 1
  // during the pull.
  if (!animNode->isActive()) {  // it comes out of the side box
    animNode->setActive(true);
    _moveSequence.insert(0, scale(animNode, 1, LevelTimes::PullOut));
  }
}

void Screw::land() {
  // No flight, nothing to land: a second call does nothing.
  if (!_seat) return;
  _moveSequence.kill();
  killTweens(animNode);
  const bool isSeen = !_hides;
  sitIn(_seat, _sizeThere, _hides);
  // The sound is for hidden screws as well; the particles and the give of the box are for visible
  // ones only.
  if (std::exchange(_landsAloud, false)) AudioManager::Instance().playEffectSound(AudioNames::ScrewSet);
  if (!isSeen) return;
  EffectManager::Instance()->showParticleEffect("ScrewSeat", ScrewGame::Instance()->levelNode, object().position(),
                                                true);
  // Found through the parents, so this has to come after sitIn has put the screw under its seat.
  if (auto* box = object().getInParents<ScrewBox>()) box->feelLanding();
}

void Screw::sitIn(const Ref<Object>& seat, float sizeThere, bool hides) {
  leaveModel();
  object().setParent(ScrewGame::Instance()->levelNode.get(), false);
  // The size is set while the screw is under levelNode, the same parent under which flyTo scales
  // it, and only then does it go under the seat. Flown or put there, it gets the same size.
  object().setLocalScale({sizeThere, 1, sizeThere});
  object().setPosition(seat->position());
  object().setRotation(glm::quat(glm::radians(SeatedAngles)));
  object().setParent(seat.get());
  animNode->setLocalAngles({0, 0, 0});
  animNode->setLocalScale(hides ? 0.0f : 1.0f);
  animNode->setActive(!hides);
  // Has to stay last: land() passes _seat itself by reference, so clearing it earlier would empty
  // seat as well.
  _seat = nullptr;
}

/// Once, however far it flies on. No finger means it any more, and it needs no washer.
void Screw::leaveModel() {
  // The flag drops before SetColor is called below, which reads it to choose the mesh without a
  // washer. The pieces are only told that the screw has left; they stay in _pieces until
  // CheckParts.
  if (!std::exchange(_inModel, false)) return;
  object().setLayer(0);
  // Undoes the smaller size that fitUnderPieces may have given it.
  animNode->setLocalScale(1);
  SetColor(_originalColor);
  for (const auto& piece : _pieces) {
    if (piece) piece->ScrewRemoved(this);
  }
  if (_key) _key->RemoveFromScrew();
  _key = nullptr;
  CheckHideOutline();
}

// --- the pieces that it holds ---

void Screw::holdPiece(const Ref<PartInterface>& piece) {
  // The list and the count kept by the piece go together, so pieces are added only here. Nothing
  // filters duplicates: a piece given twice counts twice.
  _pieces.push_back(piece);
  piece->heldByOneMore();
}

bool Screw::letsSwing(const PartInterface& piece) const {
  const LevelGraph& graph = ScrewGame::Instance()->play().graph();
  const bool isOwn = !_pieces.empty() && _pieces.front().get() == &piece;
  // Another piece with a single holder hangs on this screw alone, and then the screw must stay
  // firm. If that piece has two holders, it does not stand in the way of swinging.
  const bool bindsAnother = std::ranges::any_of(_pieces, [&](const Ref<PartInterface>& other) {
    return other && other.get() != &piece && graph.holders(other->index).size() == 1;
  });
  return !isFirm && isOwn && !bindsAnother && graph.GetPartsBlockScrew(id).empty();
}

void Screw::SetPartCube(const Ref<PartCube>& cube) {
  _partCube = cube;
  holdPiece(cube);
}

void Screw::CheckParts(bool atOnce) {
  // The list is emptied before the first piece is asked, so a later call, or one that comes back
  // during the loop, finds nothing to let go of.
  for (const auto& piece : std::exchange(_pieces, {})) {
    if (piece) piece->CheckScrews(atOnce);
  }
}

// --- looks ---

void Screw::SetColor(ScrewColor newColor) {
  if (newColor == ScrewColor::None) return;  // it keeps its looks
  // Remembered even if the palette has no such colour, in which case the mesh and colours stay as
  // they were.
  _originalColor = newColor;
  const auto& colours = ScrewGame::Instance()->colorAssigner->allColors;
  if (size_t(newColor) >= colours.size()) return;
  meshRenderer->setMesh(meshOf(length, newColor, _inModel));
  const Colour head = colours[size_t(newColor)];
  constexpr float Cross = 0.62f;
  // The second colour is the head's at 62 percent, so a channel of 0.5 becomes 0.31; the last
  // three are the same for all screws.
  meshRenderer->setColours({head,
                            {head.r * Cross, head.g * Cross, head.b * Cross, 1},
                            Colour::fromText("#c4cade"),
                            Colour::fromText("#fff3d6"),
                            Colour::fromText("#4a3a5e")});
}

void Screw::ShowOutline() {
  meshRenderer->setOwn("_Outline", 4);
  _outline = true;
}
void Screw::HideOutline() {
  meshRenderer->setOwn("_Outline", 0);
  _outline = false;
}

void Screw::fitUnderPieces() {
  constexpr float Small = 0.5f;
  auto level = ScrewGame::Instance()->GetScrewLevel();
  if (!level) return;
  for (const Ref<Screw>& screw : level->GetScrewList()) {
    // Screws that have left the model are skipped, because flights and seats set the scale of
    // their animNode; a hidden one would reappear.
    if (!screw || !screw->_inModel) continue;
    auto covers = [&](Object& piece) {
      const auto* part = piece.get<PartInterface>();
      return part && !part->showsWhatIsUnder() && !screw->isOwn(piece);
    };
    // A box without size tests a single point, at cap height above the screw's origin. Pieces that
    // show what is under them, and its own, do not cover it.
    const OrientedBox top{screw->object().toWorld({0, ScrewPlace::CapLength, 0}), glm::vec3(0)};
    screw->animNode->setLocalScale(sweepMeets(top, {}, blockingLayers(), covers) ? Small : 1);
  }
}

void Screw::AddKey() { _key = ElementKey::CreateKey(*this); }

Ref<Body> Screw::rigidbody() {
  // Made at the first request, with the layer that the screw has at that moment. The joint is a
  // sibling of animNode, so the wiggle does not shake what hangs on it.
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
  // Zero means "look it up", and a looked-up zero shows as no text. Since update passes 0, any
  // other value handed in stays only until the next update.
  if (value == 0 && parentScrew) value = parentScrew->vo().OutDegree;
  _text->setText(value == 0 ? "" : std::to_string(value));
}
