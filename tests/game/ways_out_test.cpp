/*
 * Follows the player into pages and out again, and checks that stray taps buy nothing, that cross,
 * back key and main button end alike, and that pages come in the right order. Much of it turns on
 * the queue of checks that home runs after a level. Tests put a check of their own into it, which
 * shows a page or waits and then passes control on through next, and take it out again at the end.
 * The rest is timing: what a finger pressed before, during or after such a page may still bring
 * about.
 */
#include "activities/event_play.h"
#include "activities/jungle_quest/quest_river.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "activities/race/race_activity.h"
#include "activities/win_streak/win_streak_popups.h"
#include "ads/ad_manager.h"
#include "assets/res_manager.h"
#include "engine/input/input.h"
#include "engine/lifetime/requests.h"
#include "foundation/event_manager.h"
#include "foundation/event_params.h"
#include "puzzle/screens/level_failed_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "shop/pack_pages.h"
#include "shop/store_popup_controller.h"

/// How a player gets into a page and out of it again: never by a tap that was meant for something else, and whichever
/// way he takes, to the same end.
class WaysOut : public EventPlay {
 protected:
  static ProfileManager& player() { return ProfileManager::Instance(); }
  // Looks at the front popup at this moment and does not wait. One that lies under another does
  // not count, and no popup at all gives false.
  template <class Popup>
  static bool isOpen() {
    return dynamic_cast<Popup*>(UIManager::Instance()->frontPopup().get()) != nullptr;
  }
};

/// The screws are tapped in the beat of somebody who looks for the next one meanwhile, and takes any that he sees: a
/// popup is noticed at the next tap only.
TEST_F(WaysOut, WhoTapsScrewsInAHurryBuysNothingWhenTheLevelIsLost) {
  constexpr int Losses = 100;
  constexpr double Beat = 0.4;
  int screens = 0;
  // With so many coins a stray tap on something for sale would go through and be seen in the
  // balance.
  player().addMoney(100000, "test", "", true, false);
  playLevel(levelOf("Chest"));
  // Any system screen counts, be it an ad or a purchase. The number must stay 0 to the end.
  scriptSystemScreens([&](const std::string&) { return ++screens, "watch"; });
  const int money = coins();
  glm::vec2 place{360, 640};
  const LayerMask solid =
      layerMask(layerNamed("Screw")) | layerMask(layerNamed("Part")) | layerMask(layerNamed("PartCube"));
  // A screw is seen when the ray to its head meets the screw itself first and not a piece in front
  // of it. It must also be free and at rest.
  auto isSeen = [&](const Ref<Screw>& screw) {
    if (!screw) return false;
    auto hit = castRay(Camera::ofScene()->ray(screenPointOf(screw->object())), 1000, solid);
    return hit && hit->object == &screw->object() && !screw->isMoving() && !screw->BlockedByOther();
  };
  for (int losses = 0, beats = 0; losses < Losses && !HasFailure(); ++beats) {
    // Allows 60 beats for each loss, 6000 in all, so that a player who no longer loses fails the
    // test and does not run on forever.
    ASSERT_LT(beats, Losses * 60) << losses;
    if (game().curMovedScrewCount() > 40) {  // enough for it to be lost again
      game().StartLevel(false, {});
      ASSERT_TRUE(until(inLevel));
    }
    // Asked before the tap: a popup that opens during this beat is not yet noticed, and only the
    // tap of the next beat falls on it.
    const bool hasSeen = isOpen<ReviveController>();
    const auto& screws = game().GetScrewLevel()->GetScrewList();
    if (game().gameOver()) {
      // Walks over 7 columns and 11 rows, so that 77 losses pass before a place comes again. Loss
      // 8 taps at 120 + 80 = 200 and 400 + 480 = 880.
      place = {120 + losses % 7 * 80, 400 + losses % 11 * 60};  // anywhere on the toy
    } else if (auto screw = std::ranges::find_if(screws, isSeen); screw != screws.end()) {
      place = screenPointOf((*screw)->object());
    } else {
      drag({200, 640}, {420, 600});  // there are more behind
    }
    const double next = gameClock().realSeconds() + Beat;
    tap(place);
    // Moves the moment of the loss by 0 to 23 steps, so that the next tap meets the popup at
    // different stages of its opening.
    if (game().gameOver() && !hasSeen) step(losses % 24);  // the loss comes at any moment of the beat
    while (gameClock().realSeconds() < next) step();
    if (!hasSeen) continue;
    ++losses;
    ASSERT_EQ(coins(), money) << losses;
    ASSERT_EQ(screens, 0) << losses;
    ASSERT_TRUE(on<ReviveController>()) << losses;
    // Goes on without paying, so the balance can be compared with the same number after each loss.
    EventManager::Instance().TriggerEvent(EventKeys::AutoAddBoxOrRevive);
    ASSERT_TRUE(until(inLevel));
  }
}

