#pragma once

#include "home/home_queues.h"

// What the home screen's queues do about offers and daily things: each looks whether its popup is due, and opens it.

namespace offer_checks {

using Next = HomeQueues::Next;

void removeAds(Next next);
void dailyBonus(Next next);

void firstPurchaseAtLogin(Next next);
void comboAtLogin(Next next);
void piggyBankAtLogin(Next next);
void worldCupAtLogin(Next next);

void firstPurchaseAtFinishLevel(Next next);
void comboAtFinishLevel(Next next);
void piggyBankAtFinishLevel(Next next);
void worldCupAtFinishLevel(Next next);

}  // namespace offer_checks
