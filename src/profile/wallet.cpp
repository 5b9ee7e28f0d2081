// What the player owns, and how it grows and shrinks.

#include "engine/store/store.h"
#include "engine/time/clock.h"
#include "foundation/event_params.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"

// --- coins ---

void ProfileManager::setMoney(int value) {
  _money = value;
  EventManager::Instance().TriggerEvent(EventKeys::MoneyChanged);
}

void ProfileManager::addMoney(int value, const std::string& reason, const std::string& param, bool triggerEvent,
                              bool trackLog) {
  int balance = storable(int64_t(getMoney()) + value);
  _money = balance;
  if (triggerEvent) EventManager::Instance().TriggerEvent(EventKeys::MoneyChanged);
  if (trackLog) tell(WalletChanged(ItemType::Coin, reason, balance, value, param));
}

void ProfileManager::costMoney(int value, const std::string& reason, const std::string& param) {
  if (getMoney() < value) return;
  setMoney(getMoney() - value);
  tell(QuestTaskDone(WEEKLY_QUEST_USE_GOLD, value));
  tell(WalletChanged(ItemType::Coin, reason, getMoney(), -value, param));
}

void ProfileManager::addInitCoins(int coins) {
  if (coins > 0 && getCurLevel() <= 1 && getIapCount() == 0) setMoney(coins);
}

// --- boosters ---

SavedCount* ProfileManager::booster(ItemType itemType) {
  switch (itemType) {
    case ItemType::AddHole:
      return &_addHoles;
    case ItemType::Cleaner:
      return &_cleaners;
    case ItemType::Hammer:
      return &_hammers;
    case ItemType::Rocket:
      return &_rockets;
    default:
      return nullptr;
  }
}

int ProfileManager::getBoosterCount(ItemType itemType) const {
  const SavedCount* counter = const_cast<ProfileManager*>(this)->booster(itemType);
  return counter ? counter->get() : 0;
}

void ProfileManager::setBooster(ItemType itemType, int value) {
  *booster(itemType) = value;
  ItemChangeParam change;
  change.itemType = itemType;
  EventManager::Instance().TriggerEvent(EventKeys::ItemChanged, change);
}

void ProfileManager::addBooster(ItemType itemType, int value, const std::string& reason, const std::string& param,
                                bool triggerEvent) {
  int count = storable(int64_t(getBoosterCount(itemType)) + value);
  triggerEvent ? setBooster(itemType, count) : void(*booster(itemType) = count);
  tell(WalletChanged(itemType, reason, count, value, param));
}

void ProfileManager::costBooster(ItemType itemType, int value, const std::string& reason, const std::string& param) {
  if (getBoosterCount(itemType) < value) return;
  setBooster(itemType, getBoosterCount(itemType) - value);
  tell(WalletChanged(itemType, reason, getBoosterCount(itemType), -value, param));
}

void ProfileManager::costCleanerCount(int value, const std::string& reason, const std::string& param) {
  tell(QuestTaskDone(WEEKLY_QUEST_USE_CLEANER, 1));
  costBooster(ItemType::Cleaner, value, reason, param);
}

void ProfileManager::costHammerCount(int value, const std::string& reason, const std::string& param) {
  tell(QuestTaskDone(WEEKLY_QUEST_USE_HAMMER, value));
  costBooster(ItemType::Hammer, value, reason, param);
}

// --- energy ---

void ProfileManager::setEnergy(int value) {
  _energy = value;
  EventManager::Instance().TriggerEvent(EventKeys::EnergyChanged);
}

void ProfileManager::setNextEnergyTime(int64_t seconds) { _nextEnergyTime = seconds; }

void ProfileManager::costEnergy(int value, const std::string&, const std::string&) {
  if (getEnergy() < value) return;
  int64_t latest = TimeUtil::getTimeStampSecond() + energyRecoverTime;
  if (getNextEnergyTime() == 0 || getNextEnergyTime() > latest) setNextEnergyTime(latest);
  setEnergy(getEnergy() - value);
}

void ProfileManager::addEnergy(int energy, const std::string&, const std::string&, bool resetNextTime) {
  int filled = std::min(storable(int64_t(getEnergy()) + energy), energyMax);
  // Before the change is told: whoever hears of it may ask for recovery again.
  if (filled >= energyMax) {
    setNextEnergyTime(0);
  } else if (resetNextTime) {
    setNextEnergyTime(TimeUtil::getTimeStampSecond() + energyRecoverTime);
  }
  setEnergy(filled);
}

/// One whose screws nobody has touched is paid already.
void ProfileManager::payLevel(const std::string& reason) {
  if (_levelEnergy == Paid) return;
  costEnergy(1, reason, "");
  _levelEnergy = Paid;
}

void ProfileManager::useLevelEnergy() {
  if (_levelEnergy == Paid) _levelEnergy = Used;
}

void ProfileManager::returnLevelEnergy(bool alsoWhenUnderWay) {
  const int point = _levelEnergy;
  if (point == None) return;
  _levelEnergy.forget();
  if (point == Paid || alsoWhenUnderWay) addEnergy(1, "level_not_started", "", false);
}

