/*
 * Builds the icons that stand for rewards, and the gift boxes and the bar with an arrow. The
 * static creators choose a template, instantiate it under the parent and then fill in item, sprite
 * and count; they return null when there is no template, so callers have to check. A reward box is
 * the same widget filled by setBox instead of setItem, and its contents appear in a tip when it is
 * tapped. ActivityBoxController hosts a box prefab chosen before it opens and passes the end of
 * the box's animation on to a callback.
 */
#include "ui/widgets/reward_items.h"

#include "assets/atlas_loader.h"
#include "assets/game_util.h"
#include "assets/res_manager.h"
#include "foundation/view_extension_methods.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

// --- an icon with its count ---

void RewardItemController::setItem(const Item& item, const std::string& suffix) {
  _item = item;
  rewardLabel->setText(GameUtil::getItemCountValue(item.itemType, item.itemCount, true));
  rewardImage->setSprite(GameUtil::getItemSprite(item.itemType, suffix, item.itemId));
  rewardImage->setNativeSize();
  // Only frames without a suffix are shrunk, and it has to follow setNativeSize, which works on
  // the same image.
  if (item.itemType == ItemType::AvatarFrame && suffix.empty()) rewardImage->object().setLocalScale(0.64f);
}

void RewardItemController::setBox(const Item& item, const std::string& suffix, const std::vector<Item>& subItems) {
  _item = item;
  _subItems = subItems;
  rewardLabel->setText("");
  setBoxImage(AtlasLoader::Instance()->commonAtlas->find("reward_icon_treasurebox" + suffix));
  // The button is optional; without one the box is still drawn, but nothing here makes it take
  // taps.
  if (!button) return;
  button->setInteractable(true);
  rewardImage->takesHits = true;  // other icons let taps through to what lies behind
}

void RewardItemController::setBoxImage(std::shared_ptr<const Sprite> sprite) {
  rewardImage->setSprite(std::move(sprite));
  rewardImage->setNativeSize();
}

void RewardItemController::setEffect(bool show) {
  if (trans_effect) trans_effect->setActive(show);
}

void RewardItemController::onClick() {
  // A clickAction replaces the tip altogether, and the button sound with it. Without one, an icon
  // that has no sub-items ignores the tap silently.
  if (clickAction) return clickAction();
  if (_subItems.empty()) return;
  RewardTipController::createAndPopup(_subItems, (button ? button->object() : object()).position());
  AudioManager::Instance().playButtonSound();
}

// Null has two causes: no template, or an instance without this component. The scale is set after
// parenting, so each icon starts at 1 and the caller may then resize it.
RewardItemController* RewardItemController::create(Object& parent,
                                                   const std::shared_ptr<const Template>& itemTemplate) {
  if (!itemTemplate) return nullptr;
  Object& instance = instantiate(*itemTemplate, &parent);
  instance.setLocalScale(1);
  return instance.get<RewardItemController>();
}

Ref<RewardItemController> RewardItemController::createRewardItem(Object& parent, const Item& item,
                                                                 const std::string& suffix, bool isUseEffect) {
  bool big = suffix == "_big", race = suffix == "Race";
  auto resources = ResManager::Instance();
  auto* reward = create(parent, big    ? resources->RewardItemBigPrefab()
                                : race ? resources->RewardItemRacePrefab()
                                       : resources->RewardItemPrefab());
  if (!reward) return nullptr;
  reward->_isBig = big;
  // "Race" only selects the template; it isn't part of a sprite's name, so it is dropped here,
  // while "_big" is passed on.
  reward->setItem(item, race ? "" : suffix);
  reward->setEffect(isUseEffect);
  return reward;
}

Ref<RewardItemController> RewardItemController::createRewardItem(Object& parent, const Item& item,
                                                                 const std::shared_ptr<const Template>& itemTemplate,
                                                                 const std::string& suffix, bool isUseEffect) {
  auto* reward = create(parent, itemTemplate);
  if (!reward) return nullptr;
  reward->_isBig = suffix == "_isBig";
  reward->setItem(item, suffix);
  reward->setEffect(isUseEffect);
  return reward;
}

Ref<RewardItemController> RewardItemController::createRewardItemWithSuffix(Object& parent, const Item& item,
                                                                           const std::string& suffix,
                                                                           bool isUseEffect) {
  // The suffix completes the template's name and goes no further: the sprite is looked up without
  // one.
  auto* reward = create(parent, ResManager::Instance()->GetRewardItemPrefab("RewardItem_" + suffix));
  if (!reward) return nullptr;
  reward->setItem(item, "");
  reward->setEffect(isUseEffect);
  return reward;
}

