/*
 * Places particle effects, animates numbers in labels, and flies rewards across the screen.
 * Effects are instantiated from templates, a few of them loaded ahead, and destroy themselves
 * after their last particle or after a given delay. A flight takes its target from coinTarget() or
 * the energy node and carries a function made by landing(), which gives the reward and then calls
 * the caller's callback. showRewardAnim() combines such flights and reports once, after the last
 * has landed.
 */
#include "ui/core/effect_manager.h"

#include "assets/game_util.h"
#include "assets/res_manager.h"
#include "engine/drawing/particles.h"
#include "engine/object/layers.h"
#include "engine/time/timers.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "ui/core/audio_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/home_landings.h"
#include "ui/core/ui_manager.h"

namespace {

constexpr const char* PreLoaded[] = {"ScrewPull", "ScrewBoxFull"};

// An effect with no particle systems ends right after the first frame, while one that loops stays
// until something else destroys it. The frame's wait keeps an effect that has not begun playing
// from being taken for finished.
Routine endWithLastParticle(Ref<Object> effect) {
  co_await nextFrame();
  co_await until(
      [effect] { return !effect || std::ranges::none_of(effect->allBelow<Particles>(), &Particles::isPlaying); });
  destroy(effect);
}

Object& place(const Template& effect, const Ref<Object>& parent, glm::vec3 pos, bool useWorldPos) {
  Object& instance = instantiate(effect, parent.get());
  useWorldPos ? instance.setPosition(pos) : instance.setLocalPosition(pos);
  instance.setActive(true);
  return instance;
}

}  // namespace

void EffectManager::start() {
  // The right side is evaluated first, so the lookup inside loadEffectSceneObject() does not yet
  // find this entry. The other way round it would find the empty pointer that the brackets insert.
  for (const char* name : PreLoaded) _preLoadEffectDic[name] = loadEffectSceneObject(name);
}

ResManager::TemplatePointer EffectManager::loadEffectSceneObject(const std::string& name) {
  if (auto found = _preLoadEffectDic.find(name); found != _preLoadEffectDic.end()) return found->second;
  return ResManager::Instance()->loadShareAnimPrefab(name);
}

Ref<Object> EffectManager::showParticleEffect(const std::string& particleName, const Ref<Object>& parent, glm::vec3 pos,
                                              bool useWorldPos) {
  auto effect = loadEffectSceneObject(particleName);
  if (!effect) return nullptr;
  Object& instance = place(*effect, parent, pos, useWorldPos);
  run(&instance, endWithLastParticle(&instance));
  // The effect may destroy itself later, so whoever keeps this Ref must test it before use.
  return &instance;
}

Ref<Object> EffectManager::showParticleEffect(const ResManager::TemplatePointer& effect, const Ref<Object>& parent,
                                              glm::vec3 pos, float delayDestroy, bool useWorldPos) {
  if (!effect) return nullptr;
  Ref<Object> instance = &place(*effect, parent, pos, useWorldPos);
  // Unscaled time lets the effect end even while the game's time is slowed or stopped.
  after(instance, delayDestroy, [instance] { destroy(instance); }).unscaled();
  return instance;
}

Ref<Object> EffectManager::showUIParticleEffect(const std::string& particleName, const Ref<Object>& parent,
                                                glm::vec3 worldPos) {
  Ref<Object> effect = showParticleEffect(particleName, parent, worldPos, true);
  if (effect) GameUtil::ChangeLayer(*effect, layerNamed("UI"));
  return effect;
}

Tween EffectManager::showNumChangeAnim(const Ref<Label>& label, int64_t originNum, int64_t currentNum, Action callback,
                                       bool) {
  // Equal numbers give an empty tween, and the callback is not called; a caller that waits for it
  // must handle this case itself.
  if (originNum == currentNum) return {};
  auto show = [label](int64_t number) {
    if (label) label->setText(Util::toThreeParts(number));
  };
  return tweenValue(double(originNum), double(currentNum), 0.4, [show](double number) { show(int64_t(number)); })
      .owner(label)
      .onComplete([show, currentNum, callback = std::move(callback)] {
        // The steps cut off fractions, 149.7 showing as 149, so the exact final number is written
        // once more before the callback.
        show(currentNum);
        if (callback) callback();
      });
}

