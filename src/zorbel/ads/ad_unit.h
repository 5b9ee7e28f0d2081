#pragma once

#include "services/ad_units.h"
#include "zorbel/ads/abstract_ad_manager.h"
#include "zorbel/ads/ad_block_helper.h"

namespace Zorbel::Ads::Core {

using ShowResult = AbstractAdManager::RewardedAdResult;
using ShowAnswer = std::function<void(ShowResult)>;

/// Seconds until the next try, after so many failed loads in a row: 2, 4, 8 and on, doubled so often at most.
double retrySeconds(int failures, int mostDoublings);

/// How the units of one network behave.
struct UnitRules {
  int mostDoublings = 5;  ///< of the wait after failed loads; 0: the owner decides when to load again
  double lateReward = 0;  ///< seconds after the close in which a reward may still arrive
  const char* network = AdConstants::Applovin;  ///< as the lists of blocked ads name it
  bool areCounted = false;                      ///< and whether they tell its units apart
};

/// Shows a ready ad and answers exactly once: as soon as the reward is earned, else when the ad has ended. `over` comes
/// before the answer that an ended ad gives.
void showOnce(AdUnitNetwork& network, AdFormat format, const std::string& unit, const UnitRules& rules,
              std::function<void()> over, ShowAnswer answer);

/// One ad unit of a network. It holds one ad at most and loads one at a time; a failed load is waited out.
class AdUnit : public std::enable_shared_from_this<AdUnit> {
 public:
  enum class State { Idle, Loading, Waiting, Ready, Shown };

  /// `place`: in its list, from 1 on.
  AdUnit(AdUnitNetwork& network, AdFormat format, std::string id, UnitRules rules, int place = 1)
      : id(std::move(id)), _network(network), _format(format), _rules(rules), _place(place) {}

  const std::string id;
  std::function<void(bool loaded)> onLoadEnded = [](bool) {};
  std::function<void()> onIdle = [] {};  ///< it may load again: a wait is over, or a show

  State state() const { return _state; }
  double revenue() const { return _revenue; }
  bool isReady() const { return _state == State::Ready && _network.isReady(id); }
  std::string describe() const;

  /// Nothing unless it is idle, and its ads run on this device.
  void load() {
    if (reserve()) request(0);
  }
  /// A load in two steps, for who must first learn what price to ask.
  bool reserve();
  void request(double floor);
  void failLoad();

  /// What can't be shown any more counts as a failed load.
  void show(ShowAnswer answer);

 private:
  void becomeIdle();

  AdUnitNetwork& _network;
  AdFormat _format;
  UnitRules _rules;
  int _place;
  State _state = State::Idle;
  double _revenue = 0;
  int _failures = 0, _attempt = 0;
};

}  // namespace Zorbel::Ads::Core
