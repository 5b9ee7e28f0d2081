#include "puzzle/screw_game.h"

#include "activities/activity_hooks.h"
#include "activities/activity_manager.h"
#include "ads/ad_manager.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/drawing/camera.h"
#include "engine/object/world.h"
#include "engine/time/timers.h"
#include "engine/window/screen.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/happenings.h"
#include "foundation/util.h"
#include "foundation/view_extension_methods.h"
#include "profile/profile_manager.h"
#include "puzzle/booster_anims.h"
#include "puzzle/color_assigner.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/leave_level.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/encourage_tips.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screens/game_ui_scroll_bar.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/loading_level_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screw.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_level.h"
#include "ui/core/ui_manager.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/tips.h"

namespace {

constexpr float BoosterPlane = -4;  // where boosters that start at a button enter the scene

GameUIController& hud() { return *GameUIController::Instance(); }

/// Where a camera ray crosses the plane at depth z.
std::optional<glm::vec3> crossDepth(glm::vec2 screenPoint, float z) {
  const Camera* camera = Camera::ofScene();
  if (!camera) return {};
  Ray ray = camera->ray(screenPoint);
  float distance = (z - ray.origin.z) / ray.direction.z;
  if (!std::isfinite(distance) || distance < 0) return {};
  return ray.at(distance);
}

}  // namespace

// --- the field ---

void ScrewGame::created() { SingletonOnce::created(); }

void ScrewGame::start() {
  AdaptUI();
  EventManager::Instance().AddListener("QuestDataChanged", this, &ScrewGame::onQuestDataChanged);
}

void ScrewGame::destroyed() {
  EventManager::Instance().RemoveListener("QuestDataChanged", this, &ScrewGame::onQuestDataChanged);
  SingletonOnce::destroyed();
}

void ScrewGame::onQuestDataChanged(const IEventParam* param) {
  auto* change = dynamic_cast<const QuestDataChanged*>(param);
  if (change && change->config && change->data)
    WeeklyQuestTipsController::createAndPopup(*change->config, *change->data);
}

/// The boxes stand where the HUD leaves room for them.
void ScrewGame::AdaptUI() {
  bool pad = DeviceHelper::Instance()->IsPad();
  float ratio = 1 / screen().aspect(), height = 0.3f;
  if (pad) {
    levelNode->setLocalScale(0.965f);
    height = 0.41f;
  } else if (ratio > 1.9f) {
    height = 0.3f - 0.75f * (std::min(ratio, 2.3f) - 1.9f);
  }
  ViewExtensionMethods::SetLocalPositionY(*levelNode, height);
  if (auto at = crossDepth(canvasToScreen(hud().boxNode->position()), anchorNode->position().z)) {
    float moved = at->y + (pad ? 0.34f : 0) - anchorNode->position().y;
    for (Object* node : {anchorNode.get(), &extraScrewPanel->object()})
      ViewExtensionMethods::SetPositionY(*node, node->position().y + moved);
  }
  if (auto at = crossDepth(canvasToScreen(hud().collectNode->position()), uiAnchorNode->position().z))
    uiAnchorNode->setPosition(*at);
}

void ScrewGame::clearField() {
  curMovedScrewCount = 0;
  object().setActive(true);
  _screwLevel = nullptr;
  ViewExtensionMethods::RemoveAllChildren(*levelNode);
  for (const auto& box : screwBoxes) box->Init();
  extraScrewPanel->Init();
  hud().refreshLevel();
  gameOver = gameWin = false;
}

void ScrewGame::openLoading(bool showLoading, Action loaded, Action closed) {
  LoadingLevelController::createAndPopup(
      showLoading, _levelItem,
      [this, loaded](LoadingLevelController& loading) {
        ScrewLevel::createLevelAsync(_levelItem, levelNode,
                                     [this, loaded, loading = Ref(&loading)](Ref<ScrewLevel> level) {
                                       if (!level) {
                                         if (loading && loading->tryAgain()) return;
                                         // A model that can't be read must not leave the player before an endless
                                         // loading screen.
                                         leaveLevel({});
                                         if (loading) loading->Close();
                                         return;
                                       }
                                       _screwLevel = level;
                                       if (loading) loading->OnLevelLoaded();
                                       if (loaded) loaded();
                                     });
      },
      std::move(closed));
}

