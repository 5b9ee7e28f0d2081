/*
 * Drives the tournament's icon: its text, marks and visibility follow the activity once a second
 * and whenever a ranking arrives. A gain starts showGain, which plays the points, then the present
 * for joining, then the change of bet, one after the other. `_lastBet` holds the bet shown last
 * and the activity's JoinFlag says whether the present is still due. The activity can go away
 * during these waits, so rush() is asked again after them.
 */
#include "activities/temple_run/temple_run_entrance.h"

#include "assets/table_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "engine/time/tween.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/home_landings.h"
#include "ui/core/touch_lock.h"

void TempleRunEntranceController::created() {
  ActivityEntranceBase::created();
  EventManager::Instance().AddListener(EventKeys::RefreshRank, this, &TempleRunEntranceController::onRefresh);
  EventManager::Instance().AddListener(EventKeys::ResetTempleRunLastBet, this, &TempleRunEntranceController::onBetLost);
  every(this, 1, [this] { refresh(); });
}

void TempleRunEntranceController::init(ActivityBase* activity) {
  // Compared before the base takes the new activity. For one it already shows, `_lastBet` stays,
  // so a bet that has grown since is still shown as a change.
  bool isKnown = act == Ref<ActivityBase>(activity);
  ActivityEntranceBase::init(activity);
  object().setActive(true);
  if (!isKnown && rush()) _lastBet = rush()->getBet();
  refresh();
}

void TempleRunEntranceController::refresh() {
  TempleRunActivity* run = rush();
  if (!run) return;
  run->fetchFinalRank();
  const int rank = run->getRank(), status = run->getStatus();
  const bool timeIsUp = run->getLeftTime() < 1;
  object().find("time/text")->get<Label>()->setText(run->getLeftTimeInStr("entrance"));
  object().find("mark")->setActive(run->showReddot());
  object().find("rank")->get<Label>()->setText(rank >= 1 ? format("#{0}", rank) : "--");
  object().find("finishNode")->setActive(status == TempleRunActivity::Joined && timeIsUp && run->getRankRewards(rank));
  // A joined run keeps its icon after the end until the reward is claimed. TooLate leaves no time,
  // so that icon goes at once; init brings a hidden icon back.
  if (timeIsUp && (run->isFinished() || status != TempleRunActivity::Joined)) object().setActive(false);
}

void TempleRunEntranceController::showChange(const ActivityParam& param) {
  if (!rush() || rush()->getChangedValue() <= 0) return ActivityEntranceBase::showChange(param);
  run(this, showGain(rush()->getChangedValue(), param.onAnimFinish));
}

Routine TempleRunEntranceController::showGain(int points, std::function<void()> ended) {
  // The lock belongs to the routine, so it is also released if the routine is destroyed halfway.
  auto lock = std::make_unique<TouchLock>();
  AudioManager& audio = AudioManager::Instance();
  Ref<Object> badge = object().find("points");
  // The badge flies to the centre of the icon; its place is kept to put it back for the next gain.
  glm::vec3 home = badge->localPosition();
  badge->find("count")->get<Label>()->setText(format("+{0}", points));
  badge->setActive(true);
  badge->get<CanvasGroup>()->alpha = 0;
  audio.playEffectSound(AudioNames::ItemAppear);
  co_await fadeGroup(badge->get<CanvasGroup>(), 1, 0.15);
  co_await seconds(0.33);
  audio.playEffectSound(AudioNames::ItemJump);
  co_await moveLocal(badge, glm::vec3(0), 0.33);
  badge->setActive(false);
  badge->setLocalPosition(home);
  DeviceHelper::Instance()->mediumVibrate();
  refresh();

  TempleRunActivity* run = rush();
  // Going from x2 to x3 gives before 2 and now 3, and the bet slides by. On the last step both are
  // equal and nothing is shown.
  int now = run ? run->getBet() : 1, before = std::exchange(_lastBet, now);
  // Reading the flag also clears it, so the present is shown once.
  bool hasJoined = run && std::exchange(run->JoinFlag, false);
  if (hasJoined) co_await showPresent();
  if (now != before) co_await showBet(before, now);
  // Released before the popup opens, which needs the touches.
  lock = nullptr;
  if (hasJoined && rush() && object().isActiveInTree()) {
    // The popup takes over `ended`, so whoever waits goes on when it closes.
    rush()->openActivityMain(std::move(ended), "auto");
  } else if (ended) {
    ended();
  }
}

/// Time without limits, for joining.
Routine TempleRunEntranceController::showPresent() {
  Ref<Object> banner = object().find("banner"), energy = banner->find("energy");
  glm::vec3 home = banner->localPosition();
  // The setting is divided by 60 for the label: 1800 shows as "30m".
  banner->find("count")->get<Label>()->setText(format("{0}m", TableManager::getGameConfig().templeRunEnergyTime / 60));
  banner->setActive(true);
  co_await moveLocalX(banner, 30, 0.27);
  co_await moveLocalX(banner, 20, 0.12);
  AudioManager::Instance().playEffectSound(AudioNames::TEMPLE_RUN_REWARD);
  co_await seconds(0.5);
  glm::vec3 place = energy->localPosition();
  if (homeLandings.energy) co_await move(energy, homeLandings.energy->position(), 0.4);
  energy->setActive(false);
  // The present is let go before EnergyChanged is sent, so that listeners find the new state. This
  // also happens when there is no counter to fly to.
  if (rush()) rush()->addTempleRunEnergy();
  EventManager::Instance().TriggerEvent(EventKeys::EnergyChanged);
  AudioManager::Instance().playEffectSound(AudioNames::BoosterCollect);
  co_await moveLocalX(banner, home.x, 0.15);
  banner->setActive(false);
  // Put back while the banner is hidden, so the next showing starts complete.
  energy->setLocalPosition(place);
  energy->setActive(true);
}

Routine TempleRunEntranceController::showBet(int before, int now) {
  Ref<Object> bet = object().find("bet");
  Ref<Label> label = bet->find("text")->get<Label>();
  glm::vec3 home = bet->localPosition();
  label->setText(format("x{0}", before));
  bet->setActive(true);
  co_await moveLocalX(bet, -10, 0.22);
  co_await moveLocalX(bet, -20, 0.15);
  co_await seconds(0.22);
  label->setText(format("x{0}", now));
  label->object().setLocalScale(1.3f);
  // Not awaited: the number shrinks while the sound plays, well within the 0.4 seconds below.
  scale(&label->object(), 1, 0.15);
  AudioManager::Instance().playEffectSound(AudioNames::TEMPLE_RUN_MULTIPLIER);
  DeviceHelper::Instance()->mediumVibrate();
  co_await seconds(0.4);
  co_await moveLocalX(bet, home.x, 0.15);
  bet->setActive(false);
}
