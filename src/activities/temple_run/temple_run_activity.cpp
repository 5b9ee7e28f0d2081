/*
 * Takes one player through a tournament that the server ranks. A won level reaches updateScore,
 * which sends a join or the new score; the answers to these and to updateRank all pass through
 * handleServerResult, which updates the record, saves it and tells the listeners. The saved record
 * moves from Fresh to Joined or TooLate, and `finish` 1 ends it. The ranking, the server's clock
 * and the status it told last belong to this object, not to the record. Methods that take
 * `*_activityData` without a test need a record to be there.
 */
#include "activities/temple_run/temple_run_activity.h"

#include "activities/activity_manager.h"
#include "activities/record_bounds.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "foundation/event_manager.h"
#include "foundation/saved_value.h"
#include "foundation/time_util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "server_calls/http_manager.h"

namespace {

const std::string Closed = "closed";

/// The run that the server has closed last, by its `instanceId`: whoever left then still finds his prize.
SavedValue<int64_t> closedRun{"closedTempleRun", -1};

}  // namespace

void TempleRunActivity::onInit(const Json& activityConfig) {
  ActivityBase::onInit(activityConfig);
  // getBetIndex clamps to the last step and getBet reads that step, so the list must hold at least
  // one; an empty list would make the upper bound -1.
  if (_multiples.empty()) _multiples = {1};
  const Json table = ResManager::Instance()->LoadJsonConfig(_rankRewardsRef);
  readValue(memberOf(table, "forest_carnival_rank_rewards"), _rankRewards);
}

void TempleRunActivity::initActivityData() {
  // The test is true for a finished record, and for one that was not joined and whose end has
  // passed. A joined run has a deadline, so it does not match even after its end: its reward can
  // still be claimed.
  findRecord([this] {
    const ActivityData& run = *_activityData;
    return run.finish == 1 || (run.deadline < 1 && run.endTime < TimeUtil::getTimeStamp());
  });
  if (_activityData) {
    // The fire in the main popup starts where the saved bet stands, so the first opening after
    // loading shows no jump.
    lastBetIndex = getBetIndex();
    // `_rankStatus` is not in the record. Without this line a closed run would not count as ended
    // after a restart until the server had answered again.
    if (closedRun == _activityData->instanceId) _rankStatus = Closed;
    return;
  }
  beginRecord();
  if (!_activityData) return;
  _activityData->rank = -1;
  saveToLocal();
}

ActivityWindow TempleRunActivity::nextWindow() const {
  return initActivityTime(TableManager::getGameConfig().templeRunOpenWeekDays);
}

void TempleRunActivity::mendRecord(ActivityData& run) const {
  // The fallback depends on the tournament's name, which takeReply stores: with a name the player
  // counts as joined, without one as Fresh.
  run.status = within(run.status, Fresh, TooLate, run.tournamentName.empty() ? Fresh : Joined);
  run.score = std::max(run.score, 0);
  if (run.finish != 1) run.finish = 0;
}

int TempleRunActivity::getOpenLevel() const {
  int level = TableManager::getGameConfig().templeRunStartLevel;
  return level > 0 ? level : _openLevel;
}

bool TempleRunActivity::isRunOpen() const {
  if (!isKnownVersion() || !_activityData || _activityData->finish == 1) return false;
  if (ProfileManager::Instance().getCurLevel() < getOpenLevel()) return false;
  int64_t now = getServerTime();
  // Once joined, a run stays open beyond its end, so that the final places can arrive and the
  // reward can be claimed. Without a deadline it is open from start to end, both moments included.
  return _activityData->deadline > 0 || (_activityData->startTime <= now && now <= getEndTime());
}

// --- the server's clock ---

int64_t TempleRunActivity::getServerTime() const {
  const int64_t now = _serverClock.now();
  return now < 0 ? TimeUtil::getTimeStamp() : now;
}

