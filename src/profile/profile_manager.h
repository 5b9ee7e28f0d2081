#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "foundation/item.h"
#include "foundation/rank_info.h"
#include "foundation/singleton.h"

/// Everything that the game remembers about the player outside a level. Each value is its own key in the store, and
/// whoever changes one writes it in the same call; the change is told after it is stored.
class ProfileManager : public Singleton<ProfileManager> {
 public:
  /// A number that must never be lost or negative: each change is on disk when `set` returns.
  class SafeData {
   public:
    explicit SafeData(const char* key) : _key(key) {}
    void load(int defaultValue);
    int get() const { return _value; }
    void set(int value);

   private:
    const char* _key;
    int _value = 0;
  };

  struct ProfileData {
    std::string _profileId;
    SafeData _curLevelData{"SafeLevel"}, _moneyData{"SafeMoney"}, _addHoleData{"SafeAddHole"},
        _hammerData{"SafeHammer"}, _cleanerData{"SafeCleaner"}, _rocketData{"SafeRocket"};
    int _energy = 0;
    int64_t _nextEnergyTime = 0, _unlimitedEnergyStartTime = 0, _unlimitedEnergyTime = 0;  // unix seconds
    int _iapTotal = 0, _iapCount = 0;
    int _lastLoginDay = -1, _continuedLoginDay = 0, _isClaimReward = 0, _adsPopTimes = 0;
    int _createDay = 0;
    std::string _createTime;
    int _avatarId = -1, _avatarFrame = 1;
    std::string _playerName;
    int _piggyBankCoin = 0;
    int _daily_wheel_ad_times = 0, _daily_wheel_day = 0, _daily_wheel_free_level = 0, _daily_wheel_free_claim = 0;
    int _BattlePassNew = 0;
    int _daily_reward_day = 0, _daily_reward_ad_times = 0;
    int64_t _daily_reward_free_next_time = 0;
    int _curLevelEnter = 0, _pinballGuideStatus = 0;
    std::vector<int> _frameList, _avatarList;
    int encourage_max_combo = 0;
    std::string encourage_start_content, encourage_revive_content, pop_times_one_day;
    std::map<int, std::array<std::string, 8>> pre_show_dic;
  };

  /// What an event will be, for its preview on the home screen: id, name, status ("0" not yet, "1" previewable,
  /// "2" open), preview level, open level, start, end, resource root.
  using PreShowData = std::array<std::string, 8>;

  static constexpr int VIPFrameId = 11;
  int energyRecoverTime = 1200, energyMax = 5, intervalAds = 3;
  int rateUsShow1 = 5, rateUsShow2 = 25, rateUsShow3 = 50;
  int checkInternet = 1;
  int avatarCount = 12, frameCount = 9;
  int passActiveId = 0, subscriptionId = 0;
  std::vector<int> newFrameList, newAvatarList;
  int PiggyBankChangedValue = 0;

  /// Reads the profile, or makes a new player's. Once a process, by the start-up.
  void initDataFromLocal();

  // --- level ---
  int getCurLevel() const { return _profileData._curLevelData.get(); }
  void setCurLevel(int curLevel);
  void addCurLevel();
  std::pair<int, int> convertToCfgLevel(int level) const;  ///< the row that it plays, and how often levels came round
  /// "enter" when a level is under way; any other word when it ends, and how.
  void setCurLevelEnter(const std::string& position);

  // --- who the player is ---
  const std::string& getProfileId() const { return _profileData._profileId; }
  const std::string& getServerPlayerId() const { return getProfileId(); }
  int getCreateDay() const { return _profileData._createDay; }
  const std::string& getCreateTime() const { return _profileData._createTime; }
  const std::string& getPlayerName() const { return _profileData._playerName; }
  void setPlayerName(const std::string& playerName);
  int getAvatarId() const { return _profileData._avatarId; }
  int getAvatarFrame() const { return _profileData._avatarFrame; }
  int getNameColorId() const;
  int getBattlePassNew() const { return _profileData._BattlePassNew; }  ///< 1: its lessons are still to come
  void setAvatarId(int avatarId);
  /// A frame that is put back after a special one had been worn must still be the player's to wear.
  void setAvatarFrame(int avatarFrame, bool isOldFrame);
  bool hasAvatarIcon(int avatarId) const;
  bool hasAvatarFrame(int frameId) const;
  const std::vector<int>& getAvatarList() const { return _profileData._avatarList; }
  const std::vector<int>& getFrameList() const { return _profileData._frameList; }

