#pragma once

#include <string>

#include "foundation/singleton.h"

/// How many ads the player has seen since the install, and what they have earned; part of each report on a won level.
class AdTotals : public Singleton<AdTotals> {
 public:
  AdTotals();
  void addRewarded();
  void addInterstitial();
  int rewarded() const;
  int interstitials() const;

  void addRevenue(const std::string& adFormat, double revenue);
  void saveRevenue() const;
  std::string revenueText() const;  ///< in cents, as {"b":…,"r":…,"i":…}

 private:
  float _bannerRevenue, _rewardedRevenue, _interstitialRevenue;
};
