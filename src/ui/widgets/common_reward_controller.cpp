#include "ui/widgets/common_reward_controller.h"

#include "engine/time/timers.h"
#include "foundation/util.h"
#include "ui/core/ui_manager.h"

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

/// Few rewards stand large in a row, many small in rows of four.
void CommonRewardController::refreshUI() {
  struct Grid {
    int upTo, column, row, width, height;
    float scale;
  };
  int count = int(storeItems.size());
  const Grid grids[] = {{1, 1, 1, itemWidth, itemHeight, 1},
                        {3, count, 1, itemWidth, itemHeight, 0.83f},
                        {4, 2, 2, 240, 250, 0.83f},
                        {6, 3, 2, 204, 250, 0.77f},
                        {INT_MAX, 4, (count + 3) / 4, 180, 240, 0.72f}};
  const Grid& grid = *std::ranges::find_if(grids, [&](const Grid& one) { return count <= one.upTo; });
  column = grid.column;
  row = grid.row;
  for (int i = 0; i < count; ++i) {
    int line = i / column, inLine = std::min(column, count - line * column);
    auto reward = RewardItemController::createRewardItem(*contentNode, storeItems[size_t(i)], "_big", true);
    if (!reward) continue;
    reward->object().setLocalPosition({(float(i % column) - float(inLine) / 2 + 0.5f) * float(grid.width),
                                       (float(row) / 2 - 0.5f - float(line)) * float(grid.height), 0});
    reward->object().setLocalScale(grid.scale);
    if (!_options.autoClaim) appear(reward->object(), 0.1 + 0.2 * i / count);
    _rewardItems.push_back(reward);
  }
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
