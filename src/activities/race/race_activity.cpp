/*
 * Runs the player's race from joining to its reward and keeps it in a saved record. The robots'
 * results come with the join reply, so a ranking is worked out afresh from the seconds since the
 * join whenever somebody asks; getSortedPlayer does that, and standings() condenses it for reports
 * and decisions. startRace moves the status to Racing and finishCurRound takes it back to
 * Joinable, while a finish of 1 closes the record for good. Starting and ending a race rely on an
 * existing record and don't check for it.
 */
#include "activities/race/race_activity.h"

#include <algorithm>

#include "activities/activity_manager.h"
#include "activities/record_bounds.h"
#include "analytics/log_manager.h"
#include "foundation/event_manager.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "server_calls/http_manager.h"
#include "server_calls/race_history.h"

namespace {

constexpr size_t Lanes = 4;  // beside the player's

int64_t now() { return TimeUtil::getTimeStamp(); }

std::string asText(const std::vector<int>& numbers) { return writeJson(writeValue(numbers)); }

}  // namespace

void RaceActivity::onInit(const Json& activityConfig) {
  ActivityBase::onInit(activityConfig);
  // One goal shared by all code that asks. The configured one is a default, which a goal stored in
  // the record or sent with the join replaces.
  RaceGoalLevel = _beatLevels;
}

void RaceActivity::initActivityData() {
  findRecord([this] {  // one that was joined goes on after its window, until its own end
    // A deadline that has passed still counts as set here, so an unsettled race survives until
    // finishCurRound zeroes it or finishActivity sets finish.
    return _activityData->endTime < now() && (_activityData->finish == 1 || _activityData->deadline < 1);
  });
  if (_activityData) {
    // Zero means that no join has brought a goal yet, and the configured one stays.
    if (_activityData->goalLevel > 0) RaceGoalLevel = _activityData->goalLevel;
    return;
  }
  beginRecord();
  if (!_activityData) return;
  // One seat for each robot; startRace shuffles them.
  _activityData->seats = {0, 1, 2, 3};
  saveToLocal();
}

/// A race without its racers can be joined anew.
void RaceActivity::mendRecord(ActivityData& race) const {
  const WithinReason bounds;
  if (race.selfData) race.selfData->fields(bounds);
  for (ActivityPlayer& robot : race.robotData) robot.fields(bounds);
  race.robotData.resize(std::min(race.robotData.size(), Lanes));
  // A sorted copy is compared, so any order of the four seats passes and is kept: 2, 0, 3, 1
  // stays, while 0, 0, 1, 2 is replaced.
  std::vector<int> seats = race.seats;
  std::ranges::sort(seats);
  if (seats != std::vector{0, 1, 2, 3}) race.seats = {0, 1, 2, 3};
  if (race.finish != 1) race.finish = 0;
  race.status = within(race.status, Joinable, Racing, Joinable);
  // Keeps two rules: racing needs the player's own data, and a deadline exists only while racing.
  // A record that says Racing without that data falls back to Introduced.
  if (race.status != Racing || !race.selfData) race.status = std::min(race.status, int(Introduced)), race.deadline = 0;
}

// --- whether it runs ---

bool RaceActivity::isRunOpen() const {
  if (!isKnownVersion() || !_activityData || _activityData->finish == 1) return false;
  // The level matters only until the race has been introduced; afterwards it stays open whatever
  // the level is.
  if (_activityData->status <= Joinable && ProfileManager::Instance().getCurLevel() < getOpenLevel()) return false;
  // A joined race outlives its window, and even its own deadline, so that its result can still be
  // shown.
  return _activityData->deadline > 0 || _activityData->isOpen();
}

bool RaceActivity::showReddot() const {
  if (!_activityData) return false;
  // Marks a race not yet introduced, or one whose time ran out unsettled.
  return _activityData->status == Joinable || (_activityData->finish == 0 && activityEnd());
}

