/*
 * Gathers the game's reports behind one shared object, together with the state they draw on: the
 * session number, the wins in a row and the record of the level in play. The record sits in an
 * optional that starts empty, and levelRecord() makes it on first need. Const readers can't call
 * that method, so they have to cope with an empty optional themselves. The two lists and the
 * weights start with built-in values and are plain members, so they can change while the game
 * runs. Retention days and purchases go on to other services from here as well.
 */
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "analytics/level_record.h"
#include "analytics/log_event.h"
#include "analytics/log_type.h"
#include "foundation/item.h"
#include "foundation/singleton.h"

/// Reports what happens in the game, and keeps the record of the level in play. One operation for each happening; each
/// fills its record and hands it on, if this player's reports are wanted at all.
class LogManager : public Singleton<LogManager> {
 public:
  using CurLevelInfo = LevelRecord;
  static constexpr const char* KeyValidCurLevelFailTimes = "validCurLevelFailTimes";

  int sessionId = 0;  ///< sessions since the install, this one included; 0 until the service is ready
  // Change it through addWinStreak() and clearWinStreak(). Even the clearing goes through
  // setWinStreak(0), so a bare assignment from outside would skip whatever else belongs to a
  // change of the streak.
  int win_streak = 0;
  // Starting values, as two-letter codes in capitals; updateAllowCountryList() takes the JSON text
  // meant for this list. Strings compare by case, so an entry "us" would not equal "US".
  std::vector<std::string> allowCountryList = {"US", "FR", "DE", "IT", "PL", "GB", "CA", "AU", "AT", "NL", "ES", "RO",
                                               "CH", "SA", "HU", "SG", "BE", "NZ", "IL", "SE", "CN", "DK", "CZ", "TW",
                                               "PT", "JP", "GR", "KR", "IE", "NO", "FI", "HK", "LU", "RU"};
  // These texts are spelled out here and not taken from LogType. Five of them, "order_submit",
  // "order_pay", "user_feedback", "pass_buy" and "temple_run_claim", also stand there as
  // constants, so a text changed in one place must be changed in the other.
  std::vector<std::string> requiredEventList = {"order_submit", "order_pay",        "user_feedback",
                                                "pass_buy",     "temple_run_claim", "tournament_claim",
                                                "social_login", "social_logout"};
  // Keyed by the kind of fail, so a bomb counts for 0.7 of a fail by time. Look a kind up with
  // find(): operator[] would add an unknown one with weight 0, and it would stay in the map.
  std::map<std::string, float> failTypeWeightDic = {{"time", 1.0f}, {"bomb", 0.7f}};

  // --- the way out ---
  void sendToServer(const std::string& eventName, LogEvent& logEvent);
  // Sees the name and not the LogEvent, so the answer can't depend on what a report contains.
  bool needSendLog(const std::string& eventName) const;
  void updateAllowCountryList(const std::string& jsonConfig);
  void updateRequiredEventList(const std::string& jsonConfig);
  /// Since the profile was created; 0 when nobody knows.
  static int64_t profileAgeMilliseconds();

  // --- wallet and shop ---
  std::string orderScene = "none";  ///< where the next order starts; the shop says it
  // What is left comes before what changed. Both are int, so swapped arguments would compile
  // without complaint.
  void logItemChange(const std::string& item_type, const std::string& reason, int left_num, int change_num,
                     const std::string& param);
  void logOrderSubmit(const std::string& item_id, float order_amount, const std::string& currecy_type);
  // From item_id to currecy_type the order is that of logOrderSubmit(). The result and the order's
  // id stand before them, and errorFrom sits between two texts.
  void logOrderPay(const std::string& pay_result, const std::string& order_id, const std::string& item_id,
                   float order_amount, const std::string& currecy_type, const std::string& reason,
                   const std::string& ext_reason, int errorFrom, const std::string& subscriptionInfo);
  void logRateResult(const std::string& result, int stars);
  void logRateEvent(const std::string& result);

  /// Once a start: the second, third and seventh day of play are reported, each once.
  void checkRetentionEvent();
  /// `backendTellsAttribution`: then the attribution service must not hear it from here, too.
  void logPurchaseEvent(float price, const std::string& productId, const std::string& transactionId,
                        const std::string& purchaseToken, const std::string& currency, bool backendTellsAttribution);

