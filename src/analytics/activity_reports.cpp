/*
 * Packs the values of a timed event into the struct made for it and hands that to sendToServer
 * with a LogType. Each method builds a fresh struct, copies its arguments in by name and sends
 * once; nothing is worked out or kept between calls, so callers must bring finished numbers and
 * texts. The order of the parameters often differs from that of the struct's members, which is why
 * each value is assigned by name. Neighbouring parameters often share a type, so the compiler will
 * not notice two swapped arguments.
 */
#include "analytics/activity_events.h"
#include "analytics/log_manager.h"

// What the timed events report: who joined, how far they got, what they won.

void LogManager::logRaceJoin(int event_round, int eventCount, int first_robot_time, const std::string& all_use_time,
                             const std::string& mode, const std::string& controlDirection,
                             const std::string& recentScores, const std::string& error, const std::string& errorText) {
  // Three numbers are followed by six texts. Lists such as all_use_time and recentScores must
  // already be written out as text.
  RaceJoinEvent event;
  event.event_round = event_round, event.eventCount = eventCount, event.first_robot_time = first_robot_time;
  event.all_use_time = all_use_time, event.mode = mode, event.controlDirection = controlDirection;
  event.recentScores = recentScores, event.error = error, event.errorText = errorText;
  sendToServer(LogType::RACE_JOIN, event);
}

void LogManager::logRaceUpdate(int event_round, int self_rank, int self_score, int first_robot_score,
                               const std::string& all_scores, int total_plays, int total_wins, int total_revive_times,
                               int left_time, const std::string& position, int eventCount, const std::string& mode,
                               const std::string& controlDirection) {
  // left_time and position come late among the parameters, though the struct has them right after
  // event_round. Go by the names when adding a value, not by the places.
  RaceUpdateEvent event;
  event.event_round = event_round, event.self_rank = self_rank, event.self_score = self_score;
  event.first_robot_score = first_robot_score, event.all_scores = all_scores, event.total_plays = total_plays;
  event.total_wins = total_wins, event.total_revive_times = total_revive_times, event.left_time = left_time;
  event.position = position, event.eventCount = eventCount, event.mode = mode;
  event.controlDirection = controlDirection;
  sendToServer(LogType::RACE_UPDATE, event);
}

void LogManager::logRaceClaim(int event_round, int self_rank, int self_score, int first_robot_score,
                              const std::string& all_scores, int total_plays, int total_wins, int total_revive_times,
                              int eventCount, const std::string& mode, const std::string& controlDirection,
                              int lastPlayTime) {
  // Rank goes before score: second place with 15 points is passed as 2, 15. lastPlayTime stands
  // last, behind the texts, and eventCount follows the totals.
  RaceClaimEvent event;
  event.event_round = event_round, event.self_rank = self_rank, event.self_score = self_score;
  event.first_robot_score = first_robot_score, event.all_scores = all_scores, event.total_plays = total_plays;
  event.total_wins = total_wins, event.total_revive_times = total_revive_times, event.eventCount = eventCount;
  event.mode = mode, event.controlDirection = controlDirection, event.lastPlayTime = lastPlayTime;
  sendToServer(LogType::RACE_CLAIM, event);
}

void LogManager::logRaceOpen(int event_round, const std::string& open_type) {
  RaceOpenEvent event;
  event.event_round = event_round, event.open_type = open_type;
  // Openings are filed under RACE_INTRO, so changing the type here would split the reports into
  // two series.
  sendToServer(LogType::RACE_INTRO, event);
}

void LogManager::LogWeeklyQuestOpen(int task_index) {
  WeeklyQuestOpenEvent event;
  event.task_index = task_index;
  // Opening the weekly quest is what the reports call joining it.
  sendToServer(LogType::WEEKLY_QUEST_JOIN, event);
}

void LogManager::LogWeeklyQuestSingleComplete(int task_index, int task_id, int stars, int total_stars,
                                              int level_complete, int left_time) {
  // Whether total_stars already includes stars is settled by the caller, as both are passed on
  // unchanged.
  WeeklyQuestCompleteEvent event;
  event.task_index = task_index, event.task_id = task_id, event.stars = stars, event.total_stars = total_stars;
  event.level_complete = level_complete, event.left_time = left_time;
  sendToServer(LogType::WEEKLY_QUEST_SINGLE_COMPLETE, event);
}

