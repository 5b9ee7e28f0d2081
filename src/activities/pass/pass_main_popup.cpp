/*
 * Runs the pass's main popup, from building the list of steps to claiming rewards and offering the
 * golden side. Open() first draws the state the player saw last, then entrance() starts replay(),
 * which fills the header stage by stage, pays full bonus stages into the bank and moves the list
 * on. A tap or a close during the replay leads to showEnd(), which stops it and draws the final
 * state. Afterwards come the unlocking of a bought golden side and the lessons for a new player,
 * in this order.
 */
#include "activities/pass/pass_main_popup.h"

#include "activities/activity_entrance.h"
#include "activities/activity_manager.h"
#include "activities/event_tips.h"
#include "activities/pass/pass_lesson.h"
#include "activities/pass/pass_popups.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/util.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/touch_lock.h"
#include "ui/widgets/tips.h"

namespace {
// createCells() lays the list out with these heights and scrollToStage() computes positions from
// them, so both must use the same values. The middle of step 2 lies 144 + 250 * 2.5 = 769 below
// the top.
constexpr float TitleHeight = 144, CellHeight = 250, BankHeight = 470, RoomBelow = 130;
}

// --- opening ---

void BattlePassMainController::createAndPopup(BattlePassActivity& activity, std::function<void()> callback,
                                              bool passActiveAnim) {
  UIManager::Instance()->OpenPopup<BattlePassMainController>([&](BattlePassMainController& popup) {
    popup._activity = &activity;
    popup._passActiveAnim = passActiveAnim;
    popup.setCloseCallback(std::move(callback));
  });
}

void BattlePassMainController::celebratePurchase(std::function<void()> closed) {
  // Cleared at once, so that the next check on the home screen doesn't celebrate the same purchase
  // again.
  BattlePassActivity::buyBattlePass = 0;
  if (UIManager::Instance()->ExistsUI<BattlePassPurchaseRewardController>()) {  // two pages have heard of it
    if (closed) closed();
    return;
  }
  BattlePassPurchaseRewardController::createAndPopup([closed = std::move(closed)] {
    // The pass is looked up when the reward page closes, as it may have ended by then; in that
    // case the caller's callback is all that is left to run.
    if (auto* pass = BattlePassActivity::getBattlePassActivity()) return createAndPopup(*pass, closed, true);
    if (closed) closed();
  });
}

void BattlePassMainController::created() {
  EventManager::Instance().AddListener(EventKeys::BattlePassBuyOver, this, &BattlePassMainController::onBuyOver);
}

void BattlePassMainController::Open() {
  UIPopupBase::Open();
  showLeftTime(*this, timeLabel, _activity);
  createCells();
  bonusCoinLabel->setText(std::to_string(_activity->stages().unitRewardCoins));
  buy->setActive(!_activity->isPassActive());
  activeButton->setActive(_activity->isPassActive());

  // The count seen last is capped by the total, so the header never starts ahead of the keys there
  // are.
  const int shown = std::min(_activity->getLastCollectCount(), _activity->getTotalCollectCount());
  const int lastStage = _activity->stages().stageOf(shown), stage = _activity->getCurStage();
  refreshHeader(shown);
  // Cells are created in their present state, so those reached since the last visit are set back.
  // Going from stage 1 to 3, cells 1 and 2 are shown as before and cell 3 hides its rope until
  // moveCells() gets there.
  for (int i = lastStage; i < std::min(stage, _activity->getMaxStage() + 1); ++i)
    cellControllerList[size_t(i)]->showAsBefore(lastStage);
  if (stage > lastStage && stage <= _activity->getMaxStage()) cellControllerList[size_t(stage)]->hideRope();
  scrollToStage(lastStage, 0);
  // The home check shows the start popup at status 1, so opening this page ends that introduction.
  _activity->setStatus(2);
  run(this, entrance());
}

void BattlePassMainController::createCells() {
  Object& content = *scrollView->content();
  float top = TitleHeight;
  // Each part is anchored to the top by its middle. The first cell lies at -144 - 125 = -269 and
  // the second at -519.
  auto add = [&](const Template& part, float height) -> Object& {
    Object& instance = instantiate(part, &content);
    instance.setAnchoring({{0.5f, 1}, {0.5f, 1}, {0.5f, 0.5f}, {0, -top - height / 2}, instance.size()});
    top += height;
    return instance;
  };
  for (int i = 0; i <= _activity->getMaxStage(); ++i) {
    auto* controller = add(*rewardCell, CellHeight).get<BattlePassCellController>();
    controller->setCellData(*this, *_activity, i);
    // The position in this list is the step's index, and the claiming, the replay and the
    // unlocking all rely on that.
    cellControllerList.push_back(controller);
  }
  bonusCellController = add(*bonusCell, BankHeight).get<BattlePassBonusCellController>();
  bonusCellController->init(*_activity);
  content.setHeight(top + RoomBelow);
}

