#include "puzzle/save_manager.h"

#include "analytics/log_manager.h"
#include "assets/table_manager.h"
#include "engine/object/world.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "profile/profile_manager.h"
#include "puzzle/booster_anims.h"
#include "puzzle/extra_screw_panel.h"
#include "puzzle/part.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"

// --- what happens in the level ---

void SaveManager::InitNewLevel(int level, ScrewLevel& screwLevel, const std::string& prefab) {
  auto game = ScrewGame::Instance();
  _isRecoverLevel = false;
  _screwLevel = &screwLevel;
  _save = {};
  _save.level = level;
  _save.prefab = prefab;
  _save.states.assign(size_t(screwLevel.getScrewTotal()), ScrewState::InModel);
  _save.colors.assign(_save.states.size(), ScrewColor::None);
  _save.holes.assign(size_t(game->extraScrewPanel->currentHoleCount()), -1);
  for (const Ref<ScrewBox>& box : game->screwBoxes) _save.boxes.push_back({ScrewColor::None, box->IsUnlocked(), {}, 0});
}

ScrewState& SaveManager::stateOf(const Screw& screw) {
  static ScrewState nowhere;
  return size_t(screw.id) < _save.states.size() ? _save.states[size_t(screw.id)] : nowhere;
}

void SaveManager::ModelScrewToHoles(const Screw& screw, int holesIndex) {
  stateOf(screw) = ScrewState::InHole;
  if (size_t(holesIndex) < _save.holes.size()) _save.holes[size_t(holesIndex)] = screw.id;
}

void SaveManager::HoleScrewToBox(const Screw& screw, int holesIndex, const ScrewBox& box) {
  if (size_t(holesIndex) < _save.holes.size()) _save.holes[size_t(holesIndex)] = -1;
  UpdateBoxInfo(screw, box);
}

void SaveManager::UpdateBoxInfo(const Screw& screw, const ScrewBox& box) {
  stateOf(screw) = ScrewState::InBox;
  if (size_t(box.boxIndex) < _save.boxes.size()) _save.boxes[size_t(box.boxIndex)].boxScrews.push_back(screw.id);
}

void SaveManager::ScrewToCache(const Screw& screw) {
  stateOf(screw) = ScrewState::InCache;
  std::ranges::replace(_save.holes, screw.id, -1);
}

void SaveManager::BoxInit(const ScrewBox& box) {
  if (size_t(box.boxIndex) < _save.boxes.size())
    _save.boxes[size_t(box.boxIndex)] = {box.Color(), box.IsUnlocked(), {}, box.boxNumber};
}

void SaveManager::SetBoxNumber(const ScrewBox& box) {
  if (size_t(box.boxIndex) < _save.boxes.size()) _save.boxes[size_t(box.boxIndex)].boxNumber = box.boxNumber;
}

void SaveManager::BoxRemove(const ScrewBox& box) {
  if (size_t(box.boxIndex) >= _save.boxes.size()) return;
  LevelSave::BoxInfo& info = _save.boxes[size_t(box.boxIndex)];
  for (int id : std::exchange(info.boxScrews, {})) {
    if (size_t(id) < _save.states.size()) _save.states[size_t(id)] = ScrewState::Removed;
  }
  info.boxColor = ScrewColor::None;
}

void SaveManager::HoleCountChanged(int count) {
  while (int(_save.holes.size()) < count) _save.holes.push_back(-1);
}

// --- to disk ---

void SaveManager::SaveGameData() {
  if (!FeatureEnabled || !_screwLevel || !_screwLevel->StartFinished) return;
  for (BoosterAnim* show : world().all<BoosterAnim>()) show->land();
  if (!_screwLevel->IsGameStarted()) return;
  for (const Ref<ScrewBox>& box : ScrewGame::Instance()->screwBoxes) {
    if (box->isClosing()) box->CollectMergePiece();  // it is earned, though the lid is not down yet
  }
  const auto& screws = _screwLevel->GetScrewList();
  _save.key.clear();
  for (size_t i = 0; i < _save.states.size(); ++i) {
    if (!screws[i]) continue;
    if (_save.states[i] != ScrewState::InBox) _save.colors[i] = screws[i]->originalColor();
    if (_save.states[i] == ScrewState::InModel && screws[i]->HasKey()) _save.key.push_back(int(i));
  }
  auto hud = GameUIController::Instance();
  _save.collect = hud->GetKeyCount() + ElementKey::countFlying();
  _save.info = LogManager::Instance().getCurLevelInfo();
  _save.merge = _screwLevel->GetMergeItemDic();
  _save.mergeCollect = hud->GetMergeCollect();
  LocalStorage::SetString(SaveKey, _save.write());
}

// --- and back ---

void SaveManager::reject(const LevelSave::Fault& fault) {
  Logging::LogError("[SaveManager] Recover Level Failed : " + fault.log);
  DeleteGameData();
  LogManager::Instance().logRecoverError(fault.type, fault.message);
}

bool SaveManager::NeedRecoverLevel() {
  std::string text = LocalStorage::GetString(SaveKey);
  if (!FeatureEnabled || text.empty()) return false;
  auto save = LevelSave::read(text);
  if (!save) return reject({"Exception", "the save can't be read", "the save can't be read"}), false;

  const ProfileManager& profile = ProfileManager::Instance();
  if (int level = profile.getCurLevel(); save->level != level) {
    std::string what = format("Level Not Match. cache level = {0} , level = {1}", save->level, level);
    return reject({"Level", what, what}), false;
  }
  const std::string& prefab = TableManager::GetLevelInfoItem(profile.convertToCfgLevel(save->level).first).prefabName;
  if (save->prefab != prefab) {
    return reject({"Prefab", format("Prefab Not Match. prefab = {0} , cfg = {1}", save->prefab, prefab),
                   format("Prefab Not Match. cache = {0} , cfg = {1}", save->prefab, prefab)}),
           false;
  }
  _save = std::move(*save);
  _isRecoverLevel = true;
  return true;
}

int SaveManager::CheckRecoverLevelValid(int level, ScrewLevel& screwLevel) {
  if (!_isRecoverLevel) return 0;
  auto game = ScrewGame::Instance();
  auto fault =
      _save.check(screwLevel.getScrewTotal(), int(game->screwBoxes.size()), int(game->extraScrewPanel->holes.size()));
  if (!fault) return 1;
  RestToNewLevel(level, screwLevel);
  reject(*fault);
  return -1;
}

void SaveManager::RecoverLevel(ScrewLevel& screwLevel) { _screwLevel = &screwLevel; }

void SaveManager::RestToNewLevel(int level, ScrewLevel& screwLevel) {
  _isRecoverLevel = false;
  ResetSaveManager();
  if (level == 1) {
    int row = ProfileManager::Instance().convertToCfgLevel(1).first;
    InitNewLevel(1, screwLevel, TableManager::GetLevelInfoItem(row).prefabName);
  }
}

void SaveManager::ResetSaveManager() {
  _screwLevel = nullptr;
  DeleteGameData();
}
void SaveManager::DeleteGameData() { LocalStorage::DeleteKey(SaveKey); }