int64_t TempleRunActivity::getEndTime() const {
  return _endTime >= 1 ? _endTime : _activityData ? _activityData->endTime : 0;
}

int64_t TempleRunActivity::getLeftTime() const {
  if (!_activityData || _activityData->finish == 1 || _activityData->status == TooLate) return 0;
  // Falls below zero after the end, which fetchFinalRank relies on.
  return getEndTime() - getServerTime();
}

void TempleRunActivity::fetchFinalRank() {
  constexpr int64_t Grace = 3000;  // milliseconds that the server has to close the tournament
  // The exchange stands last, so the flag is spent only when the other two conditions hold. At
  // -2999 ms nothing is sent, at -3000 the one request goes out. The device's clock alone cannot
  // trigger it, and a finished, late or absent run has 0 left and does not ask.
  if (_serverClock.now() >= 0 && getLeftTime() <= -Grace && !std::exchange(_finalRankAsked, true)) updateRank();
}

std::string TempleRunActivity::getLeftTimeInStr(const char* place) const {
  if (int64_t left = getLeftTime(); left > 0) return TimeUtil::getLetterTime(left / 1000, true);
  // The string_view makes this compare the text; two plain char pointers would compare by address.
  bool hasReward = std::string_view(place) == "entrance" && rewardOf(getRank());
  return LocaleManager::L(hasReward ? EnumTextKey::torch_rush_open : EnumTextKey::jungle_quest_finish_time);
}

// --- levels ---

TempleRunActivity* TempleRunActivity::getTempleRunActivity() {
  return ActivityManager::Instance().get<TempleRunActivity>(ActivityType::TEMPLE_RUN);
}

void TempleRunActivity::levelWin(int difficultFactor) {
  if (TempleRunActivity* run = getTempleRunActivity()) run->updateScore(difficultFactor);
}

/// The first win joins: what it scores is known when the server has answered.
int TempleRunActivity::levelWon(const WonLevel&) {
  if (!isOpen()) return 0;
  const int before = getScore();
  updateScore(1);
  // For a joined run with score 10 and bet 3 this gives 3. A win that joins gives 0, since its
  // score is set by the reply.
  return getScore() - before;
}

void TempleRunActivity::updateScore(int difficultFactor) {
  ActivityData& run = *_activityData;
  if (run.status == TooLate) return;
  ++run.playTimes;
  ++run.winTimes;
  // The bet is read before `betIndex` grows below, so a win counts by the step reached earlier.
  // With multiples 1, 2, 4 and index 1, a factor of 1 scores 2 and the next win scores 4; from
  // then on the index stays at the last step.
  int points = difficultFactor * getBet();
  auto answerAs = [self = Ref(this)](const char* type) {
    return [self, type](bool succeeded, const Json& reply) {
      if (self) self->handleServerResult(succeeded, reply, type);
    };
  };
  if (run.status < Joined) {
    HttpManager::Instance()->JoinTempleRun(points, answerAs("join"));
  } else {
    run.score += points;
    _changedValue += points;
    run.betIndex = std::min(run.betIndex + 1, int(_multiples.size()) - 1);
    // The whole score is sent, not the gain, so a later update also carries what a failed one did
    // not deliver.
    HttpManager::Instance()->TempleRunUpdate(run.score, run.tournamentName, false, answerAs("update"));
  }
  saveToLocal();
}

int TempleRunActivity::getBetIndex() const {
  return _activityData ? std::clamp(_activityData->betIndex, 0, int(_multiples.size()) - 1) : 0;
}

// Does not save; levelLost does so afterwards. The event sets the icon's remembered bet back to 1,
// so its next change slides from x1.
void TempleRunActivity::resetBetIndex() {
  _activityData->betIndex = 0;
  EventManager::Instance().TriggerEvent(EventKeys::ResetTempleRunLastBet);
}

