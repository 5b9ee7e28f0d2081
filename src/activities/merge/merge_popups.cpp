/*
 * Opens the popups of a merge event and carries out their buttons: showing a newly reached item,
 * paying out what is left at the end, and going on to the next stage. The static creators register
 * the template path first, as it differs from event to event, then open the popup and hand it its
 * data and close callback. Open and the click handlers work on that data. The small piece view at
 * the end is no popup but a part to be placed in others.
 */
#include "activities/merge/merge_popups.h"

#include "activities/event_tips.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "engine/canvas/layout.h"
#include "engine/time/timers.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "ui/core/ui_manager.h"

// --- a new highest level ---

void MergeGetNewItemController::createAndPopup(const std::string& path, const std::shared_ptr<const Sprite>& sprite,
                                               std::function<void()> callback) {
  UIPathHelper::setUIPath("MergeGetNewItemController", path);
  // The setup captures the parameters by reference, so it has to run before this function returns.
  UIManager::Instance()->OpenPopup<MergeGetNewItemController>([&](MergeGetNewItemController& popup) {
    popup._sprite = sprite;
    popup.setCloseCallback(std::move(callback));
  });
}

void MergeGetNewItemController::Open() {
  constexpr double UntilItIsSeen = 0.5;
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  itemImage->setSprite(_sprite);
  Ref<Object> item = &itemImage->object();
  // Hidden before the sequence starts, or the item would stand there at full size during the first
  // 0.15 seconds.
  item->setLocalScale(0);
  sequence(this).wait(0.15).append(scale(item, 1, 0.45).ease(backOut));
  // Clicks count from half a second on, shortly before the item is fully grown at 0.15 + 0.45 =
  // 0.6. Unscaled, so that a slowed game clock doesn't hold the player here.
  after(this, UntilItIsSeen, [this] { clickFlag = true; }).unscaled();
}

void MergeGetNewItemController::onClickCollect() {
  if (clickFlag) Close();
}

// --- what is left of an event ---

void MergeUnClaimedRewardController::createAndPopup(MergeActivity& activity, std::function<void()> callback) {
  UIPathHelper::setUIPath("MergeUnClaimedRewardController",
                          "UI/" + activity.getActivityRootPath() + "/MergeUnClaimedPop");
  UIManager::Instance()->OpenPopup<MergeUnClaimedRewardController>([&](MergeUnClaimedRewardController& popup) {
    popup._activity = &activity;
    popup.setCloseCallback(std::move(callback));
  });
}

void MergeUnClaimedRewardController::Open() {
  constexpr int Columns = 3, RowHeight = 195, Margin = 40, MostRows = 2;
  logicCanCloseFlag = false;  // what is left is taken, not waved away
  UIPopupBase::Open();
  for (const Item& item : _activity->getUnClaimReward()) {
    auto cell = RewardItemController::createRewardItem(*scrollView->content(), item, rewardItemPrefab, "", false);
    if (!cell) continue;
    if (item.itemType == ItemType::MergePiece) cell->rewardImage->setSprite(_activity->getMergeIcon(item.itemId));
    cell->button->setInteractable(true);
    cell->object().get<Image>()->takesHits = true;
    // The cell still shows the piece, but its tip already names the coins that will be paid.
    cell->clickAction = [cell, goods = goodsFor(item)] {
      BattlePassRewardTipController::createAndPopup({goods}, cell->object().toWorld({0, 60, 0}), true);
    };
    _rewardItems.push_back(cell);
  }
  // Rounded up to whole rows: 4 rewards give (4 + 2) / 3 = 2.
  const int count = int(_rewardItems.size()), rows = (count + Columns - 1) / Columns;
  const float size = count == 1 ? 1.5f : count == 2 ? 1.3f : 1;  // one or two fill the field, too
  scrollView->content()->setHeight(float(rows * RowHeight + Margin));
  scrollView->content()->setLocalScale(size);
  // The height that two full rows would need and these don't. One reward at 1.5 leaves (2 - 1.5) *
  // 195 = 97.5; from two full rows on it is 0 and the list scrolls.
  const float spare = std::max(0.0f, (float(MostRows) - float(rows) * size) * RowHeight);
  rootNode->setHeight(rootNode->size().y - spare);
  rootNode->setAnchoredPosition(rootNode->anchoredPosition() + glm::vec2(0, spare / 2));
  Object& page = *rootNode->parent();
  // The parent goes down by as much as rootNode went up, so the shifts cancel for rootNode and
  // move the rest of the page.
  page.setAnchoredPosition(page.anchoredPosition() - glm::vec2(0, spare / 2));
  scrollView->setPosition(1);
}

/// Pieces are of no use any more: they are paid in coins.
Item MergeUnClaimedRewardController::goodsFor(const Item& item) const {
  return item.itemType == ItemType::MergePiece ? Item(ItemType::Coin, _activity->coinsFor(item)) : item;
}

void MergeUnClaimedRewardController::onClickCollect() {
  if (std::exchange(onceFlag, true) || !_activity) return;
  std::vector<Item> owed;
  for (const Ref<RewardItemController>& cell : _rewardItems) {
    // The cell is changed first and then read, so what flies home is what is paid. It needs the
    // activity's coin price, so it comes before the activity is finished.
    cell->changeItem(goodsFor(cell->getItem()));
    owed.push_back(cell->getItem());
  }
  auto reward = std::make_shared<OwedReward>(std::move(owed), _activity->getActivityName(), "unClaimed", true);
  _activity->finishActivity();  // in the same breath: it is never paid twice
  Object& field = scrollView->object();
  const glm::vec2 size = field.size();
  field.setParent(&object());
  field.setSize(size);  // or it would grow with its new parent, and the rewards leap
  // Rewards on their way home would be cut off at the edge of the field.
  if (auto* mask = field.get<RectangleMask>()) mask->setEnabled(false);
  Util::closeAnim(rootNode);
  for (const char* behind : {"rays", "page/hero"}) {
    if (Object* part = object().find(behind)) fade(part->get<Image>(), 0, 0.2);
  }
  showRewardAnimOnHome(
      _rewardItems,
      [self = Ref(this)] {
        if (self) self->Close();
      },
      reward, true);
}

// --- on to the next board ---

void MergeNextStagePopup::CreateAndPopup(std::function<void()> next) {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  if (!event) {
    // Without an event there is nothing to ask, but whatever waits for the popup must still go on.
    if (next) next();
    return;
  }
  UIPathHelper::setUIPath("MergeNextStagePopup", "UI/" + event->getActivityRootPath() + "/MergeNextStagePopup");
  UIManager::Instance()->OpenPopup<MergeNextStagePopup>(
      [&](MergeNextStagePopup& popup) { popup.setCloseCallback(std::move(next)); });
}

void MergeNextStagePopup::onClickNextStage() {
  // A second tap while the popup closes would skip a stage.
  if (isClosing()) return;
  Close();
  if (Ref<MergeActivity> event = MergeActivity::getActivity()) event->NextStage();
}

// --- pieces in other popups ---

Ref<MergeRetrieveItem> MergeRetrieveItem::createOneItem(MergeActivity& activity, int itemId, int count,
                                                        Object& parent) {
  // Gives null if the prefab can't be loaded, so callers have to check.
  auto piece = ResManager::Instance()->LoadScenePrefab("Common", "MergeCollectItem");
  if (!piece) return nullptr;
  auto* view = instantiate(*piece, &parent).get<MergeRetrieveItem>();
  view->mergeIcon->setSprite(activity.getMergeIcon(itemId, true));
  view->countLabel->setText(format("x{0}", count));
  return view;
}
