/*
 * Draws the rows of the pass page: a cell for each step with its free and its golden reward, the
 * cell of the bank, and the two gifts that are not items. A step cell keeps no progress of its
 * own; refreshUI reads it from the activity and shows it at once. To let keys arrive visibly,
 * showAsBefore first sets the cell back, and showReached and showRope then play it forward. Taps
 * end in a claim through the page's controller or in a tip that tells why there is none.
 */
#include "activities/pass/pass_cells.h"

#include "activities/event_tips.h"
#include "activities/pass/pass_main_popup.h"
#include "ads/ad_manager.h"
#include "assets/atlas_loader.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/util.h"
#include "foundation/view_extension_methods.h"
#include "profile/profile_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/portrait.h"
#include "ui/widgets/reward_items.h"
#include "ui/widgets/tips.h"

// --- one step ---

void BattlePassCellController::created() { UIManager::AddButtonClickSound(object()); }

void BattlePassCellController::setCellData(BattlePassMainController& controller, BattlePassActivity& activity,
                                           int index) {
  // These are set first because refreshUI, called at the end, reads all three. The index must lie
  // within the table, as it is used unchecked.
  _controller = &controller, _activity = &activity, _index = index;
  stageLabel->setText(index == 0 ? "" : std::to_string(index));
  const PassStages::Step& step = activity.stages().steps[size_t(index)];
  createReward(step.normalReward, *rewardNode1, "1d2d5c");
  createReward(step.passReward, *rewardNode2, "64390b");
  refreshUI();
}

// Box, first item, then the special prefabs, in that order. Something that is neither box nor item
// is shown as the player's name if it has a name colour, otherwise as the avatar, so no slot stays
// empty by choice.
void BattlePassCellController::createReward(const BattlePassRewardItem& reward, Object& slot,
                                            const std::string& colour) {
  auto make = [&](const char* name) {
    if (auto found = ResManager::Instance()->LoadScenePrefab("PassActivity", name)) instantiate(*found, &slot);
  };
  if (reward.boxRef >= 1) {
    auto box = RewardItemController::createRewardBox(slot, {ItemType::Box, 1, reward.boxRef}, reward.items, "");
    if (box)
      box->setBoxImage(AtlasLoader::Instance()->commonBoxAtlas->find(format("battle_pass_box_{0}", reward.boxRef)));
  } else if (!reward.items.empty()) {
    auto item = RewardItemController::createRewardItemWithSuffix(slot, reward.items[0], colour, false);
    if (item) item->rewardImage->object().setLocalScale(1.7f);
  } else {
    make(reward.nameColor >= 1 ? "NameItem" : "SpecialItem");
  }
}

void BattlePassCellController::refreshUI() {
  // Tweens started by showReached or showRope have to stop first, or they would go on writing over
  // the values set here. A fade cut short leaves the alpha somewhere below 1, hence the reset.
  for (const Ref<Image>& moved : {numBack2, progressImage, splitImage1, splitImage2}) killTweens(moved);
  numBack2->setAlpha(1);
  const bool reached = _activity->finishStage(_index), bought = _activity->isPassActive();
  const bool freeClaimed = _activity->isClaimedReward(_index, false);
  const bool passClaimed = _activity->isClaimedReward(_index, true);
  numberBack3->object().setActive(_index == 0);
  numBack1->object().setActive(_index > 0 && !reached);
  numBack2->object().setActive(_index > 0 && reached);
  progressImage->setFill(reached ? 1 : 0);
  lockImage->setActive(_controller->showsLocks());
  freeFinishImage->setActive(freeClaimed);
  passFinishImage->setActive(passClaimed);
  // A cell drawn as already claimed gets status 2, while refreshClaimStatus sets 1 at the moment
  // of the claim. For an unclaimed reward the number is left as it is.
  if (freeClaimed) freeRect->get<Animator>()->setNumber("status", 2);
  if (passClaimed) passRect->get<Animator>()->setNumber("status", 2);
  freeClaimButton->setActive(canClaim(false));
  passClaimButton->setActive(canClaim(true));
  const BattlePassRewardItem& free = _activity->stages().steps[size_t(_index)].normalReward;
  // Buying the pass waives the ad, so the icon goes with the purchase as well as with the claim.
  iconAd->setActive(!bought && free.ad > 0 && !freeClaimed);
  // The current stage is the first step not yet reached: at stage 3, cells 0 to 2 are done and the
  // rope hangs at cell 3.
  const bool isHere = _activity->getCurStage() == _index;
  for (const Ref<Image>& rope : {splitImage1, splitImage2}) {
    rope->object().setActive(isHere);
    rope->setFill(1);
  }
}

