#pragma once

#include "activities/pass/battle_pass_activity.h"
#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"

class BattlePassMainController;

/// One step of the pass: its number on the hose, the free reward to the left and the golden one to the right.
class BattlePassCellController : public Component {
 public:
  Ref<Label> stageLabel;
  Ref<Image> numBack1, numBack2, numberBack3, progressImage, splitImage1, splitImage2;
  Ref<Object> rewardNode1, rewardNode2, freeRect, passRect, freeClaimButton, passClaimButton, freeFinishImage,
      passFinishImage, lockImage, iconAd, unlockNode;
  template <class F>
  void fields(F& f) {
    f("stageLabel", stageLabel), f("numBack1", numBack1), f("numBack2", numBack2), f("numberBack3", numberBack3);
    f("progressImage", progressImage), f("splitImage1", splitImage1), f("splitImage2", splitImage2);
    f("rewardNode1", rewardNode1), f("rewardNode2", rewardNode2), f("freeRect", freeRect), f("passRect", passRect);
    f("freeClaimButton", freeClaimButton), f("passClaimButton", passClaimButton);
    f("freeFinishImage", freeFinishImage), f("passFinishImage", passFinishImage), f("lockImage", lockImage);
    f("iconAd", iconAd), f("unlockNode", unlockNode);
  }
  template <class F>
  void methods(F& f) {
    f("onClickFree", &BattlePassCellController::onClickFree), f("onClickPass", &BattlePassCellController::onClickPass);
    f("onClickFreeTip", &BattlePassCellController::onClickFreeTip);
    f("onClickLock", &BattlePassCellController::onClickLock);
  }

  void created() override;
  void setCellData(BattlePassMainController& controller, BattlePassActivity& activity, int index);
  void onClickFree();
  void onClickPass();
  void onClickFreeTip();
  void onClickLock();

  // --- while the main popup shows which way the keys have come ---
  void refreshUI();
  void showAsBefore(int lastStage);  ///< as it was before the keys came
  void showReached(double time);     ///< the hose fills, the number lights up, the rewards can be claimed
  void showRope(double time);        ///< the player has come here
  void hideRope();
  void refreshClaimStatus(bool isPassReward);

 private:
  bool canClaim(bool isPassReward) const;  ///< nothing below a lock
  void createReward(const BattlePassRewardItem& reward, Object& slot, const std::string& colour);
  void explain(const Ref<Object>& slot, const char* textKey) const;

  int _index = 0;
  Ref<BattlePassActivity> _activity;
  Ref<BattlePassMainController> _controller;
};

/// The bank behind the last step.
class BattlePassBonusCellController : public Component {
 public:
  Ref<Label> textLabel, progressLabel;
  Ref<Image> progressImage;
  Ref<Object> progressNode, safeBoxNode, lockNode;
  template <class F>
  void fields(F& f) {
    f("textLabel", textLabel), f("progressLabel", progressLabel), f("progressImage", progressImage);
    f("progressNode", progressNode), f("safeBoxNode", safeBoxNode), f("lockNode", lockNode);
  }
  void init(BattlePassActivity& activity);
  void refreshTextStatus();
  /// At once, or counted up in half a second.
  Tween setProgressValue(int current, bool anim);

 private:
  void write(int coins);
  Ref<BattlePassActivity> _activity;
  int currentValue = 0;
  Tween _counting;
};

/// The player's name in gold.
class BattlePassNameItem : public Component {
 public:
  Ref<Label> playerName;
  template <class F>
  void fields(F& f) {
    f("playerName", playerName);
  }
  void created() override;
};

/// The frame that comes with the golden side. A tap offers it.
class BattlePassSpecialItem : public Component {
 public:
  Ref<Image> avatarImage;
  template <class F>
  void fields(F& f) {
    f("avatarImage", avatarImage);
  }
  void created() override;
};