  // --- errors, for developers ---
  void logError(const std::string& errorType, const std::string& errorMessage, const std::string& customKey = {});
  void logRecoverError(const std::string& errorType, const std::string& errorMessage);
  void LogOnDemandResourcesError(const std::string& errorType, const std::string& errorMsg);

  // --- ads, player, session ---
  void logAdStart(const std::string& adsource_id, const std::string& network_type,
                  const std::string& network_placement_id, const std::string& ad_slot_name);
  void logIntersAd(const std::string& placement);
  void LogUserCreate();
  void logUserState();
  // GDPRCheck calls this after its lookup. When the lookup fails or is switched off, IP and region
  // come empty and country is the word "None", not the device's own region.
  void logUserRegion(const std::string& IP, const std::string& country, const std::string& region);
  void logUserFeedback(const std::string& location);
  void logCheckConnect(const std::string& enter_from);
  void logChangeName();
  void logDailyBonusShow(int day, const std::string& position);
  void logDailyBonusClaim(int day, const std::string& position, const std::string& rewards);
  // The name is made by the caller, not taken from LogType. checkRetentionEvent() sends
  // "d2_retention", "d3_retention" and "d7_retention" this way.
  void logCustomEvent(const std::string& event_name);

  // --- timed events ---
  void logRaceJoin(int event_round, int eventCount, int first_robot_time, const std::string& all_use_time,
                   const std::string& mode, const std::string& controlDirection, const std::string& recentScores,
                   const std::string& error, const std::string& errorText);
  // The first eight parameters are the same as in logRaceClaim(). After them this one takes
  // left_time and position, while the claim goes straight on to eventCount and ends with
  // lastPlayTime.
  void logRaceUpdate(int event_round, int self_rank, int self_score, int first_robot_score,
                     const std::string& all_scores, int total_plays, int total_wins, int total_revive_times,
                     int left_time, const std::string& position, int eventCount, const std::string& mode,
                     const std::string& controlDirection);
  void logRaceClaim(int event_round, int self_rank, int self_score, int first_robot_score,
                    const std::string& all_scores, int total_plays, int total_wins, int total_revive_times,
                    int eventCount, const std::string& mode, const std::string& controlDirection, int lastPlayTime);
  void logRaceOpen(int event_round, const std::string& open_type);
  void LogWeeklyQuestOpen(int task_index);
  void LogWeeklyQuestSingleComplete(int task_index, int task_id, int stars, int total_stars, int level_complete,
                                    int left_time);
  void LogWeeklyQuestClaim(int task_index, int chest_index, int level_complete, int left_time);
  void LogWinStreakFirstCanGetRewardWinNum(int level, int total_win, int total_fails, int total_revives);
  void logPassAdvance(int event_id, int level);
  // is_premium is an int in a row of four ints, so a flag put in the wrong place is converted
  // silently.
  void logPassClaim(int event_id, int level, int claim_level, int is_premium);
  void logPassBuy(int event_id, int level, const std::string& position);
  void logQuestJoin(int event_id, int event_round);
  void logQuestAdvance(int event_id, int event_round, int level, int left_players, int total_revive_times);
  void logQuestFail(int event_id, int event_round, int level, int left_players, const std::string& fail_type);
  void logQuestOpen(int event_id, const std::string& open_type);
  void logTempleRunJoin(int event_id, int eventCount, const std::string& tournamentName, int score, int rankSize,
                        const std::string& errCode, const std::string& error, const std::string& errorText);
  void logTempleRunUpdate(int event_id, int eventCount, const std::string& tournamentName, int score, int rankSize,
                          int selfRank, const std::string& topScores, const std::string& rankStatus,
                          const std::string& errCode, const std::string& error, const std::string& errorText);
  void logTempleRunClaim(int event_id, int eventCount, const std::string& tournamentName, int score, int rankSize,
                         int selfRank, const std::string& topScores, int total_plays, int total_wins,
                         int total_revive_times);
  void logPinballBallFinished(int curStage, int bet, int finalScore, int baseScore, int ratio, int restBallCount,
                              int lengthPer);
  // The totals run wins, fails, revives, as in logMergeNewItemEvent() and
  // LogWinStreakFirstCanGetRewardWinNum(). The race and temple run reports count plays, wins,
  // revives instead, so arguments can't be copied from one family to the other.
  void logPinballStageUp(int stage, int total_win, int total_fails, int total_revives, int left_balls);
  void logPinballEnd(int startStage, int endStage, int startBall, int endBall);
  void logMergeEnd(int event_id, const std::string& left_items);
  void logMergeNewItemEvent(int event_id, int item_id, const std::string& used_items, const std::string& left_items,
                            int total_win, int total_fails, int total_revives, const std::string& total_rewards);