Ref<RewardItemController> RewardItemController::createRewardBox(Object& parent, const Item& item,
                                                                const std::vector<Item>& subItems,
                                                                const std::string& suffix) {
  auto resources = ResManager::Instance();
  // Here the suffix does two jobs: "_big" selects the large template, and setBox appends any
  // suffix to the name of the box's sprite.
  auto* reward = create(parent, suffix == "_big" ? resources->RewardItemBigPrefab() : resources->RewardItemPrefab());
  if (reward) reward->setBox(item, suffix, subItems);
  return reward;
}

void RewardItemRaceController::setItem(const Item& item, const std::string& suffix) {
  RewardItemController::setItem(item, suffix);
  // Copies the finished text, so the base class must have filled rewardLabel first.
  label_rank->setText(rewardLabel->text());
}

void RewardItemRaceController::changeItemLabel(bool isBox) {
  // Exactly one of the two labels is visible at a time.
  label_box->object().setActive(isBox);
  label_rank->object().setActive(!isBox);
}

Ref<RewardItem2Controller> RewardItem2Controller::createRewardItem(Object& parent, const Item& item) {
  auto itemTemplate = ResManager::Instance()->RewardItem2Prefab();
  if (!itemTemplate) return nullptr;
  Object& instance = instantiate(*itemTemplate, &parent);
  instance.setLocalScale(1);
  auto* reward = instance.get<RewardItem2Controller>();
  if (reward) reward->setItem(item);
  return reward;
}

void RewardItem2Controller::setItem(const Item& item) {
  _item = item;
  rewardLabel->setText(GameUtil::getItemCountValue(item.itemType, item.itemCount, true));
  // Unlike RewardItemController, this one asks for the sprite by type alone, without suffix or
  // item id.
  rewardImage->setSprite(GameUtil::getItemSprite(item.itemType));
  rewardImage->setNativeSize();
}

// --- gift boxes ---

void BoxController::trigger(const char* name) {
  // Looked up at the first trigger and kept. A box without an Animator ignores triggers.
  if (!_animator) _animator = object().get<Animator>();
  if (_animator) _animator->trigger(name);
}

Ref<ActivityBoxController> ActivityBoxController::createActivityBox(int boxIndex) {
  auto resources = ResManager::Instance();
  // The index counts from 0 and the prefabs from 1: 0 gives gift_box1, 9 and anything above give
  // gift_box10. If that prefab can't be loaded, gift_box1 takes its place.
  auto box = resources->LoadScenePrefab("Anim", format("gift_box{0}", std::clamp(boxIndex, 0, 9) + 1));
  if (!box) box = resources->LoadScenePrefab("Anim", "gift_box1");
  UIPathHelper::setUIPath("ActivityBoxController", "UI/Anim/ActivityBox");
  return UIManager::Instance()->OpenUI<ActivityBoxController>([&](ActivityBoxController& host) { host._box = box; });
}

void ActivityBoxController::Open() {
  UIBase::Open();
  // _box was set by the callback in createActivityBox. Without a prefab the host opens empty.
  if (!_box) return;
  Object& box = instantiate(*_box, &object());
  ViewExtensionMethods::Reset(box);
  _boxController = box.get<BoxController>();
  if (_boxController) _boxController->animEndEvent.add([self = Ref(this)] { self->showBoxAnimEnd(); });
}

void ActivityBoxController::showBoxAnim(std::function<void()> callback) {
  // Stored before the animation starts, so that showBoxAnimEnd finds it. Call this after Open,
  // which creates _boxController.
  closeCallback = std::move(callback);
  _boxController->showBoxAnim();
}

void ActivityBoxController::showBoxAnimEnd() {
  if (closeCallback) closeCallback();
}

void MultiBar::runToPart() {
  ViewExtensionMethods::SetLocalPositionX(arrow->object(), 0);
  // `half` is half the width of one part, so an odd multiple of it is the middle of a part. With
  // width 600, 5 parts, targetPart 3 and loop 2, half is 60 and the way is 300 + 1200 = 1500.
  int width = int(bg->object().size().x), half = width / (2 * part);
  // Shared, so that the count of passes lives on between calls of the lambda.
  auto pass = std::make_shared<int>(1);
  tweenValue(0, half * (2 * targetPart - 1) + loop * width, time,
             [self = Ref(this), width, pass](double value) {
               // Past each full width the arrow starts again from the left. In the example pass
               // reaches 3 beyond 1200, and the arrow stops at 1500 - 1200 = 300, the middle of
               // the third part.
               if (value > double(width * *pass)) ++*pass;
               ViewExtensionMethods::SetLocalPositionX(self->arrow->object(), float(value - width * (*pass - 1)));
             })
      .owner(this)
      .ease(cubicInOut);
}
