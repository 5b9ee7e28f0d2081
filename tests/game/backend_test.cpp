/*
 * Plays a level and reads in the backend's own database what arrived there, or points the client
 * at an address without a server and expects play to go on.
 */
#include "analytics/adjust_manager.h"
#include "engine/store/database.h"
#include "game/game_world.h"
#include "zorbel/rest/configuration.h"

using BackendOfTheGame = GameWorld;

namespace {

// Returns the first column of each row as text.
std::vector<std::string> ask(const char* command) {
  Database database(dataFolder() + "/backend.db");
  auto rows = database.run(command);
  std::vector<std::string> answers;
  while (rows.next()) answers.push_back(rows.text(0));
  return answers;
}

}  // namespace

TEST_F(BackendOfTheGame, ItHearsOfEachWonLevelAndRewardedAd) {
  ASSERT_TRUE(until(&inLevel));
  ASSERT_TRUE(playOn(60));
  AdjustManager::logAdWatched("rewarded");
  // The reports travel while the game runs, so they get time to arrive.
  runFor(2);
  EXPECT_EQ(ask("SELECT type || ' ' || value FROM progress ORDER BY type"),
            (std::vector<std::string>{"TYPE_1 1", "TYPE_5 1"}));
  EXPECT_EQ(ask("SELECT count(*) FROM players"), std::vector<std::string>{"1"});
}

TEST_F(BackendOfTheGame, NobodyWaitsForALogInThatGetsNoAnswer) {
  Zorbel::Client::useOneServer("http://127.0.0.1:1");
  ASSERT_TRUE(until(&inLevel));
  EXPECT_TRUE(playOn(60));
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}