/// The last pages of things that pay, or that end. Only their main button used to do what they are for.
TEST_F(WaysOut, CrossBackKeyAndMainButtonLeadToTheSameEnd) {
  struct Page {
    const char* name;
    // Brings the page up from home, and gives false when it does not come.
    std::function<bool()> comes;
    // Tells whether the page has had its effect. It is asked in the same words whichever way the
    // page was left.
    std::function<bool()> hasDone;
  };
  const int64_t passEnd = Monday + 60 * Day;
  const Page pages[] = {
      {"the pass that was bought to go on in a lost level",
       [this] {
         // The level must be lost and the revive popup open before the page of the bought pass is
         // laid over it, or there would be nothing to go on with.
         playLevel(60);
         game().OnGameOver(0, false);
         if (!until([] { return on<ReviveController>(); })) return false;
         BattlePassPurchaseOverController::createAndPopup(*BattlePassActivity::getBattlePassActivity(), "revive");
         return on<BattlePassPurchaseOverController>() != nullptr;
       },
       [] { return until(inLevel, 5) && !game().gameOver(); }},
      {"the end of a pass",
       [&] {
         // The pass is given its state before the restart, because the page comes up when the game
         // starts after the end and finds it so.
         BattlePassActivity::getBattlePassActivity()->setStatus(2);
         BattlePassActivity::getBattlePassActivity()->setCollectCount(1);
         startAgainAt(passEnd);
         return comesUp<BattlePassEndController>();
       },
       [] { return isBackHome(60) && !BattlePassActivity::getFinishActivity(); }},
      {"the end of a streak",
       [this] {
         // The streak is begun on the Thursday of its week. The restart on the next Monday then
         // finds one that has run out.
         startAgainAt(Monday + 3 * Day + Hour);
         if (!isBackHome() || !WinStreakActivity::getActivity()) return false;
         WinStreakActivity::getActivity()->model->isStart = true;
         step(10);
         startAgainAt(Monday + 7 * Day);
         return comesUp<WinStreakFinishPopupController>();
       },
       [] { return isBackHome(60) && !WinStreakActivity::getActivity(); }},
  };
  // Looks through the whole popup for the name, since the pages keep their buttons in different
  // places. False means that nothing was tapped.
  auto press = [](const char* name) {
    Ref<UIPopupBase> popup = onTop();
    return tap(Ref<Object>(popup->object().findDeep(name)));
  };
  for (const Page& page : pages) {
    for (const char* way : {"btn_close", "btn_green", "back"}) {
      SCOPED_TRACE(format("{0}, {1}", page.name, way));
      // Three pages by three ways make nine runs, each from an empty store, because leaving a page
      // once changes what is saved.
      quitNow();
      store().removeAll();
      hasSeenOffers();
      start();
      comeAt(Monday + 9 * Hour);
      ASSERT_TRUE(page.comes());
      // Made a string so that the letters are compared and not two pointers.
      if (way == std::string("back")) {
        back();
      } else if (!press(way)) {
        continue;  // it has none
      }
      EXPECT_TRUE(page.hasDone());
    }
  }
}

/// Whatever a popup has to do at its end it does in `onClose`, which the back key calls.
TEST_F(WaysOut, EveryCrossCallsWhatTheBackKeyCalls) {
  int crosses = 0;
  for (const auto& [name, path] : UIPathHelper::all()) {
    std::shared_ptr<const Template> page;
    // A page that cannot be loaded throws, and page then stays null and is passed over below.
    try {
      page = ResManager::Instance()->LoadUI(path).PrefabObj;
    } catch (const std::exception&) {
    }
    if (!page) continue;  // nobody has drawn it, or a merge event says which
    Object& popup = instantiate(*page, &UIManager::Instance()->object());
    if (popup.get<UIPopupBase>()) {
      for (Button* button : popup.allBelow<Button>(true)) {
        // The missing first letter is on purpose in effect: "lose" fits both btn_close and
        // btnClose.
        if (!button->object().name.starts_with("btn") || !button->object().name.ends_with("lose")) continue;
        const std::string method = button->method();
        // A button without a named method is let pass. One that names a method must name onClose.
        EXPECT_TRUE(method.empty() || method.ends_with("onClose")) << name << ": " << method;
        ++crosses;
      }
    }
    destroyNow(&popup);
  }
  // Without this the test would also pass if no cross were found at all, for instance after the
  // buttons were renamed.
  EXPECT_GT(crosses, 40);
  logged();
}

