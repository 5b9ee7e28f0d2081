/*
 * Draws two small parts of the home screen: a cell of the level strip and the player's portrait
 * with its badge. A cell expects setHard before isCurrent, since the second reads the difficulty
 * stored by the first. The portrait redraws itself at its start and whenever the avatar changes.
 */
#include "home/home_widgets.h"

#include "activities/pass/battle_pass_activity.h"
#include "assets/atlas_loader.h"
#include "foundation/event_manager.h"
#include "home/avatar_controller.h"
#include "profile/profile_manager.h"
#include "shop/store_manager.h"

// --- the strip ---

void StageCell::showLabel(size_t shown) {
  for (size_t i = 0; i < text_level.size(); ++i) text_level[i]->object().setActive(i == shown);
}

void StageCell::setHard(int difficult) {
  static constexpr const char* Current[] = {"img_levelbg_green", "img_levelbg_hard", "img_levelbg_super_hard"};
  static constexpr const char* Later[] = {"img_levelbg_gray", "img_levelbg_gray_hard", "img_levelbg_gray_super_hard"};
  auto atlas = AtlasLoader::Instance()->commonAtlas;
  const size_t look = size_t(std::clamp(difficult, 0, 2));
  _isHard = look != 0;
  img_green->setSprite(atlas->find(Current[look]));
  img_gray->setSprite(atlas->find(Later[look]));
  showLabel(_isHard ? 1 : 0);
}

void StageCell::isCurrent(bool isCur) {
  img_green->object().setActive(isCur);
  // A later normal level takes label 2. A hard one keeps label 1, whether it is current or not.
  if (!_isHard && !isCur) showLabel(2);
}

void StageCell::setStage(int stage) {
  // Every label gets the number, so it does not matter which one is showing.
  for (const Ref<Label>& label : text_level) label->setText(std::to_string(stage));
}

// --- the portrait ---

void AvatarNodeController::created() {
  EventManager::Instance().AddListener(EventKeys::AvatarChanged, this, &AvatarNodeController::onAvatarChanged);
}

void AvatarNodeController::refreshAvatar() {
  const ProfileManager& profile = ProfileManager::Instance();
  avatarIcon->refreshAvatar(profile.getAvatarId());
  avatarFrame->setFrameId(profile.getAvatarFrame(), profile.passActiveId, true);
  refreshAvatarMark();
}

void AvatarNodeController::refreshAvatarMark() {
  const ProfileManager& profile = ProfileManager::Instance();
  // Two new avatars, one new frame and a new pass frame make a badge of 4; at 0 it is hidden.
  size_t fresh = profile.newAvatarList.get().size() + profile.newFrameList.get().size() +
                 (BattlePassActivity::showNewFrame() ? 1 : 0);
  if (profile.subscriptionId >= 1 && StoreManager::VipOldFrame() == 0) ++fresh;
  avatarMarkLabel->setText(std::to_string(fresh));
  avatarMarkNode->setActive(fresh > 0);
}

void AvatarNodeController::onClickAvatar() { AvatarController::createAndPopup(false, {}); }
