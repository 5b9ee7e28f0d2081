/*
 * Runs two icons for the pinball event: one opens the board, the other the ball offer. Both go
 * through shownEvent, so each is hidden while its activity is missing, of another kind or without
 * icons, and both are redrawn by a broadcast event and by a timer each second. The board's icon
 * keeps two counts, lastBallCount for what the mark has shown and curBallCount for what the player
 * has. While the first is smaller, showChange plays the leap, and the counts are made equal at its
 * end.
 */
#include "activities/pinball/pinball_entrance.h"

#include <algorithm>

#include "activities/pinball/pinball_popups.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "ui/core/audio_manager.h"

namespace {

PinballActivity* shownEvent(const Ref<ActivityBase>& activity) {
  // The cast gives null for an empty pointer as well as for another kind of activity, so callers
  // need just one test.
  auto* pinball = dynamic_cast<PinballActivity*>(activity.get());
  return pinball && pinball->hasIcons() ? pinball : nullptr;
}

}  // namespace

// --- the event ---

void PinballEntrance::created() {
  ActivityEntranceBase::created();
  EventManager::Instance().AddListener(EventKeys::PinballRefreshBall, this, &PinballEntrance::refreshUI);
  every(this, 1, [this] { refreshUI(); });
}

PinballActivity* PinballEntrance::event() const { return shownEvent(act); }

void PinballEntrance::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  refreshUI();
}

void PinballEntrance::refreshUI() {
  PinballActivity* pinball = event();
  // A null event switches the icon off, and the return below keeps the rest from reading through
  // it.
  object().setActive(pinball);
  if (!pinball) return;
  node_finish->setActive(pinball->isTimeOut());
  text_time->setText(pinball->getLeftTimeInStr(true));
  const PinballActivityModel& run = *pinball->model;
  const int left = run.getScoreRangeLeft(run.curScore), right = run.getScoreRangeRight(run.curScore);
  // In a stage from 100 to 300, a score of 150 fills 50/200 = 0.25. Where no range is left the bar
  // is full, which also avoids dividing by zero.
  img_progress->setFill(right > left ? float(run.curScore - left) / float(right - left) : 1);
  refreshMark(std::min(run.lastBallCount.get(), run.curBallCount.get()));  // the won ones have still to leap into it
}

void PinballEntrance::refreshMark(int balls) {
  text_mark->setText(std::to_string(balls));
  node_mark->setActive(balls != 0);
}

void PinballEntrance::showChange(const ActivityParam& param) {
  refreshUI();
  PinballActivity* pinball = event();
  if (!pinball) return ActivityEntranceBase::showChange(param);
  PinballActivityModel& run = *pinball->model;
  // With 3 shown and 5 owned, the label reads "+2" and the mark stays at 3 until the leap ends.
  // The caller's onAnimFinish goes to the animation here, not to the base class.
  if (run.lastBallCount < run.curBallCount) {
    text_key->setText("+" + std::to_string(run.curBallCount - run.lastBallCount));
    refreshMark(run.lastBallCount);
    return playActivityAnim(param.delay, param.onAnimFinish);
  }
  refreshMark(run.curBallCount);
  // Balls were spent or nothing changed: the counts are matched at once, so the next win is
  // measured from the present number.
  run.lastBallCount = run.curBallCount;
  ActivityEntranceBase::showChange(param);
}

/// The won balls leap into the icon. Whoever waits goes on even when the icon is gone by then.
void PinballEntrance::playActivityAnim(double delay, std::function<void()> done) {
  auto play = [](const char* sound) { AudioManager::Instance().playEffectSound(sound); };
  const Ref<PinballEntrance> self = this;
  // Started without an owner, unlike the guide's sequence(this), so each step has to test self
  // before it touches the icon.
  sequence()
      .wait(delay)
      .call([self, play] {
        play(AudioNames::ItemAppear);
        if (self) self->object().get<Animator>()->trigger("keyanim");
      })
      .wait(0.4)
      .call([play] { play(AudioNames::ItemJump); })
      .wait(0.6)
      .call([self, done = std::move(done)] {
        // The event and its count are looked up again, since a second has passed on top of the
        // delay and either may have changed.
        if (PinballActivity* pinball = self ? self->event() : nullptr) {
          self->refreshMark(pinball->model->curBallCount);
          pinball->model->lastBallCount = pinball->model->curBallCount;
        }
        if (done) done();
      });
}

void PinballEntrance::onClickEntrance() {
  PinballActivity* pinball = event();
  if (!pinball) return;
  if (pinball->isTimeOut()) object().setActive(false);  // the board opens for the last time
  pinball->openActivityMain({}, "click");
}

// --- the offer ---

void PinballOfferEntrance::created() {
  ActivityEntranceBase::created();
  EventManager::Instance().AddListener(EventKeys::ActivityIconUpdate, this, &PinballOfferEntrance::refresh);
  every(this, 1, [this] { refresh(); });
}

void PinballOfferEntrance::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  refresh();
}

void PinballOfferEntrance::refresh() {
  PinballActivity* pinball = shownEvent(act);
  const bool isOn = pinball && pinball->getLeftTime() >= 1;
  const int places = DeviceHelper::Instance()->IsPad() ? 6 : 7;
  const auto& column = object().parent()->children();
  // The icon leaves itself out of the count, or its own state would sway the result. With 7 places
  // it shows beside 6 active icons and hides beside 7.
  const auto others =
      std::ranges::count_if(column, [this](Object* icon) { return icon != &object() && icon->isActive(); });
  object().setActive(isOn && others < places);
  if (isOn) text_time->setText(pinball->getLeftTimeInStr(true));
}

/// The home screen waits for the event's own icon alone.
void PinballOfferEntrance::showChange(const ActivityParam&) { refresh(); }

void PinballOfferEntrance::onClickEntrance() {
  if (shownEvent(act)) PinballOfferPopup::createAndPopup({});
}
