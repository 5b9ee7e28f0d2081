/*
 * Plays the ways in which a player gets coins and tools, and the tips, rules and lessons around
 * them, from the home screen at level 5. The tests move the game on by frames, tap, and compare
 * ProfileManager's numbers with what the screen shows. Coins that fly are the point at which most
 * can go wrong: they are the player's before the counter shows them, the counter has to catch up
 * however the flight ends, and meanwhile a tap on it must not open the shop.
 */
#include "activities/race/race_popups.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "game/game_world.h"
#include "profile/owed_reward.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/unlock_popups.h"
#include "shop/daily/daily_wheel_controller.h"
#include "shop/store_popup_controller.h"
#include "shop/store_reward_controller.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/rules_popup.h"
#include "ui/widgets/tips.h"

/// What the player gets, is told and is taught, on the real screens.
class Rewards : public GameWorld {
 protected:
  void SetUp() override {
    GameWorld::SetUp();
    atLevel(5);
    ASSERT_TRUE(isBackHome());
  }
  // Half of 720 by 1280. Tapped where a page takes a tap anywhere.
  static constexpr glm::vec2 Middle{360, 640};
  template <class T>
  static bool isOpen() {
    return UIManager::Instance()->ExistsUI<T>();
  }
};

TEST_F(Rewards, ATapSendsEachToItsCounterOnce) {
  ProfileManager& profile = ProfileManager::Instance();
  int money = profile.getMoney(), hammers = profile.getHammerCount(), closed = 0;
  CommonRewardController::createAndPopup({{ItemType::Coin, 200}, {ItemType::Hammer, 2}}, [&] { ++closed; }, "test", "");
  step(20);
  tap(Middle);  // too early: nobody has seen them yet
  step(120);
  EXPECT_EQ(profile.getMoney(), money);
  // The second tap comes while the first is being answered. If it counted too, the player would
  // have 400 coins more and closed would be 2.
  tap(Middle);
  tap(Middle);
  EXPECT_TRUE(until([&] { return closed > 0; }, 5));
  step(120);
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(profile.getMoney(), money + 200);
  EXPECT_EQ(profile.getHammerCount(), hammers + 2);
  EXPECT_TRUE(atHome());
}

TEST_F(Rewards, AToolLeavesWhereItLiesWhileAPageCoversHome) {
  // The same gift twice: first with the home screen in sight, then with the daily wheel's page
  // over it.
  for (const bool isCovered : {false, true}) {
    if (isCovered) DailyWheelController::createAndPopup({});
    step(60);
    const int hammers = ProfileManager::Instance().getHammerCount();
    CommonRewardController::createAndPopup({{ItemType::Hammer, 1}}, {}, "test", "");
    step(60);
    const Ref<Object> tool = on<CommonRewardController>()->rewardNode->child(0);
    // Kept before the tap, as the place from which the tool may or may not move.
    const glm::vec3 place = tool->position();
    tap(Middle);
    ASSERT_TRUE(until([&] { return !tool->isActive(); }, 2));
    // Both sides are yes or no: under a page the tool has to vanish within 0.1 of its place, and
    // with home in sight it has to have moved further than that.
    EXPECT_EQ(glm::distance(tool->position(), place) < 0.1f, isCovered);
    EXPECT_EQ(ProfileManager::Instance().getHammerCount(), hammers + 1);
    ASSERT_TRUE(until([] { return !isOpen<CommonRewardController>(); }, 5));
  }
}

TEST_F(Rewards, CoinsFlyToTheBarThatWasShownLastInWhateverOrderTheOthersGo) {
  // A reference to the manager's own field, so each check below sees what it holds at that moment.
  const Ref<Object>& target = EffectManager::Instance()->coinNode;
  for (int level = 0; level < 3; ++level) {
    // An empty target stands for the home counter. From the second round on, this also shows that
    // the bars of the round before have taken themselves out.
    EXPECT_FALSE(target) << "the home screen's own counter";
    hud().show(true);
    EXPECT_EQ(target, hud().coinController->coinNode) << "level " << level;
    Ref<CoinController> popup = CoinController::CreateCoinController(*UIManager::Instance()->_popupNode);
    EXPECT_EQ(target, popup->coinNode);
    // The older bar goes first here, against the order in which they came. The target must stay
    // with the popup's and not be emptied by a bar that no longer holds it.
    hud().show(false);
    EXPECT_EQ(target, popup->coinNode);
    destroyNow(&popup->object());
  }
}

