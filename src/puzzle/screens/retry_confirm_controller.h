#pragma once

#include "engine/text/label.h"
#include "puzzle/screens/give_up_warnings.h"
#include "ui/core/popup_base.h"

/// Asks before a level is left, once for each thing that is at stake: every "yes" is a step, and a step with nothing to
/// show falls through to the next within the same tap.
class LeaveConfirmation : public UIPopupBase {
 public:
  Ref<Object> energyNode;
  Ref<Label> contentLabel;
  Ref<GiveUpWarnings> warnings;
  template <class F>
  void fields(F& f) {
    f("energyNode", energyNode), f("contentLabel", contentLabel), f("warnings", warnings);
  }
  void onClickYes();

 protected:
  void begin(GiveUpWarnings::Scope scope);
  virtual bool showQuestion() = 0;  ///< false when there is nothing to ask
  virtual void confirmed() = 0;
  virtual void hideQuestion();

  bool _inUnlimitedEnergy = false, _retry = false;

 private:
  int _checkStep = 0;
};

/// Before a level begins anew.
class RetryConfirmController : public LeaveConfirmation {
 public:
  Ref<Object> retryNode;
  template <class F>
  void fields(F& f) {
    LeaveConfirmation::fields(f);
    f("retryNode", retryNode);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickYes", &RetryConfirmController::onClickYes), f("onClickNo", &RetryConfirmController::onClickNo);
  }
  /// The callback runs only when the player declines.
  static Ref<RetryConfirmController> createAndPopup(std::function<void()> callback);
  void Open() override;
  void onClose() override { onClickNo(); }
  void onClickNo();

 private:
  bool showQuestion() override;
  void hideQuestion() override;
  void confirmed() override;
  void restart();
  std::function<void()> _callback;
};

/// Before a level is left for the home screen.
class QuitConfirmController : public LeaveConfirmation {
 public:
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickYes", &QuitConfirmController::onClickYes), f("onClickNo", &QuitConfirmController::onClickNo);
  }
  /// Called back with true to leave, false to stay.
  static Ref<QuitConfirmController> createAndPopup(std::function<void(bool)> callback);
  void Open() override;
  void onClickNo() { answer(false); }
  void onClose() override { onClickNo(); }

 private:
  bool showQuestion() override;
  void confirmed() override;
  void answer(bool leave);
  std::function<void(bool)> _callback;
};
