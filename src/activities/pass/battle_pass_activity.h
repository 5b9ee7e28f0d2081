#pragma once

#include "activities/activity_base.h"
#include "activities/pass/pass_stages.h"
#include "engine/lifetime/world_value.h"
#include "engine/object/object.h"
#include "foundation/saved_value.h"

/// The pass of a month. Each won level adds a key; keys open steps, and each step pays on its free side and, for those
/// who bought the pass, on its golden side. Spare keys fill a bank, which the golden side gets when the month is over.
class BattlePassActivity : public ActivityBase {
 public:
  static inline WorldValue<int> remoteOpenLevel;  ///< below 1: the table's counts
  static inline WorldValue<int> BattlePassFrameId{10};
  static inline WorldValue<int> buyBattlePass;    ///< 1: just bought, and what it brings is still to be shown
  static inline WorldValue<int> GuideBattlePass;  ///< 1: its lesson is to come; 10 to 13: its steps
  /// Where the purchase popup was opened last. The order may come with the next start.
  static inline SavedValue<std::string> passBuyPlace{"passBuyPlace"};

  // --- the pass that is open, for the rest of the game; none of them fails without one ---
  static BattlePassActivity* getBattlePassActivity();
  static BattlePassActivity* showBattlePassPurchaseItem();  ///< if its golden side can still be bought
  static BattlePassActivity* getFinishActivity();           ///< the one that is over but not wound up
  static int getActiveBattlePassId();                       ///< 0: its golden side is not bought
  static int getPassNameColor() { return 0; }
  static bool showNewFrame();
  static void useBattlePassFrame(int oldFrameId);
  static bool passCollectEnough();  ///< one more key completes a step
  static Ref<Object> createPassRewardItem(const BattlePassRewardItem& reward, Object& parent);

  template <class F>
  void fields(F& f) {
    ActivityBase::fields(f);
    f("bonusBank", _stages);
  }
  void onInit(const Json& activityConfig) override;
  void initActivityData() override;
  bool isRunOpen() const override;
  int entranceLocation() const override { return 1; }
  std::string getLeftTimeInStr(bool showHour = false) const override;
  int levelWon(const WonLevel& won) override;
  void openActivityMain(Callback closed, const std::string& openType) override;

  // --- keys and steps ---
  const PassStages& stages() const { return _stages; }
  int getTotalCollectCount() const { return _activityData ? _activityData->collectCount : 0; }
  void setCollectCount(int count);
  int getCurStage() const { return _stages.stageOf(getTotalCollectCount()); }
  int getCurCollectMax() const { return _stages.neededAt(getTotalCollectCount()); }
  int getCurCollectCount() const { return _stages.gatheredAt(getTotalCollectCount()); }
  bool finishStage(int stage) const { return stage < getCurStage(); }
  int getMaxStage() const { return _stages.count() - 1; }
  /// How far the main popup has shown the way, so that the bank never counts a key twice.
  int getLastCollectCount() const { return _activityData->lastCollectCount; }
  void updateLastCollectCount(int shown);

  // --- rewards ---
  bool isClaimedReward(int index, bool isPassReward) const;
  void addClaimReward(int rewardIndex, int passActive);
  bool canClaim(int index, bool isPassReward) const;
  bool claim(int index, bool isPassReward);  ///< marks and gives it in one step
  int getUnClaimReward(int keys) const;      ///< of the steps that so many have opened; also those that want an ad
  std::vector<Item> getUnClaimRewardList() const;
  /// All that, as the month is over; it ends the pass.
  std::shared_ptr<OwedReward> claimTheRest();
  const BattlePassRewardItem& rewardOf(int step, bool isPassReward) const {
    return isPassReward ? _stages.steps[size_t(step)].passReward : _stages.steps[size_t(step)].normalReward;
  }

  // --- the golden side ---
  bool isPassActive() const { return _activityData && _activityData->passActive > 0; }
  void activatePass(const std::string& position);

  // --- the bank ---
  int getBonusBankCoins() const { return _activityData ? _activityData->bonusBankCoins : 0; }
  int addBonusCoins(int coins, int shownKeys);
  void bankTheRest();  ///< of the keys that the player has not watched arrive
  std::shared_ptr<OwedReward> claimBank();
  bool canCollectBonusCoins() const;

  // --- its end ---
  int getStatus() const { return _activityData ? _activityData->status : 0; }
  void setStatus(int status);
  bool battlePassFinish() const;
  void finishActivity();
  void showFinishPopup(std::function<void()> callback);

  // --- not called by this game, but open to whoever builds on it ---
  static void collectKey(int count);
  int getUnClaimReward() const { return getUnClaimReward(getTotalCollectCount()); }

 private:
  void takeKeys(int count);
  ActivityWindow nextWindow() const override;
  void mendRecord(ActivityData& record) const override;
  std::vector<std::pair<int, bool>> unclaimed() const;  ///< steps, and whether on the golden side
  int reachedSteps() const { return std::min(_stages.count(), getCurStage()); }
  std::vector<int>& claimed(bool isPassReward) const;

  PassStages _stages;
  int _passEnergyMax = 8;
};
