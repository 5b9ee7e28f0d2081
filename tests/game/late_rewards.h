/*
 * An ad network without ads, for tests: it hands the answers to start, load and keepReady to the
 * main queue, calls each ad ready, and does nothing for banners and privacy. Presenting sets two
 * timers, and the one for the end runs out before the one for the reward.
 */
#pragma once

#include "engine/time/main_queue.h"
#include "engine/time/timers.h"
#include "services/ads.h"

/// Its ads last a moment, and it tells of a reward when the ad has already closed.
struct LateRewards final : AdNetwork {
  /// From the next start on.
  static void use() {
    // Each side gets an instance of its own.
    for (AdSide side : {AdSide::Mediation, AdSide::Direct}) useAdNetwork(side, std::make_unique<LateRewards>());
  }
  void setPrivacy(const AdPrivacy&) override {}
  void start(std::function<void()> ready) override { mainQueue().push(std::move(ready)); }
  void load(AdFormat, const std::string&, double, std::function<void(const AdLoad&)> answer) override {
    mainQueue().push([answer] { answer({}); });
  }
  void keepReady(AdFormat, const std::string&, int, std::function<void()> arrived) override {
    mainQueue().push(arrived);
  }
  bool isReady(const std::string&) const override { return true; }
  void createBanner(const std::string&, const BannerLook&) override {}
  void setBannerVisible(const std::string&, bool) override {}
  void destroyBanner(const std::string&) override {}
  void present(AdFormat, const std::string&, std::function<void()> rewarded,
               std::function<void(const std::string&)> ended) override {
    // The reward comes 0.8 after the end, so whoever settles the matter on closing knows of no
    // reward yet.
    after(0.1, [ended] { ended(""); });
    after(0.9, rewarded);
  }
};
