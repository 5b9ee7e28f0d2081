/*
 * Carries out the changes to a player's saved progress: first start, levels, new days, purchases,
 * rankings and piggy bank. Loading fills in what a new player lacks and then rolls the day, which
 * resets the daily counters when the date has moved on. Many setters only assign a field, while
 * others also send an event so that listeners can follow. A won level does more: it counts towards
 * the free wheel spin and moves the player up in both ranking lists, which are otherwise filled
 * from the server's data.
 */
#include "profile/profile_manager.h"

#include <climits>

#include "assets/table_manager.h"
#include "engine/store/store.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/server_clock.h"
#include "foundation/time_util.h"
#include "foundation/util.h"

namespace {

void tell(EventKey<> event) { EventManager::Instance().TriggerEvent(event); }

}  // namespace

void ProfileManager::initDataFromLocal() {
  // Read before `giveFirstThings` sets the day, since the same answer is needed again further
  // down.
  const bool isNew = _createDay == 0;
  if (isNew) giveFirstThings();
  // A count with nothing saved is assigned its own current value, so that it gets saved too. This
  // has to follow `giveFirstThings`, which would otherwise find the money already saved and leave
  // out the starting 100.
  for (SavedCount* count : {&_curLevel, &_money, &_addHoles, &_hammers, &_cleaners, &_rockets}) {
    if (!count->isSaved()) *count = *count;
  }
  if (isNew) tellFirstThings();
  // The id is built from the creation time, so that must have been set by now.
  if (getProfileId().empty()) _profileId = DeviceHelper::Instance()->GetUDID() + "_" + getCreateTime();
  if (_avatarId < 0) _avatarId = Util::getRandomNum(1, avatarCount + 1);
  rollDay();
  checkLimitedTimeItemsExpired();
}

void ProfileManager::rollDay() {
  // Asked first, because `initDailyWheel` moves `_wheelDay` to today and the answer would then be
  // no. For the same reason `initAdsPopTimes` runs before it.
  const bool isNew = TimeUtil::isNewDay(_wheelDay);
  initAdsPopTimes();
  initDailyWheel();
  initDailyReward();
  if (isNew) tell(DayBegins());
  const int64_t serverTime = ServerClock::Instance().now();
  // A negative server time means that none is known; the daily bonus then stays as it is instead
  // of trusting the device's clock.
  if (serverTime >= 0 && TimeUtil::isNewDay(getlastLoginDay(), TimeUtil::getDayByTs(serverTime))) initDailyBouns();
}

/// What a new player begins with. Only what is absent: a damaged store may have lost its "createDay"
/// alone.
void ProfileManager::giveFirstThings() {
  int64_t now = TimeUtil::getTimeStampUTC();
  _createDay = TimeUtil::getDayByTs(now);
  if (!_createTime.isSaved()) _createTime = std::to_string(now);
  if (!_money.isSaved()) _money = 100;
  if (!_battlePassNew.isSaved()) _battlePassNew = 1;
}

// Sets boosters and money to the values they already have, so that a new player's first amounts
// pass through the same setters as later changes.
void ProfileManager::tellFirstThings() {
  tell(PlayerCreated());
  for (ItemType booster : {ItemType::Hammer, ItemType::Cleaner, ItemType::AddHole})
    setBooster(booster, getBoosterCount(booster));
  setMoney(getMoney());
}

// --- level ---

void ProfileManager::setCurLevel(int curLevel) {
  _curLevel = curLevel;
  tell(EventKeys::LevelChanged);
}

void ProfileManager::addCurLevel() {
  // Added in 64 bits, so the sum can't overflow before `storable` brings it back to an int.
  const int level = storable(int64_t(getCurLevel()) + 1);
  _curLevel = level;
  // Needs the new level in place, as it compares `getCurLevel()` with the unlock level. The event
  // comes last, when wheel and rankings are up to date.
  addDailyWheelFreeLevel();
  climb(_global, level);
  climb(_local, level);
  tell(EventKeys::LevelChanged);
}

std::pair<int, int> ProfileManager::convertToCfgLevel(int level) const {
  return TableManager::convertToCfgLevel(level);
}

void ProfileManager::setCurLevelEnter(bool isUnderWay) {
  // Assigns only on a real change, which spares a needless write.
  if (isLevelUnderWay() != isUnderWay) _curLevelEnter = int(isUnderWay);
}

// --- who the player is ---

std::string ProfileManager::getPlayerName() const {
  constexpr size_t Known = 5;
  std::string name = _playerName;
  if (!name.empty()) return name;
  const std::string device = DeviceHelper::Instance()->GetUDID();
  // Takes the last five characters of the device id: "A1B2C3D4" gives "Player_2C3D4". The `min`
  // keeps the subtraction from wrapping below zero, so a shorter id is used whole.
  return "Player_" + device.substr(device.size() - std::min(device.size(), Known));
}
void ProfileManager::setPlayerName(const std::string& name) { _playerName = name; }

