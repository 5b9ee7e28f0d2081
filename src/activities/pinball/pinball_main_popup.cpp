// The pinball board as a screen: how it opens and closes, and what stands around it.

#include "activities/pinball/pinball_main_popup.h"

#include "activities/pinball/pinball_popups.h"
#include "ads/ad_manager.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/format/format.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/util.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_items.h"

void PinballMainPopupController::createAndPopup(std::function<void()> nextCallback) {
  // With no event there is nothing to open, but the caller's continuation still has to run, or the
  // home screen's queue would stop here.
  if (!PinballActivity::getActivity()) {
    if (nextCallback) nextCallback();
    return;
  }
  UIManager::Instance()->OpenPopup<PinballMainPopupController>([&](PinballMainPopupController& popup) {
    // Must be read before the next line moves the callback away, which leaves nothing reliable to
    // test.
    popup._isFromQueue = bool(nextCallback);
    popup.setCloseCallback(std::move(nextCallback));
  });
}

// --- opening ---

void PinballMainPopupController::created() {
  _activity = PinballActivity::getActivity();
  if (!_activity) return;
  // Each opening begins with the first bet. start() then takes _costBall from it.
  _activity->betIndex = 0;
  for (auto* bumper : object().allBelow<PinballCircleScore>(true)) list_HoodleCircleScore.push_back(bumper);
  for (auto* hole : object().allBelow<PinballDownScore>(true)) list_PinballDownScore.push_back(hole);
  // The stake is taken when the trigger at the lane's exit reports the ball, not when the lever is
  // let go.
  GameStartTrigger->onStartTriggerCallback = [this] { costBall(); };
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::PinballColliderTrigger, this, &PinballMainPopupController::onPinballColliderTrigger);
  events.AddListener(EventKeys::PinballRefreshBall, this, &PinballMainPopupController::onRefreshBall);
  events.AddListener(EventKeys::RefreshCommand, this, &PinballMainPopupController::onRefreshCommand);
  adaptUI();
}

/// The page keeps its shape. On short screens, and above a banner, it is drawn smaller.
void PinballMainPopupController::adaptUI() {
  constexpr float Top = 686, Bottom = -676;  // of what stands on it
  DeviceHelper& device = *DeviceHelper::Instance();
  float low = -Canvas::height() / 2 + device.getSafeAreaOffset(-1).y;
  const float high = Canvas::height() / 2 + device.getSafeAreaOffset(1).y;
  if (AdManager::Instance().CanShowBannerOld()) {
    AdManager::Instance().showBanner();
    low += AdManager::Instance().GetBannerUIHeight();
  }
  // The content is 686 + 676 = 1362 units high. With 1000 units free it is drawn at about 0.73;
  // with more than 1362 it keeps its size.
  const float size = std::min(1.0f, (high - low) / (Top - Bottom));
  page->setLocalScale(size);
  // The content's middle lies 5 units above the page's origin, so the page is moved down by that
  // much, scaled, to centre it in the free space.
  page->setAnchoredPosition({0, (high + low - size * (Top + Bottom)) / 2});
}

void PinballMainPopupController::Open() {
  UIPopupBase::Open();
  IsTesting = false;
}

void PinballMainPopupController::start() {
  if (!_activity) return;
  // Runs before the score, balls and time are read, so the screen shows the event as started. An
  // opening from the queue comes this way too, even if the event has long been running.
  if (_isFromQueue || !_activity->isStart()) openForTheFirstTime();
  _costBall = _activity->getCurBetCount();
  showStage(model().curScore);
  showStageNumber(model().curScore);
  refreshBalls();
  resetBoard();
  refreshTime();
  every(this, 1, [this] { refreshTime(); });
  _activity->isTimeOut() ? openForTheLastTime() : Spring->resetBallPos();
}

