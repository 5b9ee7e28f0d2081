#pragma once

#include "home/home_queues.h"

// What the home screen's queues do about the winning streak.

namespace streak_checks {

using Next = HomeQueues::Next;

void start(Next next);
void newTier(Next next);
void finish(Next next);
void icon(Next next);

}  // namespace streak_checks
