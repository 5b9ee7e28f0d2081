/*
 * Describes the parameters of reports on races, weekly quests, win streaks, passes, quests, temple
 * runs, pinball and merging. Each struct names itself as the argument of LogPayload, which lets
 * the base reach a fields method that, being a template, cannot be virtual. fields offers a
 * visitor each member with its name, in the order of declaration. LogManager's methods fill such
 * structs and send them with a LogType. A new member goes out only once it is listed in fields,
 * and changing a string there changes the reported name even if the member keeps its own.
 */
#pragma once

#include "analytics/log_event.h"

// What reports about timed events carry. The names are the parameters' own, as they go out.

struct RaceJoinEvent : LogPayload<RaceJoinEvent> {
  // Numbers start at 0, so one that is never filled in goes out as 0 and not as a random value.
  int event_round = 0, eventCount = 0, first_robot_time = 0;
  LogText all_use_time, mode, controlDirection, recentScores, error, errorText;
  // The visitor's type is left open, so one list serves any visitor that takes a name and a
  // member. Members are handed over as they are, not as constants.
  template <class F>
  void fields(F& f) {
    // The comma operator runs these calls from left to right, so the order of the parameters is
    // fixed.
    f("event_round", event_round), f("eventCount", eventCount), f("first_robot_time", first_robot_time),
        f("all_use_time", all_use_time), f("mode", mode), f("controlDirection", controlDirection),
        f("recentScores", recentScores), f("error", error), f("errorText", errorText);
  }
};
// Shares event_round, eventCount, mode and controlDirection with the join and claim reports; keep
// their spelling alike so that the three can be compared.
struct RaceUpdateEvent : LogPayload<RaceUpdateEvent> {
  int event_round = 0;
  LogText position;
  int left_time = 0, self_rank = 0, self_score = 0, first_robot_score = 0;
  LogText all_scores;
  int total_plays = 0, total_wins = 0, total_revive_times = 0, eventCount = 0;
  LogText mode, controlDirection;
  template <class F>
  void fields(F& f) {
    f("event_round", event_round), f("position", position), f("left_time", left_time), f("self_rank", self_rank),
        f("self_score", self_score), f("first_robot_score", first_robot_score), f("all_scores", all_scores),
        f("total_plays", total_plays), f("total_wins", total_wins), f("total_revive_times", total_revive_times),
        f("eventCount", eventCount), f("mode", mode), f("controlDirection", controlDirection);
  }
};
// Like RaceUpdateEvent, but with lastPlayTime instead of position and left_time.
struct RaceClaimEvent : LogPayload<RaceClaimEvent> {
  int event_round = 0, self_rank = 0, self_score = 0, first_robot_score = 0;
  LogText all_scores;
  int total_plays = 0, total_wins = 0, total_revive_times = 0, eventCount = 0;
  LogText mode, controlDirection;
  int lastPlayTime = 0;
  template <class F>
  void fields(F& f) {
    f("event_round", event_round), f("self_rank", self_rank), f("self_score", self_score),
        f("first_robot_score", first_robot_score), f("all_scores", all_scores), f("total_plays", total_plays),
        f("total_wins", total_wins), f("total_revive_times", total_revive_times), f("eventCount", eventCount),
        f("mode", mode), f("controlDirection", controlDirection), f("lastPlayTime", lastPlayTime);
  }
};
// Goes out as LogType::RACE_INTRO. open_type is free text, so its set of values is up to the
// callers.
struct RaceOpenEvent : LogPayload<RaceOpenEvent> {
  int event_round = 0;
  LogText open_type;
  template <class F>
  void fields(F& f) {
    f("event_round", event_round), f("open_type", open_type);
  }
};
// Goes out as LogType::WEEKLY_QUEST_JOIN, so look for it under that name in the reports.
struct WeeklyQuestOpenEvent : LogPayload<WeeklyQuestOpenEvent> {
  int task_index = 0;
  template <class F>
  void fields(F& f) {
    f("task_index", task_index);
  }
};
// stars and total_stars are two separate inputs; neither is worked out from the other.
struct WeeklyQuestCompleteEvent : LogPayload<WeeklyQuestCompleteEvent> {
  int task_index = 0, task_id = 0, stars = 0, total_stars = 0, level_complete = 0, left_time = 0;
  template <class F>
  void fields(F& f) {
    f("task_index", task_index), f("task_id", task_id), f("stars", stars), f("total_stars", total_stars),
        f("level_complete", level_complete), f("left_time", left_time);
  }
};
// Has no task_id, unlike the completion report: only task_index links the two.
struct WeeklyQuestClaimEvent : LogPayload<WeeklyQuestClaimEvent> {
  int task_index = 0, chest_index = 0, level_complete = 0, left_time = 0;
  template <class F>
  void fields(F& f) {
    f("task_index", task_index), f("chest_index", chest_index), f("level_complete", level_complete),
        f("left_time", left_time);
  }
};
// Goes out as LogType::WinStreakLevelUp, whose name differs from that of the struct.
struct WinStreakFirstCanGetRewardWinNum : LogPayload<WinStreakFirstCanGetRewardWinNum> {
  int level = 0, total_win = 0, total_fails = 0, total_revives = 0;
  template <class F>
  void fields(F& f) {
    f("level", level), f("total_win", total_win), f("total_fails", total_fails), f("total_revives", total_revives);
  }
};
// The smallest of the pass reports; PassClaimEvent and PassBuyEvent repeat both numbers and add
// their own.
struct PassAdvanceEvent : LogPayload<PassAdvanceEvent> {
  int event_id = 0, level = 0;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("level", level);
  }
};
// level and claim_level are kept apart because a reward may belong to another level than the one
// reached. is_premium is a number, so a flag has to be turned into one.
struct PassClaimEvent : LogPayload<PassClaimEvent> {
  int event_id = 0, level = 0, claim_level = 0, is_premium = 0;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("level", level), f("claim_level", claim_level), f("is_premium", is_premium);
  }
};
// position is text here, as in RaceUpdateEvent, and not an index.
struct PassBuyEvent : LogPayload<PassBuyEvent> {
  int event_id = 0, level = 0;
  LogText position;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("level", level), f("position", position);
  }
};
// The advance and fail reports repeat both numbers, which lets them be matched with this one.
struct QuestJoinEvent : LogPayload<QuestJoinEvent> {
  int event_id = 0, event_round = 0;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("event_round", event_round);
  }
};
// event_level is the level within the quest; the method that fills it calls it just level.
struct QuestAdvanceEvent : LogPayload<QuestAdvanceEvent> {
  int event_id = 0, event_round = 0, event_level = 0, left_players = 0, total_revive_times = 0;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("event_round", event_round), f("event_level", event_level),
        f("left_players", left_players), f("total_revive_times", total_revive_times);
  }
};
// Carries the cause as text in fail_type, but no total_revive_times as QuestAdvanceEvent does.
struct QuestFailEvent : LogPayload<QuestFailEvent> {
  int event_id = 0, event_round = 0, event_level = 0;
  LogText fail_type;
  int left_players = 0;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("event_round", event_round), f("event_level", event_level), f("fail_type", fail_type),
        f("left_players", left_players);
  }
};
// Without event_round, so an opening can be tied to the event but not to one of its rounds.
struct QuestOpenEvent : LogPayload<QuestOpenEvent> {
  int event_id = 0;
  LogText open_type;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("open_type", open_type);
  }
};
// errCode is text like the two other error members, so a code need not be a number.
struct TempleRunJoinEvent : LogPayload<TempleRunJoinEvent> {
  int event_id = 0, eventCount = 0;
  LogText tournamentName;
  int score = 0, rankSize = 0;
  LogText error, errorText, errCode;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("eventCount", eventCount), f("tournamentName", tournamentName), f("score", score),
        f("rankSize", rankSize), f("error", error), f("errorText", errorText), f("errCode", errCode);
  }
};
// Adds selfRank, topScores and rankStatus to what the join report carries.
struct TempleRunUpdateEvent : LogPayload<TempleRunUpdateEvent> {
  int event_id = 0, eventCount = 0;
  LogText tournamentName;
  int score = 0, rankSize = 0, selfRank = 0;
  LogText topScores, rankStatus, error, errorText, errCode;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("eventCount", eventCount), f("tournamentName", tournamentName), f("score", score),
        f("rankSize", rankSize), f("selfRank", selfRank), f("topScores", topScores), f("rankStatus", rankStatus),
        f("error", error), f("errorText", errorText), f("errCode", errCode);
  }
};
// Drops the error texts and rankStatus of the update report and brings the three totals instead.
struct TempleRunClaimEvent : LogPayload<TempleRunClaimEvent> {
  int event_id = 0, eventCount = 0;
  LogText tournamentName;
  int score = 0, rankSize = 0, selfRank = 0;
  LogText topScores;
  int total_plays = 0, total_wins = 0, total_revive_times = 0;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("eventCount", eventCount), f("tournamentName", tournamentName), f("score", score),
        f("rankSize", rankSize), f("selfRank", selfRank), f("topScores", topScores), f("total_plays", total_plays),
        f("total_wins", total_wins), f("total_revive_times", total_revive_times);
  }
};
// score, base_score and multiplier all go out, so the result can be compared with its parts
// afterwards.
struct PinballPlayEvent : LogPayload<PinballPlayEvent> {
  int stage = 0, bet = 0, score = 0, base_score = 0, multiplier = 0, left_balls = 0, force = 0;
  template <class F>
  void fields(F& f) {
    f("stage", stage), f("bet", bet), f("score", score), f("base_score", base_score), f("multiplier", multiplier),
        f("left_balls", left_balls), f("force", force);
  }
};
// The count of wins is called total_win here, but total_wins in the race and temple run reports; a
// query over both needs both names.
struct PinballStageUpEvent : LogPayload<PinballStageUpEvent> {
  int stage = 0, total_win = 0, total_fails = 0, total_revives = 0, left_balls = 0;
  template <class F>
  void fields(F& f) {
    f("stage", stage), f("total_win", total_win), f("total_fails", total_fails), f("total_revives", total_revives),
        f("left_balls", left_balls);
  }
};
// Sends both ends instead of a difference: going from stage 2 to stage 4 is reported as 2 and 4.
struct PinballEndEvent : LogPayload<PinballEndEvent> {
  int stage_enter = 0, stage_leave = 0, left_balls_enter = 0, left_balls_leave = 0;
  template <class F>
  void fields(F& f) {
    f("stage_enter", stage_enter), f("stage_leave", stage_leave), f("left_balls_enter", left_balls_enter),
        f("left_balls_leave", left_balls_leave);
  }
};
// left_items is a single text, so the caller has to write the list of items out beforehand.
struct MergeEndEvent : LogPayload<MergeEndEvent> {
  int event_id = 0;
  LogText left_items;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("left_items", left_items);
  }
};
// used_items, left_items and total_rewards are texts as well, each holding a whole list in one
// parameter.
struct MergeNewItemEvent : LogPayload<MergeNewItemEvent> {
  int event_id = 0, item_id = 0;
  LogText used_items, left_items;
  int total_win = 0, total_fails = 0, total_revives = 0;
  LogText total_rewards;
  template <class F>
  void fields(F& f) {
    f("event_id", event_id), f("item_id", item_id), f("used_items", used_items), f("left_items", left_items),
        f("total_win", total_win), f("total_fails", total_fails), f("total_revives", total_revives),
        f("total_rewards", total_rewards);
  }
};
// param1 says nothing of its meaning, so that rests with whoever fills it.
struct WinStreakClaimReward : LogPayload<WinStreakClaimReward> {
  int param1 = 0;
  template <class F>
  void fields(F& f) {
    f("param1", param1);
  }
};
// Has the same shape as WinStreakClaimReward, yet needs its own type because LogPayload is given
// the struct itself.
struct PinballItemChange : LogPayload<PinballItemChange> {
  int param1 = 0;
  template <class F>
  void fields(F& f) {
    f("param1", param1);
  }
};
