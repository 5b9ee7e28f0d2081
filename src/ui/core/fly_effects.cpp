/*
 * Sends reward pictures to their counters and tells the caller when they land. The flights that
 * are tips get their values in the setup of createAndPopup, and Open builds its tweens from them,
 * so they have to be set before Open runs. BurstFlight gives each coin a sequence of its own and
 * lets the last landing close the tip and report. dartTo and leapInto instead move icons that are
 * already in the scene. The landings share sparkleAt for the vibration and the particles.
 */
#include "ui/core/fly_effects.h"

#include "assets/game_util.h"
#include "engine/canvas/fade.h"
#include "foundation/device_helper.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/core/ui_manager.h"

// Each call is one vibration, so a burst of eight coins ticks eight times. The position is in
// world space whichever layer is the parent.
void sparkleAt(glm::vec3 worldPos, const Ref<Object>& layer) {
  DeviceHelper::Instance()->mediumVibrate();
  EffectManager::Instance()->showParticleEffect("anniu_star", layer ? layer : UIManager::Instance()->_tipsNode,
                                                worldPos, true);
}

Sequence dartTo(Sequence sequence, const Ref<Object>& icon, glm::vec3 target, double seconds, float endScale,
                std::function<void()> landed) {
  constexpr float StepBack = 0.6f;  // world units
  glm::vec3 from = icon->position(), way = target - from;
  // Normalising a way of almost no length would divide by zero, so the direction becomes zero and
  // the step back stays on the spot. From (0, 0) to (3, 4) the direction is (0.6, 0.8), and the
  // icon first backs off to (-0.36, -0.48).
  glm::vec3 direction = glm::length(way) < 0.00001f ? glm::vec3(0) : glm::normalize(way);
  // The scaling is joined to the dart and starts with it, after the step back. With `seconds` at
  // 0.5 the landing comes 0.7 seconds after whatever the sequence already held.
  return sequence.append(move(icon, from - direction * StepBack, 0.2).ease(linear))
      .append(move(icon, target, seconds).ease(sineIn))
      .join(scale(icon, endScale, 0.3))
      .call([icon, target, landed = std::move(landed)] {
        // The icon is only hidden. It keeps the target position and the end scale, so whoever
        // shows it again has to reset both.
        icon->setActive(false);
        sparkleAt(target);
        landed();
        AudioManager::Instance().playEffectSound(AudioNames::BoosterCollect);
      });
}

void leapInto(const Ref<Object>& icon, const Ref<CanvasGroup>& gain, double delay, std::function<void()> landed,
              const char* appears) {
  Ref<Object> badge = &gain->object();
  // All three places are read now, before the delay, so an icon that moves in the meantime is not
  // followed.
  const glm::vec3 home = badge->localPosition(), from = badge->position(), to = icon->position();
  // The top of the arc is halfway across and 1.1 units above the higher end: from (0, 2) to (4, 0)
  // it is (2, 3.1).
  const glm::vec3 crest{(from.x + to.x) / 2, std::max(from.y, to.y) + 1.1f, 0};
  badge->setActive(true);
  gain->alpha = 0;
  // The badge lands 0.81 seconds after the delay: 0.15 to fade in, 0.33 to be seen and 0.33 to
  // leap. With a delay of 0.5 that is at 1.31.
  sequence(badge)
      .wait(delay)
      .call([appears] { AudioManager::Instance().playEffectSound(appears); })
      .append(fadeGroup(gain, 1, 0.15))
      .wait(0.33)
      .call([] { AudioManager::Instance().playEffectSound(AudioNames::ItemJump); })
      .append(moveAlong(badge, to, crest, crest, 0.33).ease(linear))
      .onEnd([badge, home, to, landed = std::move(landed), lock = std::make_shared<TouchLock>()]() mutable {
        // The lock was made while the sequence was being built, so it covers the delay too. It is
        // let go before `landed`, so that whatever opens there is not held by it.
        lock = nullptr;
        if (badge) {
          badge->setActive(false);
          // Back to where it started, because the next leap reads its home from this position.
          badge->setLocalPosition(home);
          sparkleAt(to, UIManager::Instance()->_sceneNode);  // a popup that follows lies above them
        }
        // Outside the check on purpose: the caller is told even if the badge no longer exists.
        landed();
      });
}

// --- bursts ---

void BurstFlight::fly(const std::vector<glm::vec2>& spread, float firstScale, float lastScale) {
  // Coin i starts 0.06 seconds after the one before, spreads for 0.4 and flies for 0.3. With a
  // mainDelay of 0.15, coin 5 starts at 0.45 and lands at 1.15. Equal durations keep the landings
  // in index order, which land relies on. `spread` needs at least one entry; coins beyond its end
  // share the last one.
  for (size_t i = 0; i < coins.size(); ++i) {
    Ref<Object> coin = coins[i];
    // Zero means that the coins keep the scale they already have.
    if (firstScale > 0) coin->setLocalScale(firstScale);
    sequence(this)
        .wait(mainDelay + 0.06 * double(i))
        .append(moveLocal(coin, glm::vec3(spread[std::min(i, spread.size() - 1)], 0), 0.4))
        .append(move(coin, targetPos, 0.3))
        .join(scale(coin, lastScale, 0.3))
        .call([self = Ref(this), i] {
          // The burst may have been closed while this coin was still under way.
          if (self) self->land(i);
        });
  }
}

