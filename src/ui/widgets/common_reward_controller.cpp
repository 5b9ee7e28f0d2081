#include "ui/widgets/common_reward_controller.h"

#include "engine/time/timers.h"
#include "foundation/util.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_grid.h"

void CommonRewardController::createAndPopup(const std::vector<Item>& items, std::function<void()> closeCallback,
                                            const std::string& reason, const std::string& param,
                                            const Options& options) {
  std::vector<Item> granted = items;
  for (Item& item : granted) {
    // Shown only: somebody else has given it, or will. Coins always come with their flight.
    if (!options.addItem && item.itemType != ItemType::Coin) item.itemType = ItemType::None;
  }
  auto owed = std::make_shared<OwedReward>(std::move(granted), reason, param, options.resetNextTime);
  UIManager::Instance()->OpenPopup<CommonRewardController>([&](CommonRewardController& popup) {
    popup.storeItems = items;
    popup._owed = owed;
    popup._options = options;
    popup.setCloseCallback(std::move(closeCallback));
  });
}

void CommonRewardController::createAndPopup(std::shared_ptr<OwedReward> owed, std::function<void()> closeCallback,
                                            const Options& options) {
  UIManager::Instance()->OpenPopup<CommonRewardController>([&](CommonRewardController& popup) {
    popup.storeItems = owed->items();
    popup._owed = owed;
    popup._options = options;
    popup.setCloseCallback(std::move(closeCallback));
  });
}

void CommonRewardController::Open() {
  logicCanCloseFlag = false;
  titleLabel->object().setActive(!_options.title.empty());
  if (!_options.title.empty()) titleLabel->setText(_options.title);
  if (_options.autoClaim) {
    UIManager::Instance()->onOpenPopupUI();
    UIPopupBase::Show();
    refreshUI();
    tipsLabel->object().setActive(false);
    clickFlag = true;
    return onClickCollect();
  }
  UIPopupBase::Open();
  coinController->hide();
  coinController->setItems(storeItems);
  refreshUI();
}

void CommonRewardController::ShowOver() {
  UIPopupBase::ShowOver();
  if (!isClosing()) coinController->show();
}

void CommonRewardController::SetMask(const Ref<UIPopupMaskController>& mask) {
  maskController = mask;
  if (!mask) return;
  _options.autoClaim ? mask->ShowImmediately(0) : mask->Show(backAlpha, maskFadeDuration);
}

namespace {

/// Pops up to its own size; all have, by the time that a tap may collect them.
void appear(Object& icon, double delay) {
  float size = icon.localScale().x;
  icon.setLocalScale(0);
  sequence(&icon).wait(delay).append(scale(&icon, 1.18f * size, 0.12)).append(scale(&icon, size, 0.08));
}

}  // namespace

void CommonRewardController::refreshUI() {
  _rewardItems = layOutRewards(*contentNode, storeItems, itemWidth, itemHeight);
  for (size_t i = 0; i < _rewardItems.size() && !_options.autoClaim; ++i)
    appear(_rewardItems[i]->object(), 0.1 + 0.2 * double(i) / double(_rewardItems.size()));
  after(this, 0.5, [this] { clickFlag = true; });
}

void CommonRewardController::onClickCollect() {
  if (!clickFlag || std::exchange(onceFlag, true)) return;
  collect();
}

void CommonRewardController::collect() {
  Util::closeAnim(&tipsLabel->object());
  showRewardAnimOnHome(_rewardItems, [this] { Close(); }, _owed, coinController->energyNode, false);
}

void CommonRewardController::Close() {
  coinController->hide();
  UIPopupBase::Close();
}
