#include "zorbel/ads/ad_unit.h"

#include <algorithm>
#include <cmath>

#include "engine/log/log.h"
#include "engine/time/timers.h"

namespace Zorbel::Ads::Core {

double retrySeconds(int failures, int mostDoublings) { return std::exp2(std::min(failures, mostDoublings)); }

void showOnce(AdUnitNetwork& network, AdFormat format, const std::string& unit, const UnitRules& rules,
              std::function<void()> over, ShowAnswer answer) {
  auto pending = std::make_shared<ShowAnswer>(std::move(answer));
  auto reply = [pending](ShowResult result) {
    // Taken out first: it may start the next ad.
    if (ShowAnswer call = std::exchange(*pending, nullptr)) call(result);
  };
  double wait = format == AdFormat::Rewarded ? rules.lateReward : 0;
  auto ended = [reply, wait, over = std::move(over)](bool shown) {
    auto end = [reply, over, shown] {
      over();
      reply(shown ? ShowResult::Cancelled : ShowResult::FailedToDisplay);
    };
    if (!shown || wait <= 0) return end();
    after(wait, end).unscaled();
  };
  network.show(format, unit, [reply] { reply(ShowResult::Rewarded); }, ended);
}

bool AdUnit::reserve() {
  if (_state != State::Idle) return false;
  if (AdBlockHelper::IsAdTypeBlocked(_rules.network, AdConstants::nameOf(_format), _rules.areCounted ? _place : 0)) {
    return false;
  }
  _state = State::Loading;
  ++_attempt;
  return true;
}

void AdUnit::request(double floor) {
  constexpr double LongestLoad = 60;  // a network that never answers must not block its format for the whole run
  auto settle = [self = shared_from_this(), attempt = _attempt](const std::optional<LoadedAd>& ad) {
    if (attempt != self->_attempt || self->_state != State::Loading) return;
    if (!ad) return self->failLoad();
    self->_state = State::Ready;
    self->_revenue = ad->revenue;
    self->_failures = 0;
    self->onLoadEnded(true);
  };
  _network.load(_format, id, floor, settle);
  after(LongestLoad, [settle] { settle(std::nullopt); }).unscaled();
}

void AdUnit::failLoad() {
  ++_failures;
  _state = _rules.mostDoublings > 0 ? State::Waiting : State::Idle;
  if (_state == State::Waiting) {
    after(retrySeconds(_failures, _rules.mostDoublings), [self = shared_from_this()] {
      self->becomeIdle();
    }).unscaled();
  }
  onLoadEnded(false);
}

void AdUnit::becomeIdle() {
  _state = State::Idle;
  onIdle();
}

void AdUnit::show(ShowAnswer answer) {
  if (!isReady()) {
    if (_state == State::Ready) failLoad();
    return answer(ShowResult::NotLoaded);
  }
  _state = State::Shown;
  _revenue = 0;
  showOnce(_network, _format, id, _rules, [self = shared_from_this()] { self->becomeIdle(); }, std::move(answer));
}

std::string AdUnit::describe() const {
  constexpr const char* Names[] = {"idle", "loading", "waiting", "ready", "on the screen"};
  std::string tries = _failures > 0 ? fmt::format(", {} failed", _failures) : "";
  return fmt::format("{}: {}{}\n", id, Names[int(_state)], tries);
}

}  // namespace Zorbel::Ads::Core
