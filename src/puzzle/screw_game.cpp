/*
 * Leads a level from the cleared field to its win or loss, while the rules in `_play` decide and
 * the scene only follows. A start or a recovery clears the field and opens the loading screen,
 * whose load callback stores the toy in `_screwLevel`; the toy's own set-up then builds the real
 * play and hands it to `beginPlay`. From then on a move or a passing frame changes `_play` first,
 * and `showHappened` saves it and turns its list of happenings into flights, box motions and
 * screens. A loss can turn back into play through `Revive`, and a purchase can pay for that in
 * advance through a stored flag.
 */
#include "puzzle/screw_game.h"
#include "foundation/event_params.h"

#include "activities/activity_manager.h"
#include "activities/pass/battle_pass_activity.h"
#include "ads/ad_manager.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/drawing/camera.h"
#include "engine/object/world.h"
#include "engine/store/store.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "engine/window/screen.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/happenings.h"
#include "foundation/saved_value.h"
#include "foundation/util.h"
#include "foundation/view_extension_methods.h"
#include "profile/profile_manager.h"
#include "puzzle/booster_anims.h"
#include "puzzle/color_assigner.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/leave_level.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/booster_supple_controller.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screens/game_ui_scroll_bar.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/loading_level_controller.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screw.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_level.h"
#include "puzzle/settle_level.h"
#include "puzzle/skies.h"
#include "shop/offers.h"
#include "shop/product_families.h"
#include "shop/store_popup_controller.h"
#include "shop/store_reward_controller.h"
#include "ui/core/audio_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/core/ui_manager.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/tips.h"

namespace {

constexpr float BoosterPlane = -4;  // where boosters that start at a button enter the scene

/// 1 when a purchase has paid for the next revive. No level keeps it: its order may come before the toy, or at home.
SavedValue<int> paidRevive{"paidRevive"};

/// Where a camera ray crosses the plane at depth z.
std::optional<glm::vec3> crossDepth(glm::vec2 screenPoint, float z) {
  // Gives nothing when there is no camera, when the ray runs parallel to the plane (the division
  // then yields infinity or NaN), or when the plane lies behind the ray's start. With the origin
  // at z -10, a direction z of 0.5 and a plane at -4, the distance is 6 / 0.5 = 12.
  const Camera* camera = Camera::ofScene();
  if (!camera) return {};
  Ray ray = camera->ray(screenPoint);
  float distance = (z - ray.origin.z) / ray.direction.z;
  if (!std::isfinite(distance) || distance < 0) return {};
  return ray.at(distance);
}

}  // namespace

// --- the field ---

void ScrewGame::start() {
  AdaptUI();
  EventManager& events = EventManager::Instance();
  // Packs are heard on the finish event and passes on the success event; both handlers do no more
  // than note down a paid revive.
  events.AddListener(EventKeys::QuestDataChanged, this, &ScrewGame::onQuestDataChanged);
  events.AddListener(EventKeys::OnPurchaseFinish, this, &ScrewGame::onPackBought);
  events.AddListener(EventKeys::OnPurchaseSuccess, this, &ScrewGame::onPassBought);
}

// Both parts of the change are dereferenced for the popup, so a change that lacks either is passed
// over.
void ScrewGame::onQuestDataChanged(const QuestDataChanged& change) {
  if (change.config && change.data) WeeklyQuestTipsController::createAndPopup(*change.config, *change.data);
}

