#pragma once

#include "activities/activity_base.h"
#include "engine/lifetime/world_value.h"
#include "engine/object/object.h"

/// Keys found in levels fill one section after the other, each with a reward. It begins anew with each of its weekly
/// windows.
class CollectActivity : public ActivityBase {
 public:
  static inline WorldValue<int> remoteOpenLevel;  ///< below 1: the table's counts
  /// The one that is open, or none.
  static CollectActivity* getActivity();
  /// A level is won with so many keys. They count from now on; the home screen shows how they arrive.
  static void cacheWinInfo(int keyCount);
  /// The icon of a section's reward: its item, or a chest for several.
  static Ref<Object> createCollectRewardItem(const std::vector<Item>& items, Object& parent);

  template <class F>
  void fields(F& f) {
    ActivityBase::fields(f);
    f("collectReward", _collectReward), f("startDayOfWeek", _startDayOfWeek);
  }
  void initActivityData() override;
  void setActivityData(std::shared_ptr<ActivityData> data) override;
  int levelWon(const WonLevel& won) override;
  bool isRunOpen() const override;
  const CollectItem* getCurrentSectionItem() const override;

  // --- the sections; without an index, the one that is being filled ---
  const std::vector<CollectItem>& getCollectItems() const { return _collectItems; }
  int getRewardIndex() const { return _collectRewardIndex; }
  int getCollectMax(int index = -1) const;        ///< how many keys fill it
  int getCollectCount() const;                    ///< keys to show for it; may be more than it takes
  int getCollectLeftCount(int index = -1) const;  ///< keys that are left for it when those before have taken theirs
  int getLastItemGold() const;                    ///< the grand prize, in coins
  bool isFinish() const { return _activityData && _activityData->finish == 1; }
  bool hasSectionReward() const;  ///< a full section has not been paid yet

  // --- what happens ---
  void updateCollectCount(int more);
  void addCollectIndex();  ///< its section is full: the next one begins
  /// Completes what the keys cover, and pays it in a popup; `callback` runs after that.
  void showRewardPopup(std::function<void()> callback);
  int getUnshownKeys() const { return _activityData ? _activityData->winCacheParam2 : 0; }
  /// As the player has seen it: keys that still have to fly into the home screen's bar don't count yet.
  int getShownCount() const { return std::max(0, getCollectCount() - getUnshownKeys()); }
  void clearCacheWinInfo();  ///< the home screen shows them now

 private:
  void takeKeys(int count);
  ActivityWindow nextWindow() const override;
  void mendRecord(ActivityData& record) const override;
  std::vector<CollectItem> sectionsOf(const ActivityData& record) const;
  void payTheRest();
  void completeSections();
  std::vector<Item> getRewardItems() const;
  std::shared_ptr<OwedReward> takeRewards();

  std::string _collectReward;
  int _startDayOfWeek = 0;  // entries name it, too; `_startTimes` decide
  std::vector<CollectItem> _collectItems;
  int _collectRewardIndex = 0;  ///< runs ahead of the saved one while full sections wait to be paid
};
