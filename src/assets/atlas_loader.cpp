/*
 * Loads the shared atlases once through ResManager and hands them out by name, keeping avatar
 * skeletons as they are first asked for.
 */
#include "assets/atlas_loader.h"

#include "assets/res_manager.h"

void AtlasLoader::created() {
  SingletonPersistent<AtlasLoader>::created();
  auto resources = ResManager::Instance();
  commonAtlas = resources->loadCommonAtlas(AtlasName::Common);
  commonBoxAtlas = resources->loadCommonAtlas(AtlasName::CommonBox);
  avatarAtlas = resources->loadAvatarAtlas();
  _loadedAtlaseMap[AtlasName::Common] = commonAtlas;
  _loadedAtlaseMap[AtlasName::Avatar] = avatarAtlas;
}

void AtlasLoader::RequestAtlas(const std::string& tag,
                               const std::function<void(std::shared_ptr<const Atlas>)>& callback) {
  // The callback runs before this returns; a tag that isn't in the map gets no call.
  if (auto found = _loadedAtlaseMap.find(tag); found != _loadedAtlaseMap.end()) callback(found->second);
}

std::shared_ptr<const Atlas> AtlasLoader::GetAtlas(const std::string& atlasName) {
  if (auto found = _loadedAtlaseMap.find(atlasName); found != _loadedAtlaseMap.end()) return found->second;
  // Other names, the avatar atlas among them, come only from the map.
  if (atlasName != AtlasName::Common && atlasName != AtlasName::CommonBox) return nullptr;
  // Reached by CommonBox on its first request, and by either common atlas after RemoveLoadedAtlas.
  return _loadedAtlaseMap[atlasName] = ResManager::Instance()->loadCommonAtlas(atlasName);
}

std::shared_ptr<SkeletonAnimData> AtlasLoader::LoadAvatarSkeleton(const std::string& skeletonName) {
  auto& kept = _avatarSkeletonMap[skeletonName];
  // A null result isn't kept as an answer: the next request tries again.
  if (!kept) kept = ResManager::Instance()->loadAvatarSkeleton(skeletonName);
  return kept;
}
