/*
 * Keeps several ad units of one format loading and picks the one to show. Units report through two
 * hooks: onLoadEnded after a load, onIdle when a unit may load again. In the plain list units run
 * independently, in the price variant two units take turns at asking an advisor, and in the
 * waterfall one unit's failure starts the next. The constructors of the latter two replace the
 * hooks that the base constructor has set.
 */
#include "zorbel/ads/ad_sources.h"

#include "engine/time/timers.h"

namespace Zorbel::Ads::Core {

AdUnitList::AdUnitList(AdNetwork& network, AdFormat format, const std::vector<std::string>& ids, UnitRules rules) {
  for (const std::string& id : ids) {
    auto& unit = _units.emplace_back(std::make_shared<AdUnit>(network, format, id, rules, int(_units.size()) + 1));
    // A raw pointer, because a unit whose own hook held a shared_ptr to it would keep itself
    // alive.
    unit->onIdle = [unit = unit.get()] { unit->load(); };
    unit->onLoadEnded = [this](const AdLoad& load) {
      if (load.hasArrived()) onLoaded();
    };
  }
}

void AdUnitList::begin() {
  for (const auto& unit : _units) unit->load();
}

AdUnit* AdUnitList::best() const {
  // isReady can change a unit: an ad the network has dropped becomes a failed load, which may
  // start other loads through the hooks.
  for (const auto& unit : _units) {
    if (unit->isReady()) return unit.get();
  }
  return nullptr;
}

void AdUnitList::show(ShowAnswer answer) {
  if (AdUnit* unit = best()) return unit->show(std::move(answer));
  begin();  // what could not load before may do so now
  answer(ShowResult::NotLoaded);
}

std::string AdUnitList::describe() const {
  std::string lines;
  for (const auto& unit : _units) lines += unit->describe();
  return lines;
}

// --- floor prices ---

FloorPriceUnits::FloorPriceUnits(AdNetwork& network, AdFormat format, const std::vector<std::string>& ids,
                                 AdLoaderName loader)
    : AdUnitList(network, format, ids, {.loader = loader, .mostDoublings = 6}), _format(format) {
  for (size_t i = 0; i < _units.size(); ++i) {
    _units[i]->onIdle = [this, i] {
      _prices[i].isAsked = false;
      loadIdle();
    };
    _units[i]->onLoadEnded = [this, i](const AdLoad& load) {
      _hasAnswered = true;
      // True only if a request went out, so the advisor hears nothing of a load that failed for
      // want of a price, or of a ready ad lost later.
      if (std::exchange(_prices[i].isRequested, false)) {
        guarded("price advisor", [&] { adPriceAdvisor().loadEnded(_units[i]->id, load); });
      }
      // A failure keeps the floor for the next question, and isAsked until onIdle; an arrived ad
      // clears both.
      if (load.hasArrived()) _prices[i] = {};
      loadIdle();
      if (load.hasArrived()) onLoaded();
    };
  }
}

void FloorPriceUnits::loadIdle() {
  for (size_t i = 0; i < _units.size(); ++i) load(i);
}

void FloorPriceUnits::load(size_t index) {
  AdUnit& unit = *_units[index];
  // This needs exactly two units. At the start unit 0 asks and unit 1 waits. If unit 0 fails, it
  // still counts as asking, so unit 1 loads without a floor; if its ad arrives, the mark is
  // cleared and unit 1 asks for a price itself.
  bool isOtherAsking = _prices[1 - index].isAsked;
  // Never two questions at once, and at the start the second unit waits for the first one's answer.
  if (unit.state() != AdUnit::State::Idle || (isOtherAsking && !_hasAnswered)) return;
  if (!unit.reserve()) return;
  if (isOtherAsking) return request(index, std::nullopt);
  Price& price = _prices[index];
  price.isAsked = true;
  constexpr double LongestQuestion = 10;  // seconds; who says nothing knows no price
  // Shared by the copies of `answer`, so that only the first reply counts, the advisor's or the
  // timer's.
  auto isAnswered = std::make_shared<bool>(false);
  auto answer = [this, index, isAnswered](std::optional<double> floor) {
    if (std::exchange(*isAnswered, true)) return;
    if (!floor) return _units[index]->failLoad({.problem = "nobody knows a price"});
    _prices[index].floor = floor;
    request(index, floor);
  };
  guarded("question for a price", [&] { adPriceAdvisor().propose(_format, price.floor, answer); });
  after(LongestQuestion, [answer] { answer(std::nullopt); }).unscaled();
}

void FloorPriceUnits::request(size_t index, std::optional<double> floor) {
  _prices[index].isRequested = true;
  guarded("price advisor", [&] { adPriceAdvisor().requested(_format, _units[index]->id, floor); });
  _units[index]->request(floor);
}

AdUnit* FloorPriceUnits::best() const {
  AdUnit *first = _units[0].get(), *second = _units[1].get();
  if (!second->isReady()) return first->isReady() ? first : nullptr;
  return first->isReady() && first->revenue() >= second->revenue() ? first : second;
}

// --- waterfall ---

AdWaterfall::AdWaterfall(AdNetwork& network, AdFormat format, const std::vector<std::string>& ids, AdLoaderName loader)
    : AdUnitList(network, format, ids, {.loader = loader, .mostDoublings = 0}) {
  auto beginAnew = [this] {
    _isCycleActive = false;
    begin();
  };
  for (size_t i = 0; i < _units.size(); ++i) {
    _units[i]->onIdle = beginAnew;
    _units[i]->onLoadEnded = [this, i, beginAnew](const AdLoad& load) {
      if (load.hasArrived()) {
        _failedCycles = 0;
        onLoaded();
      } else if (i + 1 < _units.size()) {
        _units[i + 1]->load();
      } else {
        constexpr int MostDoublings = 6;
        // The cycle stays marked as active during this wait, so a show in between starts no second
        // one. The waits are 2, 4, 8 seconds and so on, and 64 from the sixth failed cycle in a
        // row.
        after(retrySeconds(++_failedCycles, MostDoublings), beginAnew).unscaled();
      }
    };
  }
}

void AdWaterfall::begin() {
  if (_isCycleActive) return;
  _units.front()->load();
  // A blocked unit stays idle and leaves the flag false, so that a later begin can try again.
  _isCycleActive = _units.front()->state() == AdUnit::State::Loading;
}

}  // namespace Zorbel::Ads::Core
