#pragma once

#include "activities/win_streak/win_streak_activity.h"
#include "engine/text/label.h"
#include "ui/core/popup_base.h"

/// Offers the event. Nothing counts before the player has pressed its button.
class WinStreakStartPopupController : public BasePopup {
 public:
  Ref<Label> text_time;
  template <class F>
  void fields(F& f) {
    f("text_time", text_time);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickStart", &WinStreakStartPopupController::onClickStart);
  }
  /// The callback runs once this popup, and the tower that it leads to, are gone.
  static void createAndPopup(std::function<void()> callback);
  void Open() override;
  void onClickStart();
};

/// The time is over: the boxes that were reached are handed out together.
class WinStreakFinishPopupController : public BasePopup {
 public:
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickContinue", &WinStreakFinishPopupController::onClickContinue);
  }
  static void createAndPopup(std::function<void()> callback);
  void Open() override;
  void onClose() override { onClickContinue(); }
  void onClickContinue();
};

/// Asks whether a level is worth giving up at the cost of the streak.
class WinStreakFailConfirmPopupController : public BasePopup {
 public:
  Ref<Label> text_win;
  template <class F>
  void fields(F& f) {
    f("text_win", text_win);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickYes", &WinStreakFailConfirmPopupController::onClickYes);
  }
  static void createAndPopup(std::function<void()> yesCallback, bool isShowFallAnim);
  void Open() override;
  void onClose() override;
  void onClickYes();

  // --- not called by this game, but open to whoever builds on it ---
  void setYesCallback(std::function<void()> callback) { _yesCallback = std::move(callback); }
  void setInsteadOfClosing(std::function<void()> callback) { _insteadOfClosing = std::move(callback); }

 private:
  std::function<void()> _yesCallback, _insteadOfClosing;
  bool _isShowFailAnim = false;
};
