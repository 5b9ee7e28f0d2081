/*
 * Keeps a race participant's score as a list of timed steps, looks up the score at a given time,
 * and fills in the local player from the profile.
 */
#include "activities/activity_player.h"

#include "profile/profile_manager.h"

void ActivityPlayer::updateScore(int time, int score) {
  scoreHistory.push_back({time, score});
  finalScore = score;
}

int ActivityPlayer::getScore(int time) {
  curScore = finalScore;
  // Steps [0, 0], [10, 5], [20, 8] give 5 at time 12; from 20 on no interval matches and
  // `finalScore` stands.
  for (size_t i = 0; i + 1 < scoreHistory.size(); ++i) {
    if (stepAt(i, 0) <= time && time < stepAt(i + 1, 0)) return curScore = stepAt(i, 1);
  }
  return curScore;
}

void ActivityPlayer::getSelfData() {
  const ProfileManager& profile = ProfileManager::Instance();
  profileId = profile.getServerPlayerId();
  startLevel = profile.getCurLevel();
  name = profile.getPlayerName();
  avatarId = profile.getAvatarId();
  frameId = profile.getAvatarFrame();
  finalScore = lastScore = 0;
  scoreHistory = {{0, 0}};
}

ActivityPlayer ActivityPlayer::initSelfData() {
  ActivityPlayer player;
  player.getSelfData();
  return player;
}
