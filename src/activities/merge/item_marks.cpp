/*
 * Shows the signs that an item's state calls for, opens bubbles with a short bounce, and puts the
 * hint hand over an item until its animation reports the end.
 */
#include "activities/merge/item_marks.h"

#include "engine/time/tween.h"

// --- the signs on an item ---

void MergeLockedCreatorItem::created() { resetData(); }

void MergeLockedCreatorItem::resetData() {
  img_key_bar->object().setActive(false);
  img_crown->object().setActive(false);
  hideBubble();
}

void MergeLockedCreatorItem::refresh(const MergeOneItemVo& item, const MergeActivity& activity) {
  resetData();
  if (item.status != eMergeItemStatus::Free || item.type == eMergeItemType::Dig) return;
  const int highest = activity.board().getMaxLevelWithItemId(item.itemId);
  const bool isFull = highest > 1 && item.level() == highest;  // whoever has no other level needs no crown
  img_key_bar->object().setActive(waitsForKey(item));
  text_key_count->setText("0/1");
  img_crown->object().setActive(!waitsForKey(item) && (item.type == eMergeItemType::LockedCreator || isFull));
}

void MergeLockedCreatorItem::switchBubbleDisplay(const MergeOneItemVo& item, const MergeActivity& activity,
                                                 bool inFirstColumn) {
  // A generator at its top level gets no bubble, since no key can raise it any more.
  if (!waitsForKey(item) || item.level() == activity.board().getMaxLevelWithItemId(item.itemId)) return;
  node_key_bubble->isActive() ? hideBubble() : openBubble(node_key_bubble, inFirstColumn);
}

void openBubble(const Ref<Object>& bubble, bool mirrored) {
  const float side = mirrored ? -1 : 1;
  // A mirrored bubble ends at x scale -1. Its content takes the same sign, so the two flips cancel
  // and the text stays readable; `abs` keeps a second opening from turning it back.
  if (Object* content = bubble->child(0)) {
    const glm::vec3 size = content->localScale();
    content->setLocalScale({side * std::abs(size.x), size.y, size.z});
  }
  killTweens(bubble);
  bubble->setActive(true);
  bubble->setLocalScale(0);
  scale(bubble, glm::vec3(side, 1, 1), 0.3).ease(backOut);
}

// --- the hand ---

void MergeItemHand::PlayHandAnim(glm::vec3 place, std::function<void()> ended) {
  object().setActive(true);
  object().setPosition(place);
  object().setLastSibling();
  _completeCallback = std::move(ended);
}

void MergeItemHand::OnHandAnimComplete() {
  if (!object().isActive()) return;
  object().setActive(false);
  // The member is emptied before the call, so `ended` may start the hand again without its new
  // callback being wiped.
  if (auto ended = std::exchange(_completeCallback, nullptr)) ended();
}
