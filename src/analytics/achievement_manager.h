#pragma once

#include <string>

#include "foundation/singleton.h"
#include "services/achievements.h"

/// Tells the games service which levels a player has won and how many boosters were used.
class AchievementManager : public Singleton<AchievementManager> {
 public:
  /// A lesson has given this booster: using it up counts for nothing.
  bool guideAddHole = false, guideHammer = false, guideCleaner = false;

  void Init();
  bool IsAuthenticated() const { return _service && _service->IsAuthenticated(); }
  void SignIn();
  void Unlock(AchievementType type);
  void Increment(AchievementType type, int steps);  ///< to at least so many steps
  void LevelComplete(int levelId);
  void CostBooster(const std::string& itemType);

  // --- not called by this game, but open to whoever builds on it ---
  void ShowAchievementsUI();

 private:
  IAchievementService* _service = nullptr;
};
