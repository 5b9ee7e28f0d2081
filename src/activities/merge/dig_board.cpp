/*
 * Plays the beach variant of the merge board, from the rake on a mound to the chest that opens for
 * the points. A tap on a mound or the use of a pearl changes the event first, through UseOneItem,
 * and only then starts the pictures, so an animation never decides what the player gets. Flying
 * pearls announce their arrival with an event, and the progress bar then catches up with the model
 * at its own pace and opens the chests that became full. The list of all chests reads the same
 * model and changes nothing in it.
 */
#include "activities/merge/dig_board.h"

#include "activities/event_tips.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "engine/store/store.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "profile/owed_reward.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_items.h"

using Type = eMergeItemType;
using Status = eMergeItemStatus;

// --- mounds and pearls ---

void MergeOneItemSubDig::created() {
  EventManager::Instance().AddListener(EventKeys::MergeDigItemTip, this, &MergeOneItemSubDig::OnMergeDigItemTip);
  EventManager::Instance().AddListener(EventKeys::MergeDigItemDigUsedUp, this,
                                       &MergeOneItemSubDig::OnMergeDigItemDigUsedUp);
}

// Removes what this class has added, the tip and the marks, before the base resets its own part.
// Without this, a view that is used again would begin with the marks of the item before.
void MergeOneItemSubDig::resetData() {
  showTip(false);
  img_progresses_node->setActive(false);
  MergeOneItem::resetData();
}

void MergeOneItemSubDig::refreshUI() {
  MergeOneItem::refreshUI();
  refreshMarks();
}

/// Once it was touched, a mound shows how often it can still be raked.
void MergeOneItemSubDig::refreshMarks() {
  // The length of the reward list is the full number of digs, so nothing else has to store it.
  // Items that are not mounds count as 0 and never get marks.
  const int digs = isMound() ? int(activity().config().itemData(_vo->itemId).rewards_list.size()) : 0;
  const bool hasBegun = isMound() && _vo->status == Status::Free && _vo->remainingDigs < digs;
  img_progresses_node->setActive(hasBegun);
  if (!hasBegun) return;
  const auto atlas = activity().getActivityAtlas();
  img_progress_bottom->setSprite(atlas->find(format("dig_item_botom{0}", digs)));
  // Marks are looked up by number until one is missing. For a mound of 3 digs with 2 left, mark0
  // and mark1 get the pictures dig_item_botom3_1 and dig_item_botom3_2, and mark2 is hidden.
  for (int mark = 0; Object* place = img_progresses_node->find(format("mark{0}", mark)); ++mark) {
    place->setActive(mark < _vo->remainingDigs);
    if (mark < _vo->remainingDigs)
      place->get<Image>()->setSprite(atlas->find(format("dig_item_botom{0}_{1}", digs, mark + 1)));
  }
}

// A mound skips the selection that other items go through: any selection is taken off and the tap
// digs at once. The guide comes in here too, through guideDrop.
void MergeOneItemSubDig::HandleClickLogic() {
  if (!isMound()) return MergeOneItem::HandleClickLogic();
  Select(false);
  Use();
}

void MergeOneItemSubDig::Use() {
  if (isMound()) return dig();
  if (_vo->type == Type::Point) return collectPoints();
  MergeOneItem::Use();
}

namespace {

// Shared by the mound's leaving and the sound that goes with it, so that both happen at the same
// moment.
constexpr double UntilTheSandFlies = 0.25;

/// The rake comes down, the sand flies, and what was buried is on its way.
Routine playRake(Ref<MergeMainPopupController> board, Ref<Object> rake, std::shared_ptr<const Template> sand) {
  // The parameters are taken by value on purpose: a coroutine keeps its own copies while it waits,
  // whereas references could dangle.
  board->setRaking(true);
  // Waits for the event inside the rake's clip, not for a fixed time, so sound and sand stay with
  // the stroke if the clip changes.
  co_await rake->get<Animator>()->event("PlayDigSound");
  AudioManager::Instance().playEffectSound(AudioNames::merge_dig);
  EffectManager::Instance()->showParticleEffect(sand, &board->object(), rake->position(), 1.5f, true);
  co_await seconds(0.3);
  AudioManager::Instance().playEffectSound(AudioNames::item_gen);
  // The board is free again before the rake is gone; the rake stays for another 0.5 seconds to
  // finish its movement.
  board->setRaking(false);
  co_await seconds(0.5);
  destroy(rake);
}

}  // namespace