void ScrewGame::StartLevel(bool showLoading, Action callback) {
  clearField();
  _level = ProfileManager::Instance().getCurLevel();
  _cfgLevel = ProfileManager::Instance().convertToCfgLevel(_level).first;
  _levelItem = TableManager::GetLevelInfoItem(_cfgLevel);
  openLoading(
      showLoading,
      [this] {
        CheckGuide();
        SaveManager::Instance().InitNewLevel(_level, *_screwLevel, _levelItem.prefabName);
      },
      [callback = std::move(callback)] {
        hud().showInGameCheckQueue();  // what is new wants to be seen
        if (callback) callback();
        EventManager::Instance().TriggerEvent(EventKeys::EnterGameUI);
      });
  AdManager::Instance().showBanner();
  ActivityManager::Instance().addEnterTimes();
  LogManager::Instance().logLevelEnter(_cfgLevel, _level, _levelItem.type, _levelItem.prefabName);
}

void ScrewGame::RecoverLevel() {
  clearField();
  _level = SaveManager::Instance().GetLevel();
  _cfgLevel = ProfileManager::Instance().convertToCfgLevel(_level).first;
  _levelItem = TableManager::GetLevelInfoItem(_cfgLevel);
  openLoading(false, {}, {});
  AdManager::Instance().showBanner();
}

void ScrewGame::CheckLevelRecoverStart() {
  for (const auto& box : screwBoxes) box->CheckBoxFull();
  for (const auto& box : screwBoxes) box->CheckBoxColor();
  extraScrewPanel->CheckScrews();
  CheckGameOver(0);
  EventManager::Instance().TriggerEvent(EventKeys::ScrewBoxUp);
  after(this, 0.1, [this] {
    if (CheckGameWin()) OnGameWin(0);
  }).unscaled();
  LogManager::Instance().logLevelRestore(_cfgLevel, _level, _levelItem.type, _levelItem.prefabName,
                                         _screwLevel->GetBlockLeft(), _screwLevel->GetBlockTotal(),
                                         _screwLevel->GetScrewLeft(), _screwLevel->getScrewTotal(),
                                         SaveManager::Instance().save().info);
}

void ScrewGame::OnHome() {
  for (const auto& box : screwBoxes) box->stop();  // else an empty field would count as won
  ViewExtensionMethods::RemoveAllChildren(*levelNode);
  object().setActive(false);
}

Ref<Object> ScrewGame::GetLevelRoot() const { return _screwLevel ? Ref<Object>(&_screwLevel->object()) : levelNode; }

ScrewColor ScrewGame::GetBoxColor(ScrewColor lastColor, bool matchMost) {
  return colorAssigner->NextBoxColor(lastColor, matchMost, _reviveEasyBoxCount-- > 0);
}

bool ScrewGame::isAnyBoxAnimating() const {
  return std::ranges::any_of(screwBoxes, [](const auto& box) { return box->AnimFlag; });
}

namespace {

std::vector<BoxSlot> rowOf(const std::vector<Ref<ScrewBox>>& boxes) {
  std::vector<BoxSlot> row;
  for (const auto& box : boxes) row.push_back(box->slot());
  return row;
}

}  // namespace

Ref<ScrewBox> ScrewGame::boxForTap(ScrewColor color) const {
  int slot = slotForTap(rowOf(screwBoxes), color);
  return slot < 0 ? nullptr : screwBoxes[size_t(slot)];
}
Ref<ScrewBox> ScrewGame::boxForWaiting(ScrewColor color) const {
  int slot = slotForWaiting(rowOf(screwBoxes), color);
  return slot < 0 ? nullptr : screwBoxes[size_t(slot)];
}

// --- won and lost ---

int ScrewGame::screwsInAll() const { return _screwLevel ? _screwLevel->getScrewTotal() : 0; }
int ScrewGame::screwsOut() const { return _screwLevel ? screwsInAll() - _screwLevel->GetScrewLeft() : 0; }

bool ScrewGame::CheckGameWin() const {
  return _screwLevel && std::ranges::none_of(_screwLevel->GetScrewList(), [](const Ref<Screw>& screw) {
           return screw && !screw->object().isDoomed() && screw->object().isActiveInTree();
         });
}

