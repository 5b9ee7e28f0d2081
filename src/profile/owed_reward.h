#pragma once

#include <memory>
#include <string>
#include <vector>

#include "foundation/item.h"

/// Goods that are paid for or won and still on their way to the player: icons that fly, a popup that waits for "Claim".
/// From the moment it is made until each item is given, the store knows what is owed. Make it in the call that takes
/// the price or marks the claim: what one frame writes is kept together.
///
///   auto owed = std::make_shared<OwedReward>(items, "buy_booster");
///   profile.costMoney(price, "buy_booster", "");
///   flight.onComplete([owed] { owed->give(); });
///
/// When the last holder is gone before that (the popup was closed, the flight was killed), the rest is given at once.
/// When the process is gone, the next start gives it.
class OwedReward {
 public:
  OwedReward(std::vector<Item> items, std::string reason, std::string param = {}, bool resetNextTime = false);
  OwedReward(const OwedReward&) = delete;
  OwedReward& operator=(const OwedReward&) = delete;
  ~OwedReward();

  void give();              ///< everything that is still owed
  void give(size_t index);  ///< one item, when its icon has landed
  const std::vector<Item>& items() const { return _items; }

  /// What an earlier run of the game still owes for a reason, for whoever wants to show it.
  static std::vector<std::shared_ptr<OwedReward>> takeLeftovers(const std::string& reason);
  /// Gives all else that an earlier run still owes. Called when the main screen is entered.
  static void payLeftovers();

  const std::string& param() const { return _param; }

 private:
  struct Leftover {};
  OwedReward(Leftover, std::string id, std::vector<Item> items, std::string reason, std::string param,
             bool resetNextTime);
  void write() const;

  std::vector<Item> _items;
  std::vector<bool> _given;
  std::string _reason, _param;
  bool _resetNextTime;
  std::string _id;
};
