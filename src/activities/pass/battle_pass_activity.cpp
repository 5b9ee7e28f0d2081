/*
 * Keeps the month's pass in one activity record and turns it into steps, claims and coins. Keys
 * only raise a running total; the stage tables derive the current step from it, and two lists in
 * the record hold the indexes already claimed, one for each side. The static functions look the
 * pass up in the manager and answer quietly when there is none. When the time is up,
 * battlePassFinish turns true, showFinishPopup banks what is left and takes back what was lent,
 * and setting finish to 1 winds the record up.
 */
#include "activities/pass/battle_pass_activity.h"

#include "activities/activity_manager.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "activities/record_bounds.h"
#include "analytics/log_manager.h"
#include "assets/atlas_loader.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/frame/frame.h"
#include "foundation/event_manager.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"
#include "ui/widgets/reward_items.h"

// --- for the rest of the game ---

BattlePassActivity* BattlePassActivity::getBattlePassActivity() {
  return ActivityManager::Instance().get<BattlePassActivity>(ActivityType::BATTLE_PASS);
}

BattlePassActivity* BattlePassActivity::showBattlePassPurchaseItem() {
  BattlePassActivity* pass = getBattlePassActivity();
  return pass && !pass->isPassActive() ? pass : nullptr;
}

BattlePassActivity* BattlePassActivity::getFinishActivity() {
  // Goes through all activities; the cast passes over other kinds, and the first pass that is over
  // with finish still 0 is the answer.
  for (ActivityBase* activity : ActivityManager::Instance().getActivityMap()) {
    if (auto* pass = dynamic_cast<BattlePassActivity*>(activity); pass && pass->battlePassFinish()) return pass;
  }
  return nullptr;
}

void BattlePassActivity::collectKey(int count) {
  if (BattlePassActivity* pass = getBattlePassActivity()) pass->takeKeys(count);
}

int BattlePassActivity::getActiveBattlePassId() {
  BattlePassActivity* pass = getBattlePassActivity();
  return pass && pass->isPassActive() ? pass->_activityId : 0;
}

bool BattlePassActivity::showNewFrame() {
  BattlePassActivity* pass = getBattlePassActivity();
  // Stays true from the purchase until useBattlePassFrame stores an id other than 0.
  return pass && pass->isPassActive() && pass->_activityData->oldFrame == 0;
}

void BattlePassActivity::useBattlePassFrame(int oldFrameId) {
  BattlePassActivity* pass = getBattlePassActivity();
  if (!pass) return;
  // This is the frame that showFinishPopup puts back on the player. It is stored before the event,
  // so that listeners who ask showNewFrame get the new answer.
  pass->_activityData->oldFrame = oldFrameId;
  pass->saveToLocal();
  EventManager::Instance().TriggerEvent(EventKeys::AvatarChanged);
}

bool BattlePassActivity::passCollectEnough() {
  BattlePassActivity* pass = getBattlePassActivity();
  // With 4 of 5 keys gathered, 4 + 1 reaches 5 and the answer is yes. Once the stage is past the
  // last step, keys open nothing more, so the answer is no however many are gathered.
  return pass && pass->getCurStage() <= pass->getMaxStage() &&
         pass->getCurCollectCount() + 1 >= pass->getCurCollectMax();
}

Ref<Object> BattlePassActivity::createPassRewardItem(const BattlePassRewardItem& reward, Object& parent) {
  // A box comes first, then the first item alone. A reward with neither, such as one that is only
  // a frame or a name, gives null, and the caller has to cope with that.
  if (reward.boxRef >= 1) {
    auto box = RewardItemController::createRewardBox(parent, {ItemType::Box, 1, reward.boxRef}, reward.items, "_big");
    if (!box) return nullptr;
    box->setBoxImage(AtlasLoader::Instance()->commonBoxAtlas->find(format("battle_pass_box_{0}", reward.boxRef)));
    return &box->object();
  }
  if (reward.items.empty()) return nullptr;
  auto item = RewardItemController::createRewardItem(parent, reward.items[0], "_big");
  if (!item) return nullptr;
  item->rewardImage->takesHits = false;
  return &item->object();
}

// --- its tables and its month ---

