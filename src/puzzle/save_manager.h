#pragma once

#include "engine/lifetime/world_value.h"
#include "foundation/singleton.h"
#include "rules/level_play.h"

/// Writes the level in play down after every move. The next start goes on from there.
class SaveManager : public Singleton<SaveManager> {
 public:
  static constexpr const char* SaveKey = "LevelData";
  static inline WorldValue<bool> FeatureEnabled{true};

  /// Nothing while no level is under way, or before anything was moved in it.
  void SaveGameData();
  void write();  ///< also an untouched one
  /// True when a level waits to be gone on with.
  bool NeedRecoverLevel();
  /// What waits, when it was played with another toy than the level has by now: the level begins afresh, and what was
  /// gathered and bought in it stays. Boosters that did their work on the old toy go back into the stock. The new state
  /// must be written in the same frame.
  std::optional<LevelState> takeFromOtherToy(const LevelSetting& level);
  /// What waits, when it fits the model; else it is gone.
  std::optional<LevelState> CheckRecoverLevelValid(const LevelSetting& level);
  /// A level is over, or left.
  void ResetSaveManager();

  bool isWaiting() const { return _saved.has_value(); }  ///< a level, for its toy: it has cost its energy
  bool IsRecoverLevel() const;                           ///< the level is gone on with, or will be when its toy stands

  // --- not called by this game, but open to whoever builds on it ---
  int GetLevel() const { return _saved ? _saved->level : 0; }

 private:
  void reject(const LevelState::Fault& fault);

  std::optional<LevelState> _saved;
};
