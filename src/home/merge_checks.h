#pragma once

#include "home/home_queues.h"

// What the home screen's queues do about the merge event.

namespace merge_checks {

using Next = HomeQueues::Next;

void finishAtLogin(Next next);
void parcelsAtLogin(Next next);
void passAtLogin(Next next);  ///< unless the parcels have just opened
void boardAtFinishLevel(Next next);
void boardOnReturnHome(Next next);

}  // namespace merge_checks
