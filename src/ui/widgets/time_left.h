#pragma once

#include <functional>

#include "engine/text/label.h"
#include "ui/core/popup_base.h"

/// Writes into a label how long it is until `end` (UTC milliseconds, asked anew each second), for as long as the label
/// lives. When that has passed, the last text stays.
void showTimeLeft(const Ref<Label>& label, std::function<int64_t()> end, bool showHour = false);

/// When the device's day ends, by UTC.
int64_t nextMidnight();

/// What a page was about has ended while it was open, and there is nothing left to do on it.
void closeWithEvent(UIPopupBase& page);