int64_t RaceActivity::getLeftTime() const {
  if (!_activityData) return 0;
  // In milliseconds, and negative once the time is over. A joined race counts to its own deadline,
  // any other to the end of the window.
  return (_activityData->deadline >= 1 ? _activityData->deadline : _activityData->endTime) - now();
}

bool RaceActivity::activityEnd() const {
  // A deadline of 0 means that no race is running, so it never counts as run out.
  return _activityData && _activityData->finish == 0 && _activityData->deadline > 0 && _activityData->deadline < now();
}

RaceActivity* RaceActivity::getRaceActivity() {
  return ActivityManager::Instance().get<RaceActivity>(ActivityType::Race);
}

RaceActivity* RaceActivity::getFinishedRaceActivity() {
  // Goes through all activities, whereas getRaceActivity asks the manager for the race by its
  // type.
  for (ActivityBase* activity : ActivityManager::Instance().getActivityMap()) {
    if (auto* race = dynamic_cast<RaceActivity*>(activity); race && race->activityEnd()) return race;
  }
  return nullptr;
}

void RaceActivity::setStatus(int status) {
  if (!_activityData || _activityData->status == status) return;
  _activityData->status = status;
  saveToLocal();
}

// --- the race ---

void RaceActivity::startRace(const Json& joinReply) {
  ActivityData& race = *_activityData;
  // A missing or zero goal leaves the earlier one in force.
  if (int64_t goal = readInteger(joinReply, "scoreNeed"); goal > 0) RaceGoalLevel = race.goalLevel = int(goal);
  int64_t length = _eventTime;
  // The reply counts in seconds, the configuration in milliseconds: 1800 becomes 1800000.
  if (int64_t seconds = readInteger(joinReply, "eventDuration"); seconds >= 1) length = seconds * 1000;

  race.status = Racing;
  race.joinTime = now();
  race.deadline = race.joinTime + length;
  race.selfData = ActivityPlayer::initSelfData();
  race.robotData.clear();
  readValue(memberOf(joinReply, "historyRecords"), race.robotData);
  // The same limit as in mendRecord: there are no seats for more.
  race.robotData.resize(std::min(race.robotData.size(), Lanes));
  race.mode = readText(joinReply, "mode");
  race.controlDirection = readText(joinReply, "controlDirection");
  race.playTime = race.playTimes = race.winTimes = race.reviveTimes = 0;
  ++race.round;
  Util::shuffle(race.seats);
  const Json history = readRaceHistory();
  // The history is written when a race ends, so this race's number is one above the last one
  // stored there.
  race.eventCount = int(readInteger(history, "eventCount")) + 1;
  saveToLocal();

  constexpr int Never = 99999999;
  std::vector<int> finishTimes, recentScores;
  for (const ActivityPlayer& robot : race.robotData) {
    // -1 stands for a robot that won't reach the goal.
    finishTimes.push_back(robot.finalScore >= RaceGoalLevel ? robot.getFinalScoreTime() : -1);
  }
  // Times below 1 sort as if they were huge: -1, 300, 120 becomes 120, 300, -1. The front is then
  // the fastest arrival, or -1 if none arrives.
  std::ranges::sort(finishTimes, {}, [](int time) { return time < 1 ? Never : time; });
  for (const Json& record : memberOf(history, "recentRecords")) {
    recentScores.push_back(int(readInteger(record, "winTimes")));
  }
  LogManager::Instance().logRaceJoin(race.round, race.eventCount, finishTimes.empty() ? -1 : finishTimes.front(),
                                     asText(finishTimes), race.mode, race.controlDirection, asText(recentScores), "",
                                     "");
  tellAbout(EventKeys::ActivityStatusChanged);
}

void RaceActivity::levelWin(int score) {
  if (RaceActivity* race = getRaceActivity()) race->takeScore(score);
}

int RaceActivity::levelWon(const WonLevel&) { return isOpen() && takeScore(1) ? 1 : 0; }