void BattlePassActivity::onInit(const Json& activityConfig) {
  ActivityBase::onInit(activityConfig);
  // Only a value of 0 is filled from the profile, so a lesson that is already under way is not set
  // back by another init.
  if (GuideBattlePass == 0) GuideBattlePass = ProfileManager::Instance().getBattlePassNew();
  _stages.steps = ResManager::Instance()->LoadJsonConfigKey<PassStages::Step>("pass_rewards", "rewards");
  // The frame and the energy limit are looked for among the golden rewards. If several steps name
  // one, the last counts; if none does, the defaults of 10 and 8 stay.
  for (const PassStages::Step& step : _stages.steps) {
    if (step.passReward.frameId > 0) BattlePassFrameId = step.passReward.frameId;
    if (step.passReward.energy > 0) _passEnergyMax = step.passReward.energy;
  }
}

void BattlePassActivity::initActivityData() {
  findRecord([this] {
    // A run counts as unseen with a status of at most 1, no golden side and no keys. A past record
    // that has any of these and is not finished fails the test, as rewards may still be due from
    // it.
    const bool isUnseen = getStatus() <= 1 && !isPassActive() && getTotalCollectCount() == 0;
    return _activityData->isPast() && (_activityData->finish == 1 || isUnseen);
  });
  if (!_activityData) beginRecord();
  if (!_activityData) return;
  if (_activityData->finish == 1) {  // it was wound up while the phone's clock was ahead
    _activityData->finish = 0;
    saveToLocal();
  }
  // The profile is told again at each init, not only at the purchase; showFinishPopup takes it
  // back with 0.
  if (isPassActive()) ProfileManager::Instance().updateBattlePassActive(_activityId);
}

/// From the first of this month to the first of the next, at the hour of the table. In the hours before that, a short
/// pass leads up to it.
ActivityWindow BattlePassActivity::nextWindow() const {
  // Without an entry in the table these two defaults count; with several entries the last one
  // wins.
  int day = 1;
  int64_t hour = 28800000;
  for (const ActivityStartTime& start : _startTimes) day = start.dayOfMonth, hour = start.time;
  CalendarTime today = TimeUtil::getDateTimeNow();
  auto beginIn = [&](int month) {
    CalendarTime date;
    // Month 13 becomes month 1 of the next year: 12 / 12 adds one year, and 12 % 12 + 1 is 1.
    // Month 12 stays in this year.
    date.year = today.year + (month - 1) / 12, date.month = (month - 1) % 12 + 1, date.day = day;
    return TimeUtil::CovertDateTimeToTimeStamp(date) + hour;
  };
  const int64_t now = TimeUtil::getTimeStampUTC(), begin = beginIn(today.month);
  // The short window ends exactly where the regular one begins, so there is no gap between them.
  // If the table says the 10th, a pass begun on the 3rd runs until the 10th.
  if (now < begin) return {now, begin, 0, true};
  return {begin, beginIn(today.month + 1), 0, true};
}

/// The first golden reward is the frame, which comes with the purchase: so it tells of one, too.
void BattlePassActivity::mendRecord(ActivityData& record) const {
  // Indexes outside the table are dropped from both lists: with 30 steps, 0 to 29 remain.
  for (std::vector<int>* claimed : {&record.claimedFreeRewardIndexes, &record.claimedPassRewardIndexes}) {
    std::erase_if(*claimed, [&](int step) { return step < 0 || step >= _stages.count(); });
  }
  const bool isBought = record.passActive > 0 || !record.claimedPassRewardIndexes.empty();
  record.passActive = isBought ? 1 : 0;
  record.collectCount = std::max(record.collectCount, 0);
  // The total has to be mended before this, as it is the upper bound here. A last count above the
  // total could make the difference in bankTheRest negative.
  record.lastCollectCount = within(record.lastCollectCount, 0, record.collectCount, record.collectCount);
  record.bonusBankCoins = within(record.bonusBankCoins, 0, _stages.maxRewardCoins, 0);
  record.oldFrame = std::max(record.oldFrame, 0);
}

/// Once the player has seen it begin, it stays open, though the level that opens it may rise.
bool BattlePassActivity::isRunOpen() const {
  if (!isKnownVersion() || !_activityData) return false;
  if (_activityData->status <= 1 && !isLevelReached()) return false;
  return _activityData->isOpen();
}

std::string BattlePassActivity::getLeftTimeInStr(bool) const {
  const int64_t left = getLeftTime();
  return left < 1 ? LocaleManager::L("jungle_quest_finish_time") : TimeUtil::getLetterTime(left / 1000, false);
}

