/*
 * Drives a running game through taps, boosters and new starts, and checks what the level state,
 * the scene and the player's profile hold afterwards. Tests reach their level through playLevel,
 * which has to come before anything that reads the level. From there they tap screws, fill the
 * tray with park or play to the end with winAnyhow, letting frames pass so that flights and
 * animations get on. Several tests start the game again halfway and compare what comes back with
 * what they noted before.
 */
#include "activities/collect/collect_activity.h"
#include "activities/merge/merge_activity.h"
#include "foundation/event_manager.h"
#include "game/game_world.h"
#include "puzzle/auto_destroy.h"
#include "puzzle/element_key.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screw.h"

/// One level under the player's hands: boosters, keys, merge pieces, a loss.
class Play : public GameWorld {
 protected:
  static void playLevel(int level) {
    // With the same SEED a run draws the same random numbers again; text that is no number counts
    // as 0.
    if (const char* seed = std::getenv("SEED")) gameRandom().seed(uint64_t(std::atoi(seed)));
    ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }));
    game().EndGuide();
    // StartLevel is given no level number, so the profile must hold it first.
    ProfileManager::Instance().setCurLevel(level);
    game().StartLevel(false, {});
    ASSERT_TRUE(until([] { return inLevel(); }));
  }
  static int countOf(eScrewStatus status) {
    // Counts in the state of play, not among the objects of the scene, so a screw still in flight
    // already has its new status.
    return int(std::ranges::count(game().play().state().screws, status, &ScrewPreferenceVo::status));
  }
  static ExtraScrewPanel& tray() { return *game().extraScrewPanel; }
  /// Taps free screws that no box wants until so many wait in the tray; false when there are too few of them.
  static bool park(int wanted) {
    // Runs over a copy, so a tap may change the level's list without upsetting the loop.
    for (const Ref<Screw>& screw : std::vector(game().GetScrewLevel()->GetScrewList())) {
      if (tray().GetOccupiedHoles() >= wanted) break;
      if (screw && !screw->isMoving() && slotForTap(game().play().row(), screw->color()) < 0 &&
          !screw->BlockedByOther())
        screw->OnClickScrew();
    }
    // Asked again because the loop also ends when the screws run out.
    return tray().GetOccupiedHoles() >= wanted;
  }
  /// Plays to the end whatever it takes.
  static bool winAnyhow() {
    // There are at most five rounds of play. A win, or a playOn that fails, ends the loop before
    // any revive is asked for.
    for (int revives = 0; revives < 5 && playOn() && game().gameOver(); ++revives) {
      if (!until([] { return bool(UIManager::Instance()->ExistsUI<ReviveController>()); })) return false;
      EventManager::Instance().TriggerEvent(EventKeys::AutoAddBoxOrRevive);
      // Waits until the loss is cleared as well, or the next round would take the old loss for a
      // new one.
      if (!until([] { return inLevel() && !game().gameOver(); })) return false;
    }
    return game().gameWin();
  }
};

TEST_F(Play, TheHammerBreaksAPieceAndKeepsItsScrews) {
  playLevel(12);
  auto level = game().GetScrewLevel();
  Ref<PartInterface> piece = world().all<PartInterface>().front();
  // This reference turns empty once the object is destroyed; a piece that merely fell would still
  // be there.
  Ref<Object> body = &piece->object();
  const int held = int(piece->collidingScrews().size()), pieces = level->GetBlockLeft();
  ASSERT_GT(held, 0);
  piece->ShowBreakPartAnim();
  // The strike lies between 0.9 and 1.1 seconds: nothing may have changed at the first check,
  // everything must have at the second.
  runFor(0.9);
  EXPECT_EQ(countOf(eScrewStatus::Free), level->getScrewTotal()) << "before it strikes";
  runFor(0.2);
  EXPECT_FALSE(body) << "it breaks and does not fall";
  EXPECT_EQ(level->GetBlockLeft(), pieces - 1);
  EXPECT_EQ(countOf(eScrewStatus::Free), level->getScrewTotal() - held);
  EXPECT_TRUE(winAnyhow());
}

TEST_F(Play, AParkedScrewIsNoTargetForTheHammer) {
  playLevel(12);
  ASSERT_TRUE(park(1));
  runFor(1.5);
  // The first hole holds the parked screw's index in the screw list.
  Ref<Screw> parked = game().GetScrewLevel()->GetScrewList()[size_t(game().play().state().holes[0])];
  int hammers = ProfileManager::Instance().getHammerCount(), pieces = game().GetScrewLevel()->GetBlockLeft();
  hud().ShowBoosterTip(ItemType::Hammer);
  parked->OnClicked();
  runFor(1.5);
  EXPECT_EQ(ProfileManager::Instance().getHammerCount(), hammers);
  EXPECT_EQ(game().GetScrewLevel()->GetBlockLeft(), pieces);
}

