#pragma once

#include <map>

#include "engine/object/event.h"
#include "engine/object/template.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"
#include "foundation/item.h"
#include "foundation/singleton.h"
#include "ui/core/home_landings.h"

class CoinFlyEffectController;
class CoinFlyEffectController2;

/// Sparks, counting numbers, and rewards that fly to their counters.
class EffectManager : public SingletonPersistent<EffectManager> {
 public:
  using Action = std::function<void()>;

  /// Where rewards fly now: the counters of the bar that was shown last.
  Ref<Object> coinNode, toolNode, energyNode, petFoodNode;

  /// Curves by name for movements that are drawn by hand.
  struct CustomCurve {
    std::string curveName;
    std::shared_ptr<const Curve> curve;
  };
  std::vector<CustomCurve> curveList;

  void start() override;
  std::shared_ptr<const Template> loadEffectSceneObject(const std::string& name);
  /// The effect ends itself with its last particle.
  Ref<Object> showParticleEffect(const std::string& particleName, const Ref<Object>& parent, glm::vec3 pos,
                                 bool useWorldPos);
  Ref<Object> showParticleEffect(const std::shared_ptr<const Template>& effect, const Ref<Object>& parent,
                                 glm::vec3 pos, float delayDestroy, bool useWorldPos);
  Ref<Object> showUIParticleEffect(const std::string& particleName, const Ref<Object>& parent, glm::vec3 worldPos);
  Tween showNumChangeAnim(const Ref<Label>& label, int64_t originNum, int64_t currentNum, Action callback = {},
                          bool shake = false);

  // --- flights: the grant comes with the landing ---
  Ref<CoinFlyEffectController> coinFlyEffect(int count, float delay, Action callback, const std::string& reason,
                                             const std::string& param, const Ref<Object>& customCoinNode = nullptr,
                                             bool addMoney = true, bool showLabel = true, float scale = 1);
  Ref<CoinFlyEffectController2> coinFlyEffect2(int count, float delay, Action callback, const std::string& reason,
                                               const std::string& param, const Ref<Object>& customCoinNode = nullptr,
                                               bool addMoney = true);
  void itemFlyEffect(ItemType itemType, int count, float delay, Action callback, const std::string& reason,
                     const std::string& param, const Ref<Object>& customCoinNode = nullptr);
  void showRewardAnim(const std::vector<Item>& items, Action callback, const std::string& reason,
                      const std::string& param, const Ref<Object>& customCoinNode = nullptr);

  Ref<Object> coinCounter() const { return coinNode ? coinNode : Ref<Object>(homeLandings.coins); }
  glm::vec3 coinTarget(const Ref<Object>& customCoinNode) const;

  // --- not called by this game, but open to whoever builds on it ---
  std::shared_ptr<const Curve> getAnimationCurve(const std::string& curveName) const;

 private:
  std::map<std::string, std::shared_ptr<const Template>> _preLoadEffectDic;
};

/// Lets clips call into scene logic.
class AnimationEventRelay : public Component {
 public:
  Event<> onSimpleEvent;
  Event<const std::string&> onStringEvent;
  template <class F>
  void methods(F& f) {
    f("TriggerSimpleEvent", &AnimationEventRelay::TriggerSimpleEvent);
    f("TriggerStringEvent", &AnimationEventRelay::TriggerStringEvent);
  }
  void TriggerSimpleEvent() { onSimpleEvent(); }
  void TriggerStringEvent(const std::string& key) { onStringEvent(key); }
};
