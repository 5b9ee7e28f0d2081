/*
 * Turns a loaded model into a playable toy and keeps its screws, pieces and scale in line with the
 * play that `ScrewGame` holds. Creation numbers the screws; then `setUp`, spread over several
 * steps, gathers the pieces, fits the toy to the screen, binds cubes, measures the graph and looks
 * for a save. The resulting play goes to `ScrewGame::beginPlay`, which calls back into `showPlay`,
 * and keys and merge pieces are dealt out last. A screw's id is its place in `_screwList`, so that
 * list keeps its order and length, with null entries for destroyed screws, while `_parts` shrinks
 * as pieces go.
 */
#include "puzzle/screw_level.h"

#include <cmath>
#include <limits>

#include "activities/collect/collect_activity.h"
#include "activities/merge/merge_activity.h"
#include "analytics/log_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/files/files.h"
#include "engine/window/screen.h"
#include "foundation/event_params.h"
#include "foundation/util.h"
#include "puzzle/color_assigner.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/leave_level.h"
#include "puzzle/rotate_object.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "rules/dda.h"

void ScrewLevel::createLevelAsync(const TableLevelItem& levelItem, const Ref<Object>& parent,
                                  std::function<void(Ref<ScrewLevel>)> callback) {
  // The callback gets null when the model could not be read, when the parent has gone meanwhile,
  // or when the model carries no `ScrewLevel`. The name is captured by value, since the row may
  // not outlive the loading.
  ResManager::Instance()->LoadLevelPrefabAsync(
      levelItem, [name = levelItem.prefabName, parent, callback](ResManager::TemplatePointer model) {
        auto* level = model && parent ? instantiate(*model, parent.get()).get<ScrewLevel>() : nullptr;
        if (level) level->levelName = name;
        callback(level);
      });
}

void ScrewLevel::created() {
  // The id equals the index in `_screwList`, which the rules' state and the happenings rely on.
  // The model's own names are overwritten with `screw_0`, `screw_1` and so on, by which
  // `GetScrewByName` finds them.
  for (Screw* screw : object().allBelow<Screw>(true)) {
    screw->id = int(_screwList.size());
    screw->object().name = format("screw_{0}", screw->id);
    _screwList.push_back(screw);
  }
}

void ScrewLevel::start() { run(this, setUp()); }
void ScrewLevel::update() { _touch.update(); }

void ScrewLevel::destroyed() {
  // Either singleton may be gone already when the world is torn down, so both are checked.
  auto resources = ResManager::Instance();
  auto game = ScrewGame::Instance();
  // The same level may have been started again; its bundle is the new model's then.
  bool again = game && game->GetScrewLevel() && game->GetScrewLevel()->levelName == levelName &&
               game->GetScrewLevel().get() != this;
  if (resources && !again) resources->UnloadLevelAssetBundle(levelName);
}

// --- setting up, step by step ---

