#include "activities/weekly_quest/weekly_quest_activity.h"
#include "foundation/event_params.h"

#include <algorithm>
#include <cmath>

#include "activities/activity_manager.h"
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
  _activityRootPath = "WeeklyQuest";
  const ActivityManager& manager = ActivityManager::Instance();
  readValue(manager.GetWeeklyQuestList(readText(activityConfig, "quests")), QuestList);
  readValue(manager.GetWeeklyQuestRewardList(readText(activityConfig, "rewards")), RewardList);
}

bool WeeklyQuestActivity::ReachLevel() const { return ProfileManager::Instance().getCurLevel() >= getOpenLevel(); }

bool WeeklyQuestActivity::isCurrent() const { return _activityId == ActivityManager::Instance().CurWeeklyQuestId(); }

void WeeklyQuestActivity::initActivityData() {
  _activityData =
      std::dynamic_pointer_cast<WeeklyQuestActivityData>(ActivityData::ReadFromLocal(_activityName, _activityId));
  if (_activityData && !isCurrent()) {
    _activityData = nullptr;
    return DeleteFromLocal();
  }
  if (!_activityData && isCurrent() && ReachLevel()) {
    _activityData = std::make_shared<WeeklyQuestActivityData>();
    _activityData->activityId = _activityId;
    _activityData->activityType = _activityType;
    _activityData->startTime = TimeUtil::getTimeStamp();
    _activityData->endTime = _activityData->startTime + readInteger(_activityConfig, "duration");
    _activityData->status = 1;
    data()->weeklyQuestProgressDatas.resize(QuestList.size());
    saveToLocal();
    LogManager::Instance().LogWeeklyQuestOpen(_activityId);
  }
  // The list may have grown since.
  if (_activityData && data()->weeklyQuestProgressDatas.size() < QuestList.size()) {
    data()->weeklyQuestProgressDatas.resize(QuestList.size());
  }
}

bool WeeklyQuestActivity::isRunOpen() const {
  if (!isKnownVersion() || !_activityData) return false;
  return (_activityData->status != 0 || ReachLevel()) && _activityData->isOpen();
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
  if (quest && quest->ReachLevel() && !quest->_activityData) quest->initActivityData();
}

void WeeklyQuestActivity::CheckActivityEnd() {
  WeeklyQuestActivity* quest = getCurrent();
  if (quest && quest->ReachLevel() && !quest->isOpen()) ActivityManager::Instance().StartNewWeeklyQuest();
}

// --- tasks ---

/// Whether the task has changed.
bool WeeklyQuestActivity::advance(const WeeklyQuestQuestConfig& task, Progress& progress, int amount) {
  int reached = progress.progressValue + amount;
  if (task.questType == WEEKLY_QUEST_WIN_COMBO) {
    reached = amount == 0 ? 0 : progress.progressValue + 1;  // in a row, one at a time; a loss begins anew
    data()->isWinCombo = amount != 0 && reached < task.count;
  } else if (task.questType == WEEKLY_QUEST_LOGIN_COMBO) {
    reached = amount;
  }
  progress.setProgress(std::min(reached, task.count));
  if (reached >= task.count) progress.status = Progress::Claimable;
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
    if (count == countsByTask.end() || progress.status != Progress::InProgress || !isUnlocked(task)) continue;
    changed = true;
    if (advance(task, progress, count->second)) completed.push_back(i);
  }
  if (!changed) return;
  saveToLocal();
  tellAbout(EventKeys::ActivityStatusChanged);
  for (size_t i : completed) {
    QuestDataChanged param;
    param.config = &QuestList[i];
    param.data = &data()->weeklyQuestProgressDatas[i];
    EventManager::Instance().TriggerEvent(EventKeys::QuestDataChanged, param);
  }
}

int WeeklyQuestActivity::levelWon(const WonLevel& won) {
  std::map<int, int> counts = won.screws;  // tasks are numbered as the colours are
  for (auto [colour, count] : won.screws) counts[WEEKLY_QUEST_COLLECT_SCREW_ANY] += count;
  counts[WEEKLY_QUEST_WIN] = counts[WEEKLY_QUEST_WIN_COMBO] = 1;
  counts[WEEKLY_QUEST_COLLECT_GOLD] = won.coins;
  DealQuest(counts);
  return 0;
}

void WeeklyQuestActivity::levelLost(LevelLoss how) {
  if (how == LevelLoss::Failed) DealQuest({{WEEKLY_QUEST_WIN_COMBO, 0}});
}

void WeeklyQuestActivity::CheckLogin() {
  if (!isOpen()) return;
  auto countsLogins = [](const WeeklyQuestQuestConfig& task) {
    return task.questType == WEEKLY_QUEST_LOGIN || task.questType == WEEKLY_QUEST_LOGIN_COMBO;
  };
  auto task = std::ranges::find_if(QuestList, countsLogins);
  if (task == QuestList.end() || !isUnlocked(*task)) return;
  int today = TimeUtil::getDaysOfToday(), passed = today - std::exchange(data()->lastLoginDay, today);
  if (passed >= 1) {
    data()->consecutiveLoginDay = passed > 1 ? 1 : data()->consecutiveLoginDay + 1;
    DealQuest({{WEEKLY_QUEST_LOGIN_COMBO, data()->consecutiveLoginDay}, {WEEKLY_QUEST_LOGIN, 1}});
  }
  saveToLocal();
}

int WeeklyQuestActivity::GetUnclaimedQuestCount() const {
  if (!isOpen()) return 0;
  return int(std::ranges::count(record()->weeklyQuestProgressDatas, int(Progress::Claimable), &Progress::status));
}

int WeeklyQuestActivity::getTaskProgress() const {
  if (!isOpen()) return -1;
  if (GetUnclaimedQuestCount() > 0) return 100;
  double furthest = -1;
  for (size_t i = 0; i < QuestList.size(); ++i) {
    const Progress& progress = record()->weeklyQuestProgressDatas[i];
    if (progress.status != Progress::InProgress) continue;
    furthest = std::max(furthest, double(progress.progressValue) / std::max(1, QuestList[i].count));
  }
  return furthest < 0 ? 1000 : std::min(99, int(std::nearbyint(furthest * 100)));
}

// --- stars and chests ---

std::optional<std::vector<WeeklyQuestActivity::ReachedChest>> WeeklyQuestActivity::claimTask(size_t task) {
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
  for (size_t place = size_t(quest.claimedRewardIndex + 1);
       place < RewardList.size() && RewardList[place].points <= quest.totalStarCount; ++place) {
    quest.claimedRewardIndex = int(place);
    reached.push_back({place, std::make_shared<OwedReward>(RewardList[place].items, "quest", "", true)});
    LogManager::Instance().LogWeeklyQuestClaim(_activityId, int(place), quest.totalWinLevelCount, secondsLeft);
  }
  saveToLocal();
  tellAbout(EventKeys::ActivityStatusChanged);
  return reached;
}