// --- the header ---

/// Where so many keys have led; a full bank has no way left.
void BattlePassMainController::refreshHeader(int keys) {
  const PassStages& stages = _activity->stages();
  const int stage = stages.stageOf(keys), count = stages.gatheredAt(keys), needed = stages.neededFor(stage);
  // Being past the last step isn't enough: the header shows the maximum once the bank holds all it
  // can.
  const bool isFull = stage >= stages.count() && _activity->getBonusBankCoins() >= stages.maxRewardCoins;
  showStage(stage);
  progressLabel->setText(isFull ? LocaleManager::L("common_max") : format("{0}/{1}", count, needed));
  // The test for 0 also keeps the division from failing.
  progressImage->setFill(isFull || needed == 0 ? 1 : float(count) / float(needed));
}

void BattlePassMainController::showStage(int stage) {
  const bool isBonus = stage > _activity->getMaxStage();
  currentStage->setText(std::to_string(stage));
  stageNode->setActive(!isBonus);
  bonusCoinNode->setActive(isBonus);
}

/// The step stands in the middle, as far as the list reaches.
void BattlePassMainController::scrollToStage(int stage, double time) {
  const float room = scrollView->room();
  // When the whole list fits there is nothing to scroll, and the division below needs room above
  // 0.
  if (room <= 0) return;
  const float middle = TitleHeight + CellHeight * (float(stage) + 0.5f) - scrollView->object().size().y / 2;
  // Position 1 is the top and 0 the end. With a view 1000 high and 2000 of room, step 4 gives 144
  // + 1125 - 500 = 769 and so a position of about 0.62. Step 0 gives a negative value and is
  // clamped to the top; a stage past the last step shows the bank at the end.
  const float position = stage > _activity->getMaxStage() ? 0 : 1 - std::clamp(middle / room, 0.0f, 1.0f);
  time > 0 ? void(scrollTo(scrollView, position, time)) : scrollView->setPosition(position);
}

// --- the way of the keys ---

Routine BattlePassMainController::entrance() {
  // The cover lies over the page while the keys are shown, so a tap anywhere ends the replay and
  // doesn't reach a reward.
  Button& cover = addScreenButton(object());
  cover.onClick.add([self = Ref(this)] { self->showEnd(); });
  _replay = run(this, replay());
  // This polls the handle because showEnd() may stop the replay midway, and the steps below have
  // to follow in that case too.
  co_await until([this] { return !_replay.isRunning(); });
  destroy(&cover.object());
  if (_passActiveAnim) showPassActiveAnim();
  if (BattlePassActivity::GuideBattlePass == 10) co_await lessons();
}

/// Stage after stage fills up; then the steps below follow.
Routine BattlePassMainController::replay() {
  co_await seconds(0.3);
  const PassStages stages = _activity->stages();
  const int total = _activity->getTotalCollectCount(), first = _activity->getLastCollectCount();
  // Say the stages need 5 and 10 keys, and the count goes from 3 to 9. The first round fills 3 to
  // 5 and moves shown to 5; the second fills 0 to 4 of 10, and the unfilled stage ends the loop.
  for (int shown = first; shown < total;) {
    const int stage = stages.stageOf(shown), needed = stages.neededFor(stage), from = stages.gatheredAt(shown);
    const int to = std::min(needed, from + total - shown);
    const bool isBonus = stage >= stages.count();
    // A full bank takes no more coins, so the remaining keys have nothing to show.
    if (isBonus && _activity->getBonusBankCoins() >= stages.maxRewardCoins) break;
    showStage(stage);
    co_await fillStage(from, to, needed);
    // At least one key is counted per round, so a stage that gathers nothing can't hold the loop.
    shown += std::max(to - from, 1);
    if (to < needed) break;
    sparkleAt(currentStage->object().position());
    AudioManager::Instance().playEffectSound(AudioNames::BattlePassLevelUp);
    if (isBonus) co_await fillBank(shown);
    bonusCellController->refreshTextStatus();
    co_await seconds(0.3);
  }
  const int lastStage = stages.stageOf(first);
  refreshHeader(total);
  // The cells move only when the way began on one of the steps; from the bonus stages on, they
  // have all been reached already.
  if (first < total && lastStage < stages.count()) co_await moveCells(lastStage);
  // Noted last, because the home icon goes by this count when it says that a completed step hasn't
  // been seen yet.
  _activity->updateLastCollectCount(total);
}

