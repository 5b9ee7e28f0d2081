/*
 * Holds the home screen's queue back until an event's popup has closed or a group of icons has
 * reported. The group's counter starts at one; each `play` adds one, each icon's first report and
 * the closing `wait` take one off, and `_finished` runs at zero.
 */
#include "activities/event_home.h"

#include "activities/activity_base.h"
#include "foundation/event_params.h"

void openOrGoOn(ActivityBase* event, HomeCheck::Next next) {
  event ? event->openActivityMain(std::move(next), "auto") : next();
}

void EntranceAnimations::play(const std::shared_ptr<EntranceAnimations>& all, int activityId, int doubleRewardFactor,
                              float delay, std::function<void()> ended) {
  ++all->otherActivityNum;
  ActivityParam request;
  request.activityId = activityId;
  request.doubleRewardFactor = doubleRewardFactor;
  request.delay = delay;
  // Copies of this callback share the flag, so a second report through another copy can't lower
  // the counter again.
  request.onAnimFinish = [all, ended = std::move(ended), once = std::make_shared<bool>(false)] {
    if (std::exchange(*once, true)) return;
    if (ended) ended();
    all->onOtherActivityFinishCollect();
  };
  EventManager::Instance().TriggerEvent(EventKeys::ActivityValueChanged, request);
}

void EntranceAnimations::wait(const std::shared_ptr<EntranceAnimations>& all) { all->onOtherActivityFinishCollect(); }

void EntranceAnimations::onOtherActivityFinishCollect() {
  if (--otherActivityNum == 0) _finished();
}