bool BattlePassCellController::canClaim(bool isPassReward) const {
  // The page can hold golden claims back while it still shows its locks, even if the activity
  // already counts the pass as bought.
  return _activity && _activity->canClaim(_index, isPassReward) && !(isPassReward && _controller->showsLocks());
}

// Changes only the pictures and does not ask the activity, so the claim itself has to be made
// elsewhere.
void BattlePassCellController::refreshClaimStatus(bool isPassReward) {
  (isPassReward ? passClaimButton : freeClaimButton)->setActive(false);
  (isPassReward ? passFinishImage : freeFinishImage)->setActive(true);
  (isPassReward ? passRect : freeRect)->get<Animator>()->setNumber("status", 1);
  if (!isPassReward) iconAd->setActive(false);
}

// --- the way of the keys ---

void BattlePassCellController::showAsBefore(int lastStage) {
  // The record already counts the new keys, so the cell is made to look unreached by hand until
  // showReached plays. The rope goes back to where it hung at lastStage.
  for (const Ref<Object>& part : {freeFinishImage, passFinishImage, freeClaimButton, passClaimButton})
    part->setActive(false);
  progressImage->setFill(0);
  numBack2->object().setActive(false);
  numBack1->object().setActive(_index > 0);
  for (const Ref<Image>& rope : {splitImage1, splitImage2}) rope->object().setActive(_index == lastStage);
}

void BattlePassCellController::showReached(double time) {
  hideRope();
  numBack2->object().setActive(_index > 0);
  numBack2->setAlpha(0);
  // With a time of 0.9 the number waits 0.3 and fades in over 0.3, while the bar fills over the
  // whole 0.9.
  fade(numBack2, 1, time / 3).delay(time / 3);
  fill(progressImage, 1, time);
  // The buttons wait a fixed 0.75, whatever the time passed in. Whether a reward can be claimed is
  // asked when the wait is over, so one claimed in the meantime gets no button.
  after(this, 0.75, [this] {
    for (auto [button, isPassReward] : {std::pair(freeClaimButton, false), {passClaimButton, true}}) {
      if (button->isActive() || !canClaim(isPassReward)) continue;  // a tap may have shown the end at once
      button->setActive(true);
      Util::popupAnim(button);
    }
  });
}

void BattlePassCellController::showRope(double time) {
  for (const Ref<Image>& rope : {splitImage1, splitImage2}) {
    rope->object().setActive(true);
    rope->setFill(0);
    fill(rope, 1, time);
  }
}

void BattlePassCellController::hideRope() {
  for (const Ref<Image>& rope : {splitImage1, splitImage2}) rope->object().setActive(false);
}

// --- taps ---

void BattlePassCellController::onClickFree() {
  if (!_activity) return;  // it has ended while its page was open
  const BattlePassRewardItem& reward = _activity->stages().steps[size_t(_index)].normalReward;
  // No ad is needed if the reward wants none or the golden side is bought.
  if (reward.ad < 1 || _activity->isPassActive()) return _controller->onClaimReward(_index, false);
  const bool shown = AdManager::Instance().showRewardVideo(
      AdManager::RewardAdType::BattlePass,
      [self = Ref(this), pass = _activity, index = _index](bool watched) {
        if (!watched) return;
        // While the cell is still there, the claim goes through the page, just as a claim without
        // an ad does. Otherwise it goes straight to the activity, whose claim turns down a reward
        // that has been taken already.
        if (self && self->_controller) return self->_controller->onClaimReward(index, false);
        if (pass) pass->claim(index, false);  // told when its page had closed
      },
      "battle_pass");
  // No video could be started, so nothing is claimed and the player is told at the reward itself.
  if (!shown) TipsController::showBlackTips(EnumTextKey::ad_initializing, rewardNode1->position());
}

void BattlePassCellController::onClickPass() { _controller->onClaimReward(_index, true); }

void BattlePassCellController::explain(const Ref<Object>& slot, const char* textKey) const {
  // A slot 2 or more below the stage node has its tip above it, a higher one below it. With the
  // node at 5, a slot at 3 gets the offset 1.3 and one at 4 gets -0.8.
  const bool above = slot->position().y <= _controller->stageNode->position().y - 2;
  BattlePassTextTipController::createAndPopup(slot->position(), LocaleManager::L(textKey),
                                              {.heightOffset = above ? 1.3f : -0.8f, .above = above});
}