void BurstFlight::land(size_t index) {
  coins[index]->setActive(false);
  // Copied because the sparks come after Close, when this object may no longer be used.
  glm::vec3 place = targetPos;
  if (index + 1 == coins.size()) {
    // Emptying the member first means that closing finds nothing left to give, so the callback
    // cannot run twice.
    const auto arrived = std::exchange(callback, nullptr);
    Close();  // first: whoever hears of it may fail
    if (arrived) arrived();
  }
  sparkleAt(place);
}

Ref<CoinFlyEffectController> CoinFlyEffectController::createAndPopup(int coinCount, glm::vec3 targetPos, float delay,
                                                                     std::function<void()> callback, bool showLabel,
                                                                     float scale) {
  return UIManager::Instance()->OpenTips<CoinFlyEffectController>([&](CoinFlyEffectController& flight) {
    flight.coinCount = coinCount;
    flight.targetPos = targetPos;
    flight.callback = std::move(callback);
    flight.mainDelay = delay;
    flight._showLabel = showLabel;
    flight._scale = scale;
  });
}

void CoinFlyEffectController::Open() {
  object().setActive(true);
  coinLabel->setText(format("+{0}", coinCount));
  coinLabel->setAlpha(0);
  coinLabel->object().setActive(_showLabel);
  fly({{-200, -100}, {-100, -150}, {-130, -30}, {120, -170}, {180, -20}, {70, 100}, {70, 30}, {100, 40}}, _scale,
      0.9f * _scale);

  Ref<Object> label = &coinLabel->object();
  label->setLocalScale(0);
  // The label does not wait for mainDelay. It grows until 0.5 and rises until 2.0, while the
  // inserted fades run from 0 to 0.6 and from 1.5 to 2.0, so it is gone just as the rise ends.
  CreateSequence()
      .append(scale(label, 1, 0.5))
      .append(moveLocalY(label, 130, 1.5))
      .insert(0, fade(coinLabel, 1, 0.6))
      .insert(1.5, fade(coinLabel, 0, 0.5));
}

Ref<CoinFlyEffectController2> CoinFlyEffectController2::createAndPopup(int coinCount, glm::vec3 targetPos, float delay,
                                                                       std::function<void()> callback) {
  return UIManager::Instance()->OpenTips<CoinFlyEffectController2>([&](CoinFlyEffectController2& flight) {
    flight.coinCount = coinCount;
    flight.targetPos = targetPos;
    flight.callback = std::move(callback);
    flight.mainDelay = delay;
  });
}

void CoinFlyEffectController2::Open() {
  object().setActive(true);
  if (coinLabel) coinLabel->setText(format("+{0}", coinCount));
  fly({{100, -20}, {60, -30}, {-75, -100}}, 0, 0.9f);
}

Ref<StarFlyEffectController> StarFlyEffectController::createAndPopup(glm::vec3 targetPos, float delay,
                                                                     std::function<void()> callback) {
  return UIManager::Instance()->OpenTips<StarFlyEffectController>([&](StarFlyEffectController& flight) {
    flight.targetPos = targetPos;
    flight.callback = std::move(callback);
    flight.mainDelay = delay;
  });
}

void StarFlyEffectController::Open() {
  object().setActive(true);
  AudioManager::Instance().playEffectSound(AudioNames::CollectStar);
  fly({{-60, -35}, {-25, -70}, {-45, -15}, {30, -50}, {80, -15}, {70, 70}, {-25, 70}, {50, 20}}, 0, 0.9f);
}

// --- one icon ---

void ItemFlyEffectController::createAndPopup(ItemType itemType, glm::vec3 targetPos, float delay,
                                             std::function<void()> callback) {
  UIManager::Instance()->OpenTips<ItemFlyEffectController>([&](ItemFlyEffectController& flight) {
    flight.itemType = itemType;
    flight.targetPos = targetPos;
    flight.callback = std::move(callback);
    flight.mainDelay = delay;
  });
}

void ItemFlyEffectController::Open() {
  itemImage->setSprite(GameUtil::getItemSprite(itemType));
  itemImage->setNativeSize();
  // Hidden until mainDelay has passed. The sequence itself switches the tip on again, so it has to
  // keep running while its owner is inactive.
  object().setActive(false);
  Ref<Object> icon = &itemImage->object();
  sequence(this)
      .wait(mainDelay)
      .call([self = Ref(this)] { self->object().setActive(true); })
      .append(move(icon, targetPos, 0.6))
      .join(scale(icon, 0.85f, 0.3))
      .call([self = Ref(this), icon] {
        icon->setActive(false);
        // Unlike in a burst, the callback runs before Close; it is taken out first so that it runs
        // once.
        if (auto arrived = std::exchange(self->callback, nullptr)) arrived();
        sparkleAt(self->targetPos);
        AudioManager::Instance().playEffectSound(AudioNames::BoosterCollect);
        self->Close();
      });
}