bool RaceActivity::takeScore(int score) {
  const int time = getPlayTime();
  // Refuses wins before the join, after the goal or after the deadline. It also drops those within
  // the first second, where the play time is still 0.
  if (!isRacing() || activityEnd() || time == 0) return false;  // or it was won before the race began
  ActivityData& race = *_activityData;
  // Counts the full gain, while the score below stops at the goal: with a goal of 5 and a score of
  // 4, a gain of 3 gives 5.
  race.winTimes += score;
  race.selfData->updateScore(time, std::min<int>(race.selfData->finalScore + score, RaceGoalLevel));
  race.playTime = time;
  saveToLocal();
  _changedValue = 1;
  logRaceUpdate();
  return true;
}

void RaceActivity::addEnterTimes() {
  // Entries after the goal is reached no longer count, as isRacing is false by then.
  if (!isRacing()) return;
  ++_activityData->playTimes;
  _activityData->playTime = getPlayTime();
  saveToLocal();
}

void RaceActivity::addReviveTimes() {
  if (!isRacing()) return;
  ++_activityData->reviveTimes;
  saveToLocal();
}

// --- who is where ---

int RaceActivity::getPlayTime() const {
  // Whole seconds, rounded down. A clock set back before the join gives 0 instead of a negative
  // time.
  return _activityData ? int(std::max<int64_t>(0, now() - _activityData->joinTime) / 1000) : 0;
}

// The pointers lead into the record itself, so they hold only until its robots are replaced.
// Although const, the call refreshes everybody's curScore.
std::vector<ActivityPlayer*> RaceActivity::getSortedPlayer(bool reduce) const {
  std::vector<ActivityPlayer*> players;
  if (!_activityData || !_activityData->selfData) return players;
  ActivityPlayer* self = &*_activityData->selfData;
  players.push_back(self);
  for (ActivityPlayer& robot : _activityData->robotData) players.push_back(&robot);
  for (ActivityPlayer* player : players) player->getScore(getPlayTime());
  // Higher scores come first, and equal ones go by the earlier time: 3 at second 150 stands before
  // 3 at second 200. On a full tie the player leads, since he was put in first and the sort is
  // stable.
  std::ranges::stable_sort(players, {}, [&](const ActivityPlayer* player) {
    int score = reduce && player == self ? std::max(self->finalScore - 1, 0) : player->curScore;
    return std::pair(-score, player->getFinalScoreTime());
  });
  return players;
}

/// The ranking of this moment, as reports and the history want it.
struct RaceActivity::Standings {
  std::vector<int> scores;  ///< the first one's first
  int selfRank = -1, selfScore = -1;
  int robotScore = -1, robotTime = -1;  ///< of the best one beside the player
};

RaceActivity::Standings RaceActivity::standings() const {
  Standings standings;
  // Without the player's data the list is empty, so the loop never touches the record and all
  // values stay -1.
  for (const ActivityPlayer* player : getSortedPlayer()) {
    standings.scores.push_back(player->curScore);
    if (player == &*_activityData->selfData) {
      // The score was just added, so the count is the rank, from 1.
      standings.selfRank = int(standings.scores.size());
      // The list is sorted, so the first one who isn't the player is the best robot.
      standings.selfScore = player->curScore;
    } else if (standings.robotScore < 0) {
      standings.robotScore = player->curScore;
      standings.robotTime = player->getFinalScoreTime();
    }
  }
  return standings;
}

// Outside a race, and for the -1 of an empty ranking, this is 0.
int RaceActivity::getSelfRank() const { return getStatus() == Racing ? std::max(standings().selfRank, 0) : 0; }
int RaceActivity::getSelfScore() const { return getStatus() == Racing ? std::max(standings().selfScore, 0) : 0; }

bool RaceActivity::goalComplete() const {
  return _activityData && _activityData->selfData && _activityData->selfData->finalScore >= RaceGoalLevel;
}

