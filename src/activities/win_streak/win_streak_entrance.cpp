/*
 * Keeps the home icon in step with the streak: the time left, a bar between two tiers and a badge
 * with the number of waiting boxes. A new activity is shown at rest; a later change either plays
 * the bar tier by tier or goes straight to rest. rest() also stores the best streak in markWinNum,
 * from which the next animation learns which boxes the badge has already counted.
 */
#include "activities/win_streak/win_streak_entrance.h"
#include "foundation/event_params.h"

#include "activities/win_streak/win_streak_main_popup.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "ui/core/touch_lock.h"

void WinStreakEntrance::init(ActivityBase* activity) {
  // Compared before the base init receives the new activity. A repeated init with the same one
  // leaves the bar and a running animation alone.
  const bool isNew = activity && act.get() != activity;
  ActivityEntranceBase::init(activity);
  object().setActive(event() && event()->model);
  if (!event() || !event()->model || !isNew) return;
  showLeftTime(*this, text_time, act);
  rest();
}

/// Between two tiers, 0 to 1; at the top there is nothing left to reach.
float WinStreakEntrance::share(int wins, int ofStreak) const {
  // With tiers at 5 and 10, 7 wins give 2/5 = 0.4. ofStreak alone picks the pair of tiers, so
  // share(10, 7) is a full bar.
  const WinStreakActivityModel& model = *event()->model;
  const int last = model.getLastRewardWinNum(ofStreak), next = model.getNextRewardWinNum(ofStreak);
  return next > last ? float(wins - last) / float(next - last) : 1;
}

void WinStreakEntrance::showMark(int boxes) {
  text_mark->setText(std::to_string(boxes));
  node_mark->setActive(boxes > 0);
}

void WinStreakEntrance::rest() {
  WinStreakActivityModel& model = *event()->model;
  img_progress->setFill(share(model.curWinNum, model.curWinNum));
  showMark(model.countClaimable());
  model.markWinNum = model.totalWinNum;
}

void WinStreakEntrance::showChange(const ActivityParam& param) {
  WinStreakActivity* streak = event();
  // Holds param by reference, so it may only be called before showChange returns; the delayed call
  // below copies the callback instead.
  auto goOnSoon = [&param] {
    if (param.onAnimFinish) after(0.1, param.onAnimFinish).unscaled();
  };
  if (!streak || !streak->model || streak->isFinished()) {
    object().setActive(false);
    return goOnSoon();
  }
  object().setActive(true);
  WinStreakActivityModel& model = *streak->model;
  if (model.isPlayEntranceAnim && model.lastWinNum < model.curWinNum) {
    // Starts from the boxes counted earlier: with 3 waiting and 1 of them above the mark it shows
    // 2, and the animation adds the third.
    showMark(model.countClaimable() - model.countClaimable(model.markWinNum));
    _progress.stop();
    _progress = run(this, showProgress(model.lastWinNum, model.curWinNum));
  } else if (!_progress.isRunning()) {
    rest();
  }
  model.isPlayEntranceAnim = false;
  if (!streak->isPlayFallAnimAvailable()) return goOnSoon();
  after(this, 0.5, [this, finished = param.onAnimFinish, lock = std::make_shared<TouchLock>()] {
    if (object().isActiveInTree()) return WinStreakMainPopupController::createAndPopup(false, finished, {});
    // If the icon was hidden during the half second, no popup opens, and the caller still has to
    // be told.
    if (finished) finished();
  });
}

/// Tier by tier: a full bar lets the icon hop, and counts one box more.
Routine WinStreakEntrance::showProgress(int from, int to) {
  co_await seconds(0.8);
  while (event() && event()->model && from < to) {
    const WinStreakActivityModel& model = *event()->model;
    // From 3 to 12 with tiers at 5, 10 and 15, the stops are 5, 10 and 12; the icon hops at the
    // first two.
    const int next = model.getNextRewardWinNum(from), stop = std::min(next, to);
    img_progress->setFill(share(from, from));
    co_await fill(img_progress, share(stop, from), 0.5);
    if (stop == next) {
      scale(node_root, 1, 0.2).from(glm::vec3(1.1f)).ease(quadIn);
      // Counts on from the number on the label, capped by the boxes that really wait.
      showMark(std::min(int(std::strtol(text_mark->text().c_str(), nullptr, 10)) + 1, model.countClaimable()));
    }
    from = stop;
  }
  if (event() && event()->model) rest();
}