// --- keys ---

int BattlePassActivity::levelWon(const WonLevel&) {
  constexpr int KeysOfALevel = 1;
  // The result is the number of keys the win brought; while the pass is not open it is 0 and the
  // record stays untouched.
  if (!isOpen()) return 0;
  takeKeys(KeysOfALevel);
  return KeysOfALevel;
}

void BattlePassActivity::takeKeys(int count) {
  // The stage is read before the total changes, so that each step passed is logged once: going
  // from stage 3 to 5 logs 3 and 4.
  const int before = getCurStage();
  _changedValue += count;
  setCollectCount(getTotalCollectCount() + count);
  for (int stage = before; stage < getCurStage(); ++stage) LogManager::Instance().logPassAdvance(_activityId, stage);
}

void BattlePassActivity::setCollectCount(int count) {
  if (!_activityData) return;
  _activityData->collectCount = count;
  saveToLocal();
}

void BattlePassActivity::updateLastCollectCount(int shown) {
  if (!_activityData || _activityData->lastCollectCount == shown) return;
  _activityData->lastCollectCount = shown;
  saveToLocal();
}

// --- rewards ---

std::vector<int>& BattlePassActivity::claimed(bool isPassReward) const {
  // Hands out the record's own list, so callers can add to it even though the method is const. It
  // needs a record and does not check for one.
  return isPassReward ? _activityData->claimedPassRewardIndexes : _activityData->claimedFreeRewardIndexes;
}

bool BattlePassActivity::isClaimedReward(int index, bool isPassReward) const {
  return _activityData && std::ranges::count(claimed(isPassReward), index) > 0;
}

bool BattlePassActivity::canClaim(int index, bool isPassReward) const {
  // At stage 3, steps 0 to 2 are reached. A reward that wants an ad counts as claimable here;
  // seeing to the ad is the caller's matter.
  return finishStage(index) && !isClaimedReward(index, isPassReward) && (!isPassReward || isPassActive());
}

bool BattlePassActivity::claim(int index, bool isPassReward) {
  if (!canClaim(index, isPassReward)) return false;
  // The claim is marked and saved before the items are given, so a second call is turned away and
  // a game that ends in between cannot pay twice.
  addClaimReward(index, isPassReward ? 1 : 0);
  ProfileManager::Instance().addItems(rewardOf(index, isPassReward).items, "battle_pass_reward", "", true);
  return true;
}

void BattlePassActivity::addClaimReward(int rewardIndex, int passActive) {
  if (!_activityData) return;
  claimed(passActive >= 1).push_back(rewardIndex);
  saveToLocal();
  LogManager::Instance().logPassClaim(_activityId, getCurStage() - 1, rewardIndex, passActive);
}

int BattlePassActivity::getUnClaimReward(int keys) const {
  if (!_activityData) return 0;
  // The keys passed in only limit which steps are looked at, while canClaim still judges by the
  // real total. If they open 3 steps and the total opens 5, steps 0 to 2 are counted, which gives
  // 6 at most.
  const int steps = std::min(_stages.count(), _stages.stageOf(keys));
  int left = 0;
  for (int i = 0; i < steps; ++i) left += canClaim(i, false) + canClaim(i, true);
  return left;
}

std::vector<std::pair<int, bool>> BattlePassActivity::unclaimed() const {
  std::vector<std::pair<int, bool>> rewards;
  for (int i = 0; _activityData && i < reachedSteps(); ++i) {
    // Without the golden side, a free reward that wants an ad is left out, since nobody has
    // watched it. Hence this list can be shorter than the count from getUnClaimReward.
    if (canClaim(i, false) && (isPassActive() || rewardOf(i, false).ad == 0)) rewards.emplace_back(i, false);
    if (canClaim(i, true)) rewards.emplace_back(i, true);
  }
  return rewards;
}

std::vector<Item> BattlePassActivity::getUnClaimRewardList() const {
  std::vector<Item> items;
  for (auto [step, isPassReward] : unclaimed()) {
    const std::vector<Item>& more = rewardOf(step, isPassReward).items;
    items.insert(items.end(), more.begin(), more.end());
  }
  return items;
}

