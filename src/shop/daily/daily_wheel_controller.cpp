/*
 * Lets the player spin a prize wheel, free after enough won levels or else for an ad. A click
 * leads to drawPrize, which picks the sector, creates the reward and updates the profile; runWheel
 * then only acts out that result. From there update steps WheelMotion each frame until it reports
 * the end, onRotaryEnd opens the reward popup, and its callback, refreshDailyWheelTimes, makes the
 * page ready for the next spin. The touch lock in _turning, _showsPrize and logicCanCloseFlag mark
 * how far a spin has come.
 */
#include "shop/daily/daily_wheel_controller.h"

#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/network_util.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/looping_anims.h"
#include "ui/widgets/tips.h"

Ref<DailyWheelController> DailyWheelController::createAndPopup(std::function<void()> callback) {
  return UIManager::Instance()->OpenPopup<DailyWheelController>([&](DailyWheelController& popup) {
    // The close callback is used even without a caller's function, because the event has to go out
    // whenever the popup closes.
    popup.setCloseCallback([callback = std::move(callback)] {
      if (callback) callback();
      EventManager::Instance().TriggerEvent(EventKeys::DailyWheelShowBubble);
    });
  });
}

void DailyWheelController::Open() {
  UIPopupBase::Open();
  refreshSpinButton();
  refreshWheel();
}

// --- what it offers ---

void DailyWheelController::refreshSpinButton() {
  const ProfileManager& profile = ProfileManager::Instance();
  int won = profile.getDailyWheelFreeLevel(), needed = profile.getDailyWheelTarget();
  // With 3 of 5 levels won the bar is at 0.6, the text asks for 2 more, and the ad button stands
  // in for the free one.
  bool free = won >= needed;
  progressLabel->setText(format("{0}/{1}", won, needed));
  progressImage->setFill(float(won) / float(needed));
  leftLabel->setText(free ? LocaleManager::L(EnumTextKey::lucky_wheel_spin_desc)
                          : LocaleManager::LFormat(EnumTextKey::lucky_wheel_desc2, needed - won));
  spinButton->setActive(free);
  adSpineButton->setActive(!free);

  int adsLeft = std::max(0, dailyAdMax - profile.getDailyWheelAdTimes());
  adTimeLabel->setText(std::to_string(adsLeft));
  adSpineButton->get<Button>()->setInteractable(adsLeft > 0);
  disableNode->setActive(adsLeft == 0);
  adGo->setActive(adsLeft > 0);
  // The button stays visible when the ads run out, so its breathing is stopped and put back to
  // rest.
  if (auto* breath = adSpineButton->get<SlowBreathAnim>(); breath && adsLeft == 0) breath->Stop(), breath->Reset();
}

void DailyWheelController::refreshWheel() {
  const std::vector<TableWheelItem>& rows = TableManager::getDailyWheel().freeWheelItems;
  // The shorter of table and image list sets the limit; the label list must be at least as long as
  // that.
  for (size_t i = 0; i < std::min(rows.size(), rewardImageList.size()); ++i) {
    rewardLabelList[i]->setText(rows[i].reward.ToString());
    rewardImageList[i]->setSprite(wheelAtlas->find(format("daily_wheel_item{0}", int(rows[i].reward.itemType))));
  }
}

void DailyWheelController::wheelChangeAnim() {
  sequence(this)
      .append(scale(wheelNode, 1.15f, 0.1))
      .append(scale(wheelNode, 0, 0.17))
      .call([this] { refreshWheel(); })
      .wait(0.1)
      .call([this] {
        EffectManager::Instance()->showUIParticleEffect("pop_effect1", &object(), wheelNode->position());
        EventManager::Instance().TriggerEvent(EventKeys::DailyWheelSpin);
      })
      .append(scale(wheelNode, 1.15f, 0.15))
      .append(scale(wheelNode, 0.9f, 0.1))
      .append(scale(wheelNode, 1, 0.1));
}

// --- a spin ---

void DailyWheelController::onClickSpin() {
  // _turning holds a value from runWheel to onRotaryEnd, which keeps a second spin from replacing
  // _prize under way.
  if (isClosing() || _turning) return;
  glm::vec3 place = spinGroup->object().position();
  if (!NetworkUtil::isNetworkConnected()) return TipsController::showBlackTips(EnumTextKey::common_no_internet, place);
  // The visible free button decides which kind of spin this is, so refreshSpinButton must have run
  // after the last change of the profile.
  if (spinButton->isActive()) return runWheel(drawPrize(true));
  AdManager& ads = AdManager::Instance();
  if (!ads.isRVReady(AdManager::RewardAdType::Wheel))
    return TipsController::showBlackTips(EnumTextKey::ad_initializing, place);
  logicCanCloseFlag = false;
  ads.showRewardVideo(AdManager::RewardAdType::Wheel, [self = Ref(this)](bool rewarded) {
    // Closing is allowed again whether or not the ad was rewarded; a spin that follows forbids it
    // anew in runWheel.
    if (self) self->logicCanCloseFlag = true;
    if (!rewarded) return;
    // The draw needs no popup, so a rewarded ad counts even if the page has gone in the meantime.
    Prize prize = drawPrize(false);
    if (self && !self->isClosing()) self->runWheel(std::move(prize));
  });
}

