/*
 * Drives the hunt's bar on the home screen: it draws the current section's progress, reward and
 * time left, and plays the arrival of newly won keys. collectTarget sends the keys off and starts
 * countKeys, which waits for them to land, fills section after section and ends in showRewards.
 * There the caller's callback runs at once or goes along with the reward popup. progressValue
 * holds the last count shown, and the next count starts from it.
 */
#include "activities/collect/collect_info_bar.h"

#include "activities/collect/collect_activity.h"
#include "activities/collect/collect_popups.h"
#include "assets/atlas_loader.h"
#include "assets/game_util.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/guide/soft_change.h"

void CollectRewardEffect::startPulse() {
  // The last pulse left both rings faded and inactive, so each one is reset before the sequence
  // starts. The hollow ring then keeps growing from 2.5 to 3.5 while both fade.
  for (const Ref<Image>& ring : {solidAperture, hollowAperture}) {
    ring->object().setActive(true);
    ring->object().setLocalScale(0.5f);
    ring->setAlpha(1);
  }
  Ref<Object> solid = &solidAperture->object(), hollow = &hollowAperture->object();
  sequence(this)
      .append(scale(solid, 2.5f, 0.2))
      .join(scale(hollow, 2.5f, 0.2))
      .append(fade(solidAperture, 0, 0.3))
      .join(scale(hollow, 3.5f, 0.3))
      .join(fade(hollowAperture, 0, 0.3))
      .call([solid, hollow] { solid->setActive(false), hollow->setActive(false); });
}

void CollectActivityInfoController::created() {
  EventManager::Instance().AddListener(EventKeys::RefreshCollectActivity, this,
                                       &CollectActivityInfoController::onRefresh);
}

void CollectActivityInfoController::start() {
  initCollectActivity();
  every(this, 1, [this] { refreshTime(); });
}

// --- what it shows ---

void CollectActivityInfoController::initCollectActivity() {
  _activity = CollectActivity::getActivity();
  if (!_activity) return vanishSoftly(rootNode);
  appearSoftly(rootNode);
  img_activity_icon->setSprite(
      AtlasLoader::Instance()->commonAtlas->find(format("activity_target_{0}", _activity->getCollectTarget())));
  refreshProgress(_activity->getShownCount(), _activity->getCollectMax(), true);
  refreshReward();
  refreshTime();
}

void CollectActivityInfoController::checkActivityUnlock() {
  if (rootNode && !rootNode->isActive()) initCollectActivity();
}

void CollectActivityInfoController::refreshProgress(int value, int maxValue, bool updateProgress) {
  // A count above the maximum is cut: 7 of 5 shows as 5/5 and is kept as 5. A maximum of zero
  // gives an empty bar instead of a division by zero.
  progressValue = std::min(value, maxValue);
  text_activity_progress->setText(format("{0}/{1}", progressValue, maxValue));
  if (updateProgress) img_activity_progress->setFill(maxValue > 0 ? float(progressValue) / float(maxValue) : 0);
}

void CollectActivityInfoController::refreshReward() {
  const CollectItem* section = _activity ? _activity->getCurrentSectionItem() : nullptr;
  if (section) showSectionReward(section->items, *img_reward, *text_reward);
}

void CollectActivityInfoController::refreshTime() {
  // A hidden bar stays hidden here; initCollectActivity is what brings it back.
  if (!rootNode->isActive()) return;
  if (!_activity || _activity->getLeftTime() < 1) return vanishSoftly(rootNode);
  text_time->setText(_activity->getLeftTimeInStr());
}

void CollectActivityInfoController::onClickInfo() {
  if (_activity) CollectActivityDetailController::createAndPopup(*_activity);
}

/// A chest tells what is in it; what lies open leads to the map, as the rest of the bar does.
void CollectActivityInfoController::onClickItem() {
  const CollectItem* section = _activity ? _activity->getCurrentSectionItem() : nullptr;
  if (!section || !explainSectionReward(section->items, img_reward->object().position())) onClickInfo();
}

