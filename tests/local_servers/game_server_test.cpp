/*
 * Talks to the game server over HTTP as the game does. A question is sealed in an envelope, sent
 * with the SHA-1 of the sealed body as its checksum, and the data of the answer is opened with the
 * same secret. The fixture owns the server's clock and its database file; the file outlasts a stop
 * and start, so tests can restart the server, let days pass or damage what it has stored. Some
 * tests go around the sealing to send what must be refused.
 */
#include "local_servers/game_server/game_server.h"

#include <filesystem>

#include "engine/files/files.h"
#include "test_world.h"

namespace {

// Times are in milliseconds here.
constexpr int64_t Hour = 3600000, Day = 24 * Hour;
constexpr int64_t Monday = 1700438400000;

}  // namespace

class GameServerTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    start();
  }
  void TearDown() override {
    stop();
    TestWorld::TearDown();
  }
  void start() {
    // The server asks this clock anew for each time it needs, so a test moves the server's time by
    // assigning to now.
    server = std::make_unique<GameServer>(
        GameServerOptions{.file = file, .passPhrase = Secret, .country = "PT", .clock = [this] { return now.load(); }});
    http = std::make_unique<HttpServer>();
    // The routes are in place before the first request can arrive.
    server->answerOn(*http);
    http->start();
  }
  // The HTTP side goes first, because its routes lead into the server.
  void stop() { http.reset(), server.reset(); }

  // Sends body and checksum just as given, so that a test can make them disagree.
  HttpResponse send(const std::string& route, const std::string& body, const std::string& checksum) {
    return httpClient()
        .send(
            {.method = "POST", .address = http->address() + route, .headers = {{"x-checksum", checksum}}, .body = body})
        .wait();
  }
  HttpResponse send(const std::string& route, const std::string& text) {
    std::string body = envelope.seal(text);
    return send(route, body, toHexadecimal(sha1(body)));
  }
  // An answer that can't be opened becomes a null Json, and the checks on its members then fail.
  Json ask(const std::string& route, const Json& question) {
    HttpResponse response = send(route, writeJson(question));
    EXPECT_EQ(response.status, 200) << response.body;
    return envelope.open(memberOf(parseJson(response.body), "data")).value_or(Json());
  }
  // A complete, valid player with one number of the test's choice, such as a level or a score.
  static Json me(const char* member, int value) {
    return {{"profileId", "me"}, {member, value}, {"name", "Nell"}, {"avatarId", 3},
            {"frameId", 2},      {"passId", 0},   {"nameColor", 0}};
  }
  Json update(int score, const std::string& tournament, bool getRank = false) {
    Json question = me("score", score);
    question["tournamentName"] = tournament;
    question["getRank"] = getRank;
    return ask("/templerun/update", question);
  }

  static constexpr const char* Secret = "0123456789abcdef";
  std::string file = dataFolder() + "/test-server.db";
  // Atomic, because the server may read it on another thread while the test changes it.
  std::atomic<int64_t> now = Monday;
  Envelope envelope{Secret};
  std::unique_ptr<GameServer> server;
  std::unique_ptr<HttpServer> http;
};

TEST_F(GameServerTest, SealsAsAgreed) {
  // With the fixed vector of bytes 0 to 15 the sealed text is the same on each run, so it can be
  // compared letter by letter, and its checksum too.
  std::string vector;
  for (char byte = 0; byte < 16; ++byte) vector += byte;
  std::string sealed = envelope.seal("{}", vector);
  EXPECT_EQ(sealed, R"({"encryptedData":"uWw6njFmcc8VZ07HHGsEHw==","iv":"AAECAwQFBgcICQoLDA0ODw=="})");
  EXPECT_EQ(toHexadecimal(sha1(sealed)), "b1059fd0e8f7ce7214b7dcaf6a2614c9f12920f0");
}

