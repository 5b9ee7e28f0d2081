/*
 * Passes sign-in, level wins and booster use on to the achievement service that Init fetches.
 * Before Init the calls do nothing, and progress is reported only while the player is signed in.
 */
#include "analytics/achievement_manager.h"

#include <algorithm>

#include "foundation/local_storage.h"

void AchievementManager::Init() {
  _service = &achievementService();
  _service->Init();
}

void AchievementManager::SignIn() {
  if (_service) _service->SignIn();
}
void AchievementManager::Unlock(AchievementType type) {
  if (_service) _service->Unlock(type);
}
void AchievementManager::Increment(AchievementType type, int steps) {
  if (_service) _service->Increment(type, steps);
}
void AchievementManager::ShowAchievementsUI() {
  if (_service) _service->ShowAchievementsUI();
}

void AchievementManager::LevelComplete(int levelId) {
  static constexpr std::pair<AchievementType, int> Levels[] = {
      {complete_level_5, 5},     {complete_level_10, 10},   {complete_level_25, 25},  {complete_level_50, 50},
      {complete_level_100, 100}, {complete_level_200, 200}, {complete_level_500, 500}};
  if (!IsAuthenticated()) return;
  Unlock(complete_level_1);
  // Steps stop at each target: level 30 sends 5, 10 and 25 for the first three and 30 for each of
  // the larger ones.
  for (auto [achievement, target] : Levels) Increment(achievement, std::min(levelId, target));
}

void AchievementManager::CostBooster(const std::string& itemType) {
  constexpr const char* Used = "costBooster";
  // Leaving here while signed out keeps both the lesson flags and the stored count as they were.
  if (!IsAuthenticated() || itemType == "unlockSlot") return;
  for (auto [name, taught] :
       {std::pair("addHole", &guideAddHole), {"hammer", &guideHammer}, {"broom", &guideCleaner}}) {
    // Reading the flag also clears it, so one use per lesson is let off and the next one counts.
    if (itemType == name && std::exchange(*taught, false)) return;
  }
  const int used = LocalStorage::AddInt(Used);
  Unlock(cost_booster_1);
  Increment(cost_booster_3, std::min(used, 3));
}