/// The boxes stand where the HUD leaves room for them.
void ScrewGame::AdaptUI() {
  // `ratio` is the inverse of the aspect, so it grows as a phone gets taller. At 2.1 the height is
  // 0.3 - 0.75 * 0.2 = 0.15, and from 2.3 on it stays at 0. Tablets take fixed values and skip
  // this slope.
  bool pad = DeviceHelper::Instance()->IsPad();
  float ratio = 1 / screen().aspect(), height = 0.3f;
  if (pad) {
    levelNode->setLocalScale(0.965f);
    height = 0.41f;
  } else if (ratio > 1.9f) {
    height = 0.3f - 0.75f * (std::min(ratio, 2.3f) - 1.9f);
  }
  ViewExtensionMethods::SetLocalPositionY(*levelNode, height);
  // The HUD's box place is projected to the depth of the anchor, and the difference in y moves the
  // anchor and the tray alike, which keeps the distance between them. If the ray misses, both stay
  // where they are.
  if (auto at = crossDepth(canvasToScreen(hud().boxNode->position()), anchorNode->position().z)) {
    float moved = at->y + (pad ? 0.34f : 0) - anchorNode->position().y;
    for (Object* node : {anchorNode.get(), &extraScrewPanel->object()})
      ViewExtensionMethods::SetPositionY(*node, node->position().y + moved);
  }
  constexpr float HalfTheRow = 3.6f;  // with a little air at its ends, which narrow screens lack
  // The x where the screen's corner meets the anchor's depth serves as half the visible width,
  // which holds for a camera centred on x = 0. A half width of 2.88 gives a scale of 0.8; wider
  // screens stop at 1, so the row is never enlarged.
  if (auto edge = crossDepth({0, 0}, anchorNode->position().z))
    anchorNode->setLocalScale(std::min(1.0f, std::abs(edge->x) / HalfTheRow));
  if (auto at = crossDepth(canvasToScreen(hud().collectNode->position()), uiAnchorNode->position().z))
    uiAnchorNode->setPosition(*at);
}

// The tools lie on the canvas and the holes in the scene, so each edge takes its own way to screen
// points; only then can the two be compared. It needs a scene camera to be there.
std::pair<float, float> ScrewGame::roomForToy() const {
  const Object &holes = *extraScrewPanel->plate, &tools = *hud().bottomNode;
  return {canvasToScreen(tools.toWorld({0, tools.rectangle().max.y, 0})).y,
          Camera::ofScene()->toScreen(holes.toWorld({0, holes.rectangle().min.y, 0})).y};
}

// Tells the rules what the field looks like. The order of `lockedSlots` is that of `screwBoxes`,
// so a slot number in a happening can index the boxes directly. The first box's time scale stands
// for the whole row, which therefore must not be empty.
LevelBoard ScrewGame::board() const {
  LevelBoard board{{},
                   extraScrewPanel->initHoleCount,
                   int(extraScrewPanel->holes.size()),
                   double(screwBoxes.front()->AnimTimeScale)};
  for (const auto& box : screwBoxes) board.lockedSlots.push_back(box->openByAd);
  return board;
}

/// The player's level lies ready, with nothing aimed and nothing held. Its toy is still to come.
void ScrewGame::clearField() {
  object().setActive(true);
  // Play ends before anything is taken away, so that `late` doesn't advance a level whose toy is
  // going.
  endPlay();
  _screwLevel = nullptr;
  LevelSetting next;
  next.level = ProfileManager::Instance().getCurLevel();
  next.row = TableManager::GetLevelInfoItem(next.level);
  next.board = board();
  // This play has a setting but no graph and no boxes yet: `ScrewLevel::setting` copies the
  // setting, adds what it measures on the toy, and `beginPlay` replaces the whole play.
  _play = LevelPlay(std::move(next));
  // At once: a screw that still flies would look for its pieces in a level that has none.
  for (Object* old : std::vector(levelNode->children())) destroyNow(old);
  for (const auto& box : screwBoxes) box->Init();
  extraScrewPanel->Init();
  enableAutoRotate = true;
  hud().refreshLevel();
}

