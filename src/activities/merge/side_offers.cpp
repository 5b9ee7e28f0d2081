/*
 * Picks the pass and the chain of parcels that a player is offered now, and records what was
 * claimed or bought. checkSubActivityStatus replaces an offer whose hours are over; the other
 * methods find their row through the type and index it left in the model. An ended pass is copied
 * to the model's last fields, from which its unpaid rewards are worked out and to which a late
 * order is credited. All state lives in the shared MergeActivityModel, so this class keeps none of
 * its own.
 */
#include "activities/merge/side_offers.h"

#include "foundation/event_params.h"
#include "profile/profile_manager.h"

namespace {
// copy takes a pointer, so clearing a list needs an empty one with an address.
const std::vector<int> Nothing;
}

// --- whose time it is ---

const ProductsScheduleData* MergeSideOffers::offer(int type, int index) const {
  // An index of -1, which means no open row, gives null here like any other index outside the
  // schedule.
  const auto& schedule = _model.table->schedule(type);
  return index < 0 || size_t(index) >= schedule.size() ? nullptr : &schedule[size_t(index)];
}

bool MergeSideOffers::isScheduleOpen(int type, int index) const {
  const ProductsScheduleData* row = offer(type, index);
  const int64_t begins = row ? _model.startTime + row->startTime : 0, now = TimeUtil::getTimeStampUTC();
  // Row times are offsets from the start of the event, and both bounds are exclusive. An event
  // from 1000 with a row at 100 that lasts 50 is open from 1101 to 1149.
  return row && !isEventOver() && begins < now && now < begins + row->duration;
}

int64_t MergeSideOffers::leftTime(int type, int index) const {
  const ProductsScheduleData* row = offer(type, index);
  // Goes negative once the row has ended, so callers test for more than 0.
  return row ? _model.startTime + row->startTime + row->duration - TimeUtil::getTimeStampUTC() : 0;
}

/// A board that was begun stays open until it is wound up. Nothing is sold for it any more.
bool MergeSideOffers::isEventOver() const { return _model.endTime < TimeUtil::getTimeStampUTC(); }

int MergeSideOffers::openRow(int type, bool pass) const {
  const auto& schedule = _model.table->schedule(type);
  for (int i = 0; i < int(schedule.size()); ++i) {
    const ProductsScheduleData& row = schedule[size_t(i)];
    // Passes and parcels share one schedule; where the hours of two fitting rows overlap, the
    // earlier row wins.
    if ((pass ? row.isPass() : row.isMultiTier()) && isScheduleOpen(type, i)) return i;
  }
  return -1;
}

void MergeSideOffers::checkSubActivityStatus() {
  // Type 0 means that none was assigned yet. When no row was open the index is -1, which is never
  // open, so each check tries again.
  if (_model.passType == 0 || !isScheduleOpen(_model.passType, _model.passActivityIndex)) assignPassActivity();
  if (_model.multiTierType == 0 || !isScheduleOpen(_model.multiTierType, _model.multiTierActivityIndex))
    assignMultiTierActivity();
}

void MergeSideOffers::copyPassToLast() {
  _model.lastPassType = _model.passType, _model.lastPassActivityIndex = _model.passActivityIndex;
  _model.lastIsPayPass = _model.isPayPass;
  _model.lastPassFreeList.copy(&_model.passFreeList.items());
  _model.lastPassPayList.copy(&_model.passPayList.items());
}

/// A clock that was wrong for a while ends no offer: the same row is the same offer, whenever it comes back.
bool MergeSideOffers::isSameOffer(int type, int index, int otherType, int otherIndex) const {
  const ProductsScheduleData *one = offer(type, index), *other = offer(otherType, otherIndex);
  return one && other && one->productId == other->productId && one->startTime == other->startTime;
}

void MergeSideOffers::assignPassActivity() {
  // Must come before the fields are overwritten. With no current pass nothing is copied, so the
  // last one keeps its claims through a gap between offers.
  if (_model.passActivityIndex != -1) copyPassToLast();
  _model.passType = ProfileManager::Instance().isPayer() ? 2 : 1;
  _model.passActivityIndex = openRow(_model.passType, true);
  _model.passPopTime = 0;
  const bool goesOn =
      isSameOffer(_model.lastPassType, _model.lastPassActivityIndex, _model.passType, _model.passActivityIndex);
  // The same offer coming back gets its paid state and claims back from the last fields; another
  // one starts unpaid and unclaimed.
  _model.isPayPass = goesOn && _model.lastIsPayPass;
  _model.passFreeList.copy(goesOn ? &_model.lastPassFreeList.items() : &Nothing);
  _model.passPayList.copy(goesOn ? &_model.lastPassPayList.items() : &Nothing);
}