/// What was paid for is there after a new start, however early the player left.
TEST_F(Play, ABoosterIsNotLostWhenTheGameIsLeftDuringItsShow) {
  playLevel(12);
  game().AddOneHole(false);
  // Short enough to leave while the booster is still being shown.
  runFor(0.3);
  startAgain();
  ASSERT_TRUE(until([] { return inLevel(); })) << "no screw has moved, but a hole was bought";
  EXPECT_EQ(tray().currentHoleCount(), tray().initHoleCount + 1);

  ASSERT_TRUE(park(2));
  game().ClearCurrentScrews({});
  runFor(0.3);
  startAgain();
  ASSERT_TRUE(until([] { return inLevel(); }));
  EXPECT_EQ(tray().GetOccupiedHoles(), 0);
  // The two parked screws have left the tray for the cache, though the start cut their way there
  // short.
  EXPECT_EQ(countOf(eScrewStatus::Cache), 2);
  EXPECT_TRUE(winAnyhow());
}

TEST_F(Play, ScrewsSitAsBeforeAfterANewStart) {
  playLevel(12);
  for (int i = 0; i < 4; ++i) {
    Ref<Screw> next;
    ASSERT_TRUE(until([&] { return bool(next = nextScrew()); }));
    next->OnClickScrew();
  }
  runFor(3);
  // The result is not asserted: a screw in the tray is compared too if one can be had.
  park(1);
  runFor(3);
  auto seats = [] {
    // Kept by id, because the new start builds other screw objects.
    std::map<int, std::pair<glm::vec3, glm::vec3>> seats;
    for (const Ref<Screw>& screw : game().GetScrewLevel()->GetScrewList()) {
      // Still true for screws that have long come to rest away from their piece, so this picks
      // those in boxes and tray.
      if (screw && screw->isMoving()) seats[screw->id] = {screw->object().position(), screw->object().worldScale()};
    }
    return seats;
  };
  auto before = seats();
  ASSERT_FALSE(before.empty());
  startAgain();
  ASSERT_TRUE(until([] { return inLevel(); }));
  auto after = seats();
  ASSERT_EQ(after.size(), before.size());
  for (const auto& [id, seat] : before) {
    EXPECT_LT(glm::distance(seat.first, after[id].first), 0.01f) << id;
    EXPECT_LT(glm::distance(seat.second, after[id].second), 0.01f) << id;
  }
}

TEST_F(Play, ALostLevelWaitsForItsReviveAfterANewStart) {
  playLevel(levelOf("PineTree"));
  // As many screws as the tray has holes at first, which loses the level.
  ASSERT_TRUE(park(tray().initHoleCount));
  ASSERT_TRUE(until([] { return game().gameOver(); }));
  runFor(1);
  startAgain();
  ASSERT_TRUE(until([] { return ScrewGame::Instance() && UIManager::Instance()->ExistsUI<ReviveController>(); }));
  EXPECT_TRUE(game().gameOver());
  EXPECT_TRUE(winAnyhow());
}

TEST_F(Play, KeysAndMergePiecesAreGatheredOnceThoughThePlayerLeaves) {
  constexpr int64_t BakeryWeek = 20823;  // in days
  writeFile(dataFolder() + "/remote_config.json", R"({"merge_event_start_level": 1})");
  startAgain();
  step(10);  // the settings arrive, and hold from the next start on
  startAgainAt(BakeryWeek * TimeUtil::MILLISECS_PER_DAY);
  playLevel(12);
  EXPECT_FALSE(game().play().state().merge) << "the player doesn't know its board yet";
  MergeActivity::getActivity()->startActivity();
  // The level begun before the activity has no merge pieces in its state, so it is begun once
  // more.
  game().StartLevel(false, {});
  ASSERT_TRUE(until(inLevel));
  std::vector<int> hidden;
  for (auto [box, piece] : game().play().state().merge.value()) hidden.push_back(piece);
  ASSERT_EQ(hidden.size(), 2u);
  const int hung = int(world().all<ElementKey>().size());
  ASSERT_GT(hung, 0);
  for (int times = 0; !game().gameWin(); ++times) {
    Ref<Screw> next;
    // Ends with a screw to tap or with the game decided; an empty screw means the latter.
    ASSERT_TRUE(until([&] { return game().gameWin() || game().gameOver() || (next = nextScrew()); }));
    if (!next) break;
    next->OnClickScrew();
    // The wait differs from turn to turn: 1 frame, then 18, 35 and so on up to 120, then 12. All
    // 125 lengths come up before one repeats.
    step(1 + 17 * times % 125);  // while keys fly, boxes close and pieces are on their way
    if (game().gameWin() || game().gameOver()) break;
    startAgain();
    // The saved game may turn out to be decided already, and then the level is never open for
    // play.
    ASSERT_TRUE(until([] { return inLevel() || (ScrewGame::Instance() && (game().gameOver() || game().gameWin())); }));
  }
  ASSERT_TRUE(winAnyhow());
  std::vector<int> pieces = MergeActivity::getActivity()->model->cacheCollect;
  // Pieces are gathered in another order than the boxes list them. Sorted, the lists differ if one
  // is lost or counted twice.
  std::ranges::sort(pieces);
  std::ranges::sort(hidden);
  EXPECT_EQ(CollectActivity::getActivity()->getUnshownKeys(), hung);
  EXPECT_EQ(pieces, hidden);
}

