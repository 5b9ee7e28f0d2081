#pragma once

#include <memory>

enum AchievementType : int {
  complete_level_1,
  complete_level_5,
  complete_level_10,
  complete_level_25,
  complete_level_50,
  complete_level_100,
  complete_level_200,
  complete_level_500,
  cost_booster_1,
  cost_booster_3,
};

/// The device's games service, which keeps what a player has achieved. Nobody waits for it, and nobody asks it back.
class IAchievementService {
 public:
  virtual ~IAchievementService() = default;
  virtual bool IsAuthenticated() const = 0;
  virtual void Init() = 0;
  virtual void SignIn() = 0;
  virtual void Unlock(AchievementType type) = 0;
  virtual void Increment(AchievementType type, int steps) = 0;  ///< to at least so many steps
  virtual void ShowAchievementsUI() = 0;
};

/// Keeps them in a file of the data folder, and tells nobody.
IAchievementService& achievementService();
void useAchievementService(std::unique_ptr<IAchievementService> service);
