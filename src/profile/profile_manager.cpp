#include "profile/profile_manager.h"

#include <climits>

#include "assets/table_manager.h"
#include "engine/store/store.h"
#include "foundation/device_helper.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/server_clock.h"
#include "foundation/time_util.h"
#include "foundation/util.h"

namespace {

void tell(EventKey<> event) { EventManager::Instance().TriggerEvent(event); }

/// Changes a field and its key together.
void keep(int& field, const char* key, int value) {
  field = value;
  LocalStorage::SetInt(key, value);
}
void keep(std::string& field, const char* key, const std::string& value) {
  field = value;
  LocalStorage::SetString(key, value);
}

std::vector<int> storedList(const char* key) {
  std::string text = LocalStorage::GetString(key);
  Json list = parseJson(text);
  if (!text.empty() && !list.is_array()) Logging::LogErrorFormat("stored list {0} can't be read: {1}", key, text);
  return CommonExtensionMethods::ToList<int>(list);
}

}  // namespace

void ProfileManager::SafeData::load(int defaultValue) {
  if (!LocalStorage::HasKey(_key)) return set(defaultValue);
  _value = std::max(LocalStorage::GetInt(_key, defaultValue), 0);
}

void ProfileManager::SafeData::set(int value) {
  _value = std::max(value, 0);
  LocalStorage::SetInt(_key, _value);
  LocalStorage::Save();
}

void ProfileManager::initDataFromLocal() {
  ProfileData& data = _profileData;
  const bool isNew = LocalStorage::GetInt("createDay") == 0;
  if (isNew) giveFirstThings();
  data._curLevelData.load(1);
  data._moneyData.load(0);
  for (SafeData* booster : {&data._addHoleData, &data._hammerData, &data._cleanerData, &data._rocketData})
    booster->load(1);

  data._energy = LocalStorage::GetInt("energy", energyMax);
  data._nextEnergyTime = LocalStorage::GetLongOrDefault("nextEnergyTime", 0);
  data._unlimitedEnergyTime = LocalStorage::GetInt("unlimitedEnergyTime");
  data._unlimitedEnergyStartTime = LocalStorage::GetInt("unlimitedEnergyStartTime");
  data._iapTotal = LocalStorage::GetInt("iapTotal");
  data._iapCount = LocalStorage::GetInt("iapCount");
  data._lastLoginDay = LocalStorage::GetInt("lastLoginDay", -1);
  data._continuedLoginDay = LocalStorage::GetInt("continuedLoginDay");
  data._isClaimReward = LocalStorage::GetInt("isClaimReward");
  data._adsPopTimes = LocalStorage::GetInt("adsPopTimes");
  data._createDay = LocalStorage::GetInt("createDay");
  data._pinballGuideStatus = LocalStorage::GetInt("pinballGuideStatus");
  data._createTime = LocalStorage::GetString("createTime");
  if (isNew) tellFirstThings();
  data._BattlePassNew = LocalStorage::GetInt("BattlePassNew");

  std::string deviceId = DeviceHelper::Instance()->GetUDID();
  data._profileId = LocalStorage::GetString("profileId");
  if (data._profileId.empty()) keep(data._profileId, "profileId", deviceId + "_" + data._createTime);
  data._avatarId = LocalStorage::GetInt("avatarId", -1);
  if (data._avatarId < 0) keep(data._avatarId, "avatarId", Util::getRandomNum(1, avatarCount + 1));
  data._avatarFrame = LocalStorage::GetInt("avatarFrame", 1);
  data._playerName = LocalStorage::GetString("playerName");
  if (data._playerName.empty())
    data._playerName = "Player_" + deviceId.substr(deviceId.size() - std::min<size_t>(deviceId.size(), 5));
  data._piggyBankCoin = LocalStorage::GetInt("piggyBankCoin");
  data._curLevelEnter = LocalStorage::GetInt("curLevelEnter");
  data._frameList = storedList("frame");
  data._avatarList = storedList("avatar");
  data.encourage_max_combo = LocalStorage::GetInt("encourage_max_combo");
  data.encourage_revive_content = LocalStorage::GetString("encourage_revive_content");
  data.encourage_start_content = LocalStorage::GetString("encourage_start_content");
  data.pop_times_one_day = LocalStorage::GetString("pop_times_one_day", "0_0_0");

  // The first two compare today with the login day of an earlier run, which the fourth moves on.
  initAdsPopTimes();
  tell(PlayerRead());
  initDailyWheel();
  initDailyBouns();
  initDailyReward();
  checkLimitedTimeItemsExpired();

  newFrameList = storedList("newFrameList");
  newAvatarList = storedList("newAvatarList");
}

