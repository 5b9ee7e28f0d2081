/*
 * Opens asset bundles below the data folder and hands out what is in them. Shared bundles are
 * counted: a successful LoadAssetsFromAB adds a reference and UnloadAssetBundle takes one back,
 * and with the last one the bundle and its references to its dependencies go. Level bundles and
 * the common screw bundle are enciphered, so they are read as bytes, deciphered and held apart
 * from that count. Configurations are texts in one counted bundle, deciphered or not by their
 * name. The asynchronous loaders answer through a callback in a later frame, and the callback must
 * expect null.
 */
#include "assets/res_manager.h"

#include <filesystem>

#include "assets/asset_packs.h"
#include "assets/level_tables.h"
#include "engine/ciphers/ciphers.h"
#include "engine/files/files.h"
#include "engine/format/format.h"
#include "engine/lifetime/world_value.h"
#include "foundation/curved_text.h"
#include "foundation/logging.h"

namespace {

constexpr const char *UIFolderPath = "UI/", *ScrewPath = "Screw/", *ConfigFolderPath = "Config/",
                     *AudioPath = "Audios/", *SharedAnimations = "ShareAnimation/shareanim.ab";

std::string& dataPath() {
  static DeviceValue<std::string> path;
  return path;
}

}  // namespace

// --- where content lies ---

const std::string& ResUtil::DataPath() { return dataPath(); }
void ResUtil::SetDataPath(std::string folder) {
  // The paths below are joined to this one without a separator: "data" is kept as "data/".
  if (!folder.ends_with('/')) folder += '/';
  dataPath() = std::move(folder);
}
std::string ResUtil::PersistDataPath() { return dataFolder() + "/bundlecache/"; }
std::string ResUtil::Md5file(const std::string& filename) {
  return toHexadecimal(md5(readFile(filename).value_or("")));
}
void ResUtil::CopyDirectory(const std::string& srcPath, const std::string& destPath, bool recursive) {
  if (!std::filesystem::exists(srcPath)) return;
  auto options = std::filesystem::copy_options::overwrite_existing;
  // Makes missing parent folders too; copy alone creates just the last one.
  std::filesystem::create_directories(destPath);
  std::filesystem::copy(srcPath, destPath, recursive ? options | std::filesystem::copy_options::recursive : options);
}
void ResUtil::copyFile(const std::string& srcName, const std::string& destName) {
  if (auto bytes = readFile(srcName)) {
    writeFile(destName, *bytes);
  } else {
    Logging::LogError(srcName + " is not exist!");
  }
}
std::vector<std::string> ResUtil::GetFiles(const std::string& path) {
  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(path)) names.push_back(entry.path().string());
  return names;
}
void ResUtil::SaveFile(const std::string& savePath, std::string_view bytes) {
  if (!bytes.empty()) writeFile(savePath, bytes);
}

// --- counted bundles ---

void ResManager::created() {
  SingletonPersistent<ResManager>::created();
  // A template may show sprites of an atlas that nobody has opened yet.
  openFolder = [](const std::string& folder, FolderSearch search) -> std::shared_ptr<Bundle> {
    // The function captures nothing and asks for the manager on each call, so it may still be
    // called when there is none.
    auto self = Instance();
    if (!self) return nullptr;
    std::string subPath = UIFolderPath + lowerCase(folder) + ABPattern;
    // An open bundle is handed out without a new reference, while the load at the end takes one.
    if (auto open = self->_loadedAssetBundles.find(subPath); open != self->_loadedAssetBundles.end())
      return open->second.assetBundle;
    const bool isThere = std::filesystem::exists(ResUtil::DataPath() + subPath);
    if (!isThere && search == FolderSearch::IfThere) return nullptr;
    // A missing folder such as "shop" falls back to the shared animations; a missing "shop_atlas"
    // keeps its path, so the load fails and is logged.
    if (!isThere && !folder.ends_with("_atlas")) subPath = SharedAnimations;  // its sparks and rays
    return self->LoadAssetsFromAB(subPath);
  };
}

void ResManager::Release() {
  if (!InstanceExists()) return;
  Instance()->_loadedAssetBundles.clear();
  DestroySelf();
}