void ProfileManager::recoverEnergy() {
  if (getEnergy() >= energyMax) return;
  int64_t now = TimeUtil::getTimeStampSecond(), late = now - getNextEnergyTime();
  // A clock that was set back would let the player wait for days.
  if (late < -energyRecoverTime) return setNextEnergyTime(now + energyRecoverTime);
  if (late < 0) return;
  addEnergy(int(std::min<int64_t>(late / energyRecoverTime + 1, energyMax)), "time_recover", "", true);
}

void ProfileManager::updateBattlePassActive(int activePassId) {
  energyMax = activePassId >= 1 ? 8 : 5;
  passActiveId = std::max(activePassId, 0);
  EventManager::Instance().TriggerEvent(EventKeys::EnergyChanged);
}

/// The window always begins at the moment of the last count, so its length is what is left. While the game runs, the
/// seconds are its own, which nobody can turn; between two runs there is only the phone's clock.
void ProfileManager::setUnlimitedEnergyLeft(int64_t seconds) {
  const int64_t now = TimeUtil::getTimeStampSecond();
  _unlimitedEnergyStart = seconds > 0 ? int(now) : 0;
  _unlimitedEnergyEnd = seconds > 0 ? storable(now + seconds) : 0;
  _energyCountedAt = int64_t(gameClock().realSeconds());
}

/// While the phone's clock runs as it should, the window that is written stays true. It is written anew when the clock
/// was turned, when the game is left, and each minute: turning the clock after a crash wins no more than that.
void ProfileManager::checkLimitedTimeItemsExpired(bool isLeaving) {
  constexpr int64_t Minute = 60, Rounding = 1;
  const int64_t left = int64_t(_unlimitedEnergyEnd) - _unlimitedEnergyStart;
  const int64_t now = TimeUtil::getTimeStampSecond();
  if (left <= 0) return;
  if (_energyCountedAt) {
    const int64_t passed = int64_t(gameClock().realSeconds()) - *_energyCountedAt;
    const int64_t shown = now - _unlimitedEnergyStart;
    const bool wasTurned = shown < 0 || std::abs(shown - passed) > Rounding;
    if (isLeaving || wasTurned || passed >= std::min(left, Minute)) setUnlimitedEnergyLeft(left - passed);
    return;
  }
  // It is over unless the clock is wrong: then it goes on when that has been put right.
  const int64_t passed = std::max<int64_t>(now - _unlimitedEnergyStart, 0);
  if (passed < left) setUnlimitedEnergyLeft(left - passed);
}

void ProfileManager::addUnlimitedEnergyTime(int time, bool force) {
  checkLimitedTimeItemsExpired();
  const int64_t left = force || !isInUnlimitedEnergy() ? 0 : _unlimitedEnergyEnd - TimeUtil::getTimeStampSecond();
  setUnlimitedEnergyLeft(left + time);
}

bool ProfileManager::isInUnlimitedEnergy() const {
  int64_t now = TimeUtil::getTimeStampSecond();
  return _unlimitedEnergyStart <= now && now <= _unlimitedEnergyEnd;
}

void ProfileManager::getUnlimitedEnergyTime(int64_t& startTime, int64_t& endTime) const {
  startTime = _unlimitedEnergyStart;
  endTime = _unlimitedEnergyEnd;
}

// --- rewards of every kind ---

void ProfileManager::addToWardrobe(int itemId, SavedValue<std::vector<int>>& owned,
                                   SavedValue<std::vector<int>>& fresh) {
  if (itemId == 0 || std::ranges::count(owned.get(), itemId)) return;
  for (SavedValue<std::vector<int>>* saved : {&owned, &fresh}) {
    std::vector<int> list = *saved;
    list.push_back(itemId);
    *saved = list;
  }
  EventManager::Instance().TriggerEvent(EventKeys::AvatarChanged);
}

void ProfileManager::addItem(ItemType itemType, int itemCount, const std::string& reason, const std::string& param,
                             bool resetNextTime, int itemId) {
  switch (itemType) {
    case ItemType::Coin:
      return addMoney(itemCount, reason, param, true, true);
    case ItemType::Energy:
      return addEnergy(itemCount, reason, param, resetNextTime);
    case ItemType::AddHole:
    case ItemType::Cleaner:
    case ItemType::Hammer:
    case ItemType::Rocket:
      return addBooster(itemType, itemCount, reason, param, true);
    case ItemType::Avatar:
      return addToWardrobe(itemId, _avatars, newAvatarList);
    case ItemType::AvatarFrame:
      return addToWardrobe(itemId, _frames, newFrameList);
    case ItemType::MergePiece:
      for (int i = 0; i < itemCount; ++i) tell(MergePieceGranted(itemId));
      return;
    case ItemType::UnlimitedEnergy:
      addUnlimitedEnergyTime(itemCount, false);
      tell(WalletChanged(itemType, reason, 0, itemCount, param));
      return EventManager::Instance().TriggerEvent(EventKeys::EnergyChanged);
    case ItemType::PinBall:
      _pinballs = storable(int64_t(_pinballs) + itemCount);
      return tell(PinballsGranted());
    // What a level sells, what a purchase switches on, and prices. Whoever uses them hands them out himself.
    case ItemType::None:
    case ItemType::Revive:
    case ItemType::AddBox:
    case ItemType::DoubleReward:
    case ItemType::Box:
    case ItemType::RemoveAds:
    case ItemType::Ad:
    case ItemType::Dollar:
      return;
  }
}