void MergeOneItemSubDig::dig() {
  // One dig at a time: a tap is dropped while a rake plays, and also while finds of an earlier dig
  // are still on their way to their cells.
  if (_controller->isPlayRakeAnim || _controller->NewItemCountFromDig() > 0) return;
  showTip(false);
  // Read before the item is used, so that nothing UseOneItem sets off can change where the rake
  // appears.
  const glm::vec3 place = object().position();
  if (!activity().UseOneItem(index())) return;
  Object& rake = instantiate(*rakeAnimPrefab, &_controller->air());
  rake.setPosition(place);
  // Runs on the board and not on this item: a mound raked for the last time leaves after 0.25
  // seconds, while the rake needs longer.
  run(_controller, playRake(_controller, &rake, effectPrefab));
  // Digs are left, so the mound stays and only its marks change.
  if (!_vo->isUsed) return refreshUI();
  leaveAfter(UntilTheSandFlies);
  after(_controller, UntilTheSandFlies,
        [] { AudioManager::Instance().playEffectSound(AudioNames::merge_grass_disappear); });
}

void MergeOneItemSubDig::collectPoints() {
  constexpr int SmallestOfTheLine = 5001;
  // The first reward of a pearl is its number of points. It must exist, as at() throws on an empty
  // list.
  const int points = activity().config().itemData(_vo->itemId).rewards.at(0);
  const glm::vec3 place = object().position();
  if (!activity().UseOneItem(index())) return;
  AudioManager::Instance().playEffectSound(AudioNames::merge_score_collect);
  EffectManager::Instance()->showParticleEffect(effectBoomPrefab, &_controller->object(), place, 1, true);
  Object& fireworks = instantiate(*fireworksFlyAnimPrefab, &_controller->air());
  fireworks.setPosition(place);
  // The bar is looked up each time; on a board without one the pictures fly back to where the
  // pearl was.
  auto* bar = _controller->object().getBelow<DigProgress>();
  fireworks.get<FireworksFlyAnim>()->Init(bar ? bar->Level->position() : place,
                                          _controller->pictureOf(SmallestOfTheLine), points);
  // Comes last, because the lines above still need this view's templates and its controller.
  releaseToBoard();
}

void MergeOneItemSubDig::OnMergeDigItemTip(const CommonIntParam& show) {
  showTip(show.param == 1 && isMound() && !_vo->isUsed && _vo->status == Status::Free);
}

void MergeOneItemSubDig::showTip(bool show) {
  // The tip object itself is the state. Asking for what is already so changes nothing, so a
  // repeated event does not restart the animation.
  if (show == bool(_tip)) return;
  destroy(_tip);
  _tip = show ? &instantiate(*digAnim, &object()) : nullptr;
}

/// What lay beside the last sand of a mound thaws a moment later.
void MergeOneItemSubDig::OnMergeDigItemDigUsedUp() {
  // The delay is longer than the 0.25 seconds after which a mound leaves. In that time this view
  // may have lost its item or had it used up, so the item is checked again and not remembered.
  after(this, 0.4, [this] {
    if (_vo && !_vo->isUsed && hasStatusChange()) refreshUI();
  });
}