std::shared_ptr<Bundle> ResManager::LoadAssetsFromAB(const std::string& subPath, bool checkDependency) {
  auto found = _loadedAssetBundles.find(subPath);
  if (found == _loadedAssetBundles.end()) {
    AssetBundleInfo info;
    // Without the check no dependencies are noted, so unloading this bundle later leaves others
    // alone too.
    const Manifest* manifest = checkDependency ? GetOrLoadBundleManifest(subPath, true) : nullptr;
    if (auto needs = manifest ? manifest->find(subPath) : Manifest::const_iterator();
        manifest && needs != manifest->end())
      info.dependencies = needs->second;
    // Dependencies are opened and counted before the bundle that needs them, and only when it is
    // first opened. If A needs B, loading A twice adds two references to A but one to B. They must
    // not form a circle, since A is entered in the map only afterwards.
    for (const std::string& other : info.dependencies) {
      if (!LoadAssetsFromAB(other)) return nullptr;
    }
    info.assetBundle = Bundle::open(ResUtil::DataPath() + subPath);
    if (!info.assetBundle) {
      Logging::LogError("[ResManager]Failed to load AssetBundle:" + ResUtil::DataPath() + subPath);
      return nullptr;
    }
    // Entered only once it is open, so a failed load is tried afresh next time.
    found = _loadedAssetBundles.emplace(subPath, std::move(info)).first;
  }
  ++found->second.referencedCount;
  return found->second.assetBundle;
}

void ResManager::LoadABAsync(const std::string& subPath, std::function<void(std::shared_ptr<Bundle>)> action) {
  // Only the start is put off, so `action` does not run before this call returns; the load itself
  // then runs in one go within that later frame.
  run(this, answerLater([this, subPath, action] { action(LoadAssetsFromAB(subPath)); }));
}

void ResManager::UnloadAssetBundle(const std::string& abSubPath, bool) {
  auto found = _loadedAssetBundles.find(abSubPath);
  if (found == _loadedAssetBundles.end()) return;
  // Mirrors the load: after two loads of A the first unload stops here, and the second gives back
  // A's one reference to B.
  if (--found->second.referencedCount > 0) return;
  // Taken out before the erase, which destroys the entry that holds them.
  const std::vector<std::string> others = std::move(found->second.dependencies);
  _loadedAssetBundles.erase(found);
  for (const std::string& other : others) UnloadAssetBundle(other);
}

const ResManager::Manifest* ResManager::GetOrLoadBundleManifest(const std::string& bundleSubPath, bool needLoad) {
  // Manifests go by folder: "ShareAnimation/shareanim.ab" looks in "ShareAnimation". A path
  // without a folder has none.
  const std::string folder = std::filesystem::path(bundleSubPath).parent_path().string();
  if (folder.empty()) return nullptr;
  if (auto known = _loadedBundleManifests.find(folder); known != _loadedBundleManifests.end()) return &known->second;
  const std::string file = ResUtil::DataPath() + manifestOf(folder);
  auto bundle = needLoad && std::filesystem::exists(file) ? Bundle::open(file) : nullptr;
  auto text = bundle ? bundle->find<TextAsset>("AssetBundleManifest") : nullptr;
  // A missing manifest is not remembered, so the next bundle of the folder looks for the file
  // again.
  if (!text) return nullptr;
  Manifest& manifest = _loadedBundleManifests[folder];
  readValue(parseJson(text->text), manifest);
  return &manifest;
}

int ResManager::countReferences(const std::string& subPath) const {
  auto found = _loadedAssetBundles.find(subPath);
  return found == _loadedAssetBundles.end() ? 0 : found->second.referencedCount;
}

// --- assets by kind ---

template <class T>
std::shared_ptr<const T> ResManager::load(const std::string& subPath, const std::string& name,
                                          const char* missingBundle, const char* missing) {
  // Takes a reference on each call, even if the asset then turns out to be missing, so the bundle
  // closes only after as many unloads.
  auto bundle = LoadAssetsFromAB(subPath);
  if (!bundle) {
    Logging::LogError(missingBundle + name + ":" + subPath);
    return nullptr;
  }
  auto asset = bundle->find<T>(name);
  if (!asset && missing) Logging::LogError(missing + name + ":" + subPath);
  return asset;
}