void LogManager::LogWeeklyQuestClaim(int task_index, int chest_index, int level_complete, int left_time) {
  // Four numbers in a row: task 2, chest 1, 40 levels and 3600 left would be passed as 2, 1, 40,
  // 3600.
  WeeklyQuestClaimEvent event;
  event.task_index = task_index, event.chest_index = chest_index, event.level_complete = level_complete;
  event.left_time = left_time;
  sendToServer(LogType::WEEKLY_QUEST_CLAIM_CHEST, event);
}

void LogManager::LogWinStreakFirstCanGetRewardWinNum(int level, int total_win, int total_fails, int total_revives) {
  // That it is the first time has to be known by the caller: a second call sends a second report.
  WinStreakFirstCanGetRewardWinNum event;
  event.level = level, event.total_win = total_win, event.total_fails = total_fails;
  event.total_revives = total_revives;
  sendToServer(LogType::WinStreakLevelUp, event);
}

void LogManager::logPassAdvance(int event_id, int level) {
  // Sends one report per call, so a jump over several levels gives as many reports as the caller
  // makes calls.
  PassAdvanceEvent event;
  event.event_id = event_id, event.level = level;
  sendToServer(LogType::PASS_ADVANCE, event);
}

void LogManager::logPassClaim(int event_id, int level, int claim_level, int is_premium) {
  // The level reached comes first and the claimed one second: claiming level 9 while at level 12
  // is passed as 12, 9.
  PassClaimEvent event;
  event.event_id = event_id, event.level = level, event.claim_level = claim_level, event.is_premium = is_premium;
  sendToServer(LogType::PASS_CLAIM, event);
}

void LogManager::logPassBuy(int event_id, int level, const std::string& position) {
  // position is passed through as given, so one place in the game should keep to one spelling.
  PassBuyEvent event;
  event.event_id = event_id, event.level = level, event.position = position;
  sendToServer(LogType::PASS_BUY, event);
}

void LogManager::logQuestJoin(int event_id, int event_round) {
  // Later reports on the same round must use the same two numbers, or they cannot be matched with
  // this one.
  QuestJoinEvent event;
  event.event_id = event_id, event.event_round = event_round;
  sendToServer(LogType::QUEST_JOIN, event);
}

void LogManager::logQuestAdvance(int event_id, int event_round, int level, int left_players, int total_revive_times) {
  // The parameter level becomes event_level, which keeps it apart from the level in the pass
  // reports.
  QuestAdvanceEvent event;
  event.event_id = event_id, event.event_round = event_round, event.event_level = level;
  event.left_players = left_players, event.total_revive_times = total_revive_times;
  sendToServer(LogType::QUEST_ADVANCE, event);
}

void LogManager::logQuestFail(int event_id, int event_round, int level, int left_players,
                              const std::string& fail_type) {
  // left_players comes before fail_type in the call, while the struct lists them the other way
  // round.
  QuestFailEvent event;
  event.event_id = event_id, event.event_round = event_round, event.event_level = level;
  event.left_players = left_players, event.fail_type = fail_type;
  sendToServer(LogType::QUEST_FAIL, event);
}

void LogManager::logQuestOpen(int event_id, const std::string& open_type) {
  QuestOpenEvent event;
  event.event_id = event_id, event.open_type = open_type;
  // Filed under QUEST_INTRO, just as a race opening is filed under RACE_INTRO.
  sendToServer(LogType::QUEST_INTRO, event);
}

void LogManager::logTempleRunJoin(int event_id, int eventCount, const std::string& tournamentName, int score,
                                  int rankSize, const std::string& errCode, const std::string& error,
                                  const std::string& errorText) {
  // errCode is the first of the three error texts in the call but the last in the struct. All
  // three are strings, so a mix-up would compile.
  TempleRunJoinEvent event;
  event.event_id = event_id, event.eventCount = eventCount, event.tournamentName = tournamentName;
  event.score = score, event.rankSize = rankSize, event.errCode = errCode, event.error = error;
  event.errorText = errorText;
  sendToServer(LogType::TEMPLE_RUN_JOIN, event);
}