/// What the bank has not counted yet it gets now, in one step with the note that it has.
void BattlePassMainController::showEnd() {
  // After the replay there is nothing left to cut short, so a late call changes nothing.
  if (!_replay.isRunning()) return;
  // The routine is stopped first, or it could start new tweens while the old ones are being ended.
  _replay.stop();
  _activity->bankTheRest();
  _counting.kill();
  // These tweens run on their own objects and would otherwise overwrite the final state drawn
  // below.
  for (const Ref<Referable>& moved : {Ref<Referable>(progressImage), {scrollView}, {flyRewardNode}}) killTweens(moved);
  flyRewardNode->setActive(false);
  refreshHeader(_activity->getTotalCollectCount());
  // Takes back showAsBefore() for the cells the replay hadn't got to.
  for (const Ref<BattlePassCellController>& cell : cellControllerList) cell->refreshUI();
  bonusCellController->init(*_activity);
  scrollToStage(_activity->getCurStage(), 0);
}

Routine BattlePassMainController::fillStage(int from, int to, int needed) {
  // A whole stage takes 0.35 s, so 2 to 8 of 10 keys take 0.21 s; short ways are held at 0.1 s to
  // remain visible.
  const double time = std::max(double(to - from) / std::max(needed, 1) * 0.35, 0.1);
  progressImage->setFill(float(from) / float(std::max(needed, 1)));
  fill(progressImage, float(to) / float(std::max(needed, 1)), time);
  // Kept in a member so that showEnd() can end the counting.
  _counting = tweenValue(from, to, time,
                         [this, needed](double keys) { progressLabel->setText(format("{0}/{1}", int(keys), needed)); });
  _counting.owner(this);
  co_await _counting;
}

/// Coins leap into the bank, and are in it before they do.
Routine BattlePassMainController::fillBank(int shownKeys) {
  const int coins = _activity->stages().unitRewardCoins;
  // The call gets the key count up to which the bank is now paid, and its result is the sum that
  // the bank's label counts up to below.
  const int bank = _activity->addBonusCoins(coins, shownKeys);
  scrollToStage(_activity->getMaxStage() + 1, 0.3);
  co_await seconds(0.3);
  // Both places are read after the scrolling, since the bank moves with the list.
  const glm::vec3 from = bonusCoinNode->position(), to = bonusCellController->safeBoxNode->position();
  flyRewardLabel->setText(std::to_string(coins));
  flyRewardNode->setActive(true);
  flyRewardNode->setPosition(from);
  flyRewardNode->setLocalScale(0.57f);
  flyBackAlpha->object().setLocalScale(1);
  // The flying coins stand in for the header's until they have landed. If the replay is cut short,
  // refreshHeader() decides whether the node is shown.
  bonusCoinNode->setActive(false);
  AudioManager::Instance().playEffectSound(AudioNames::SymbolFly);
  scale(flyRewardNode, 1, 0.6);
  scale(&flyBackAlpha->object(), 4, 0.5);
  // The two middle points lie 2.3 and 2 above the start, which bends the way upwards. With x from
  // 0 to 1 they are at 0.2 and 0.9.
  const float x = from.x + to.x;
  co_await moveAlong(flyRewardNode, {to.x, to.y, 1}, {x * 0.2f, from.y + 2.3f, 1}, {x * 0.9f, from.y + 2, 1}, 0.8)
      .ease(sineInOut);
  sparkleAt(to);
  AudioManager::Instance().playEffectSound(AudioNames::ActReward);
  scale(flyRewardNode, 0, 0.2);
  co_await bonusCellController->setProgressValue(bank, true);
  bonusCoinNode->setActive(true);
}

Routine BattlePassMainController::moveCells(int lastStage) {
  // The stage is capped one past the last step, as there are no cells beyond it. Coming from stage
  // 1 to 4, gained is 3 and the list moves for 1.05 s, with 0.35 s for each cell, so scrolling and
  // lighting up end together.
  const int stage = std::min(_activity->getCurStage(), _activity->getMaxStage() + 1), gained = stage - lastStage;
  if (gained <= 0) co_return;
  const double time = gained < 2 ? 0.5 : gained * 0.35;
  scrollToStage(stage, time);
  for (int i = lastStage; i < stage; ++i) {
    cellControllerList[size_t(i)]->showReached(time / gained);
    co_await seconds(time / gained);
  }
  // Past the last step there is no cell to carry the rope.
  if (stage <= _activity->getMaxStage()) cellControllerList[size_t(stage)]->showRope(0.6);
  co_await seconds(0.6);
}

// --- rewards ---

