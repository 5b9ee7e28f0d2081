/*
 * Shows short notices about a level's difficulty, a new element or a new booster. The caller's
 * callback is set as the close callback, so whatever follows waits until the popup has closed. The
 * difficulty notice closes by itself; the other two close through onClose, where the booster first
 * flies to its button in the HUD.
 */
#include "puzzle/screens/unlock_popups.h"

#include "assets/locale_manager.h"
#include "engine/time/timers.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "puzzle/screens/game_ui_controller.h"
#include "ui/core/fly_effects.h"
#include "ui/core/ui_manager.h"

Ref<DifficultShowController> DifficultShowController::createAndPopup(int hardType, std::function<void()> callback) {
  return UIManager::Instance()->OpenPopup<DifficultShowController>([&](DifficultShowController& popup) {
    popup._hardType = hardType;
    popup.setCloseCallback(std::move(callback));
  });
}

void DifficultShowController::Open() {
  backAlpha = 0;
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  // Any value other than 1 or 2 shows neither node, but the popup still takes its time and then
  // runs the callback.
  hardNode->setActive(_hardType == 1);
  superHardNode->setActive(_hardType == 2);
  // Unscaled, so a slowed or stopped game clock doesn't hold the notice on the screen.
  after(this, 1.5, [this] { Close(); }).unscaled();
}

void ElementUnlockController::CreateAndPopup(const TableElementItem& elementItem, std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<ElementUnlockController>([&](ElementUnlockController& popup) {
    popup._elementItem = elementItem;
    popup.setCloseCallback(std::move(callback));
  });
}

void ElementUnlockController::Open() {
  maskFadeDuration = 0.3f;
  UIPopupBase::Open();
  titleLabel->setText(LocaleManager::L(_elementItem.title));
  contentLabel->setText(LocaleManager::L(_elementItem.desc));
  if (elementAtlas) elementImg->setSprite(elementAtlas->find(_elementItem.name));
  // The size comes from the sprite, so the sprite has to be set first.
  elementImg->setNativeSize();
}

void ElementUnlockController::onClose() {
  popupAnimator = nullptr;  // it goes at once
  Close();
}

void BoosterUnlockController::createAndPopup(ItemType itemType, std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<BoosterUnlockController>([&](BoosterUnlockController& popup) {
    popup._boosterType = itemType;
    popup.setCloseCallback(std::move(callback));
  });
}

void BoosterUnlockController::Open() {
  UIPopupBase::Open();
  // Set before the animations, because opening and leaving both multiply their scales by it.
  if (DeviceHelper::Instance()->IsPad()) initScale = Constants::PadScale;
  // Grows from half size to 1.1 times initScale and settles back, 0.29 seconds in all.
  rootNode->setLocalScale(0.5f);
  CreateSequence().append(scale(rootNode, 1.1f * initScale, 0.16)).append(scale(rootNode, initScale, 0.13));

  struct Booster {
    ItemType itemType;
    Ref<Object> node;
    EnumTextKey name, description;
  };
  const Booster boosters[] = {
      {ItemType::AddHole, addHoleNode, EnumTextKey::item_drill, EnumTextKey::drill_desc},
      {ItemType::Cleaner, cleanerNode, EnumTextKey::item_broom, EnumTextKey::broom_desc},
      {ItemType::Hammer, hammerNode, EnumTextKey::item_hammer, EnumTextKey::hammer_desc},
  };
  rocketNode->setActive(false);
  for (const Booster& booster : boosters) {
    // Every node is switched, not just the matching one, so no other booster stays visible. A type
    // missing from the table shows none and leaves the labels as they were.
    booster.node->setActive(booster.itemType == _boosterType);
    if (booster.itemType != _boosterType) continue;
    titleLabel->setText(LocaleManager::L(booster.name));
    contentLabel->setText(LocaleManager::L(booster.description));
  }
}

void BoosterUnlockController::onClose() {
  // A second tap during the flight would start the animations again.
  if (_leaving) return;
  _leaving.emplace();  // its lesson follows, and no other popup may come between
  HideMask();
  CreateSequence()
      .append(scale(rootNode, 1.05f * initScale, 0.1))
      .append(scale(rootNode, 0.5f * initScale, 0.13))
      .call([this] { rootNode->setActive(false); });
  // Taken out of the popup's body, so that it doesn't shrink and vanish with rootNode.
  boosterNode->setParent(animNode.get());
  Ref<Object> button = hud().getItemNode(_boosterType);
  // Without a button the booster flies to where it already is, so Close still follows. The flight
  // takes 0.5 seconds, longer than the 0.23 in which rootNode shrinks away.
  dartTo(CreateSequence(), boosterNode, button ? button->position() : boosterNode->position(), 0.5, 0.8f,
         [this] { Close(); });
}