void ScrewGame::openLoading(bool showLoading, Action loaded, Action closed) {
  LoadingLevelController::createAndPopup(
      showLoading, _play.setting().row,
      [this, loaded](LoadingLevelController& loading) {
        // The loading screen is held by a `Ref` and checked before each use, as it may be gone
        // when the model arrives. A null level means that the model failed; if `tryAgain` returns
        // true, this callback ends without touching the field.
        ScrewLevel::createLevelAsync(_play.setting().row, levelNode,
                                     [this, loaded, loading = Ref(&loading)](Ref<ScrewLevel> level) {
                                       if (!level) {
                                         if (loading && loading->tryAgain()) return;
                                         // A model that can't be read must not leave the player before an endless
                                         // loading screen.
                                         leaveLevel(LevelEnd::GivenUp);
                                         if (loading) loading->Close();
                                         return;
                                       }
                                       // Must be stored before the toy's set-up gets as far as
                                       // `beginPlay`, which calls `showPlay` through it.
                                       _screwLevel = level;
                                       if (loading) loading->OnLevelLoaded();
                                       if (loaded) loaded();
                                     });
      },
      std::move(closed));
}

void ScrewGame::StartLevel(bool showLoading, Action callback) {
  constexpr double Covered = 0.15;  // by the loading screen: nobody sees the sky change
  // Asked before `clearField`, which makes the field active and would turn the answer into true
  // every time.
  const bool isSeen = object().isActive();
  clearField();
  auto changeSky = [this] { hangSky(_play.setting().row); };
  // From home the sky changes at once. With a level on view it waits until the loading screen
  // covers the field, and the wait is unscaled so that a slowed game clock can't stretch it.
  isSeen ? void(after(this, Covered, changeSky).unscaled()) : changeSky();
  // The first callback runs when the toy is there, the second when the loading screen has closed.
  // `CheckGuide` may come before play has begun: it needs only the level's number at first and
  // looks for its screw half a second later.
  openLoading(
      showLoading, [this] { CheckGuide(); },
      [this, callback = std::move(callback)] {
        if (!object().isActive()) return;  // its save did not fit: the player is home again
        hud().showInGameCheckQueue();      // what is new wants to be seen
        if (callback) callback();
        EventManager::Instance().TriggerEvent(EventKeys::EnterGameUI);
      });
  AdManager::Instance().showBanner();
  const TableLevelItem& row = _play.setting().row;
  LogManager::Instance().logLevelEnter(row.levelId, _play.setting().level, row.type, row.prefabName);
}

// Unlike `StartLevel`, this neither logs an entry nor starts the lesson. The restore is logged by
// `beginPlay`, once the saved state has proved to be usable.
void ScrewGame::RecoverLevel() {
  clearField();
  hangSky(_play.setting().row);
  openLoading(false, {}, {});
  AdManager::Instance().showBanner();
}

void ScrewGame::OnHome() {
  // The level's energy is given back unless a save still waits to be recovered.
  if (!SaveManager::Instance().isWaiting()) ProfileManager::Instance().returnLevelEnergy();
  endPlay();
  for (const auto& box : screwBoxes) box->stop();
  ViewExtensionMethods::RemoveAllChildren(*levelNode);
  // An inactive field is the sign that the player is home: `StartLevel` reads it to choose when to
  // change the sky, and its closing callback reads it to keep quiet.
  object().setActive(false);
}

Ref<Object> ScrewGame::GetLevelRoot() const { return _screwLevel ? Ref<Object>(&_screwLevel->object()) : levelNode; }

// --- the level in play ---

void ScrewGame::beginPlay(LevelPlay play) {
  // Called by the toy's set-up. The new play goes in first, then boxes and tray are reset, and
  // only then does `showPlay` seat the screws in their holes; a reset after that would meet screws
  // already seated.
  _play = std::move(play);
  _isInPlay = true;
  for (const auto& box : screwBoxes) box->Init();
  extraScrewPanel->Init();
  _screwLevel->showPlay();
  EventManager::Instance().TriggerEvent(EventKeys::PreferenceValueComplete);
  // Only a continued level is logged here, with what is left of it.
  if (!_play.isContinued()) return;
  const TableLevelItem& row = _play.setting().row;
  LogManager::Instance().logLevelRestore(row.levelId, _play.setting().level, row.type, row.prefabName,
                                         _screwLevel->GetBlockLeft(), _screwLevel->GetBlockTotal(),
                                         _screwLevel->GetScrewLeft(), _screwLevel->getScrewTotal(), _play.state().info);
}

