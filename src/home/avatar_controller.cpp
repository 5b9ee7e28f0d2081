/*
 * Runs the page where the player picks an avatar, a frame and a name. Open copies the current
 * choice from the profile, builds the cells for both lists and picks the tab to show first. Clicks
 * on cells come back to the controller, which changes its own ids, the preview and the marks of
 * the cells. The chosen ids reach the profile in onClickSave, while onClose doesn't pass them on.
 */
#include "home/avatar_controller.h"

#include <numeric>

#include "activities/event_tips.h"
#include "activities/pass/battle_pass_activity.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "home/change_name.h"
#include "profile/profile_manager.h"
#include "shop/store_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

namespace {

ProfileManager& profile() { return ProfileManager::Instance(); }
bool contains(const std::vector<int>& list, int id) { return std::ranges::count(list, id) > 0; }
bool isPassFrameOn() { return profile().passActiveId == AvatarFrame::PassFrame; }

/// The ones that everybody has, and then those that were won, in their order.
std::vector<int> wardrobe(int defaults, const std::vector<int>& won) {
  // wardrobe(3, {12, 15}) gives 1, 2, 3, 12, 15: the default ids run from 1 without gaps, so 0 is
  // never among them.
  std::vector<int> ids(size_t(defaults), 0);
  std::iota(ids.begin(), ids.end(), 1);
  ids.insert(ids.end(), won.begin(), won.end());
  return ids;
}

}  // namespace

// --- one of them ---

void AvatarItem::init(int newId, AvatarController& controller, Type type) {
  id = newId;
  _controller = &controller;
  _type = type;
  bool isFrame = type == Type::Frame;
  avatarImage->setSprite(isFrame ? AvatarHelper::getAvatarFrame(id) : AvatarHelper::getAvatarSprite(id));
  blank->setActive(isFrame);
  isFrame ? AvatarFrame::shine(*shinyEffect, id) : shinyEffect->setEnabled(false);
  if (!isFrame) AvatarIcon::enliven(*avatarImage, id);
  // The pass frame takes its mark from the pass and not from the profile's lists, and shows it
  // only while the pass frame is on.
  bool isFresh = isPassFrame() ? isPassFrameOn() && BattlePassActivity::showNewFrame()
                               : contains(isFrame ? profile().newFrameList : profile().newAvatarList, id);
  lockNode->setActive(isPassFrame() && !isPassFrameOn());
  timeNode->setActive(isPassFrame() && isPassFrameOn());
  newNode->setActive(isFresh);
}

void AvatarItem::onClick() {
  if (isPassFrame()) {
    // The pass frame can be chosen only while it's on. A click when it's already chosen brings the
    // tip glimmet_pass_frame_limited, and a click while it's off brings profile_pass_frame.
    if (isPassFrameOn() && _controller->frameId() != id) return _controller->onSelectFrame(id);
    EnumTextKey tip = isPassFrameOn() ? EnumTextKey::glimmet_pass_frame_limited : EnumTextKey::profile_pass_frame;
    return BattlePassTextTipController::createAndPopup(object().position(), LocaleManager::L(tip), {.centred = true});
  }
  _type == Type::Frame ? _controller->onSelectFrame(id) : _controller->onSelectAvatar(id);
  AudioManager::Instance().playButtonSound();
}

// --- the page ---

void AvatarController::createAndPopup(bool, std::function<void()> callback) {
  // The callback is captured by reference and moved out, so the setup has to run before this
  // function returns.
  UIManager::Instance()->OpenPopup<AvatarController>(
      [&](AvatarController& popup) { popup.setCloseCallback(std::move(callback)); });
}

void AvatarController::Open() {
  BasePopup::Open();
  onChangeName();
  // Both ids are read before the cells are made, because fill marks the chosen cell by them.
  _avatarId = profile().getAvatarId();
  _frameId = _oldFrameId = profile().getAvatarFrame();
  showPreview();

  std::vector<int> frames = wardrobe(profile().frameCount, {});
  if (BattlePassActivity::getBattlePassActivity()) frames.push_back(AvatarFrame::PassFrame);
  for (int frame : profile().getFrameList()) frames.push_back(frame);
  const std::vector<int> freshFrames = profile().newFrameList, freshAvatars = profile().newAvatarList;
  _avatarItemList = fill(*avatarScroll, wardrobe(profile().avatarCount, profile().getAvatarList()),
                         AvatarItem::Type::Avatar, freshAvatars.empty() ? _avatarId : freshAvatars.front());
  _frameItemList =
      fill(*frameScroll, frames, AvatarItem::Type::Frame, freshFrames.empty() ? _frameId : freshFrames.front());
  // New avatars come first: the frame tab opens only when there are none and a frame is new.
  showTab(freshAvatars.empty() && (!freshFrames.empty() || BattlePassActivity::showNewFrame()) ? 1 : 0);

  // Their marks stay until this page is closed; nobody else needs them any more.
  for (auto* fresh : {&profile().newFrameList, &profile().newAvatarList}) {
    if (!fresh->isSaved()) continue;
    fresh->forget();
    EventManager::Instance().TriggerEvent(EventKeys::AvatarChanged);
  }
}

