/*
 * Shows the hunt's popups, the flying keys and the tip about double gains, with shared helpers
 * that draw a section's reward and progress alike in all of them. A static createAndPopup hands
 * the popup its data and close callback, and Open then draws from them. The start popup can pass
 * its callback on to the map, so whoever waits for it continues only after the map closes. The fly
 * item ends by destroying itself, which tells the bar that the keys have landed.
 */
#include "activities/collect/collect_popups.h"

#include "activities/activity_entrance.h"
#include "activities/activity_manager.h"
#include "activities/collect/collect_activity.h"
#include "assets/atlas_loader.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/util.h"
#include "foundation/view_extension_methods.h"
#include "ui/core/fly_effects.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

namespace {

std::shared_ptr<const Sprite> common(const std::string& name) {
  return AtlasLoader::Instance()->commonAtlas->find(name);
}
std::shared_ptr<const Sprite> targetIcon(const CollectActivity& activity) {
  return common(format("activity_target_{0}", activity.getCollectTarget()));
}

void showProgress(const CollectActivity& activity, Image& bar, Label& text) {
  // Keys beyond the section's maximum are not shown: 8 of 5 reads 5/5 with a full bar.
  const int max = activity.getCollectMax(), count = std::min(activity.getShownCount(), max);
  text.setText(format("{0}/{1}", count, max));
  bar.setFill(max > 0 ? float(count) / float(max) : 0);
}

}  // namespace

void showSectionReward(const std::vector<Item>& items, Image& picture, Label& count) {
  const bool isChest = items.size() > 1;
  // The label is hidden for a chest and for an empty list. With an empty list the picture stays as
  // it was.
  count.object().setActive(items.size() == 1);
  if (items.empty()) return;
  picture.setSprite(isChest ? common("reward_icon_treasurebox") : GameUtil::getItemSprite(items[0].itemType));
  if (!isChest) count.setText(GameUtil::getItemCountValue(items[0].itemType, items[0].itemCount, true));
}

bool explainSectionReward(const std::vector<Item>& items, glm::vec3 position) {
  // Only the first item is tested, and this comes before the chest test, so a list that starts
  // with a double reward opens that tip even if it holds several items.
  if (!items.empty() && items[0].itemType == ItemType::DoubleReward) {
    DoubleRewardInfoController::createAndPopup(position);
    return true;
  }
  if (items.size() > 1) RewardTipController::createAndPopup(items, position);
  return items.size() > 1;
}

// --- the hunt begins ---

void CollectActivityWinController::createAndPopup(CollectActivity& activity, std::function<void()> nextCallback) {
  // The lambda captures by reference, so it relies on being called before this function returns.
  UIManager::Instance()->OpenPopup<CollectActivityWinController>([&](CollectActivityWinController& popup) {
    popup._activity = &activity;
    // Read before the callback is moved away on the next line, after which it could no longer be
    // tested.
    popup._opensMap = bool(nextCallback);
    popup.setCloseCallback(std::move(nextCallback));
  });
}

void CollectActivityWinController::Open() {
  UIPopupBase::Open();
  CollectActivity& activity = *_activity;
  showLeftTime(*this, text_time, _activity);
  img_activity->setSprite(targetIcon(activity));
  showProgress(activity, *img_progress, *text_progress);
  text_content->setText(LocaleManager::LFormat("task_award_desc", activity.getCollectMax()));
  text_grand_gold->setText(Util::toThreeParts(activity.getLastItemGold()));
  if (const CollectItem* section = activity.getCurrentSectionItem())
    showSectionReward(section->items, *img_reward, *text_reward_count);
  // Only the first opening changes the status from 0 to 1 and saves; later ones just show the
  // popup.
  if (activity.getActivityData()->status != 0) return;
  activity.getActivityData()->status = 1;
  activity.saveToLocal();
}

