/*
 * Declares the home screen as a component whose nodes are bound by name and whose buttons call the
 * onClick methods. The game drives it through show, the arrival methods and the refresh methods,
 * while events come in through private handlers that pass on to the same refreshes. The selected
 * tab, the amounts last shown and the icons already made are kept here, so that each refresh can
 * tell what has changed. Its queues decide when a popup may come and when a wish to play goes
 * through.
 */
#pragma once

#include "activities/collect/collect_info_bar.h"
#include "activities/event_home.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "home/event_icons.h"
#include "home/home_queues.h"

// Declaring these is enough for the Refs below; the full types are needed in the .cpp.
class HomeTabBase;
class DailyRewardEntrance;
class PiggyBankEntrance;
class WorldCupOfferEntrance;

/// The lobby: play, what the player owns, the way to the shop and the rankings, and the icons of running events.
class HomeUIController : public Component, public EventHome {
 public:
  // Also the places in bottomButton and bottomIcon, and the factor for the cursor's position, so
  // the order of the tabs must agree in all of them.
  static constexpr int ShopPageIndex = 0, MainPageIndex = 1, LeaderboardPageIndex = 2;
  static constexpr int bottomTabWidth = 235;

  Ref<CollectActivityInfoController> collectInfoController;
  Ref<Object> activityLeftNode, activityRightNode, homeRoot, bottomCursor, bottomTab, trans_home, trans_shop,
      trans_leaderboard, leaderboardOpenMark, leftRoot, rightRoot, centerRoot, scrollRoot, landRoot, coinNode,
      energyNode, avatarRoot, avatarGuideNode, playWord;
  // Needs as many entries as bottomIcon: one loop runs over its size and indexes both.
  std::vector<Ref<Object>> bottomButton;
  std::vector<Ref<Image>> bottomIcon;
  Ref<Image> homeButton;
  Ref<Label> hardLabel, moneyLabel;
  // Each member is passed on under a string; renaming a member does not change that string, and a
  // new one has to be added by hand.
  template <class F>
  void fields(F& f) {
    f("collectInfoController", collectInfoController), f("activityLeftNode", activityLeftNode),
        f("activityRightNode", activityRightNode), f("homeRoot", homeRoot);
    f("bottomCursor", bottomCursor), f("bottomTab", bottomTab), f("trans_home", trans_home);
    f("trans_shop", trans_shop), f("trans_leaderboard", trans_leaderboard);
    f("leaderboardOpenMark", leaderboardOpenMark), f("leftRoot", leftRoot), f("rightRoot", rightRoot);
    f("centerRoot", centerRoot), f("scrollRoot", scrollRoot), f("landRoot", landRoot), f("coinNode", coinNode),
        f("energyNode", energyNode);
    f("avatarRoot", avatarRoot), f("avatarGuideNode", avatarGuideNode), f("bottomButton", bottomButton);
    f("bottomIcon", bottomIcon), f("homeButton", homeButton), f("hardLabel", hardLabel), f("moneyLabel", moneyLabel);
    f("playWord", playWord);
  }
  template <class F>
  void methods(F& f) {
    f("onClickPlay", &HomeUIController::onClickPlay), f("onClickAddEnergy", &HomeUIController::onClickAddEnergy);
    f("onClickSetting", &HomeUIController::onClickSetting), f("onClickMain", &HomeUIController::onClickMain);
    f("onClickShop", &HomeUIController::onClickShop), f("onClickLeaderBoard", &HomeUIController::onClickLeaderBoard);
  }

  void init();
  void show(bool show);
  void onHome();
  void firstEnter();
  void finishLevel();
  void showReturnHomeCheck(bool levelFailed);

  void refreshUI();
  void refreshLevel();
  void refreshEnergy();
  void refreshMoney(bool anim);

  void onClickPlay();
  void onClickAddEnergy();
  void onClickSetting();
  void onClickMain();
  void onClickShop();
  void onClickLeaderBoard() { onClickBottomButton(LeaderboardPageIndex); }
  void onClickBottomButton(int index);
  int BottomIndex() const { return _bottomIndex; }

  bool isWorldCupOfferShown() const;
  bool isWayMoving() const;  ///< the next level comes to the front

  void update() override;
  // A wish to play does not outlast the pause, so no level starts by itself afterwards.
  void paused() override { queues.forgetPlay(); }

  // --- for events that have something to show here ---
  Component& screen() override { return *this; }
  Ref<ActivityEntranceBase> getActivityEntrance(int id) const override { return eventIcons.getActivityEntrance(id); }
  CollectActivityInfoController& keyBar() const override { return *collectInfoController; }

  HomeQueues queues;
  EventIcons eventIcons;

  // --- not called by this game, but open to whoever builds on it ---
  void refreshActivity() { onCreateNewActivity(); }
  int getActivityLeftNodeCount() const { return countShown(*activityLeftNode); }
  int getActivityRightNodeCount() const { return countShown(*activityRightNode); }

 private:
  void adaptUI();
  void refreshTime() { refreshEnergy(); }
  void refreshBottomButton(bool anim);
  // Does nothing while the page is hidden.
  void onCreateNewActivity();
  void createFixedIcons();
  static int countShown(const Object& column);
  void onMoneyChanged() { refreshMoney(true); }
  void onLevelChanged();
  void onLevelLook() { refreshLevel(); }
  void onNewActivity() { onCreateNewActivity(); }
  void onEnergyChanged() { refreshEnergy(); }

  // _shownLevel is 0 until the first refreshLevel, which keeps the strip from hopping then.
  int originMoney = 0, _shownLevel = 0, _bottomIndex = MainPageIndex, _lastBottomIndex = MainPageIndex;
  Timer _leaving;  ///< for a level
  // Null on the main page; otherwise the page of the shop or the rankings that stands open.
  Ref<HomeTabBase> _lastHomeTab;
  // Each of these three stays null until its icon is made; createFixedIcons tests that to avoid
  // making a second one.
  Ref<PiggyBankEntrance> _piggyBankEntrance;
  Ref<DailyRewardEntrance> _dailyRewardEntrance;
  Ref<WorldCupOfferEntrance> _worldCupOfferEntrance;
};
