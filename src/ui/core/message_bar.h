#pragma once

#include <deque>

#include "engine/canvas/canvas.h"
#include "engine/object/template.h"
#include "engine/text/label.h"
#include "engine/time/routine.h"

struct MessageInfo {
  std::string infoStr;
  Colour color;
  float time = 0;  ///< seconds for which it is fully shown
  MessageInfo(std::string messageStr, const Colour& messageColor, float showTime)
      : infoStr(std::move(messageStr)), color(messageColor), time(showTime) {}
};

/// A line that fades in, stays and fades out.
class UINotifyMessageBar : public Component {
 public:
  static constexpr float fadeTime = 0.5f;
  bool isShow = false;
  void created() override;
  void Clear();

  // --- not called by this game, but open to whoever builds on it ---
  void ShowMessage(const MessageInfo& info);
  Routine StartShowMessage(MessageInfo info);

 private:
  Ref<CanvasGroup> canvasGroup;
  Ref<Label> infoText;
  RoutineHandle _showing;
};

/// Shows messages in one fixed bar, or in a list to which new ones come at the top.
class MessageNotifer : public Component {
 public:
  Ref<UINotifyMessageBar> messagePopup;
  int maxShowCount = 5;
  Ref<Object> messageNode;
  std::shared_ptr<const Template> messageBarPrefab;
  template <class F>
  void fields(F& f) {
    f("messagePopup", messagePopup), f("maxShowCount", maxShowCount), f("messageNode", messageNode);
    f("messageBarPrefab", messageBarPrefab);
  }

  // --- not called by this game, but open to whoever builds on it ---
  void ShowMessagePopup(const std::string& text) { ShowMessagePopup(text, {1, 1, 1, 1}, 10); }
  void ShowMessagePopup(const std::string& text, const Colour& color, float showTime) {
    ShowMessagePopup(MessageInfo(text, color, showTime));
  }
  void ShowMessagePopup(const MessageInfo& info) { messagePopup->ShowMessage(info); }
  void ClearMessagePopup() { messagePopup->Clear(); }
  void ShowMessageBar(const std::string& text) { ShowMessageBar(text, {0, 0, 0, 1}, 1); }
  void ShowMessageBar(const std::string& text, const Colour& color, float showTime) {
    ShowMessageBar(MessageInfo(text, color, showTime));
  }
  void ShowMessageBar(MessageInfo info);

 private:
  Routine ShowMessageInfoBar();
  UINotifyMessageBar* GetEmptyMessagePopup();
  std::deque<MessageInfo> messageInfoQueue;
  std::vector<Ref<UINotifyMessageBar>> messageBarPool;
};