// The rules may refuse the screw; then nothing is saved or shown, and the lesson doesn't move on
// either.
bool ScrewGame::take(const Screw& screw) {
  if (!_play.take(screw.id)) return false;
  CheckNextGuide();
  showHappened();
  return true;
}

bool ScrewGame::breakPiece(int piece) {
  if (!_play.breakPiece(piece)) return false;
  showHappened();
  return true;
}

void ScrewGame::openAllHoles() {
  _play.openAllHoles();
  showHappened();
}

void ScrewGame::late() {
  if (!_isInPlay) return;
  // The rules' delays run on the game clock and so stretch or stop with it. The check below
  // matters because `showHappened` writes the save, which would otherwise happen on every frame of
  // play.
  _play.advance(gameClock().frameTime());
  if (_play.hasHappened()) showHappened();
}

/// After every move, and whenever time has changed something: first to the store, then on the screen.
void ScrewGame::showHappened() {
  SaveManager::Instance().SaveGameData();
  // Taken into a list of its own, so that the loop doesn't lean on `_play` while the shows run
  // other code.
  const std::vector<Happening> happened = _play.happened();
  for (const Happening& happening : happened) show(happening);
  if (!happened.empty()) EventManager::Instance().TriggerEvent(EventKeys::PreferenceValueComplete);
}

void ScrewGame::show(const Happening& happening) {
  // A negative slot means that the happening concerns no box. The box cases below use the pointer
  // unchecked and so rely on the rules to name a slot for them.
  const Ref<ScrewBox> box = happening.slot < 0 ? nullptr : screwBoxes[size_t(happening.slot)];
  switch (happening.what) {
    case Happening::ScrewToBox:
    case Happening::ScrewToHole:
    case Happening::ScrewToCache:
      return sendScrew(happening);
    case Happening::ScrewLands:
      // The list is indexed by the screw's id, and its entry is null once the screw has been
      // destroyed.
      if (auto screw = _screwLevel->GetScrewList()[size_t(happening.screw)]) screw->land();
      return;
    case Happening::BoxCloses:
      EventManager::Instance().TriggerEvent(EventKeys::ScrewBoxUp);
      return box->close(happening.piece);
    case Happening::NextBox:
      return box->slideIn();
    case Happening::BoxDropsIn:
      return box->dropIn();
    case Happening::BoxArrives:
      return box->arrived();
    case Happening::SlotOpened:
      // Treated like an arriving box, but listeners also hear the event that ends a revive, since
      // a slot can open while the level is lost.
      box->arrived();
      return EventManager::Instance().TriggerEvent(EventKeys::ReviveSucc);
    case Happening::SlotEnds:
      // The logged text says that no fitting colour is left, so no further box is made for this
      // slot.
      Logging::Log("找不到可用color, 已经没有合适的颜色进行输出, 不再生成盒子");
      return box->leave();
    case Happening::PieceBreaks:
      return _screwLevel->breakPiece(happening.piece);
    case Happening::HoleOpens:
      return extraScrewPanel->AddHole();
    case Happening::ReviveEnds:
      EventManager::Instance().TriggerEvent(EventKeys::ReviveSucc);
      // A hole number of 0 or more means that the revive has opened a hole, which the drill shows.
      if (happening.hole >= 0) showDrill();
      return;
    case Happening::Won:
      return showWin();
    case Happening::Lost:
      // The loss is shown by a routine with waits in it, so this returns at once and the remaining
      // happenings are shown meanwhile.
      return void(run(this, showLoss()));
  }
}