/// What a new player begins with, in one commit. Only what is absent: a damaged store may have lost its "createDay"
/// alone.
void ProfileManager::giveFirstThings() {
  int64_t now = TimeUtil::getTimeStampUTC();
  LocalStorage::SetInt("createDay", TimeUtil::getDayByTs(now));
  if (!LocalStorage::HasKey("createTime")) LocalStorage::SetString("createTime", std::to_string(now));
  for (auto [key, count] :
       {std::pair("SafeMoney", 100), {"SafeHammer", 1}, {"SafeCleaner", 1}, {"SafeAddHole", 1}, {"BattlePassNew", 1}}) {
    if (!LocalStorage::HasKey(key)) LocalStorage::SetInt(key, count);
  }
}

void ProfileManager::tellFirstThings() {
  tell(PlayerCreated());
  for (ItemType booster : {ItemType::Hammer, ItemType::Cleaner, ItemType::AddHole})
    setBooster(booster, getBoosterCount(booster));
  setMoney(getMoney());
}

// --- level ---

void ProfileManager::setCurLevel(int curLevel) {
  _profileData._curLevelData.set(curLevel);
  tell(EventKeys::LevelChanged);
}

void ProfileManager::addCurLevel() {
  int level = storable(int64_t(getCurLevel()) + 1);
  setCurLevel(level);
  addDailyWheelFreeLevel();
  climb(_global, level);
  climb(_local, level);
}

std::pair<int, int> ProfileManager::convertToCfgLevel(int level) const {
  return TableManager::convertToCfgLevel(level);
}

void ProfileManager::setCurLevelEnter(const std::string& position) {
  if (position == "enter") return keep(_profileData._curLevelEnter, "curLevelEnter", 1);
  if (_profileData._curLevelEnter == 0) return;
  keep(_profileData._curLevelEnter, "curLevelEnter", 0);
  if (position != "win" && position != "fail") tell(LevelGivenUp());
}

// --- who the player is ---

void ProfileManager::setPlayerName(const std::string& name) { keep(_profileData._playerName, "playerName", name); }

int ProfileManager::getNameColorId() const {
  if (passActiveId >= 1) return passActiveId;
  return subscriptionId >= 1 ? 5001 : 0;
}

void ProfileManager::setAvatarId(int avatarId) { keep(_profileData._avatarId, "avatarId", avatarId); }

void ProfileManager::setAvatarFrame(int avatarFrame, bool isOldFrame) {
  bool mayWear = !isOldFrame || (avatarFrame == VIPFrameId && subscriptionId >= 1) ||
                 (avatarFrame == VIPFrameId - 1 && passActiveId >= 1);
  keep(_profileData._avatarFrame, "avatarFrame", mayWear ? avatarFrame : 1);
}

bool ProfileManager::hasAvatarIcon(int avatarId) const { return std::ranges::count(getAvatarList(), avatarId) > 0; }
bool ProfileManager::hasAvatarFrame(int frameId) const { return std::ranges::count(getFrameList(), frameId) > 0; }

// --- days ---

void ProfileManager::setLastLoginDay(int day) { keep(_profileData._lastLoginDay, "lastLoginDay", day); }
void ProfileManager::setContinuedLoginDay(int day) { keep(_profileData._continuedLoginDay, "continuedLoginDay", day); }
void ProfileManager::setIsClaimReward(int isClaim) { keep(_profileData._isClaimReward, "isClaimReward", isClaim); }
void ProfileManager::setAdsPopTimes(int times) { keep(_profileData._adsPopTimes, "adsPopTimes", times); }

void ProfileManager::initDailyBouns(int debugday) {
  int64_t serverTime = ServerClock::Instance().now();
  if (serverTime < 0) return;
  int today = TimeUtil::getDayByTs(serverTime);
  if (debugday != -1) {
    setContinuedLoginDay(debugday - 1);
    setIsClaimReward(0);
    return setLastLoginDay(today);
  }
  if (getlastLoginDay() != -1 && today > getlastLoginDay()) setIsClaimReward(0);
  setLastLoginDay(today);
  tell(EventKeys::DailyBonusRefresh);
}

void ProfileManager::initAdsPopTimes() {
  if (getlastLoginDay() != -1 && TimeUtil::getDaysOfToday() > getlastLoginDay()) setAdsPopTimes(0);
}

