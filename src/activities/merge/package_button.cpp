/*
 * Shows how many things wait in the bag and which is on top, and lets a tap move one onto the
 * board. Init hands over the board and its activity; until then refreshUI and onClick return at
 * once. PlayBubbleAnim and OnBubbleAnimComplete share a flag and a callback, so one start gives at
 * most one call.
 */
#include "activities/merge/package_button.h"

#include "activities/merge/board_popup.h"
#include "assets/locale_manager.h"
#include "foundation/event_params.h"
#include "ui/core/audio_manager.h"
#include "ui/widgets/tips.h"

void MergeOnePackage::created() {
  if (!anim) anim = object().get<Animator>();
  EventManager::Instance().AddListener(EventKeys::MergeRefreshPackgeVisibleEvent, this,
                                       &MergeOnePackage::onRefreshPackage);
}

void MergeOnePackage::Init(MergeMainPopupController& board) {
  _controller = &board;
  _act = &board.activity();
  refreshUI();
}

void MergeOnePackage::refreshUI() {
  // The listener is added in created, so a refresh can come before Init.
  if (!_act) return;
  const int count = int(_act->model->packageList.size()), top = _act->board().GetOneItemIdInPackage();
  const eMergePlayType kind = _act->config().play_type;
  const bool isAlwaysThere = kind == eMergePlayType::Basic || kind == eMergePlayType::Stage;
  object().setActive(count > 0 || isAlwaysThere);
  text_count->setText(std::to_string(count));
  img_item->object().setActive(top != 0);
  if (top != 0) img_item->setSprite(_controller->pictureOf(top));
}

void MergeOnePackage::onClick() {
  if (!_act || _controller->IsScrolling) return;
  if (_act->board().GetOneItemIdInPackage() == 0)
    return Tips2Controller::createAndPopup(LocaleManager::L("merge_tips_find_in_level"), object().position(), true);
  _controller->ResetTouchingThreshold = true;
  // Ends a running bubble first, so its callback runs before the take.
  OnBubbleAnimComplete();
  const int cell = _act->takeFromPackage();
  // A negative cell means nothing was placed, so no event or sound follows.
  if (cell < 0) return Tips2Controller::createAndPopup(LocaleManager::L("merge_tips_board_full"), {}, true);
  MergeCreateNewItemEvent news;
  news.sourceVec = object().position(), news.newBlockList = {cell}, news.from = int(eMergeItemSource::Package);
  EventManager::Instance().TriggerEvent(EventKeys::MergeCreateNewItemEvent, news);
  AudioManager::Instance().playEffectSound(AudioNames::item_gen);
}

void MergeOnePackage::PlayBubbleAnim(std::function<void()> ended) {
  _animCompleteCallback = std::move(ended);
  _isPlayBubbleAnim = true;
  if (anim) return anim->play("play", [this] { OnBubbleAnimComplete(); });
  OnBubbleAnimComplete();
}

void MergeOnePackage::OnBubbleAnimComplete() {
  if (!std::exchange(_isPlayBubbleAnim, false)) return;
  if (anim) anim->play("ready");
  // The callback is cleared before it runs, so it can start a new bubble itself without losing
  // that one's callback.
  if (auto ended = std::exchange(_animCompleteCallback, nullptr)) ended();
}
