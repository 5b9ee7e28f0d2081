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

namespace {

/// A name too long for its label ends where the room does.
void shorten(Label& name) {
  std::u32string letters = readUtf8(name.text());
  for (name.rebuild(); !name.fits() && letters.size() > 1; name.rebuild()) {
    letters.pop_back();
    name.setText(writeUtf8(letters) + "…");
  }
}

}  // namespace

void showPlayerName(Label& label, const std::string& name, int passId, bool isSelf) {
  static const Colour Golden = Colour::fromText("#ffda0b");
  const ProfileManager& profile = ProfileManager::Instance();
  label.setText(isSelf ? profile.getPlayerName() : name);
  shorten(label);
  bool hasPass = (isSelf ? profile.getNameColorId() : passId) >= 1;
  label.setColour(hasPass ? Golden : Colour{1, 1, 1, 1});
}
