/*
 * Runs a popup with one free gift on a cooldown and four gifts that ads unlock one after another.
 * The day's list supplies item 0 for the free gift and items 1 to 4 for the ads. What has been
 * taken is kept in ProfileManager, and the refresh methods draw from there, the times once a
 * second. Both ways of taking create the OwedReward first, then write the profile, then show the
 * reward and tell listeners through DailyRewardChange.
 */
#include "shop/daily/daily_reward_controller.h"

#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/time_left.h"
#include "ui/widgets/tips.h"

// --- a gift for an ad ---

void DailyRewardCell::init(DailyRewardController& controller, int index) {
  _controller = &controller;
  _index = index;
}

void DailyRewardCell::refreshUI(int adCount) {
  // Exactly one node is active per cell. With adCount 2, cells 0 and 1 are claimed, cell 2 has the
  // button and cell 3 is locked; with 4, all are claimed.
  buttonNode->setActive(_index == adCount);
  claimedNode->setActive(_index < adCount);
  lockNode->setActive(_index > adCount);
}

void DailyRewardCell::unLockAnim() {
  lockImage->setActive(false);
  if (auto effect = ResManager::Instance()->LoadScenePrefab("PassActivity", "UnlockAnim"))
    instantiate(*effect, unlockNode.get()).setLocalScale(1);
  AudioManager::Instance().playSound(AudioNames::PASS_REWARD_UNLOCK);
  // The empty callback is there to own the lock, which lasts until the timer lets go of the
  // callback after 0.75 seconds.
  after(this, 0.75, [lock = std::make_shared<TouchLock>()] {});
}

// No index is passed on: onClickAd works out the gift from the profile's count, and refreshUI
// gives the button to just the cell that matches it.
void DailyRewardCell::onClick() { _controller->onClickAd(); }

// --- the cinema ---

void DailyRewardController::createAndPopup() { UIManager::Instance()->OpenPopup<DailyRewardController>(); }

bool DailyRewardController::isFreeReady() {
  return TimeUtil::getTimeStamp() >= ProfileManager::Instance().getDailyRewardFreeNextTime();
}

int DailyRewardController::giftsLeft() {
  // With one ad gift taken and the free one ready this is 4 - 1 + 1 = 4.
  return AdGifts - ProfileManager::Instance().getDailyRewardAdTimes() + (isFreeReady() ? 1 : 0);
}

/// The gifts change with each day on which somebody looks at them.
const std::vector<Item>& DailyRewardController::itemsOfToday() {
  constexpr const char *Day = "dailyRewardDays", *Index = "dailyRewardDayIndex";
  int index = LocalStorage::GetInt(Index, -1);
  // The index moves by one however many days have passed since the last look, so no list is
  // skipped. It starts from -1, which makes the first list number 0.
  if (TimeUtil::isNewDay(LocalStorage::GetInt(Day, -1))) {
    LocalStorage::SetInt(Day, TimeUtil::getDaysOfToday());
    LocalStorage::SetInt(Index, ++index);
  }
  const auto& lists = TableManager::getGameConfig().daily_reward_items_list;
  // The stored index keeps growing and is wrapped only here: with 3 lists, index 4 picks list 1.
  return lists.at(size_t(std::max(index, 0)) % lists.size());
}

void DailyRewardController::Open() {
  UIPopupBase::Open();
  ProfileManager::Instance().initDailyReward();
  // The popup keeps its own copy of the items and the end of their day, so the gifts on show stay
  // the same if midnight passes while it is open.
  _dailyRewardItems = itemsOfToday();
  _dayEnd = nextMidnight();
  auto show = [](Object& parent, const Item& item) {
    auto reward = RewardItemController::createRewardItemWithSuffix(parent, item, "DailyReward", false);
    if (reward && item.itemType == ItemType::Coin) reward->rewardLabel->setText(format("x{0}", item.itemCount));
  };
  show(*freeRewardNode, _dailyRewardItems.at(0));
  for (int i = 0; i < AdGifts; ++i) {
    adCells[size_t(i)]->init(*this, i);
    show(*adCells[size_t(i)]->rewardNode, _dailyRewardItems.at(size_t(i + 1)));
  }
  refreshAds();
  refreshTime();
  every(this, 1, [this] { refreshTime(); });
}

