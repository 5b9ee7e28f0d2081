// How the rewards of a popup travel to the counters of the home screen.

#include "engine/time/timers.h"
#include "profile/owed_reward.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/home_landings.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/reward_items.h"

namespace {

Ref<Object> targetOf(ItemType itemType, const Ref<Object>& energyDestNode) {
  switch (itemType) {
    case ItemType::Energy:
    case ItemType::UnlimitedEnergy:
      for (const Ref<Object>& node : {energyDestNode, EffectManager::Instance()->energyNode}) {
        if (node) return node;
      }
      return homeLandings.energy;
    case ItemType::Avatar:
    case ItemType::AvatarFrame:
      return homeLandings.avatar;
    default:
      return homeLandings.goods;
  }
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

void UIPopupBase::showRewardAnimOnHome(const std::vector<Ref<RewardItemController>>& rewardItems,
                                       std::function<void()> callback, const std::shared_ptr<OwedReward>& owed,
                                       const Ref<Object>& energyDestNode, bool hideMask) {
  if (rewardItems.empty()) return callback ? callback() : void();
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
    auto give = [owed, i] {
      if (owed) owed->give(i);
    };
    if (item.itemType == ItemType::Coin) {
      auto flight = effects->coinFlyEffect(item.itemCount, 0.15f, give, "", "", nullptr, false);
      if (flight) flight->object().setPosition(icon->position());
      scale(icon, 0, 0.15);
      total = coinSeconds;
      continue;
    }
    Ref<Object> target = targetOf(item.itemType, energyDestNode);
    glm::vec3 end = target ? target->position() : coins;
    double pause = i % 2 == 0 ? 0.05 : 0, longest = total - pause - 0.2 - 0.1;
    float way = glm::distance(end, icon->position());
    double seconds = farthest > 0 ? std::min(double(way / (farthest / 0.6f)), longest) : longest;
    dartTo(CreateSequence().wait(pause), icon, end, seconds, rewardItems[i]->getIsBig() ? 0.5f : 0.8f,
           [give, target, size = target ? target->localScale().x : 1] {
             give();
             squash(target, size);
           });
  }
  after(this, total, std::move(callback));
}
