/*
 * Keeps one level as text under a single storage key and gives it back after a restart.
 * NeedRecoverLevel reads the text into _saved; takeFromOtherToy and then CheckRecoverLevelValid
 * look at it once the level's setting is known, and whichever hands it out empties _saved. A save
 * that fails a check goes through reject.
 */
#include "puzzle/save_manager.h"

#include "analytics/log_manager.h"
#include "assets/table_manager.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "profile/profile_manager.h"
#include "puzzle/screw_game.h"

void SaveManager::SaveGameData() {
  auto game = ScrewGame::Instance();
  if (FeatureEnabled && game && game->isInPlay() && game->play().isStarted()) write();
}

// Uses the game without testing for it, so one must exist. The info goes along because
// takeFromOtherToy reads the used boosters from it.
void SaveManager::write() {
  LevelState level = ScrewGame::Instance()->play().state();
  level.info = LogManager::Instance().getCurLevelInfo();
  LocalStorage::SetString(SaveKey, level.write());
}

void SaveManager::reject(const LevelState::Fault& fault) {
  Logging::LogError("[SaveManager] Recover Level Failed : " + fault.log);
  _saved.reset();
  LocalStorage::DeleteKey(SaveKey);
  ProfileManager::Instance().returnLevelEnergy(true);
  LogManager::Instance().logRecoverError(fault.type, fault.message);
}

bool SaveManager::NeedRecoverLevel() {
  std::string text = LocalStorage::GetString(SaveKey);
  if (!FeatureEnabled || text.empty()) return false;
  auto save = LevelState::read(text);
  if (!save) return reject({"Exception", "the save can't be read", "the save can't be read"}), false;

  const ProfileManager& profile = ProfileManager::Instance();
  // A save for level 12 is refused when the profile stands at 13, and its energy is returned.
  if (int level = profile.getCurLevel(); save->level != level) {
    std::string what = format("Level Not Match. cache level = {0} , level = {1}", save->level, level);
    return reject({"Level", what, what}), false;
  }
  _saved = std::move(save);
  return true;
}

std::optional<LevelState> SaveManager::takeFromOtherToy(const LevelSetting& level) {
  constexpr int Most = 20;
  const std::string& toy = level.row.prefabName;
  // When both the name and the graph fit, _saved stays where it is for CheckRecoverLevelValid.
  if (!_saved || (_saved->prefab == toy && _saved->isOf(level.graph))) return {};
  const std::string what = format("Prefab Not Match. cache = {0} , cfg = {1}", _saved->prefab, toy);
  Logging::Log("[SaveManager] The level begins afresh, its toy is another one. " + what);
  LogManager::Instance().logRecoverError("Prefab", what);
  const Json& used = memberOf(_saved->info, "up");
  // Counts from the save are held between 0 and 20: 50 gives 20, and -3 gives 0, for which nothing
  // is added.
  auto countUsed = [&](const char* booster) { return std::clamp(int(toInteger(memberOf(used, booster))), 0, Most); };
  ProfileManager& profile = ProfileManager::Instance();
  if (int hammers = countUsed("hammer")) profile.addHammerCount(hammers, "level_begins_afresh", "", false);
  if (int brooms = countUsed("broom")) profile.addCleanerCount(brooms, "level_begins_afresh", "", false);
  // Storage still holds the old level here. Until the new state replaces it, another start would
  // find it and return the boosters again.
  return std::exchange(_saved, std::nullopt);
}

std::optional<LevelState> SaveManager::CheckRecoverLevelValid(const LevelSetting& level) {
  if (!_saved) return {};
  if (auto fault = _saved->check(int(level.graph.countScrews()), level.board)) return reject(*fault), std::nullopt;
  return std::exchange(_saved, std::nullopt);
}

bool SaveManager::IsRecoverLevel() const {
  auto game = ScrewGame::Instance();
  return isWaiting() || (game && game->play().isContinued());
}

void SaveManager::ResetSaveManager() {
  if (auto game = ScrewGame::Instance()) game->endPlay();
  _saved.reset();
  LocalStorage::DeleteKey(SaveKey);
}
