/*
 * Plays levels by touch and checks what the player notices: which presses count, which effects
 * show, what stays in place and when coins are counted. The tests start from a level or from home,
 * act through screen points or straight through the controllers, and then step frames until the
 * effect is due. Several look at single frames, since a jump that lasts for one frame is already a
 * fault to the eye.
 */
#include "assets/locale_manager.h"
#include "engine/drawing/particles.h"
#include "game/photographed_world.h"
#include "puzzle/auto_destroy.h"
#include "puzzle/part.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/loading_level_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screw.h"
#include "shop/energy_supple_controller.h"
#include "shop/pack_pages.h"
#include "ui/core/home_landings.h"
#include "ui/widgets/tips.h"

/// What a finger feels in a level.
class Feel : public PhotographedWorld<> {
 protected:
  // Compares only the start of the name, so an effect is counted whatever follows in the name of
  // its object.
  static size_t countEffects(const char* name) {
    return size_t(std::ranges::count_if(world().all<Particles>(),
                                        [&](Particles* cloud) { return cloud->object().name.starts_with(name); }));
  }
  static bool hasSeenTheToy() { return inLevel() && !UIManager::Instance()->ExistsUI<LoadingLevelController>(); }
};

TEST_F(Feel, APressThatDriftsIsATapAsOnAButton) {
  playLevel(12);
  struct Case {
    float drift;
    bool isTap;
  };
  // A drift of 80 is a drag and must leave the screw alone; 3 and 9 still count as taps. Each case
  // looks for a screw anew, as the one before may have flown off.
  for (auto [drift, isTap] : {Case{80, false}, {3, true}, {9, true}}) {
    Ref<Screw> screw = screwInSight(false);
    ASSERT_TRUE(screw);
    const glm::vec2 place = screenPointOf(screw->object());
    drag(place, place + glm::vec2(drift, 0));
    EXPECT_EQ(screw->isMoving(), isTap) << drift;
    step(200);  // the model comes to rest
  }
}

/// He stops half a second after he has seen the toy, and by then his finger was on a drill a few times.
TEST_F(Feel, WhoGoesOnTappingPlayUsesNoToolUp) {
  atLevel(20);
  ASSERT_TRUE(isBackHome());
  const glm::vec2 play = screenPointOf(home().homeButton->object());
  for (double beat : {0.15, 0.2, 0.25, 0.3, 0.35, 0.4}) {
    SCOPED_TRACE(beat);
    // With one of each in stock a stray tap would really use something up, and the count below
    // would show it. The wanted tap at the end spends one drill, which the next beat replaces.
    for (ItemType tool : {ItemType::AddHole, ItemType::Hammer, ItemType::Cleaner})
      ProfileManager::Instance().addItem(tool, 1, "test", "");
    const int drills = ProfileManager::Instance().getAddHoleCount();
    // Time counts only once the toy is seen, and the beat in which it appears counts in full. At a
    // beat of 0.2 `sinceSeen` is then 0.2, and two more taps follow, at 0.2 and 0.4, before 0.6
    // ends the loop. At 0.4 there is just one more.
    for (double sinceSeen = 0; sinceSeen < 0.5; sinceSeen += hasSeenTheToy() ? beat : 0) tap(play), runFor(beat);
    EXPECT_EQ(ProfileManager::Instance().getAddHoleCount(), drills);
    EXPECT_EQ(hud().useBoosterType, ItemType::None);
    EXPECT_EQ(onTop(), nullptr);
    EXPECT_TRUE(tap(hud().getItemNode(ItemType::AddHole)));
    EXPECT_EQ(ProfileManager::Instance().getAddHoleCount(), drills - 1) << "by now it's meant";
    controller().onHome(false);
    ASSERT_TRUE(isBackHome());
  }
}