ResManager::TemplatePointer ResManager::LoadPrefab(const std::string&, const std::string& subPath,
                                                   const std::string& prefabName) {
  return load<Template>(subPath, prefabName,
                        "[ResManager]Failed to load asset1:", "[ResManager]Failed to load asset2:");
}
void ResManager::LoadPrefabAsync(const std::string& assetName, const std::string& subPath,
                                 const std::string& prefabName, TemplateCallback action) {
  run(this, answerLater([=, this] { action(LoadPrefab(assetName, subPath, prefabName)); }));
}
ResManager::TemplatePointer ResManager::LoadScenePrefab(const std::string& UIName, const std::string& prefabName) {
  return LoadPrefab(UIName, UIFolderPath + lowerCase(UIName + ABPattern), prefabName);
}
ResManager::TemplatePointer ResManager::LoadEntrancePrefab(const std::string& UIName, const std::string& prefabName) {
  // "Shop" leads to the bundle "UI/shop_entrance" plus the pattern, apart from the "UI/shop" of
  // LoadScenePrefab.
  return LoadPrefab(UIName, UIFolderPath + lowerCase(UIName + "_entrance" + ABPattern), prefabName);
}
ResManager::TemplatePointer ResManager::LoadActivityPrefab(const std::string& activityName,
                                                           const std::string& prefabName) {
  return LoadScenePrefab(activityName, prefabName);
}
ResManager::TemplatePointer ResManager::loadShareAnimPrefab(const std::string& prefabName) {
  return LoadPrefab("shareAnim", SharedAnimations, prefabName);
}

ResLoader ResManager::LoadUI(const std::string& uiSubPath) {
  std::filesystem::path path(uiSubPath);
  // Only the last folder and the bare file name count: "Popup/Shop/ShopPanel.prefab" gives the
  // bundle name "shop" and the prefab "ShopPanel", whose case is kept.
  std::string folder = lowerCase(path.parent_path().filename().string());
  ResLoader result{UIFolderPath + folder + ABPattern, path.stem().string(), nullptr};
  result.PrefabObj = LoadPrefab(folder, result.AssetName, result.PrefabName);
  return result;
}

std::shared_ptr<const Atlas> ResManager::LoadActivitySpriteAtlas(const std::string& activityName,
                                                                 const std::string& atlasName) {
  return load<Atlas>(UIFolderPath + lowerCase(activityName + ABPattern), atlasName,
                     "[ResManager]Failed to load asset bundle:", nullptr);
}
std::shared_ptr<const Atlas> ResManager::loadCommonAtlas(const std::string& atlasName) {
  return load<Atlas>(UIFolderPath + atlasName + ABPattern, atlasName,
                     "[ResManager]Failed to load asset bundle:", "[ResManager]Failed to load atlas:");
}
std::shared_ptr<const Atlas> ResManager::LoadAtlas(const std::string& abName, const std::string& atlasName) {
  return load<Atlas>(abName + ABPattern, atlasName,
                     "[ResManager]Failed to load asset bundle:", "[ResManager]Failed to load atlas:");
}

std::shared_ptr<SkeletonAnimData> ResManager::loadAvatarSkeleton(const std::string& skeletonAssetName) {
  auto bundle = LoadAssetsFromAB(std::string(UIFolderPath) + "avatar_skeleton" + ABPattern);
  if (!bundle) {
    Logging::LogError("[ResManager] Failed to load asset bundle: avatar_skeleton");
    return nullptr;
  }
  auto clips = bundle->find<ClipSet>(skeletonAssetName + "_data");
  if (!clips) {
    Logging::LogError("[ResManager] Failed to load " + skeletonAssetName + "_data of avatar_skeleton");
    return nullptr;
  }
  return std::make_shared<SkeletonAnimData>(
      SkeletonAnimData{clips, bundle->find<Material>(skeletonAssetName + "_material")});
}

std::shared_ptr<const Sound> ResManager::LoadAudioClip(const std::string& abName, const std::string& audioName) {
  return load<Sound>(AudioPath + abName + ABPattern, audioName, "[ResManager]Failed to load asset bundle:", nullptr);
}
std::shared_ptr<const Font> ResManager::LoadFontAsset(const std::string& abName, const std::string& fontName) {
  return load<Font>(UIFolderPath + abName + ABPattern, fontName, "[ResManager]Failed to load asset bundle:", nullptr);
}

