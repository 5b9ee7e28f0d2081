/*
 * Replays purchases, event rewards and daily gifts from each point at which the process could have
 * died. `states` runs an action once and rebuilds from the final database log, together with the
 * noted versions of the store's file, the files as they stood after each write. `startFrom` puts
 * one such state on disk and starts the game with it, and the test then asks that the reward and
 * its record are both there or both missing. For this the action must run with the database opened
 * at `file`, and the log must only grow meanwhile.
 */
#include <cstring>

#include "activities/collect/collect_activity.h"
#include "activities/event_play.h"
#include "activities/jungle_quest/quest_activity.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pinball/pinball_activity.h"
#include "activities/race/race_activity.h"
#include "activities/tiers/multi_tier_popup.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "activities/win_streak/win_streak_main_popup.h"
#include "engine/files/files.h"
#include "foundation/event_params.h"
#include "foundation/happenings.h"
#include "shop/daily/daily_bonus_controller.h"
#include "shop/daily/daily_reward_controller.h"
#include "shop/daily/daily_wheel_controller.h"
#include "ui/widgets/common_reward_controller.h"

namespace {

/// The process may die at any moment of a purchase. The game's file and the store's are kept as they would be found
/// after each single write, and the game starts again from every one of these states. For the store alone,
/// `killed_game.h` ends a real process.
class KilledPurchase : public EventPlay {
 protected:
  void SetUp() override {
    // The folder has to exist before a database can be opened in it.
    std::filesystem::create_directories(folder);
    EventPlay::SetUp();
    scriptSystemScreens([this](const std::string& name) {
      // Notes how long the log was when the sheet appeared, before the answer is given. `states`
      // uses it to place the payment among the commits.
      if (name == "purchase") paidAt = logSize();
      return name == "consent" ? "accept" : "buy";
    });
  }
  void TearDown() override {
    EventPlay::TearDown();
    // The database is closed before its folder is deleted, so no open file is pulled away from
    // under it.
    store().close();
    std::filesystem::remove_all(folder);
  }

  // The whole content of the database, its log and the store's file at one moment. A missing file
  // is kept as an empty string.
  struct Files {
    std::string progress, log, shop;
    bool operator==(const Files&) const = default;
  };
  // SQLite keeps its write-ahead log beside the database, under the same name with `-wal` added.
  size_t logSize() const { return readFile(file + "-wal").value_or("").size(); }
  Files found() const {
    return {readFile(file).value_or(""), readFile(file + "-wal").value_or(""), readFile(testStoreFile()).value_or("")};
  }
  void put(const Files& files) const {
    writeFile(file, files.progress);
    writeFile(file + "-wal", files.log);
    // An empty string means that the store had no file yet, so it is removed rather than written
    // empty. The casts give both branches the same type, as the conditional operator needs.
    files.shop.empty() ? void(std::filesystem::remove(testStoreFile())) : void(writeFile(testStoreFile(), files.shop));
  }

  /// The database's log holds every commit, one after the other. Gives where each ends.
  static std::vector<size_t> commits(const std::string& log) {
    // The numbers in the log's headers are stored with the highest byte first, whatever the
    // machine.
    auto number = [&](size_t at) {
      uint32_t value = 0;
      for (size_t i = 0; i < 4; ++i) value = value << 8 | uint8_t(log[at + i]);
      return value;
    };
    constexpr size_t Header = 32, FrameHeader = 24;
    std::vector<size_t> ends;
    if (log.size() < Header) return ends;
    // The page size stands at byte 8 of the header. With pages of 4096 bytes a frame takes 4120,
    // so the first ends at 4152 and the second at 8272.
    size_t frame = FrameHeader + number(8);
    for (size_t at = Header; at + frame <= log.size(); at += frame) {
      // The second number of a frame's header is 0 except in the last frame of a commit, where it
      // holds the size of the database in pages. A cut elsewhere would leave half a transaction,
      // which SQLite ignores when it opens the file.
      if (number(at + 4) != 0) ends.push_back(at + frame);
    }
    return ends;
  }