TEST_F(Feel, WhoGoesOnTappingAToolGetsItSoon) {
  atLevel(20);
  ASSERT_TRUE(isBackHome());
  for (double beat : {0.15, 0.3, 0.4}) {
    SCOPED_TRACE(beat);
    ProfileManager::Instance().addItem(ItemType::AddHole, 1, "test", "");
    const int drills = ProfileManager::Instance().getAddHoleCount();
    tap(screenPointOf(home().homeButton->object()));
    ASSERT_TRUE(until(hasSeenTheToy));
    const glm::vec2 drill = screenPointOf(*hud().getItemNode(ItemType::AddHole));
    // The other side of the test before: taps that go on must not put the tool off for good. A
    // beat of 0.15 gives nine taps here, one of 0.4 gives four, and by the last at least one drill
    // has to be spent.
    for (double sinceSeen = 0; sinceSeen < 1.3; sinceSeen += beat) tap(drill), runFor(beat);
    EXPECT_LT(ProfileManager::Instance().getAddHoleCount(), drills);
    controller().onHome(false);
    ASSERT_TRUE(isBackHome());
  }
}

TEST_F(Feel, WhatHomeSaysIsNotReadElsewhere) {
  atLevel(4);
  ASSERT_TRUE(isBackHome());
  for (const Ref<Object>& way : {home().bottomButton[0], Ref<Object>(&home().homeButton->object())}) {
    TipsController::showBlackTips(EnumTextKey::common_event_over);
    ASSERT_TRUE(tap(way));
    runFor(0.5);
    EXPECT_FALSE(UIManager::Instance()->ExistsUI<TipsController>());
    home().onClickMain();
    runFor(1);
  }
}

TEST_F(Feel, WhatBlocksAScrewShowsItself) {
  playLevel(levelOf("Castle"));
  Ref<Screw> screw = screwInSight(true);
  ASSERT_TRUE(screw);
  tap(screenPointOf(screw->object()));
  EXPECT_FALSE(screw->isMoving());
  step(3);
  EXPECT_GT(countEffects("ScrewBlocked"), 0u);
  photograph("level_blocked");
  step(60);
  // Compared exactly, so the wobble has to end on zero and not merely close to it.
  EXPECT_EQ(screw->animNode->localAngles(), glm::vec3(0)) << "it stands straight again";
}

/// Else the piece would drop by a little each time, until its last screw can't be reached any more.
TEST_F(Feel, AScrewThatFliesOnFromTheTrayLeavesItsOldPieceAlone) {
  playLevel(levelOf("Fish"));
  // Copied before the first screw moves, so that a screw which has left its piece is still known
  // as one of its holders.
  std::vector<std::vector<int>> heldBy;
  for (size_t piece = 0; piece < game().play().graph().countPieces(); ++piece)
    heldBy.push_back(game().play().graph().holders(int(piece)));
  Ref<Screw> waiting;
  Ref<Hinge> hinge;
  // Looks for a piece that hangs on a hinge while one of its former screws waits in a hole. On
  // success `hinge` and `waiting` keep that pair for the check below.
  auto isFound = [&] {
    for (Part* part : game().GetScrewLevel()->object().allBelow<Part>()) {
      hinge = part->object().get<Hinge>();
      for (int id : hinge ? heldBy[size_t(part->index)] : std::vector<int>()) {
        waiting = game().GetScrewLevel()->GetScrewList()[size_t(id)];
        if (waiting && waiting->vo().status == eScrewStatus::Hole) return true;
      }
    }
    return false;
  };
  // Nothing is judged while something moves. Holes are cleared only after the search has failed,
  // so a screw that would do isn't swept away, and there is room for the next one.
  ASSERT_TRUE(until(
      [&] {
        if (game().play().isMoving()) return false;
        if (isFound()) return true;
        if (game().CanClearScrews() && game().play().occupiedHoles() > 3) game().ClearCurrentScrews({});
        if (Ref<Screw> screw = worstScrew()) screw->OnClickScrew();
        return false;
      },
      100));
  waiting->flyTo(game().extraScrewPanel->cacheNode, Screw::screwInCacheScale);
  step(60);
  // The hinge from before the flight is asked for, not a new search made: a piece that was hung up
  // again would have a hinge as well, just not this one.
  EXPECT_TRUE(hinge) << "it was hung up anew";
}

TEST_F(Feel, AFreedPieceLandsAndIsGone) {
  playLevel(12);
  bool landed = false;
  ASSERT_TRUE(until(
      [&] {
        if (Ref<Screw> screw = nextScrew()) screw->OnClickScrew();
        landed = landed || countEffects("PartLand") > 0;
        return landed;
      },
      60));
  step(2);
  photograph("level_landing");
  EXPECT_TRUE(until([] { return world().all<AutoDestroy>().empty(); }, 10));
}

