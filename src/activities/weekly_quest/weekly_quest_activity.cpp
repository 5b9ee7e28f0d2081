/*
 * Runs the weekly tasks, whose stars open a row of chests. Won and lost levels and logins become
 * counts by task type, and DealQuest applies them to every unlocked task still in progress, then
 * saves and sends the news. A task goes from InProgress to Claimable to Claimed; claimTask makes
 * the last step, adds the stars and hands out each chest they reach. Progress is matched to
 * QuestList by position, so both must keep the same order, and claimedRewardIndex names the last
 * chest given, -1 for none.
 */
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "foundation/event_params.h"

#include <algorithm>
#include <cmath>

#include "activities/activity_manager.h"
#include "activities/record_bounds.h"
#include "analytics/log_manager.h"
#include "foundation/happenings.h"
#include "foundation/time_util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"

using Progress = WeeklyQuestProgressData;

bool WeeklyQuestActivity::isUnlocked(const WeeklyQuestQuestConfig& task) {
  return ProfileManager::Instance().getCurLevel() >= task.unlockLevel;
}

void WeeklyQuestActivity::onInit(const Json& activityConfig) {
  ActivityBase::onInit(activityConfig);
  const ActivityManager& manager = ActivityManager::Instance();
  readValue(manager.GetWeeklyQuestList(_quests), QuestList);
  readValue(manager.GetWeeklyQuestRewardList(_rewards), RewardList);
}

void WeeklyQuestActivity::initActivityData() {
  findRecord([this] { return _activityData->isPast(); });
  if (_activityData || !isLevelReached()) return;
  beginRecord();
  if (!_activityData) return;
  // One entry for each task, since the loops index both lists with the same number.
  data()->weeklyQuestProgressDatas.resize(QuestList.size());
  saveToLocal();
  LogManager::Instance().LogWeeklyQuestOpen(_activityId);
}

/// It begins when the player gets it.
ActivityWindow WeeklyQuestActivity::nextWindow() const {
  const int64_t now = TimeUtil::getTimeStamp();
  return {now, now + _duration, 0, true};
}

/// The list of tasks may also have grown since. Chests that the stars had reached are paid.
void WeeklyQuestActivity::mendRecord(ActivityData& record) const {
  auto& quest = static_cast<WeeklyQuestActivityData&>(record);
  // Only ever grows, so every task of the list has an entry and no saved one is cut off.
  quest.weeklyQuestProgressDatas.resize(std::max(QuestList.size(), quest.weeklyQuestProgressDatas.size()));
  int stars = 0;
  for (size_t i = 0; i < QuestList.size(); ++i) {
    Progress& task = quest.weeklyQuestProgressDatas[i];
    task.status = within(task.status, Progress::InProgress, Progress::Claimed, Progress::InProgress);
    task.progressValue = within(task.progressValue, 0, QuestList[i].count, 0);
    if (task.status == Progress::Claimed) stars += QuestList[i].reward;
  }
  quest.totalStarCount = within(quest.totalStarCount, 0, WithinReason::Most, stars);
  // Counts the chests within reach. With points of 10, 20 and 30 and 25 stars that is two, which
  // makes index 1 the last one paid. This relies on the points rising from chest to chest.
  const auto reached = std::ranges::count_if(
      RewardList, [&](const WeeklyQuestRewardConfig& chest) { return chest.points <= quest.totalStarCount; });
  quest.claimedRewardIndex = within(quest.claimedRewardIndex, -1, int(RewardList.size()) - 1, int(reached) - 1);
}

bool WeeklyQuestActivity::isRunOpen() const {
  if (!isKnownVersion() || !_activityData) return false;
  // A run that was started stays open even if the required level is no longer reached; the level
  // only matters while status is 0.
  return (_activityData->status != 0 || isLevelReached()) && _activityData->isOpen();
}

void WeeklyQuestActivity::startActivity() {
  _activityData->status = 2;
  saveToLocal();
}

void WeeklyQuestActivity::markShown() {
  if (!ShowNewMark()) return;
  data()->newShowed = 1;
  saveToLocal();
  tellAbout(EventKeys::ActivityStatusChanged);
}

