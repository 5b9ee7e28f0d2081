/*
 * Runs one tier's box in the tower: draws it by its status in the model, opens it on a tap and
 * flies its rewards out; a free function opens all waiting boxes together. setIndex has to come
 * first, since it fills the activity, the controller and the tier data that the other methods
 * read. A single claim passes its OwedReward along with the animation, and an item is given when
 * its icon has finished. Both ways of claiming raise ActivityValueChanged for the home icon.
 */
#include "activities/win_streak/win_streak_cell.h"

#include "activities/event_tips.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "foundation/event_params.h"
#include "foundation/util.h"
#include "ui/core/audio_manager.h"
#include "ui/widgets/common_reward_controller.h"

namespace {

/// The icon on the home screen counts boxes.
void tellIcon(int activityId) {
  ActivityParam changed;
  changed.activityId = activityId;
  EventManager::Instance().TriggerEvent(EventKeys::ActivityValueChanged, changed);
}

}  // namespace

std::shared_ptr<const Sprite> streakSprite(const std::string& name) {
  auto atlas = ResManager::Instance()->loadCommonAtlas("winstreak_atlas");
  return atlas ? atlas->find(name) : nullptr;
}

void claimAllWinStreakBoxes(WinStreakActivity& activity, const std::string& reason, std::function<void()> closed,
                            const Ref<UIPopupBase>& page) {
  const int id = activity.getActivityId();
  const WinStreakActivity::Claim claim = activity.claimAllReward();
  // Keeps the id by value and not the activity, since the reward popup may run this long after the
  // call has returned.
  auto end = [id, closed = std::move(closed)] {
    if (closed) closed();
    tellIcon(id);
  };
  // The callback has to run even when there is nothing to hand over, because the tower closes
  // itself through it.
  if (claim.items.empty()) return end();
  const std::vector<Item> items = GameUtil::mergeItems(claim.items);  // one by one they would fill the screen
  CommonRewardController::createAndPopup(activity.owe(items, reason, claim.winsText()), end,
                                         {.title = LocaleManager::L(EnumTextKey::claim_all), .page = page});
}

void WinStreakOneCellController::setIndex(int index, WinStreakMainPopupController& controller) {
  _controller = &controller;
  _act = WinStreakActivity::getActivity();
  // The tier's entry is copied into the cell, so later reads don't go back to the config list.
  _rewardData = _act->model->Config->rewardList.at(size_t(index));
  img_level_bg->object().find("text_level")->get<Label>()->setText(std::to_string(_rewardData.wins));
  refreshClaimStatus();
}

int WinStreakOneCellController::status() const {
  // Without an activity or model the box counts as Claimed: it is hidden and a tap on the claim
  // button does nothing.
  return _act && _act->model ? _act->model->rewardStatusDic.Item(_rewardData.wins) : WinStreakActivityModel::Claimed;
}

void WinStreakOneCellController::showBox(const char* mood) {
  // For example, box_ref 2 with the mood "_ready" asks for winstreak_box_2_ready.
  img_box->setSprite(streakSprite(format("winstreak_box_{0}{1}", _rewardData.box_ref, mood)));
  img_box->setNativeSize();
}

void WinStreakOneCellController::refreshClaimStatus() {
  const int now = status();
  // A locked box shows its plain picture, a claimable one adds the button and the glow, and a
  // claimed one is hidden.
  const bool waits = now == WinStreakActivityModel::Claimable;
  btn_claim->setActive(waits);
  glow->setActive(waits);
  img_box->object().setActive(now != WinStreakActivityModel::Claimed);
  showBox(waits ? "_ready" : "");
}

/// The tower ends here.
void WinStreakOneCellController::showTopNode() {
  node_top->setActive(true);
  shaft->setActive(false);
}

void WinStreakOneCellController::onClickBox() {
  if (!_opening) BattlePassRewardTipController::createAndPopup(_rewardData.rewards, animNode->position(), true);
}

void WinStreakOneCellController::onClickClaim() {
  // Nothing sets _opening back, so a cell plays its opening once; the status is checked as well.
  if (_opening || !_act || status() != WinStreakActivityModel::Claimable) return;
  // Once the time is up, boxes aren't opened singly: the popup claims them together and then
  // closes.
  if (_act->isTimeOut()) return _controller->onClickClaimAll();
  _opening = true;
  run(this, open());
}

Routine WinStreakOneCellController::open() {
  // Both calls come before the first wait, so the claim doesn't depend on the animation being
  // played to its end.
  _act->getReward(_rewardData.wins);
  std::shared_ptr<OwedReward> owed = _act->owe(_rewardData.rewards, "jetpack_rise", std::to_string(_rewardData.wins));
  _controller->cheer();
  AudioManager::Instance().playEffectSound(AudioNames::OpenBox);
  Util::closeAnim(btn_claim, [button = btn_claim] { button->setActive(false); });
  co_await seconds(0.2);
  showBox("_open");
  scale(&img_box->object(), 1.2f, 0.4).from(glm::vec3(1.45f)).ease(backOut);
  showRewardAnim(owed);
  tellIcon(_act->getActivityId());
  // The box starts to shrink 1.4 s after the icons set off and is gone at 1.65 s, while the first
  // icon runs until 1.9 s.
  co_await seconds(1.4);
  glow->setActive(false);
  co_await scale(&img_box->object(), 0, 0.25).ease(quadIn);
  refreshClaimStatus();
}

void WinStreakOneCellController::showRewardAnim(const std::shared_ptr<OwedReward>& owed) {
  static const std::vector<float> Places[] = {{0}, {-70, 70}, {-120, 0, 120}, {-180, -60, 60, 180}};
  const std::vector<Item>& items = owed->items();
  if (items.empty()) return;
  // The row is picked by the number of items: three use -120, 0 and 120. Both indexes are capped,
  // so a fifth item shares x = 180 with the fourth. The check for an empty list above keeps size()
  // - 1 from wrapping round.
  const std::vector<float>& places = Places[std::min(items.size(), std::size(Places)) - 1];
  for (size_t i = 0; i < items.size(); ++i) {
    auto reward = RewardItemController::createRewardItem(*animNode, items[i], "_big", true);
    if (!reward) continue;
    const Ref<Object> icon = &reward->object();
    icon->setLocalPosition({0, 0, 0});
    icon->setLocalScale(0);
    const float x = places[std::min(i, places.size() - 1)];
    // Icons leave 0.03 s apart, fly 0.4 s along a curve, hold, then swell and vanish.
    sequence(this)
        .wait(0.03 * double(i))
        .append(scale(icon, 0.55f, 0.4).ease(linear))
        .join(moveAlong(icon, {x, 100, 0}, {x / 2, 150, 0}, {x / 2, 150, 0}, 0.4, true).ease(linear))
        .append(scale(icon, 0.5f, 0.1))
        .wait(0.85)
        .append(scale(icon, 0.575f, 0.45))
        .append(scale(icon, 0, 0.1))
        .call([owed, i, icon] {
          // Each callback holds a share of owed, which keeps it alive until the last icon is done.
          owed->give(i);
          destroy(icon);
        });
  }
}