// An active pass decides the colour even when there is a subscription as well; 0 is returned when
// there is neither.
int ProfileManager::getNameColorId() const {
  if (passActiveId >= 1) return passActiveId;
  return subscriptionId >= 1 ? 5001 : 0;
}

void ProfileManager::setAvatarId(int avatarId) { _avatarId = avatarId; }

void ProfileManager::setAvatarFrame(int avatarFrame, bool isOldFrame) {
  // A frame that isn't old is accepted as it is. An old one needs the subscription or pass that it
  // belongs to, else the player is put back to frame 1.
  bool mayWear = !isOldFrame || (avatarFrame == VIPFrameId && subscriptionId >= 1) ||
                 (avatarFrame == VIPFrameId - 1 && passActiveId >= 1);
  _avatarFrame = mayWear ? avatarFrame : 1;
}

bool ProfileManager::hasAvatarIcon(int avatarId) const { return std::ranges::count(getAvatarList(), avatarId) > 0; }
bool ProfileManager::hasAvatarFrame(int frameId) const { return std::ranges::count(getFrameList(), frameId) > 0; }

// --- days ---

void ProfileManager::setLastLoginDay(int day) { _lastLoginDay = day; }
void ProfileManager::setContinuedLoginDay(int day) { _continuedLoginDay = day; }
void ProfileManager::setIsClaimReward(int isClaim) { _isClaimReward = isClaim; }
void ProfileManager::setAdsPopTimes(int times) { _adsPopTimes = times; }

void ProfileManager::initDailyBouns(int debugday) {
  int64_t serverTime = ServerClock::Instance().now();
  if (serverTime < 0) return;
  int today = TimeUtil::getDayByTs(serverTime);
  // -1 stands for a normal call. With 3, two continued days are stored and the reward is open
  // again, as if the third day had just come; this path sends no event.
  if (debugday != -1) {
    setContinuedLoginDay(debugday - 1);
    setIsClaimReward(0);
    return setLastLoginDay(today);
  }
  if (TimeUtil::isNewDay(getlastLoginDay(), today)) {
    // A last login day of -1 means no login so far, and the claim mark is then left alone.
    if (getlastLoginDay() != -1) setIsClaimReward(0);
    setLastLoginDay(today);
  }
  tell(EventKeys::DailyBonusRefresh);
}

/// By the wheel's day, which `initDailyWheel` moves on.
void ProfileManager::initAdsPopTimes() {
  if (TimeUtil::isNewDay(_wheelDay)) setAdsPopTimes(0);
}

void ProfileManager::initDailyWheel() {
  if (!TimeUtil::isNewDay(_wheelDay)) return;
  _wheelDay = TimeUtil::getDaysOfToday();
  setDailyWheelAdTimes(0);
}

void ProfileManager::setDailyWheelAdTimes(int times) { _wheelAdTimes = times; }

// The interval is picked by the number of free spins claimed, and the last one repeats: with 1, 3,
// 5 the targets are 1, 3, 5, 5 and so on. An empty table gives a target that can't be reached in
// practice, and an entry below 1 counts as 1.
int ProfileManager::getDailyWheelTarget() const {
  const std::vector<int>& interval = TableManager::getDailyWheel().wheelLevelInterval;
  if (interval.empty()) return INT_MAX;
  return std::max(1, interval[std::min(size_t(_wheelFreeClaim), interval.size() - 1)]);
}

void ProfileManager::addDailyWheelFreeLevel() {
  // Levels count only once the current one is above the unlock level: with 10, the step to 11 is
  // the first that does. Counting stops at the target, so surplus levels don't carry over to the
  // next spin.
  if (TableManager::getGameConfig().lucky_wheel_unlock >= getCurLevel()) return;
  if (_wheelFreeLevel < getDailyWheelTarget()) _wheelFreeLevel = _wheelFreeLevel + 1;
}

void ProfileManager::claimDailyWheelFree() {
  _wheelFreeClaim = _wheelFreeClaim + 1;
  _wheelFreeLevel = 0;
}

// The waiting time is checked on each call, the ad count only on a new day. At time 1000 with a
// cooling time of 600, a saved 5000 becomes 1600, while 1400 stays.
void ProfileManager::initDailyReward() {
  // After a clock that was ahead nobody waits for longer than usual.
  if (const int64_t now = TimeUtil::getTimeStamp(), next = getDailyRewardFreeNextTime(); next > now)
    setDailyRewardFreeNextTime(std::min(next, now + TableManager::getGameConfig().daily_reward_cooling_time));
  if (!TimeUtil::isNewDay(_rewardDay)) return;
  _rewardDay = TimeUtil::getDaysOfToday();
  setDailyRewardAdTimes(0);
}

