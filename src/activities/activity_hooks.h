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
  std::function<void(int itemId)> addMergePiece = [](int) {};
  /// A lesson has given the player this booster: using it counts for no achievement.
  std::function<void(ItemType)> boosterTaught = [](ItemType) {};
  /// The level is won, with the keys and merge pieces that were gathered in it.
  std::function<void(int keyCount, const std::vector<int>& mergeIds)> levelWon = [](int, const std::vector<int>&) {};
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

  // --- the merge event's pieces ---
  /// Those that ride on the boxes of a new level; none when the event does not collect in levels.
  std::function<std::vector<int>(bool hardLevel)> mergePiecesOfLevel = [](bool) { return std::vector<int>(); };
  std::function<bool()> mergeOpen = [] { return false; };
  std::function<std::shared_ptr<const Sprite>(int mergeId)> mergeIcon = [](int) { return nullptr; };
  std::function<float(int mergeId)> mergeIconScale = [](int) { return 0.7f; };
  std::function<void(int mergeId, int count, Object& parent)> createMergeItem = [](int, int, Object&) {};

  /// The race's banner at the bottom of a popup, or none.
  std::function<Ref<Object>(Object& parent, UIPopupBase& popup)> createRaceBanner = [](Object&, UIPopupBase&) {
    return Ref<Object>();
  };
};
ActivityHooks& activityHooks();
