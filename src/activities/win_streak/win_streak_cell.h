#pragma once

#include "activities/win_streak/win_streak_main_popup.h"
#include "profile/owed_reward.h"

/// One tier of the tower with its box.
class WinStreakOneCellController : public Component {
 public:
  Ref<Image> img_level_bg, img_box;
  Ref<Object> btn_claim, node_top, animNode, glow, shaft;
  template <class F>
  void fields(F& f) {
    f("img_level_bg", img_level_bg), f("img_box", img_box), f("btn_claim", btn_claim), f("node_top", node_top);
    f("animNode", animNode), f("glow", glow), f("shaft", shaft);
  }
  template <class F>
  void methods(F& f) {
    f("onClickBox", &WinStreakOneCellController::onClickBox);
    f("onClickClaim", &WinStreakOneCellController::onClickClaim);
  }
  void setIndex(int index, WinStreakMainPopupController& controller);
  void refreshClaimStatus();
  void showTopNode();
  void onClickBox();
  void onClickClaim();

 private:
  Routine open();
  void showRewardAnim(const std::shared_ptr<OwedReward>& owed);
  void showBox(const char* mood);
  int status() const;

  Ref<WinStreakActivity> _act;
  Ref<WinStreakMainPopupController> _controller;
  WinStreakActivityRewardData _rewardData;
  bool _opening = false;
};

/// Opens every box that waits, ends the event and hands over what they hold.
void claimAllWinStreakBoxes(WinStreakActivity& activity, const std::string& reason, std::function<void()> closed,
                            const Ref<UIPopupBase>& page = {});

/// A picture of the event's own atlas.
std::shared_ptr<const Sprite> streakSprite(const std::string& name);