/// From the home screen's queue it leads on to the map of islands, and the queue goes on after that.
void CollectActivityWinController::onClickPlay() {
  // A second tap during closing would find the callback already taken, and would open another map.
  if (isClosing()) return;
  if (_opensMap && _activity) {
    // Taken out before Close, so that closing this popup does not run it; the map runs it when it
    // is closed in turn. Opened from the map itself, the popup has no callback and play just
    // closes it.
    auto next = takeCloseCallback();
    CollectActivityDetailController::createAndPopup(*_activity, std::move(next));
  }
  Close();
}

// --- the map ---

void CollectActivityDetailController::createAndPopup(CollectActivity& activity, std::function<void()> closed) {
  UIManager::Instance()->OpenPopup<CollectActivityDetailController>([&](CollectActivityDetailController& popup) {
    popup._activity = &activity;
    popup.setCloseCallback(std::move(closed));
  });
}

void CollectActivityDetailController::Open() {
  UIPopupBase::Open();
  showLeftTime(*this, text_time, _activity);
  img_activity_icon->setSprite(targetIcon(*_activity));
  showProgress(*_activity, *img_activity_progress, *text_activity_progress);
  // Kept for onClickItem. Without a current section the list stays empty, and a tap then tells
  // nothing.
  if (const CollectItem* section = _activity->getCurrentSectionItem()) _items = section->items;
  showSectionReward(_items, *img_reward, *text_reward_count);
  showSections();
}

/// The grand prize is on top; the player begins where he stands, with the island before it in sight.
void CollectActivityDetailController::showSections() {
  auto island = ResManager::Instance()->LoadScenePrefab("Activity", "CollectActivityDetailCell");
  if (!island) return;
  constexpr float TopRoom = 70,  // for the grand prize below the header
      BottomRoom = 180;          // the list runs on below the page, to the edge of any screen
  Object& content = *scroll_items->content();
  const std::vector<CollectItem>& sections = _activity->getCollectItems();
  const int count = int(sections.size()), current = _activity->getRewardIndex();
  float height = 0;
  // The last section is placed first, at the top. With ten cells of height 200, section 9 has its
  // centre at -170 and section 0 at -1970.
  for (int i = count - 1; i >= 0; --i) {
    Object& cell = instantiate(*island, &content);
    height = cell.size().y;
    cell.setAnchoring(
        {{0.5f, 1}, {0.5f, 1}, {0.5f, 0.5f}, {0, -TopRoom - height * (float(count - 1 - i) + 0.5f)}, cell.size()});
    cell.get<CollectActivityDetailItem>()->init(i, sections[size_t(i)].items, current, count);
  }
  // The height must be set before room is worked out from it.
  content.setHeight(TopRoom + height * float(count) + BottomRoom);
  const float room = content.size().y - scroll_items->object().size().y;
  // Ten cells of 200 give a content height of 2250; in a view of 1000, room is 1250, and standing
  // at index 3 gives 200 * 2 / 1250 = 0.32. Indexes 0 and 1 give 0, and a list that fits the view
  // gives 1.
  scroll_items->setPosition(room > 0 ? std::clamp(height * float(current - 1) / room, 0.0f, 1.0f) : 1);
}

void CollectActivityDetailController::onClickItem() { explainSectionReward(_items, img_reward->object().position()); }

void CollectActivityDetailController::onClickInfo() {
  if (_activity) CollectActivityWinController::createAndPopup(*_activity, {});
}