namespace {
class TestChest : public RaceRewardController {
 public:
  // The page that opens is a RaceRewardController and no TestChest, so the tests look for it under
  // that type. The reward is handed over, and closed is run when the page has gone.
  static void open(std::shared_ptr<OwedReward> owed, std::function<void()> closed) {
    openChest<RaceRewardController>({.from = {-3, -4, 0}, .owed = std::move(owed), .closed = std::move(closed)});
  }
};
}  // namespace

TEST_F(Rewards, AChestWaitsForATapAndItsRewardsForAnother) {
  ProfileManager& profile = ProfileManager::Instance();
  const int money = profile.getMoney();
  int closed = 0;
  TestChest::open(std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Coin, 60}, {ItemType::Hammer, 1}}, "test"),
                  [&] { ++closed; });
  step(5);
  tap(Middle);  // it still flies
  step(120);
  EXPECT_TRUE(profile.getMoney() == money && isOpen<RaceRewardController>()) << "it waits";
  // This tap opens the chest; the rewards are then shown, but not yet given.
  tap(Middle);
  step(120);
  EXPECT_TRUE(profile.getMoney() == money && isOpen<RaceRewardController>()) << "the rewards wait";
  // Two taps in a row again: 60 coins have to come, not 120, and closed has to run once.
  tap(Middle);
  tap(Middle);
  EXPECT_TRUE(until([&] { return closed > 0; }, 5));
  step(60);
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(profile.getMoney(), money + 60);
  EXPECT_TRUE(atHome());
}

TEST_F(Rewards, AChestOnAWonLevelBringsItsCountersToTheTop) {
  playLevel(12);
  game().showWin();
  on<LevelCompleteController>()->FakeHide(false);  // as for the course of a race
  TestChest::open(std::make_shared<OwedReward>(std::vector<Item>{{ItemType::Coin, 60}}, "test"), {});
  // As in the test before, one tap for the chest and one for its rewards, each after 120 frames
  // for the movement to end.
  for (int taps = 0; taps < 2; ++taps) step(120), tap(Middle);
  auto chest = UIManager::Instance()->FindUI<RaceRewardController>();
  // The comma taps in each frame and then asks. The counter isn't there before the coins are sent,
  // so its being there marks the moment.
  ASSERT_TRUE(until([&] { return tap(Middle), bool(chest->coinController); }, 3));
  const Ref<Object> counter = chest->coinController->coinRoot;
  // The chest's counter has to stand at the height of the level's own, or the coins would fly to
  // another place than the one where the player knows them.
  EXPECT_NEAR(counter->position().y, hud().coinController->coinRoot->position().y, 0.3);
  tap(screenPointOf(*counter));
  EXPECT_FALSE(isOpen<StorePopupController>()) << "nobody goes shopping while they fly";
}

TEST_F(Rewards, NobodyGoesShoppingWhileCoinsFly) {
  const std::vector<Item> goods{{ItemType::Coin, 40}, {ItemType::Hammer, 1}};
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"a gift", [&] { CommonRewardController::createAndPopup(goods, {}, "test", ""); }},
      {"a purchase",
       [&] { StoreRewardController::createAndPopup(std::make_shared<OwedReward>(goods, "test"), "", {}); }},
      {"an ad", [] { EffectManager::Instance()->coinFlyEffect(40, 0, {}, "test", ""); }},
  };
  // Taps whatever counters can be seen just now. Which these are changes with the page, so they
  // are looked up anew each time.
  const auto tapCounters = [] {
    for (const CoinController* bar : world().all<CoinController>()) {
      if (bar->coinRoot->isActiveInTree()) tap(screenPointOf(*bar->coinRoot));
    }
  };
  for (const auto& [name, begin] : ways) {
    SCOPED_TRACE(name);
    begin();
    step(36);
    tapCounters();
    EXPECT_FALSE(isOpen<StorePopupController>()) << "before they fly";
    // A gift and a purchase wait for a tap before their coins fly, so the middle is tapped until
    // the flight is there.
    ASSERT_TRUE(until([] { return tap(Middle), isOpen<CoinFlyEffectController>(); }, 3));
    step(10);
    tapCounters();
    EXPECT_FALSE(isOpen<StorePopupController>());
    ASSERT_TRUE(until([] { return atHome() && !isOpen<CoinFlyEffectController>(); }, 5));
    step(5);
    tapCounters();
    // The same taps do open the shop once nothing flies. Without this check the two above would
    // also pass if the taps missed the counters.
    EXPECT_TRUE(isOpen<StorePopupController>());
    // Closes the shop, so that the next way begins at home.
    ASSERT_TRUE(isBackHome());
  }
}

