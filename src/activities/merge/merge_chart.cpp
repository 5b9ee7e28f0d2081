/*
 * Shows a merge event's album as a scrolling list of pages and pays what the player has earned in
 * it. The controller builds one row per page, and each row builds its piece tiles and reward
 * icons. A tap travels from the tile to its row, which starts the coin flight and records the
 * claim in the model; the flight's callback then returns to the controller, which recounts,
 * scrolls on and looks for a full page to pay. The activity's model holds what is claimed, so the
 * widgets read their state from there, and the activity must be set before the popup opens.
 */
#include "activities/merge/merge_chart.h"

#include "assets/locale_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/util.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/looping_anims.h"
#include "ui/widgets/reward_items.h"

// --- one piece ---

void MergeChartCellItem::init(MergeChartCell& row, int itemId) {
  _controller = &row;
  _mergeId = itemId;
  auto picture = row.activity().getMergeIcon(itemId);
  mergeItemImage->setSprite(picture);
  shadow->setSprite(picture);
  refreshUI();
}

void MergeChartCellItem::refreshUI() {
  const MergeActivity& activity = _controller->activity();
  const bool isFound = activity.board().IsUnlockItemId(_mergeId);
  // A found piece counts as a reward until the model lists it as claimed for this page, so claims
  // are kept per page and piece.
  _hasReward = isFound && !activity.model->isChartItemClaimed(_controller->page().id, _mergeId);
  unknown->setActive(!isFound);
  known->setActive(isFound);
  golden->setActive(_hasReward);
  coin->setActive(_hasReward);
  collectButton->setInteractable(_hasReward);
}

void MergeChartCellItem::onClick() {
  // The exchange clears the flag on the first tap, so a second one returns here and cannot claim
  // the piece twice. It also makes hasUnclaimedReward skip this tile before the scroll that
  // follows the coin flight.
  if (!std::exchange(_hasReward, false)) return;
  collectButton->setInteractable(false);
  _controller->onClaimPiece(_mergeId, object().position());
  fadeGroup(&golden->add<CanvasGroup>(), 0, 0.3);
  coin->get<QuickBreathAnim>()->stopAnim();
  scale(coin, 0, 0.2).ease(backIn);
}

// --- a page ---

float MergeChartCell::init(const MergeActivityChartData& page, MergeActivity& activity, std::function<void()> taken) {
  constexpr int Columns = 5;
  constexpr float TileWidth = 126, LineHeight = 118, HeadHeight = 111;
  _chartData = &page, _mergeActivity = &activity, _taken = std::move(taken);
  // Rounds up to whole lines: 12 pieces give (12 + 4) / 5 = 3 lines and a height of 3 * 118 + 111
  // = 465.
  const int lines = (int(page.items.size()) + Columns - 1) / Columns;
  const float height = LineHeight * float(lines) + HeadHeight;
  object().setHeight(height);
  titleLabel->setText(LocaleManager::L(page.title));
  for (size_t i = 0; i < page.items.size(); ++i) {
    Object& tile = instantiate(*itemPrefab, &*contentNode);
    // Columns are centred on the content node, with x from -252 to 252; piece 7 lands in column 2
    // of the second line, at x 0 and y -118.
    tile.setLocalPosition(
        {TileWidth * float(int(i) % Columns - Columns / 2), -LineHeight * float(int(i) / Columns), 0});
    _items.push_back(tile.get<MergeChartCellItem>());
    _items.back()->init(*this, page.items[i]);
  }
  for (const Item& reward : page.rewards) {
    constexpr float Distance = 104, Size = 0.74f;
    auto icon = RewardItemController::createRewardItem(*rewardNode, reward);
    if (!icon) continue;
    icon->object().setLocalScale(Size);
    // The offset counts icons already placed, not rewards, so one without an icon leaves no gap in
    // the row that grows to the left.
    icon->object().setLocalPosition({-Distance * float(_rewardItems.size()), 0, 0});
    _rewardItems.push_back(&icon->object());
  }
  // Has to come after the icons exist: the paid mark is set once, and an earlier call would use up
  // that one chance on an empty list.
  refreshCellReward();
  return height;
}

bool MergeChartCell::hasUnclaimedReward() const { return std::ranges::any_of(_items, &MergeChartCellItem::hasReward); }

void MergeChartCell::onClaimPiece(int itemId, glm::vec3 place) {
  const std::string event = std::to_string(_mergeActivity->getActivityId());
  const std::vector<Item>& price = _mergeActivity->config().list_reward;
  const int coins = price.empty() ? 0 : price.front().itemCount;
  // The callback holds a checked reference because the row may be gone when it runs. The claim
  // below does not wait for it, so closing the album during the flight does not lose the record.
  auto flight = EffectManager::Instance()->coinFlyEffect2(
      coins, 0,
      [self = Ref(this)] {
        if (self) self->_taken();
      },
      "merge_tujian", event);
  if (flight) flight->object().setPosition(place);
  _mergeActivity->model->cliamChartItem(_chartData->id, itemId);
}

void MergeChartCell::refreshCellReward() {
  constexpr float Paid = 155.0f / 255;
  if (_isMarkedPaid || !_mergeActivity->model->chartRewardsClaim.Contains(_chartData->id)) return;
  _isMarkedPaid = true;
  for (const Ref<Object>& icon : _rewardItems) {
    icon->add<CanvasGroup>().alpha = Paid;
    // The mark hangs beside the icon under the same parent, so it takes on neither the icon's
    // dimming nor its reduced scale.
    Object& mark = instantiate(*itemCompletePrefab, icon->parent());
    mark.setLocalPosition(icon->localPosition() + glm::vec3(26, 26, 0));
  }
}

