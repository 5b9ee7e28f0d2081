/*
 * Fills portraits and name labels: a rival's from the values passed in, the player's own from his
 * current profile.
 */
#include "activities/rival_faces.h"

#include "profile/profile_manager.h"
#include "ui/widgets/portrait.h"

void showPortrait(Object& portrait, int avatarId, int frameId) {
  portrait.find("icon")->get<Image>()->setSprite(AvatarHelper::getAvatarSprite(avatarId));
  portrait.find("frame")->get<Image>()->setSprite(AvatarHelper::getAvatarFrame(frameId));
}

void showOwnPortrait(Object& portrait) {
  const ProfileManager& profile = ProfileManager::Instance();
  showPortrait(portrait, profile.getAvatarId(), profile.getAvatarFrame());
}

void showPlayerName(Label& label, const std::string& name, int passId, bool isSelf) {
  static const Colour Golden = Colour::fromText("#ffda0b");
  const ProfileManager& profile = ProfileManager::Instance();
  showName(label, isSelf ? profile.getPlayerName() : name);
  // For the player the profile's colour id stands in for passId. White is set explicitly, since a
  // label used again may still be golden from another player.
  bool hasPass = (isSelf ? profile.getNameColorId() : passId) >= 1;
  label.setColour(hasPass ? Golden : Colour{1, 1, 1, 1});
}