  // --- days ---
  int getlastLoginDay() const { return _profileData._lastLoginDay; }
  void setLastLoginDay(int day);
  int getContinuedLoginDay() const { return _profileData._continuedLoginDay; }
  void setContinuedLoginDay(int day);
  int getIsClaimReward() const { return _profileData._isClaimReward; }
  void setIsClaimReward(int isClaim);
  /// Rolls the login day by the server's clock; -1 for today, a day for developers.
  void initDailyBouns(int debugday = -1);
  void debugDailyBonus(int day) { initDailyBouns(day); }
  void initAdsPopTimes();
  int getAdsPopTimes() const { return _profileData._adsPopTimes; }
  void setAdsPopTimes(int times);
  void initDailyWheel();
  int getDailyWheelAdTimes() const { return _profileData._daily_wheel_ad_times; }
  void setDailyWheelAdTimes(int times);
  int getDailyWheelFreeLevel() const { return _profileData._daily_wheel_free_level; }
  int getDailyWheelTarget() const;  ///< levels to win for the next free spin
  void addDailyWheelFreeLevel();
  int getDailyWheelFreeClaim() const { return _profileData._daily_wheel_free_claim; }
  void claimDailyWheelFree();
  void initDailyReward();
  int64_t getDailyRewardFreeNextTime() const { return _profileData._daily_reward_free_next_time; }
  void setDailyRewardFreeNextTime(int64_t timeStamp);
  int getDailyRewardAdTimes() const { return _profileData._daily_reward_ad_times; }
  void setDailyRewardAdTimes(int times);
  /// Closes an unlimited-energy window that is over, or that a clock set back has left in the future.
  void checkLimitedTimeItemsExpired();

  // --- purchases ---
  int getIapCount() const { return _profileData._iapCount; }
  bool isPayer() const { return getIapCount() > 0; }
  int getIapTotal() const { return _profileData._iapTotal; }  ///< cents
  void addIapInfo(int cent);
  void debugResetIapInfo();
  void setRemoveAdFlag();
  bool getRemoveAdFlag() const;
  void setRemoveBannerFlag(bool flag);
  bool getRemoveBannerFlag() const;

  // --- rankings as the server last sent them ---
  void updateRankInfo(const Json& node);
  const std::vector<RankInfo>& getGlobalRank() const { return _global.rows; }
  const std::vector<RankInfo>& getLocalRank() const { return _local.rows; }
  int getGlobalSelfRank() const { return _global.selfRank; }
  int getLocalSelfRank() const { return _local.selfRank; }
  int getGlobalRankSize() const { return _global.size; }
  int getLocalRankSize() const { return _local.size; }
  int getGlobalRankLevel() const { return _global.level; }
  int getLocalRankLevel() const { return _local.level; }
  int getGlobalRankStars() const { return _global.stars; }
  int getLocalRankStars() const { return _local.stars; }
  const std::string& getLocalRankCountry() const { return _localRankCountry; }

  // --- piggy bank ---
  int getPiggyBankCoin() const { return _profileData._piggyBankCoin; }
  void addPiggyBankCoin(int difficultFactor);
  void setPigBankCoin(int value);
  void clearPiggyBankCoin() { setPigBankCoin(0); }

  // --- small records of other rooms ---
  int getPinballGuideStatus() const { return _profileData._pinballGuideStatus; }
  void setPinballGuideStatus(int status);
  int getEncourageMaxCombo() const { return _profileData.encourage_max_combo; }
  void updateEncourageMaxCombo(int curMaxCombo);
  const std::string& getEncourgeStartContent() const { return _profileData.encourage_start_content; }
  void setEncourgeStartContent(const std::string& value);
  const std::string& getEncourgeReviveContent() const { return _profileData.encourage_revive_content; }
  void setEncourgeReviveContent(const std::string& value);
  const std::string& getPopTimeOneDay();
  void setPopTimeOneDay(const std::string& value);
  const std::map<int, PreShowData>& getPreShowDic() const { return _profileData.pre_show_dic; }
  PreShowData& getOnePreShowData(int activityid);
  void setOnePreShowData(const std::vector<std::string>& data);