// --- the album ---

void MergeChartController::createAndPop(MergeActivity& activity, std::function<void()> callback) {
  UIPathHelper::setUIPath("MergeChartController", "UI/" + activity.getActivityRootPath() + "/MergeChart");
  UIManager::Instance()->OpenPopup<MergeChartController>([&](MergeChartController& album) {
    album._mergeActivity = &activity;
    album.setCloseCallback(std::move(callback));
  });
}

void MergeChartController::Open() {
  UIPopupBase::Open();
  coinController = CoinController::CreateCoinController(object());
  coinController->showEnergyRoot(false);
  titleLabel->setText(LocaleManager::L(_mergeActivity->config().title_key));
  refreshUI();
  // Catches pages that were already full but unpaid when the album opened. It needs the rows and
  // the claim count that refreshUI has just produced.
  after(this, 0.1, [this] { checkNextChartItem(); });
}

void MergeChartController::ShowOver() {
  UIPopupBase::ShowOver();
  if (!isClosing()) scrollToReward();
}

void MergeChartController::onClose() {
  coinController->hide();
  Close();
}

void MergeChartController::refreshUI() {
  constexpr float Gap = 20;
  const auto& pages = _mergeActivity->config().chartCfg;
  float height = Gap;
  // Stops one short of the end because the last entry is the prize for the whole album and gets no
  // row. With a first page 465 high, the rows start at y -20 and -505.
  for (size_t i = 0; i + 1 < pages.size(); ++i) {
    Object& row = instantiate(*cellPrefab, scrollView->content().get());
    row.setLocalPosition({0, -height, 0});
    _cells.push_back(row.get<MergeChartCell>());
    _totalRewards += int(pages[i].items.size());
    height += Gap + _cells.back()->init(pages[i], *_mergeActivity, [self = Ref(this)] {
      if (!self) return;
      // The recount must precede checkNextChartItem, which compares _totalClaim with _totalRewards
      // to decide on the album's prize.
      self->refreshProgress();
      self->scrollToReward();
      self->checkNextChartItem();
    });
  }
  if (!pages.empty() && !pages.back().rewards.empty())
    finalCoinLabel->setText(Util::toThreeParts(pages.back().rewards.front().itemCount));
  scrollView->content()->setHeight(height);
  scrollView->setPosition(1);
  refreshProgress();
}

void MergeChartController::refreshProgress() {
  _totalClaim = 0;
  for (const Ref<MergeChartCell>& cell : _cells)
    _totalClaim += _mergeActivity->model->getChartItem(cell->page().id).Count();
  // The divisor is at least 1, so an album without pieces shows an empty bar instead of dividing
  // by zero.
  fill(progressImage, float(_totalClaim) / float(std::max(_totalRewards, 1)), 0.3);
  progressLabel->setText(format("{0}/{1}", _totalClaim, _totalRewards));
  const bool isTaken = _mergeActivity->model->chartRewardsClaim.Contains(_mergeActivity->config().chartCfg.back().id);
  prize->setActive(!isTaken);
  taken->setActive(isTaken);
}

void MergeChartController::scrollToReward() {
  const auto next = std::ranges::find_if(_cells, &MergeChartCell::hasUnclaimedReward);
  const int index = int(next - _cells.begin());
  // The first page needs no scrolling. The exchange comes last in the chain, so the index is
  // remembered only for a later page, and a further claim on that same page does not move the list
  // again.
  if (next == _cells.end() || index == 0 || std::exchange(_rewardIndex, index) == index) return;
  const float room = scrollView->room(), top = -(*next)->object().localPosition().y;
  // Position 1 is the top and 0 the bottom: a row 505 down with 1010 of room gives 0.5. Rows
  // deeper than the room are held at 0.
  if (room > 0) scrollTo(scrollView, 1 - std::min(top / room, 1.0f), 0.5);
}

void MergeChartController::checkNextChartItem() {
  // One payment runs at a time; pay's callback clears the flag and calls this again, so several
  // full pages are paid in page order and the album's prize after them.
  if (isClosing() || _isPaying) return;
  MergeActivityModel& model = *_mergeActivity->model;
  for (const Ref<MergeChartCell>& cell : _cells) {
    const MergeActivityChartData& page = cell->page();
    const bool isFull = model.getChartItem(page.id).Count() >= int(page.items.size());
    if (isFull && !model.chartRewardsClaim.Contains(page.id)) return pay(page, "merge_tujian_max_level");
  }
  const MergeActivityChartData& last = _mergeActivity->config().chartCfg.back();
  if (_totalClaim >= _totalRewards && !model.chartRewardsClaim.Contains(last.id))
    pay(last, "merge_tujian_all_max_level");
}

void MergeChartController::pay(const MergeActivityChartData& page, const char* reason) {
  _isPaying = true;
  CommonRewardController::createAndPopup(
      page.rewards,
      [self = Ref(this)] {
        if (!self) return;
        self->_isPaying = false;
        // All rows are asked, but only a newly paid one changes, since each remembers that it is
        // marked.
        for (const Ref<MergeChartCell>& cell : self->_cells) cell->refreshCellReward();
        self->refreshProgress();
        self->checkNextChartItem();
      },
      reason, std::to_string(_mergeActivity->getActivityId()));
  _mergeActivity->model->chartRewardsClaim.Add(page.id);  // from now on it is owed
}
