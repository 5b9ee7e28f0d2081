/*
 * Runs the quest on its saved record, from the draw of the players to the claim of the treasure.
 * `startQuest` fixes in advance how many are left after each level, and `enterLevel` marks the
 * next level as one that counts. A win is first noted by `keepWin` and then settled by
 * `finishLevel`; a loss is settled at once by `levelFail`. Both end in `goToNextLevel`, which lets
 * players fall and leaves a result to be seen, until `takeResult` clears it. `winCacheParam1`
 * holds the noted win, `winCacheParam2` the unseen result.
 */
#include "activities/jungle_quest/quest_activity.h"

#include <algorithm>

#include "activities/activity_manager.h"
#include "activities/record_bounds.h"
#include "analytics/log_manager.h"
#include "foundation/event_manager.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"

namespace {

int64_t now() { return TimeUtil::getTimeStamp(); }

/// As many portraits as there are players, each of the `kinds` in its turn, mixed.
std::vector<int> drawPortraits(int kinds) {
  std::vector<int> portraits;
  // With 8 kinds the first four appear 13 times and the others 12 times. `kinds` has to be above
  // 0, as it divides.
  for (int i = 0; i < QuestActivity::Players; ++i) portraits.push_back(i % kinds + 1);
  Util::shuffle(portraits);
  return portraits;
}

/// How many are left after each level: fewer each time, and the finalists after the last.
std::vector<int> drawSurvivors(int finalPlayers) {
  // The finalists are taken off the bound here and added to each number after the sort: with 10 of
  // them, a drawn 40 means 50 players left. With the finalists at the end the list has seven
  // entries, one for each level.
  std::vector<int> survivors = Util::Pick(QuestActivity::Players - 1 - finalPlayers, QuestActivity::Levels - 1);
  std::ranges::sort(survivors, std::greater());
  for (int& left : survivors) left += finalPlayers;
  survivors.push_back(finalPlayers);
  return survivors;
}

/// Moves what lies behind the first `count` to `gone`, and mixes both.
void part(std::vector<int>& stay, std::vector<int>& gone, int count) {
  // A list shorter than `count` stays whole and nobody falls. `gone` is replaced, not extended, so
  // it holds the fallen of the last level only.
  auto border = stay.begin() + std::min(ptrdiff_t(count), ptrdiff_t(stay.size()));
  gone.assign(border, stay.end());
  stay.erase(border, stay.end());
  Util::shuffle(stay);
  Util::shuffle(gone);
}

}  // namespace

void QuestActivity::onInit(const Json& activityConfig) {
  ActivityBase::onInit(activityConfig);
  // The draw in `startQuest` needs a weight for each number of finalists, so an entry without
  // matching lists is refused before a run can begin.
  if (_finalPlayersRange.empty() || _finalPlayersRange.size() != _finalPlayersWeight.size()) {
    throw std::invalid_argument("finalPlayersRange and finalPlayersWeight differ in length");
  }
}

void QuestActivity::initActivityData() {
  // True once the event's window has ended and the run is finished or has no deadline. A run that
  // still has a deadline fails this test, even after the window's end.
  findRecord([this] {
    const ActivityData& quest = *_activityData;
    return quest.endTime < now() && (quest.finish == 1 || quest.deadline < 1);
  });
  _activityData ? finishLevel() : beginRecord();  // earlier versions left a won level to the home screen
}

/// A run that doesn't add up ends, and the player may start another.
void QuestActivity::mendRecord(ActivityData& quest) const {
  // A negative number would turn into a huge one as `size_t`.
  const size_t left = size_t(std::max(quest.leftPlayers, 0));
  // With nobody left, as before the first start, only the ranges count. Otherwise there must be
  // one avatar and one frame for each player left: 40 players with 39 frames don't add up.
  const bool addsUp = within(quest.level, 0, Levels, -1) >= 0 && within(quest.leftPlayers, 0, Players, -1) >= 0 &&
                      (left == 0 || (quest.leftPlayersList.size() == size_t(Levels) && quest.finalPlayers >= 1 &&
                                     quest.playerAvatars.size() == left && quest.playerFrames.size() == left));
  if (quest.finish != 1) quest.finish = 0;
  quest.status = within(quest.status, Fresh, Lost, Fresh);
  // Each fallen avatar needs a frame, so missing ones become frame 1 and surplus ones go, even in
  // a record that adds up.
  quest.dieFrames.resize(quest.dieAvatars.size(), 1);
  if (addsUp) return;
  // `leftPlayers` at 0 makes `openActivityMain` offer the start again. The round and the number of
  // finalists stay as they are.
  quest.status = Fresh;
  quest.level = quest.leftPlayers = quest.lastLeftPlayers = quest.enterLevel = quest.winCacheParam1 =
      quest.winCacheParam2 = 0;
  quest.deadline = quest.nextStartTime = 0;
  quest.playerAvatars.clear(), quest.playerFrames.clear();
}