  // --- coins ---
  int getMoney() const { return _profileData._moneyData.get(); }
  void setMoney(int value);
  void addMoney(int value, const std::string& reason, const std::string& param, bool triggerEvent, bool trackLog);
  /// Does nothing when there are not enough: callers look first, and open the shop themselves.
  void costMoney(int value, const std::string& reason, const std::string& param);
  /// A remote setting may give new players another purse, as long as nothing in it was paid for.
  void addInitCoins(int coins);

  // --- boosters ---
  int getAddHoleCount() const { return _profileData._addHoleData.get(); }
  int getCleanerCount() const { return _profileData._cleanerData.get(); }
  int getHammerCount() const { return _profileData._hammerData.get(); }
  int getRocketCount() const { return _profileData._rocketData.get(); }
  int getBoosterCount(ItemType itemType) const;
  void setAddHoleCount(int value) { setBooster(ItemType::AddHole, value); }
  void setCleanerCount(int value) { setBooster(ItemType::Cleaner, value); }
  void setHammerCount(int value) { setBooster(ItemType::Hammer, value); }
  void setRocketCount(int value) { setBooster(ItemType::Rocket, value); }
  void addAddHoleCount(int value, const std::string& reason, const std::string& param, bool triggerEvent) {
    addBooster(ItemType::AddHole, value, reason, param, triggerEvent);
  }
  void addCleanerCount(int value, const std::string& reason, const std::string& param, bool triggerEvent) {
    addBooster(ItemType::Cleaner, value, reason, param, triggerEvent);
  }
  void addHammerCount(int value, const std::string& reason, const std::string& param, bool triggerEvent) {
    addBooster(ItemType::Hammer, value, reason, param, triggerEvent);
  }
  void addRocketCount(int value, const std::string& reason, const std::string& param, bool triggerEvent) {
    addBooster(ItemType::Rocket, value, reason, param, triggerEvent);
  }
  void costAddHoleCount(int value, const std::string& reason, const std::string& param) {
    costBooster(ItemType::AddHole, value, reason, param);
  }
  void costCleanerCount(int value, const std::string& reason, const std::string& param);
  void costHammerCount(int value, const std::string& reason, const std::string& param);
  void costRocketCount(int value, const std::string& reason, const std::string& param) {
    costBooster(ItemType::Rocket, value, reason, param);
  }

  // --- energy ---
  int getEnergy() const { return _profileData._energy; }
  void setEnergy(int value);
  void costEnergy(int value, const std::string& reason, const std::string& param);
  void addEnergy(int energy, const std::string& reason, const std::string& param, bool resetNextTime);
  /// The point that a level costs. Who comes home without having moved anything in it gets it back.
  void payLevel(const std::string& reason);
  void levelUnderWay();
  void returnLevelEnergy(bool alsoWhenUnderWay = false);
  int64_t getNextEnergyTime() const { return _profileData._nextEnergyTime; }  ///< unix seconds; 0: none is due
  /// Turns the time that has passed into points. Whoever shows energy calls it each second.
  void recoverEnergy();
  void updateBattlePassActive(int activePassId);
  void addUnlimitedEnergyTime(int time, bool force);
  bool isInUnlimitedEnergy() const;
  void getUnlimitedEnergyTime(int64_t& startTime, int64_t& endTime) const;

  /// The one way in which a reward of any kind reaches the player.
  void addItem(ItemType itemType, int itemCount, const std::string& reason, const std::string& param,
               bool resetNextTime = false, int itemId = 0);

 private:
  /// One ranking, and the player's place in it.
  struct RankList {
    std::vector<RankInfo> rows;
    int selfRank = -1;  ///< below 1: not ranked
    int size = 0, level = 0, stars = 0;
  };
  void giveFirstThings();
  void tellFirstThings();
  void readRankList(RankList& list, const Json& rows, int selfRank, int size);
  void climb(RankList& list, int newLevel);
  SafeData* booster(ItemType itemType);
  void setBooster(ItemType itemType, int value);
  void addBooster(ItemType itemType, int value, const std::string& reason, const std::string& param, bool triggerEvent);
  void costBooster(ItemType itemType, int value, const std::string& reason, const std::string& param);
  void setNextEnergyTime(int64_t seconds);
  void addToWardrobe(int itemId, std::vector<int>& owned, const char* key, std::vector<int>& fresh,
                     const char* freshKey);

  ProfileData _profileData;
  RankList _global, _local;
  std::string _localRankCountry;
};
