#pragma once

#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/time/routine.h"
#include "ui/core/popup_base.h"

/// Asks whether the game is liked, and leads to the store's review.
class RateusController : public BasePopup {
 public:
  std::vector<Ref<Image>> starList;
  Ref<Button> buttonSubmit;  ///< sleeps until stars are chosen
  template <class F>
  void fields(F& f) {
    f("starList", starList), f("buttonSubmit", buttonSubmit);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickLike", &RateusController::onClickLike), f("onClickDislike", &RateusController::onClickDislike);
    f("onClickSubmit", &RateusController::onClickSubmit);
  }
  static void createAndPopup(int level, std::function<void()> callback);
  void Open() override;
  void onClose() override;
  void onClickLike() { rate("like"); }
  void onClickDislike() { rate("dislike"); }
  void onClickSubmit() { rate("submit"); }

 private:
  void choose(int star);
  void light(int stars);
  void rate(const char* result);
  static Routine review(Ref<RateusController> popup);
  int _star = 0;  ///< none chosen yet
  bool _isRated = false;
};

/// Leads to the maker's page on a social network.
class LikeusController : public UIPopupBase {
 public:
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickLike", &LikeusController::onClickLike);
  }
  static void createAndPopup(std::function<void()> callback);
  void onClickLike();
};

/// Thanks for it.
class LikeusRewardController : public UIPopupBase {
 public:
  static void createAndPopup();
};

/// Leads to the game's page in the store, where a newer version waits.
class UpdateController : public UIHighestPopupBase {
 public:
  Ref<Object> closeBtn;
  template <class F>
  void fields(F& f) {
    f("closeBtn", closeBtn);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickUpdate", &UpdateController::onClickUpdate);
  }
  /// Once a day, unless it must be seen; beginners are left in peace. `callback` runs in any case.
  static void createAndPopup(bool forceUpdate, std::function<void()> callback, bool forcePopup);
  void Open() override;
  void onClickUpdate();

 private:
  bool _forceUpdate = false;
};

/// Leads to a letter to the support.
class ContactUsController : public BasePopup {
 public:
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickContact", &ContactUsController::onClickContact);
  }
  static void createAndPopup(std::function<void()> callback);
  void onClickContact();
};