void ProfileManager::initDailyWheel() {
  ProfileData& data = _profileData;
  data._daily_wheel_day = LocalStorage::GetInt("daily_wheel_day");
  if (int today = TimeUtil::getDaysOfToday(); data._daily_wheel_day == today) {
    data._daily_wheel_ad_times = LocalStorage::GetInt("daily_wheel_ad_times");
  } else {
    keep(data._daily_wheel_day, "daily_wheel_day", today);
    setDailyWheelAdTimes(0);
  }
  data._daily_wheel_free_level = LocalStorage::GetInt("daily_wheel_free_level");
  data._daily_wheel_free_claim = LocalStorage::GetInt("daily_wheel_free_claim");
}

void ProfileManager::setDailyWheelAdTimes(int times) {
  keep(_profileData._daily_wheel_ad_times, "daily_wheel_ad_times", times);
}

int ProfileManager::getDailyWheelTarget() const {
  const std::vector<int>& interval = TableManager::getDailyWheel().wheelLevelInterval;
  if (interval.empty()) return INT_MAX;
  return std::max(1, interval[std::min(size_t(_profileData._daily_wheel_free_claim), interval.size() - 1)]);
}

void ProfileManager::addDailyWheelFreeLevel() {
  if (TableManager::getGameConfig().lucky_wheel_unlock >= getCurLevel()) return;
  int& won = _profileData._daily_wheel_free_level;
  if (won < getDailyWheelTarget()) keep(won, "daily_wheel_free_level", won + 1);
}

void ProfileManager::claimDailyWheelFree() {
  keep(_profileData._daily_wheel_free_claim, "daily_wheel_free_claim", _profileData._daily_wheel_free_claim + 1);
  keep(_profileData._daily_wheel_free_level, "daily_wheel_free_level", 0);
}

void ProfileManager::initDailyReward() {
  ProfileData& data = _profileData;
  data._daily_reward_day = LocalStorage::GetInt("daily_reward_day");
  if (int today = TimeUtil::getDaysOfToday(); data._daily_reward_day == today) {
    data._daily_reward_ad_times = LocalStorage::GetInt("daily_reward_ad_times");
  } else {
    keep(data._daily_reward_day, "daily_reward_day", today);
    setDailyRewardAdTimes(0);
  }
  data._daily_reward_free_next_time = LocalStorage::GetLongOrDefault("daily_reward_free_next_time", 0);
}

void ProfileManager::setDailyRewardFreeNextTime(int64_t timeStamp) {
  _profileData._daily_reward_free_next_time = timeStamp;
  LocalStorage::SetLong("daily_reward_free_next_time", timeStamp);
}
void ProfileManager::setDailyRewardAdTimes(int times) {
  keep(_profileData._daily_reward_ad_times, "daily_reward_ad_times", times);
}

void ProfileManager::checkLimitedTimeItemsExpired() {
  int64_t now = TimeUtil::getTimeStampSecond();
  ProfileData& data = _profileData;
  if (now <= data._unlimitedEnergyTime && now >= data._unlimitedEnergyStartTime) return;
  if (data._unlimitedEnergyTime == 0 && data._unlimitedEnergyStartTime == 0) return;
  data._unlimitedEnergyTime = data._unlimitedEnergyStartTime = 0;
  LocalStorage::SetInt("unlimitedEnergyTime", 0);
  LocalStorage::SetInt("unlimitedEnergyStartTime", 0);
}

// --- purchases ---

void ProfileManager::addIapInfo(int cent) {
  store().save();  // no commit of its own: the purchase writes down first what it owes
  keep(_profileData._iapTotal, "iapTotal", storable(int64_t(_profileData._iapTotal) + cent));
  keep(_profileData._iapCount, "iapCount", storable(int64_t(_profileData._iapCount) + 1));
  tell(PurchaseCounted());
}

void ProfileManager::debugResetIapInfo() {
  _profileData._iapTotal = _profileData._iapCount = 0;
  LocalStorage::DeleteKey("iapTotal");
  LocalStorage::DeleteKey("iapCount");
}

void ProfileManager::setRemoveAdFlag() {
  store().save();
  LocalStorage::SetInt("remove_ad", 1);
}
bool ProfileManager::getRemoveAdFlag() const { return LocalStorage::GetInt("remove_ad") == 1; }
void ProfileManager::setRemoveBannerFlag(bool flag) {
  LocalStorage::SetInt("remove_banner", flag ? 1 : 0);
  tell(BannerAllowed(!flag));
}
bool ProfileManager::getRemoveBannerFlag() const { return LocalStorage::GetInt("remove_banner") == 1; }