std::shared_ptr<OwedReward> BattlePassActivity::claimTheRest() {
  // The items must be gathered before the marks are set, because unclaimed() would find nothing
  // afterwards. The loop runs over a list of its own, so adding marks does not disturb it.
  const std::vector<Item> items = GameUtil::mergeItems(getUnClaimRewardList());
  for (auto [step, isPassReward] : unclaimed()) claimed(isPassReward).push_back(step);
  _activityData->finish = 1;
  return owe(items, _activityName, "unClaimed");
}

std::shared_ptr<OwedReward> BattlePassActivity::claimBank() {
  // The bank is emptied in the same step that builds the reward, so the coins cannot be owed
  // twice.
  return owe({{ItemType::Coin, std::exchange(_activityData->bonusBankCoins, 0)}}, "pass_bonus_coin");
}

// --- the golden side ---

void BattlePassActivity::activatePass(const std::string& position) {
  // A pass that is already bought is left alone, so the energy, the log entry and the mark on step
  // 0 come once.
  if (!_activityData || _activityData->passActive == 1) return;
  _activityData->passActive = 1;
  _activityData->claimedPassRewardIndexes.push_back(0);  // the frame comes with the purchase
  saveToLocal();
  ProfileManager::Instance().updateBattlePassActive(_activityId);
  ProfileManager::Instance().setEnergy(_passEnergyMax);
  LogManager::Instance().logPassBuy(_activityId, getCurStage() - 1, position);
  EventManager::Instance().TriggerEvent(EventKeys::AvatarChanged);
}

// --- the bank ---

/// Together with how many keys have been counted for it: whatever ends the game now, none counts twice.
int BattlePassActivity::addBonusCoins(int coins, int shownKeys) {
  // What goes over the limit is lost: with a limit of 1000, 980 and 50 make 1000.
  _activityData->bonusBankCoins = std::min(_activityData->bonusBankCoins + coins, _stages.maxRewardCoins);
  _activityData->lastCollectCount = shownKeys;
  saveToLocal();
  return _activityData->bonusBankCoins;
}

void BattlePassActivity::bankTheRest() {
  const int total = getTotalCollectCount();
  // Subtracts two totals instead of paying for the new keys alone, so keys that did not yet fill a
  // unit still count towards the next. A second call adds 0, because the last count has then
  // caught up with the total.
  addBonusCoins(_stages.bonusCoins(total) - _stages.bonusCoins(getLastCollectCount()), total);
}

bool BattlePassActivity::canCollectBonusCoins() const {
  return _activityData && !isOpen() && isPassActive() && getBonusBankCoins() > 0;
}

// --- its end ---

void BattlePassActivity::setStatus(int status) {
  if (!_activityData || _activityData->status == status) return;
  _activityData->status = status;
  saveToLocal();
}

bool BattlePassActivity::battlePassFinish() const {
  // Stays true until finishActivity or claimTheRest sets finish, so an end that was missed is
  // found again at a later start.
  return _activityData && _activityData->finish == 0 && _activityData->endTime < TimeUtil::getTimeStampUTC();
}

void BattlePassActivity::finishActivity() {
  if (!_activityData) return;
  // Winds the pass up without paying anything, unlike claimTheRest.
  _activityData->finish = 1;
  saveToLocal();
}

void BattlePassActivity::showFinishPopup(std::function<void()> callback) {
  // The bank is filled first, so that the popup finds the final sum. This needs a record, and
  // finish is not set here.
  bankTheRest();
  ProfileManager& profile = ProfileManager::Instance();
  profile.updateBattlePassActive(0);
  // Whoever has never worn the pass's frame, or wears another by now, keeps that one.
  if (int frame = _activityData->oldFrame; frame > 0 && profile.getAvatarFrame() == BattlePassFrameId) {
    const bool isLent = frame == ProfileManager::VIPFrameId || frame == ProfileManager::VIPFrameId - 1;
    profile.setAvatarFrame(frame, isLent);  // an ordinary one is the player's own
  }
  EventManager::Instance().TriggerEvent(EventKeys::AvatarChanged);  // also for a frame that was never looked at
  // Energy above the ordinary limit goes with the pass: 8 becomes 5 if energyMax is 5. A lower
  // value is not raised.
  if (profile.getEnergy() > profile.energyMax) profile.setEnergy(profile.energyMax);
  BattlePassEndController::createAndPopup(*this, std::move(callback));
}
