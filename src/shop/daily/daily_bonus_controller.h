#pragma once

#include "engine/animation/animator.h"
#include "engine/text/label.h"
#include "foundation/item.h"
#include "ui/core/popup_base.h"

/// One of the seven days: what it gives, and whether it is past, today or still to come.
class DailyBonusItemController : public Component {
 public:
  Ref<Object> otherDay, today, shadowSprite, rewardLayer, effectNode;
  Ref<Label> dayLabel;
  bool isGreat = false;  ///< the last day, with room for more
  template <class F>
  void fields(F& f) {
    f("otherDay", otherDay), f("today", today), f("shadowSprite", shadowSprite), f("rewardLayer", rewardLayer);
    f("effectNode", effectNode), f("dayLabel", dayLabel), f("isGreat", isGreat);
  }
  void setData(const std::vector<Item>& items, int day, int todayDay, bool todayClaimed);
  void tick();  ///< its gift has just been taken
};

/// Seven gifts for seven days of play, by the server's clock. A missed day only puts the next gift off.
class DailyBonusController : public UIPopupBase {
 public:
  static constexpr int Days = 7;
  Ref<Object> lightImage, node_time;
  std::vector<Ref<DailyBonusItemController>> dailyBonusItemControllers;
  Ref<Label> tipLabel, text_time;
  Ref<Animator> hero;
  template <class F>
  void fields(F& f) {
    f("lightImage", lightImage), f("node_time", node_time), f("dailyBonusItemControllers", dailyBonusItemControllers);
    f("tipLabel", tipLabel), f("text_time", text_time), f("hero", hero);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClick", &DailyBonusController::onClick);
  }

  /// Which of the seven days it is: the one to claim, or the one just claimed.
  static int dayOfCycle(int claimedSoFar, bool claimedToday);

  static void createAndPopup(std::function<void()> callback);
  void Open() override;
  void onClick();

 private:
  void refresUI();
  void claim(const std::vector<Item>& rewards);
  void tick();

  int _dayCount = 1;
  bool _todayClaimed = false, onceFlag = false;
};