TEST_F(WaysOut, HomeWaitsWhileThePlayerIsElsewhere) {
  comeAt(Monday + 9 * Hour);
  struct Place {
    const char* name;
    std::function<void()> go, comeBack;
  };
  const Place places[] = {
      {"the shop", [] { home().onClickShop(); }, [] { home().onClickMain(); }},
      {"the rankings", [] { home().onClickLeaderBoard(); }, [] { home().onClickMain(); }},
      {"the shop over home", [] { StorePopupController::createAndPopup({}); },
       [] { UIManager::Instance()->CloseUI<StorePopupController>(); }},
  };
  for (const Place& place : places) {
    SCOPED_TRACE(place.name);
    bool hasOpened = false;
    auto& check = HomeQueues::checks()["checkVipPop"];  // nobody's
    // Only notes that its turn has come and passes on at once, so the flag tells whether home has
    // begun to work through its queue.
    check = [&](HomeQueues::Next next) { hasOpened = true, next(); };
    place.go();
    home().queues.run(HomeQueues::Kind::LevelFinish);
    runFor(3);
    EXPECT_FALSE(hasOpened);
    place.comeBack();
    // Closes whatever page comes first at each look, since the checks before this one may have
    // something to show, and then tells whether its turn has come.
    EXPECT_TRUE(until([&] { return onTop() ? onTop()->Close() : void(), hasOpened; }, 60));
    // The check refers to hasOpened, which ends with this turn of the loop, so it must not stay in
    // the table.
    check = nullptr;
    ASSERT_TRUE(isBackHome(60));
  }
}

TEST_F(WaysOut, NothingOpensAtHomeBetweenAFingerAndPlay) {
  comeAt(Monday + 9 * Hour);
  auto& check = HomeQueues::checks()["checkVipPop"];  // nobody's
  check = [](HomeQueues::Next next) { StorePopupController::createAndPopup(std::move(next)); };
  const glm::vec2 play = screenPointOf(home().homeButton->object());
  // The finger is down on play before the queue runs and lifts after it. The page has to wait, and
  // the lifted finger still starts the level.
  input().down(0, play);
  step();
  home().queues.run(HomeQueues::Kind::LevelFinish);
  step(20);
  input().up(0, play);
  EXPECT_TRUE(until(inLevel, 10));
  controller().onHome(false);
  ASSERT_TRUE(isBackHome());
  // A finger that rests at the edge and not on play must not hold the page back.
  input().down(1, {20, 640});  // the hand that holds the phone
  step();
  home().queues.run(HomeQueues::Kind::LevelFinish);
  EXPECT_TRUE(comesUp<StorePopupController>()) << "it stays there";
  check = nullptr;
}

TEST_F(WaysOut, WhatFollowsAPageComesBeforeWhatHomeHasToSay) {
  comeAt(Monday + 9 * Hour);
  auto& check = HomeQueues::checks()["waitForTheWay"];  // the first
  // The usual check is kept and put back at the end, as this place in the queue is not a free one
  // like the other tests use.
  const HomeQueues::Check usual =
      std::exchange(check, [](HomeQueues::Next next) { StorePopupController::createAndPopup(std::move(next)); });
  // The page has a follower of its own, and home's queue is started while it is still open. Once
  // it closes both want to come, and the follower has to win.
  PiggyBankController::createAndPopup([] { RemoveAdsController::createAndPopup({}); });
  home().queues.run(HomeQueues::Kind::LevelFinish);
  onTop()->Close();
  ASSERT_TRUE(until([] { return isOpen<RemoveAdsController>(); }));
  // Looks for the page anywhere and not only in front, where the follower would hide it.
  EXPECT_FALSE(UIManager::Instance()->ExistsUI<StorePopupController>()) << "two pages, one over the other";
  onTop()->Close();
  EXPECT_TRUE(until([] { return isOpen<StorePopupController>(); }));
  check = usual;
}