void FireworksFlyAnim::Init(glm::vec3 target, const std::shared_ptr<const Sprite>& picture, int points) {
  // Piece i lands after 0.2 + 0.2 + 0.37 + 0.1 * i seconds: the first at 0.77, the third at 0.97.
  // Since the times grow with the index, the piece with the highest index is also the last to
  // land, which land() relies on.
  constexpr double Burst = 0.2, Pause = 0.2, First = 0.37, Later = 0.1;
  constexpr float Nearest = 0.6f, Farthest = 1.2f, FanStart = 210, FanEnd = 330, Jitter = 0.2f;
  std::vector<Ref<Object>> flying;
  while (Object* one = object().find(format("firework{0}", flying.size()))) flying.push_back(one);
  const std::vector<glm::vec3> fan = GameUtil::GetBurstCoordinates(int(flying.size()), object().position(), Nearest,
                                                                   Farthest, FanStart, FanEnd, Jitter);
  for (size_t i = 0; i < flying.size(); ++i) {
    flying[i]->get<Image>()->setSprite(picture);
    sequence(this)
        .append(move(flying[i], fan[i], Burst))
        .wait(Pause)
        .append(move(flying[i], target, First + Later * double(i)).ease(sineIn))
        .onComplete([this, i, isLast = i + 1 == flying.size()] { land(i, isLast); });
  }
  // The number is gone after 0.92 seconds. It belongs to the object that the last piece destroys,
  // so it is seen in full from three pieces on.
  Ref<Object> words = &point_txt->object();
  point_txt->setText(format("+{0}", points));
  words->setLocalScale(0);
  sequence(this)
      .wait(0.2)
      .append(scale(words, 1, 0.3).ease(backOut))
      .append(moveLocalY(words, 40, 0.3).relative())
      .append(scale(words, 0, 0.12));
}

void FireworksFlyAnim::land(size_t index, bool isLast) {
  Ref<Object> one = object().find(format("firework{0}", index));
  one->setActive(false);
  EffectManager::Instance()->showParticleEffect(
      ResManager::Instance()->LoadScenePrefab("MergeBeach", "EffectPointArrive"), UIManager::Instance()->_tipsNode,
      one->position(), 1, true);
  // Only the first piece reports, so each flight wakes the bar once and as early as possible.
  if (index == 0) {
    AudioManager::Instance().playEffectSound(AudioNames::merge_score_fly);
    EventManager::Instance().TriggerEvent(EventKeys::MergeDigAddPoints);
  }
  // The last landing ends the whole flight, with the label and the hidden pieces.
  if (isLast) destroy(&object());
}

// --- the bar ---

void DigProgress::created() {
  EventManager::Instance().AddListener(EventKeys::MergeDigAddPoints, this, &DigProgress::OnAddPoint);
}

// Levels count from 1 and the list from 0, so level 1 reads entry 0. A level beyond the list
// throws.
int DigProgress::scoreOf(int level) const { return _act->config().mergeCollectDatas.at(size_t(level - 1)).score; }

void DigProgress::start() {
  _act = MergeActivity::getActivity();
  if (!_act) return;
  // Takes over the model's state without a movement, so the catching up that follows has nothing
  // to fill and goes straight to unpaid chests.
  show(_act->model->curLevel, _act->model->curLevelCollectedPoints);
  OnAddPoint();  // a chest may be waiting since the last time
}

void DigProgress::show(int level, int points) {
  const bool isDone = points >= scoreOf(level);  // else they would count for the next
  _level = level, _point = points;
  txtLevel->setText(std::to_string(level));
  txtPoint->setText(isDone ? LocaleManager::L("merge_collect_level_max") : format("{0}/{1}", points, scoreOf(level)));
  // With 12 of 40 points the bar is filled to 0.3. The conversion to float is needed, as whole
  // numbers would divide to 0.
  imgProgressFill->setFill(isDone ? 1 : float(points) / float(scoreOf(level)));
  giftBox->setActive(!isDone);
}

void DigProgress::OnAddPoint() {
  // Only one filling runs at a time, as two would both move the same bar. Points that arrive
  // during a filling need no second one: the loop compares with the model on every turn.
  if (_act && !_filling.isRunning()) _filling = run(this, catchUp());
}