TEST_F(GameServerTest, RanksThePlayerAmongPeopleWhoPlayOn) {
  Json first = ask("/rank/getrank", me("level", 60));
  const Json& rows = first["globalRankList"];
  int rank = first["globalSelfRank"];
  // The list holds the settlers and the player himself. Ranks count from 1, so his row is at rank
  // - 1.
  ASSERT_EQ(rows.size(), size_t(People::FirstSettlers + 1));
  EXPECT_EQ(first["globalRankSize"], rows.size());
  EXPECT_EQ(
      rows[size_t(rank) - 1],
      parseJson(writeJson(Json{
          {"p", "me"}, {"r", rank}, {"a", 3}, {"n", "Nell"}, {"l", 60}, {"s", 0}, {"f", 2}, {"pa", 0}, {"nc", 0}})));
  EXPECT_EQ(first["localRankCountry"], "PT");
  EXPECT_GT(first["localRankSize"], 100);
  for (size_t i = 1; i < rows.size(); ++i) ASSERT_GE(rows[i - 1]["l"], rows[i]["l"]);

  // A higher level gives a smaller rank number.
  EXPECT_LT(ask("/rank/getrank", me("level", 90))["globalSelfRank"], rank);
  // The settlers play on while time passes, so after a restart and 30 days the same level 60 is
  // worth a lower place.
  stop(), start();
  now += 30 * Day;
  EXPECT_GT(ask("/rank/getrank", me("level", 60))["globalSelfRank"], rank) << "others have passed him";
}

TEST_F(GameServerTest, HoldsATournamentFromItsOpeningToItsEnd) {
  EXPECT_EQ(ask("/templerun/join", me("score", 1))["result"], "ERR_TOURNAMENT_NOT_OPEN");
  // Noon on Saturday. On Monday at midnight joining was still refused; this tournament runs until
  // the next Monday at midnight.
  now = Monday + 5 * Day + 12 * Hour;
  Json joined = ask("/templerun/join", me("score", 1));
  std::string name = joined["tournamentName"];
  EXPECT_EQ(joined["result"], "ERR_SUCCESS");
  EXPECT_EQ(joined["selfScore"], 1);
  EXPECT_EQ(joined["rankList"].size(), 50u);
  EXPECT_EQ(joined["endTime"], Monday + 7 * Day);

  // Joining again adds to the score: 1 + 2 = 3. An update instead states the whole score, so
  // 100000 below does not become 100003.
  EXPECT_EQ(ask("/templerun/join", me("score", 2))["selfScore"], 3) << "its first answer was lost";
  Json second = update(100000, name);
  EXPECT_EQ(second["selfRank"], 1);
  EXPECT_FALSE(second.contains("rankList"));
  EXPECT_EQ(update(5, "elsewhere")["result"], "ERR_TOURNAMENT_INVALID_NAME");

  // Half an hour before the end a new player is turned away.
  now = Monday + 7 * Day - Hour / 2;
  Json late = me("score", 1);
  late["profileId"] = "late";
  EXPECT_EQ(ask("/templerun/join", late)["result"], "ERR_TOURNAMENT_LAST_HOUR");

  stop(), start();
  now = Monday + 9 * Day;
  // Two days after the end the 200000 is ignored and 100000 stands, but the list still comes, as
  // getRank asks for it.
  Json end = update(200000, name, true);
  EXPECT_EQ(end["status"], "closed");
  EXPECT_EQ(end["selfScore"], 100000) << "what comes after the end counts no more";
  EXPECT_EQ(end["rankList"][0]["p"], "me");
}

TEST_F(GameServerTest, TakesAPlayerBackWhoseTournamentItHasForgotten) {
  now = Monday + 5 * Day + 12 * Hour;
  const std::string name = ask("/templerun/join", me("score", 3))["tournamentName"];
  for (int64_t passed : {Hour, 3 * Day}) {
    stop();
    // The server is stopped while its file is overwritten, and starts again knowing nothing of the
    // player. The tournament's name in his update has to be enough to bring him back.
    writeFile(file, std::string(5000, '?'));
    start();
    // The steps add up: first Saturday at 13:00, while the tournament is open, then Tuesday at
    // 13:00, when it is closed.
    now += passed;
    Json again = update(40, name, true);
    EXPECT_EQ(again["result"], "ERR_SUCCESS");
    EXPECT_EQ(again["selfScore"], 40);
    EXPECT_EQ(again["tournamentName"], name);
    EXPECT_EQ(again["rankList"].size(), 50u);
    EXPECT_EQ(again["status"], passed == Hour ? "open" : "closed") << "he comes for his reward";
  }
  EXPECT_EQ(update(5, "2001-01-01-1")["result"], "ERR_TOURNAMENT_INVALID_NAME");
}

