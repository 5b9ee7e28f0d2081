/*
 * Shows rewards or a sentence in a bubble at a point, and lets claimed rewards rise and fade. Both
 * bubbles take their content in the callback given to `OpenTips`, and their `Open` lays it out
 * from there. The pivot of a bubble's root stands on the point, and the arrows are moved onto the
 * pivot, so shifting the pivot moves the bubble sideways while the arrow stays where it was. The
 * rising rewards all go through `riseAndFade`.
 */
#include "activities/event_tips.h"

#include "assets/game_util.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/view_extension_methods.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_items.h"
#include "ui/widgets/tips.h"

namespace {
constexpr float HalfScreen = Canvas::Width / 2;
}

// --- rewards in a bubble ---

void BattlePassRewardTipController::createAndPopup(const std::vector<Item>& items, glm::vec3 position,
                                                   bool forceShowUp) {
  UIManager::Instance()->OpenTips<BattlePassRewardTipController>([&](BattlePassRewardTipController& tip) {
    tip._rewardItems = items, tip.fromPos = position, tip._forceShowUp = forceShowUp;
  });
}

void BattlePassRewardTipController::Open() {
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  const glm::vec2 size = layItems();
  // World units times 100 give the canvas units in which `size` and `HalfScreen` are measured.
  const float x = fromPos.x * 100;
  const int side = x + size.x / 2 >= HalfScreen ? 1 : x - size.x / 2 <= -HalfScreen ? -1 : 0;
  const BubblePlace place = placeBubble(fromPos, size.y, _forceShowUp);
  // A bubble that would cross the right edge gets pivot 0.7: at a width of 500 it reaches 350 to
  // the left and 150 to the right, instead of 250 each way. At the left edge it is 0.3, the other
  // way round.
  rootNode->setPivot({0.5f + 0.2f * float(side), place.isAbove ? 0.0f : 1.0f});
  for (const Ref<Object>& tip : {arrow, arrow2})  // seen from the pivot, which stands on what was tapped
    ViewExtensionMethods::SetLocalPositionX(*tip, 0);
  arrow->setActive(!place.isAbove);
  arrow2->setActive(place.isAbove);
  object().setPosition(place.edge);
}

/// Up to four in a row, and two rows at most. The size of the bubble around them.
glm::vec2 BattlePassRewardTipController::layItems() {
  constexpr float Width = 120, Height = 140;
  // Five items stand as three and two, six as four and two. Of nine only eight are shown, and an
  // empty list still gets a bubble one item wide.
  const int count = int(_rewardItems.size()), inRow = count <= 4 ? std::max(count, 1) : count == 5 ? 3 : 4;
  const int rows = count <= 4 ? 1 : 2, shown = std::min(count, rows * inRow);
  for (int i = 0; i < shown; ++i) {
    // `here` counts the items of this row alone, which centres a shorter one: with five items the
    // second row has two, at x -60 and 60, and y -70.
    const int row = i / inRow, here = std::min(inRow, shown - row * inRow);
    auto reward = RewardItemController::createRewardItem(*rewardNode, _rewardItems[size_t(i)]);
    if (!reward) continue;
    reward->object().setLocalPosition(
        {(float(i % inRow) - float(here) / 2 + 0.5f) * Width, Height * (float(rows - 1) / 2 - float(row)), 0});
  }
  // The items hang below `rewardNode`, so its scale counts for the width: four in a row at scale 1
  // make 500.
  const glm::vec2 size{rewardNode->localScale().x * float(inRow) * Width + 20, rows == 1 ? 130 : 250};
  rootNode->setSize(size);
  return size;
}

// --- a sentence in a bubble ---

void BattlePassTextTipController::createAndPopup(glm::vec3 position, const std::string& text, const Look& look) {
  // While one bubble is open a further sentence is dropped; the open one keeps its text and place.
  if (UIManager::Instance()->ExistsUI<BattlePassTextTipController>()) return;
  UIManager::Instance()->OpenTips<BattlePassTextTipController>(
      [&](BattlePassTextTipController& tip) { tip.fromPos = position, tip._text = text, tip._look = look; });
}

void BattlePassTextTipController::Open() {
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  if (_look.closeTime > 0.5f) after(this, _look.closeTime, [this] { Close(); });
  contentLabel->setText(_text);
  arrow->setActive(!_look.above);
  arrow2->setActive(_look.above);
  // Right of the centre four fifths of the bubble lie to the left of its arrow, elsewhere four
  // fifths to the right, so that it grows towards the middle of the screen.
  const float pivot = _look.centred ? 0.5f : fromPos.x > 0 ? 0.8f : 0.2f;
  rootNode->setPivot({pivot, _look.above ? 0.0f : 1.0f});
  for (const Ref<Object>& tip : {arrow, arrow2}) ViewExtensionMethods::SetLocalPositionX(*tip, 0);
  object().setPosition({fromPos.x, fromPos.y + _look.heightOffset, 1});
}

// --- what was claimed ---

void riseAndFade(Object& object, const Ref<CanvasGroup>& root, glm::vec3 position, double delay, float size) {
  object.setPosition(position + glm::vec3(0, 0.7f, 0));
  // Scale 0 keeps it unseen during the delay.
  object.setLocalScale(0);
  // Counted from the end of the delay, it grows until 0.25 s, rises from there until 0.75 s and
  // fades from 0.55 s on. Fade and rise thus end together, and a change to one length needs the
  // other adjusted.
  sequence(&object)
      .wait(delay)
      .call([] { AudioManager::Instance().playEffectSound(AudioNames::PASS_REWARD_COLLECT); })
      .append(scale(&object, size, 0.25))
      .append(moveLocalY(&object, 150, 0.5).relative())
      .insert(delay + 0.55, fadeGroup(root, 0, 0.2).ease(linear))
      .onComplete([ended = Ref(&object)] { destroy(ended); });
}

void BattlePassRewardAnim::createRewardAnim(const Item& item, Object& parent, glm::vec3 position, double delay,
                                            float size) {
  auto reward = ResManager::Instance()->LoadScenePrefab("PassActivity", "RewardAnim");
  if (!reward) return;
  Object& instance = instantiate(*reward, &parent);
  auto* anim = instance.get<BattlePassRewardAnim>();
  anim->rewardImage->setSprite(GameUtil::getItemSprite(item.itemType, "", item.itemId));
  anim->rewardLabel->setText(GameUtil::getItemCountValue(item.itemType, item.itemCount));
  riseAndFade(instance, anim->root, position, delay, size);
}
