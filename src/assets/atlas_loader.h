/*
 * Gives the game one shared place for atlases and avatar skeletons, filled by created and then
 * read by name.
 */
#pragma once

#include "engine/drawing/sprite.h"
#include "foundation/singleton.h"

// A declaration is enough here, as the header only holds shared pointers to it.
struct SkeletonAnimData;

/// The sprite atlases that the whole game shares.
class AtlasLoader : public SingletonPersistent<AtlasLoader> {
 public:
  struct AtlasName {
    static constexpr const char *Common = "common_atlas", *Avatar = "avatar_atlas", *CommonBox = "common_box_atlas";
  };
  // Null until created has run. These hold the atlases on their own, so RemoveLoadedAtlas doesn't
  // release them.
  std::shared_ptr<const Atlas> commonAtlas, avatarAtlas, commonBoxAtlas;

  void created() override;
  std::shared_ptr<const Atlas> GetAtlas(const std::string& atlasName);
  std::shared_ptr<SkeletonAnimData> LoadAvatarSkeleton(const std::string& skeletonName);

  // --- not called by this game, but open to whoever builds on it ---
  void RequestAtlas(const std::string& tag, const std::function<void(std::shared_ptr<const Atlas>)>& callback);
  // Replaces an entry of the same name; the three public pointers stay as they are.
  void AddLoadedAtlas(const std::string& atlasName, std::shared_ptr<const Atlas> atlas) {
    _loadedAtlaseMap[atlasName] = std::move(atlas);
  }
  void RemoveLoadedAtlas(const std::string& atlasName) { _loadedAtlaseMap.erase(atlasName); }

 private:
  std::map<std::string, std::shared_ptr<const Atlas>> _loadedAtlaseMap;
  std::map<std::string, std::shared_ptr<SkeletonAnimData>> _avatarSkeletonMap;
};
