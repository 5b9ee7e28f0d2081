/*
 * Keeps achievements as numbers of steps in a file of the data folder, unless another service is
 * put into the slot. SignIn reads the file, and each step forward writes it whole again.
 */
#include "services/achievements.h"

#include <map>

#include "engine/data/fields.h"
#include "engine/files/files.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"

namespace {

class LocalAchievements final : public IAchievementService {
 public:
  bool IsAuthenticated() const override { return _signedIn; }
  void Init() override { SignIn(); }
  void SignIn() override {
    // A missing file counts as an empty record, and one that can't be read as no steps at all.
    _steps = readRecord<Steps>(readFile(file()).value_or("{}")).value_or(Steps());
    _signedIn = true;
  }
  void Unlock(AchievementType type) override { Increment(type, 1); }
  void Increment(AchievementType type, int steps) override {
    // `steps` is a level to reach, not an amount to add: from 3, a call with 5 gives 5, and one
    // with 4 then changes nothing. Before SignIn calls are dropped, or a nearly empty record would
    // overwrite the file.
    if (!_signedIn || _steps[type] >= steps) return;
    _steps[type] = steps;
    writeFile(file(), writeRecord(_steps, true));
  }
  void ShowAchievementsUI() override { logInformation("Achievements are kept in {}", file()); }

 private:
  using Steps = std::map<int, int>;
  static std::string file() { return dataFolder() + "/achievements.json"; }
  Steps _steps;  // by achievement
  bool _signedIn = false;
};

ServiceSlot<IAchievementService> current(&makeLocal<IAchievementService, LocalAchievements>);

}  // namespace

IAchievementService& achievementService() { return *current; }
void useAchievementService(std::unique_ptr<IAchievementService> service) { current = std::move(service); }
