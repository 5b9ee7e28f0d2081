#pragma once

#include "home/home_queues.h"

// What the home screen's queues do about the pinball event.

namespace pinball_checks {

using Next = HomeQueues::Next;

void boardAtLogin(Next next);
void offerAtLogin(Next next);
void boardAtFinishLevel(Next next);

}  // namespace pinball_checks