/// Fills the bar until it shows what the event knows, chest by chest, whatever arrives meanwhile.
Routine DigProgress::catchUp() {
  constexpr double SecondsABar = 2;
  const MergeActivityModel& model = *_act->model;
  while (_level < model.curLevel || _point < model.curLevelCollectedPoints) {
    // While the model is levels ahead, the goal is a full bar, otherwise the points collected so
    // far. Shown 30 of 40 on level 2, with the model at level 3 and 5 points: the bar fills to 40
    // in 0.5 seconds, the chest is paid, level 3 starts at 0 and then fills to 5.
    const int score = scoreOf(_level), goal = _level < model.curLevel ? score : model.curLevelCollectedPoints;
    const double time = SecondsABar * double(goal - _point) / double(score);
    fill(imgProgressFill, float(goal) / float(score), time);
    co_await tweenValue(_point, goal, time, [this, score](double points) {
      txtPoint->setText(format("{0}/{1}", int(points), score));
    }).owner(this);
    _point = goal;
    if (goal < score) continue;  // more may have arrived
    // One chest holds what all that are full give; only the last of them stays full.
    const int reached = model.curLevel, points = model.curLevelCollectedPoints;
    // The level and points above were copied before this wait. Whatever arrives while the chest is
    // open remains a difference to the model, and the next turn fills it.
    co_await payChests();
    // A level that is not full starts at 0 so that its points are seen coming in. A full last
    // level must keep its points: from 0 the loop would fill it again and again.
    show(reached, points < scoreOf(reached) ? 0 : points);
  }
  co_await payChests();
  show(model.curLevel, model.curLevelCollectedPoints);
}

Routine DigProgress::payChests() {
  std::vector<Item> gifts = _act->takeLevelGifts();
  if (gifts.empty()) co_return;
  auto owed = std::make_shared<OwedReward>(GameUtil::mergeItems(gifts), "merge_collect");
  co_await seconds(0.4);
  // Shared between this routine and the popup's callback, so the flag exists as long as either of
  // them does.
  auto closed = std::make_shared<bool>(false);
  giftBox->setActive(false);
  // The exchange hands the reward over and leaves this routine without a share in it, so during
  // the wait only the popup's side holds it.
  MergeBoxPopupController::CreateAndPopup(giftBox->position(), std::exchange(owed, nullptr),
                                          [closed] { *closed = true; });
  co_await until([closed] { return *closed; });
  // The caller calls show() afterwards, which hides the box again if the last level is full.
  giftBox->setActive(true);
}

void DigProgress::OnClickRewardInfo() { CollectionMainPopupController::createAndPop(); }

void DigProgress::OnClickGiftBox() {
  // Uses the level that is shown, which may be behind the model's while the bar fills, so the tip
  // fits what the player sees.
  const auto& rewards = _act->config().mergeCollectDatas.at(size_t(_level - 1)).rewards;
  BattlePassRewardTipController::createAndPopup(rewards, giftBox->position());
}

// --- rakes ---

void DigRakes::created() {
  EventManager::Instance().AddListener(EventKeys::MergeDigChangeRakeAmount, this, &DigRakes::OnRakeAmountChanged);
}
void DigRakes::RefreshUI() {
  if (auto event = MergeActivity::getActivity()) rakeAmountTxt->setText(format("x{0}", event->model->rakeAmount));
}

int MergeDigEntrence::countMark() const { return merge()->model->rakeAmount; }

// --- the chests ---