std::shared_ptr<const Texture> ResManager::LoadImage(const std::string& subPath, const std::string& imageName) {
  auto bundle = LoadAssetsFromAB(subPath);
  if (!bundle) {
    Logging::LogError("[ResManager]Failed to load asset1:" + imageName + ":" + subPath);
    return nullptr;
  }
  // Searches the bundle's atlases in the order of its list for a sprite of that name; the first
  // one found wins.
  for (const auto& [kind, name] : bundle->list()) {
    auto atlas = kind == std::string(AssetKind<Atlas>::name) ? bundle->find<Atlas>(name) : nullptr;
    if (auto sprite = atlas ? atlas->find(imageName) : nullptr) return sprite->picture->alone();
  }
  Logging::LogError("[ResManager]Failed to load asset2:" + imageName + ":" + subPath);
  return nullptr;
}

ResManager::TemplatePointer ResManager::GetRewardItemPrefab(const std::string& rewardItemName) {
  if (auto found = _rewardItemDic.find(rewardItemName); found != _rewardItemDic.end()) return found->second;
  auto loaded = LoadScenePrefab("Common", rewardItemName);
  // The fallback is not remembered under this name, so the next call tries to load again.
  if (!loaded) return _rewardItemPrefab;
  return _rewardItemDic[rewardItemName] = loaded;
}

ResManager::TemplatePointer ResManager::rewardItem(TemplatePointer& slot, const char* name) {
  if (!slot) slot = GetRewardItemPrefab(name);
  return slot;
}

// --- enciphered bundles ---

std::string ResManager::GetBundleKey() {
  return EncryptUtil::Decrypt(EncryptUtil::settings().keyBlob, EncryptUtil::settings().key);
}

std::shared_ptr<Bundle> ResManager::decipher(const std::optional<std::string>& bytes, const std::string& name) {
  if (!bytes) return nullptr;
  // Damaged content shows as an exception while deciphering or reading; it becomes null here so
  // that the caller can still answer its callback.
  try {
    return Bundle::read(EncryptUtil::DecryptBytes(*bytes, GetBundleKey()), name);
  } catch (const std::exception& problem) {
    Logging::LogError("[ResManager]Failed to load AssetBundle:" + name + ": " + problem.what());
    return nullptr;
  }
}

Routine ResManager::answerLater(std::function<void()> answer) {
  co_await nextFrame();
  answer();
}

// Takes its arguments by value, because the routine runs on after the caller's strings may be
// gone.
Routine ResManager::LoadStreamingBytes(std::string filePath, BytesCallback onComplete) {
  co_await nextFrame();
  std::string address = ResUtil::DataPath() + filePath;
  auto bytes = readFile(address);
  if (!bytes) Logging::LogError("Download file " + address + " with error: it is not there");
  // Called for a missing file too, with an empty optional, so that the caller is not left waiting.
  onComplete(std::move(bytes));
}

void ResManager::LoadScrewCommonPrefabAsync(const std::string& prefabName, TemplateCallback callback) {
  std::string subPath = ScrewPath + lowerCase(std::string("screw_common") + ABPattern);
  run(this, LoadStreamingBytes(subPath, [this, subPath, prefabName, callback](const auto& bytes) {
        _screwCommonBundle = decipher(bytes, ResUtil::DataPath() + subPath);
        // A missing file is only logged; the damage handler is for bytes that were there but could
        // not be read. The callback follows either way.
        if (bytes && !_screwCommonBundle) onDamagedBundle(ResUtil::DataPath() + subPath);
        callback(LoadScrewCommonPrefab(prefabName));
      }));
}

ResManager::TemplatePointer ResManager::LoadScrewCommonPrefab(const std::string& prefabName) {
  return _screwCommonBundle ? _screwCommonBundle->find<Template>(prefabName) : nullptr;
}
std::shared_ptr<const Atlas> ResManager::LoadScrewBoxAtlas() {
  return _screwCommonBundle ? _screwCommonBundle->find<Atlas>("screw_box_atlas") : nullptr;
}

