/*
 * Draws a player's picture, frame and name. Pictures and frames come from one atlas by name and
 * number, and the number 1 stands in for what the atlas lacks. AvatarIcon and AvatarFrame remember
 * the last id and skip the work when it comes again, whereas PlayerName sets everything anew and
 * remembers only whether the name shines.
 */
#include "ui/widgets/portrait.h"

#include "assets/atlas_loader.h"
#include "assets/res_manager.h"
#include "engine/format/format.h"
#include "engine/text/edited_text.h"
#include "foundation/curved_text.h"
#include "profile/profile_manager.h"

namespace {

// Gives null while the atlas isn't there; otherwise an id without a sprite, say 99, gets the
// sprite numbered 1.
std::shared_ptr<const Sprite> spriteOr1(const char* name, int id) {
  auto atlas = AtlasLoader::Instance()->avatarAtlas;
  if (!atlas) return nullptr;
  auto sprite = atlas->find(name + std::to_string(id));
  return sprite ? sprite : atlas->find(name + std::string("1"));
}

template <class Widget>
Ref<Widget> create(const char* name, Object& parent) {
  auto widget = ResManager::Instance()->LoadScenePrefab("Common", name);
  return widget ? instantiate(*widget, &parent).template get<Widget>() : nullptr;
}

}  // namespace

std::shared_ptr<const Sprite> AvatarHelper::getAvatarSprite(int avatarId) { return spriteOr1("avatar", avatarId); }
std::shared_ptr<const Sprite> AvatarHelper::getAvatarFrame(int frameId) { return spriteOr1("avatar_frame", frameId); }

// --- the picture ---

Ref<AvatarIcon> AvatarIcon::createAvatarIcon(Object& parent) { return create<AvatarIcon>("AvatarIcon", parent); }

void AvatarIcon::enliven(Image& picture, int avatarId) {
  if (avatarId < FirstMoving) return;
  Ref<AvatarIcon> icon = createAvatarIcon(picture.object());
  if (!icon) return;
  // Fits the width only: an icon 160 wide over a picture 120 wide is scaled to 0.75.
  icon->object().setLocalScale(picture.object().size().x / icon->object().size().x);
  icon->refreshAvatar(avatarId);
}

void AvatarIcon::created() {
  if (autoInit) refreshAvatar(showId == 0 ? ProfileManager::Instance().getAvatarId() : showId);
}

void AvatarIcon::refreshAvatar(int avatarId) {
  // _avatarId starts at -1, so the first real id always gets through.
  if (std::exchange(_avatarId, avatarId) == avatarId) return;
  auto moving =
      avatarId < FirstMoving ? nullptr : AtlasLoader::Instance()->LoadAvatarSkeleton(format("avatar{0}", avatarId));
  // The atlas is asked only for ids below FirstMoving. A moving one puts avatar 1 here, which
  // stays in view if its skeleton can't be loaded.
  avatarImage->setSprite(AvatarHelper::getAvatarSprite(avatarId < FirstMoving ? avatarId : 1));
  avatarImage->object().setActive(!moving);
  movement->object().setActive(false);
  if (!moving) return;
  movement->set = moving->skeletonData;
  movement->entry = "animation";
  movement->object().setActive(true);
}

// --- the frame ---

Ref<AvatarFrame> AvatarFrame::createAvatarFrame(Object& parent) { return create<AvatarFrame>("AvatarFrame", parent); }

void AvatarFrame::start() {
  if (showId > 0) setFrameId(showId, 0, false);
}

void AvatarFrame::shine(Shine& shine, int frameId) {
  bool dazzles = frameId == 12 || frameId == 18 || frameId == 19;
  shine.colour = dazzles ? glm::vec4(4, 4, 4, 1) : glm::vec4(1);
  shine.setEnabled(frameId >= ProfileManager::VIPFrameId);
}

void AvatarFrame::setFrameId(int frameId, int passActiveId, bool isSetNativeSize) {
  // Both substitutions come before the comparison with _frameId, so that the id remembered is the
  // one really drawn. A pass frame without a pass, or a VIP frame without a subscription, becomes
  // frame 1.
  if (frameId == PassFrame && passActiveId == 0) frameId = 1;
  if (frameId == ProfileManager::VIPFrameId && ProfileManager::Instance().subscriptionId == 0) frameId = 1;
  if (std::exchange(_frameId, frameId) == frameId) return;
  frameImage->setSprite(AvatarHelper::getAvatarFrame(frameId));
  if (isSetNativeSize) frameImage->setNativeSize();
  shine(*shinyEffect, frameId);
}

// --- the name ---

void showName(Label& label, const std::string& name) {
  EditedText left;  // it knows which characters make one letter
  left.setText(readUtf8(name));
  label.setText(name);
  // The label must be rebuilt before fits() is asked. Letters are taken from `left`, which never
  // holds the ellipsis, and at least one of them remains however narrow the label is.
  for (label.rebuild(); !label.fits() && left.text().size() > 1; label.rebuild()) {
    left.erase();
    label.setText(writeUtf8(left.text()) + "…");
  }
}

void PlayerName::setName(const std::string& playerName, int activePassId, bool isSelf, int) {
  _activeShiny = activePassId >= 1;
  showName(*label, playerName);
  label->setColour(_activeShiny ? passColor : isSelf ? selfColor : otherColor);
  shinyEffect->setEnabled(_activeShiny);
}

void PlayerName::enableActiveShinyEffect(bool enable) {
  // Depends on the last setName: a name without an active pass can't be made to shine from here.
  if (_activeShiny) shinyEffect->setEnabled(enable);
}