void CollectionRewardTab::Init(const std::vector<Item>& rewards, MyRewardTapStatus status) {
  constexpr float Distance = 150, Size = 0.84f;
  bg3->setActive(status == MyRewardTapStatus::collected);
  complete->setActive(status == MyRewardTapStatus::collected);
  bg2->setActive(status == MyRewardTapStatus::collecting);
  bg1->setActive(status == MyRewardTapStatus::Uncollected);
  // A collected chest shows only its mark, without icons.
  if (status == MyRewardTapStatus::collected) return;
  for (size_t i = 0; i < rewards.size(); ++i) {
    auto icon = RewardItemController::createRewardItem(*rewardItemNode, rewards[i]);
    icon->object().setLocalScale(Size);
    // Centres the row: two rewards stand at -75 and 75, three at -150, 0 and 150.
    icon->object().setLocalPosition({Distance * (float(i) - float(rewards.size() - 1) / 2), 0, 0});
  }
}

void CollectionMainPopupController::createAndPop() {
  UIPathHelper::setUIPath("CollectionMainPopupController", "UI/MergeBeach/CollectionMainPopup");
  UIManager::Instance()->OpenPopup<CollectionMainPopupController>();
}

void CollectionMainPopupController::Open() {
  constexpr float Interval = 150, Edge = 80;
  UIPopupBase::Open();
  Ref<MergeActivity> event = MergeActivity::getActivity();
  if (!event) return delayClose();
  const MergeActivityModel& model = *event->model;
  // Must not be empty: the fill divides by its size, and the banner reads its last entry.
  const auto& levels = event->config().mergeCollectDatas;
  const float height = Interval * float(levels.size());
  scroll->content()->setHeight(height + Edge);
  progressBG->setHeight(height);
  // The number of full chests: one less than the current level, or all of them once the last is
  // full.
  const int reached = model.isMaxLevel ? int(levels.size()) : model.curLevel - 1;
  progressFillImg->object().setHeight(height - 10);
  // Stars stand in the middle of their rows, hence the half. With 2 of 10 chests full the fill is
  // 0.25, which reaches about the star of the third.
  progressFillImg->setFill((float(reached) + 0.5f) / float(levels.size()));
  for (int i = 0; i < int(levels.size()); ++i) {
    using Status = CollectionRewardTab::MyRewardTapStatus;
    const glm::vec3 place{0, -Interval * (float(i) + 0.5f), 0};
    Object& star = instantiate(*levelPrefab, &*levelNode);
    star.setLocalPosition(place);
    star.find("txtLevel")->get<Label>()->setText(std::to_string(i + 1));
    Object& row = instantiate(*rewardTabPrefab, &*rewardTabNode);
    row.setLocalPosition(place);
    row.get<CollectionRewardTab>()->Init(levels[size_t(i)].rewards, i < reached    ? Status::collected
                                                                    : i == reached ? Status::collecting
                                                                                   : Status::Uncollected);
  }
  txtBottomLevel->setText(std::to_string(levels.size()));
  const std::vector<Item>& last = levels.back().rewards;
  for (size_t i = 0; i < last.size(); ++i) {
    auto icon = RewardItemController::createRewardItem(*bottomRewardNode, last[i]);
    icon->object().setLocalPosition({130 * (float(i) - float(last.size() - 1) / 2), 0, 0});
  }
  const float room = scroll->room();
  // Position 1 is the top and 0 the end. One and a half finished rows stay above the current one:
  // with 5 chests full and 800 of room, 525 / 800 gives about 0.34. Without room there is nothing
  // to scroll, and the division is avoided.
  scroll->setPosition(room <= 0 ? 1 : 1 - std::clamp((float(reached) - 1.5f) * Interval / room, 0.0f, 1.0f));
  scroll->onChanged.add([self = Ref(this)] {
    if (self) self->showBanner();
  });
  // The listener was added after the position was set, so the banner needs this first call.
  showBanner();
}

void MergeBoxPopupController::CreateAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed,
                                             std::function<void()> closed) {
  // The closed callback has to run in the end, because payChests() waits for it before the bar
  // goes on.
  UIPathHelper::setUIPath("MergeBoxPopupController", "UI/MergeBeach/RewardPopup");
  openChest<MergeBoxPopupController>(
      {.from = from, .owed = std::move(owed), .closed = std::move(closed), .opensByItself = true});
}