void TempleRunActivity::levelLost(LevelLoss how) {
  if (!inCompetition()) return;
  // Other ways to lose a level cost the bet too, but do not count as a play.
  if (how == LevelLoss::Failed) ++_activityData->playTimes;
  resetBetIndex();
  saveToLocal();
}

void TempleRunActivity::addReviveTimes() {
  if (!inCompetition()) return;
  ++_activityData->reviveTimes;
  saveToLocal();
}

// --- what the server says ---

void TempleRunActivity::initFromServer() {
  if (isOpen() && getStatus() == Joined) updateRank();
}

void TempleRunActivity::updateRank(Answer answer) {
  // A counter, because requests can overlap. It goes down before the reply is handled, so
  // listeners and `answer` already find hasAskedInVain up to date.
  ++_asking;
  HttpManager::Instance()->TempleRunUpdate(
      getScore(), _activityData->tournamentName, true,
      [self = Ref(this), answer = std::move(answer)](bool succeeded, const Json& reply) {
        if (!self) return;
        --self->_asking;
        self->handleServerResult(succeeded, reply, "getRank", answer);
      });
}

bool TempleRunActivity::needUpdateRank() const {
  constexpr int64_t UpdateInterval = 300000;
  return _lastScore != getScore() || TimeUtil::getTimeStamp() - _lastUpdateTime > UpdateInterval;
}

void TempleRunActivity::takeReply(const Json& reply) {
  ActivityData& run = *_activityData;
  // With a missing or empty list the old rows and both stamps stay, so needUpdateRank does not
  // take the ranking for fresher than it is.
  if (const Json& rows = memberOf(reply, "rankList"); rows.is_array() && !rows.empty()) {
    _rankList = CommonExtensionMethods::ToList<RankInfo>(rows);
    _lastScore = run.score;
    _lastUpdateTime = TimeUtil::getTimeStamp();
  }
  // The present value is passed as the fallback, here and for the rank and the status, so a reply
  // that leaves a field out does not wipe it.
  run.tournamentName = readText(reply, "tournamentName", run.tournamentName);
  run.rank = int(readInteger(reply, "selfRank", run.rank));
  if (int64_t time = readInteger(reply, "serverTime"); time > 0)
    _serverClock.set(time, HttpManager::Instance()->answeredAt());
  if (int64_t time = readInteger(reply, "endTime"); time > 0) _endTime = time;
  _rankStatus = readText(reply, "status", _rankStatus);
  if (_rankStatus == Closed) {
    closedRun = run.instanceId;
  } else if (closedRun == run.instanceId) {
    closedRun.forget();  // a wrong clock had closed it
  }
}

void TempleRunActivity::join(int score) {
  ActivityData& run = *_activityData;
  run.status = Joined;
  run.joinTime = getServerTime();
  // A deadline above 0 is what marks the run as joined for isRunOpen and initActivityData.
  run.deadline = run.endTime;
  // The server's score replaces the local one. Nothing was scored before, so all of it is the
  // change to show, and needUpdateRank sees no difference.
  run.score = _lastScore = _changedValue = score;
  // The joining win counted step 0, so the next one counts step 1; getBetIndex clamps this when
  // there is a single step.
  run.betIndex = 1;
  _lastUpdateTime = TimeUtil::getTimeStamp();
  lastBetIndex = 0;
  JoinFlag = true;
  _joinPresent =
      owe({{ItemType::UnlimitedEnergy, TableManager::getGameConfig().templeRunEnergyTime}}, "temple_run_join");
}

