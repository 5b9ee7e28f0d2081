#pragma once

#include <optional>

#include "activities/merge/merge_model.h"
#include "foundation/event_keys.h"
#include "foundation/item.h"

/// What a merge event sells beside its board: a pass whose steps are finds of the board, and a chain of parcels. Each
/// has its hours in the event's schedule; whoever has paid before gets other ones.
class MergeSideOffers {
 public:
  /// The event's record holds them, too.
  explicit MergeSideOffers(MergeActivityModel& model) : _model(model) {}

  // --- whose time it is ---
  /// Gives the player the pass and the parcels of this hour.
  void checkSubActivityStatus();
  void assignPassActivity();
  void assignMultiTierActivity();
  void copyPassToLast();
  bool isScheduleOpen(int type, int index) const;
  int64_t getPassActLeftTime() const { return leftTime(_model.passType, _model.passActivityIndex); }
  int64_t getMultiActLeftTime() const { return leftTime(_model.multiTierType, _model.multiTierActivityIndex); }

  // --- the pass ---
  bool sellsPass() const { return !isEventOver() && getPassActLeftTime() > 0 && !_model.isPayPass; }
  /// One that runs, or whose rewards are still to be paid.
  bool hasPass() const { return currentPass() || getPassCfg(_model.lastPassType, _model.lastPassActivityIndex); }
  const std::vector<MergePassData>* getPassCfg(int passType, int passActivityIndex) const;
  const std::vector<MergePassData>* currentPass() const {
    return getPassCfg(_model.passType, _model.passActivityIndex);
  }
  bool isClaimed(int mergeId, bool isFree) const {
    return (isFree ? _model.passFreeList : _model.passPayList).Contains(mergeId);
  }
  bool canClaim(int mergeId, bool isFree) const;
  /// Claims a reward and gives it, which is one; none when it can't be claimed.
  std::optional<Item> claimPassStep(int mergeId, bool isFree);
  /// The paid side of the pass is the player's. False when it was before.
  bool buyPass();
  int getPassUnClaimRewardCount() const;
  /// What the last pass still owes; `count` rows of it.
  std::vector<Item> getPassUnClaimReward(int& count) const;

  // --- the parcels ---
  const std::vector<MergeMultiTiersData>* getMultiTierCfg() const;
  bool isMultiActFinish() const { return _model.multiTierFinish; }
  bool isNextParcel(const std::string& productId) const;
  bool sellsParcel(const std::string& productId) const {
    return !isEventOver() && getMultiActLeftTime() > 0 && isNextParcel(productId);
  }
  void onMultiTierStatusChange(const PurchaseEventParam& purchase);

 private:
  const ProductsScheduleData* offer(int type, int index) const;
  int64_t leftTime(int type, int index) const;
  bool isEventOver() const;
  int openRow(int type, bool pass) const;
  bool isSameOffer(int type, int index, int otherType, int otherIndex) const;
  MergeActivityModel& _model;
};
