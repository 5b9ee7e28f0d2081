#pragma once

#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "engine/time/routine.h"

class CollectActivity;
class CollectActivityFlyItem;

/// Two rings that burst from a reward that has been filled.
class CollectRewardEffect : public Component {
 public:
  Ref<Image> solidAperture, hollowAperture;
  template <class F>
  void fields(F& f) {
    f("solidAperture", solidAperture), f("hollowAperture", hollowAperture);
  }
  void startPulse();
};

/// The hunt on the home screen: keys, the section that they fill, its reward and the time left. Keys won in a level fly
/// in, fill section after section, and full ones pay.
class CollectActivityInfoController : public Component {
 public:
  Ref<Object> rootNode;  ///< what is seen; gone while there is no hunt
  Ref<Image> img_activity_progress, img_activity_icon, img_reward;
  Ref<Label> text_reward, text_activity_progress, text_time;
  Ref<CollectRewardEffect> collectRewardEffect;
  template <class F>
  void fields(F& f) {
    f("rootNode", rootNode), f("img_activity_progress", img_activity_progress);
    f("img_activity_icon", img_activity_icon), f("img_reward", img_reward), f("text_reward", text_reward);
    f("text_activity_progress", text_activity_progress), f("text_time", text_time);
    f("collectRewardEffect", collectRewardEffect);
  }
  template <class F>
  void methods(F& f) {
    f("onClickInfo", &CollectActivityInfoController::onClickInfo);
    f("onClickItem", &CollectActivityInfoController::onClickItem);
  }

  /// Shows the hunt as it stands, or nothing.
  void initCollectActivity();
  /// It opens when the player has come far enough.
  void checkActivityUnlock();
  /// Shows how the keys of won levels fill the sections, and pays what is full; then `callback` runs, once.
  void collectTarget(std::function<void()> callback);
  void onClickInfo();
  void onClickItem();

  void created() override;
  void start() override;

 private:
  Routine countKeys(Ref<CollectActivityFlyItem> flight, std::function<void()> callback);
  void showRewards(std::function<void()> callback);
  void refreshProgress(int value, int maxValue, bool updateProgress);
  void refreshReward();
  void refreshTime();
  void onRefresh() { initCollectActivity(); }

  Ref<CollectActivity> _activity;
  int progressValue = 0;
};