void TempleRunActivity::handleServerResult(bool succeeded, const Json& reply, const std::string& type,
                                           const Answer& answer) {
  if (!succeeded) {
    if (answer) answer(false);
    return;
  }
  ActivityData& run = *_activityData;
  const std::string code = readText(reply, "result");
  // Settled before the status changes below, because the report further down still needs it. A
  // second join reply finds the status Joined and does not reset the score.
  const bool joins = type == "join" && run.status <= Introduced;
  if (code == ERR_SUCCESS) {
    takeReply(reply);
    if (joins) join(int(readInteger(reply, "selfScore")));
  } else if (code == ERR_TOURNAMENT_LAST_HOUR) {
    run.status = TooLate;
  } else if (code == ERR_TOURNAMENT_INVALID_NAME && _rankStatus != Closed) {  // then a reward may still wait
    run.finish = 1;
  }
  saveToLocal();

  LogManager& reports = LogManager::Instance();
  if (joins) {
    reports.logTempleRunJoin(run.index, run.eventCount, run.tournamentName, run.score, int(_rankList.size()), code, "",
                             "");
  } else if (type == "update" && _rankStatus != Closed) {
    reports.logTempleRunUpdate(run.index, run.eventCount, run.tournamentName, run.score, int(_rankList.size()),
                               run.rank, topScores(), _rankStatus, code, "", "");
  }
  if (type == "getRank") EventManager::Instance().TriggerEvent(EventKeys::RefreshRank);
  if (answer) answer(code == ERR_SUCCESS);
  // Comes last, so that the listeners and `answer` have run before the activity is ended.
  if (run.finish == 1) ActivityManager::Instance().checkActivityExpired();  // which ends this one
}

std::string TempleRunActivity::topScores() const {
  constexpr size_t Told = 10;
  std::vector<int> scores;
  for (size_t i = 0; i < std::min(Told, _rankList.size()); ++i) scores.push_back(_rankList[i].score());
  return writeJson(writeValue(scores));
}

// --- its end ---

bool TempleRunActivity::inCompetition() const {
  return _activityData && _activityData->finish != 1 && _rankStatus != Closed;
}

bool TempleRunActivity::isCompetitionEnd() const {
  // Not the opposite of inCompetition: once `finish` is 1, both are false.
  return !_activityData || (_rankStatus == Closed && _activityData->finish == 0);
}

bool TempleRunActivity::showReddot() const {
  if (getStatus() == Fresh) return true;
  return !isFinished() && isCompetitionEnd();
}

void TempleRunActivity::setStatus(int status) {
  if (getStatus() == status || !_activityData) return;
  _activityData->status = status;
  saveToLocal();
}

const TempleRunReward* TempleRunActivity::rewardOf(int rank) const {
  auto found = std::ranges::find_if(_rankRewards, [rank](const TempleRunReward& reward) {
    // Both ends belong to the range: places 4 to 10 cover rank 4 and rank 10. The result points
    // into `_rankRewards`, so it lasts only as long as that list is unchanged.
    return reward.places[0] <= rank && rank <= reward.places[1];
  });
  return found == _rankRewards.end() ? nullptr : &*found;
}

const std::vector<Item>* TempleRunActivity::getRankRewards(int rank) const {
  const TempleRunReward* reward = rewardOf(rank);
  return reward && !reward->items.empty() ? &reward->items : nullptr;
}

int TempleRunActivity::getRankBox(int rank) const {
  const TempleRunReward* reward = rewardOf(rank);
  return reward ? reward->boxId : 0;
}

std::shared_ptr<OwedReward> TempleRunActivity::claimReward() {
  ActivityData& run = *_activityData;
  // Looked up before `finish` is set. A second call finds 1 there and gets no items, so the place
  // pays once.
  const std::vector<Item>* items = run.finish == 1 ? nullptr : getRankRewards(run.rank);
  run.finish = 1;
  auto owed = items ? owe(*items, "temple_run_reward") : nullptr;
  saveToLocal();
  LogManager::Instance().logTempleRunClaim(run.index, run.eventCount, run.tournamentName, run.score,
                                           int(_rankList.size()), run.rank, topScores(), run.playTimes, run.winTimes,
                                           run.reviveTimes);
  return owed;
}

void TempleRunActivity::addTempleRunEnergy() { _joinPresent = nullptr; }  // which gives it
