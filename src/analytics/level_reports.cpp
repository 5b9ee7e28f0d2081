/*
 * Reports the start, restoration, revives and end of a level, and keeps the LevelRecord those
 * reports draw on. Entering replaces the record and restoring reads it from saved JSON; revives,
 * props and first fails change it during play, and the fail and complete reports read it. Fail
 * counters and the win streak are kept in LocalStorage, so they outlast a run. The end reports
 * read the fail counters before raising or clearing them, so that order matters.
 */
#include <algorithm>

#include "analytics/achievement_manager.h"
#include "analytics/ad_totals.h"
#include "analytics/adjust_manager.h"
#include "analytics/facebook_manager.h"
#include "analytics/level_events.h"
#include "analytics/log_manager.h"
#include "assets/table_manager.h"
#include "engine/format/format.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "profile/profile_manager.h"
#include "rules/dda.h"

// Levels: what is reported of them, and the record of the one in play.

namespace {

constexpr const char* FailTimes = "curLevelFailTimes";
// Holds hundredths, so that weighted fails fit an integer: a weight of 0.5 adds 50.
constexpr const char* RealFailTimes = "curLevelRealFailTimes";

// Pads but does not cut: 7 becomes "0007", 12345 stays as it is.
std::string fourDigits(int level) { return fmt::format("{:04}", level); }

// Besides 5, the steps widen with the level: tens up to 50, fifties up to 500, hundreds up to
// 1000. So 40, 150 and 600 count, while 60 and 550 do not. The check for level > 0 is needed
// because 0 divides by any step.
bool isMilestone(int level) {
  if (level == 5) return true;
  int step = level <= 50 ? 10 : level <= 500 ? 50 : 100;
  return level > 0 && level <= 1000 && level % step == 0;
}

int perCent(float share) { return int(roundEven(share * 100)); }

/// What all four reports of a level say about it, and about the player.
template <class Event>
void fillLevel(Event& event, int level_id, const std::string& level_type, const std::string& prefab_name) {
  event.level_id = level_id, event.level_id_str = fourDigits(level_id);
  event.level_type = level_type, event.prefab_name = prefab_name;
  // Fails before this attempt: logLevelFail raises the counter only after sending, so a first fail
  // reports 0.
  event.fail_times = LogManager::Instance().getFailTimes();
  event.level_group = std::to_string(TableManager::getLevelGroup());
  event.cur_props = LogManager::getPropsStr(), event.vip = LogManager::getVipName();
}

/// And what the two reports of its end say of the way there.
template <class Event>
void fillPlay(Event& event, const LevelRecord& record) {
  event.revive_times = record.revive_times, event.ad_revive_times = record.ad_revive_times;
  event.used_props = record.usedPropsToLogStr(), event.revive_pos = writeJson(record.revive_pos);
}

}  // namespace

void LogManager::logLevelEnter(int level_id, int real_level, const std::string& level_type,
                               const std::string& prefab_name) {
  // Drops whatever the previous level left and restarts its clock, so this has to come before
  // anything is counted for the new level.
  _curLevelInfo = LevelRecord();
  LevelEnter event;
  fillLevel(event, level_id, level_type, prefab_name);
  sendToServer(LogType::LEVEL_ENTER, event);
  // Milestones and Facebook go by real_level, while the report itself carries level_id.
  logLevelReached(real_level);
  FacebookManager::Instance().LogLevelReached(real_level);
}

void LogManager::logLevelRestore(int level_id, int, const std::string& level_type, const std::string& prefab_name,
                                 int block_left, int block_total, int screw_left, int screw_total,
                                 const Json& levelInfoJson) {
  // The colours of the restored level have just been dealt; how long that took is not in the save.
  int degree_time = levelInfoJson.is_object() && !levelInfoJson.empty() ? levelRecord().degree_time : 0;
  // The assignment replaces the whole record, and the save has no degree_time; hence the value is
  // copied out before and put back after. Without a usable save it is 0.
  _curLevelInfo = LevelRecord::readFromJson(levelInfoJson);
  _curLevelInfo->degree_time = degree_time;
  LevelRestore event;
  fillLevel(event, level_id, level_type, prefab_name);
  event.block_left = block_left, event.block_total = block_total;
  event.screw_left = screw_left, event.screw_total = screw_total, event.degree_time = degree_time;
  sendToServer(LogType::LEVEL_RESTORE, event);
}

