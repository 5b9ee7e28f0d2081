#pragma once

#include "engine/animation/animator.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "foundation/item.h"
#include "ui/core/popup_base.h"

class DailyRewardController;

/// One of the four gifts that an ad pays for, in their order.
class DailyRewardCell : public Component {
 public:
  Ref<Object> rewardNode, lockNode, unlockNode, buttonNode, claimedNode, lockImage;
  template <class F>
  void fields(F& f) {
    f("rewardNode", rewardNode), f("lockNode", lockNode), f("unlockNode", unlockNode), f("buttonNode", buttonNode);
    f("claimedNode", claimedNode), f("lockImage", lockImage);
  }
  template <class F>
  void methods(F& f) {
    f("onClick", &DailyRewardCell::onClick);
  }
  void init(DailyRewardController& controller, int index);
  void refreshUI(int adCount);
  void unLockAnim();
  void onClick();

 private:
  Ref<DailyRewardController> _controller;
  int _index = 0;
};

/// A gift every few hours, and four more a day for ads.
class DailyRewardController : public UIPopupBase {
 public:
  static constexpr int AdGifts = 4;
  std::vector<Ref<DailyRewardCell>> adCells;
  Ref<Object> freeRewardNode, freeButton, waitNode;
  Ref<Label> timeLabel, resetLabel;
  std::vector<Ref<Object>> pointNodes, point2Nodes;  ///< what is taken, and what may be taken next
  Ref<Image> progressImage;
  Ref<Animator> hero;
  template <class F>
  void fields(F& f) {
    f("adCells", adCells), f("freeRewardNode", freeRewardNode), f("freeButton", freeButton), f("waitNode", waitNode);
    f("timeLabel", timeLabel), f("resetLabel", resetLabel), f("pointNodes", pointNodes), f("point2Nodes", point2Nodes);
    f("progressImage", progressImage), f("hero", hero);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClick", &DailyRewardController::onClick);
  }

  /// How many gifts could be taken now.
  static int giftsLeft();
  static bool isFreeReady();

  static void createAndPopup();
  void Open() override;
  void onClick();
  void onClickAd();

 private:
  static const std::vector<Item>& itemsOfToday();
  void refreshTime();
  void refreshAds();
  void advance(int taken);

  std::vector<Item> _dailyRewardItems;
  int64_t _dayEnd = 0;  ///< of the day that it shows
};