TEST_F(Rewards, WhoeverFailsAsCoinsLandIsLogged) {
  // The plus makes a plain function pointer of the lambda. Whoever tells of a change of money from
  // now on runs into this exception.
  const auto fail = +[] { throw std::runtime_error("can't count"); };
  const int money = ProfileManager::Instance().getMoney();
  EventManager::Instance().AddListener(EventKeys::MoneyChanged, fail);
  // Made and let go in the same statement, so it is its end that tells the counters, and the
  // listener's exception must not get out of there.
  UncountedCoins(10);
  EXPECT_EQ(logged().size(), 1u);
  // Nobody hands this reward out: it is let go at once and still has to give its coins. It has two
  // entries, but the failure is told in one line.
  OwedReward({{ItemType::Coin, 10}, {ItemType::Coin, 20}}, "test");
  EXPECT_EQ(logged().size(), 1u);
  const Ref<CoinFlyEffectController> flight = EffectManager::Instance()->coinFlyEffect(30, 0, {}, "test", "");
  EXPECT_TRUE(until([&] { return !flight; }, 3)) << "the counters wait for it";
  EXPECT_EQ(logged().size(), 1u);
  // 10 and 20 from the owed reward and 30 from the flight make 60. The ten uncounted coins above
  // add nothing to the money.
  EXPECT_EQ(ProfileManager::Instance().getMoney(), money + 60);
}

/// They are the player's before they fly. The counters wait for them, whatever becomes of the flight.
TEST_F(Rewards, CoinsOfAWonLevelAreCountedWhenTheyLand) {
  ProfileManager& profile = ProfileManager::Instance();
  const struct {
    const char* button;
    bool spendsAll, isCutOff;
  } ways[] = {
      {"body/next", false, false}, {"body/more", false, false}, {"body/next", true, false}, {"body/next", false, true}};
  // Either button of the won level, then a player who spends nearly everything during the flight,
  // then a flight that is cut off.
  for (const auto& way : ways) {
    SCOPED_TRACE(&way - ways);
    playLevel(12);
    const int before = way.spendsAll ? 0 : profile.getMoney();
    game().showWin();
    // Leaves one coin while the won ones still count as not landed. With 500 coins and 40 won, 539
    // are spent and 1 is left; 40 less than that would be -39, but the label has to show 0.
    if (way.spendsAll) profile.costMoney(profile.getMoney() - 1, "test", "");
    ASSERT_TRUE(press(way.button));
    step(40);
    Ref<CoinFlyEffectController> flight = UIManager::Instance()->FindUI<CoinFlyEffectController>();
    ASSERT_TRUE(flight);
    EXPECT_EQ(home().moneyLabel->text(), std::to_string(before));
    // The flight is destroyed before a coin has landed. The label must still reach the full sum,
    // or the counter would stay behind for good.
    if (way.isCutOff) destroyNow(&flight->object());
    ASSERT_TRUE(until([&] { return !flight; }, 3));
    step(30);
    EXPECT_GT(profile.getMoney(), before);
    EXPECT_EQ(home().moneyLabel->text(), std::to_string(profile.getMoney()));
  }
}

TEST_F(Rewards, RulesAreReadBeforeTheyClose) {
  // Asked for twice in a row, as by a double tap, the rules must open once.
  for (int times = 0; times < 2; ++times) RulesPopup::createAndPopup("UI/ActivityPinball/PinballInfoPopup");
  EXPECT_EQ(UIManager::Instance()->object().allBelow<RulesPopup>().size(), 1u);
  step(60);
  tap(Middle);
  step(30);
  EXPECT_TRUE(isOpen<RulesPopup>());
  // The first tap came too early and was ignored. By the second one 240 frames have passed since
  // the rules opened.
  step(150);
  tap(Middle);
  step(30);
  EXPECT_FALSE(isOpen<RulesPopup>());
}

