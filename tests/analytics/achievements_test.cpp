/*
 * Checks how finished levels and spent boosters turn into achievement steps, using a service that
 * writes the steps into a map. The map and the sign-in flag belong to the fixture, and the service
 * holds references to them. A test can therefore sign the player out, or read the result, while
 * the manager goes on using the service.
 */
#include "analytics/achievement_manager.h"
#include "foundation/local_storage.h"
#include "test_world.h"

namespace {

using Steps = std::map<int, int>;

class TestAchievements final : public IAchievementService {
 public:
  TestAchievements(Steps& steps, bool& signedIn) : _steps(steps), _signedIn(signedIn) {}
  bool IsAuthenticated() const override { return _signedIn; }
  void Init() override {}
  void SignIn() override { _signedIn = true; }
  void Unlock(AchievementType type) override { Increment(type, 1); }
  // Steps are a total and not an increase, so the larger number wins: a report of 3 after one of
  // 25 leaves 25.
  void Increment(AchievementType type, int steps) override { _steps[type] = std::max(_steps[type], steps); }
  void ShowAchievementsUI() override {}

 private:
  Steps& _steps;
  bool& _signedIn;
};

class Achievements : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    useAchievementService(std::make_unique<TestAchievements>(steps, signedIn));
    AchievementManager::Instance().Init();
  }
  void TearDown() override {
    AchievementManager::Instance().Init();
    TestWorld::TearDown();
  }
  static AchievementManager& manager() { return AchievementManager::Instance(); }

  Steps steps;
  bool signedIn = true;
};

TEST_F(Achievements, LevelsCountUpToEachGoal) {
  // Each goal takes the level reached, but no more than the goal itself: level 30 gives 25 for the
  // goal of 25 and 30 for the goal of 50. Level 3 afterwards lowers nothing.
  manager().LevelComplete(30);
  manager().LevelComplete(3);
  EXPECT_EQ(steps, (Steps{{complete_level_1, 1},
                          {complete_level_5, 5},
                          {complete_level_10, 10},
                          {complete_level_25, 25},
                          {complete_level_50, 30},
                          {complete_level_100, 30},
                          {complete_level_200, 30},
                          {complete_level_500, 30}}));
}

TEST_F(Achievements, BoostersCountUnlessALessonGaveThem) {
  manager().guideHammer = true;
  manager().CostBooster("hammer");
  manager().CostBooster("unlockSlot");
  EXPECT_EQ(steps, Steps());
  // The lesson's flag spares a single hammer, so all four uses count here, and the goal of 3 stops
  // at 3. The use while signed out leaves the stored count at 4, and the next one after signing in
  // makes it 5.
  for (const char* used : {"hammer", "broom", "addHole", "hammer"}) manager().CostBooster(used);
  EXPECT_EQ(steps, (Steps{{cost_booster_1, 1}, {cost_booster_3, 3}}));
  signedIn = false;
  manager().CostBooster("hammer");
  EXPECT_EQ(LocalStorage::GetInt("costBooster"), 4);
  manager().SignIn();
  manager().CostBooster("hammer");
  EXPECT_EQ(LocalStorage::GetInt("costBooster"), 5);
}

}  // namespace
