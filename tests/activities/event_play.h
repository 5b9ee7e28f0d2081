#pragma once

#include "activities/activity_manager.h"
#include "foundation/time_util.h"
#include "puzzle/screens/level_complete_controller.h"
#include "shop/shop_world.h"
#include "ui/guide/ui_guider.h"

/// A timed event as its players meet it: from its icon on the home screen, by taps, with the clock moved.
class EventPlay : public ShopWorld {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Hour = Day / 24, Monday = 20829 * Day;
  static constexpr glm::vec2 Middle{360, 640};

  /// At home, with the levels behind the player that open every event.
  void comeAt(int64_t time) {
    startAgainAt(time);
    atLevel(60);
    GuideUtil::SetGuideFinished(GuideStep::GuideBattlePass);
    ActivityManager::Instance().checkActivityExpired();  // as after a won level
    ASSERT_TRUE(isBackHome());
  }
  static void later(int64_t time) { gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + time); }
  static void tapIcon(int activityType) {
    auto* activity = ActivityManager::Instance().getActivityByType(activityType);
    ASSERT_TRUE(activity) << activityType;
    auto icon = home().getActivityEntrance(activity->getActivityId());
    ASSERT_TRUE(icon && icon->object().isActiveInTree()) << activityType;
    tap(&icon->object());
  }
  static int coins() { return ProfileManager::Instance().getMoney(); }

  static void enterLevel() {
    ProfileManager::Instance().addUnlimitedEnergyTime(3600, true);
    for (int i = 0; i < 20 && !until(inLevel, 1); ++i) atHome() ? void(tap(&home().homeButton->object())) : goOn();
    ASSERT_TRUE(until(inLevel));
  }
  /// Plays a level and comes home; whatever opens there stays open.
  static void winLevel() {
    later(Hour / 6);
    enterLevel();
    game().OnGameWin(0);
    ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
    while (on<LevelCompleteController>()) press("body/next"), step(60);
    step(60);
  }
  /// A tap that goes on from wherever the player is.
  static void goOn() {
    if (UIGuider::Instance().inGuide) {
      tap(screenPointOf(*UIGuider::Instance().getOrCreateDialogGuide3()->object().find("content/button")));
    } else if (Ref<UIPopupBase> popup = onTop()) {
      tap(Middle);
      step(30);
      if (popup && !popup->isClosing()) popup->handleEscapeClose();
    }
    step(60);
  }
  template <class Popup>
  static bool meets(int steps = 40) {
    for (int i = 0; i < steps; ++i) {
      if (on<Popup>()) return true;
      goOn();
    }
    return false;
  }
};