TEST_F(Rewards, BubblesStayOnTheScreen) {
  const char* const texts[] = {"Soon", "A frame that only those can wear who have won it in the season's pass"};
  // Close to the left edge, in the middle and close to the right edge. At 3.8 a bubble centred on
  // its point would hang over the edge at 3.84, so it has to be moved inwards.
  for (float x : {-3.8f, 0.0f, 3.8f}) {
    for (const char* text : texts) {
      TextTipController::createAndPopup({x, 0, 0}, text, 0, 0);
      step(30);
      glm::vec3 corners[4];
      // Corner 0 is read as the lower left one and corner 2 as the upper right one, here and in
      // the next test.
      UIManager::Instance()->FindUI<TextTipController>()->bgNode->worldCorners(corners);
      EXPECT_GT(corners[0].x, -3.84f) << x << text;
      EXPECT_LT(corners[2].x, 3.84f) << x << text;
    }
  }
}

TEST_F(Rewards, WhatTheLowestRowWinsCanBeRead) {
  const float bottom = UIManager::Instance()->getScreenBottomPos();
  // The second place is so low that a tip below it has just 0.8 to fit into before it leaves the
  // screen.
  for (float y : {0.0f, bottom + 0.8f}) {
    RewardTipController::createAndPopup({{ItemType::Coin, 40}, {ItemType::Hammer, 1}}, {2.8f, y, 0});
    step(60);
    auto tip = UIManager::Instance()->FindUI<RewardTipController>();
    ASSERT_TRUE(tip);
    glm::vec3 corners[4];
    tip->rootNode->worldCorners(corners);
    EXPECT_GT(corners[0].y, bottom) << y;
    // Either the tip's lower edge is above the point or its upper edge is below it; anything else
    // would cover the point.
    EXPECT_TRUE(corners[0].y > y || corners[2].y < y) << "it covers what it speaks of";
    tip->Close();
    step(60);
  }
}

TEST_F(Rewards, NewsOfQuestsWaitForEachOther) {
  // All three are asked for at once, with half of each count done: 5 of 10, 10 of 20 and 15 of 30.
  for (int count : {10, 20, 30})
    WeeklyQuestTipsController::createAndPopup({1, WEEKLY_QUEST_WIN, count, 1}, {count / 2, 0});
  std::vector<std::string> told;
  // Looks in each frame and writes a text down when it differs from the last one. The wait ends in
  // the first frame without a note, so the next one has to follow without a gap.
  EXPECT_TRUE(until([&] {
    auto note = UIManager::Instance()->FindUI<WeeklyQuestTipsController>(true);
    if (note && (told.empty() || told.back() != note->text_progress->text()))
      told.push_back(note->text_progress->text());
    return !note;
  }));
  EXPECT_EQ(told, (std::vector<std::string>{"5/10", "10/20", "15/30"}));
}

TEST_F(Rewards, ANewBoosterIsGivenAndTaught) {
  // The level is started directly and not by the play button, so the level's own screen is shown
  // and home hidden by hand.
  game().StartLevel(false, {});
  controller().gameUIController->show(true);
  home().show(false);
  ASSERT_TRUE(until([] { return isOpen<BoosterUnlockController>(); }));
  step(60);
  Ref<Object> claim = UIManager::Instance()->FindUI<BoosterUnlockController>()->object().findDeep("claim");
  ASSERT_TRUE(tap(claim));
  ASSERT_TRUE(until([] { return UIGuider::Instance().inGuide; }, 5));
  step(30);

  tap(Middle);  // beside the button the lesson waits
  EXPECT_TRUE(UIGuider::Instance().inGuide);
  // Read after the claim, so that what was given is already in it. Using the drill in the lesson
  // must leave this number as it is.
  int holes = ProfileManager::Instance().getAddHoleCount();
  tap(screenPointOf(*UIGuider::Instance().getOrCreateDialogGuide2()->itemNodeList[0]));
  EXPECT_TRUE(until([] { return inLevel(); }, 5));
  EXPECT_TRUE(GuideUtil::IsGuideFinished(GuideStep::GuideDrill));
  EXPECT_EQ(ProfileManager::Instance().getAddHoleCount(), holes) << "the lesson's own drill is used up";
}
