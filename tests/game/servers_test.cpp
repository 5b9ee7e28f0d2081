/*
 * Checks the game against the servers that it plays itself: what they tell at the start, that a
 * level can be played without them, and how servers.json is read.
 */
#include "foundation/server_clock.h"
#include "game/local_servers.h"
#include "game_world.h"
#include "server_calls/http_manager.h"
#include "services/server_messages/game_server_settings.h"
#include "zorbel/rest/configuration.h"

/// The game with the servers that it plays itself.
class ServersTest : public GameWorld {};

TEST_F(ServersTest, TellTheTimeAndTheRankingFromTheStart) {
  atLevel(40);
  ASSERT_TRUE(isBackHome());
  EXPECT_NEAR(double(ServerClock::Instance().now()), double(gameClock().utcMilliseconds()), 200);
  const ProfileManager& profile = ProfileManager::Instance();
  // Ranks count from 1 and the list from 0, so rank 37 is entry 36. More than 1 also means that
  // somebody stands before the player.
  ASSERT_GT(profile.getGlobalSelfRank(), 1);
  EXPECT_EQ(profile.getGlobalRank().at(size_t(profile.getGlobalSelfRank()) - 1).playerId, profile.getProfileId());
  EXPECT_EQ(profile.getLocalRankCountry(), deviceProfile().region);
}

TEST_F(ServersTest, AreNotNeededToPlay) {
  stopLocalServers();
  ASSERT_TRUE(until(inLevel)) << "a new player's first level";
  EXPECT_TRUE(playOn());
  // -1 is the answer when no server tells the time, so it must not be taken for one.
  EXPECT_EQ(HttpManager::Instance()->GetServerTime(), -1);
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

TEST_F(ServersTest, AnAddressMayEndWithOrWithoutASlash) {
  for (const std::string end : {"", "/"}) {
    const Json addresses = {{"game", {{"address", "https://game.example" + end}}},
                            {"backend", {{"auth", "https://maker.example/auth" + end}}}};
    ASSERT_TRUE(writeFile(dataFolder() + "/servers.json", writeJson(addresses)));
    findServers(dataFolder());
    // Whichever way the address was written, the game's ends with one slash and the other
    // service's with none.
    EXPECT_EQ(gameServerSettings().address, "https://game.example/");
    EXPECT_EQ(Zorbel::Client::serviceAddresses().auth, "https://maker.example/auth");
  }
}