// --- whether it runs ---

bool QuestActivity::isRunOpen() const {
  if (!isKnownVersion() || !_activityData || _activityData->finish == 1) return false;
  if (ProfileManager::Instance().getCurLevel() < getOpenLevel()) return false;
  // A deadline keeps the run open even when it has passed, so the player can still be told that
  // the time was up.
  return _activityData->deadline > 0 || _activityData->isOpen();
}

bool QuestActivity::showReddot() const {
  if (!_activityData) return false;
  const ActivityData& quest = *_activityData;
  if (quest.deadline > 0) return quest.deadline < now() && quest.finish != 1;  // its time was up
  // `nextStartTime` stays set when the pause after a loss has passed; only then does the mark come
  // back.
  const bool mayTryAgain = quest.status == Lost && quest.nextStartTime > 0 && quest.nextStartTime <= now();
  return (quest.status == Fresh || mayTryAgain) && getLeftTime() > 0;
}

int64_t QuestActivity::getLeftTime() const {
  if (!_activityData) return 0;
  const ActivityData& quest = *_activityData;
  // During the pause the time runs to the next start or to the end of the window, whichever is
  // first: with two hours of pause and one hour of window left, it shows one hour.
  if (quest.nextStartTime > now()) return std::min(quest.nextStartTime, quest.endTime) - now();
  return (quest.deadline >= 1 ? quest.deadline : quest.endTime) - now();
}

float QuestActivity::getProgress() const {
  int level = _activityData && _activityData->nextStartTime < 1 ? getQuestLevel() : 0;
  // Level 1 fills 0.214 and level 6 fills 0.784; the last level jumps to 1. After a loss it is 0
  // until a new start clears `nextStartTime`.
  return level < 1 ? 0 : level >= Levels ? 1 : float(level) * 0.114f + 0.1f;
}

QuestActivity* QuestActivity::getQuestActivity() {
  return ActivityManager::Instance().get<QuestActivity>(ActivityType::JUNGLE_QUEST);
}

void QuestActivity::setStatus(int status) {
  if (!_activityData || _activityData->status == status) return;
  _activityData->status = status;
  saveToLocal();
}

// --- a run ---

void QuestActivity::startQuest() {
  ActivityData& quest = *_activityData;
  const ProfileManager& profile = ProfileManager::Instance();
  quest.playerAvatars = drawPortraits(profile.avatarCount);
  quest.playerFrames = drawPortraits(profile.frameCount);
  quest.dieAvatars.clear(), quest.dieFrames.clear();
  quest.lastLeftPlayers = quest.leftPlayers = Players;
  quest.level = quest.enterLevel = quest.reviveTimes = quest.winCacheParam1 = quest.winCacheParam2 = 0;
  quest.status = Introduced;
  // The run has its own time from here on and may outlast the event's window.
  quest.deadline = now() + _eventTime;
  quest.nextStartTime = 0;
  quest.finalPlayers = Util::getRandomValueWithWeight(_finalPlayersRange, _finalPlayersWeight);
  quest.leftPlayersList = drawSurvivors(quest.finalPlayers);
  ++quest.round;
  saveToLocal();
  LogManager::Instance().logQuestJoin(quest.index, quest.round);
}

void QuestActivity::enterLevel() {
  // After a loss `nextStartTime` stays above 0 until `startQuest`, so levels don't count before
  // the player joins again. Before the first start the deadline of 0 keeps them out.
  if (!isOpen() || _activityData->nextStartTime > 0 || _activityData->deadline <= now()) return;
  if (getQuestLevel() >= Levels) return;  // the treasure waits
  _activityData->enterLevel = 1;
  saveToLocal();
}