Routine ScrewLevel::setUp() {
  // The scale without the player's zoom. `AdaptScale` and the fitting change it, and
  // `onScaleChanged` multiplies it.
  _originScale = object().localScale();
  _rotateObject = object().getBelow<RotateObject>(true);
  for (PartInterface* part : object().allBelow<PartInterface>(true)) {
    bool isCube = dynamic_cast<PartCube*>(part);
    ++(isCube ? _partCubeTotal : _partTotal);
    // Given once and kept: when a piece is removed, the others move up in `_parts` but keep their
    // index.
    part->index = int(_parts.size());
    _parts.push_back(part);
  }
  if (_rotateObject) _rotateObject->InitAutoAlignCenter();
  EventManager::Instance().AddListener(EventKeys::ScrollScaleChange, this, &ScrewLevel::onScaleChanged);
  // First the general scale for the screen's shape, then the fitting, which measures the toy at
  // that scale.
  AdaptScale();
  fitBetweenHolesAndTools();
  co_await nextStep();
  co_await nextStep();
  // Looks for overlaps, so it has to follow the scaling and raising of the toy.
  BindScrewAndCube();
  co_await nextStep();
  co_await nextStep();

  auto game = ScrewGame::Instance();
  LevelSetting level = setting();
  SaveManager& saves = SaveManager::Instance();
  const std::optional<LevelState> earlier = saves.takeFromOtherToy(level);
  // Asked before the save is checked, to tell "there was a save, but it doesn't fit" from "there
  // was none".
  const bool waited = saves.isWaiting();
  std::optional<LevelState> saved = saves.CheckRecoverLevelValid(level);
  // A waiting save that doesn't fit sends the player home instead of silently starting anew; on
  // level 1 the play simply begins afresh. The game forgets this toy before the level is left.
  if (waited && !saved && level.level > 1) {
    game->ResetScrewLevel();
    leaveLevel(LevelEnd::NotRestored);
    co_return;
  }
  LevelPlay play = game->colorAssigner->begin(std::move(level), std::move(saved));
  // Has to come before `beginPlay`, which takes the play away and shows its state at once.
  if (earlier) play.takeOver(*earlier);
  game->beginPlay(std::move(play));
  EventManager::Instance().TriggerEvent(EventKeys::ScrewBoxUp);
  // Both steps read the state of the running play and so follow `beginPlay`.
  InitCollectActivity(game->play().setting().row.collect_keys);
  InitMergeCollect();
  if (earlier) {
    // Written after keys and merge pieces have been dealt out, so that the save holds them too.
    saves.write();
    game->CheckGuide();
  }
  // Stays unset when the routine has left early for an unusable save.
  StartFinished = true;
}

/// Of the level that lies ready, with this toy.
LevelSetting ScrewLevel::setting() const {
  // Works on a copy: the row and the board come from `clearField`, the graph and the boxes are
  // added here.
  LevelSetting level = ScrewGame::Instance()->play().setting();
  const TableDiffcultConfig& table = TableManager::GetTableDiffcultConfig(level.row.difficult_config_ref);
  level.graph = measureGraph();
  // The boxes depend on how often the player has failed this level, so the same row can give
  // different ones at another try.
  level.boxes = DDA::Apply(level.row, LogManager::Instance().GetValidCurLevelFailTimes());
  level.boxesAfterRevive = table.reviveDic;
  level.boxesUsually = table.dic;
  return level;
}

// --- the level in play ---

void ScrewLevel::showPlay() {
  auto game = ScrewGame::Instance();
  const LevelState& level = game->play().state();
  for (const Ref<Screw>& screw : _screwList) {
    // Each screw gets its colour, whatever its state; the loops below then seat those that lie in
    // the tray or in a box.
    screw->SetColor(level.screws[size_t(screw->id)].color);
    if (level.stateOf(screw->id) == ScrewState::InCache)
      screw->sitIn(game->extraScrewPanel->cacheNode, Screw::screwInCacheScale, true);
  }
  for (size_t hole = 0; hole < level.holes.size(); ++hole) {
    // A negative entry is an empty hole.
    if (int id = level.holes[hole]; id >= 0)
      _screwList[size_t(id)]->sitIn(game->extraScrewPanel->holes[hole], Screw::screwInHoleScale);
  }
  for (size_t slot = 0; slot < level.boxes.size(); ++slot) {
    const std::vector<int>& screws = level.boxes[slot].boxScrews;
    for (size_t i = 0; i < screws.size(); ++i)
      _screwList[size_t(screws[i])]->sitIn(game->screwBoxes[slot]->holesPos[i], Screw::screwInBoxScale);
  }
  for (const Ref<Screw>& screw : std::vector(_screwList)) {
    // Free screws still hold their pieces. The others let go here, after all have been seated, and
    // those that left with a closed box are destroyed as well.
    if (level.screws[size_t(screw->id)].status == eScrewStatus::Free) continue;
    const bool isGone = level.stateOf(screw->id) == ScrewState::Removed;
    if (isGone) screw->object().setParent(game->levelNode.get());  // its piece may go first
    screw->CheckParts(true);
    if (isGone) destroy(&screw->object());
  }
  Screw::fitUnderPieces();
}

