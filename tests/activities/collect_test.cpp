/*
 * Plays the key event on the real home screen, from won keys to paid rewards. Won keys are first
 * put into a cache; the home screen's collect animation, or the next start of the game, counts
 * them into sections, and each full section pays its reward once. The tests cut this path at
 * different points by restarting and then compare money, section index and leftover keys.
 */
#include "activities/activity_manager.h"
#include "activities/collect/collect_activity.h"
#include "activities/collect/collect_popups.h"
#include "foundation/time_util.h"
#include "game/game_world.h"
#include "ui/widgets/tips.h"

namespace {

/// The hunt for keys as a player lives it.
class KeyHunt : public GameWorld {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  static constexpr int64_t Monday = 20822 * Day;

  void SetUp() override {
    GameWorld::SetUp();
    restartAt(Monday + Day);
  }
  // Waits until the game has fully entered home and closes what opened there, so a test begins
  // with no popup in the way.
  void restartAt(int64_t time) {
    startAgainAt(time);
    atLevel(10);
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    closeAll();
  }
  /// Takes and closes whatever comes, until nothing more does.
  static void closeAll() {
    // Counts looks in a row that found nothing. A popup sets it back, because closing one may
    // bring up the next.
    for (int quiet = 0; quiet < 4; ++quiet) {
      Ref<UIPopupBase> popup = onTop();
      if (!popup) continue;
      // A reward popup is left by a tap, as a player would take it; others are closed directly.
      dynamic_cast<RewardPopup*>(popup.get()) ? tap(glm::vec2(360, 640)) : popup->Close();
      quiet = 0;
    }
  }
  // Needs a running hunt, as the pointer is not checked.
  static CollectActivity& hunt() { return *CollectActivity::getActivity(); }
  static int money() { return ProfileManager::Instance().getMoney(); }
};

TEST_F(KeyHunt, KeysFillSectionsAndFullOnesPay) {
  const int before = money(), first = hunt().getCollectMax(0);  // 8 keys: 10 coins
  int ended = 0;
  CollectActivity::cacheWinInfo(5);
  home().collectInfoController->collectTarget([&] { ++ended; });
  ASSERT_TRUE(until([&] { return ended == 1; }, 10));
  EXPECT_EQ(hunt().getCollectCount(), 5);
  EXPECT_EQ(hunt().getUnshownKeys(), 0);
  EXPECT_EQ(money(), before);

  // With the 5 keys already counted this makes 13: 8 fill the first section and 5 go on to the
  // second.
  CollectActivity::cacheWinInfo(first);
  home().collectInfoController->collectTarget([&] { ++ended; });
  // The largest lead of the bar's fill over the share in its label, taken on each look until the
  // reward popup appears.
  float ahead = 0;  // of the number on it
  ASSERT_TRUE(until(
      [&] {
        const std::string text = home().collectInfoController->text_activity_progress->text();
        // The label reads like "5/8": the first stof stops at the slash, and the second reads what
        // follows it.
        const float share = std::stof(text) / std::stof(text.substr(text.find('/') + 1));
        ahead = std::max(ahead, home().collectInfoController->img_activity_progress->fill() - share);
        return UIManager::Instance()->ExistsUI<CollectActivityRewardController>();
      },
      10));
  EXPECT_LT(ahead, 0.3f) << "each section's bar begins empty";
  EXPECT_EQ(hunt().getRewardIndex(), 1);
  EXPECT_EQ(hunt().getCollectCount(), 5) << "the rest counts for the next section";
  step(90);
  tap(glm::vec2(360, 640));
  ASSERT_TRUE(until([&] { return ended == 2; }, 10));
  // The coins are there once the popup has been tapped and the second callback has come.
  EXPECT_EQ(money(), before + 10);
  EXPECT_TRUE(atHome());
}

TEST_F(KeyHunt, TheRewardOnTheBarTellsWhatIsInIt) {
  Ref<Object> reward = &home().collectInfoController->img_reward->object();
  CollectActivity::cacheWinInfo(5);
  tap(reward);
  auto* map = on<CollectActivityDetailController>();
  ASSERT_TRUE(map) << "what lies open leads to the map";
  EXPECT_EQ(map->text_activity_progress->text(), "0/8") << "the keys still have to fly";
  closeAll();
  while (hunt().getCurrentSectionItem()->items.size() < 2) hunt().addCollectIndex();
  // The first section holds a single item and leads to the map; one with two or more items shows a
  // tip instead.
  tap(reward);
  EXPECT_TRUE(until([] { return UIManager::Instance()->ExistsUI<RewardTipController>(); }, 2));
  EXPECT_FALSE(on<CollectActivityDetailController>());
}

TEST_F(KeyHunt, WhatWasWonIsPaidOnceWheneverTheGameEnds) {
  const int before = money();
  CollectActivity::cacheWinInfo(8);
  restartAt(Monday + Day);  // before the home screen could credit them
  EXPECT_EQ(money(), before + 10);
  EXPECT_EQ(hunt().getRewardIndex(), 1);

  // The sections of 12 and 16 take 28 of the 40 keys and 12 remain. The index goes from 1 to 3,
  // and the 15 coins on top of the earlier 10 make 25.
  CollectActivity::cacheWinInfo(40);
  home().collectInfoController->collectTarget([] {});  // 12 + 16 are full: energy and 15 coins
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<CollectActivityRewardController>(); }, 20));
  restartAt(Monday + Day);  // while the rewards wait for a tap
  EXPECT_EQ(money(), before + 25);
  EXPECT_EQ(hunt().getRewardIndex(), 3);
  EXPECT_EQ(hunt().getCollectCount(), 12);

  // 12 and 8 make the 20 keys of the fourth section.
  hunt().updateCollectCount(8);                   // 20 are full, and the week ends before anybody looks
  hunt().getActivityData()->winCacheParam1 = 24;  // as earlier versions kept what was not counted yet
  hunt().saveToLocal();
  restartAt(Monday + 8 * Day);
  EXPECT_EQ(hunt().getRewardIndex(), 0) << "a new hunt";
  EXPECT_EQ(ProfileManager::Instance().getAddHoleCount(), 2) << "the drill of the fifth section";
}

TEST_F(KeyHunt, TheLastSectionEndsIt) {
  int all = 0;
  for (const CollectItem& section : hunt().getCollectItems()) all += section.collectCount;
  // Five keys more than the whole hunt needs, so the surplus meets the end of the list.
  hunt().updateCollectCount(all + 5);
  const int hammers = ProfileManager::Instance().getHammerCount();
  hunt().showRewardPopup({});
  EXPECT_FALSE(CollectActivity::getActivity());
  closeAll();
  EXPECT_EQ(ProfileManager::Instance().getHammerCount(), hammers + 1);
  // Still within the first window of the week: a hunt that was finished must not come back before
  // the next one.
  restartAt(Monday + 2 * Day);
  EXPECT_FALSE(CollectActivity::getActivity());
  restartAt(Monday + 4 * Day);
  EXPECT_TRUE(CollectActivity::getActivity()) << "the second hunt of the week";
}

}  // namespace
