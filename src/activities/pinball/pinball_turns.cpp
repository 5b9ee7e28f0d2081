// A ball's turn on the pinball board: from the lane over the bumpers into a hole, and on to the next ball.

#include "activities/pinball/pinball_main_popup.h"
#include "activities/pinball/pinball_popups.h"
#include "activities/pinball/pinball_score_effects.h"
#include "analytics/log_manager.h"
#include "engine/canvas/button.h"
#include "engine/canvas/fade.h"
#include "engine/format/format.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "ui/core/audio_manager.h"
#include "ui/widgets/reward_items.h"

// A name that is not playing-critical passes straight to the shared audio manager, so the board
// keeps no sound state of its own.
static void playSound(const char* name) { AudioManager::Instance().playEffectSound(name); }

// --- it rolls ---

/// The ball has left the lane: now it costs.
void PinballMainPopupController::costBall() {
  if (isClosing()) return;  // nobody would see what it brings
  _isPlaying = _isRolling = true;
  // The mode is noted for this ball alone, so that endTurn and rescueBall settle it the way it
  // started, even if IsTesting is switched while it rolls.
  _isTestBall = IsTesting;
  _stillFor = 0;
  // A test ball leaves here: no price, and the lever is not locked.
  if (_isTestBall) return;
  Spring->setReady(false);
  _activity->costBall(_costBall);
  refreshBalls();
  flash("startlight");
}

// Type 1 is a bumper hit, and whatever else reports here ends the turn. Since endTurn and
// rescueBall clear _isRolling first, a late trigger of the same ball can't score or pay again.
void PinballMainPopupController::onPinballColliderTrigger(const PinballColliderTrigger& hit) {
  if (!_isRolling) return;
  hit.type == 1 ? showHit(hit) : endTurn(hit);
}

// The points pile up in _curTurnScore until endTurn multiplies them. The safe blocks that a
// maximum hit brings up stay until resetBoard takes them away.
void PinballMainPopupController::showHit(const PinballColliderTrigger& hit) {
  _curTurnScore += hit.param;
  text_cur_score->setText(std::to_string(_curTurnScore));
  PinballScorePrompt::show(hit.param, *node_bottom, ball->object().position(), hit.isMaxScore);
  if (!hit.isMaxScore) return;
  flash("fullscore");
  showSafeBlocks(true);
}

/// A ball that comes to rest, or leaves the board on whatever way, goes back to the lever, and its price to the player.
void PinballMainPopupController::update() {
  constexpr float Patience = 3;
  UIPopupBase::update();
  btn_bet->object().get<Button>()->setInteractable(!isBetFixed());
  if (!_activity) return;
  const bool isOnBoard = board->rectangle().contains(glm::vec2(board->toLocal(ball->object().position())));
  // Without a turn, only an active ball outside the board is looked after. One that waits on the
  // board, or was switched off by endTurn, is left alone.
  if (!_isRolling && (isOnBoard || !ball->object().isActive())) return;
  // Moving on the board sets the count back to zero; resting or being outside adds the frame's
  // time. At 60 frames a second, the rescue comes after about 180 such frames in a row.
  _stillFor = isOnBoard && !ball->IsStopped() ? 0 : _stillFor + float(gameClock().frameTime());
  if (_stillFor > Patience) rescueBall();
}

// Ends a turn without a score. The turn is closed before the ball is moved, so that triggers on
// its way back count for nothing, and a test ball gives nothing back because it cost nothing.
void PinballMainPopupController::rescueBall() {
  _isRolling = false;
  if (!_isTestBall) model().giveBackBall();
  refreshBalls();
  Spring->resetBallPos();
  resetPanel();
}

// --- it is in a hole ---

void PinballMainPopupController::endTurn(const PinballColliderTrigger& hole) {
  constexpr double NextBall = 1;
  _isRolling = false;
  // From here on the field holds the final score, no longer the sum of hits. With a bet of 5 and a
  // hole of ratio 3, 30 points become 90, and a ball without any hit counts as 1 point and brings
  // 3.
  _curTurnScore = PinballTurn::score(_curTurnScore, _activity->getCurBetCount(), hole.param);
  // Must be read before the score is added: the progress bar runs from this value to the one after
  // it.
  const int before = model().curScore;
  _isTestBall ? test->addRangeWithScore(_curTurnScore, hole.param)
              : _activity->addScore(_curTurnScore, hole.param, ball->springPer);
  // Being inactive also keeps update() from taking the ball for a lost one while the turn is
  // shown.
  ball->object().setActive(false);
  // The ball is back after a second, but the lever is released by resetPanel, at the end of
  // showTurn.
  after(this, NextBall, [this] { Spring->resetBallPos(); });
  effect_light->setActive(false);
  run(this, showTurn(hole.param, {hole.startPos, 0}, before, model().curScore));
  _activity->tellAbout(EventKeys::ActivityValueChanged);
}

// Shows a result that is already booked, so both scores come in as values. The ratio flies to the
// turn's score, the score flies on to the bar, then the bar fills.
Routine PinballMainPopupController::showTurn(int ratio, glm::vec3 from, int lastScore, int curScore) {
  const glm::vec3 moon = node_cur_score->position(), bar = node_final_score->position();
  Ref<Object> number = PinballScoreFloat::showRatio(ratio, *node_float, {from, moon, 0.5, 0.75});
  // The reference turns empty when the flying number is gone, which is the sign to go on.
  co_await until([number] { return !number; });
  text_cur_score->setText("0");
  effect_ratio->setActive(true);
  playSound(AudioNames::ClockFly);
  // The field is read only now, after the first flight, so nothing may clear it before the
  // resetPanel at the end.
  number = PinballScoreFloat::showScore(_curTurnScore, *node_float, {moon, bar, 0.3, 0.5});
  co_await until([number] { return !number; });
  effect_score->setActive(true);
  playSound(AudioNames::ClockHit);
  co_await playProgressAnim(lastScore, curScore);
  resetPanel();
}