void BattlePassCellController::onClickFreeTip() {
  if (!_activity) return;
  // A reward that is reached but not claimed gets no tip here, as its claim button is the answer.
  if (!_activity->finishStage(_index)) return explain(rewardNode1, "glimmet_pass_tips_unlock");
  if (_activity->isClaimedReward(_index, false)) explain(rewardNode1, "glimmet_pass_tips_already");
}

void BattlePassCellController::onClickLock() {
  if (!_activity) return;
  const bool reached = _activity->finishStage(_index);
  // With the pass bought, only the missing step or an earlier claim needs explaining; a reward
  // that can be claimed stays silent.
  if (_activity->isPassActive()) {
    if (!reached) return explain(rewardNode2, "glimmet_pass_tips_unlock_activate");
    if (_activity->isClaimedReward(_index, true)) explain(rewardNode2, "glimmet_pass_tips_already");
    return;
  }
  // Step 0 comes with the purchase and not with keys, so a tap on it goes to the controller's
  // onActive instead of a tip.
  if (_index == 0) return _controller->onActive();
  Sequence shake = sequence(lockImage);
  // The first and last turns cover 20 degrees in 0.033 and those between 40 in 0.066, so the lock
  // swings at an even speed and ends upright.
  for (auto [angle, time] : {std::pair(-20.0f, 0.033), {20.0f, 0.066}, {-20.0f, 0.066}, {20.0f, 0.066}, {0.0f, 0.033}})
    shake.append(turnLocal(lockImage, {0, 0, angle}, time));
  // On a reached step only the purchase is missing; otherwise the text names both conditions.
  explain(rewardNode2, reached ? "glimmet_pass_tips_activate" : "glimmet_pass_tips_unlock_activate");
}

// --- the bank ---

void BattlePassBonusCellController::init(BattlePassActivity& activity) {
  _activity = &activity;
  setProgressValue(activity.getBonusBankCoins(), false);
  refreshTextStatus();
}

void BattlePassBonusCellController::refreshTextStatus() {
  const PassStages& stages = _activity->stages();
  // The bank fills once every step is open: with 30 steps the last index is 29, so it starts at
  // stage 30.
  const bool fills = _activity->getCurStage() > _activity->getMaxStage(), bought = _activity->isPassActive();
  const char* key = fills ? (bought ? "glimmet_pass_bonus_bank_desc4" : "glimmet_pass_bonus_bank_desc3")
                          : (bought ? "glimmet_pass_bonus_bank_desc2" : "glimmet_pass_bonus_bank_desc");
  textLabel->setText(LocaleManager::LFormat(std::string(key), stages.unitRewardCoins, stages.unitKeyCount));
  progressNode->setActive(fills);
  // Without the bar the text sits 36 higher; with it, the text goes back to 0.
  ViewExtensionMethods::SetLocalPositionY(textLabel->object(), fills ? 0.0f : 36.0f);
  lockNode->setActive(!bought);
}

void BattlePassBonusCellController::write(int coins) {
  const int most = _activity->stages().maxRewardCoins;
  progressLabel->setText(format("{0}/{1}", coins, most));
  // A limit of 0 shows an empty bar instead of dividing by zero.
  progressImage->setFill(most > 0 ? float(coins) / float(most) : 0);
}

Tween BattlePassBonusCellController::setProgressValue(int current, bool anim) {
  // The new value is kept at once, not when the counting ends. If a count from 100 to 150 is
  // interrupted by a call with 200, the next one starts at 150, whatever the label showed.
  const int before = std::exchange(currentValue, current);
  // Two counts running together would write the same label in turns, so the older one is stopped,
  // also when the new value is set without animation.
  _counting.kill();
  if (!anim) return write(current), Tween();
  _counting = tweenValue(before, current, 0.5, [self = Ref(this)](double coins) {
    // The activity is checked as well as the cell, because write reads the limit from its stages.
    if (self && self->_activity) self->write(int(coins));
  });
  return _counting;
}

// --- what is no thing ---

void BattlePassNameItem::created() {
  constexpr float SmallestName = 0.5f;  // it is the gift itself, and the card is narrow
  playerName->setSmallest(SmallestName);
  showName(*playerName, ProfileManager::Instance().getPlayerName());
}

void BattlePassSpecialItem::created() {
  // Without the atlas the image keeps the sprite it has.
  if (auto atlas = AtlasLoader::Instance()->avatarAtlas)
    avatarImage->setSprite(atlas->find(format("avatar{0}", ProfileManager::Instance().getAvatarId())));
}