void PinballMainPopupController::openForTheFirstTime() {
  if (_activity->isUseGuide()) {
    guide->object().setActive(true);
    // Captures the guide and not the popup, since the lever keeps this action until its next
    // release.
    Spring->guideAction = [guide = guide] { guide->ballCallback(); };
  }
  // Asked before the event is started on the next line, as the answer is about the state the
  // player found.
  _isNeedShowOfferPopup = !_activity->isStart();
  _activity->startActiivity();
}

/// The event is over, and the player has balls left.
void PinballMainPopupController::openForTheLastTime() {
  constexpr double BallComes = 2.5, RemindEvery = 4;
  // Balls and stage are noted before play changes them; Close() logs them beside the final ones.
  _lastChanceStartBall = model().curBallCount;
  _lastChanceStartStage = _activity->getCurRewardProcessWithScore(model().curScore);
  _activity->useLastChanceOpenPanel();
  auto remind = [this] {
    // The timer runs on after the last ball, but then does nothing.
    if (model().curBallCount == 0) return;
    node_last_chance_tips->setActive(true);
    Util::popupAnim(node_last_chance_tips);
  };
  remind();
  every(this, RemindEvery, remind);
  ball->object().setActive(false);
  // For 2.5 seconds there is no ball and the lever is locked, which leaves time to read the tip.
  // The ball is put back before the lever is released.
  Spring->setReady(false);
  after(this, BallComes, [this] {
    Spring->resetBallPos();
    Spring->setReady(true);
  });
}

// --- closing ---

/// A ball that was paid for is played to its end first.
void PinballMainPopupController::Close() {
  if (_isPlaying || isClosing()) return;
  AdManager::Instance().hideBanner();
  // Only a board opened for the last chance ends the event. Any other closing leaves it running.
  if (_activity && model().isUsedLastChanceOpenPanel) {
    // Logged before finishActivity, so the figures do not depend on what finishing does to the
    // model.
    LogManager::Instance().logPinballEnd(_lastChanceStartStage,
                                         _activity->getCurRewardProcessWithScore(model().curScore),
                                         _lastChanceStartBall, model().curBallCount);
    _activity->finishActivity();
    _activity->tellAbout(EventKeys::ActivityValueChanged);
  }
  if (std::exchange(_isNeedShowOfferPopup, false) && _activity && !_activity->isFinished() && !_activity->isTimeOut()) {
    // The offer slips in between: the board's old callback is taken out and passed to the offer,
    // so whoever waits goes on after both. This has to happen before the base class closes the
    // popup.
    setCloseCallback([next = takeCloseCallback()] { PinballOfferPopup::createAndPopup(next); });
  }
  UIPopupBase::Close();
}

// --- what stands around the board ---

void PinballMainPopupController::showStage(int score) {
  showProgress(score);
  const int right = model().getScoreRangeRight(score);
  // A score that has reached the end of its range has no further stage, so no reward is shown.
  reward->setActive(score < right);
  if (score < right) refreshReward(right);
}

void PinballMainPopupController::showProgress(int score) {
  const int left = model().getScoreRangeLeft(score), right = model().getScoreRangeRight(score);
  const bool isOnTheWay = left < right;
  // At 150 in a stage from 100 to 300 the text is "50/200" and the bar a quarter full. Past the
  // last stage it reads "Max" with a full bar.
  text_progress->setText(isOnTheWay ? format("{0}/{1}", score - left, right - left) : "Max");
  img_progress->setFill(isOnTheWay ? float(score - left) / float(right - left) : 1);
}

void PinballMainPopupController::showStageNumber(int score) {
  text_reward_progress->setText(format("{0} {1}/{2}", LocaleManager::L(EnumTextKey::pinball_stage),
                                       _activity->getCurRewardProcessWithScore(score),
                                       _activity->getAllRewardProcess()));
}

/// One thing shows itself; several wait in the frog.
void PinballMainPopupController::refreshReward(int score) {
  const PinballActivityRewardData* stage = model().stageEndingAt(score);
  if (!stage) return;
  constexpr float IconSize = 0.72f;
  Object &chest = *reward->find("chest"), &single = *reward->find("single");
  const bool isSingle = stage->rewards.size() == 1;
  chest.setActive(!isSingle);
  // The old icon goes even if the chest takes its place; otherwise it would still stand there
  // beside it.
  for (Object* old : single.children()) destroy(old);
  if (!isSingle) return;
  auto icon = RewardItemController::createRewardItem(single, stage->rewards[0], "_big");
  if (icon) icon->object().setLocalScale(IconSize);
}

