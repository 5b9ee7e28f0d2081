#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "foundation/item.h"
#include "foundation/rank_info.h"
#include "foundation/saved_value.h"
#include "foundation/singleton.h"

/// Everything that the game remembers about the player outside a level. Each value is its own key in the store,
/// declared once at the end of this class; a change is told after it is stored.
class ProfileManager : public Singleton<ProfileManager> {
 public:
  /// What an event will be, for its preview on the home screen: id, name, status ("0" not yet, "1" previewable,
  /// "2" open), preview level, open level, start, end, resource root.
  using PreShowData = std::array<std::string, 8>;

  static constexpr int VIPFrameId = 11;
  int energyRecoverTime = 1200, energyMax = 5, intervalAds = 3;
  int rateUsShow1 = 5, rateUsShow2 = 25, rateUsShow3 = 50;
  int checkInternet = 1;
  int avatarCount = 12, frameCount = 9;
  int passActiveId = 0, subscriptionId = 0;
  SavedValue<std::vector<int>> newFrameList{"newFrameList"}, newAvatarList{"newAvatarList"};  ///< not looked at yet
  int PiggyBankChangedValue = 0;

  /// Reads the profile, or makes a new player's. Once a process, by the start-up.
  void initDataFromLocal();
  /// What begins anew with each day, once. In which day the player is stands in the store: however often he comes, and
  /// whether or not the server tells the time.
  void rollDay();

  // --- level ---
  int getCurLevel() const { return _curLevel; }
  void setCurLevel(int curLevel);
  void addCurLevel();
  std::pair<int, int> convertToCfgLevel(int level) const;  ///< the row that it plays, and how often levels came round
  /// From its first moved screw to its end, also over a restart of the game.
  bool isLevelUnderWay() const { return _curLevelEnter != 0; }
  void setCurLevelEnter(bool isUnderWay);

  // --- who the player is ---
  std::string getProfileId() const { return _profileId; }
  std::string getServerPlayerId() const { return getProfileId(); }
  int getCreateDay() const { return _createDay; }
  std::string getCreateTime() const { return _createTime; }
  std::string getPlayerName() const;  ///< one made of the device's id until the player chooses another
  void setPlayerName(const std::string& playerName);
  int getAvatarId() const { return _avatarId; }
  int getAvatarFrame() const { return _avatarFrame; }
  int getNameColorId() const;
  int getBattlePassNew() const { return _battlePassNew; }  ///< 1: its lessons are still to come
  void setAvatarId(int avatarId);
  /// A frame that is put back after a special one had been worn must still be the player's to wear.
  void setAvatarFrame(int avatarFrame, bool isOldFrame);
  bool hasAvatarIcon(int avatarId) const;
  bool hasAvatarFrame(int frameId) const;
  std::vector<int> getAvatarList() const { return _avatars; }
  std::vector<int> getFrameList() const { return _frames; }

  // --- days ---
  int getlastLoginDay() const { return _lastLoginDay; }
  void setLastLoginDay(int day);
  int getContinuedLoginDay() const { return _continuedLoginDay; }
  void setContinuedLoginDay(int day);
  int getIsClaimReward() const { return _isClaimReward; }
  void setIsClaimReward(int isClaim);
  /// Rolls the login day by the server's clock; -1 for today, a day for developers.
  void initDailyBouns(int debugday = -1);
  void debugDailyBonus(int day) { initDailyBouns(day); }
  void initAdsPopTimes();
  int getAdsPopTimes() const { return _adsPopTimes; }
  void setAdsPopTimes(int times);
  void initDailyWheel();
  int getDailyWheelAdTimes() const { return _wheelAdTimes; }
  void setDailyWheelAdTimes(int times);
  int getDailyWheelFreeLevel() const { return _wheelFreeLevel; }
  int getDailyWheelTarget() const;  ///< levels to win for the next free spin
  void addDailyWheelFreeLevel();
  void claimDailyWheelFree();
  void initDailyReward();
  int64_t getDailyRewardFreeNextTime() const { return _rewardFreeNextTime; }
  void setDailyRewardFreeNextTime(int64_t timeStamp);
  int getDailyRewardAdTimes() const { return _rewardAdTimes; }
  void setDailyRewardAdTimes(int times);
  /// Keeps the end of the free energy right, whatever becomes of the phone's clock. At any time, and when the game is
  /// left.
  void checkLimitedTimeItemsExpired(bool isLeaving = false);

