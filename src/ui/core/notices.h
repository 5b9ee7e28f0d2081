#pragma once

#include <variant>

#include "assets/locale_manager.h"
#include "assets/locale_rich_text.h"
#include "ui/core/popup_base.h"
#include "ui/core/tips_base.h"

/// One line that a tap closes.
class TipController : public UITipsBase {
 public:
  Ref<Label> contentLabel;
  template <class F>
  void fields(F& f) {
    f("contentLabel", contentLabel);
  }
  static void createAndPopup(const std::string& content);
  void Open() override;

 private:
  std::string _content;
};

/// A question with one or two answers.
class NoticeController : public UIHighestPopupBase {
 public:
  using Action = std::function<void()>;
  using Content = std::variant<std::string, EnumTextKey>;

  Ref<Label> content;
  Ref<Button> btnYes, btnNo;
  Ref<LocaleRichText> labelYes, labelNo;
  template <class F>
  void fields(F& f) {
    f("content", content), f("btnYes", btnYes), f("btnNo", btnNo), f("labelYes", labelYes), f("labelNo", labelNo);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickYes", &NoticeController::onClickYes), f("onClickNo", &NoticeController::onClickNo);
  }
  static Ref<NoticeController> createAndPopup(Content content, Action yesCallback = {}, Action noCallback = {},
                                              std::optional<EnumTextKey> yesKey = {},
                                              std::optional<EnumTextKey> noKey = {});
  void Open() override;
  void onClickYes();
  void onClickNo();

 private:
  Content _content;
  Action onYesCallback, onNoCallback;
  std::optional<EnumTextKey> _yesKey, _noKey;
};

/// A wheel that turns while the network is asked for something.
class NetWaitingController : public Component {
 public:
  Ref<Object> circle;
  float anglePerSec = 180;
  template <class F>
  void fields(F& f) {
    f("circle", circle), f("anglePerSec", anglePerSec);
  }
  void Show();
  void Hide();
  bool isNetWaitingShow() const { return _refCnt > 0; }
  void update() override;

 private:
  int _refCnt = 0;
};

/// Tells that something needs a network.
class NoNetWorkController : public BasePopup {
 public:
  static void createAndPopup();
  /// True when a connection is required and missing: the popup is open, and the caller stops.
  static bool checkNoNetWork(const std::string& enter_from);
  void Open() override;
};

/// A level's pack could not be fetched: once more, or home.
class OdrNoNetWorkController : public UIHighestPopupBase {
 public:
  using Action = std::function<void()>;
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("OnClickRetry", &OdrNoNetWorkController::OnClickRetry);
    f("OnClickCancel", &OdrNoNetWorkController::OnClickCancel);
  }
  static Ref<OdrNoNetWorkController> CreateAndPopup(Action retryCallback, Action cancelCallback);
  void OnClickRetry() { answer(_onRetryCallback); }
  void OnClickCancel() { answer(_onCancelCallback); }
  /// Leaving it unanswered would leave the player before an endless loading screen.
  void onClose() override { OnClickCancel(); }

 private:
  void answer(Action& callback);
  Action _onRetryCallback, _onCancelCallback;
};
