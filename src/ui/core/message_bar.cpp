/*
 * Shows timed messages in bars that fade. ShowMessage replaces the text of a single bar, while
 * ShowMessageBar queues messages for a pool of bars that are reused. Each running
 * ShowMessageInfoBar takes messages until the queue is empty.
 */
#include "ui/core/message_bar.h"

#include "engine/canvas/fade.h"

void UINotifyMessageBar::created() {
  canvasGroup = object().get<CanvasGroup>();
  infoText = object().getBelow<Label>(true);
  Clear();
}

void UINotifyMessageBar::ShowMessage(const MessageInfo& info) {
  Clear();
  _showing = run(this, StartShowMessage(info));
}

Routine UINotifyMessageBar::StartShowMessage(MessageInfo info) {
  isShow = true;
  canvasGroup->alpha = 0;
  infoText->setText(info.infoStr);
  infoText->setColour(info.color);
  fadeGroup(canvasGroup, 1, fadeTime);
  // The fade-in is not awaited, so its time is added here: a message of 1 second waits 1.5, then
  // fades out for 0.5.
  co_await seconds(info.time + fadeTime);
  co_await fadeGroup(canvasGroup, 0, fadeTime);
  Clear();
}

void UINotifyMessageBar::Clear() {
  // Both must stop, or the previous message would go on fading the bar under the next text.
  _showing.stop();
  killTweens(canvasGroup);
  isShow = false;
  canvasGroup->alpha = 0;
  infoText->setText("");
}

void MessageNotifer::ShowMessageBar(MessageInfo info) {
  messageInfoQueue.push_back(std::move(info));
  auto showing = std::ranges::count_if(messageBarPool, [](auto& bar) { return bar && bar->isShow; });
  // With maxShowCount bars showing, the message stays queued until a running routine has finished
  // its own and takes it.
  if (showing < maxShowCount) run(this, ShowMessageInfoBar());
}

UINotifyMessageBar* MessageNotifer::GetEmptyMessagePopup() {
  for (auto& bar : messageBarPool) {
    if (bar && !bar->isShow) return bar->object().setActive(true), bar.get();
  }
  if (!messageBarPrefab) return nullptr;
  auto* bar = instantiate(*messageBarPrefab, messageNode.get()).get<UINotifyMessageBar>();
  if (bar) messageBarPool.push_back(bar);
  return bar;
}

Routine MessageNotifer::ShowMessageInfoBar() {
  while (!messageInfoQueue.empty()) {
    MessageInfo info = messageInfoQueue.front();
    messageInfoQueue.pop_front();
    Ref<UINotifyMessageBar> bar = GetEmptyMessagePopup();
    if (!bar) co_return;
    // New messages go to the top of the list.
    bar->object().setFirstSibling();
    co_await bar->StartShowMessage(info);
    if (bar) bar->object().setActive(false);
    co_await nextFrame();
  }
}