bool RaceActivity::curRoundFinish() const {
  if (getStatus() != Racing) return false;
  Standings now = standings();
  auto arrived = std::ranges::count_if(now.scores, [](int score) { return score >= RaceGoalLevel; });
  // The count includes the player, but once he has arrived the first condition holds already. The
  // second therefore means three robots, who fill all places with a reward.
  return now.selfScore >= RaceGoalLevel || arrived >= 3;
}

void RaceActivity::updateLastScore() {
  bool changed = false;
  // Fetching the list brings curScore up to date. Afterwards lastScore equals it, so a second call
  // at the same standing saves nothing.
  for (ActivityPlayer* player : getSortedPlayer()) {
    changed |= player->lastScore != player->curScore;
    player->lastScore = player->curScore;
  }
  if (changed) saveToLocal();
}

// --- its end ---

bool RaceActivity::finishCurRound() {
  ActivityData& race = *_activityData;
  // Must come before the deadline is cleared, because activityEnd needs it.
  race.finish = activityEnd() || _entry == 1 || race.endTime < now();  // there is none to join after this one
  race.deadline = 0;
  race.status = Joinable;
  saveToLocal();
  // Works although the status is Joinable again: the standings need the player's data, which stays
  // until the next join.
  syncToServer(true);
  return race.finish == 1;
}

std::shared_ptr<OwedReward> RaceActivity::claimReward() {
  // Asked before finishCurRound, which ends the Racing status and would turn the rank into 0.
  int place = getSelfRank();
  // A good rank alone isn't enough, the goal must be reached. A null result leaves the race as it
  // is, still to be ended.
  if (place < 1 || place > int(rewardList.size()) || !goalComplete()) return nullptr;
  finishCurRound();
  _lastRank = place;
  return owe(rewardList[size_t(place) - 1], "race_reward");
}

void RaceActivity::finishActivity() {
  // Only this flag closes the record; status and deadline stay as they were.
  _activityData->finish = 1;
  saveToLocal();
  syncToServer(false);
}

void RaceActivity::syncToServer(bool claim) {
  const ActivityData& race = *_activityData;
  if (!race.selfData) return;
  HttpManager::Instance()->SaveRaceRecord(writeValue(*race.selfData));
  Standings end = standings();
  saveHistoryData(end.robotTime, end.selfRank);
  // The claim is reported for rounds ended by finishCurRound, not for those closed by
  // finishActivity.
  if (!claim) return;
  LogManager::Instance().logRaceClaim(race.round, end.selfRank, end.selfScore, end.robotScore, asText(end.scores),
                                      race.playTimes, race.winTimes, race.reviveTimes, race.eventCount, race.mode,
                                      race.controlDirection, race.playTime);
}

void RaceActivity::saveHistoryData(int firstTime, int rank) const {
  constexpr size_t RacesKept = 7;
  const ActivityData& race = *_activityData;
  Json history = readRaceHistory();
  // A history without a count or a proper list starts with an empty list.
  if (!history.contains("eventCount") || !memberOf(history, "recentRecords").is_array()) {
    history["recentRecords"] = Json::array();
  }
  history["eventCount"] = race.eventCount;
  // The count above is stored for each race, but a race enters the list only from its third level
  // entry on.
  if (race.playTimes > 2) {
    Json& records = history["recentRecords"];
    records.push_back({{"mode", race.mode},
                       {"firstTime", firstTime},
                       {"winTimes", race.winTimes},
                       {"playTimes", race.playTimes},
                       {"playTime", race.playTime},
                       {"rank", rank},
                       {"controlDirection", race.controlDirection}});
    // One record is added at a time, so an eighth pushes out the oldest.
    if (records.size() > RacesKept) records.erase(0);
  }
  writeRaceHistory(history);
}

void RaceActivity::logRaceUpdate() const {
  const ActivityData& race = *_activityData;
  Standings now = standings();
  LogManager::Instance().logRaceUpdate(race.round, now.selfRank, now.selfScore, now.robotScore, asText(now.scores),
                                       race.playTimes, race.winTimes, race.reviveTimes, int(getLeftTime() / 1000),
                                       "win", race.eventCount, race.mode, race.controlDirection);
}
