/*
 * Turns a number of keys into a stage, the progress within it and the coins of the bank.
 */
#include "activities/pass/pass_stages.h"

namespace {
// A table without a bank has no bonus stages.
int quotient(int dividend, int divisor) { return divisor == 0 ? 0 : dividend / divisor; }
// Without a bank all keys beyond the last step stay gathered.
int remainder(int dividend, int divisor) { return divisor == 0 ? dividend : dividend % divisor; }
}  // namespace

// Steps at 10 and 30, 20 keys a unit and a bank of 500 by 100: 75 keys give 2 + min(5, 45 / 20) =
// 4.
int PassStages::stageOf(int keys) const {
  for (int i = 0; i < count(); ++i) {
    if (keys < steps[size_t(i)].collectCount) return i;
  }
  return count() + std::min(quotient(maxRewardCoins, unitRewardCoins), quotient(keys - lastCount(), unitKeyCount));
}

int PassStages::neededFor(int stage) const {
  if (stage >= count()) return unitKeyCount;
  return stage <= 0 ? 0 : steps[size_t(stage)].collectCount - steps[size_t(stage) - 1].collectCount;
}

int PassStages::neededAt(int keys) const { return keys > lastCount() ? unitKeyCount : neededFor(stageOf(keys)); }

int PassStages::gatheredAt(int keys) const {
  if (keys >= lastCount()) return remainder(keys - lastCount(), unitKeyCount);
  const int stage = stageOf(keys);
  return stage == 0 ? keys : keys - steps[size_t(stage) - 1].collectCount;
}

// Those 75 keys are worth 2 * 100 = 200 coins.
int PassStages::bonusCoins(int keys) const {
  if (keys <= lastCount()) return 0;
  return std::min(quotient(keys - lastCount(), unitKeyCount) * unitRewardCoins, maxRewardCoins);
}