TEST_F(WaysOut, WhoAlwaysGoesOnAtOnceSeesWhatHeHasMissed) {
  comeAt(Monday + 9 * Hour);
  auto& check = HomeQueues::checks()["checkVipPop"];  // nobody's
  check = [](HomeQueues::Next next) { StorePopupController::createAndPopup(std::move(next)); };
  for (int level = 0; level < 2; ++level) {
    enterLevel();
    game().OnGameWin(0);
    ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
    ASSERT_TRUE(press("body/next"));
    // Taps at each look until the button can be reached, so he is off before home has shown its
    // page. After two such levels home must insist on it.
    ASSERT_TRUE(until([] { return tap(Ref<Object>(&home().homeButton->object())); }));
  }
  EXPECT_TRUE(comesUp<StorePopupController>());
  check = nullptr;
}

/// He has not waited for what home had to say the last time; now only icons leap there, for a second.
class InAHurry : public WaysOut {
 protected:
  void SetUp() override {
    WaysOut::SetUp();
    comeAt(Monday + 9 * Hour);
    home().queues.run(HomeQueues::Kind::LevelFinish);
    // Gets the pages of an ordinary arrival out of the way before the check is set that only
    // waits.
    for (int pages = 0; pages < 20; ++pages) goOn();
    // Takes a second and opens no page, so home is busy but the play button stays in sight.
    HomeQueues::checks()[Nobodys] = [](HomeQueues::Next next) { after(1, std::move(next)); };
  }
  void TearDown() override {
    // The table is reached through a static function and outlives the test, so the entry is
    // cleared before the world goes.
    HomeQueues::checks()[Nobodys] = nullptr;
    WaysOut::TearDown();
  }
  static void arrive() {
    // The second run begins while the first still has its second to wait. That is how home learns
    // that he did not stay for it.
    for (int arrivals = 0; arrivals < 2; ++arrivals) home().queues.run(HomeQueues::Kind::LevelFinish);
  }
  static Ref<Object> play() { return &home().homeButton->object(); }
  static constexpr const char* Nobodys = "checkVipPop";
};

TEST_F(InAHurry, PlayIsObeyedThatWasPressedBefore) {
  // Pressed before the arrival and lifted after it. The queue starts in between and must not
  // swallow the press.
  input().down(0, screenPointOf(*play()));
  step();
  arrive();
  input().up(0, screenPointOf(*play()));
  EXPECT_TRUE(until(inLevel, 10));
}

TEST_F(InAHurry, PlayIsObeyedBesideARestingFinger) {
  // Finger 5 stays down to the end, so each tap on play is made by another finger beside it.
  input().down(5, {73, 550});  // the hand that holds the phone, on an icon
  step(200);
  arrive();
  for (int taps = 0; taps < 6; ++taps) tap(play()), step(30);
  EXPECT_TRUE(until(inLevel, 1));
}

TEST_F(InAHurry, PlayIsForgottenOverAPage) {
  // Replaces the check that only waits by one that opens a page over the pressed button.
  HomeQueues::checks()[Nobodys] = [](HomeQueues::Next next) { StorePopupController::createAndPopup(std::move(next)); };
  arrive();
  ASSERT_TRUE(tap(play()));
  ASSERT_TRUE(until([] { return isOpen<StorePopupController>(); }));
  onTop()->Close();
  // The tap came before the page, and closing that must not bring it back to life. Five seconds
  // are well beyond the one that home was busy.
  EXPECT_FALSE(until(inLevel, 5));
}

TEST_F(InAHurry, PlayIsForgottenForWhatComesBetween) {
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"the shop",
       [] {
         // Goes to the shop and straight back, so play is in sight again, and yet the earlier tap
         // no longer counts.
         for (int tab : {HomeUIController::ShopPageIndex, HomeUIController::MainPageIndex})
           ASSERT_TRUE(until([&] { return tap(home().bottomButton[size_t(tab)]); }, 0.5));
       }},
      {"a call", [] { suspend(), step(2), resume(); }},
      {"a finger that lies on something else when the level is due",
       [] {
         const glm::vec2 portrait = screenPointOf(*home().avatarRoot);
         // The finger is held for 90 steps, so that it is still down when the waiting check is
         // over.
         input().down(0, portrait);
         step(90);
         input().up(0, portrait);
       }},
  };
  for (const auto& [name, comesBetween] : cases) {
    SCOPED_TRACE(name);
    arrive();
    ASSERT_TRUE(tap(play()));
    step(20);
    // The button stays pressed in while its tap waits to be obeyed, and goes back to 1 when the
    // tap is forgotten.
    EXPECT_LT(play()->get<Button>()->give(), 1) << "he sees that it counts";
    comesBetween();
    EXPECT_FALSE(until(inLevel, 5));
    EXPECT_EQ(play()->get<Button>()->give(), 1);
  }
}

