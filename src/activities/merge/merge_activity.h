#pragma once

#include "activities/activity_custom.h"
#include "activities/merge/merge_play.h"
#include "activities/merge/side_offers.h"
#include "engine/drawing/sprite.h"
#include "engine/lifetime/world_value.h"
#include "foundation/event_keys.h"
#include "foundation/item.h"

/// A merge event: when it runs, what it reports, and what it owes at its end. It is played on a `board()`, which
/// anybody may look at; moves go through the event, which has their outcome saved and told on the bus, where the views
/// hear it.
class MergeActivity : public ActivityCustom<MergeActivityModel> {
 public:
  static inline WorldValue<int> RemoteOpenLevel;
  static constexpr int64_t popInterval = 86400000;  ///< least time between two openings of an offer by itself
  static constexpr float IconScale = 0.7f;          ///< of its pieces in levels

  // --- its life ---
  void onInit(const Json& activityConfig) override;
  bool isRunOpen() const override;
  bool checkNewActivityValid() override;
  void startActivity() { model->isStart = true; }
  bool activityTimeOver() const { return model && model->finish == 0 && isTimeOut(); }
  std::string getSubActivityResPath() const override;
  std::vector<std::string> getSubEntrances() override;
  void checkSaveData() override;
  void release() override;
  void openActivityMain(Callback closed, const std::string& openType) override;
  /// Over, and every reward paid: the next event can come.
  void finishActivity();
  int levelWon(const WonLevel& won) override;
  void levelLost(LevelLoss how) override;
  void addReviveTimes() override;

  /// The one that is open; and the one whose time is over but which was not finished yet.
  static Ref<MergeActivity> getActivity();
  static Ref<MergeActivity> getFinishActivity();

  // --- its parts ---
  const MergeActivityData& config() const { return *model->table; }
  const MergePlay& board() const { return *_play; }
  MergeSideOffers offers() const { return MergeSideOffers(*model); }
  std::shared_ptr<const Atlas> getActivityAtlas();
  std::shared_ptr<const Sprite> getMergeIcon(int mergeId, bool big = false);
  static std::vector<Item> GetItemReward(const std::vector<int>& reward);
  bool isInChart(int itemId) const { return _chartItemIds.contains(itemId); }

  // --- moves on the board, as `MergePlay` describes them ---
  bool MoveOneItem(int start, int end) { return told(_play->MoveOneItem(start, end)); }
  MergePlay::Tap tapOneItem(int index) { return told(_play->tapOneItem(index)); }
  /// The same for a player: he is told why nothing happened.
  bool UseOneItem(int index);
  bool PushOneItemInPackage(const MergePackageElement& element) { return told(_play->PushOneItemInPackage(element)); }
  bool PushOneItemInPackage(const std::vector<int>& wonPieces) { return told(_play->PushOneItemInPackage(wonPieces)); }
  int takeFromPackage() { return told(_play->takeFromPackage()); }
  bool addCreator1RewardItems(const std::vector<glm::vec2>& outlets) {
    return told(_play->addCreator1RewardItems(outlets));
  }
  bool addCreator2RewardItem(glm::vec2 outlet) { return told(_play->addCreator2RewardItem(outlet)); }
  void setCreator1Ratio(int ratio) { _play->creator1Ratio = ratio; }
  bool NextStage() { return told(_play->NextStage()); }
  bool ChangeRakeAmount(int amount) { return told(_play->ChangeRakeAmount(amount)); }
  int openReachedAreas() { return told(_play->openReachedAreas()); }
  std::vector<int> packWhatLeftTheWindow() { return told(_play->packWhatLeftTheWindow()); }
  /// The sand goes down as far as it is cleared.
  bool MoveUp() { return told(_play->MoveUp() || _play->ForceMoveUp()); }
  void ClosePopup() { told(_play->UpdateIsClearAllDigItem()); }
  bool AddUnlockItemId(const MergeItemPointer& item, float animDelay, eMergeItemSource from) {
    return told(_play->AddUnlockItemId(item, animDelay, from));
  }
  std::vector<int> takeWonPieces() { return told(_play->takeWonPieces()); }
  void keepWonPieces(std::vector<int> pieces) { told(_play->keepWonPieces(std::move(pieces))); }
  std::vector<Item> takeLevelGifts() { return told(_play->takeLevelGifts()); }

  // --- what it owes at its end ---
  std::vector<Item> getUnClaimReward() const;
  bool hasUnClaimReward() const { return !getUnClaimReward().empty(); }
  int coinsFor(const Item& pieces) const;  ///< what pieces are worth once the event is over

  // --- reports ---
  void addGetRewards(const Item& item);
  void sendMergeNewItemEvent(int itemId) const;
  static std::string getRewardKey(ItemType itemType);

  // --- not called by this game, but open to whoever builds on it ---
  static bool isBasicPointItem(int itemId) { return itemId == MergeBasicPoint; }

 private:
  void tellWhatHappened();
  /// After each move.
  template <class Result>
  Result told(Result result) {
    tellWhatHappened();
    return result;
  }
  std::vector<Item> unclaimedOfBoard() const;
  std::vector<Item> unclaimedOfAlbum() const;
  Json leftItems(bool perLevel) const;
  void onMultiTierStatusChange(const PurchaseEventParam& purchase);

  std::optional<MergePlay> _play;
  std::set<int> _chartItemIds;
  std::shared_ptr<const Atlas> _spriteAtlas;
};
