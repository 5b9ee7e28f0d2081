/*
 * Refreshes a countdown label from an end time that may move, and closes pages whose time is over.
 */
#include "ui/widgets/time_left.h"

#include "assets/locale_manager.h"
#include "engine/time/timers.h"
#include "foundation/time_util.h"
#include "ui/widgets/tips.h"

void showTimeLeft(const Ref<Label>& label, std::function<int64_t()> end, bool showHour) {
  auto show = [label, end = std::move(end), showHour] {
    // Whole seconds are shown: 1500 ms left gives 1, and 999 gives 0.
    int64_t left = end() - TimeUtil::getTimeStamp();
    if (left > 0) label->setText(TimeUtil::getLetterTime(left / 1000, showHour));
  };
  show();
  every(label, 1, show);
}

int64_t nextMidnight() { return TimeUtil::getTomorrowTimestamp(TimeUtil::getTimeStamp()); }

void closeWithEvent(UIPopupBase& page) {
  // A page already on its way out gets no second message.
  if (page.isClosing()) return;
  TipsController::showBlackTips(EnumTextKey::common_event_over);
  page.Close();
}