void ScrewGame::OnGameWin(float deltaTime) {
  if (gameOver || gameWin || isAnyBoxAnimating()) return;
  gameWin = true;
  LogManager::Instance().logLevelComplete(_level, _cfgLevel, _screwLevel ? _screwLevel->levelTypeName() : "",
                                          _screwLevel ? _screwLevel->GetAverageOccupiedHoles() : 0,
                                          EncourageTipsController::totalNum, _screwLevel ? _levelItem.prefabName : "");
  int keyCount = hud().GetKeyCount();
  activityHooks().levelWon(keyCount, hud().GetMergeCollect());
  ProfileManager::Instance().addPiggyBankCoin(1);
  after(this, deltaTime, [keyCount] { LevelCompleteController::createAndPopup(keyCount); }).unscaled();
}

void ScrewGame::CheckGameOver(float deltaTime) {
  if (!isAnyBoxAnimating() && extraScrewPanel->holesFilled) OnGameOver(deltaTime, false);
}

void ScrewGame::OnGameOver(float deltaTime, bool) {
  if (gameWin || gameOver) return;
  gameOver = true;
  UIManager::Instance()->ForbidInteract(true);
  sequence(this)
      .unscaled()
      .wait(deltaTime)
      .onEnd([] {
        if (auto manager = UIManager::Instance()) manager->ForbidInteract(false);
      })
      .call([this] {
        ReviveController::createAndPopup(HasExtraBox() ? "extra_box" : "clear_screw");
        if (InGuide()) UIGuider::Instance().getOrCreateDialogGuide()->Hide();
      });
}

void ScrewGame::Revive(const std::string&, int coinReviveTimes) {
  if (!_screwLevel) return;
  if (unlockOneBox()) {
    gameOver = false;
  } else {
    ClearCurrentScrews([this, coinReviveTimes] {
      gameOver = false;
      EventManager::Instance().TriggerEvent(EventKeys::ReviveSucc);
      if (ReviveController::ReviveIncreaseCoins && coinReviveTimes > 1 && CanAddOneHole()) AddOneHole(false);
    });
  }
  _reviveEasyBoxCount = _levelItem.revive_easy_box_count;
  if (InGuide()) UIGuider::Instance().getOrCreateDialogGuide()->object().setActive(true);
  _screwLevel->addTotalReviveNum();
  tell(QuestTaskDone(WEEKLY_QUEST_REVIVE, 1));
  EventManager::Instance().TriggerEvent(EventKeys::LevelRevive);
}

void ScrewGame::LogLevelFail(const std::string& fail_type) {
  if (!_screwLevel) return;
  LogManager::Instance().logLevelFail(_cfgLevel, fail_type, _screwLevel->GetBlockLeft(), _screwLevel->GetBlockTotal(),
                                      _screwLevel->GetScrewLeft(), _screwLevel->getScrewTotal(),
                                      _screwLevel->levelTypeName(), _levelItem.prefabName);
  SaveManager::Instance().ResetSaveManager();
}

// --- boosters ---

bool ScrewGame::HasExtraBox() const {
  int count = 0;
  return HasExtraBox(count);
}
bool ScrewGame::HasExtraBox(int& extraBoxCount) const {
  extraBoxCount = int(std::ranges::count_if(screwBoxes, [](const auto& box) { return !box->IsUnlocked(); }));
  return extraBoxCount > 0;
}

bool ScrewGame::unlockOneBox() {
  auto locked = std::ranges::find_if(screwBoxes, [](const auto& box) { return !box->IsUnlocked(); });
  if (locked == screwBoxes.end()) return false;
  (*locked)->UnlockSlot();
  tell(QuestTaskDone(WEEKLY_QUEST_ADD_BOX, 1));
  return true;
}

bool ScrewGame::CanAddOneHole() const { return extraScrewPanel->CanAddHole(); }
bool ScrewGame::CanClearScrews() const { return extraScrewPanel->CanCacheScrews(); }

