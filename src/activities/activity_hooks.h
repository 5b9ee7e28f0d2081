#pragma once

#include <functional>
#include <optional>

/// What the levels ask of the winning streak: how long it is when the player is about to lose it.
struct ActivityHooks {
  std::function<std::optional<int>()> winStreakAtStake = [] { return std::optional<int>(); };
};
ActivityHooks& activityHooks();