void LogManager::logTempleRunUpdate(int event_id, int eventCount, const std::string& tournamentName, int score,
                                    int rankSize, int selfRank, const std::string& topScores,
                                    const std::string& rankStatus, const std::string& errCode, const std::string& error,
                                    const std::string& errorText) {
  // Takes the join report's values and the player's standing. topScores must come as one finished
  // text, and score, rankSize and selfRank are three numbers in a row whose order matters.
  TempleRunUpdateEvent event;
  event.event_id = event_id, event.eventCount = eventCount, event.tournamentName = tournamentName;
  event.score = score, event.rankSize = rankSize, event.selfRank = selfRank, event.topScores = topScores;
  event.rankStatus = rankStatus, event.errCode = errCode, event.error = error, event.errorText = errorText;
  sendToServer(LogType::TEMPLE_RUN_UPDATE, event);
}

void LogManager::logTempleRunClaim(int event_id, int eventCount, const std::string& tournamentName, int score,
                                   int rankSize, int selfRank, const std::string& topScores, int total_plays,
                                   int total_wins, int total_revive_times) {
  // The three totals are not counted here; they have to be up to date, with this run included or
  // not as the caller decides.
  TempleRunClaimEvent event;
  event.event_id = event_id, event.eventCount = eventCount, event.tournamentName = tournamentName;
  event.score = score, event.rankSize = rankSize, event.selfRank = selfRank, event.topScores = topScores;
  event.total_plays = total_plays, event.total_wins = total_wins, event.total_revive_times = total_revive_times;
  sendToServer(LogType::TEMPLE_RUN_CLAIM, event);
}

void LogManager::logPinballBallFinished(int curStage, int bet, int finalScore, int baseScore, int ratio,
                                        int restBallCount, int lengthPer) {
  // Several values change their names on the way: finalScore becomes score, ratio becomes
  // multiplier, restBallCount becomes left_balls and lengthPer becomes force. The score is sent as
  // given and not computed again from baseScore and ratio.
  PinballPlayEvent event;
  event.stage = curStage, event.bet = bet, event.score = finalScore, event.base_score = baseScore;
  event.multiplier = ratio, event.left_balls = restBallCount, event.force = lengthPer;
  sendToServer(LogType::PINBALL_PLAY, event);
}

void LogManager::logPinballStageUp(int stage, int total_win, int total_fails, int total_revives, int left_balls) {
  // Here the parameters have the same order as the struct's members, with the balls last.
  PinballStageUpEvent event;
  event.stage = stage, event.total_win = total_win, event.total_fails = total_fails;
  event.total_revives = total_revives, event.left_balls = left_balls;
  sendToServer(LogType::PINBALL_STAGE_UP, event);
}

void LogManager::logPinballEnd(int startStage, int endStage, int startBall, int endBall) {
  // Start values become the _enter members and end values the _leave ones. Stages come before
  // balls, so 2, 4, 30, 5 means from stage 2 to 4 and from 30 balls to 5.
  PinballEndEvent event;
  event.stage_enter = startStage, event.stage_leave = endStage, event.left_balls_enter = startBall;
  event.left_balls_leave = endBall;
  sendToServer(LogType::PINBALL_END, event);
}

void LogManager::logMergeEnd(int event_id, const std::string& left_items) {
  // Only what is left over is reported; what was used up goes out with each new item.
  MergeEndEvent event;
  event.event_id = event_id, event.left_items = left_items;
  sendToServer(LogType::MERGE_END, event);
}

void LogManager::logMergeNewItemEvent(int event_id, int item_id, const std::string& used_items,
                                      const std::string& left_items, int total_win, int total_fails, int total_revives,
                                      const std::string& total_rewards) {
  // used_items comes before left_items. Both are plain strings, so swapping them would show only
  // in the reports.
  MergeNewItemEvent event;
  event.event_id = event_id, event.item_id = item_id, event.used_items = used_items;
  event.left_items = left_items, event.total_win = total_win, event.total_fails = total_fails;
  event.total_revives = total_revives, event.total_rewards = total_rewards;
  sendToServer(LogType::MERGE_NEW_ITEM, event);
}