void ScrewGame::sendScrew(const Happening& flight) {
  Ref<Screw> screw = _screwLevel->GetScrewList()[size_t(flight.screw)];
  // A screw that has been destroyed has no flight, and no listener hears of it.
  if (!screw) return;
  beginLevel();
  ScrewStatusChangedEventParam change;
  change.TargetScrew = screw;
  if (flight.what == Happening::ScrewToCache) {
    // Only the flight to the cache takes its duration from the happening; the other two keep the
    // default of `flyTo`.
    screw->flyTo(extraScrewPanel->cacheNode, Screw::screwInCacheScale, true, flight.seconds);
  } else if (flight.what == Happening::ScrewToHole) {
    screw->flyTo(extraScrewPanel->holes[size_t(flight.hole)], Screw::screwInHoleScale);
  } else {
    const std::vector<Ref<Object>>& holes = screwBoxes[size_t(flight.slot)]->holesPos;
    // True for the screw that goes to the box's last hole: of three holes, that is hole 2. It
    // relies on holes being filled in order.
    change.holesFilled = size_t(flight.hole) + 1 == holes.size();
    screw->flyTo(holes[size_t(flight.hole)], Screw::screwInBoxScale);
  }
  EventManager::Instance().TriggerEvent(EventKeys::ScrewStatusChanged, change);
}

// --- won and lost ---

void ScrewGame::OnGameWin(float) {
  // Only changes the rules. The win screen opens when `showHappened` meets the `Won` that they
  // report; `OnGameOver` works the same way for a loss.
  _play.win();
  showHappened();
}

bool ScrewGame::winByWhatMoves() {
  // The question is put to a settled copy. Only if that copy has won is the real play settled too;
  // otherwise all that moves goes on as before.
  if (!_isInPlay || !playAtRest().isWon()) return false;
  _play.settle();
  showHappened();
  return true;
}

/// What was asked about a level, or sold for it, goes with it.
static void closeWhatAsks() {
  auto screens = UIManager::Instance();
  screens->CloseUI<PauseController>();
  screens->CloseUI<RetryConfirmController>();
  screens->CloseUI<QuitConfirmController>();
  screens->CloseUI<BoosterSuppleController>();
  screens->CloseUI<StorePopupController>();
  screens->CloseUI<RemoveAdsController>();
}

void ScrewGame::showWin() {
  if (isBotPlaying) return;  // whoever lets the machine play wins nothing
  closeWhatAsks();
  // The win is settled before its screen is created, because the screen is given the worth that
  // comes out of it.
  const LevelWorth worth = settleWonLevel(wonLevel());
  EndGuide();
  LevelCompleteController::createAndPopup(worth);
}

WonLevel ScrewGame::wonLevel() const {
  const LevelState& state = _play.state();
  const int difficulty = _play.setting().row.difficult;
  return {.level = _play.setting().level,
          .difficulty = difficulty,
          .revives = state.revives,
          .coins = TableManager::getGameConfig().levelWinBase(difficulty),
          .keys = state.collect,
          .mergePieces = state.mergeCollect,
          .screws = colorAssigner->ScrewColorCountDic()};
}

void ScrewGame::LogLevelComplete() const {
  if (!_screwLevel) return;
  const TableLevelItem& row = _play.setting().row;
  LogManager::Instance().logLevelComplete(_play.setting().level, row.levelId, _screwLevel->levelTypeName(),
                                          _screwLevel->GetAverageOccupiedHoles(), EncourageTipsController::totalNum,
                                          row.prefabName);
}

void ScrewGame::OnGameOver(float, bool) {
  _play.lose();
  showHappened();
}

/// What was bought is taken first: "Keep Going?" would lie over it, and ask for coins that are in it.
Routine ScrewGame::showLoss() {
  co_await quietly(realSeconds(0.5));
  co_await until([] { return !UIManager::Instance()->ExistsUI<StoreRewardController>(); });
  if (!_play.isLost()) co_return;  // an ad has told meanwhile that it has paid for a box
  closeWhatAsks();
  // The same split as in `Revive`: while a locked slot is left, the offer is a box, otherwise it
  // is a cleared tray.
  ReviveController::createAndPopup(HasExtraBox() ? "extra_box" : "clear_screw");
  // Only hidden, not ended: `Revive` brings the lesson's bubble back.
  if (InGuide()) UIGuider::Instance().getOrCreateDialogGuide()->Hide();
}