WeeklyQuestActivity* WeeklyQuestActivity::getCurrent() {
  return dynamic_cast<WeeklyQuestActivity*>(ActivityManager::Instance().GetCurWeeklyQuestActivity());
}

void WeeklyQuestActivity::CheckOpen() {
  WeeklyQuestActivity* quest = getCurrent();
  if (quest && quest->isLevelReached() && !quest->_activityData) quest->initActivityData();
}

void WeeklyQuestActivity::CheckActivityEnd() {
  WeeklyQuestActivity* quest = getCurrent();
  // Unlike CheckOpen, this also replaces a record whose time is over.
  if (quest && quest->isLevelReached() && (!quest->_activityData || quest->_activityData->isPast()))
    ActivityManager::Instance().StartNewWeeklyQuest();
}

// --- tasks ---

/// Whether the task has changed.
bool WeeklyQuestActivity::advance(const WeeklyQuestQuestConfig& task, Progress& progress, int amount) {
  int reached = progress.progressValue + amount;
  if (task.questType == WEEKLY_QUEST_WIN_COMBO) {
    // An amount of 0 is how levelLost reports a broken streak.
    reached = amount == 0 ? 0 : progress.progressValue + 1;  // in a row, one at a time; a loss begins anew
    data()->isWinCombo = amount != 0 && reached < task.count;
  } else if (task.questType == WEEKLY_QUEST_LOGIN_COMBO) {
    // CheckLogin passes the whole length of the streak, so it replaces the old value instead of
    // being added.
    reached = amount;
  }
  // The surplus is cut: progress 3 plus 4 in a task of 5 is stored as 5, and the task becomes
  // Claimable.
  progress.setProgress(std::min(reached, task.count));
  if (reached >= task.count) progress.status = Progress::Claimable;
  // True only once the goal is reached; DealQuest notes smaller steps by itself.
  return progress.status == Progress::Claimable;
}

void WeeklyQuestActivity::DealQuest(const std::map<int, int>& countsByTask) {
  if (!isOpen()) return;
  std::vector<size_t> completed;
  bool changed = false;
  for (size_t i = 0; i < QuestList.size(); ++i) {
    const WeeklyQuestQuestConfig& task = QuestList[i];
    Progress& progress = data()->weeklyQuestProgressDatas[i];
    auto count = countsByTask.find(task.questType);
    // Finished tasks are passed over, so neither a later win nor a lost streak can touch them.
    if (count == countsByTask.end() || progress.status != Progress::InProgress || !isUnlocked(task)) continue;
    changed = true;
    if (advance(task, progress, count->second)) completed.push_back(i);
  }
  if (!changed) return;
  saveToLocal();
  tellAbout(EventKeys::ActivityStatusChanged);
  // Completed tasks are announced after the save and after the general news. The pointers lead
  // into the live lists, so a listener that keeps them must not outlast a resize.
  for (size_t i : completed) {
    QuestDataChanged param;
    param.config = &QuestList[i];
    param.data = &data()->weeklyQuestProgressDatas[i];
    EventManager::Instance().TriggerEvent(EventKeys::QuestDataChanged, param);
  }
}

int WeeklyQuestActivity::levelWon(const WonLevel& won) {
  std::map<int, int> counts = won.screws;  // tasks are numbered as the colours are
  // Sums over won.screws rather than counts, which is being changed. Four of one colour and six of
  // another add ten to the task for any colour.
  for (auto [colour, count] : won.screws) counts[WEEKLY_QUEST_COLLECT_SCREW_ANY] += count;
  counts[WEEKLY_QUEST_WIN] = counts[WEEKLY_QUEST_WIN_COMBO] = 1;
  counts[WEEKLY_QUEST_COLLECT_GOLD] = won.coins;
  DealQuest(counts);
  return 0;
}

void WeeklyQuestActivity::levelLost(LevelLoss how) {
  // Other ways of leaving a level do not break the streak.
  if (how == LevelLoss::Failed) DealQuest({{WEEKLY_QUEST_WIN_COMBO, 0}});
}