TEST_F(WaysOut, WhoFallsIntoTheRiverSeesItBeforeTheNextTry) {
  comeAt(Monday + 9 * Hour);
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"retry",
       [] {
         // Says yes for as long as the question is there, as it may be asked more than once before
         // the level is given up.
         hud().onClickRetry();
         while (on<RetryConfirmController>()) ASSERT_TRUE(press("BasePopup/answers/yes"));
       }},
      {"play again",
       [] {
         game().OnGameOver(0, false);
         // The revive popup is refused until it stays away, and only then does the page of the
         // lost level come.
         ASSERT_TRUE(until([] { return on<ReviveController>(); }));
         while (on<ReviveController>()) ASSERT_TRUE(press("body/BasePopup/bg/btn_close"));
         ASSERT_TRUE(on<LevelFailedController>());
         ASSERT_TRUE(press("BasePopup/again"));
       }},
  };
  for (const auto& [name, loseAndTryAgain] : ways) {
    SCOPED_TRACE(name);
    // Begun anew for each way, because the first one has used up its fall.
    QuestActivity::getQuestActivity()->startQuest();
    enterLevel();
    nextScrew()->OnClickScrew();
    step(120);
    loseAndTryAgain();
    EXPECT_TRUE(until([] { return isOpen<QuestActivityMainController>(); }, 5));
    // Presses back at each look, and so leaves the page of the quest and whatever follows until
    // the level is there.
    EXPECT_TRUE(until([] { return back(), step(30), inLevel(); }, 5)) << "and plays on";
    EXPECT_FALSE(QuestActivity::getQuestActivity()->hasResult()) << "once";
    // The new try is won and left for home, where the next way has to begin.
    game().OnGameWin(0);
    ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
    press("body/next");
    ASSERT_TRUE(isBackHome(60));
  }
}

/// An ad may need a moment to appear, in which a finger finds the button again.
TEST_F(WaysOut, PlayAgainCostsOnePointHoweverLongAnAdTakes) {
  AdManager& ads = AdManager::Instance();
  playLevel(60);
  ASSERT_TRUE(until([&] { return ads.isInterstitialReady(); }));
  // An ad has to be ready and its limits lifted before the level is lost, or the test would pass
  // without one. The count of shown further down makes sure of it.
  ads.debugInterstitial = true;
  ads.interLocationCapInfo.Interstitial_cap_on_fail_retry_enabled = true;
  ads.setInterFirstInstallCapInfo("{}", false);
  ads.setInterNormalCapInfo("{}", false);
  int shown = 0;
  // Holds "watch" back until the 60th call, so that the ad is still on its way while the taps go
  // on.
  scriptSystemScreens([&](const std::string&) { return ++shown < 60 ? "" : "watch"; });
  player().setEnergy(5);
  LevelFailedController::createAndPopup();
  ASSERT_TRUE(on<LevelFailedController>());
  // Noted once and tapped blindly afterwards, as a finger does that stays where the button was.
  const glm::vec2 again = screenPointOf(*onTop()->object().find("BasePopup/againForEnergy"));
  // Twelve taps with 6 steps after each cover more than 72 steps. Together they may cost one
  // point: 5 becomes 4.
  for (int taps = 0; taps < 12; ++taps) tap(again), step(6);
  EXPECT_TRUE(until(inLevel));
  EXPECT_GT(shown, 0) << "there was an ad";
  EXPECT_EQ(player().getEnergy(), 4);
}

TEST_F(WaysOut, OffersTurnOnPastThePass) {
  comeAt(Monday + 9 * Hour);
  playLevel(60);
  ReviveController::createAndPopup("clear_screw");
  auto* revive = on<ReviveController>();
  ASSERT_TRUE(revive);
  revive->packs->show({"pass", "bundle0", "bundle1"}, {"pass", "bundle0", "bundle1"}, "revive", *revive);
  std::vector<size_t> lit;
  // The number of the first lit dot. With none lit it is the number of dots, here 3, which the
  // expected list does not contain.
  auto page = [&] {
    const auto& dots = revive->packs->pointNodeList;
    return size_t(std::ranges::find_if(dots, [](const Ref<Object>& dot) { return dot->isActive(); }) - dots.begin());
  };
  // Reads first and then waits a little longer than a page stays, so that each reading falls after
  // a change. The surplus adds up, to 4 * 0.4 = 1.6 seconds at the fifth reading, and has to stay
  // below the time of one page.
  for (int turns = 0; turns < 5; ++turns) lit.push_back(page()), runFor(revive->packs->changePageTime + 0.4);
  EXPECT_EQ(lit, (std::vector<size_t>{0, 1, 2, 0, 1}));
}