TEST_F(Feel, TheHammerLeavesShardsInThePiecesColour) {
  playLevel(levelOf("Castle"));
  Ref<Screw> screw = screwInSight(true);
  ASSERT_TRUE(screw);
  auto* piece = screw->object().getInParents<PartInterface>();
  ASSERT_TRUE(piece);
  // Taken as a copy before the blow, since the piece may be gone when the shards fly.
  const Colour colour = piece->drawing()->colours().front();
  ProfileManager::Instance().setHammerCount(1);
  ASSERT_TRUE(tap(hud().itemNodeList[1]));
  tap(screenPointOf(screw->object()));
  // Also makes sure that the loop below has a cloud to look at; without one it would pass unseen.
  ASSERT_TRUE(until([] { return countEffects("HammerHit") > 0; }, 3));
  for (Particles* cloud : world().all<Particles>()) {
    if (cloud->object().name.starts_with("HammerHit")) EXPECT_EQ(cloud->look.colours.front(), colour);
  }
  step(4);
  photograph("level_hammer");
}

TEST_F(Feel, AfterAPurchaseThePagesOfPacksStandWhereTheyStood) {
  playLevel(12);
  ReviveController::createAndPopup("clear_screw");
  auto* revive = on<ReviveController>();
  ASSERT_TRUE(revive);
  const Ref<Object> strip = revive->packs->scrollView->contentNode;
  const glm::vec3 place = strip->position();
  revive->packs->remove("failoffer");  // what was bought leaves, and the others are laid out anew
  // Frame 0 is looked at before any step, so the strip may not even jump for the moment in which
  // the packs are laid out again.
  for (int frame = 0; frame < 4; ++frame) {
    EXPECT_EQ(strip->position(), place) << frame;
    step();
  }
}

TEST_F(Feel, APopupOverHomeShowsNoSecondCoinBar) {
  atLevel(12);
  ASSERT_TRUE(isBackHome());
  EnergySuppleController::createAndPopup({});
  auto* energy = on<EnergySuppleController>();
  ASSERT_TRUE(energy);
  // The two bars count as one if they lie on the same spot, where the popup's own covers that of
  // home.
  const glm::vec3 apart = energy->coinController->coinRoot->position() - homeLandings.coins->parent()->position();
  EXPECT_LT(glm::length(apart), 0.01f);
}

TEST_F(Feel, AfterAWinTheWayHopsOnAndTheCoinsAreCountedBeforeAnythingOpens) {
  playLevel(12);
  const auto coins = [] { return std::to_string(ProfileManager::Instance().getMoney()); };
  const std::string before = coins();
  const Ref<Object> cell(home().object().findDeep("cell1"));
  const glm::vec3 rest = cell->localPosition();
  game().showWin();
  auto* won = on<LevelCompleteController>();
  ASSERT_TRUE(won);
  EXPECT_NE(coins(), before);
  EXPECT_EQ(won->coinController->moneyLabel->text(), before) << "they are still to fly";
  ProfileManager::Instance().addMoney(7, "", "", true, false);
  step(30);
  // Say there were 100 coins and the win gave 20: the profile then holds 127, but the label shows
  // 107. Only the win's own coins are held back until they fly.
  EXPECT_EQ(won->coinController->moneyLabel->text(), std::to_string(std::stoi(before) + 7)) << "whatever else comes in";
  ASSERT_TRUE(press("body/next"));
  ASSERT_TRUE(until([&] { return cell->isActiveInTree(); }, 10));
  step();
  // One frame after home appears the cell must already stand away from its place, or the player
  // would see it at rest first and then jump.
  EXPECT_GT(glm::distance(cell->localPosition(), rest), 100) << "it comes from where the second one stands";
  while (home().isWayMoving()) {
    EXPECT_LE(UIManager::Instance()->getPopupCount(), 1) << "the win alone, which takes leave";
    step();
  }
  EXPECT_EQ(cell->localPosition(), rest);
  step(30);
  // The whole sum by now, with the win and the 7 coins that came in between.
  EXPECT_EQ(home().moneyLabel->text(), coins());
}
