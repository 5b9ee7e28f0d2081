#pragma once

#include "activities/activity_entrance.h"
#include "activities/pass/battle_pass_activity.h"
#include "engine/animation/animator.h"
#include "foundation/event_keys.h"
#include "ui/core/popup_base.h"

/// The pass on the home screen: the time left, how far the step is filled, and how much waits to be claimed. Won keys
/// leap into it.
class BattlePassEntranceController : public ActivityEntranceBase {
 public:
  Ref<Label> timeLabel, unClaimedLabel, keyLabel;
  Ref<Image> progressImage;
  Ref<Object> markNode, openNode;
  Ref<CanvasGroup> keyGroup;
  template <class F>
  void fields(F& f) {
    ActivityEntranceBase::fields(f);
    f("timeLabel", timeLabel), f("unClaimedLabel", unClaimedLabel), f("keyLabel", keyLabel);
    f("progressImage", progressImage), f("markNode", markNode), f("openNode", openNode), f("keyGroup", keyGroup);
  }
  void created() override;
  void start() override;
  void init(ActivityBase* activity) override;
  void onClickEntrance() override;

 private:
  void showChange(const ActivityParam& param) override;
  void refreshProgress();
  void refreshTime();
  void refreshBattlePassRedDot();
  /// As the player has seen it: those that still have to leap into it don't count yet.
  int shownKeys() const { return pass()->getTotalCollectCount() - pass()->getChangedValue(); }
  BattlePassActivity* pass() const { return dynamic_cast<BattlePassActivity*>(act.get()); }

  int _stage = 0;
  float _progress = 0;
};

/// Offers the golden side at the foot of a popup in a level.
class BattlePassLevelBottom : public Component {
 public:
  Ref<Object> rootNode, tipNode;
  Ref<Label> moneyLabel;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode), f("tipNode", tipNode), f("moneyLabel", moneyLabel);
  }
  template <class F>
  void methods(F& f) {
    f("onClickBuy", &BattlePassLevelBottom::onClickBuy);
  }
  static Ref<Object> createBottomView(BattlePassActivity& activity, const std::string& openType, Object& parent);
  void created() override;
  void onClickBuy();

 private:
  void refreshLocalizedPrice();
  Ref<BattlePassActivity> _activity;
  std::string _openType;
};