void WeeklyQuestActivity::CheckLogin() {
  if (!isOpen()) return;
  auto countsLogins = [](const WeeklyQuestQuestConfig& task) {
    return task.questType == WEEKLY_QUEST_LOGIN || task.questType == WEEKLY_QUEST_LOGIN_COMBO;
  };
  // The first login task in the list decides for all of them: while it is locked, the day is not
  // even recorded.
  auto task = std::ranges::find_if(QuestList, countsLogins);
  if (task == QuestList.end() || !isUnlocked(*task)) return;
  if (!TimeUtil::isNewDay(data()->lastLoginDay)) return;
  // The exchange stores today and yields the day before it. From day 100 to 101 one has passed and
  // the streak grows; from 100 to 103 it starts again at 1.
  const int today = TimeUtil::getDaysOfToday(), passed = today - std::exchange(data()->lastLoginDay, today);
  data()->consecutiveLoginDay = passed == 1 ? data()->consecutiveLoginDay + 1 : 1;
  DealQuest({{WEEKLY_QUEST_LOGIN_COMBO, data()->consecutiveLoginDay}, {WEEKLY_QUEST_LOGIN, 1}});
  // DealQuest does not save when no login task is in progress, yet the day and the streak must be
  // kept.
  saveToLocal();
}

int WeeklyQuestActivity::GetUnclaimedQuestCount() const {
  if (!isOpen()) return 0;
  return int(std::ranges::count(record()->weeklyQuestProgressDatas, int(Progress::Claimable), &Progress::status));
}

int WeeklyQuestActivity::getTaskProgress() const {
  // Answers on a scale with special values: -1 when closed, 100 when a reward waits, 1000 when no
  // task is in progress, otherwise the percentage of the furthest task.
  if (!isOpen()) return -1;
  if (GetUnclaimedQuestCount() > 0) return 100;
  double furthest = -1;
  for (size_t i = 0; i < QuestList.size(); ++i) {
    const Progress& progress = record()->weeklyQuestProgressDatas[i];
    if (progress.status != Progress::InProgress) continue;
    furthest = std::max(furthest, double(progress.progressValue) / std::max(1, QuestList[i].count));
  }
  // 2 of 3 gives 67. 199 of 200 would round to 100, which is kept for a waiting reward, so it is
  // held at 99.
  return furthest < 0 ? 1000 : std::min(99, int(std::nearbyint(furthest * 100)));
}

// --- stars and chests ---

std::optional<std::vector<WeeklyQuestActivity::ReachedChest>> WeeklyQuestActivity::claimTask(size_t task) {
  // An empty optional means that nothing was claimed; an empty list means that the task was
  // claimed but its stars reached no new chest.
  if (!isOpen() || task >= QuestList.size()) return {};
  WeeklyQuestActivityData& quest = *data();
  Progress& progress = quest.weeklyQuestProgressDatas[task];
  if (progress.status != Progress::Claimable) return {};
  const WeeklyQuestQuestConfig& config = QuestList[task];
  const int secondsLeft = int(getLeftTime() / 1000);
  progress.status = Progress::Claimed;
  quest.totalStarCount += config.reward;
  LogManager::Instance().LogWeeklyQuestSingleComplete(_activityId, config.questId, config.reward, quest.totalStarCount,
                                                      quest.totalWinLevelCount, secondsLeft);

  std::vector<ReachedChest> reached;
  // One task may reach several chests. With points of 10, 20 and 30, index 0 and stars going from
  // 18 to 32, chests 1 and 2 are both owed, and the index moves with each so that none comes
  // again.
  for (size_t place = size_t(quest.claimedRewardIndex + 1);
       place < RewardList.size() && RewardList[place].points <= quest.totalStarCount; ++place) {
    quest.claimedRewardIndex = int(place);
    reached.push_back({place, owe(RewardList[place].items, "quest")});
    LogManager::Instance().LogWeeklyQuestClaim(_activityId, int(place), quest.totalWinLevelCount, secondsLeft);
  }
  // One save covers the task's status, the stars and the chest index, so they are stored in
  // agreement.
  saveToLocal();
  tellAbout(EventKeys::ActivityStatusChanged);
  return reached;
}