  // --- levels ---
  void logLevelEnter(int level_id, int real_level, const std::string& level_type, const std::string& prefab_name);
  // Level type and prefab name come before the counts here, but after them in logLevelFail(). In
  // both, the four counts run blocks left, blocks in all, screws left, screws in all.
  void logLevelRestore(int level_id, int real_level, const std::string& level_type, const std::string& prefab_name,
                       int block_left, int block_total, int screw_left, int screw_total, const Json& levelInfoJson);
  void logLevelFail(int level_id, const std::string& fail_type, int block_left, int block_total, int screw_left,
                    int screw_total, const std::string& level_type, const std::string& prefab_name);
  void logLevelComplete(int level_id, int cfg_level, const std::string& level_type, float occupied_holes, int combo,
                        const std::string& prefab_name);
  void logLevelReached(int level_id);  ///< at some levels only, as the next one
  // Told apart from the long form by the number of arguments alone. Giving the other parameters
  // defaults would make a call with one argument ambiguous.
  void logLevelComplete(int level_id);
  void ThirdPartyLogLevelComplete(int level);

  // --- the record of the level in play ---
  void addReviveTimes(int screwsOut, int screwsInAll);
  void addAdReviveTimes(int screwsOut, int screwsInAll);
  // This reader and the two below are const, so they can't make a record through levelRecord() and
  // must have an answer when there is none.
  int getLevelReviveTimes() const;
  int getLevelAdReviveTimes() const;
  int getLevelCoinReviveTimes() const;
  void addUsedProps(const std::string& itemType);
  void addItemCountWithItemType(ItemType itemType);
  int getAdPlayCountWithItemType(ItemType itemType) const;
  void setDegreeTime(int degree_time);
  // Handed out by value, so changes to the result don't reach the record.
  Json getCurLevelInfo() const;

  // --- fails of the current level, over all its tries, and wins in a row ---
  int getFailTimes() const;
  int GetValidCurLevelFailTimes() const;
  void addCurLevelFailTimes();
  // The counts come as float, so a share keeps its fraction: 30 of 40 is 0.75, where whole numbers
  // would divide to 0.
  void AddValidCurLevelFailTimes(const std::string& failType, float screwLeft, float screwTotal);
  void clearCurLevelFailTimes();
  void addWinStreak();
  void clearWinStreak() { setWinStreak(0); }

  // These three are static and have no object of their own. Whatever they need from the record or
  // the counters they must reach through Instance().
  static std::string getPropsStr();
  static std::string MakeDDA(int level_id);
  static std::string getVipName();

  // --- not called by this game, but open to whoever builds on it ---
  void logDownloadError(const std::string&, const std::string&) {}
  void logAdClose(const std::string& adsource_id, const std::string& network_type,
                  const std::string& network_placement_id, const std::string& ad_slot_name, int get_reward,
                  const std::string& error);
  void logRevive(int level_id, int reviveTimes, const std::string& reviveType);
  void setFirstFail(const std::string& fail_type);
  bool isFirstFail() const;
  int getRealFailTimes() const;
  int getWinStreak() const { return win_streak; }

 private:
  // Not const, since it may have to fill _curLevelInfo. Don't keep the reference once that
  // optional is reset, for the record it points to is gone then.
  LevelRecord& levelRecord();  ///< made when there is none
  void setWinStreak(int wins);

  std::optional<LevelRecord> _curLevelInfo;
};
