#pragma once

#include <vector>

#include "foundation/item.h"

/// A reward of the pass. Without items, chest and colour it is the pass's own frame.
struct BattlePassRewardItem {
  int ad = 0;         ///< above 0: players without the golden side watch an ad for it
  int boxRef = 0;     ///< above 0: a chest of this look, which holds the items
  int nameColor = 0;  ///< above 0: the golden name
  std::vector<Item> items;
  int frameId = 0, energy = 0;  ///< of the golden side: the frame, and how much energy it holds

  template <class F>
  void fields(F& f) {
    f("ad", ad), f("boxRef", boxRef), f("nameColor", nameColor), f("item", items), f("frameId", frameId);
    f("energy", energy);
  }
};

/// The steps of the pass, and what so many keys are worth. Keys beyond the last step fill the bank: a bonus stage for
/// each `unitKeyCount` of them, until it is full.
struct PassStages {
  struct Step {
    int collectCount = 0;  ///< all keys that complete it
    BattlePassRewardItem normalReward, passReward;
    template <class F>
    void fields(F& f) {
      f("collectCount", collectCount), f("normalReward", normalReward), f("passReward", passReward);
    }
  };
  std::vector<Step> steps;
  int unitKeyCount = 0, unitRewardCoins = 0, maxRewardCoins = 0;
  template <class F>
  void fields(F& f) {
    f("unitKeyCount", unitKeyCount), f("unitRewardCoins", unitRewardCoins), f("maxRewardCoins", maxRewardCoins);
  }

  int count() const { return int(steps.size()); }
  int stageOf(int keys) const;
  int neededFor(int stage) const;
  int neededAt(int keys) const;
  int gatheredAt(int keys) const;  ///< within its stage
  int bonusCoins(int keys) const;

 private:
  int lastCount() const { return steps.empty() ? 0 : steps.back().collectCount; }
};
