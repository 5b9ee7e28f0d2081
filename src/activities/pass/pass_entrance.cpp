/*
 * Keeps the pass icon on the home screen up to date, and builds the banner at the foot of a popup
 * that leads to the purchase. The icon counts the keys from shownKeys(), so won keys stay out of
 * its bar and its number until showChange() has let them leap in and cleared them.
 * refreshProgress() leaves the drawn stage and share in _stage and _progress, and the next leap
 * compares its result with these.
 */
#include "activities/pass/pass_entrance.h"

#include "activities/pass/pass_popups.h"
#include "assets/game_util.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "foundation/util.h"
#include "ui/core/audio_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/ui_manager.h"

// --- on the home screen ---

void BattlePassEntranceController::created() {
  ActivityEntranceBase::created();
  EventManager::Instance().AddListener(EventKeys::RefreshBattlePassRedDot, this,
                                       &BattlePassEntranceController::refreshBattlePassRedDot);
}

void BattlePassEntranceController::start() {
  every(this, 1, [this] { refreshTime(); });
}

void BattlePassEntranceController::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  // Without a pass the icon hides itself, and nothing below may run, since shownKeys() and
  // refreshProgress() use pass() unchecked.
  if (!pass()) return object().setActive(false);
  refreshTime();
  refreshBattlePassRedDot();
  refreshProgress();
}

/// In place of the time it says that a step was completed, until the pass's page has shown that.
void BattlePassEntranceController::refreshTime() {
  if (!pass()) return;
  const PassStages& stages = pass()->stages();
  // The last collect count follows once the main popup has shown the way of the keys. If that
  // count stands in stage 2 and the shown keys in stage 3, openNode takes the place of the time.
  const bool isOpen = stages.stageOf(shownKeys()) > stages.stageOf(pass()->getLastCollectCount());
  openNode->setActive(isOpen);
  timeLabel->object().setActive(!isOpen);
  timeLabel->setText(pass()->getLeftTimeInStr(true));
}

void BattlePassEntranceController::refreshProgress() {
  const PassStages& stages = pass()->stages();
  const int keys = shownKeys();
  _stage = stages.stageOf(keys);
  // With 3 of 12 keys the share is 0.25 and the bar is filled to 0.2875, because 0.05 always stays
  // visible. A stage that needs no keys divides by 1 instead of 0.
  _progress = float(stages.gatheredAt(keys)) / float(std::max(stages.neededAt(keys), 1));
  progressImage->setFill(_progress * 0.95f + 0.05f);
}

void BattlePassEntranceController::refreshBattlePassRedDot() {
  const int waiting = pass() ? pass()->getUnClaimReward(shownKeys()) : 0;
  markNode->setActive(waiting > 0);
  unClaimedLabel->setText(std::to_string(waiting));
}

void BattlePassEntranceController::onClickEntrance() {
  ActivityEntranceBase::onClickEntrance();
  if (pass()) refreshProgress();
}

void BattlePassEntranceController::showChange(const ActivityParam& param) {
  const int keys = pass() ? pass()->getChangedValue() : 0;
  if (keys == 0) return ActivityEntranceBase::showChange(param);
  keyLabel->setText(format("+{0}", keys));
  if (auto* animator = object().get<Animator>()) animator->trigger("keyanim");
  // The icon may be gone when the keys land, so the callback holds its own reference and tests it.
  // The caller's done is called in either case, after the bar has had its time.
  leapInto(
      &object(), keyGroup, param.delay,
      [self = Ref(this), done = param.onAnimFinish] {
        AudioManager::Instance().playEffectSound(AudioNames::PASS_KEY_COLLECT);
        double time = 0;
        if (self && self->pass()) {
          // _stage and _progress still describe the bar before the leap, so both are read before
          // refreshProgress() overwrites them.
          const bool stageDone = self->pass()->getCurStage() > self->_stage;
          const float before = self->_progress;
          // shownKeys() subtracts the changed value, so it must be cleared before the progress is
          // worked out again.
          self->pass()->clearChangedValue();
          self->refreshProgress();
          const float now = self->progressImage->fill();
          // The time in seconds equals the share to be filled: from 0.25 to 0.5 takes 0.25 s, and
          // a completed stage takes the remaining 0.75 s.
          time = stageDone ? 1 - before : std::max(self->_progress - before, 0.0f);
          self->progressImage->setFill(before * 0.95f + 0.05f);
          fill(self->progressImage, stageDone ? 0.95f : now, time);
          if (stageDone) self->refreshTime(), self->refreshBattlePassRedDot();
        }
        if (done) after(time, done);
      },
      AudioNames::PASS_KEY_APPEAR);
}

// --- at the foot of a popup ---

Ref<Object> BattlePassLevelBottom::createBottomView(BattlePassActivity& activity, const std::string& openType,
                                                    Object& parent) {
  const char* name = openType == "revive" ? "BattlePassReviveBottom" : "BattlePassEnergyBottom";
  auto banner = ResManager::Instance()->LoadScenePrefab("PassActivity", name);
  // A caller gets null when the prefab can't be loaded.
  if (!banner) return nullptr;
  Object& instance = instantiate(*banner, &parent);
  auto* bottom = instance.get<BattlePassLevelBottom>();
  bottom->_activity = &activity;
  bottom->_openType = openType;
  return &instance;
}

void BattlePassLevelBottom::created() {
  UIManager::AddButtonClickSound(object());
  EventManager::Instance().AddListener(EventKeys::OnStoreUpdate, this, &BattlePassLevelBottom::refreshLocalizedPrice);
  refreshLocalizedPrice();
  rootNode->setLocalScale(0);
  // The banner has settled after 0.3 + 0.2 + 0.12 = 0.62 s, so the tip, which waits 0.8 s, springs
  // up after it.
  sequence(rootNode).wait(0.3).append(scale(rootNode, 1.1f, 0.2)).append(scale(rootNode, 1, 0.12));
  if (!tipNode) return;
  tipNode->setLocalScale(0);
  sequence(tipNode).wait(0.8).append(scale(tipNode, 1.1f, 0.2)).append(scale(tipNode, 1, 0.12));
}

void BattlePassLevelBottom::refreshLocalizedPrice() {
  GameUtil::refreshLocalizedPrice(*moneyLabel, TableManager::getStoreItem("pass"));
}

void BattlePassLevelBottom::onClickBuy() {
  if (_activity) BattlePassBuyController::createAndPopup(*_activity, _openType);
}