TEST_F(GameServerTest, NoSumOfPointsTurnsOver) {
  now = Monday + 5 * Day + 12 * Hour;
  // The third join brings the sum to 3,000,000,000, beyond the 2,147,483,647 that a signed 32-bit
  // number can hold. It must not turn negative.
  for (int i = 0; i < 4; ++i) EXPECT_GT(ask("/templerun/join", me("score", 1'000'000'000))["selfScore"], 0);
  EXPECT_EQ(send("/templerun/join", writeJson(me("score", 2'000'000'000))).status, 400);
}

TEST_F(GameServerTest, LetsSomebodyRowAgainstARealRace) {
  Json record = me("finalScore", 1);
  record.update({{"profileId", "other"}, {"startLevel", 30}, {"lastScore", 0}, {"scoreHistory", {{0, 0}, {90, 1}}}});
  ask("//boatrace/savescoreseq", record);
  for (const char* player : {"me", "other"}) {
    Json question{{"profileId", player}, {"startLevel", 30}, {"name", "Nell"}, {"historyData", Json::object()}};
    Json rivals = ask("//boatrace/join", question)["historyRecords"];
    EXPECT_EQ(rivals.size(), 4u);
    // The recorded race fills the last of the four places for another player, but nobody meets his
    // own record.
    EXPECT_EQ(rivals[3]["profileId"] == "other", player == std::string("me"));
  }
}

TEST_F(GameServerTest, ChangesItsTimeForDevelopers) {
  auto change = [&](bool getTime, bool reset, const char* text) {
    return ask("/system/changetime", {{"getTime", getTime}, {"reset", reset}, {"timeStr", text}})["newTime"];
  };
  EXPECT_EQ(change(true, false, ""), "2023-11-20 00:00:00");
  EXPECT_EQ(change(false, false, "2031-05-04 13:30"), "2031-05-04 13:30:00");
  // The changed time also reaches other routes. The test's clock stands still, so the value can be
  // compared exactly.
  EXPECT_EQ(ask("/system/gettime", Json::object())["serverTs"], 1935667800000);
  EXPECT_EQ(change(false, true, ""), "2023-11-20 00:00:00");
}

TEST_F(GameServerTest, RefusesWhatTheGameWouldNeverSay) {
  std::string sound = writeJson(me("level", 5)), sealed = envelope.seal(sound);
  EXPECT_EQ(send("/rank/getrank", sealed, "").status, 400);
  // One space added after the checksum was taken is enough for a refusal.
  EXPECT_EQ(send("/rank/getrank", sealed + " ", toHexadecimal(sha1(sealed))).status, 400);
  // These bodies have a correct checksum, so it is the envelope that must fail: members lacking,
  // another secret, values of the wrong form, and brackets nested 200000 deep, which must not
  // exhaust the stack.
  for (const std::string& body : {std::string("{}"), Envelope("another secret!!").seal(sound),
                                  std::string(R"({"encryptedData":"====","iv":7})"), std::string(200000, '[')}) {
    EXPECT_EQ(send("/rank/getrank", body, toHexadecimal(sha1(body))).status, 400) << body.substr(0, 50);
  }
  // Changes one member of a valid question, so that a refusal can come from that member alone.
  auto with = [&](const char* member, const Json& value) {
    Json question = me("level", 5);
    question[member] = value;
    return writeJson(question);
  };
  // Sealed and signed correctly, so these get as far as the check of each member: wrong types,
  // numbers too large for an int, and names too long or with a line break.
  for (const std::string& text :
       {std::string("{}"), with("level", "5"), with("level", 1e99), with("level", 1LL << 40), with("name", nullptr),
        with("name", std::string(5000, 'n')), with("name", "a\nb"), with("profileId", "r7")}) {
    EXPECT_EQ(send("/rank/getrank", text).status, 400) << text.substr(0, 100);
  }
  // The count is still the settlers and one player: none of the refused questions left anybody in
  // the ranks.
  EXPECT_EQ(ask("/rank/getrank", me("level", 5))["globalRankSize"], People::FirstSettlers + 1);
}

TEST_F(GameServerTest, BeginsAnewWhenItsFileIsDamaged) {
  stop();
  writeFile(file, std::string(5000, '?'));
  start();
  EXPECT_EQ(ask("/rank/getrank", me("level", 5))["globalRankSize"], People::FirstSettlers + 1);
  // The damaged file is kept under another name beside the new one.
  EXPECT_TRUE(std::filesystem::exists(file + ".damaged"));
}