void LogManager::logLevelFail(int level_id, const std::string& fail_type, int block_left, int block_total,
                              int screw_left, int screw_total, const std::string& level_type,
                              const std::string& prefab_name) {
  const LevelRecord& record = levelRecord();
  const ProfileManager& profile = ProfileManager::Instance();
  LevelFail event;
  fillLevel(event, level_id, level_type, prefab_name);
  fillPlay(event, record);
  event.fail_type = fail_type;
  event.stat = writeJson(
      {{"bl", block_left}, {"bt", block_total}, {"sl", screw_left}, {"st", screw_total}, {"dt", record.degree_time}});
  // Uses the valid fails counted so far; the present one is added only after sending.
  event.dda = MakeDDA(level_id);
  // -1 marks unlimited energy, so it cannot be taken for a real amount.
  event.cur_life = profile.isInUnlimitedEnergy() ? -1 : profile.getEnergy();
  sendToServer(LogType::LEVEL_FAILED, event);
  addCurLevelFailTimes();
  AddValidCurLevelFailTimes(fail_type, float(screw_left), float(screw_total));
  clearWinStreak();
}

void LogManager::logLevelComplete(int level_id, int cfg_level, const std::string& level_type, float occupied_holes,
                                  int combo, const std::string& prefab_name) {
  const LevelRecord& record = levelRecord();
  ProfileManager& profile = ProfileManager::Instance();
  const AdTotals& ads = AdTotals::Instance();
  LevelComplete event;
  // The report's level_id is cfg_level here, whereas the dda text, the milestone, the achievements
  // and the third parties use level_id.
  fillLevel(event, cfg_level, level_type, prefab_name);
  fillPlay(event, record);
  // "mca" is how far the combo beats the best one so far: 15 against 12 gives 3, 10 against 12
  // gives 0. It must be worked out before the best is updated below.
  event.stat = writeJson({{"dt", record.degree_time},
                          {"oh", perCent(occupied_holes)},
                          {"mca", std::max(combo - profile.getEncourageMaxCombo(), 0)}});
  profile.updateEncourageMaxCombo(combo);
  event.total_inters = ads.interstitials(), event.total_videos = ads.rewarded();
  event.ad_rev = ads.revenueText();
  event.dda = MakeDDA(level_id);
  addWinStreak();
  sendToServer(LogType::LEVEL_COMPLETE, event);
  ThirdPartyLogLevelComplete(level_id);
  // Must follow fillLevel and MakeDDA, which both read the counters deleted here.
  clearCurLevelFailTimes();
  // The overload with one argument, which only sends the milestone event.
  logLevelComplete(level_id);
  AchievementManager::Instance().LevelComplete(level_id);
}

void LogManager::logLevelReached(int level_id) {
  if (isMilestone(level_id)) logCustomEvent("level_enter_" + fourDigits(level_id));
}
void LogManager::logLevelComplete(int level_id) {
  if (isMilestone(level_id)) logCustomEvent("level_complete_" + fourDigits(level_id));
}

void LogManager::ThirdPartyLogLevelComplete(int level) {
  AdjustManager::logLevelComplete(level);
  std::string network = AdjustManager::AttributionNetwork();
  // Until the attribution has been logged, each completion is passed on. Afterwards it takes a
  // known network that is not on the ban list.
  bool wanted = !AdjustManager::AttributionLogged() ||
                (!network.empty() && !AdjustManager::IsServerLevelCompletedBanNetwork(network));
  if (wanted) tell(LevelReportDue(level));
}

void LogManager::logRevive(int level_id, int reviveTimes, const std::string& reviveType) {
  ReviveEvent event;
  event.level_id = level_id, event.revive_times = reviveTimes, event.revive_type = reviveType;
  sendToServer(LogType::REVIVE, event);
}

// --- the record ---

LevelRecord& LogManager::levelRecord() {
  // Creates a record on demand, so counting works even if neither enter nor restore came first.
  // The const getters below create none and answer 0 or an empty object instead.
  if (!_curLevelInfo) _curLevelInfo.emplace();
  return *_curLevelInfo;
}

