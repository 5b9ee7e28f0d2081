/*
 * Takes one ad unit through its states: idle, loading, ready, shown and back to idle, with a wait
 * after a failed load if the rules ask for one. Network answers may come late or twice, so a load
 * is settled only while `_attempt` and the state still match. The state changes before the hooks
 * are called, because they may look at it or start the next load at once.
 */
#include "zorbel/ads/ad_unit.h"

#include <algorithm>
#include <cmath>

#include "engine/log/log.h"
#include "engine/time/timers.h"

namespace Zorbel::Ads::Core {

// With mostDoublings at 5, failures of 1, 3 and 9 give 2, 8 and 32 seconds.
double retrySeconds(int failures, int mostDoublings) { return std::exp2(std::min(failures, mostDoublings)); }

void showOnce(AdNetwork& network, AdFormat format, const std::string& unit, const UnitRules& rules,
              std::function<void()> over, ShowAnswer answer) {
  auto pending = std::make_shared<ShowAnswer>(std::move(answer));
  auto reply = [pending](ShowResult result) {
    // Taken out first: it may start the next ad.
    if (ShowAnswer call = std::exchange(*pending, nullptr)) call(result);
  };
  auto tell = [loader = rules.loader, format, unit](AdMoment moment, const std::string& detail = {}) {
    note(loader, moment, format, unit, detail);
  };
  double wait = format == AdFormat::Rewarded ? rules.lateReward : 0;
  auto rewarded = [reply, tell] {
    tell(AdMoment::Rewarded);
    reply(ShowResult::Rewarded);
  };
  auto ended = [reply, pending, tell, wait, over = std::move(over)](const std::string& problem) {
    bool wasShown = problem.empty();
    tell(wasShown ? AdMoment::Closed : AdMoment::NotShown, problem);
    auto end = [reply, over, wasShown] {
      over();
      reply(wasShown ? ShowResult::Cancelled : ShowResult::FailedToDisplay);
    };
    // A rewarded ad closed without a reward waits lateReward seconds. A reward in that time
    // answers Rewarded, and `end` then only calls `over`, its own reply finding nothing pending. A
    // reward already told, a failed show or another format ends at once.
    const bool isRewardTold = !*pending;
    if (!wasShown || wait <= 0 || isRewardTold) return end();
    after(wait, end).unscaled();
  };
  tell(AdMoment::Showing);
  network.show(format, unit, rewarded, ended);
}

bool AdUnit::isReady() {
  if (_state == State::Ready && !_network.holds(id)) failLoad({.problem = "the network holds it no more"});
  return _state == State::Ready;
}

bool AdUnit::reserve() {
  if (_state != State::Idle) return false;
  if (AdBlockHelper::IsAdTypeBlocked(_rules.network, AdConstants::nameOf(_format), _rules.areCounted ? _place : 0)) {
    return false;
  }
  _state = State::Loading;
  // Makes answers and timers of earlier loads outdated.
  ++_attempt;
  return true;
}

void AdUnit::request(std::optional<double> floor) {
  constexpr double LongestLoad = 60;  // a network that never answers must not block its format for the whole run
  note(AdMoment::Loading, floor ? fmt::format("Optimized with floor: {:.4f}", *floor) : "Default");
  // The network and the timer below share this function. After 60 seconds without an answer the
  // timer fails the load; an ad that comes later is dropped, because the state is no longer
  // Loading or a newer attempt runs.
  auto settle = [self = shared_from_this(), attempt = _attempt](const AdLoad& load) {
    if (attempt != self->_attempt || self->_state != State::Loading) return;
    if (!load.hasArrived()) {
      self->note(AdMoment::LoadFailed, load.problem);
      return self->failLoad(load);
    }
    self->note(AdMoment::Loaded, fmt::format("Revenue: {}, Network: {}", load.revenue, load.network));
    self->_state = State::Ready;
    self->_revenue = load.revenue;
    self->_failures = 0;
    self->onLoadEnded(load);
  };
  AdLoad last{.problem = "no answer"};
  double wait = LongestLoad;
  try {
    _network.load(_format, id, floor.value_or(0), settle);
  } catch (const std::exception& error) {
    // A throw fails the load through the same timer, only without the 60 seconds.
    last.problem = error.what(), wait = 0;
  }
  after(wait, [settle, last] { settle(last); }).unscaled();
}

void AdUnit::failLoad(const AdLoad& load) {
  ++_failures;
  // With 0 doublings the unit is idle at once and onIdle is not called, so the owner has to start
  // the next load.
  _state = _rules.mostDoublings > 0 ? State::Waiting : State::Idle;
  if (_state == State::Waiting) {
    double wait = retrySeconds(_failures, _rules.mostDoublings);
    note(AdMoment::Retry, fmt::format("{}", wait));
    after(wait, [self = shared_from_this(), attempt = _attempt] {
      // forget raises `_attempt`, so an old wait does not wake a unit that was reset meanwhile.
      if (attempt == self->_attempt) self->becomeIdle();
    }).unscaled();
  }
  onLoadEnded(load);
}

void AdUnit::forget() {
  ++_attempt;
  _state = State::Idle;
  _failures = 0;
}

void AdUnit::becomeIdle() {
  _state = State::Idle;
  onIdle();
}

void AdUnit::show(ShowAnswer answer) {
  if (!isReady()) return answer(ShowResult::NotLoaded);
  _state = State::Shown;
  _revenue = 0;
  showOnce(_network, _format, id, _rules, [self = shared_from_this()] { self->becomeIdle(); }, std::move(answer));
}

std::string AdUnit::describe() const {
  // In the order of State, whose value is the index.
  constexpr const char* Names[] = {"idle", "loading", "waiting", "ready", "on the screen"};
  std::string tries = _failures > 0 ? fmt::format(", {} failed", _failures) : "";
  return fmt::format("{}: {}{}\n", id, Names[int(_state)], tries);
}

}  // namespace Zorbel::Ads::Core
