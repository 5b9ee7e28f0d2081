#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "services/pack_delivery.h"

class TableLevelInfo;

/// Which level pack holds which level model: 50 levels a pack, the first one ships with the game.
class AssetPackConfig {
 public:
  static constexpr int maxLevel = 1000;
  static constexpr int LevelsInPack = 50;

  /// Empty for a model that no level uses: it ships with the game.
  static std::string GetAssetPackNameInRunTime(const std::string& prefabName);
  static std::string GetOnDemandAssetPackName(const std::string& prefabName);
  static bool IsOnDemandResources(const std::string& assetPackName);
  static std::string GetNextAssetPackName(const std::string& assetPackName);
  static const std::vector<std::string>* GetPrefabNameListInAssetPack(const std::string& assetPackName);
  static std::string NameOf(int packId) { return LevelPackPrefix + std::to_string(packId); }
  static int GetPackId(int level) { return (level - 1) / LevelsInPack; }

  struct Map {
    std::map<std::string, std::vector<std::string>> packs;
    std::map<std::string, std::string> packOfModel;
    std::vector<std::string> order;
  };
  /// The same placement for the game and for the content build.
  static Map build(const TableLevelInfo& levels, int repeatStartLevel);

  // --- not called by this game, but open to whoever builds on it ---
  static const std::map<std::string, std::vector<std::string>>& GetDict() { return map().packs; }
  static const std::vector<std::string>& GetAssetPackList() { return map().order; }

 private:
  static const Map& map();
};

/// Reads from packs that have been delivered.
struct AssetPackMan {
  static std::optional<std::string> LoadLevelDataFromAssetPack(const std::string& assetPackName,
                                                               const std::string& levelAssetPath,
                                                               const std::function<void(const std::string&)>& onError);
  /// Fetches the pack first, and asks the player where that needs a yes.
  static void LoadLevelDataFromAssetPack(const std::string& assetPackName, const std::string& levelAssetPath,
                                         const std::function<void(const std::string&)>& onSuccess,
                                         const std::function<void(const std::string&)>& onError,
                                         const std::function<void(float)>& onProgress);
  /// The delivered pack in which a file lies: the one that it belongs to, or another where an update has moved it and
  /// the new one isn't there yet. Empty when none has it.
  static std::string PackThatHolds(const std::string& levelAssetPath, const std::string& assetPackName);
  /// This file can't be read: it is gone, and fetched again before the next level that needs it.
  static void Distrust(const std::string& assetPackName, const std::string& levelAssetPath);
  static void OnError(const std::string& errorMsg);

  // --- not called by this game, but open to whoever builds on it ---
  /// What lies in a folder of the packaged files.
  static std::vector<std::string> ListAssetFiles(const std::string& directory);
};
