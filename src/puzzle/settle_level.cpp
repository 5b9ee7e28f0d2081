/*
 * Carries the start and the end of a level over to the profile, the events, the log and the saved
 * game. beginLevel marks the level as under way, and both ways of settling clear that mark again.
 * Winning and failing call beginLevel first, so that neither settles a level that was never paid
 * for.
 */
#include "puzzle/settle_level.h"

#include "activities/activity_manager.h"
#include "foundation/event_manager.h"
#include "foundation/event_params.h"
#include "profile/profile_manager.h"
#include "puzzle/save_manager.h"
#include "puzzle/screw_game.h"

void beginLevel() {
  ProfileManager& profile = ProfileManager::Instance();
  // Makes repeated calls harmless: energy is spent and the entry counted once for each level.
  if (profile.isLevelUnderWay()) return;
  profile.setCurLevelEnter(true);
  profile.useLevelEnergy();
  ActivityManager::Instance().addEnterTimes();
}

LevelWorth settleWonLevel(const WonLevel& won) {
  ProfileManager& profile = ProfileManager::Instance();
  LevelWorth worth{won};
  beginLevel();  // a developer wins without moving anything
  ScrewGame::Instance()->LogLevelComplete();

  // Events open by the player's level: one that opens with the next has not seen this one.
  worth.eventGains = ActivityManager::Instance().levelWon(won);
  profile.addPiggyBankCoin(1);
  EventManager::Instance().TriggerEvent(EventKeys::LevelWin, LevelWin(won.difficulty));

  profile.addCurLevel();
  profile.setCurLevelEnter(false);
  SaveManager::Instance().ResetSaveManager();

  // Winning level 1 brings no energy back; from level 2 on it brings 1.
  if (won.level > 1) profile.addEnergy(1, "level_win", "", false);
  profile.addMoney(won.coins, "level_win", "", false, true);
  return worth;
}

void settleLostLevel(LevelLoss how) {
  ProfileManager& profile = ProfileManager::Instance();
  const bool hasFailed = how == LevelLoss::Failed;
  if (hasFailed) beginLevel();  // as above
  if (hasFailed || how == LevelLoss::Left) ScrewGame::Instance()->LogLevelFail(hasFailed ? "fail" : "exit");
  // Comes before the check below, so the saved state is reset even for a level that was left
  // before its first move. Such a level is logged as "exit", but no event hears of it.
  SaveManager::Instance().ResetSaveManager();

  if (!profile.isLevelUnderWay()) return;
  profile.setCurLevelEnter(false);
  ActivityManager::Instance().levelLost(how);
  if (hasFailed) EventManager::Instance().TriggerEvent(EventKeys::LevelFail);
}
