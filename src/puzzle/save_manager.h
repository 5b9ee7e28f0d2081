#pragma once

#include "foundation/singleton.h"
#include "rules/level_save.h"

class Screw;
class ScrewBox;
class ScrewLevel;

/// Keeps the level in play, move by move, and writes it down when the game is left. The next start goes on from there.
class SaveManager : public Singleton<SaveManager> {
 public:
  static constexpr const char* SaveKey = "LevelData";
  static inline bool FeatureEnabled = true;

  // --- what happens in the level ---
  void InitNewLevel(int level, ScrewLevel& screwLevel, const std::string& prefab);
  void ModelScrewToBox(const Screw& screw, const ScrewBox& box) { UpdateBoxInfo(screw, box); }
  void ModelScrewToHoles(const Screw& screw, int holesIndex);
  void HoleScrewToBox(const Screw& screw, int holesIndex, const ScrewBox& box);
  void CacheScrewToBox(const Screw& screw, const ScrewBox& box) { UpdateBoxInfo(screw, box); }
  void ScrewToCache(const Screw& screw);
  void BoxInit(const ScrewBox& box);
  void SetBoxNumber(const ScrewBox& box);
  void BoxRemove(const ScrewBox& box);
  void HoleCountChanged(int count);

  // --- to disk and back ---
  void SaveGameData();
  /// True when a level waits to be gone on with.
  bool NeedRecoverLevel();
  /// 1: the save fits the model; 0: there is none; -1: it does not fit and is gone.
  int CheckRecoverLevelValid(int level, ScrewLevel& screwLevel);
  void RecoverLevel(ScrewLevel& screwLevel);
  void RestToNewLevel(int level, ScrewLevel& screwLevel);
  void ResetSaveManager();
  void DeleteGameData();

  bool IsRecoverLevel() const { return _isRecoverLevel; }
  int GetLevel() const { return _save.level; }
  const LevelSave& save() const { return _save; }

 private:
  void UpdateBoxInfo(const Screw& screw, const ScrewBox& box);
  void reject(const LevelSave::Fault& fault);
  ScrewState& stateOf(const Screw& screw);

  Ref<ScrewLevel> _screwLevel;
  LevelSave _save;
  bool _isRecoverLevel = false;
};
