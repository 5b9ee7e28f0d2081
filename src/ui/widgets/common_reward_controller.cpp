/*
 * Puts a list of rewards before the player and hands them out. Both createAndPopup overloads end
 * with an OwedReward that the popup takes together with its options, and Open then picks one of
 * two ways: it lays out the icons and collects at once, or it runs the usual reward popup with its
 * bar of counters. Open reads what the setup callback stored, so that callback must fill in the
 * popup first. Either way the last step is collect, which closes the popup through a callback.
 */
#include "ui/widgets/common_reward_controller.h"

#include <algorithm>

#include "engine/time/timers.h"
#include "foundation/util.h"
#include "foundation/view_extension_methods.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_grid.h"

void CommonRewardController::createAndPopup(const std::vector<Item>& items, std::function<void()> closeCallback,
                                            const std::string& reason, const std::string& param,
                                            const Options& options) {
  // A copy, because the loop below changes types in it, while the popup still gets the untouched
  // list to draw.
  std::vector<Item> granted = items;
  for (Item& item : granted) {
    // Shown only: somebody else has given it, or will. Coins always come with their flight.
    if (!options.addItem && item.itemType != ItemType::Coin) item.itemType = ItemType::None;
  }
  auto owed = std::make_shared<OwedReward>(std::move(granted), reason, param, options.resetNextTime);
  UIManager::Instance()->OpenPopup<CommonRewardController>([&](CommonRewardController& popup) {
    popup.take(owed, items);
    popup._options = options;
    popup.setCloseCallback(std::move(closeCallback));
  });
}

void CommonRewardController::createAndPopup(std::shared_ptr<OwedReward> owed, std::function<void()> closeCallback,
                                            const Options& options) {
  UIManager::Instance()->OpenPopup<CommonRewardController>([&](CommonRewardController& popup) {
    popup.take(owed);
    popup._options = options;
    popup.setCloseCallback(std::move(closeCallback));
  });
}

void CommonRewardController::Open() {
  titleLabel->object().setActive(!_options.title.empty());
  if (!_options.title.empty()) titleLabel->setText(_options.title);
  if (_options.autoClaim) {
    // This path goes round RewardPopup::Open, so it has to announce the popup, show it and fill
    // _rewardItems itself before collecting.
    logicCanCloseFlag = false;
    UIManager::Instance()->onOpenPopupUI();
    UIPopupBase::Show();
    _rewardItems = layOutRewards(*rewardNode, storeItems);
    tipsLabel->object().setActive(false);
    clickFlag = true;
    return onClickCollect();
  }
  RewardPopup::Open();
  coinController->hide();
  coinController->setItems(storeItems);
  showRewards(0.1);
  raiseTitle();
}

/// It stands clear of the first of many rows.
void CommonRewardController::raiseTitle() {
  constexpr float AboveIcons = 170;
  if (_rewardItems.empty()) return;
  // The first icon is in the top row. With rewardNode at 0 and that icon at 125, the title goes to
  // 295 at least; one that already stands at 320 stays there.
  const float highest = rewardNode->localPosition().y + _rewardItems[0]->object().localPosition().y;
  Object& title = titleLabel->object();
  ViewExtensionMethods::SetLocalPositionY(title, std::max(title.localPosition().y, highest + AboveIcons));
}

void CommonRewardController::ShowOver() {
  UIPopupBase::ShowOver();
  // A popup that is already closing must not bring up the counters or switch off the page behind
  // it.
  if (isClosing()) return;
  coinController->show();
  makeRoomForCounters();
  if (!_options.page || _options.page->isClosing()) return;
  _options.page->HideMask();
  _options.page->object().setActive(false);
}

void CommonRewardController::SetMask(const Ref<UIPopupMaskController>& mask) {
  maskController = mask;
  if (!mask) return;
  _options.autoClaim ? mask->ShowImmediately(0) : mask->Show(backAlpha, maskFadeDuration);
}

void CommonRewardController::collect() {
  Util::closeAnim(&tipsLabel->object());
  showRewardAnimOnHome(_rewardItems, [this] { Close(); }, _owed, false);
}