  /// Everything that a crash could leave while `play` runs, in order.
  template <class Play>
  std::vector<Files> states(Play play) {
    // The first state is the one before `play`, in which nothing has been paid. The tests compare
    // the others with it.
    std::vector<Files> states{found()};
    const size_t begin = states[0].log.size();
    // When the shop's file changed, and how much of the log was written by then.
    std::vector<std::pair<size_t, std::string>> shopFiles{{begin, states[0].shop}};
    watchShop = [&] {
      // The first change is the payment, and it is noticed only at the next look, when the game
      // may have written more already. It is therefore dated back to `paidAt`; later changes take
      // the size of the log at the time they are seen.
      std::string now = readFile(testStoreFile()).value_or("");
      if (now != shopFiles.back().second) shopFiles.push_back({shopFiles.size() == 1 ? paidAt : logSize(), now});
    };
    play();
    // Cleared because it refers to local variables of this call, and the store would go on calling
    // it after each confirmation.
    watchShop = {};
    Files end = found();
    size_t shop = 0;
    // Each state is the final database with the log cut off at `size`. This holds as long as
    // `play` only appends to the log and nothing is moved from it into the database.
    auto add = [&](size_t size) { states.push_back({end.progress, end.log.substr(0, size), shopFiles[shop].second}); };
    for (size_t size : commits(end.log)) {
      if (size <= begin) continue;
      // Puts changes of the shop's file between the commits. With `begin` at 1000, changes at 1000
      // and 5200 and commits ending at 3000 and 7000, the added states end at 1000, 3000, 5200 and
      // 7000, the last two with the second change. A change noted at exactly the end of a commit
      // comes after it.
      for (; shop + 1 < shopFiles.size() && shopFiles[shop + 1].first < size; add(shopFiles[shop].first)) ++shop;
      add(size);
    }
    // Changes after the last commit have none to precede, so each is added with the complete log.
    for (; shop + 1 < shopFiles.size(); add(end.log.size())) ++shop;
    return states;
  }
  /// The game starts with what a crash has left.
  void startFrom(const Files& files) {
    quitNow();
    // The files are exchanged while the database is closed and opened again only after that. An
    // open one would keep its own view of the log and could write over what was put there.
    store().close();
    store().removeAll();
    put(files);
    store().open(file);
    start();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
  }
  std::function<void()> watchShop;
  size_t paidAt = 0;

  // `file` is built from `folder`, so the two have to be declared in this order.
  const std::string folder = dataFolder() + "/killed", file = folder + "/progress.db";
};

/// A store that lets the test look at its file right after each call.
class WatchedStore final : public IStoreService {
 public:
  WatchedStore(std::unique_ptr<IStoreService> store, const std::function<void()>& look)
      : _store(std::move(store)), _look(look) {}
  void listen(StoreListener* listener) override { _store->listen(listener); }
  Task<void> connect() override { return _store->connect(); }
  void fetchProducts(std::vector<StoreProductDefinition> list) override { _store->fetchProducts(std::move(list)); }
  const std::vector<StoreProduct>& products() const override { return _store->products(); }
  void purchase(const std::string& productId) override { _store->purchase(productId); }
  // The file is looked at right after the confirmation, before the game can write anything more.
  // Looking once per step would blur the order of the two.
  void confirm(const StoreOrder& order) override {
    _store->confirm(order);
    if (_look) _look();
  }
  void fetchPurchases() override { _store->fetchPurchases(); }
  void restoreTransactions(std::function<void(bool, const std::string&)> answer) override {
    _store->restoreTransactions(std::move(answer));
  }

