#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/drawing/sprite.h"
#include "engine/object/object.h"
#include "foundation/item.h"

class UIPopupBase;

/// What the wallet, the levels and the home screen tell the timed events, and ask of them. Until events exist nobody
/// listens, and every answer is "there is none".
struct ActivityHooks {
  using Done = std::function<void()>;

  // --- told ---
  /// A quest level was restarted: it is lost, and the quest shows it.
  std::function<void()> failQuestLevel = [] {};

  // --- asked: the passes and quests of this moment ---
  std::function<bool()> weeklyQuestOpen = [] { return false; };
  /// Task and count of what the level just played has collected.
  std::function<std::vector<std::pair<int, int>>()> screwCollectTasks = [] {
    return std::vector<std::pair<int, int>>();
  };

  // --- asked: what the player would lose by leaving the level ---
  std::function<int()> templeRunBet = [] { return 0; };  ///< the multiple that is at stake
  std::function<int()> questLevel = [] { return 0; };    ///< 1 to 7 while a quest is on
  std::function<std::optional<int>()> winStreakAtStake = [] { return std::optional<int>(); };

  /// The race's banner at the bottom of a popup, or none.
  std::function<Ref<Object>(Object& parent, UIPopupBase& popup)> createRaceBanner = [](Object&, UIPopupBase&) {
    return Ref<Object>();
  };
};
ActivityHooks& activityHooks();