std::string ResManager::LevelPath(const std::string& prefabName) {
  return ScrewPath + lowerCase(prefabName + ABPattern);
}

/// A toy with one damaged piece would stand there without it, and could never be finished.
static bool isWhole(const Bundle& bundle) {
  try {
    // The bytes are dropped: reading a piece matters only for the exception that damage raises.
    for (const auto& [kind, name] : bundle.list()) bundle.bytesOf(kind, name);
    return true;
  } catch (const std::exception& problem) {
    Logging::LogError("[ResManager]Failed to load AssetBundle:" + bundle.name() + ": " + problem.what());
    return false;
  }
}

void ResManager::LoadLevelPrefabAsync(const TableLevelItem& levelItem, TemplateCallback callback) {
  // Copied because `levelItem` may be gone when the callback runs in a later frame.
  std::string name = levelItem.prefabName, subPath = LevelPath(name);
  std::string pack = AssetPackConfig::GetOnDemandAssetPackName(name);
  // The configured pack gives way to another one if PackThatHolds names it; an empty pack name
  // means that the level is read from the data folder.
  if (std::string holder = pack.empty() ? "" : AssetPackMan::PackThatHolds(subPath, pack); !holder.empty()) {
    pack = holder;
  }
  UnloadLevelAssetBundle(name);
  BytesCallback open = [this, name, subPath, pack, callback](const auto& bytes) {
    std::shared_ptr<Bundle> bundle = decipher(bytes, subPath);
    TemplatePointer model = bundle && isWhole(*bundle) ? bundle->find<Template>(name) : nullptr;
    // The pack decides which source is reported. A missing file counts here as well as a damaged
    // one, because both leave no model.
    if (!model && !pack.empty()) AssetPackMan::Distrust(pack, subPath);
    if (!model && pack.empty()) onDamagedBundle(ResUtil::DataPath() + subPath);  // it came with the game
    callback(model);
    // Kept by level name until UnloadLevelAssetBundle, or until the same level is loaded again.
    if (bundle) _levelAssetBundles[name] = bundle;
  };
  if (pack.empty()) {
    run(this, LoadStreamingBytes(subPath, open));
  } else {
    // Waits a frame like LoadStreamingBytes, so both sources answer with the same delay.
    run(this, answerLater([pack, subPath, open] {
          open(AssetPackMan::LoadLevelDataFromAssetPack(pack, subPath, AssetPackMan::OnError));
        }));
  }
}

void ResManager::UnloadLevelAssetBundle(const std::string& prefabName) { _levelAssetBundles.erase(prefabName); }

// --- configuration files ---

bool ResManager::needEncrypt(const std::string& configName) {
  // Looks for the words anywhere in the name: "locale_de" is read as plain text,
  // "difficult_config" is deciphered.
  return configName.find("locale") == std::string::npos && configName.find("robot") == std::string::npos;
}

Json ResManager::LoadJsonConfig(const std::string& configName) {
  // This value is no array, which is how TableLocale::LoadTables sees that loading failed and
  // keeps its list.
  const Json none = Json::value_t::discarded;
  auto bundle = LoadAssetsFromAB(std::string(ConfigFolderPath) + "configs" + ABPattern);
  auto asset = bundle ? bundle->find<TextAsset>(configName) : nullptr;
  if (!asset) return none;
  try {
    return parseJson(needEncrypt(configName) ? EncryptUtil::Decrypt(asset->text, GetBundleKey()) : asset->text);
  } catch (const std::exception& problem) {
    Logging::LogError("[ResManager]Failed to read configuration " + configName + ": " + problem.what());
    return none;
  }
}

const Json& configurationList(const std::string& configName, const std::string& configKey) {
  const Ref<ResManager> manager = ResManager::Instance();
  return manager->listOf(manager->LoadJsonConfig(configName), configKey);
}

const Json& ResManager::listOf(const Json& file, const std::string& name) {
  // A copy is kept because `file` may be a temporary, as in configurationList. The next call
  // overwrites it, so a reference to one list must not be used after asking for another.
  static Json kept;  // the caller reads it at once
  const Json& list = memberOf(file, name);
  // An absent list is an error here, not an empty list.
  if (!list.is_array()) throw std::out_of_range("configuration " + name + " is not there");
  return kept = list;
}