void BattlePassMainController::onClaimReward(int rewardIndex, bool isPassReward) {
  // The claim is booked before anything is drawn, and a refused one leaves the page as it is.
  if (!_activity || !_activity->claim(rewardIndex, isPassReward)) return;
  const BattlePassRewardItem& reward = _activity->rewardOf(rewardIndex, isPassReward);
  BattlePassCellController& cell = *cellControllerList[size_t(rewardIndex)];
  const glm::vec3 place = (isPassReward ? cell.rewardNode2 : cell.rewardNode1)->position();
  cell.refreshClaimStatus(isPassReward);
  if (reward.nameColor >= 1) {
    if (auto name = ResManager::Instance()->LoadScenePrefab("PassActivity", "NameItem")) {
      Object& rising = instantiate(*name, &*animNode);
      riseAndFade(rising, &rising.add<CanvasGroup>(), place, 0);
    }
  }
  // The items are centred on the reward: two stand at -0.35 and 0.35, three at -0.7, 0 and 0.7.
  // Each starts 0.1 s after the one before.
  const float middle = float(reward.items.size()) / 2 - 0.5f;
  const float size = reward.items.size() > 1 ? 0.62f : 1;  // side by side
  for (size_t i = 0; i < reward.items.size(); ++i) {
    BattlePassRewardAnim::createRewardAnim(reward.items[i], *animNode,
                                           place + glm::vec3((float(i) - middle) * 0.7f, 0, 0), 0.1 * double(i), size);
  }
  // The home icon listens for this and counts the waiting rewards again.
  EventManager::Instance().TriggerEvent(EventKeys::RefreshBattlePassRedDot);
}

// --- the golden side ---

void BattlePassMainController::onActive() {
  if (!_activity || !_activity->isOpen()) return TipsController::showBlackTips(EnumTextKey::common_event_over);
  if (!_activity->isPassActive()) BattlePassBuyController::createAndPopup(*_activity, "main");
}

void BattlePassMainController::onBuyOver() {
  takeCloseCallback();                                 // the purchase ends whatever opened this popup
  ActivityManager::Instance().checkActivityExpired();  // what would have begun after it does so without being shown
  Close();
  celebratePurchase();
}

bool BattlePassMainController::showsLocks() const { return _passActiveAnim || !_activity->isPassActive(); }

void BattlePassMainController::showPassActiveAnim() {
  // showsLocks() reads this flag, so it has to be cleared before the cells are drawn again.
  _passActiveAnim = false;
  auto unlock = ResManager::Instance()->LoadScenePrefab("PassActivity", "UnlockAnim");
  const int stage = _activity->getCurStage();
  for (int i = 0; i < int(cellControllerList.size()); ++i) {
    cellControllerList[size_t(i)]->refreshUI();
    Util::popupAnim(cellControllerList[size_t(i)]->passClaimButton);
    // The effect is limited to the cells near the player: at stage 5 it plays on cells 3 to 7.
    if (unlock && std::abs(i - stage) < 3) instantiate(*unlock, &*cellControllerList[size_t(i)]->unlockNode);
  }
  AudioManager::Instance().playEffectSound(AudioNames::PASS_REWARD_UNLOCK);
}

// --- how it works ---

void BattlePassMainController::onClickDes() { BattlePassDesController::createAndPopup({}); }

/// A new player learns what is free, how keys bring rewards, and what the golden side adds.
Routine BattlePassMainController::lessons() {
  constexpr double Back = 0.4;  // they speak of the first step, from which the list has moved on
  if (_activity->getCurStage() > 0) {
    scrollToStage(0, Back);
    co_await quietly(seconds(Back));
  }
  const Ref<BattlePassCellController> first = cellControllerList.front();
  // The number moves on with each lesson. Since entrance() starts them at 10 alone, opening the
  // popup again doesn't repeat them.
  BattlePassActivity::GuideBattlePass = 11;
  co_await teachPass(first->freeRect, {"glimmet_pass_guide_desc1", 90, {0, 2.3f}, {2, 0}, {40, 0}});
  BattlePassActivity::GuideBattlePass = 12;
  co_await teachPass(progressRect, {"glimmet_pass_guide_desc2", 0, {0, -3.8f}, {0, -1.5f}, {0, -40}});
  BattlePassDesController::createAndPopup({});
  // The last lesson points at the list, so it waits until the page that lies over it is gone.
  co_await until([] { return !UIManager::Instance()->ExistsUI<BattlePassDesController>(); });
  BattlePassActivity::GuideBattlePass = 13;
  co_await teachPass(first->passRect, {"glimmet_pass_guide_desc3", -90, {0, 2.3f}, {-2, 0}, {-40, 0}});
  // The lessons end with the offer itself, or with the notice that the event is over if the pass
  // closed meanwhile.
  onActive();
}

void BattlePassDesController::createAndPopup(std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<BattlePassDesController>(
      [&](BattlePassDesController& page) { page.setCloseCallback(std::move(callback)); });
}

void BattlePassDesController::Open() {
  UIPopupBase::Open();
  // For the first second the page can't be closed, and the button that closes it on a tap is added
  // only after that.
  logicCanCloseFlag = false;
  after(this, 1, [this] {  // it has been seen
    logicCanCloseFlag = true;
    addScreenButton(object()).onClick.add([self = Ref(this)] { self->Close(); });
  });
}
