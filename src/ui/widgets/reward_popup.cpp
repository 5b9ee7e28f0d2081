/*
 * Hands over a list of rewards in one pass: take() stores them, showRewards() lays out the icons,
 * and the first tap that counts runs collect(), which clears the stage, makes sure there are
 * counters and sends the icons off, with Close() as the last step. take() has to come before
 * showRewards(), because the grid is built from storeItems.
 */
#include "ui/widgets/reward_popup.h"

#include <cmath>

#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "ui/core/home_landings.h"

void RewardPopup::take(std::shared_ptr<OwedReward> owed, std::vector<Item> shown) {
  _owed = std::move(owed);
  storeItems = std::move(shown);
}

void RewardPopup::Open() {
  if (!object().find("close")) addScreenButton(object()).onClick.add([self = Ref(this)] { self->onClickCollect(); });
  logicCanCloseFlag = false;  // what is won is taken, not waved away
  UIPopupBase::Open();
}

void RewardPopup::showRewards(double firstAfter) {
  _rewardItems = layOutRewards(*rewardNode, storeItems);
  for (size_t i = 0; i < _rewardItems.size(); ++i) {
    Ref<Object> icon = &_rewardItems[i]->object();
    // The size given by the layout is read before the icon is set to zero, as it is the size to
    // grow back to.
    float size = icon->localScale().x;
    icon->setLocalScale(0);
    // Four icons start 0, 0.05, 0.1 and 0.15 seconds after `firstAfter`. The last start is always
    // below 0.2 and a pop takes 0.2, so all stand still before taps count at 0.4.
    sequence(icon)
        .wait(firstAfter + 0.2 * double(i) / double(_rewardItems.size()))
        .append(scale(icon, 1.18f * size, 0.12))
        .append(scale(icon, size, 0.08));
  }
  after(this, firstAfter + 0.4, [this] { clickFlag = true; });
}

void RewardPopup::onClickCollect() {
  // A tap that comes too early stops at clickFlag and leaves onceFlag unused, so a later one still
  // collects, but just once.
  if (clickFlag && !std::exchange(onceFlag, true)) collect();
}

void RewardPopup::collect() {
  // This fades the children present now, so it runs before bringCounters() adds anything.
  leaveStage();
  const bool seesCounters = leavesInSight(homeLandings.coins);
  if (!seesCounters) bringCounters();
  showRewardAnimOnHome(_rewardItems, [this] { Close(); }, _owed, seesCounters);
}

/// They go with the popup, which waits for them.
void RewardPopup::bringCounters() {
  if (maskController) maskController->SetTransparent();
  coinController = CoinController::CreateCoinController(object());
  if (!coinController) return;
  coinController->setItems(storeItems);
  makeRoomForCounters();
}

/// Where the page behind has its title at their height, they take its place.
void RewardPopup::makeRoomForCounters() {
  constexpr float SameHeight = 0.8f;
  const Ref<Object> title = titleBehind();
  if (title && std::abs(title->position().y - coinController->coinRoot->position().y) < SameHeight)
    coinController->standInFor(title);
}

void RewardPopup::Close() {
  if (coinController) coinController->hide();
  UIPopupBase::Close();
}

/// Fades what lies in `around`, but not what is to stay.
static void fadeAllBut(const Ref<Object>& kept, const Object& around) {
  for (Object* part : around.children()) {
    // A branch that holds `kept` is entered instead of faded, since a group's alpha would dim
    // `kept` too. Without `kept`, all children fade.
    if (kept && kept != part && kept->isBelow(*part)) fadeAllBut(kept, *part);
    if (kept && kept->isBelow(*part)) continue;
    CanvasGroup* group = part->get<CanvasGroup>();
    fadeGroup(group ? group : &part->add<CanvasGroup>(), 0, 0.2);
  }
}

void RewardPopup::leaveStage() { fadeAllBut(rewardNode, object()); }

Ref<Object> RewardPopup::titleBehind() const {
  const std::vector<Object*> layer = object().parent()->children();
  // Goes back from this popup through the siblings before it. The nearest page decides, even if it
  // has no title.
  for (auto place = std::ranges::find(layer, &object()); place != layer.begin();) {
    const Object& page = **--place;
    if (!page.get<UIPopupBase>()) continue;  // a darkness
    Object* plate = page.findDeep("titlePlate");
    return plate ? plate : page.findDeep("title");
  }
  return nullptr;
}