std::vector<Ref<AvatarItem>> AvatarController::fill(ScrollView& view, const std::vector<int>& ids,
                                                    AvatarItem::Type type, int shownId) {
  constexpr size_t InView = 12;
  std::vector<Ref<AvatarItem>> items;
  auto cell = ResManager::Instance()->LoadScenePrefab("Avatar", "AvatarItem");
  if (!cell) return items;
  for (int id : ids) {
    Ref<AvatarItem> item = instantiate(*cell, view.content().get()).get<AvatarItem>();
    item->init(id, *this, type);
    item->setSelect(type == AvatarItem::Type::Avatar ? _avatarId : _frameId);
    items.push_back(item);
  }
  // The first twelve cells count as in view. With the shown id at index 11 the view stays at the
  // top, position 1; at index 12 it goes to the very end, position 0, and not to the cell itself.
  bool isFarDown = size_t(std::ranges::find(ids, shownId) - ids.begin()) >= InView;
  view.setPosition(isFarDown ? 0 : 1);
  return items;
}

void AvatarController::showTab(int index) {
  for (const Ref<Object>& node : {tabAvatar, tabFrame2, Ref(&avatarScroll->object())}) node->setActive(index == 0);
  for (const Ref<Object>& node : {tabFrame, tabAvatar2, Ref(&frameScroll->object())}) node->setActive(index == 1);
}

void AvatarController::showPreview() {
  avatarIcon->refreshAvatar(_avatarId);
  avatarFrame->setFrameId(_frameId, profile().passActiveId, true);
}

void AvatarController::onSelectAvatar(int avatarId) {
  // exchange stores the new id and returns the former one, so a click on the chosen avatar ends
  // here with nothing to redraw.
  if (std::exchange(_avatarId, avatarId) == avatarId) return;
  showPreview();
  for (const auto& item : _avatarItemList) item->setSelect(avatarId);
}

void AvatarController::onSelectFrame(int frameId) {
  if (frameId == _frameId) return;
  // Keeps the choice just before this one, which onClickSave hands on for the pass and VIP frames.
  _oldFrameId = std::exchange(_frameId, frameId);
  showPreview();
  for (const auto& item : _frameItemList) item->setSelect(frameId);
}

void AvatarController::onClickSave() {
  if (isClosing()) return;
  // With an id of 0 no avatar is chosen yet: the tip appears and the page stays open with nothing
  // saved.
  if (_avatarId == 0) return TipsController::showBlackTips(EnumTextKey::profile_guide_avatar);
  profile().setAvatarId(_avatarId);
  profile().setAvatarFrame(_frameId, false);
  if (_frameId == AvatarFrame::PassFrame) rememberOldFrame();
  // Open makes both ids equal, so saving an unchanged VIP frame doesn't store that frame as its
  // own predecessor.
  if (_frameId == ProfileManager::VIPFrameId && _oldFrameId != _frameId) StoreManager::setVipOldFrame(_oldFrameId);
  // Sent after the profile is written, so listeners that read it find the new ids.
  EventManager::Instance().TriggerEvent(EventKeys::AvatarChanged);
  LogManager::Instance().logChangeName();
  Close();
}

void AvatarController::onClose() {
  if (BattlePassActivity::showNewFrame()) rememberOldFrame();
  Close();
}

/// The one to wear again when the pass ends, which can't be the pass's own.
void AvatarController::rememberOldFrame() const {
  if (_oldFrameId != AvatarFrame::PassFrame) BattlePassActivity::useBattlePassFrame(_oldFrameId);
}

// --- the name ---

void AvatarController::onChangeName() {
  showName(*nameLabel, profile().getPlayerName());
  // The button goes once the Second flag is stored. Open calls this method too, so the button is
  // right from the start.
  btnChangeName->setActive(!LocalStorage::GetBool(NameFlags::Second));
}

void AvatarController::onClickChangeName() {
  if (LocalStorage::GetBool(NameFlags::First)) return ChangeNameController::createAndPopup(this);
  GuideChangeNameController::createAndPopup(this, {});
}