void ProfileManager::setDailyRewardFreeNextTime(int64_t timeStamp) { _rewardFreeNextTime = timeStamp; }
void ProfileManager::setDailyRewardAdTimes(int times) { _rewardAdTimes = times; }

// --- purchases ---

void ProfileManager::addIapInfo(int cent) {
  store().save();
  _iapTotal = storable(int64_t(_iapTotal) + cent);
  _iapCount = storable(int64_t(_iapCount) + 1);
  tell(PurchaseCounted());
}

void ProfileManager::debugResetIapInfo() {
  _iapTotal.forget();
  _iapCount.forget();
}

void ProfileManager::setRemoveAdFlag() {
  store().save();
  _removeAds = 1;
}
bool ProfileManager::getRemoveAdFlag() const { return _removeAds == 1; }
void ProfileManager::setRemoveBannerFlag(bool flag) {
  _removeBanner = flag ? 1 : 0;
  tell(BannerAllowed(!flag));
}
bool ProfileManager::getRemoveBannerFlag() const { return _removeBanner == 1; }

// --- rankings ---

void ProfileManager::readRankList(RankList& list, const Json& rows, int selfRank, int size) {
  list.rows = CommonExtensionMethods::ToList<RankInfo>(rows);
  list.selfRank = selfRank;
  list.size = size;
  // A rank below 1 means that the player isn't ranked. Level and stars are taken from the player's
  // own row and keep their former values when it isn't among the rows.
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
  // Finds the first row that the player now beats, which relies on rows sorted from best to worst.
  // On equal level and stars the player goes ahead.
  auto behind = std::ranges::find_if(list.rows, [&](const RankInfo& row) {
    return row.level < list.level || (row.level == list.level && row.stars <= list.stars);
  });
  // The search may end below the player's own row or find nothing; the player then stays in place
  // and never moves down.
  if (behind > own) behind = own;
  // Lifts the own row to that place and shifts those between down by one. With levels 9, 8, 7 and
  // the player going from 7 to 9 with no fewer stars than the first, the player's rank becomes 1
  // and the others' 2 and 3.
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
  _piggyBankCoin = std::min(config.piggyBankMax, filled);
  // Holds what was really added after the cap: from 480 with 2 times 15 and a maximum of 500, it
  // is 20, not 30.
  PiggyBankChangedValue = getPiggyBankCoin() - before;
}

void ProfileManager::setPigBankCoin(int value) {
  _piggyBankCoin = value;
  tell(EventKeys::PiggyBankChanged);
}

// --- small records ---

void ProfileManager::setPinballGuideStatus(int status) { _pinballGuideStatus = status; }
void ProfileManager::updateEncourageMaxCombo(int curMaxCombo) {
  if (curMaxCombo > _encourageMaxCombo) _encourageMaxCombo = curMaxCombo;
}
void ProfileManager::setEncourgeStartContent(const std::string& value) { _encourageStart = value; }
void ProfileManager::setEncourgeReviveContent(const std::string& value) { _encourageRevive = value; }
void ProfileManager::setPopTimeOneDay(const std::string& value) { _popTimes = value; }

ProfileManager::PreShowData& ProfileManager::getOnePreShowData(int activityid) {
  // Events of one kind share a record: 4001 and 4002 are both 4. The oldest event kept its short number 1.
  std::string digits = std::to_string(activityid == 1 ? 1001 : activityid);
  // Padding to five digits makes the first two the kind for short and long ids alike: 4001 becomes
  // "04001" and gives 4, 12001 gives 12.
  if (digits.size() < 5) digits.insert(0, 5 - digits.size(), '0');
  int key = int(toInteger(Json(digits.substr(0, 2))));
  static const PreShowData Fresh{"0", "", "0", "0", "0", "0", "0", ""};
  // Adds a fresh record only if the kind has none yet. The result refers to the stored record, so
  // writing to it changes what is kept.
  return _preShow.try_emplace(key, Fresh).first->second;
}

void ProfileManager::setOnePreShowData(const std::vector<std::string>& data) {
  if (data.empty()) return;
  // The first text is the event's id, which selects the record and is also copied into it. Shorter
  // data leaves the remaining fields as they were, and surplus texts are dropped.
  PreShowData& record = getOnePreShowData(int(toInteger(Json(data[0]))));
  std::copy_n(data.begin(), std::min(data.size(), record.size()), record.begin());
}
