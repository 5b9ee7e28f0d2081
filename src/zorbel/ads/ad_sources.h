#pragma once

#include <array>

#include "engine/log/log.h"
#include "zorbel/ads/ad_unit.h"

namespace Zorbel::Ads::Core {

/// Keeps full-screen ads of one format ready, in its own way, and shows them.
class AdSource {
 public:
  virtual ~AdSource() = default;
  std::function<void()> onLoaded = [] {};

  virtual void begin() = 0;
  virtual bool isReady() const = 0;
  virtual void show(ShowAnswer answer) = 0;
  virtual std::string describe() const = 0;
};

/// Some units in their order: each loads again as soon as it may, and the first that is ready is shown.
class AdUnitList : public AdSource {
 public:
  AdUnitList(AdNetwork& network, AdFormat format, const std::vector<std::string>& ids, UnitRules rules);
  void begin() override;
  bool isReady() const override { return best() != nullptr; }
  void show(ShowAnswer answer) override;
  std::string describe() const override;

 protected:
  virtual AdUnit* best() const;  ///< the one to show, if any is ready
  std::vector<std::shared_ptr<AdUnit>> _units;
};

/// Two units. One asks for a price that an advisor proposes, the other takes what comes; the dearer ad is shown.
class FloorPriceUnits final : public AdUnitList {
 public:
  FloorPriceUnits(AdNetwork& network, AdFormat format, const std::vector<std::string>& ids, AdLoaderName loader);
  void begin() override { loadIdle(); }

 private:
  struct Price {
    bool isAsked = false;  ///< from the question until this load has ended, its wait included
    bool isRequested = false;
    std::optional<double> floor{};
  };
  AdUnit* best() const override;
  void loadIdle();
  void load(size_t index);
  void request(size_t index, std::optional<double> floor);

  AdFormat _format;
  std::array<Price, 2> _prices;
  bool _hasAnswered = false;  ///< some load has ended since the start
};

/// Dear units first. A cycle goes down the list until one has an ad; after the last it waits and begins anew.
class AdWaterfall final : public AdUnitList {
 public:
  AdWaterfall(AdNetwork& network, AdFormat format, const std::vector<std::string>& ids, AdLoaderName loader);
  void begin() override;

 private:
  bool _isCycleActive = false;
  int _failedCycles = 0;
};

/// The network itself holds a few ads ready.
class PreloadedUnit final : public AdSource {
 public:
  PreloadedUnit(AdNetwork& network, AdFormat format, std::string id, int count, UnitRules rules)
      : _network(network), _format(format), _id(std::move(id)), _count(count), _rules(rules) {}
  void begin() override {
    if (_hasBegun || isBlocked()) return;
    note(_rules.loader, AdMoment::Loading, _format, _id);
    guarded("an ad network's own stock", [this] {
      _network.keepReady(_format, _id, _count, [this] {
        note(_rules.loader, AdMoment::Loaded, _format, _id, "kept ready");
        onLoaded();
      });
      _hasBegun = true;
    });
  }
  bool isReady() const override { return _hasBegun && _network.holds(_id); }
  void show(ShowAnswer answer) override {
    if (!isReady() || isBlocked()) {
      begin();  // what has failed at the start may work now
      return answer(ShowResult::NotLoaded);
    }
    showOnce(_network, _format, _id, _rules, [] {}, std::move(answer));
  }
  std::string describe() const override { return _id + (isReady() ? ": ready\n" : ": empty\n"); }

 private:
  bool isBlocked() const { return AdBlockHelper::IsAdTypeBlocked(_rules.network, AdConstants::nameOf(_format)); }

  AdNetwork& _network;
  AdFormat _format;
  std::string _id;
  int _count;
  UnitRules _rules;
  bool _hasBegun = false;
};

}  // namespace Zorbel::Ads::Core