void ScrewGame::Revive(const std::string&, int coinReviveTimes) {
  if (!_screwLevel) return;
  // Spent only after the check for a toy, so that a call without a level doesn't use up a paid
  // revive.
  paidRevive = 0;
  // True means that a box has been opened, which also counts for the weekly quest; false leads to
  // the broom instead. The larger revive is asked for from the second coin revive on, and only
  // while `ReviveIncreaseCoins` is set.
  if (_play.revive(ReviveController::ReviveIncreaseCoins && coinReviveTimes > 1)) {
    tell(QuestTaskDone(WEEKLY_QUEST_ADD_BOX, 1));
  } else {
    showBroom({});
  }
  showHappened();
  AudioManager::Instance().playSound(AudioNames::LevelRevive);
  if (InGuide()) UIGuider::Instance().getOrCreateDialogGuide()->comeBack();
  tell(QuestTaskDone(WEEKLY_QUEST_REVIVE, 1));
  ActivityManager::Instance().addReviveTimes();
  EventManager::Instance().TriggerEvent(EventKeys::LevelRevive);
}

// --- a revive that comes with a purchase: it is written down in the step that pays ---

void ScrewGame::onPackBought(const PurchaseEventParam& purchase) {
  // The flag is set, not counted: two such purchases before the next loss still make one revive.
  if (productKeyOf(purchase.productId) == "failoffer") paidRevive = 1;
}

void ScrewGame::onPassBought(const PurchaseEventParam& purchase) {
  const bool isPass = familyOf(productKeyOf(purchase.productId)) == ProductFamily::Pass;
  // A pass bought anywhere else leaves the flag alone.
  if (isPass && BattlePassActivity::passBuyPlace.get() == "revive") paidRevive = 1;
}

bool ScrewGame::isRevivePaid() const { return paidRevive > 0; }

void ScrewGame::LogLevelFail(const std::string& fail_type) const {
  if (!_screwLevel) return;
  const TableLevelItem& row = _play.setting().row;
  LogManager::Instance().logLevelFail(row.levelId, fail_type, _screwLevel->GetBlockLeft(), _screwLevel->GetBlockTotal(),
                                      _screwLevel->GetScrewLeft(), _screwLevel->getScrewTotal(),
                                      _screwLevel->levelTypeName(), row.prefabName);
}

// --- places ---

Colour ScrewGame::GetPlankMaterial() const {
  // With no colours set this gives a default `Colour`. The index needs `getRandomNum` to leave out
  // its upper end.
  return plankColours.empty() ? Colour() : plankColours[size_t(Util::getRandomNum(0, int(plankColours.size())))];
}

glm::vec3 ScrewGame::UIPosToWorldPos(glm::vec3 uiPos) const {
  // A miss yields the world's origin, so callers always get a point and can't tell the two apart.
  return crossDepth(canvasToScreen(uiPos), BoosterPlane).value_or(glm::vec3(0));
}

glm::vec2 ScrewGame::TargetToUIPos(const Object& target) const {
  return glm::vec2(UIManager::Instance()->WorldToUISpace(target.position()));
}

void ScrewGame::RemoveUnusedColors() {
  // Asks the screws that are in the scene, not the rules: a colour whose last screw has been
  // destroyed is dropped, even if the level began with it.
  std::erase_if(availableColors, [](ScrewColor color) {
    return std::ranges::none_of(world().root().allBelow<Screw>(),
                                [&](Screw* screw) { return screw->color() == color; });
  });
  Logging::Log("Remaining Available Colors:");
  for (ScrewColor color : availableColors) Logging::Log(std::to_string(int(color)));
}