void DailyRewardController::refreshTime() {
  // Both times are in milliseconds, hence the division by 1000 before they are written out: 90500
  // left reads as 90 seconds.
  int64_t now = TimeUtil::getTimeStamp(), next = ProfileManager::Instance().getDailyRewardFreeNextTime();
  bool ready = isFreeReady();
  freeButton->setActive(ready);
  waitNode->setActive(!ready);
  if (!ready) timeLabel->setText(TimeUtil::getLetterTime((next - now) / 1000));
  bool allTaken = ProfileManager::Instance().getDailyRewardAdTimes() >= AdGifts;
  resetLabel->object().setActive(allTaken);
  if (allTaken) {
    // Past midnight the difference turns negative, and the label stays at zero.
    const int64_t left = std::max<int64_t>(_dayEnd - now, 0) / 1000;
    resetLabel->setText(LocaleManager::LFormat(EnumTextKey::daily_reward_reset, TimeUtil::getLetterTime(left)));
  }
  // A ready free gift comes before everything else, so the hero sleeps only when all ads are used
  // and the free gift is still cooling down.
  hero->trigger(ready ? "glad" : allTaken ? "sleep" : "wait");
}

void DailyRewardController::refreshAds() {
  int taken = ProfileManager::Instance().getDailyRewardAdTimes();
  for (int i = 0; i < AdGifts; ++i) {
    pointNodes[size_t(i)]->setActive(i < taken);
    point2Nodes[size_t(i)]->setActive(i <= taken);
    adCells[size_t(i)]->refreshUI(taken);
  }
  // Four marks have three gaps between them, so one gift fills a third of the bar and three fill
  // it all.
  progressImage->setFill(float(taken) / float(AdGifts - 1));
}

/// The next mark lights up, the bar runs to it, and then the next gift can be had.
void DailyRewardController::advance(int taken) {
  // After the fourth gift there is no mark at index 4 to light.
  if (taken < AdGifts) point2Nodes[size_t(taken)]->setActive(true);
  Ref<Object> star = pointNodes[size_t(taken - 1)];
  star->setActive(true);
  Util::popupAnim(star);
  // The next cell gets its button only in refreshAds, 1.45 seconds after the start: 0.55 of
  // waiting and 0.9 of filling.
  sequence(this).wait(0.55).append(fill(progressImage, float(taken) / float(AdGifts - 1), 0.9)).call([this] {
    refreshAds();
  });
}

// --- taking them ---

void DailyRewardController::onClick() {
  if (isClosing() || !isFreeReady()) return;
  // The reward exists before the cooldown is written, so the wait never starts without a gift to
  // show for it.
  auto owed = std::make_shared<OwedReward>(std::vector{_dailyRewardItems[0]}, "daily_reward_free", "", true);
  ProfileManager::Instance().setDailyRewardFreeNextTime(TimeUtil::getTimeStamp() +
                                                        TableManager::getGameConfig().daily_reward_cooling_time);
  CommonRewardController::createAndPopup(std::move(owed), {}, {.autoClaim = true});
  refreshTime();
  EventManager::Instance().TriggerEvent(EventKeys::DailyRewardChange);
}

void DailyRewardController::onClickAd() {
  AdManager& ads = AdManager::Instance();
  int taken = ProfileManager::Instance().getDailyRewardAdTimes();
  // The limit also keeps the index of the gift below, taken + 1, at 4 or less.
  if (isClosing() || taken >= AdGifts) return;
  if (!ads.isRVReady(AdManager::RewardAdType::DailyReward))
    return TipsController::showBlackTips(EnumTextKey::ad_initializing);
  // The count and the gift are captured by value at the click, so the callback can pay out and
  // save without the popup.
  ads.showRewardVideo(AdManager::RewardAdType::DailyReward,
                      [self = Ref(this), taken, gift = _dailyRewardItems[size_t(taken + 1)]](bool earned) {
                        if (!earned) return;
                        auto owed = std::make_shared<OwedReward>(std::vector{gift}, "daily_reward_free", "", true);
                        ProfileManager::Instance().setDailyRewardAdTimes(taken + 1);
                        EventManager::Instance().TriggerEvent(EventKeys::DailyRewardChange);
                        if (!self || self->isClosing()) return;  // it is given all the same
                        self->adCells[size_t(taken)]->refreshUI(taken + 1);
                        // The callback shares ownership of the reward, which keeps it alive
                        // through the short delay.
                        after(self, gift.itemType == ItemType::Coin ? 0 : 0.05,
                              [owed] { CommonRewardController::createAndPopup(owed, {}, {.autoClaim = true}); });
                        if (taken + 1 < AdGifts) self->adCells[size_t(taken + 1)]->unLockAnim();
                        self->advance(taken + 1);
                      });
}