 private:
  std::unique_ptr<IStoreService> _store;
  // A reference to the fixture's function and not a copy, because `states` sets and clears that
  // function after the store has been made. The fixture has to outlive the store's last call.
  const std::function<void()>& _look;
};

TEST_F(KilledPurchase, LosesNothingAndPaysNothingTwice) {
  for (const char* key : {"noadsbundle", "piggybank"}) {
    SCOPED_TRACE(key);
    quitNow();
    store().removeAll();
    std::filesystem::remove(testStoreFile());
    store().open(file);
    useStoreService(std::make_unique<WatchedStore>(makeTestStore(), watchShop));
    start();
    arrive();
    // A known sum in the piggy bank, so that buying it shows: 0 once paid, still 7 otherwise.
    ProfileManager::Instance().setPigBankCoin(7);
    step();
    const Purse before = purse();
    const Purse after = before + TableManager::getStoreItem(key)->items;

    std::vector<Files> all = states([&] {
      StoreManager::Instance().buyProduct(key);
      // Looks at the store's file after each of the 30 steps, since the payment itself passes
      // through no call that `WatchedStore` looks at.
      for (int i = 0; i < 30; ++i) step(), watchShop();
      ASSERT_TRUE(collect());
      runFor(0.5);
    });
    // Guards the loop below, which would prove little if hardly any states had been found.
    EXPECT_GT(all.size(), 5u);
    for (const Files& files : all) {
      startFrom(files);
      collect();
      runFor(0.5);
      // The player has paid as soon as the store's file differs from that of the first state. From
      // then on the goods must arrive, even if the game had written nothing about them.
      bool paid = files.shop != all[0].shop;
      SCOPED_TRACE(format("state {0} of {1}", &files - all.data(), all.size()));
      expectPurse(paid ? after : before);
      EXPECT_EQ(ProfileManager::Instance().getIapCount(), paid ? 1 : 0);
      // Once delivered, the order must be confirmed too, or the store would offer it again at the
      // next start.
      EXPECT_EQ(memberOf(parseJson(readFile(testStoreFile()).value_or("")), "pending").size(), 0u);
      if (key == std::string("piggybank")) EXPECT_EQ(ProfileManager::Instance().getPiggyBankCoin(), paid ? 0 : 7);
    }
    quitNow();
    store().close();
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    start();
  }
}

/// The balls of a pack go to the event, the rest to the player; a ball's points pay whole stages.
TEST_F(KilledPurchase, PinballsAndTheirPointsGoWithWhatTheyBring) {
  auto event = [] { return PinballActivity::getActivity(); };
  store().open(file);
  hasSeenOffers();
  comeAt(Monday + Day / 2);
  ASSERT_TRUE(event());
  event()->startActiivity();
  step(10);

  const Purse before = purse();
  const std::vector<Item> pack = TableManager::getStoreItem("pinball2")->items;
  // `states` runs the purchase once, before the loop begins; the loop then goes through the
  // recorded files.
  for (const Files& files : states([&] { StoreManager::Instance().buyProduct("pinball2"), runFor(0.5); })) {
    startFrom(files);
    collect();
    runFor(0.5);
    // The number of balls tells whether the pack was delivered. It may be the first balls or 30
    // more and nothing between, and the purse has to agree with it.
    const bool isPaid = event()->model->curBallCount != PinballActivityModel::FirstBalls;
    EXPECT_EQ(event()->model->curBallCount, PinballActivityModel::FirstBalls + (isPaid ? 30 : 0));
    expectPurse(isPaid ? before + pack : before);
  }

  const Purse poor = purse();
  Purse rich = poor;
  // Reaching the highest score at once passes all stages, so the rewards of the whole list are due
  // together.
  for (const auto& stage : event()->model->Config->rewardList) rich = rich + stage.rewards;
  for (const Files& files : states([&] { event()->addScore(event()->model->maxScore, 1, 50), step(10); })) {
    startFrom(files);
    const bool isOver = PinballActivity::existing()->isFinished();
    // Score and end belong together: either no point is recorded and the event still runs, or it
    // is finished with its points. Anything else would be half a commit.
    EXPECT_EQ(PinballActivity::existing()->model->curScore == 0, !isOver);
    expectPurse(isOver ? rich : poor);
  }
}

/// Whoever is a level further has what the win was worth in the events.
TEST_F(KilledPurchase, AWonLevelCountsInTheEvents) {
  store().open(file);
  hasSeenOffers();
  struct {
    int64_t day;
    void (*join)();
    int (*won)();
  } const events[] = {
      {Monday, [] { PinballActivity::getActivity()->startActiivity(); },
       [] { return PinballActivity::getActivity()->model->totalWin.get(); }},
      {Monday + 3 * Day, [] { WinStreakActivity::getActivity()->model->isStart = true; },
       [] { return WinStreakActivity::getActivity()->model->curWinNum.get(); }},
  };
  for (const auto& event : events) {
    comeAt(event.day + Day / 2);
    event.join();
    enterLevel();
    const int level = ProfileManager::Instance().getCurLevel();
    for (const Files& files : states([] { game().OnGameWin(0), runFor(2); })) {
      startFrom(files);
      // After a restart both sides are 0 or both are 1. A difference would mean that the level and
      // the event were saved in separate commits.
      EXPECT_EQ(event.won(), ProfileManager::Instance().getCurLevel() - level);
    }
  }
}

/// Whenever the game ends while an event pays, the player who claims once more has everything once.
TEST_F(KilledPurchase, WhatAnEventPaysGoesWithItsRecord) {
  using Race = RaceActivity;
  // `earn` runs before the recording and `claim` during it, then once more after each restart. A
  // claim therefore has to cope with a reward that is already gone, which is why several of them
  // ask first.
  struct {
    const char* name;
    int day;  ///< of the week
    void (*earn)();
    void (*claim)();
  } const claims[] = {
      {"hunt", 0, [] { CollectActivity::getActivity()->updateCollectCount(8); },
       [] {
         CollectActivity* hunt = CollectActivity::getActivity();
         if (hunt->hasSectionReward()) hunt->showRewardPopup({});
       }},
      {"pass", 0, [] { BattlePassActivity::getBattlePassActivity()->setCollectCount(9); },
       [] {
         BattlePassMainController::createAndPopup(*BattlePassActivity::getBattlePassActivity(), {}, false);
         step(60);
         UIManager::Instance()->FindUI<BattlePassMainController>()->onClaimReward(0, false);
       }},
      {"weekly quest", 0,
       [] {
         for (int task = WEEKLY_QUEST_COLLECT_SCREW_RED; task <= WEEKLY_QUEST_USE_GOLD; ++task)
           ActivityManager::Instance().DealWeeklyQuest({{task, 9999}});
       },
       [] {
         for (size_t task = 0; task < 5; ++task) WeeklyQuestActivity::getCurrent()->claimTask(task);
       }},
      {"jungle quest", 0,
       [] {
         QuestActivity& quest = *QuestActivity::getQuestActivity();
         quest.startQuest();
         for (int level = 0; level < QuestActivity::Levels; ++level) quest.enterLevel(), quest.levelWon({});
       },
       [] {
         if (QuestActivity* quest = QuestActivity::getQuestActivity()) quest->claimPrize();
       }},
      {"race", 2,
       [] {
         Race::getRaceActivity()->startRace(Json::object());
         later(Hour);
         Race::levelWin(Race::RaceGoalLevel);
       },
       [] {
         if (Race* race = Race::getRaceActivity(); race && race->goalComplete()) race->claimReward();
       }},
      {"parcels", 4, [] {},
       [] {
         MultiTierActivity& offer = *MultiTierActivity::getActivity();
         // The index has moved on if the first parcel was taken before the crash. Taking it again
         // would be a second payment made by the test itself.
         if (offer.model->curIndex > 0) return;
         MultiTierMainPopup::createAndPopup({});
         step(60);
         UIManager::Instance()->FindUI<MultiTierMainPopup>()->take(
             {MultiTierActivityModel::Config->rewardList[0].data});
       }},
  };
  // Popups are closed before the claim, as a restart may have opened some of its own, and after
  // it, so that none is left for the next round.
  auto claimAndClose = [](void (*claim)()) {
    while (Ref<UIPopupBase> popup = onTop()) popup->Close();
    claim();
    runFor(0.5);
    while (Ref<UIPopupBase> popup = onTop()) popup->Close();
  };
  for (const auto& event : claims) {
    SCOPED_TRACE(event.name);
    quitNow();
    store().close();
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    store().removeAll();
    store().open(file);
    hasSeenOffers();
    comeAt(Monday + event.day * Day + Day / 2);
    event.earn();
    step(5);
    const Purse before = purse();
    std::vector<Files> all = states([&] { claimAndClose(event.claim); });
    const Purse after = purse();
    // A claim that pays nothing would pass all the checks below, so the purse must have changed.
    EXPECT_NE(after, before);
    for (const Files& files : all) {
      SCOPED_TRACE(format("state {0} of {1}", &files - all.data(), all.size()));
      startFrom(files);
      claimAndClose(event.claim);
      expectPurse(after, 120);
    }
  }
}

TEST_F(KilledPurchase, AnOpenedBoxOfTheStreakHasPaid) {
  store().open(file);
  hasSeenOffers();
  comeAt(Monday + 3 * Day + Day / 2);
  auto model = [] { return WinStreakActivity::getActivity()->model; };
  model()->isStart = true;
  UpdateWinStreakWinData five;
  // Five wins are reported in one go through the event, instead of playing five levels.
  five.winNum = 5;
  EventManager::Instance().TriggerEvent(EventKeys::UpdateWinStreakWinData, five);
  tapIcon(ActivityType::WinStreak);
  runFor(6);
  const Purse before = purse();
  constexpr size_t Tier = 2;
  // Copied, because the model it comes from is replaced with each restart.
  const WinStreakActivityRewardData tier = model()->Config->rewardList[Tier];
  const auto cells = UIManager::Instance()->FindUI<WinStreakMainPopupController>()->node_level_cell->children();
  // The cells stand in reverse order with one more behind them. Of seven cells, tier 0 is at index
  // 5 and tier 2 at index 3.
  const Ref<Object> claim = cells[cells.size() - 2 - Tier]->find("btn_claim");
  for (const Files& files : states([&] { EXPECT_TRUE(tap(claim)), runFor(4); })) {
    startFrom(files);
    runFor(0.5);
    // The record of the box decides what the purse must hold, so a box marked as opened without
    // its reward fails, and so does a reward without the mark.
    const bool isOpened = model()->rewardStatusDic.Item(tier.wins) == WinStreakActivityModel::Claimed;
    expectPurse(isOpened ? before + tier.rewards : before);
  }
}

/// What every day brings: whoever has taken it has all of it, and whoever has not can still take it.
TEST_F(KilledPurchase, GiftsOfTheDayAreNeitherLostNorPaidTwice) {
  // Static, so that the lambdas in the table can use it without a capture. With one they could not
  // be turned into plain function pointers.
  static auto takeReward = [] {
    ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<CommonRewardController>(); }, 12));
    runFor(1);
    tap(glm::vec2(360, 640));
    ASSERT_TRUE(until([] { return !UIManager::Instance()->ExistsUI<CommonRewardController>(); }, 6));
  };
  struct {
    const char* name;
    void (*take)();
    bool (*isTaken)();
  } const gifts[] = {
      {"login bonus",
       [] {
         DailyBonusController::createAndPopup({});
         runFor(1);
         tap(glm::vec2(360, 640));
         takeReward();
       },
       [] { return ProfileManager::Instance().getIsClaimReward() == 1; }},
      {"free gift",
       [] {
         DailyRewardController::createAndPopup();
         runFor(1);
         tap(UIManager::Instance()->FindUI<DailyRewardController>()->freeButton);
         runFor(3);
       },
       [] { return !DailyRewardController::isFreeReady(); }},
      {"wheel",
       [] {
         auto wheel = DailyWheelController::createAndPopup({});
         runFor(1);
         tap(wheel->spinButton);
         takeReward();
       },
       [] { return ProfileManager::Instance().getDailyWheelFreeClaim() == 1; }},
  };
  for (const auto& gift : gifts) {
    SCOPED_TRACE(gift.name);
    quitNow();
    store().removeAll();
    store().open(file);
    hasSeenOffers();
    start();
    arrive(12);
    // Three won levels earn the free spin of the wheel; the other two gifts don't need them.
    for (int won = 0; won < 3; ++won) ProfileManager::Instance().addDailyWheelFreeLevel();
    ProfileManager::Instance().setIsClaimReward(0);
    step();
    const Purse before = purse();
    std::vector<Files> all = states([&] { gift.take(), runFor(0.5); });
    ASSERT_TRUE(gift.isTaken());
    // The wheel's prize is drawn at random, but all states come from this one run. Each state in
    // which it was taken must therefore hold the same purse.
    const Purse after = purse();
    EXPECT_NE(after, before);
    for (const Files& files : all) {
      startFrom(files);
      runFor(0.5);
      SCOPED_TRACE(format("state {0} of {1}", &files - all.data(), all.size()));
      // The game's own record says whether the gift was taken, and the purse has to match it
      // exactly in either case.
      expectPurse(gift.isTaken() ? after : before);
    }
    // Quits and closes before deleting, and starts anew, so that the next gift finds no trace of
    // this one.
    quitNow();
    store().close();
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    start();
  }
}

}  // namespace