/// From here on the prize is the player's, whatever becomes of the wheel.
DailyWheelController::Prize DailyWheelController::drawPrize(bool free) {
  std::vector<int> sectors, weights;
  const std::vector<TableWheelItem>& rows = TableManager::getDailyWheel().freeWheelItems;
  for (const TableWheelItem& row : rows) {
    // Sectors are numbered from 0 in table order, the same order in which refreshWheel fills the
    // images, so the drawn number and the picture agree.
    sectors.push_back(int(sectors.size()));
    weights.push_back(row.rate);
  }
  int sector = Util::getRandomValueWithWeight(sectors, weights);
  ProfileManager& profile = ProfileManager::Instance();
  // Read before it is raised, so the first ad spin of the day is recorded with 0.
  int adSpins = profile.getDailyWheelAdTimes();
  auto owed = std::make_shared<OwedReward>(std::vector{rows.at(size_t(sector)).reward}, free ? "free_spin" : "ad_spin",
                                           std::to_string(adSpins), true);
  free ? profile.claimDailyWheelFree() : profile.setDailyWheelAdTimes(adSpins + 1);
  return {sector, std::move(owed)};
}

void DailyWheelController::runWheel(Prize prize) {
  constexpr double RotationTime = 0.6;
  _prize = std::move(prize);
  _turning.emplace();
  logicCanCloseFlag = false;
  for (const Ref<CanvasGroup>& group : {spinGroup, adSpinGroup}) {
    fadeGroup(group, 0, 0.15);
    scale(&group->object(), 0.7f, 0.15);
  }
  // This must come before stopAt, since start clears any stop that was asked for.
  _motion.start(resultWaitingTime);
  // Full speed takes 660 / 1500 = 0.44 seconds, so at 0.6 the wheel is normally already running
  // steadily. An earlier call would just wait in the motion until then.
  after(this, RotationTime, [this] { _motion.stopAt(_prize.sector); });
}

void DailyWheelController::update() {
  UIPopupBase::update();
  if (_showsPrize) return;  // it stays below the pointer until it is taken
  bool isOver = _motion.step(_motion.isTurning() ? gameClock().frameTime() : gameClock().calmFrameTime());
  // The motion counts degrees clockwise, while a positive z angle turns the other way.
  turntable->setLocalAngles({0, 0, -_motion.angle()});
  // The exchange runs on idle frames too, so _lastSector is up to date when a spin begins and the
  // first sound belongs to a real change.
  if (int sector = _motion.sectorBelowPointer(); std::exchange(_lastSector, sector) != sector && _motion.isTurning())
    AudioManager::Instance().playSound(AudioNames::WheelRoll);
  if (_motion.hasJustStopped()) {
    AudioManager::Instance().playSound(AudioNames::WheelGetReward);
    effectNode->setActive(true);
    superNode->setActive(_prize.sector == GrandPrize);
    hero->trigger("wow");
  }
  // This comes resultWaitingTime after the stop, not in the same frame as the effects above.
  if (isOver) onRotaryEnd();
}

void DailyWheelController::onRotaryEnd() {
  // The lock ends before the reward popup opens, but closing this page stays forbidden until
  // refreshDailyWheelTimes.
  _turning.reset();
  _showsPrize = true;
  // Only the reward is moved out; _prize.sector is still needed for the sound below.
  CommonRewardController::createAndPopup(std::move(_prize.owed),
                                         [self = Ref(this)] {
                                           if (self) self->refreshDailyWheelTimes();
                                         },
                                         {});
  AudioManager::Instance().playSound(_prize.sector == GrandPrize ? AudioNames::WheelBigReward
                                                                 : AudioNames::WheelReward);
}

void DailyWheelController::refreshDailyWheelTimes() {
  _showsPrize = false;
  effectNode->setActive(false);
  superNode->setActive(false);
  hero->trigger("wait");
  // The buttons are set while their groups are still faded out, so the right one appears.
  refreshSpinButton();
  for (const Ref<CanvasGroup>& group : {spinGroup, adSpinGroup}) {
    fadeGroup(group, 1, 0.15);
    Ref<Object> node = &group->object();
    sequence(node).append(scale(node, 1.2f, 0.15)).append(scale(node, 1, 0.15));
  }
  logicCanCloseFlag = true;
  EventManager::Instance().TriggerEvent(EventKeys::DailyWheelSpin);
}