void ScrewLevel::breakPiece(int index) {
  // Searched by `index`, since the place in the list shifts when pieces are removed. The piece is
  // held by a `Ref` of its own, because breaking it may take its entry out of `_parts`.
  auto piece = std::ranges::find_if(_parts, [&](const auto& part) { return part && part->index == index; });
  if (piece != _parts.end()) Ref<PartInterface>(*piece)->PartBreak();
}

int ScrewLevel::getTotalReviveNum() const { return ScrewGame::Instance()->play().state().revives; }

/// Wide screens show the model a little larger, tall ones a little smaller.
void ScrewLevel::AdaptScale() {
  if (!applyDefaultScale) return;
  constexpr float Wide = 16.0f / 9, Usual = 2.164251f, Tall = 2.4f;
  float ratio = 1 / screen().aspect(), factor = 1;
  // Between the three ratios the factor runs in straight lines. At about 1.97, halfway from `Wide`
  // to `Usual`, it is halfway from `MaxAdaptScale` to 1; at `Usual` it is 1, and at `Tall` it
  // reaches `MinAdaptScale`.
  if (ratio < Wide) {
    factor = MaxAdaptScale;
  } else if (ratio < Usual) {
    factor = 1 + (ratio - Usual) * (MaxAdaptScale - 1) / (Wide - Usual);
  } else {
    factor = 1 + (ratio - Usual) * (MinAdaptScale - 1) / (Tall - Usual);
  }
  _originScale *= factor;
  object().setLocalScale(_originScale);
}

/// On tablets, and where the device covers part of its screen, the tallest toys would reach below the tools.
void ScrewLevel::fitBetweenHolesAndTools() {
  const Camera* camera = Camera::ofScene();
  if (!camera || !_rotateObject) return;
  constexpr float Heads = 0.03f;  // of screws, which stand out a little
  // The limits start the wrong way round, so that the first piece with a mesh sets both.
  float low = std::numeric_limits<float>::max(), high = std::numeric_limits<float>::lowest();
  for (const auto& part : _parts) {
    auto* renderer = part->object().getBelow<MeshRenderer>(true);
    if (!renderer || !renderer->mesh()) continue;
    const Bounds box = renderer->mesh()->bounds.placed(renderer->object().worldMatrix());
    // Both depths are tried, because in perspective either the near or the far side may reach
    // further on the screen.
    for (float depth : {box.min.z, box.max.z}) {
      low = std::min(low, camera->toScreen({box.centre().x, box.min.y, depth}).y);
      high = std::max(high, camera->toScreen({box.centre().x, box.max.y, depth}).y);
    }
  }
  const auto [tools, holes] = ScrewGame::Instance()->roomForToy();
  // Room of 900 points for a toy of 1000 gives 0.9 - 0.03 = 0.87. The check below gives up as soon
  // as the room is at least the toy's height, so this only ever shrinks.
  const float share = (holes - tools) / (high - low) - Heads;
  if (share >= 1 - Heads) return;
  const auto pivot = [&] { return _rotateObject->object().position(); };
  // How far the toy's middle lies from its pivot on the screen. Taken before the shrinking, it has
  // to be multiplied by `share` afterwards.
  const float middle = (low + high) / 2 - camera->toScreen(pivot()).y;
  _originScale *= share;
  object().setLocalScale(_originScale);
  // `unit` is what one world unit upwards at the pivot measures on the screen, which turns points
  // back into world units.
  const float at = camera->toScreen(pivot()).y, unit = camera->toScreen(pivot() + glm::vec3(0, 1, 0)).y - at;
  // With tools at 200 and holes at 1100 the middle should lie at 650. A pivot at 600, an offset of
  // 20 and a share of 0.87 leave 650 - 600 - 17.4 = 32.6 points; at 100 points per unit the toy
  // rises by 0.326.
  _rotateObject->raise(((tools + holes) / 2 - at - middle * share) / unit);
}