void LogManager::addReviveTimes(int screwsOut, int screwsInAll) {
  levelRecord().addReviveTimes(screwsOut, screwsInAll);
}
void LogManager::addAdReviveTimes(int screwsOut, int screwsInAll) {
  levelRecord().addAdReviveTimes(screwsOut, screwsInAll);
}
int LogManager::getLevelCoinReviveTimes() const { return _curLevelInfo ? _curLevelInfo->revive_times : 0; }
int LogManager::getLevelAdReviveTimes() const { return _curLevelInfo ? _curLevelInfo->ad_revive_times : 0; }
int LogManager::getLevelReviveTimes() const { return getLevelCoinReviveTimes() + getLevelAdReviveTimes(); }

void LogManager::addUsedProps(const std::string& itemType) {
  Json& used = levelRecord().used_props;
  used[itemType] = readInteger(used, itemType) + 1;
  AchievementManager::Instance().CostBooster(itemType);
}
void LogManager::addItemCountWithItemType(ItemType itemType) {
  std::string name = itemTypeName(itemType);
  // Keyed by the item type's name, which getAdPlayCountWithItemType and usedPropsToLogStr look up
  // again.
  levelRecord().reward_boosters[name] = levelRecord().boostersFromAds(name) + 1;
}
int LogManager::getAdPlayCountWithItemType(ItemType itemType) const {
  return _curLevelInfo ? _curLevelInfo->boostersFromAds(itemTypeName(itemType)) : 0;
}
void LogManager::setDegreeTime(int degree_time) { levelRecord().degree_time = degree_time; }
// The empty object given when there is no record is what logLevelRestore takes for a missing save.
Json LogManager::getCurLevelInfo() const { return _curLevelInfo ? _curLevelInfo->toJson() : Json::object(); }

void LogManager::setFirstFail(const std::string& fail_type) {
  std::string& first = levelRecord().first_fail_type;
  // Only the first fail type is kept, but the weight below is added on every call. A type without
  // an entry in failTypeWeightDic adds nothing.
  if (first.empty()) first = fail_type;
  auto weight = failTypeWeightDic.find(fail_type);
  if (weight == failTypeWeightDic.end()) return;
  LocalStorage::AddInt(RealFailTimes, perCent(weight->second));
}
// False as well when no level record exists.
bool LogManager::isFirstFail() const { return _curLevelInfo && _curLevelInfo->first_fail_type.empty(); }

// --- fails and wins ---

int LogManager::getFailTimes() const { return LocalStorage::GetInt(FailTimes); }
// Whole fails only: a stored 150 gives 1.
int LogManager::getRealFailTimes() const { return LocalStorage::GetInt(RealFailTimes) / 100; }
int LogManager::GetValidCurLevelFailTimes() const { return LocalStorage::GetInt(KeyValidCurLevelFailTimes); }
void LogManager::addCurLevelFailTimes() { LocalStorage::AddInt(FailTimes); }

void LogManager::AddValidCurLevelFailTimes(const std::string& failType, float screwLeft, float screwTotal) {
  // Other fail types do not count towards the difficulty level that MakeDDA works out.
  if (failType == "fail" && DDA::isCounted(screwLeft, screwTotal)) LocalStorage::AddInt(KeyValidCurLevelFailTimes);
}

void LogManager::clearCurLevelFailTimes() {
  // All three belong to the current level, so they have to go together.
  for (const char* key : {FailTimes, RealFailTimes, KeyValidCurLevelFailTimes}) LocalStorage::DeleteKey(key);
}

// Added in 64 bits, because one more than the greatest int would overflow.
void LogManager::addWinStreak() { setWinStreak(storable(int64_t(win_streak) + 1)); }
void LogManager::setWinStreak(int wins) {
  // Member and store are set together; logUserState loads the stored value back.
  win_streak = wins;
  LocalStorage::SetInt("win_streak", wins);
}

// --- texts that several reports carry ---

std::string LogManager::getPropsStr() {
  const ProfileManager& profile = ProfileManager::Instance();
  return writeJson({{"AddHole", profile.getAddHoleCount()},
                    {"Hammer", profile.getHammerCount()},
                    {"Cleaner", profile.getCleanerCount()}});
}

std::string LogManager::MakeDDA(int level_id) {
  int level = DDA::Level(level_id, Instance().GetValidCurLevelFailTimes());
  return writeJson({{"ddaEnabled", TableManager::EnableDDA()}, {"ddaLevel", level}});
}

// "null" is a set text and is therefore sent, unlike an unset LogText.
std::string LogManager::getVipName() { return ProfileManager::Instance().subscriptionId == 1 ? "7day" : "null"; }
