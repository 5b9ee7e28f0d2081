#pragma once

#include "services/ads.h"
#include "zorbel/ads/abstract_ad_manager.h"
#include "zorbel/ads/ad_block_helper.h"
#include "zorbel/ads/ad_diary.h"

namespace Zorbel::Ads::Core {

using ShowResult = AbstractAdManager::RewardedAdResult;
using ShowAnswer = std::function<void(ShowResult)>;

/// Seconds until the next try, after so many failed loads in a row: 2, 4, 8 and on, doubled so often at most.
double retrySeconds(int failures, int mostDoublings);

/// How the units of one loader behave.
struct UnitRules {
  AdLoaderName loader{};
  int mostDoublings = 5;  ///< of the wait after failed loads; 0: the owner decides when to load again
  double lateReward = 1;  ///< seconds after the close in which a reward may still arrive, on either side
  const char* network = AdConstants::Applovin;  ///< as the lists of blocked ads name it
  bool areCounted = false;                      ///< and whether they tell its units apart
};

/// Shows a ready ad and answers exactly once: as soon as the reward is earned, else when the ad has ended. `over` comes
/// before the answer that an ended ad gives.
void showOnce(AdNetwork& network, AdFormat format, const std::string& unit, const UnitRules& rules,
              std::function<void()> over, ShowAnswer answer);

/// One ad unit of a network. It holds one ad at most and loads one at a time; a failed load is waited out.
class AdUnit : public std::enable_shared_from_this<AdUnit> {
 public:
  enum class State { Idle, Loading, Waiting, Ready, Shown };

  /// `place`: in its list, from 1 on.
  AdUnit(AdNetwork& network, AdFormat format, std::string id, UnitRules rules, int place = 1)
      : id(std::move(id)), _network(network), _format(format), _rules(rules), _place(place) {}

  const std::string id;
  std::function<void(const AdLoad&)> onLoadEnded = [](const AdLoad&) {};
  std::function<void()> onIdle = [] {};  ///< it may load again: a wait is over, or a show

  State state() const { return _state; }
  double revenue() const { return _revenue; }
  /// An ad that the network has lost meanwhile counts as a failed load.
  bool isReady();
  std::string describe() const;

  /// Nothing unless it is idle, and its ads run on this device.
  void load() {
    if (reserve()) request(std::nullopt);
  }
  /// A load in two steps, for who must first learn what price to ask.
  bool reserve();
  void request(std::optional<double> floor);
  void failLoad(const AdLoad& load);

  void show(ShowAnswer answer);
  /// As if it had never loaded anything. Who waits for it hears no more.
  void forget();

 private:
  void becomeIdle();
  void note(AdMoment moment, const std::string& detail) const {
    Core::note(_rules.loader, moment, _format, id, detail);
  }

  AdNetwork& _network;
  AdFormat _format;
  UnitRules _rules;
  int _place;
  State _state = State::Idle;
  double _revenue = 0;
  int _failures = 0, _attempt = 0;
};

}  // namespace Zorbel::Ads::Core
