#pragma once

#include <functional>
#include <string>

/// What the wallet, the levels and the home screen tell the timed events, and ask of them. Until events exist nobody
/// listens, and every answer is "there is none".
struct ActivityHooks {
  /// A task of the weekly quest got on by so much.
  std::function<void(int task, int amount)> dealWeeklyQuest = [](int, int) {};
  /// The level in play was given up.
  std::function<void()> handleLevelQuit = [] {};
  /// The battle pass whose paid side is bought, or 0.
  std::function<int()> activeBattlePassId = [] { return 0; };
  /// The pass's lesson for a profile that this version has created.
  std::function<void(int isNewProfile)> seedBattlePassGuide = [](int) {};
  std::function<void(int itemId)> addMergePiece = [](int) {};
};
ActivityHooks& activityHooks();