// --- keys arrive ---

void CollectActivityInfoController::collectTarget(std::function<void()> callback) {
  if (!_activity || !rootNode->isActive()) initCollectActivity();
  if (!_activity || !_activity->isOpen()) {
    vanishSoftly(rootNode);
    return callback();
  }
  const int keys = _activity->getUnshownKeys();
  // No new keys means no flight, but a reward may still be owed from before.
  if (keys == 0) return showRewards(std::move(callback));
  // The number was read before the cache is cleared, since the flight still needs it for its
  // label.
  _activity->clearCacheWinInfo();
  AudioManager::Instance().playEffectSound(AudioNames::SymbolFly);
  Ref<CollectActivityFlyItem> flight = CollectActivityFlyItem::createFlyItem(keys, *object().parent());
  if (flight) flight->flyAnim(img_activity_icon->object().position(), 1);
  run(this, countKeys(flight, std::move(callback)));
}

/// From the flight of the keys to the last section that they fill.
Routine CollectActivityInfoController::countKeys(Ref<CollectActivityFlyItem> flight, std::function<void()> callback) {
  auto lock = std::make_unique<TouchLock>();
  // The Ref turns empty when flyAnim destroys the keys at the end of their path. If no fly item
  // could be made, it is empty from the start and the count begins at once.
  co_await until([flight] { return !flight; });
  AudioManager::Instance().playEffectSound(AudioNames::CollectItems);
  DeviceHelper::Instance()->mediumVibrate();
  // The first round goes on from the count on show, and each later one starts an empty section at
  // 0. Going from 3 with a maximum of 5 and 9 keys left, end is 5, so the section fills and the
  // next round reads its own maximum and count.
  for (int shown = progressValue; _activity; shown = 0) {
    const int max = std::max(_activity->getCollectMax(), 1), end = std::min(max, _activity->getCollectLeftCount());
    refreshProgress(shown, max, true);
    double time = GameUtil::getDiffPercentTime(float(end) / float(max), std::min(float(shown) / float(max), 1.0f));
    fill(img_activity_progress, float(end) / float(max), time);
    // For a section that fills up, the number finishes a little before the bar's own time: 0.6
    // becomes 0.35, and 0.3 becomes 0.1.
    if (end >= max) time = std::max(0.1, time - 0.25);
    // Only the text follows the tween, because the fill started above is already moving the bar.
    co_await tweenValue(shown, end, time, [this, max](double value) {
      refreshProgress(int(value), max, false);
    }).owner(this);
    refreshProgress(end, max, true);
    if (end < max || !_activity || _activity->isFinish()) break;

    // The index moves on before refreshReward is called below, so that call picks the next
    // section's reward.
    _activity->addCollectIndex();
    Ref<Object> reward = &img_reward->object();
    collectRewardEffect->startPulse();
    AudioManager::Instance().playEffectSound(AudioNames::CollectReward);
    co_await sequence(this).append(scale(reward, 1.25f, 0.2)).wait(0.1).append(scale(reward, 1, 0.5));
    if (!_activity || _activity->isFinish()) break;
    // The picture is swapped while its scale is 0, so the change is not seen. This is not awaited,
    // and the next section begins to fill meanwhile.
    sequence(this).append(scale(reward, 0, 0.12)).call([this] { refreshReward(); }).append(scale(reward, 1, 0.16));
  }
  // Released before the popup can open, rather than when the routine ends.
  lock.reset();
  showRewards(std::move(callback));
}

void CollectActivityInfoController::showRewards(std::function<void()> callback) {
  if (!_activity || !(_activity->hasSectionReward() || _activity->isFinish())) return callback();
  // The bar may be gone by the time the popup is done, so it is checked before use; the callback
  // runs either way.
  _activity->showRewardPopup([self = Ref(this), callback = std::move(callback)] {
    if (self) self->initCollectActivity();
    callback();
  });
}