void ScrewGame::AddOneHole(bool addActivityValue) {
  UIManager::Instance()->ForbidInteract(true);
  DrillAnim::CreateDrillAnim(levelNode, [] { UIManager::Instance()->ForbidInteract(false); });
  if (addActivityValue) tell(QuestTaskDone(WEEKLY_QUEST_USE_DRILL, 1));
}

void ScrewGame::ClearCurrentScrews(Action callback) {
  UIManager::Instance()->ForbidInteract(true);
  BroomAnim::CreateBroomAnim([callback = std::move(callback)] {
    UIManager::Instance()->ForbidInteract(false);
    if (callback) callback();
  });
}

// --- the lesson of level 1 ---

void ScrewGame::showHud(bool show) {
  for (const Ref<Object>& node :
       {Ref<Object>(&hud().gameUIScrollBar->object()), hud().boosterRoot, hud().topLeftNode, hud().topRightNode})
    node->setActive(show);
}

void ScrewGame::showGuideText(const char* key) {
  glm::vec2 place = glm::vec2(hud().boosterRoot->position()) * 100.0f;
  if (DeviceHelper::Instance()->IsPad()) place *= Constants::PadScale;
  UIGuider::Instance().getOrCreateDialogGuide()->Show(LocaleManager::L(key), place, false, 0, {});
}

void ScrewGame::CheckGuide() {
  _guideStep = 0;
  if (_level != 1 || GuideUtil::IsGuideFinished(GuideStep::GuideNewBee)) return;
  showHud(false);
  after(this, 0.5, [this] {
    Ref<Screw> first = _screwLevel ? _screwLevel->GetScrewByName("screw_4") : nullptr;
    if (!first) return EndGuide();
    showGuideText("guide_desc_1");
    UIGuider::Instance().GetOrCreateArrowGuide()->Show(glm::vec3(TargetToUIPos(first->object()), 0), true);
    _guideStep = 1;
  });
}

void ScrewGame::GuideRotateScreen() {
  UIGuider::Instance().Hide();
  if (auto hint = ResManager::Instance()->LoadScenePrefab("Guide", "GuideRotate3D")) {
    _rotateGo = &instantiate(*hint, levelNode.get());
    sequence(_rotateGo)
        .append(turnLocal(_rotateGo, {0, 10, 0}, 0.5).ease(linear))
        .append(turnLocal(_rotateGo, {0, -10, 0}, 1).ease(linear))
        .append(turnLocal(_rotateGo, {0, 0, 0}, 0.5).ease(linear))
        .loops(Forever);
  }
  showGuideText("guide_desc_2");
  _guideStep = 2;
}

void ScrewGame::GuideText() {
  if (_level != 1 || _guideStep != 2) return;
  showGuideText("guide_desc_3");
  destroy(_rotateGo);
  _guideStep = 3;
}

void ScrewGame::CheckNextGuide() {
  if (_level == 1 && _guideStep == 1) GuideRotateScreen();
}

void ScrewGame::EndGuide() {
  if (_level != 1) return;
  UIGuider::Instance().Hide();
  destroy(_rotateGo);
  _guideStep = 0;
  showHud(true);
  GuideUtil::SetGuideFinished(GuideStep::GuideNewBee);
}

// --- places ---

Colour ScrewGame::GetPlankMaterial() const {
  return plankColours.empty() ? Colour() : plankColours[size_t(Util::getRandomNum(0, int(plankColours.size())))];
}

glm::vec3 ScrewGame::UIPosToWorldPos(glm::vec3 uiPos) const {
  return crossDepth(canvasToScreen(uiPos), BoosterPlane).value_or(glm::vec3(0));
}

glm::vec2 ScrewGame::TargetToUIPos(const Object& target) const {
  return glm::vec2(UIManager::Instance()->WorldToUISpace(target.position()));
}

int ScrewGame::firstMergeItem() const { return _screwLevel ? _screwLevel->getFirstMergeItemId() : 101; }

void ScrewGame::RemoveUnusedColors() {
  std::erase_if(availableColors, [](ScrewColor color) {
    return std::ranges::none_of(world().root().allBelow<Screw>(), [&](Screw* screw) { return screw->color == color; });
  });
  Logging::Log("Remaining Available Colors:");
  for (ScrewColor color : availableColors) Logging::Log(std::to_string(int(color)));
}