  // --- purchases ---
  int getIapCount() const { return _iapCount; }
  bool isPayer() const { return getIapCount() > 0; }
  int getIapTotal() const { return _iapTotal; }  ///< cents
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

  // --- piggy bank ---
  int getPiggyBankCoin() const { return _piggyBankCoin; }
  void addPiggyBankCoin(int difficultFactor);
  void setPigBankCoin(int value);
  void clearPiggyBankCoin() { setPigBankCoin(0); }

  // --- small records of other rooms ---
  int getPinballGuideStatus() const { return _pinballGuideStatus; }
  void setPinballGuideStatus(int status);
  int getEncourageMaxCombo() const { return _encourageMaxCombo; }
  void updateEncourageMaxCombo(int curMaxCombo);
  std::string getEncourgeStartContent() const { return _encourageStart; }
  void setEncourgeStartContent(const std::string& value);
  std::string getEncourgeReviveContent() const { return _encourageRevive; }
  void setEncourgeReviveContent(const std::string& value);
  std::string getPopTimeOneDay() const { return _popTimes; }
  void setPopTimeOneDay(const std::string& value);
  const std::map<int, PreShowData>& getPreShowDic() const { return _preShow; }
  PreShowData& getOnePreShowData(int activityid);
  void setOnePreShowData(const std::vector<std::string>& data);

  // --- coins ---
  int getMoney() const { return _money; }
  void setMoney(int value);
  void addMoney(int value, const std::string& reason, const std::string& param, bool triggerEvent, bool trackLog);
  /// Does nothing when there are not enough: callers look first, and open the shop themselves.
  void costMoney(int value, const std::string& reason, const std::string& param);
  /// A remote setting may give new players another purse, as long as nothing in it was paid for.
  void addInitCoins(int coins);

  // --- boosters ---
  int getAddHoleCount() const { return _addHoles; }
  int getCleanerCount() const { return _cleaners; }
  int getHammerCount() const { return _hammers; }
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
  void costAddHoleCount(int value, const std::string& reason, const std::string& param) {
    costBooster(ItemType::AddHole, value, reason, param);
  }
  void costCleanerCount(int value, const std::string& reason, const std::string& param);
  void costHammerCount(int value, const std::string& reason, const std::string& param);

  /// Balls that were bought, or came with a reward, and were not played yet. Each run of the pinball event plays with
  /// them, and they outlast it.
  int getPinballs() const { return _pinballs; }
  void setPinballs(int value) { _pinballs = value; }

  // --- energy ---
  int getEnergy() const { return _energy; }
  void setEnergy(int value);
  void costEnergy(int value, const std::string& reason, const std::string& param);
  void addEnergy(int energy, const std::string& reason, const std::string& param, bool resetNextTime);
  /// The point that a level costs. Who comes home without having moved a screw in it gets it back.
  void payLevel(const std::string& reason);
  void useLevelEnergy();
  void returnLevelEnergy(bool alsoWhenUnderWay = false);
  int64_t getNextEnergyTime() const { return _nextEnergyTime; }  ///< unix seconds; 0: none is due
  /// Turns the time that has passed into points. Whoever shows energy calls it each second.
  void recoverEnergy();
  void updateBattlePassActive(int activePassId);
  void addUnlimitedEnergyTime(int time, bool force);
  bool isInUnlimitedEnergy() const;
  void getUnlimitedEnergyTime(int64_t& startTime, int64_t& endTime) const;

  /// The one way in which a reward of any kind reaches the player.
  void addItem(ItemType itemType, int itemCount, const std::string& reason, const std::string& param,
               bool resetNextTime = false, int itemId = 0);
  void addItems(const std::vector<Item>& items, const std::string& reason, const std::string& param,
                bool resetNextTime = false) {
    for (const Item& item : items) addItem(item.itemType, item.itemCount, reason, param, resetNextTime, item.itemId);
  }