bool QuestActivity::inQuest() const {
  return _activityData && _activityData->enterLevel == 1 && now() < _activityData->deadline;
}

void QuestActivity::cacheWinInfo() {
  if (QuestActivity* quest = getQuestActivity()) quest->keepWin();
}

// Gives 1 if the win took the player a stone further and 0 if it didn't count.
int QuestActivity::levelWon(const WonLevel&) {
  if (!isOpen()) return 0;
  const int before = getQuestLevel();
  keepWin();
  finishLevel();
  return getQuestLevel() - before;
}

void QuestActivity::keepWin() {
  ActivityData& quest = *_activityData;
  if (quest.enterLevel == 0) return;
  if (quest.deadline < now()) {
    // A win after the deadline is dropped, and with the mark gone `levelFail` ignores this level
    // too.
    quest.enterLevel = 0;
  } else {
    quest.winCacheParam1 = 1;
  }
  saveToLocal();
}

bool QuestActivity::takeResult() {
  if (!hasResult()) return false;
  _activityData->winCacheParam2 = 0;
  saveToLocal();
  return true;
}

void QuestActivity::finishLevel() {
  if (!lastLevelWin()) return;
  ActivityData& quest = *_activityData;
  // Cleared first, so that a second call settles nothing. The record is saved before the listeners
  // hear of the progress and read it.
  quest.winCacheParam1 = 0;
  goToNextLevel();
  saveToLocal();
  tellProgress();
  LogManager::Instance().logQuestAdvance(quest.index, quest.round, quest.level, quest.leftPlayers, quest.reviveTimes);
}

void QuestActivity::levelFail() {
  if (!_activityData || _activityData->enterLevel == 0) return;
  ActivityData& quest = *_activityData;
  // Logged before `goToNextLevel`, with the level and the players as they were when it was lost.
  LogManager::Instance().logQuestFail(quest.index, quest.round, quest.level, quest.leftPlayers, "level_fail");
  quest.deadline = 0;
  quest.nextStartTime = now() + _failCooldown;
  quest.status = Lost;
  goToNextLevel();  // the others go on
  saveToLocal();
  tellProgress();
}

void QuestActivity::goToNextLevel() {
  ActivityData& quest = *_activityData;
  quest.enterLevel = 0;
  quest.winCacheParam2 = 1;
  quest.lastLeftPlayers = quest.leftPlayers;
  size_t level = size_t(quest.level);
  // The list is read for the first six levels; the seventh, or a list that is too short, takes
  // `finalPlayers`. At level 0 the first entry counts.
  int target = level + 1 < quest.leftPlayersList.size() ? quest.leftPlayersList[level] : quest.finalPlayers;
  // The number can only fall, and both portrait lists are cut to it, which keeps them equal in
  // length as `mendRecord` demands.
  quest.leftPlayers = std::min(target, quest.leftPlayers);
  part(quest.playerAvatars, quest.dieAvatars, quest.leftPlayers);
  part(quest.playerFrames, quest.dieFrames, quest.leftPlayers);
  quest.level = std::min(quest.level + 1, Levels);
}

void QuestActivity::addReviveTimes() {
  if (!isOpen()) return;
  ++_activityData->reviveTimes;
  saveToLocal();
}

void QuestActivity::tellProgress() const { tellAbout(EventKeys::ActivityProgressChange); }

// --- the treasure ---

int QuestActivity::getPrize() const {
  int sharers = std::max(1, _activityData->finalPlayers);
  // Counts in tens and rounds up: 7 sharers get (1000 + 6) / 7 = 143 tens, so 1430 coins each.
  return (Treasure / 10 + sharers - 1) / sharers * 10;
}

std::shared_ptr<OwedReward> QuestActivity::claimPrize() {
  if (getQuestLevel() < Levels || isFinished()) return nullptr;
  // Marked as finished before the coins are owed, so that the share is given out once.
  _activityData->finish = 1;
  return owe({{ItemType::Coin, getPrize()}}, "quest_reward", std::to_string(_activityData->finalPlayers));
}
