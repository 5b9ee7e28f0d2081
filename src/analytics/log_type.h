/*
 * Gives each kind of report its outgoing text in one place, so that senders share a constant and
 * don't each spell the name. The constants are static constexpr members, which are inline, so the
 * header can be included anywhere without a definition elsewhere. They are plain character
 * pointers: compare them as std::string, because == between two pointers compares addresses and
 * not letters.
 */
#pragma once

/// Names of the reports, as they go out.
struct LogType {
  static constexpr const char* ITEM_CHANGE = "item_change";
  static constexpr const char* ITEM_CHANGE_PAYER = "item_change_payer";
  // This text and the next also stand by hand in LogManager::requiredEventList, as do those of
  // USER_FEEDBACK, PASS_BUY and TEMPLE_RUN_CLAIM.
  static constexpr const char* ORDER_SUBMIT = "order_submit";
  static constexpr const char* ORDER_PAY = "order_pay";
  static constexpr const char* RATE_RESULT = "rate_result";
  static constexpr const char* RATE_EVENT = "rate_event";
  static constexpr const char* AD_START = "ad_start";
  static constexpr const char* AD_CLOSE = "ad_close";
  static constexpr const char* AD_INTERS = "ad_inters";
  static constexpr const char* USER_CREATE = "user_create";
  static constexpr const char* USER_STATE = "user_state";
  static constexpr const char* USER_REGION = "user_region";
  static constexpr const char* USER_FEEDBACK = "user_feedback";
  static constexpr const char* CHECK_CONNECTION = "check_connection";
  static constexpr const char* CHANGE_NAME = "change_name";
  static constexpr const char* DAILY_BONUS_SHOW = "daily_bonus_show";
  static constexpr const char* DAILY_BONUS_CLAIMED = "daily_bonus_claimed";

  static constexpr const char* LEVEL_ENTER = "level_enter";
  static constexpr const char* LEVEL_RESTORE = "level_restore";
  // Constant and text say "failed", while the winning counterpart says "complete". Use the
  // constants and don't build the name from a pattern.
  static constexpr const char* LEVEL_FAILED = "level_failed";
  static constexpr const char* LEVEL_COMPLETE = "level_complete";
  static constexpr const char* LEVEL_END = "level_end";
  static constexpr const char* REVIVE = "revive";

  static constexpr const char* RACE_JOIN = "race_join";
  static constexpr const char* RACE_UPDATE = "race_update";
  static constexpr const char* RACE_CLAIM = "race_claim";
  static constexpr const char* RACE_INTRO = "race_intro";
  // The weekly quest goes out as "quest_get", "quest_complete" and "quest_claim", with no "weekly"
  // in it. It shares the prefix "quest_" with QUEST_JOIN and its neighbours, so a search by that
  // prefix finds both families.
  static constexpr const char* WEEKLY_QUEST_JOIN = "quest_get";
  static constexpr const char* WEEKLY_QUEST_SINGLE_COMPLETE = "quest_complete";
  static constexpr const char* WEEKLY_QUEST_CLAIM_CHEST = "quest_claim";
  // The text differs wholly from the constant's name; search for "jetpack_rise_level_up" to find
  // these reports.
  static constexpr const char* WinStreakLevelUp = "jetpack_rise_level_up";
  static constexpr const char* PASS_ADVANCE = "pass_advance";
  static constexpr const char* PASS_CLAIM = "pass_claim";
  static constexpr const char* PASS_BUY = "pass_buy";
  static constexpr const char* QUEST_JOIN = "quest_join";
  static constexpr const char* QUEST_ADVANCE = "quest_advance";
  static constexpr const char* QUEST_FAIL = "quest_fail";
  static constexpr const char* QUEST_INTRO = "quest_intro";
  static constexpr const char* TEMPLE_RUN_JOIN = "temple_run_join";
  static constexpr const char* TEMPLE_RUN_UPDATE = "temple_run_update";
  static constexpr const char* TEMPLE_RUN_CLAIM = "temple_run_claim";
  static constexpr const char* PINBALL_PLAY = "pinball_play";
  static constexpr const char* PINBALL_STAGE_UP = "pinball_stage_up";
  static constexpr const char* PINBALL_END = "pinball_end";
  static constexpr const char* MERGE_END = "merge_end";
  static constexpr const char* MERGE_NEW_ITEM = "merge_new_item";
};