// Expects a fresh cell: for odd indexes it negates the positions that the cell has, so a second
// call would put the parts back on the other side.
void CollectActivityDetailItem::init(int index, const std::vector<Item>& items, int curIndex, int count) {
  _items = items;
  const bool passed = index < curIndex, isCurrent = index == curIndex;
  text_level->setText(std::to_string(index + 1));
  showSectionReward(items, *img_reward, *text_count);
  if (items.size() > 1) {  // a chest has no count below it, and fills the bubble
    constexpr float Middle = 34, Size = 140;
    img_reward->setSprite(common("reward_icon_treasurebox_big"));
    img_reward->object().setSize({Size, Size});
    ViewExtensionMethods::SetLocalPositionY(img_reward->object(), Middle);
  }
  // Must follow showSectionReward, which turns the count on for a single item.
  if (passed) img_reward->object().setActive(false), text_count->object().setActive(false);
  trans_lock->setActive(index > curIndex);
  trans_complete->setActive(passed);
  trans_light->setActive(isCurrent);
  img_cur->object().setActive(isCurrent);
  img_dot->setSprite(common(passed ? "activity_point_finish" : "activity_point_not_finish"));
  img_line->setSprite(common(passed ? "activity_line" : "activity_line_dark"));
  // The last section has no next one to be joined to.
  img_line->object().setActive(index < count - 1);
  img_bubble->setSprite(common(passed      ? "activity_cell_finish"
                               : isCurrent ? "activity_cell_cur"
                                           : "activity_cell_not_finish"));
  if (index % 2 == 0) return;
  // Islands hang to the left and to the right in turn.
  img_bubble->object().setLocalScale({-1, 1, 1});
  // Only the bubble is flipped; the other parts are just moved to the opposite side.
  for (const Ref<Object>& part : {Ref(&img_bubble->object()), Ref(&img_reward->object()), Ref(&text_count->object()),
                                  Ref(&img_cur->object()), trans_lock, trans_light, trans_complete})
    ViewExtensionMethods::SetLocalPositionX(*part, -part->localPosition().x);
}

// --- full chests pay ---

void CollectActivityRewardController::createAndPopup(std::shared_ptr<OwedReward> owed, std::function<void()> closed) {
  // With nothing to show, or with such a popup already open, the reward is given without one, and
  // `closed` still runs so that the caller is not left waiting.
  if (owed->items().empty() || UIManager::Instance()->ExistsUI<CollectActivityRewardController>()) {
    owed->give();
    return closed ? closed() : void();
  }
  UIManager::Instance()->OpenPopup<CollectActivityRewardController>([&](CollectActivityRewardController& popup) {
    // From here the popup holds what is owed, and no give() is called in this function.
    popup.take(std::move(owed));
    popup.setCloseCallback(std::move(closed));
  });
}

void CollectActivityRewardController::Open() {
  RewardPopup::Open();
  Util::popupAnim(&tipsLabel->object());
  showRewards(0.5);
}

// --- keys on their way ---

Ref<CollectActivityFlyItem> CollectActivityFlyItem::createFlyItem(int collectCount, Object& parent) {
  auto keys = ResManager::Instance()->LoadScenePrefab("Activity", "FlyKeyItem");
  // Callers must be ready for an empty result when the prefab cannot be loaded.
  if (!keys) return nullptr;
  Object& instance = instantiate(*keys, &parent);
  instance.setPosition({0, 0, 0});
  auto* item = instance.get<CollectActivityFlyItem>();
  item->_collectCount = collectCount;
  item->collectLabel->setText(format("+{0}", collectCount));
  return item;
}

void CollectActivityFlyItem::showDouble(Sequence& flight, int doubleFactor) {
  Ref<Object> badge = &doubleIcon->object(), counter = &collectLabel->object();
  // The crest lies halfway between badge and label, raised by 100: from y -50 to y 50 it is at y
  // 100.
  const glm::vec3 to = counter->localPosition(), crest = (badge->localPosition() + to) * 0.5f + glm::vec3(0, 100, 0);
  flight
      .call([this, badge] {
        badge->setActive(true);
        doubleIcon->setAlpha(0);
      })
      .append(fade(doubleIcon, 1, 0.25))
      .wait(0.23)
      .append(moveAlong(badge, to, crest, crest, 0.23, true))
      .call([this, badge, doubleFactor] {
        badge->setActive(false);
        // The label changes as the badge reaches it: 5 keys with a factor of 2 turn from +5 into
        // +10.
        collectLabel->setText(format("+{0}", _collectCount * doubleFactor));
        collectLabel->setColour(Colour::fromText("#93ec39"));
        sparkleAt(collectLabel->object().position());
      })
      .wait(0.5);
}