/// Nothing is drawn anew while nothing moves, and a key that swings for ever would keep the whole toy moving.
TEST_F(Play, KeysOnScrewsComeToRest) {
  playLevel(12);
  // A turning toy would move its keys along and change their places.
  ScrewGame::Instance()->enableAutoRotate = false;
  runFor(20);
  auto places = [] {
    std::vector<uint32_t> versions;
    for (ElementKey* key : world().all<ElementKey>()) versions.push_back(key->object().placeVersion());
    return versions;
  };
  const auto before = places();
  ASSERT_FALSE(before.empty());
  runFor(1);
  EXPECT_EQ(places(), before);
}

/// They would stick out of whatever lies on them: keys are hidden there, and screws are small.
TEST_F(Play, KeysAndScrewsUnderAPieceAreSeenWhenThatHasGone) {
  playLevel(23);
  size_t hidden = 0, seen = 0, small = 0;
  for (int moves = 0; moves < 25; ++moves) {
    for (ElementKey* key : world().all<ElementKey>()) {
      const auto* screw = key->object().parent()->get<Screw>();
      if (!screw) continue;  // it flies
      const bool isFree = game().play().graph().GetPartsBlockScrew(screw->id).empty();
      EXPECT_EQ(key->object().get<MeshRenderer>()->isEnabled(), isFree) << screw->id;
      // Both counts must end above zero, or the check would have passed without meeting one of the
      // cases.
      ++(isFree ? seen : hidden);
    }
    for (const Ref<Screw>& screw : game().GetScrewLevel()->GetScrewList()) {
      // Scale 1 is full size; whatever is smaller must still sit in its place with a piece over
      // it.
      if (!screw || screw->animNode->localScale().x == 1) continue;
      EXPECT_FALSE(screw->isMoving()) << screw->id;
      EXPECT_FALSE(game().play().graph().GetPartsBlockScrew(screw->id).empty()) << screw->id;
      ++small;
    }
    if (Ref<Screw> next = nextScrew()) next->OnClickScrew();
    runFor(2);  // what it held has left the toy
  }
  EXPECT_GT(seen, 0u);
  EXPECT_GT(hidden, 0u);
  EXPECT_GT(small, 0u);
}

/// Pieces that are set into each other would be thrown apart, and those that come to rest would lie there for ever.
TEST_F(Play, WhatFallsPassesTheRestOfTheToy) {
  playLevel(12);
  auto piece = [](const char* name, glm::vec3 place, glm::vec3 size) -> Object& {
    Object& object = world().create(name);
    object.setLayer(layerNamed("Part"));
    object.setPosition(place);
    object.add<BoxCollider>().set({0, 0, 0}, size);
    object.add<Body>();
    return object;
  };
  // Far to the side of the toy. The shelf reaches from -0.2 to 0 in height and the other piece
  // from -0.1 to 0.1, so they overlap by 0.1.
  piece("shelf", {40, -0.1f, 0}, {3, 0.2f, 3});
  Ref<Object> falling = &piece("falling", {40, 0, 0}, {1, 0.2f, 1});
  falling->add<AutoDestroy>().Init(falling->get<Body>(), {0, 1, 0});
  step(20);
  EXPECT_NEAR(falling->position().x, 40, 0.01f);
  // It can vanish only by getting past the shelf instead of resting on it.
  EXPECT_TRUE(until([&] { return !falling; }, 6));
}

/// A finger that takes a screw and at once wants the level anew.
TEST_F(Play, NothingFallsOutOfAToyThatIsPutAway) {
  playLevel(12);
  // Each round begins the level anew one frame later, from 1 to 29, to meet the screw at different
  // moments of its way out.
  for (int frames = 1; frames < 30; ++frames) {
    const LevelGraph& graph = game().play().graph();
    Ref<Screw> last;  // of its piece
    for (const Ref<Screw>& screw : game().GetScrewLevel()->GetScrewList()) {
      if (screw->BlockedByOther()) continue;
      for (size_t piece = 0; piece < graph.countPieces(); ++piece) {
        // The sole holder of a piece: once it is taken, that piece falls.
        if (graph.holders(int(piece)) == std::vector{screw->id}) last = screw;
      }
    }
    ASSERT_TRUE(last);
    last->OnClickScrew();
    step(frames);
    // Clears what fell rightly before the restart, so that whatever is found afterwards came out
    // of the old toy as it was put away.
    for (AutoDestroy* falling : world().all<AutoDestroy>()) destroyNow(&falling->object());
    game().StartLevel(true, {});
    step();
    EXPECT_TRUE(world().all<AutoDestroy>().empty()) << "after " << frames << " frames";
    ASSERT_TRUE(until([] { return inLevel(); }));
  }
}