void PinballMainPopupController::refreshTime() {
  if (!_activity) return btn_offer_entrance->setActive(false);
  const std::string left = _activity->getLeftTimeInStr(true);
  text_time->setText(left);
  text_offer_time->setText(left);
  // The button is only ever switched off here. Nothing in this refresh brings it back.
  if (_activity->getLeftTime() < 1 || _activity->isFinished()) btn_offer_entrance->setActive(false);
}

void PinballMainPopupController::refreshBalls() {
  text_ball->setText(std::to_string(model().curBallCount));
  refreshBet();
  if (model().curBallCount > 0 || !node_last_chance_tips->isActive()) return;
  killTweens(node_last_chance_tips);  // the words may just be coming up
  // The closing holds on to the tip itself, not to the popup, so its end needs nothing else from
  // the screen.
  Util::closeAnim(node_last_chance_tips, [tips = node_last_chance_tips] { tips->setActive(false); });
}

void PinballMainPopupController::refreshBet() {
  // With 3 balls and a stake of 5 the button turns gray, even at the highest bet; being poor
  // outranks being at the top.
  const bool isPoor = model().curBallCount < _costBall;
  const bool isTop = !isPoor && _activity->betIndex + 1 == int(model().Config->bet.size());
  auto atlas = ResManager::Instance()->loadCommonAtlas("pinball_atlas");
  // Without the atlas the button keeps its picture, while the labels and the effect are still
  // updated.
  if (atlas)
    btn_bet->setSprite(atlas->find(isPoor  ? "pinball_bet_bg_gray"
                                   : isTop ? "pinball_bet_bg_purple"
                                           : "pinball_bet_bg"));
  effect_bet->setActive(isTop);
  text_bet->object().setActive(!isTop);
  text_bet_x50->object().setActive(isTop);
  (isTop ? text_bet_x50 : text_bet)->setText(format("x{0}", _costBall));
}

void PinballMainPopupController::onClickBet() {
  if (isBetFixed() || !_activity) return;
  _activity->changeBet();
  // Read again after changeBet, as _costBall is a copy and would keep the old stake.
  _costBall = _activity->getCurBetCount();
  refreshBet();
  // The bumpers are redrawn after the bet has changed, so that what they show can follow it.
  for (const Ref<PinballCircleScore>& bumper : list_HoodleCircleScore) {
    bumper->resetView();
    bumper->playScoreScaleTween();
  }
  AudioManager::Instance().playEffectSound(AudioNames::pinball_bet);
}

void PinballMainPopupController::onClickInfo() { PinballInfoPopupController::CreateAndPopup(); }
void PinballMainPopupController::onClickOfferEntrance() { PinballOfferPopup::createAndPopup({}); }

void PinballMainPopupController::onClickReward() {
  if (!_activity) return;
  const int score = model().curScore, goal = model().getScoreRangeRight(score);
  const PinballActivityRewardData* stage = model().stageEndingAt(goal);
  // goal - score is what is still missing: 150 for a score of 150 and a goal of 300. If no stage
  // ends at the goal, the click does nothing.
  if (stage) PinballRewardTipsController::createAndPopup(stage->rewards, reward->position(), goal - score, 0);
}

// --- for developers ---

void PinballMainPopupController::onRefreshCommand(const RefreshCommand& wish) {
  if (wish.command == "pinball") test->object().setActive(true);
}

void PinballMainPopupController::onClickTest() {
  // The text is a speed in the board's measures: "12" sends the ball up at 1200 canvas units. Text
  // that does not begin with a number reads as 0 and stops the ball.
  ball->body().setVelocity({0, std::strtof(input->text().c_str(), nullptr) * Pinball::Unit});
}