void CollectActivityFlyItem::flyAnim(glm::vec3 endPos, int doubleFactor) {
  Ref<Object> keys = &object(), glow = &backAlpha->object();
  keys->setLocalScale(0);
  scale(glow, glow->localScale().x * 5, 0.3);
  Sequence flight = sequence(this);
  flight.append(scale(keys, 1.2f, 0.16)).append(scale(keys, 0.9f, 0.08)).append(scale(keys, 1, 0.15));
  // The steps are added to the same sequence, between the pop-in and the departure, so the keys
  // wait until the doubled number has been seen. They add 1.21 to the flight.
  if (doubleFactor > 1) showDouble(flight, doubleFactor);
  // The joined steps start together with the move, and the longest takes 0.7. With a factor of 1
  // the whole flight lasts 0.39 + 0.2 + 0.7 = 1.29, and then the object is destroyed.
  flight.wait(0.2)
      .append(moveAlong(keys, endPos, {-1.05f, -0.04f, 1}, {-1.58f, 0.71f, 1}, 0.6).ease(quartIn))
      .join(scale(keys, 0.6f, 0.7).ease(sineInOut))
      .join(scale(glow, glm::vec3(0, 0, 1), 0.35).ease(quartIn))
      .join(fade(collectLabel, 0, 0.35).ease(quartIn))
      .onComplete([keys] { destroy(keys); });
}

// --- what counts double ---

void DoubleRewardInfoController::createAndPopup(glm::vec3 position) {
  UIManager::Instance()->OpenTips<DoubleRewardInfoController>(
      [&](DoubleRewardInfoController& tip) { tip.fromPos = position; });
}

void DoubleRewardInfoController::Open() {
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  object().setPosition({fromPos.x, fromPos.y - 0.5f, 0});
  constexpr float HalfScreen = 384, HalfBubble = 200;
  // Near a screen edge the pivot shifts so that the bubble reaches inwards. A tap at 2 gives x
  // 200, and 200 + 200 passes 384, so side is 1 and the pivot 0.9; a tap at 0 keeps it at 0.5.
  const float x = fromPos.x * 100;
  const float side = x + HalfBubble >= HalfScreen ? 1 : x - HalfBubble <= -HalfScreen ? -1 : 0;
  rootNode->setPivot({0.5f + 0.4f * side, 1});
  ViewExtensionMethods::SetLocalPositionX(*arrow, 0);  // seen from the pivot, which stands on what was tapped
  if (side < 0) badge->setAnchoredPosition(badge->anchoredPosition() * glm::vec2(-1, 1));  // clear of the arrow

  const CollectActivity* hunt = CollectActivity::getActivity();
  if (hunt) collectImage->setSprite(targetIcon(*hunt));
  std::vector<Ref<Object>> shown;
  for (auto [icon, type] : {std::pair(collectNode, ActivityType::COLLECT),
                            {battlePassNode, ActivityType::BATTLE_PASS},
                            {templeRunNode, ActivityType::TEMPLE_RUN}}) {
    // An event that is not running has no activity object, and its icon is left out of the row.
    icon->setActive(ActivityManager::Instance().getActivityByType(type) != nullptr);
    if (icon->isActive()) shown.push_back(icon);
  }
  // Centres the row, 120 apart: two icons stand at -60 and 60, three at -120, 0 and 120. With none
  // the loop does not run.
  for (size_t i = 0; i < shown.size(); ++i)
    shown[i]->setLocalPosition({120 * (float(i) - float(shown.size() - 1) / 2), 0, 0});
}
