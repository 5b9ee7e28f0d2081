// How the rewards of a popup travel to the counters of the home screen.

#include "engine/object/resting.h"
#include "engine/time/timers.h"
#include "profile/owed_reward.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/home_landings.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/reward_items.h"

namespace {

/// Each lands on the first of its places that the player can see: its own counter or button, or home's "Play". Else it
/// goes into the bag of the page it lies on, if there is one; else it leaves where it lies.
Ref<Object> landingOf(ItemType type, const UIPopupBase& popup) {
  std::vector<Ref<Object>> places{toolLandings[type]};
  if (type == ItemType::Energy || type == ItemType::UnlimitedEnergy)
    places = {EffectManager::Instance()->energyNode, homeLandings.energy};
  if (type == ItemType::Avatar || type == ItemType::AvatarFrame) places = {homeLandings.avatar};
  places.insert(places.end(), {homeLandings.goods, popup.object().find("stage/bag")});
  auto landing = std::ranges::find_if(places, [&](const auto& place) { return popup.leavesInSight(place); });
  return landing == places.end() ? nullptr : *landing;
}

/// A counter that was hit gives way for a moment.
void squash(const Ref<Object>& target, float size) {
  if (!target) return;
  sequence(target)
      .append(scale(target, glm::vec3(1.05f, 1, 1) * size, 0.02))
      .append(scale(target, glm::vec3(1, 0.95f, 1) * size, 0.06))
      .append(scale(target, size, 0.04));
}

}  // namespace

bool UIPopupBase::leavesInSight(const Ref<Object>& place) const {
  const Object* darkness = maskController ? &maskController->object() : nullptr;
  return place && place->isActiveInTree() && !isResting(*place, darkness);
}

void UIPopupBase::showRewardAnimOnHome(const std::vector<Ref<RewardItemController>>& rewardItems,
                                       std::function<void()> callback, const std::shared_ptr<OwedReward>& owed,
                                       bool hideMask) {
  if (rewardItems.empty()) return callback ? callback() : void();
  stopListening();  // nobody goes shopping while things fly
  auto effects = EffectManager::Instance();
  glm::vec3 coins = effects->coinTarget(nullptr);
  float farthest = 0;
  for (auto& reward : rewardItems)
    farthest = std::max(farthest, glm::distance(glm::vec2(reward->object().position()), glm::vec2(coins)));
  if (hideMask && maskController) maskController->SetTransparent();

  const double coinSeconds = hideMask ? 1.4 : 1.9;
  double total = 1.1;
  for (size_t i = 0; i < rewardItems.size(); ++i) {
    Ref<Object> icon = &rewardItems[i]->object();
    const Item& item = rewardItems[i]->getItem();
    const bool isCoin = item.itemType == ItemType::Coin;
    // What nobody owes was given before: the counters wait for the flight.
    const auto uncounted = isCoin && !owed ? std::make_shared<UncountedCoins>(item.itemCount) : nullptr;
    auto give = [owed, i, uncounted] {
      if (owed) owed->give(i);
    };
    if (isCoin) {
      auto flight = effects->coinFlyEffect(item.itemCount, 0.15f, give, "", "", nullptr, false);
      if (flight) flight->object().setPosition(icon->position());
      scale(icon, 0, 0.15);
      total = coinSeconds;
      continue;
    }
    Ref<Object> target = landingOf(item.itemType, *this);
    glm::vec3 end = target ? target->position() : icon->position();
    double pause = i % 2 == 0 ? 0.05 : 0, longest = total - pause - 0.2 - 0.1;
    float endScale = !target ? 1.2f * icon->localScale().x : rewardItems[i]->getIsBig() ? 0.5f : 0.8f;
    double seconds = !target ? 0.4 : farthest > 0 ? 0.6 * glm::distance(end, icon->position()) / farthest : longest;
    dartTo(CreateSequence().wait(pause), icon, end, std::min(seconds, longest), endScale,
           [give, target, size = target ? target->localScale().x : 1] {
             give();
             squash(target, size);
           });
  }
  after(this, total, std::move(callback));
}