void ScrewLevel::BindScrewAndCube() {
  if (levelType != LevelType::Cube) return;
  const LayerMask cubes = layerMask(layerNamed("PartCube"));
  for (const Ref<Screw>& screw : _screwList) {
    // The screw's detector finds the cubes it touches. `also` names further ones, looked up below
    // the screw's parent; a name that leads to no cube is passed over.
    for (Object* met : overlapBox(screw->place().detector(screw->isShort), cubes)) {
      if (auto* cube = met->get<PartCube>()) cube->AddScrew(screw);
    }
    for (const std::string& name : screw->also) {
      const Ref<Object> carrier = screw->object().parent()->find(name);
      if (PartCube* cube = carrier ? carrier->get<PartCube>() : nullptr) screw->holdPiece(cube);
    }
  }
}

LevelGraph ScrewLevel::measureGraph() const {
  std::vector<std::vector<Solid>> pieces;
  for (const auto& part : _parts) {
    // Each part gets an entry, even one without solids, so that the place in `pieces` equals the
    // part's index. This holds as long as no part has been removed, which is why the graph is
    // measured during set-up.
    auto& solids = pieces.emplace_back();
    for (Collider* collider : part->object().allBelow<Collider>()) {
      if (!collider->object().get<PartInterface>()) continue;  // a screw's own
      for (const Solid& solid : collider->solids()) solids.push_back(solid);
    }
  }
  std::vector<ScrewPlace> places;
  // In the order of the ids, because the graph is asked by id below.
  for (const auto& screw : _screwList) places.push_back(screw->place());
  LevelGraph graph = LevelGraph::measure(places, pieces);
  for (const auto& screw : _screwList) {
    // Only reported: the level goes on with the graph as measured.
    if (graph.isSurrounded(screw->id))
      Logging::LogError("The screw: " + screw->object().name + " is surrounded with the part itself!");
  }
  return graph;
}

// --- keys and merge pieces ---

void ScrewLevel::InitCollectActivity(int collect_keys) {
  if (collect_keys < 1 || !CollectActivity::getActivity()) return;
  auto game = ScrewGame::Instance();
  // Keys are dealt out only in a fresh play; a continued one has them in its state.
  if (!game->play().isContinued()) {
    // About half of the keys hang on screws that are hard to reach.
    std::vector<int> outer, deep;
    for (const ScrewPreferenceVo& vo : game->play().state().screws) (vo.OutDegree == 1 ? outer : deep).push_back(vo.id);
    // The deep half is rounded up, and what it can't fill goes to the outer screws. Five keys with
    // 8 deep screws make 3 deep and 2 outer; with a single deep screw they make 1 and 4.
    int half = collect_keys - collect_keys / 2, countDeep = std::min(half, int(deep.size()));
    int countOuter = half > int(deep.size()) ? collect_keys - int(deep.size()) : collect_keys / 2;
    // Over a face they hang only where there is no other place.
    auto pick = [&](std::vector<int> screws, int count) {
      Util::ShuffleList(screws);
      // After the shuffle, screws that are not above a face move to the front, and the cut below
      // keeps the front. If there are fewer screws than asked for, all are taken.
      std::ranges::partition(screws, [&](int id) { return !_screwList[size_t(id)]->isAboveFace; });
      screws.resize(std::min(screws.size(), size_t(count)));
      return screws;
    };
    // Deep screws come first, so the cut for gathered keys takes outer ones away first: of 3 deep
    // and 2 outer, with 2 gathered, the 3 deep remain.
    std::vector<int> withKey = pick(deep, countDeep);
    std::ranges::copy(pick(outer, countOuter), std::back_inserter(withKey));
    // Keys that were gathered with the level's former toy don't hang here again.
    withKey.resize(size_t(std::max(0, int(withKey.size()) - game->play().state().collect)));
    game->hangKeys(withKey);
  }
  for (int id : game->play().state().key) {
    // A screw with a key may be gone already.
    if (_screwList[size_t(id)]) _screwList[size_t(id)]->AddKey();
  }
  hud().SetKeyCount(game->play().state().collect);
  hud().keyNode->setActive(true);
}

