#pragma once

#include "assets/configuration_rows.h"
#include "assets/encrypt_util.h"
#include "assets/res_loader.h"
#include "engine/animation/clip.h"
#include "engine/bundles/bundle.h"
#include "engine/drawing/sprite.h"
#include "engine/sound/sound.h"
#include "engine/text/font.h"
#include "engine/time/routine.h"
#include "foundation/singleton.h"

struct TableLevelItem;
struct SkeletonAnimData;

/// Where content lies.
struct ResUtil {
  static const std::string& DataPath();  ///< the folder of packaged bundles, ends with "/"
  static void SetDataPath(std::string folder);

  // --- not called by this game, but open to whoever builds on it ---
  static std::string PersistDataPath();
  static std::string Md5file(const std::string& filename);
  static void CopyDirectory(const std::string& srcPath, const std::string& destPath, bool recursive);
  static void copyFile(const std::string& srcName, const std::string& destName);
  static std::vector<std::string> GetFiles(const std::string& path);
  static void SaveFile(const std::string& savePath, std::string_view bytes);
};

/// The one place that knows where each bundle lies, opens it, counts who uses it and closes it. Whatever can't be
/// loaded answers with none and one line in the log; an asynchronous load always answers, on a later frame.
class ResManager : public SingletonPersistent<ResManager> {
 public:
  using TemplatePointer = std::shared_ptr<const Template>;
  using TemplateCallback = std::function<void(TemplatePointer)>;

  static constexpr const char* ABPattern = ".ab";  ///< how the files of bundles end
  void init() {}
  static void Release();

  // --- counted bundles ---
  /// With `checkDependency`, the bundles that its folder's manifest names for it are opened and counted as well.
  std::shared_ptr<Bundle> LoadAssetsFromAB(const std::string& subPath, bool checkDependency = false);
  void UnloadAssetBundle(const std::string& abSubPath, bool isThorough = true);
  int countReferences(const std::string& subPath) const;
  /// What the bundles of a folder need of others, by their names; none when the folder has no manifest.
  using Manifest = std::map<std::string, std::vector<std::string>>;
  const Manifest* GetOrLoadBundleManifest(const std::string& bundleSubPath, bool needLoad);
  static std::string manifestOf(const std::string& folder) { return folder + "/" + folder; }  ///< where it lies

  // --- assets by kind ---
  TemplatePointer LoadPrefab(const std::string& assetName, const std::string& subPath, const std::string& prefabName);
  TemplatePointer LoadScenePrefab(const std::string& UIName, const std::string& prefabName);
  TemplatePointer LoadEntrancePrefab(const std::string& UIName, const std::string& prefabName);
  ResLoader LoadUI(const std::string& uiSubPath);
  TemplatePointer loadShareAnimPrefab(const std::string& prefabName);
  std::shared_ptr<const Atlas> LoadActivitySpriteAtlas(const std::string& activityName, const std::string& atlasName);
  std::shared_ptr<const Atlas> LoadPreShowEntranceSpriteAtlas() { return loadCommonAtlas("preshow_entrance_atlas"); }
  std::shared_ptr<const Atlas> loadCommonAtlas(const std::string& atlasName);
  std::shared_ptr<const Atlas> loadAvatarAtlas() { return loadCommonAtlas("avatar_atlas"); }
  std::shared_ptr<SkeletonAnimData> loadAvatarSkeleton(const std::string& skeletonAssetName);
  std::shared_ptr<const Sound> LoadAudioClip(const std::string& abName, const std::string& audioName);
  std::shared_ptr<const Font> LoadFontAsset(const std::string& abName, const std::string& fontName);

  TemplatePointer GetRewardItemPrefab(const std::string& rewardItemName);
  TemplatePointer RewardItemBigPrefab() { return rewardItem(_rewardItemBigPrefab, "RewardItemBig"); }
  TemplatePointer RewardItemRacePrefab() { return rewardItem(_rewardItemRacePrefab, "RewardItemRace"); }
  TemplatePointer RewardItemPrefab() { return rewardItem(_rewardItemPrefab, "RewardItem"); }
  TemplatePointer RewardItem2Prefab() { return rewardItem(_rewardItem2Prefab, "RewardItem2"); }

