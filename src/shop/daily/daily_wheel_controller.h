#pragma once

#include "engine/animation/animator.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "shop/daily/wheel_motion.h"
#include "ui/core/popup_base.h"
#include "ui/core/touch_lock.h"

class OwedReward;

/// The lucky wheel. Won levels earn a free spin, and ads a few more each day. The prize is drawn, owed and counted
/// before the wheel turns; the turning is only the show.
class DailyWheelController : public UIPopupBase {
 public:
  static constexpr int dailyAdMax = 5;
  static constexpr int GrandPrize = 6;  ///< the sector with a sound of its own

  Ref<Object> wheelNode, turntable, spinButton, adSpineButton, adGo, disableNode, effectNode, superNode;
  Ref<CanvasGroup> spinGroup, adSpinGroup;
  std::vector<Ref<Image>> rewardImageList;
  std::vector<Ref<Label>> rewardLabelList;
  std::shared_ptr<const Atlas> wheelAtlas;
  Ref<Image> progressImage;
  Ref<Animator> hero;
  Ref<Label> progressLabel, leftLabel, adTimeLabel;
  float resultWaitingTime = 0.8f;  ///< seconds for which the result is looked at
  template <class F>
  void fields(F& f) {
    f("wheelNode", wheelNode), f("turntable", turntable), f("spinButton", spinButton),
        f("adSpineButton", adSpineButton), f("adGo", adGo);
    f("disableNode", disableNode), f("effectNode", effectNode), f("superNode", superNode);
    f("spinGroup", spinGroup), f("adSpinGroup", adSpinGroup), f("rewardImageList", rewardImageList),
        f("rewardLabelList", rewardLabelList);
    f("wheelAtlas", wheelAtlas), f("progressImage", progressImage), f("hero", hero), f("progressLabel", progressLabel);
    f("leftLabel", leftLabel), f("adTimeLabel", adTimeLabel), f("resultWaitingTime", resultWaitingTime);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickSpin", &DailyWheelController::onClickSpin);
  }

  static Ref<DailyWheelController> createAndPopup(std::function<void()> callback);
  void Open() override;
  bool isAwaited() const override { return false; }  ///< home follows
  void update() override;
  void onClickSpin();

  const WheelMotion& motion() const { return _motion; }

  // --- not called by this game, but open to whoever builds on it ---
  /// The wheel vanishes and comes back with the prizes of now.
  void wheelChangeAnim();

 private:
  struct Prize {
    int sector;
    std::shared_ptr<OwedReward> owed;
  };
  static Prize drawPrize(bool free);

  void refreshSpinButton();
  void refreshWheel();
  void runWheel(Prize prize);
  void onRotaryEnd();
  void refreshDailyWheelTimes();

  WheelMotion _motion;
  Prize _prize;
  bool _showsPrize = false;
  int _lastSector = 0;
  std::optional<TouchLock> _turning;
};
