#pragma once

#include "activities/win_streak/win_streak_activity.h"
#include "activities/win_streak/win_streak_tower.h"
#include "engine/animation/animator.h"
#include "engine/canvas/scroll_view.h"
#include "engine/text/label.h"
#include "engine/time/routine.h"
#include "ui/core/popup_base.h"

/// The tower with its boxes, and the hero who flies up after each win and falls when the streak breaks.
class WinStreakMainPopupController : public UIPopupBase {
 public:
  Ref<Label> text_time, text_arrow_win, desLabel;
  Ref<Object> node_level_cell, node_level_bg, node_cloud, content, img_progress_bg, img_arrow;
  Ref<Object> btn_close, btn_claim_all, mist;
  Ref<Image> img_progress;
  Ref<ScrollView> scrollview;
  Ref<Animator> node_player;
  std::shared_ptr<const Template> levelCell;
  template <class F>
  void fields(F& f) {
    f("text_time", text_time), f("text_arrow_win", text_arrow_win), f("desLabel", desLabel);
    f("node_level_cell", node_level_cell), f("node_level_bg", node_level_bg), f("node_cloud", node_cloud);
    f("content", content), f("img_progress_bg", img_progress_bg), f("img_arrow", img_arrow);
    f("btn_close", btn_close), f("btn_claim_all", btn_claim_all), f("mist", mist);
    f("img_progress", img_progress);
    f("scrollview", scrollview), f("node_player", node_player), f("levelCell", levelCell);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickClaimAll", &WinStreakMainPopupController::onClickClaimAll);
    f("onClickInfo", &WinStreakMainPopupController::onClickInfo);
  }

  /// The first callback runs when it begins to close, the second once it is gone.
  static void createAndPopup(bool isShowStartAnim, std::function<void()> closeCallback,
                             std::function<void()> eventCallback);
  void Open() override;
  void Close() override;
  void onClose() override { btn_claim_all->isActive() ? onClickClaimAll() : Close(); }
  void onClickClaimAll();
  void onClickInfo();
  /// What the hero does when a box opens.
  void cheer();

 private:
  WinStreakActivityModel& model() const { return *_act->model; }
  void buildTower();
  void showText();
  void showAt(int wins);
  Routine showChange(int before, int wins);
  Routine climb(int wins);
  Routine fall();
  Routine lookDown();
  void moveBar(int wins, double seconds);
  void showWins(int wins, bool flashes);
  void follow();
  void standAt(int wins);
  void moveClouds();
  float playerPlace(int wins) const;
  const char* idle(int wins) const { return _tower.isPlatform(wins) ? "idle0" : "idle1"; }

  Ref<WinStreakActivity> _act;
  WinStreakTower _tower;
  std::vector<Ref<Image>> _levels;  ///< the signs with each tier's wins
  float _originPlayerPosY = 0, _cloudOriginY = 0;
  double _duration = 1;
  int _shownWins = -1;
  bool _isShowStartAnim = false;
  RoutineHandle _change;
  std::function<void()> _beginsToClose;
};

/// A cloud that drifts across its own rectangle, again and again, each time another one.
class WinStreakCloud : public Component {
 public:
  Ref<Image> picture;
  glm::vec2 time_one_turn{25, 30}, delay_one_turn{2, 2};  ///< seconds, from and to
  template <class F>
  void fields(F& f) {
    f("picture", picture), f("time_one_turn", time_one_turn), f("delay_one_turn", delay_one_turn);
  }
  void start() override;

 private:
  Routine drift();
};