/// One stage after the other, each in a second.
Routine PinballMainPopupController::playProgressAnim(int startScore, int targetScore) {
  // With stages of 0 to 100 and 100 to 250, going from 80 to 130 takes two rounds: 80/100 to
  // 100/100, then 0/150 to 30/150, where the bar ends at 0.2.
  constexpr double StageSeconds = 1;
  while (startScore < targetScore) {
    const int left = model().getScoreRangeLeft(startScore), right = model().getScoreRangeRight(startScore);
    // A stage without length would divide by zero below.
    if (left == right) break;
    const int end = std::min(right, targetScore), length = right - left;
    // The text runs beside the bar for the same second; only the bar is awaited. The label is
    // checked because the tween may outlast it.
    tweenValue(startScore - left, end - left, StageSeconds, [label = text_progress, length](double points) {
      if (label) label->setText(format("{0}/{1}", int(points), length));
    });
    co_await fill(img_progress, float(end - left) / float(length), StageSeconds)
        .from(float(startScore - left) / float(length));
    // A score that lands exactly on the stage's end completes it too.
    if (end == right) completeStage(right);
    startScore = end;
  }
  // Sets the final state, also when there was no gain and the loop never ran.
  showProgress(targetScore);
}

void PinballMainPopupController::completeStage(int score) {
  constexpr double Swap = 0.3;
  playSound(AudioNames::pinball_completed);
  // The end of one stage is the start of the next, so asking for the range at this score gives the
  // next stage's end.
  const int next = model().getScoreRangeRight(score);
  sequence(this)
      .append(scale(reward, 0, Swap).ease(backIn))
      .call([this, next] { refreshReward(next); })
      .append(scale(reward, 1, Swap));
  playRewardFloatAnimWithScore(score);
  LogManager::Instance().logPinballStageUp(_activity->getCurRewardProcessWithScore(score), model().totalWin,
                                           model().totalFail, model().totalRevive, model().curBallCount);
  showStageNumber(score);
}

/// The player has them already. They rise from the board; those of the last stage come in a chest, and end the event.
void PinballMainPopupController::playRewardFloatAnimWithScore(int score) {
  const PinballActivityRewardData* stage = model().stageEndingAt(score);
  if (!stage) return;
  if (score >= model().maxScore) {
    // The chest may outlive this popup, hence the check before closing.
    return PinballBoxPopupController::CreateAndPopup(node_float->position(), stage->rewards, [self = Ref(this)] {
      if (self) self->Close();
    });
  }
  constexpr float Step = 200, Size = 0.6f, Rise = 150;
  playSound(AudioNames::MultipackChange);
  const auto count = float(stage->rewards.size());
  for (size_t i = 0; i < stage->rewards.size(); ++i) {
    auto item = RewardItemController::createRewardItem(*node_float, stage->rewards[i], "_big", true);
    if (!item) continue;
    const Ref<Object> icon = &item->object();
    const Ref<CanvasGroup> group = &icon->add<CanvasGroup>();
    // Centres the row: three rewards stand at -200, 0 and 200, two at -100 and 100. One that could
    // not be created leaves its place empty.
    icon->setLocalPosition({(float(i) - (count - 1) / 2) * Step, 0, 0});
    icon->setLocalScale(0);
    // Each icon starts 0.15 seconds after the one before. The fade waits 0.5 and takes 0.3, so it
    // ends together with the rise of 0.8.
    sequence(icon)
        .wait(0.15 * double(i))
        .append(scale(icon, Size, 0.4).ease(backOut))
        .wait(0.25)
        .append(moveLocalY(icon, Rise, 0.8).ease(quadIn))
        .join(fadeGroup(group, 0, 0.3).delay(0.5))
        .onComplete([icon] { destroy(icon); });
  }
}

// --- the next one ---

void PinballMainPopupController::resetBoard() {
  GameStartTrigger->resetTrigger();
  for (const Ref<PinballCircleScore>& bumper : list_HoodleCircleScore) bumper->resetView();
  for (const Ref<PinballDownScore>& hole : list_PinballDownScore) hole->resetView();
  showSafeBlocks(false);
  for (const Ref<Object>& effect : {effect_ratio, effect_score, effect_light}) effect->setActive(false);
}

// The common end of a scored and a rescued turn. The lever is released after the board is reset,
// and in testing this is what asks for the next ball, so the series keeps itself going.
void PinballMainPopupController::resetPanel() {
  if (_activity->isFinished()) reward->setActive(false);
  _curTurnScore = 0;
  text_cur_score->setText("0");
  resetBoard();
  refreshBet();
  _isPlaying = false;
  Spring->setReady(true);
  if (IsTesting) test->runOnce();
}

void PinballMainPopupController::flash(const char* light) {
  // Switched on first, as resetBoard and endTurn leave the light off.
  effect_light->setActive(true);
  effect_light->get<Animator>()->trigger(light);
}

void PinballMainPopupController::showSafeBlocks(bool shown) {
  for (const Ref<Object>& block : arr_node_safe_block) block->setActive(shown);
}
