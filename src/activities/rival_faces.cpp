#include "activities/rival_faces.h"

#include "assets/font_loader.h"
#include "engine/canvas/image.h"
#include "profile/profile_manager.h"

namespace {

constexpr Colour Golden{1, 0.84f, 0.25f, 1};

void show(Object& portrait, const char* part, const std::string& sprite) {
  auto atlas = AtlasLoader::Instance()->GetAtlas(AtlasLoader::AtlasName::Avatar);
  auto picture = atlas ? atlas->find(sprite) : nullptr;
  if (Object* place = portrait.find(part); place && picture) place->get<Image>()->setSprite(picture);
}

}  // namespace

void showPortrait(Object& portrait, int avatarId, int frameId) {
  show(portrait, "icon", format("avatar{0}", avatarId));
  show(portrait, "frame", format("avatar_frame{0}", frameId));
}

void showOwnPortrait(Object& portrait) {
  const ProfileManager& profile = ProfileManager::Instance();
  showPortrait(portrait, profile.getAvatarId(), profile.getAvatarFrame());
}

void showPlayerName(Label& label, const std::string& name, int passId, bool isSelf) {
  const ProfileManager& profile = ProfileManager::Instance();
  label.setText(isSelf ? profile.getPlayerName() : name);
  bool hasPass = (isSelf ? profile.getNameColorId() : passId) >= 1;
  label.setColour(hasPass ? Golden : Colour{1, 1, 1, 1});
}