void MergeSideOffers::assignMultiTierActivity() {
  if (_model.multiTierActivityIndex != -1)
    _model.lastMultiTierType = _model.multiTierType, _model.lastMultiTierIndex = _model.multiTierActivityIndex;
  _model.multiTierType = ProfileManager::Instance().isPayer() ? 2 : 1;
  _model.multiTierActivityIndex = openRow(_model.multiTierType, false);
  _model.multiTierPopTime = 0;
  const auto* tiers = getMultiTierCfg();
  // Progress is not copied aside as it is for the pass: it stays in the model, and returning here
  // keeps it. That holds while no row is open, too.
  if (!tiers || isSameOffer(_model.lastMultiTierType, _model.lastMultiTierIndex, _model.multiTierType,
                            _model.multiTierActivityIndex))
    return;
  _model.multiTierAmount = int(tiers->size());
  _model.multiTierCurIndex = 0;
  _model.multiTierFinish = false;
}

// --- the pass ---

const std::vector<MergePassData>* MergeSideOffers::getPassCfg(int passType, int passActivityIndex) const {
  const ProductsScheduleData* row = offer(passType, passActivityIndex);
  return row ? &row->passCfg : nullptr;
}

bool MergeSideOffers::canClaim(int mergeId, bool isFree) const {
  return _model.IsUnlockItemId(mergeId) && !isClaimed(mergeId, isFree) && (isFree || _model.isPayPass);
}

std::optional<Item> MergeSideOffers::claimPassStep(int mergeId, bool isFree) {
  const std::vector<MergePassData>* steps = currentPass();
  if (!steps || !canClaim(mergeId, isFree)) return {};
  const auto step = std::ranges::find(*steps, mergeId, &MergePassData::mergeId);
  if (step == steps->end()) return {};
  const std::vector<Item>& rewards = isFree ? step->normalReward : step->passReward;
  // Leaves before the step is marked, so a side without a reward is never recorded as claimed.
  if (rewards.empty()) return {};
  (isFree ? _model.passFreeList : _model.passPayList).Add(mergeId);
  const Item& reward = rewards.front();
  ProfileManager::Instance().addItem(reward.itemType, reward.itemCount, "merge_pass",
                                     std::to_string(_model.activityId.get()), true, reward.itemId);
  return reward;
}

/// An order may come after the pass has ended: then it pays with what the event still owes.
bool MergeSideOffers::buyPass() {
  // A negative index means that no pass runs now, so the payment goes to the last one.
  ModelValue<bool>& isPaid = _model.passActivityIndex < 0 ? _model.lastIsPayPass : _model.isPayPass;
  if (isPaid) return false;
  isPaid = true;
  return true;
}

int MergeSideOffers::getPassUnClaimRewardCount() const {
  int waiting = 0;
  if (const auto* steps = currentPass()) {
    // A step counts twice when both its free and its paid side can be claimed.
    for (const MergePassData& step : *steps) waiting += canClaim(step.mergeId, true) + canClaim(step.mergeId, false);
  }
  return waiting;
}

std::vector<Item> MergeSideOffers::getPassUnClaimReward(int& count) const {
  count = 0;
  std::vector<Item> rewards;
  // count goes up once per side of a step, even if its items are all merge pieces and none is
  // returned. A step with one piece and one other item adds 1 to count and one item to the list.
  auto add = [&](const std::vector<Item>& items) {
    ++count;
    std::ranges::copy_if(items, std::back_inserter(rewards),
                         [](const Item& item) { return item.itemType != ItemType::MergePiece; });
  };
  const auto* steps = getPassCfg(_model.lastPassType, _model.lastPassActivityIndex);
  for (const MergePassData& step : steps ? *steps : std::vector<MergePassData>()) {
    if (!_model.IsUnlockItemId(step.mergeId)) continue;
    if (!_model.lastPassFreeList.Contains(step.mergeId)) add(step.normalReward);
    if (_model.lastIsPayPass && !_model.lastPassPayList.Contains(step.mergeId)) add(step.passReward);
  }
  return rewards;
}

// --- the parcels ---

const std::vector<MergeMultiTiersData>* MergeSideOffers::getMultiTierCfg() const {
  const ProductsScheduleData* row = offer(_model.multiTierType, _model.multiTierActivityIndex);
  return row ? &row->multiTierCfg : nullptr;
}

bool MergeSideOffers::isNextParcel(const std::string& productId) const {
  const auto* tiers = getMultiTierCfg();
  const size_t next = size_t(_model.multiTierCurIndex.get());
  // After the last parcel the index equals the size, so nothing matches any more.
  return tiers && next < tiers->size() && (*tiers)[next].data && (*tiers)[next].data->id == productId;
}

void MergeSideOffers::onMultiTierStatusChange(const PurchaseEventParam& purchase) {
  // Parcels are bought in order: a purchase of any other product leaves the chain where it is.
  if (!isNextParcel(purchase.productId)) return;
  _model.multiTierCurIndex += 1;
  // With 3 parcels, the purchase at index 2 makes it 3 and finishes the chain.
  _model.multiTierFinish = _model.multiTierCurIndex >= _model.multiTierAmount;
}