std::shared_ptr<const Curve> EffectManager::getAnimationCurve(const std::string& curveName) const {
  auto found = std::ranges::find(curveList, curveName, &CustomCurve::curveName);
  // A curve without keys counts as not found. The answer is then a shared straight line from (0,
  // 0) to (1, 1), so callers get a usable curve for any name.
  if (found != curveList.end() && found->curve && !found->curve->keys.empty()) return found->curve;
  static const auto straight = std::make_shared<const Curve>(Curve{{{0, 0, 1, 1}, {1, 1, 1, 1}}});
  return straight;
}

// --- flights ---

glm::vec3 EffectManager::coinTarget(const Ref<Object>& customCoinNode) const {
  // The caller's node goes before the coin counter; with neither, the flight heads for the world's
  // origin.
  const Ref<Object> counter = customCoinNode ? customCoinNode : coinCounter();
  return counter ? counter->position() : glm::vec3(0);
}

namespace {

/// What a landing does: the reward is owed until then, and given by the landing or by whatever ends the flight.
std::function<void()> landing(std::vector<Item> items, const std::string& reason, const std::string& param,
                              std::function<void()> callback) {
  // Shared, because the returned function may be copied and all copies must refer to the same
  // debt. Without items there is no debt, and only the callback is left.
  std::shared_ptr<OwedReward> owed;
  if (!items.empty()) owed = std::make_shared<OwedReward>(std::move(items), reason, param, true);
  return [owed, callback = std::move(callback)] {
    // Given before the callback, so that the callback runs with the reward already handed over.
    if (owed) owed->give();
    if (callback) callback();
  };
}

// Without addMoney the list is empty, so landing() owes nothing and the flight is mere show.
std::vector<Item> coins(int count, bool addMoney) {
  return addMoney ? std::vector{Item(ItemType::Coin, count)} : std::vector<Item>();
}

}  // namespace

Ref<CoinFlyEffectController> EffectManager::coinFlyEffect(int count, float delay, Action callback,
                                                          const std::string& reason, const std::string& param,
                                                          const Ref<Object>& customCoinNode, bool addMoney,
                                                          bool showLabel, float scale) {
  auto flight = CoinFlyEffectController::createAndPopup(
      count, coinTarget(customCoinNode), delay, landing(coins(count, addMoney), reason, param, std::move(callback)),
      showLabel, scale);
  AudioManager::Instance().playSound(AudioNames::CollectCoins);
  return flight;
}

Ref<CoinFlyEffectController2> EffectManager::coinFlyEffect2(int count, float delay, Action callback,
                                                            const std::string& reason, const std::string& param,
                                                            const Ref<Object>& customCoinNode, bool addMoney) {
  auto flight = CoinFlyEffectController2::createAndPopup(
      count, coinTarget(customCoinNode), delay, landing(coins(count, addMoney), reason, param, std::move(callback)));
  AudioManager::Instance().playSound(AudioNames::CollectCoins);
  return flight;
}

void EffectManager::itemFlyEffect(ItemType itemType, int count, float delay, Action callback, const std::string& reason,
                                  const std::string& param, const Ref<Object>& customCoinNode) {
  // Energy flies to its own node only if the caller named no other and that node exists; otherwise
  // the coin target serves.
  bool toEnergy = !customCoinNode && itemType == ItemType::Energy && energyNode;
  glm::vec3 target = toEnergy ? energyNode->position() : coinTarget(customCoinNode);
  ItemFlyEffectController::createAndPopup(itemType, target, delay,
                                          landing({{itemType, count}}, reason, param, std::move(callback)));
}

void EffectManager::showRewardAnim(const std::vector<Item>& items, Action callback, const std::string& reason,
                                   const std::string& param, const Ref<Object>& customCoinNode) {
  // With no items no flight would ever land, so the callback is called at once.
  if (items.empty()) return callback ? callback() : void();
  // The flights outlast this call and each holds a copy of arrival, so the count lives on the
  // heap. With three items it goes from 3 to 2, 1 and 0, and only the last landing calls the
  // callback, whichever flight that is.
  auto left = std::make_shared<size_t>(items.size());
  auto arrival = [left, callback = std::move(callback)] {
    if (--*left == 0 && callback) callback();
  };
  for (size_t i = 0; i < items.size(); ++i) {
    // Staggers the starts: the first three items leave at 0, 0.2 and 0.4. Each flight owes its own
    // item, so rewards are given one by one as they land.
    float delay = 0.2f * float(i);
    if (items[i].itemType == ItemType::Coin) {
      coinFlyEffect(items[i].itemCount, delay, arrival, reason, param, customCoinNode);
    } else {
      itemFlyEffect(items[i].itemType, items[i].itemCount, delay, arrival, reason, param, customCoinNode);
    }
  }
}