// --- rankings ---

void ProfileManager::readRankList(RankList& list, const Json& rows, int selfRank, int size) {
  list.rows = CommonExtensionMethods::ToList<RankInfo>(rows);
  list.selfRank = selfRank;
  list.size = size;
  if (selfRank < 1) return;
  auto own = std::ranges::find(list.rows, getProfileId(), &RankInfo::playerId);
  if (own == list.rows.end()) return;
  list.level = own->level;
  list.stars = own->stars;
}

void ProfileManager::updateRankInfo(const Json& node) {
  readRankList(_global, memberOf(node, "globalRankList"), int(readInteger(node, "globalSelfRank")),
               int(readInteger(node, "globalRankSize")));
  readRankList(_local, memberOf(node, "localRankList"), int(readInteger(node, "localSelfRank")),
               int(readInteger(node, "localRankSize")));
  _localRankCountry = readText(node, "localRankCountry");
}

/// A won level moves the player ahead of everybody who is now behind; the server's next answer replaces it all.
void ProfileManager::climb(RankList& list, int newLevel) {
  if (list.selfRank < 1) return;
  auto own = std::ranges::find(list.rows, getProfileId(), &RankInfo::playerId);
  if (own == list.rows.end()) return;
  own->level = list.level = newLevel;
  auto behind = std::ranges::find_if(list.rows, [&](const RankInfo& row) {
    return row.level < list.level || (row.level == list.level && row.stars <= list.stars);
  });
  if (behind > own) behind = own;
  std::rotate(behind, own, own + 1);
  list.selfRank = int(behind - list.rows.begin()) + 1;
  for (size_t i = 0; i < list.rows.size(); ++i) list.rows[i].rank = int(i) + 1;
}

// --- piggy bank ---

void ProfileManager::addPiggyBankCoin(int difficultFactor) {
  const TableGameConfig& config = TableManager::getGameConfig();
  if (getCurLevel() < config.piggyBankStartLevel) return;
  int before = getPiggyBankCoin();
  int filled = storable(before + int64_t(difficultFactor) * config.piggyBankWinCoin);
  keep(_profileData._piggyBankCoin, "piggyBankCoin", std::min(config.piggyBankMax, filled));
  PiggyBankChangedValue = getPiggyBankCoin() - before;
}

void ProfileManager::setPigBankCoin(int value) {
  keep(_profileData._piggyBankCoin, "piggyBankCoin", value);
  tell(EventKeys::PiggyBankChanged);
}

// --- small records ---

void ProfileManager::setPinballGuideStatus(int status) {
  keep(_profileData._pinballGuideStatus, "pinballGuideStatus", status);
}
void ProfileManager::updateEncourageMaxCombo(int curMaxCombo) {
  if (curMaxCombo > _profileData.encourage_max_combo)
    keep(_profileData.encourage_max_combo, "encourage_max_combo", curMaxCombo);
}
void ProfileManager::setEncourgeStartContent(const std::string& value) {
  keep(_profileData.encourage_start_content, "encourage_start_content", value);
}
void ProfileManager::setEncourgeReviveContent(const std::string& value) {
  keep(_profileData.encourage_revive_content, "encourage_revive_content", value);
}
const std::string& ProfileManager::getPopTimeOneDay() {
  if (_profileData.pop_times_one_day.empty()) setPopTimeOneDay("0_0_0");
  return _profileData.pop_times_one_day;
}
void ProfileManager::setPopTimeOneDay(const std::string& value) {
  keep(_profileData.pop_times_one_day, "pop_times_one_day", value);
}

ProfileManager::PreShowData& ProfileManager::getOnePreShowData(int activityid) {
  // Events of one kind share a record: 4001 and 4002 are both 4. The oldest event kept its short number 1.
  std::string digits = std::to_string(activityid == 1 ? 1001 : activityid);
  if (digits.size() < 5) digits.insert(0, 5 - digits.size(), '0');
  int key = int(toInteger(Json(digits.substr(0, 2))));
  static const PreShowData Fresh{"0", "", "0", "0", "0", "0", "0", ""};
  return _profileData.pre_show_dic.try_emplace(key, Fresh).first->second;
}

void ProfileManager::setOnePreShowData(const std::vector<std::string>& data) {
  if (data.empty()) return;
  PreShowData& record = getOnePreShowData(int(toInteger(Json(data[0]))));
  std::copy_n(data.begin(), std::min(data.size(), record.size()), record.begin());
}
