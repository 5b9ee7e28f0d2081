/*
 * Works out which pack holds each level's model, and reads level files out of the packs. The map
 * comes from the level table on the first question, and the name lookups of AssetPackConfig answer
 * from it. AssetPackMan then reads a file directly if the pack's folder is there, or waits for a
 * download and goes through the same direct read.
 */
#include "assets/asset_packs.h"

#include <filesystem>

#include "assets/download_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/files/files.h"
#include "engine/lifetime/world_value.h"
#include "foundation/device_helper.h"
#include "foundation/logging.h"
#include "services/pack_delivery.h"

AssetPackConfig::Map AssetPackConfig::build(const TableLevelInfo& levels, int repeatStartLevel) {
  Map map;
  for (int level = 1; level <= maxLevel; ++level) {
    std::string pack = NameOf(GetPackId(level));
    const TableLevelItem* row =
        levels.row(TableLevelInfo::convert(level, levels.getTotalCount(), repeatStartLevel).first);
    if (!row) continue;
    if (!map.packs.contains(pack)) map.order.push_back(pack);
    map.packs[pack].push_back(row->prefabName);
    // try_emplace leaves an existing entry alone, so the first pack met, going up through the
    // levels, keeps the model. If a model appears first in pack A and later in pack B, it belongs
    // to A and is struck from B's list below.
    map.packOfModel.try_emplace(row->prefabName, pack);
  }
  // A model lies in the first of its packs alone; a pack that keeps none is never delivered.
  for (auto& [pack, models] : map.packs) {
    std::erase_if(models, [&](const std::string& model) { return map.packOfModel.at(model) != pack; });
  }
  // The order is cleaned while the empty packs are still in the map; the other way round, at()
  // would throw for a pack already erased.
  std::erase_if(map.order, [&](const std::string& pack) { return map.packs.at(pack).empty(); });
  std::erase_if(map.packs, [](const auto& pack) { return pack.second.empty(); });
  return map;
}

const AssetPackConfig::Map& AssetPackConfig::map() {
  static WorldValue<std::optional<Map>> map;
  if (!map) {
    Logging::Log("InitDict");
    const TableLevelInfo* levels = TableManager::GetDefaultLevelInfoTable();
    // An empty map counts as built too, so the level table has to be loaded before the first
    // lookup.
    map = levels ? build(*levels, TableManager::getGameConfig().repeat_start_level) : Map();
  }
  return *map;
}

std::string AssetPackConfig::GetAssetPackNameInRunTime(const std::string& prefabName) {
  auto found = map().packOfModel.find(prefabName);
  if (found != map().packOfModel.end()) return found->second;
  Logging::LogError("No level pack holds " + prefabName + "; it is taken from the game's own files");
  return "levels_ap_0";
}

std::string AssetPackConfig::GetOnDemandAssetPackName(const std::string& prefabName) {
  std::string pack = GetAssetPackNameInRunTime(prefabName);
  // An empty name means there is nothing to download. That includes models no pack holds, since
  // they fall back to "levels_ap_0".
  return IsOnDemandResources(pack) ? pack : "";
}

bool AssetPackConfig::IsOnDemandResources(const std::string& assetPackName) {
  return !assetPackName.empty() && assetPackName != "levels_ap_0";
}

std::string AssetPackConfig::GetNextAssetPackName(const std::string& assetPackName) {
  const auto& order = map().order;
  auto found = std::find(order.begin(), order.end(), assetPackName);
  // Follows the packs that kept models, so emptied ones are skipped: if B of A, B, C kept none, C
  // comes after A. The last pack and an unknown one both give an empty name.
  return found == order.end() || found + 1 == order.end() ? "" : *(found + 1);
}

// Points into the shared map, so the caller must not free it. An unknown pack and one left without
// models both give null.
const std::vector<std::string>* AssetPackConfig::GetPrefabNameListInAssetPack(const std::string& assetPackName) {
  auto found = map().packs.find(assetPackName);
  return found == map().packs.end() ? nullptr : &found->second;
}

std::string AssetPackMan::PackThatHolds(const std::string& levelAssetPath, const std::string& assetPackName) {
  auto holds = [&](const std::string& pack) {
    const std::string folder = DeviceHelper::Instance()->GetAssetsPathOfAssetPack(pack);
    // An empty folder has to be ruled out first, or the path would begin at the root of the file
    // system.
    return !folder.empty() && std::filesystem::exists(folder + "/" + levelAssetPath);
  };
  if (holds(assetPackName)) return assetPackName;
  // The named pack has been tried already; the rest are searched from the highest id down to 0,
  // and the first hit wins.
  for (int id = AssetPackConfig::GetPackId(AssetPackConfig::maxLevel); id >= 0; --id) {
    if (std::string pack = AssetPackConfig::NameOf(id); holds(pack)) return pack;
  }
  return "";
}

// Each failure calls onError once and returns nothing, so a caller needs no second report of its
// own. An empty file is still a result, because the optional is filled.
std::optional<std::string> AssetPackMan::LoadLevelDataFromAssetPack(
    const std::string& assetPackName, const std::string& levelAssetPath,
    const std::function<void(const std::string&)>& onError) {
  std::string folder = DeviceHelper::Instance()->GetAssetsPathOfAssetPack(assetPackName);
  if (folder.empty()) {
    onError("[PAD] 在 " + assetPackName + " 中找不到资源: " + levelAssetPath);
    return {};
  }
  auto bytes = readFile(folder + "/" + levelAssetPath);
  if (!bytes) onError("[PAD] 读取 " + levelAssetPath + " 失败: it can't be read");
  return bytes;
}

void AssetPackMan::LoadLevelDataFromAssetPack(const std::string& assetPackName, const std::string& levelAssetPath,
                                              const std::function<void(const std::string&)>& onSuccess,
                                              const std::function<void(const std::string&)>& onError,
                                              const std::function<void(float)>& onProgress) {
  auto manager = DownloadManager::Instance();
  auto task = manager->StartOrAttach(assetPackName, DownloadMode::Foreground);
  task->OnProgress(manager, onProgress);
  task->OnError(manager, [onError](const ODRException& problem) { onError(problem.what()); });
  // Captured by copy because this runs after the function may have returned, when references to
  // its parameters would dangle. A finished download can still end in onError, if the file is not
  // in the pack or can't be read.
  task->OnComplete(manager, [=] {
    if (auto bytes = LoadLevelDataFromAssetPack(assetPackName, levelAssetPath, onError)) onSuccess(*bytes);
  });
}

void AssetPackMan::Distrust(const std::string& assetPackName, const std::string& levelAssetPath) {
  packDelivery().distrust(assetPackName, levelAssetPath);
  DownloadManager::Instance()->ForgetIfFinished(assetPackName);
}

void AssetPackMan::OnError(const std::string& errorMsg) { Logging::LogError("AssetPackMan.OnError: " + errorMsg); }

std::vector<std::string> AssetPackMan::ListAssetFiles(const std::string& directory) {
  // Joined with no separator added, so directory must bring any slash it needs. A missing folder
  // gives an empty list and never reaches GetFiles().
  std::string folder = ResUtil::DataPath() + directory;
  return std::filesystem::is_directory(folder) ? ResUtil::GetFiles(folder) : std::vector<std::string>();
}