  // --- enciphered bundles ---
  using BytesCallback = std::function<void(std::optional<std::string>)>;
  /// A packaged file as it lies there; none when it can't be read.
  Routine LoadStreamingBytes(std::string filePath, BytesCallback onComplete);
  /// Called once a process, by the start-up.
  void LoadScrewCommonPrefabAsync(const std::string& prefabName, TemplateCallback callback);
  TemplatePointer LoadScrewCommonPrefab(const std::string& prefabName);
  std::shared_ptr<const Atlas> LoadScrewBoxAtlas();
  /// Where a level's bundle lies, in its pack or among the packaged files.
  static std::string LevelPath(const std::string& prefabName);
  void LoadLevelPrefabAsync(const TableLevelItem& levelItem, TemplateCallback callback);
  void UnloadLevelAssetBundle(const std::string& prefabName);

  // --- configuration files ---
  /// None (a discarded value) when the file is not there or can't be read.
  Json LoadJsonConfig(const std::string& configName);
  static bool needEncrypt(const std::string& configName);
  /// The list under the file's full name; the file is named by it without its last "_" part.
  template <class T>
  std::vector<T> LoadJsonConfigList(const std::string& configName);
  /// The list under a key of a file.
  template <class T>
  std::vector<T> LoadJsonConfigKey(const std::string& configName, const std::string& configKey);
  static std::string GetBundleKey();

  void created() override;

  // --- not called by this game, but open to whoever builds on it ---
  void LoadABAsync(const std::string& subPath, std::function<void(std::shared_ptr<Bundle>)> action);
  /// Lets go of everything that open bundles have handed out and nobody holds any more.
  static void UnloadUnusedAssets() { unloadUnusedAssets(); }
  void LoadPrefabAsync(const std::string& assetName, const std::string& subPath, const std::string& prefabName,
                       TemplateCallback action);
  TemplatePointer LoadActivityPrefab(const std::string& activityName, const std::string& prefabName);
  std::shared_ptr<const Atlas> loadRoadNumberAtlas() { return loadCommonAtlas("number_atlas"); }
  std::shared_ptr<const Atlas> LoadAtlas(const std::string& abName, const std::string& atlasName);
  /// As `LoadFontAsset`: here a font is packed with all that it needs to be shown.
  std::shared_ptr<const Font> LoadFont(const std::string& abName, const std::string& fontName) {
    return LoadFontAsset(abName, fontName);
  }
  /// A drawing of any atlas in a bundle, alone in a texture of its own.
  std::shared_ptr<const Texture> LoadImage(const std::string& subPath, const std::string& imageName);
  static std::string GetBundleKeyString() { return EncryptUtil::settings().key; }  ///< what the key is made with

 private:
  struct AssetBundleInfo {
    std::shared_ptr<Bundle> assetBundle;
    int referencedCount = 0;
    std::vector<std::string> dependencies;  ///< opened for it, and given back with it
  };
  template <class T>
  std::shared_ptr<const T> load(const std::string& subPath, const std::string& name, const char* missingBundle,
                                const char* missing);
  TemplatePointer rewardItem(TemplatePointer& slot, const char* name);
  static std::shared_ptr<Bundle> decipher(const std::optional<std::string>& bytes, const std::string& name);
  Routine answerLater(std::function<void()> answer);
  friend const Json& configurationList(const std::string& configName, const std::string& configKey);
  const Json& listOf(const Json& file, const std::string& name);

  std::map<std::string, AssetBundleInfo> _loadedAssetBundles;
  std::map<std::string, Manifest> _loadedBundleManifests;
  std::map<std::string, std::shared_ptr<Bundle>> _levelAssetBundles;
  std::shared_ptr<Bundle> _screwCommonBundle;
  std::map<std::string, TemplatePointer> _rewardItemDic;
  TemplatePointer _rewardItemBigPrefab, _rewardItemRacePrefab, _rewardItemPrefab, _rewardItem2Prefab;
};

template <class T>
std::vector<T> ResManager::LoadJsonConfigList(const std::string& configName) {
  return readAs<std::vector<T>>(listOf(LoadJsonConfig(configName.substr(0, configName.rfind('_'))), configName));
}
template <class T>
std::vector<T> ResManager::LoadJsonConfigKey(const std::string& configName, const std::string& configKey) {
  return configurationRows<T>(configName, configKey);
}