  // --- not called by this game, but open to whoever builds on it ---
  int getDailyWheelFreeClaim() const { return _wheelFreeClaim; }
  int getGlobalRankLevel() const { return _global.level; }
  int getLocalRankLevel() const { return _local.level; }
  int getGlobalRankStars() const { return _global.stars; }
  int getLocalRankStars() const { return _local.stars; }
  const std::string& getLocalRankCountry() const { return _localRankCountry; }
  int getRocketCount() const { return _rockets; }
  void addRocketCount(int value, const std::string& reason, const std::string& param, bool triggerEvent) {
    addBooster(ItemType::Rocket, value, reason, param, triggerEvent);
  }
  void costRocketCount(int value, const std::string& reason, const std::string& param) {
    costBooster(ItemType::Rocket, value, reason, param);
  }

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
  SavedCount* booster(ItemType itemType);
  void setBooster(ItemType itemType, int value);
  void addBooster(ItemType itemType, int value, const std::string& reason, const std::string& param, bool triggerEvent);
  void costBooster(ItemType itemType, int value, const std::string& reason, const std::string& param);
  void setNextEnergyTime(int64_t seconds);
  void setUnlimitedEnergyLeft(int64_t seconds);
  void addToWardrobe(int itemId, SavedValue<std::vector<int>>& owned, SavedValue<std::vector<int>>& fresh);

  SavedCount _curLevel{"SafeLevel", 1}, _money{"SafeMoney", 0};
  SavedCount _addHoles{"SafeAddHole", 1}, _hammers{"SafeHammer", 1}, _cleaners{"SafeCleaner", 1},
      _rockets{"SafeRocket", 1}, _pinballs{"pinballs", 0};
  SavedValue<int> _energy{"energy", 5};
  SavedValue<int64_t> _nextEnergyTime{"nextEnergyTime"};
  SavedValue<int> _unlimitedEnergyStart{"unlimitedEnergyStartTime"}, _unlimitedEnergyEnd{"unlimitedEnergyTime"};
  SavedValue<int> _iapTotal{"iapTotal"}, _iapCount{"iapCount"};  // the first in cents
  SavedValue<int> _createDay{"createDay"}, _curLevelEnter{"curLevelEnter"}, _battlePassNew{"BattlePassNew"};
  SavedValue<std::string> _createTime{"createTime"}, _profileId{"profileId"}, _playerName{"playerName"};
  SavedValue<int> _avatarId{"avatarId", -1}, _avatarFrame{"avatarFrame", 1};
  SavedValue<std::vector<int>> _avatars{"avatar"}, _frames{"frame"};
  SavedValue<int> _lastLoginDay{"lastLoginDay", -1}, _continuedLoginDay{"continuedLoginDay"};
  SavedValue<int> _isClaimReward{"isClaimReward"}, _adsPopTimes{"adsPopTimes"};
  SavedValue<int> _wheelDay{"daily_wheel_day"}, _wheelAdTimes{"daily_wheel_ad_times"};
  SavedValue<int> _wheelFreeLevel{"daily_wheel_free_level"}, _wheelFreeClaim{"daily_wheel_free_claim"};
  SavedValue<int> _rewardDay{"daily_reward_day"}, _rewardAdTimes{"daily_reward_ad_times"};
  SavedValue<int64_t> _rewardFreeNextTime{"daily_reward_free_next_time"};
  SavedValue<int> _piggyBankCoin{"piggyBankCoin"}, _pinballGuideStatus{"pinballGuideStatus"};
  SavedValue<int> _removeAds{"remove_ad"}, _removeBanner{"remove_banner"};
  SavedValue<int> _encourageMaxCombo{"encourage_max_combo"};
  SavedValue<std::string> _encourageStart{"encourage_start_content"}, _encourageRevive{"encourage_revive_content"};
  SavedValue<std::string> _popTimes{"pop_times_one_day", "0_0_0"};
  enum LevelPoint { None, Paid, Used };
  SavedValue<int> _levelEnergy{"levelEnergy"};  // what became of the point for the last level: a `LevelPoint`

  std::optional<int64_t> _energyCountedAt;  // in seconds of this run: how far the free energy is used up
  std::map<int, PreShowData> _preShow;
  RankList _global, _local;
  std::string _localRankCountry;
};