void ScrewLevel::InitMergeCollect() {
  auto game = ScrewGame::Instance();
  if (game->play().isContinued()) {
    if (!MergeActivity::getActivity()) return game->hideMergePieces({});  // the event has ended since
    // This play was begun without merge pieces and stays so, even if the event runs by now.
    if (!game->play().state().merge) return;
    hud().RecoverMerge();
    for (const auto& box : game->screwBoxes) {
      box->CheckMergePiece();
      box->OnShowMergeAnim();
    }
    return;
  }
  constexpr int FirstBox = 3;
  auto merge = MergeActivity::getActivity();
  if (!merge || !merge->isStart()) return;
  std::vector<int> pieces = merge->board().piecesOfLevel(game->play().setting().row.difficult != 0);
  // With 60 screws there are 10 places, and there can't be more pieces than places.
  int places = getScrewTotal() / 6;
  const size_t gathered = std::min(pieces.size(), game->play().state().mergeCollect.size());  // with a former toy
  pieces.erase(pieces.begin(), pieces.begin() + std::ptrdiff_t(gathered));
  pieces.resize(std::min(pieces.size(), size_t(places)));
  // Nothing to hide and nothing gathered means no merge display at all. With gathered pieces it
  // goes on, even if the map stays empty.
  if (pieces.empty() && gathered == 0) return;
  std::map<int, int> byBoxNumber;
  std::vector<int> boxes = Util::Pick(places, int(pieces.size()));
  // The picked places are shifted by `FirstBox`: a pick of 4 hides its piece in box 7.
  for (size_t i = 0; i < pieces.size(); ++i) byBoxNumber[boxes[i] + FirstBox] = pieces[i];
  game->hideMergePieces(std::move(byBoxNumber));
  gathered > 0 ? hud().RecoverMerge() : hud().InitShowMerge();
}

// --- what is left ---

bool ScrewLevel::IsGameStarted() const {
  // A recovered level counts as started even before its first new move.
  return SaveManager::Instance().IsRecoverLevel() || ScrewGame::Instance()->play().isStarted();
}

Ref<Screw> ScrewLevel::GetScrewByName(const std::string& screwName) const {
  for (const auto& screw : _screwList) {
    if (screw && screw->object().name == screwName) return screw;
  }
  return nullptr;
}

void ScrewLevel::RemovePart(PartInterface& part) { std::erase(_parts, Ref<PartInterface>(&part)); }

int ScrewLevel::GetBlockLeft() const {
  return int(std::ranges::count_if(_parts, [&](const auto& part) {
    // In a cube level only cubes count as blocks, in the others only parts that are not cubes.
    return part && (dynamic_cast<PartCube*>(part.get()) != nullptr) == (levelType == LevelType::Cube);
  }));
}

// Screws count as gone only when their box has closed; those in the tray or in an open box are
// still left.
int ScrewLevel::GetScrewLeft() const { return getScrewTotal() - ScrewGame::Instance()->curMovedScrewCount(); }

float ScrewLevel::GetAverageOccupiedHoles() const {
  int boxes = getScrewTotal() / ScrewsInBox;
  // With 20 boxes and 30 occupied holes counted, the average is 1.5. A toy with too few screws for
  // one box gives 0 instead of a division by zero.
  return boxes > 0 ? float(ScrewGame::Instance()->play().state().occupiedHoles) / float(boxes) : 0;
}

void ScrewLevel::onScaleChanged(const ScrollScaleChange& change) {
  _curScale = change.value;
  // Starts from `_originScale` each time, so zoom steps don't add up and the fitting to the screen
  // is kept.
  object().setLocalScale(_originScale * _curScale);
}

void ScrewLevel::CheckScrewCritical() {
  if (levelType == LevelType::Cube) return;
  Json edges = Json::object();
  for (const auto& screw : _screwList) {
    // Each screw with a blocker gives one entry, from its name to the blocker's; without entries
    // no file is written.
    if (std::string blocker = screw ? screw->CheckBlockCritical() : ""; !blocker.empty())
      edges[screw->object().name] = blocker;
  }
  if (!edges.empty()) writeFile(dataFolder() + "/output/robot/" + object().name + "_EdgeList.json", writeJson(edges));
}
