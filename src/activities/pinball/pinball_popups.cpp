/*
 * Opens the smaller windows around the board: the rules, the ball offer, the last chest and the
 * bubble about the next reward. Static functions take what a window needs and pass it on as it
 * opens, and a window that has nothing to open for runs its callback at once, so the caller's
 * chain goes on. The offer builds its goods once in `start`, while its prices are written again
 * whenever the store reports an update. A purchase or the end of the event closes it.
 */
#include "activities/pinball/pinball_popups.h"

#include "activities/activity_entrance.h"
#include "activities/pinball/pinball_turn.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/util.h"
#include "shop/store_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_items.h"
#include "ui/widgets/rules_popup.h"
#include "ui/widgets/time_left.h"

void PinballInfoPopupController::CreateAndPopup() {
  // The numbers come from the config, so the rules name the same points and first goal that the
  // board uses. Without an activity the list stays empty.
  RulesPopup::Texts numbers;
  if (const PinballActivity* activity = PinballActivity::getActivity()) {
    const PinballActivityModel& model = *activity->model;
    const std::string hit = std::to_string(PinballTurn(1, model.Config->score_levels).points(1));
    numbers = {{"tip5/scene/lily1/text", hit},
               {"tip5/scene/lily2/text", hit},
               {"tip5/scene/gain", "+" + hit},
               {"tip7/scene/text", std::to_string(model.getScoreRangeRight(0))}};
  }
  RulesPopup::createAndPopup("UI/ActivityPinball/PinballInfoPopup", std::move(numbers));
}

// --- the offer ---

void PinballOfferPopup::createAndPopup(std::function<void()> checkNextAction) {
  // The window already open keeps its own callback, so this caller's runs now instead of waiting
  // for a close.
  if (UIManager::Instance()->ExistsUI<PinballOfferPopup>()) {  // home offers them, and so does a board that is left
    if (checkNextAction) checkNextAction();
    return;
  }
  // The lambda holds the callback by reference and moves it out, so it must run before this
  // function returns, and only once.
  UIManager::Instance()->OpenPopup<PinballOfferPopup>(
      [&](PinballOfferPopup& popup) { popup.setCloseCallback(std::move(checkNextAction)); });
}

void PinballOfferPopup::created() {
  text_buyall = object().findDeep("btn_buyall")->find("text")->get<Label>();
  _activity = PinballActivity::getActivity();
  EventManager::Instance().AddListener(EventKeys::OnPurchaseSuccess, this, &PinballOfferPopup::onPurchaseSuccess);
  EventManager::Instance().AddListener(EventKeys::OnStoreUpdate, this, &PinballOfferPopup::showPrices);
}

// Without an activity there is nothing to sell: `start` leaves the window unfilled and it closes
// again.
void PinballOfferPopup::Open() {
  UIPopupBase::Open();
  if (!_activity) delayClose();
}

void PinballOfferPopup::start() {
  if (!_activity) return;
  showLeftTime(*this, text_time, _activity);
  // Checked every second, so the offer does not outlast the event while it stays open.
  every(this, 1, [this] {
    if (!_activity || _activity->isTimeOut() || _activity->isFinished()) closeWithEvent(*this);
  });
  refreshOffers();
}

// `showGoods` creates new icons on every call, so a second run would lay another set over the
// first. That is why a store update leads to `showPrices` alone.
void PinballOfferPopup::refreshOffers() {
  const auto& offers = _activity->model->Config->offer_data;
  for (size_t i = 0; i < 3 && i < offers.size(); ++i) {
    if (const TableStoreItem* product = offers[i].data())
      showGoods(*object().findDeep(format("reward{0}", i + 1)), product->items);
  }
  showPrices();
  // The fourth entry is the pack of all three. Without it the discount badge stays as the prefab
  // has it.
  const TableStoreItem* all = offers.size() > 3 ? offers[3].data() : nullptr;
  if (!all) return;
  node_discount->setActive(!all->discountLabel.empty());
  text_discount->setText(all->discountLabel);
}

void PinballOfferPopup::showPrices() {
  if (!_activity) return;
  const auto& offers = _activity->model->Config->offer_data;
  for (size_t i = 0; i < 3 && i < offers.size(); ++i) {
    // Offers count from 0 and the buttons from 1: `btn_buy1` shows the price of `offers[0]`.
    GameUtil::refreshLocalizedPrice(*object().findDeep(format("btn_buy{0}", i + 1))->find("text")->get<Label>(),
                                    offers[i].data());
  }
  if (offers.size() > 3)
    text_buyall->setText(LocaleManager::LFormat(EnumTextKey::pick_one_buy_all, GameUtil::getPrice(offers[3].data())));
}

/// One below the other, smaller the more there are; their counts are equally large in all packs.
void PinballOfferPopup::showGoods(Object& tray, const std::vector<Item>& goods) {
  constexpr float Step = 112, IconSize = 0.54f, Margin = 18;
  const auto count = float(goods.size());
  // Three goods in a tray 300 high get (300 - 36) / 3 = 88 each, so their icons shrink to 88/112
  // of the usual size. A roomier tray does not spread them beyond 112.
  const float step = std::min(Step, (tray.size().y - 2 * Margin) / count);
  for (size_t i = 0; i < goods.size(); ++i) {
    auto icon = RewardItemController::createRewardItem(tray, goods[i], "_big");
    if (!icon) continue;
    const bool isCoins = goods[i].itemType == ItemType::Coin;
    if (isCoins) icon->rewardLabel->setText(Util::toThreeParts(goods[i].itemCount));
    icon->rewardLabel->object().setLocalPosition({isCoins ? 0 : 53.7f, -56.7f, 0});
    // Undoes the shrinking of the icon around it: 112/88 times 0.54 * 88/112 is 0.54 again,
    // whatever the step.
    icon->rewardLabel->object().setLocalScale(Step / step);
    // Centred on the tray, first one on top: three goods with a step of 88 lie at 88, 0 and -88.
    icon->object().setLocalPosition({0, ((count - 1) / 2 - float(i)) * step, 0});
    icon->object().setLocalScale(IconSize * step / Step);
  }
}

// Only starts the purchase; `onPurchaseSuccess` closes the window. A press while it closes, or for
// a pack the config does not have, does nothing.
void PinballOfferPopup::buy(size_t offer) {
  if (!_activity || isClosing()) return;
  const auto& offers = _activity->model->Config->offer_data;
  if (offer < offers.size()) StoreManager::Instance().buyProduct(offers[offer].productId);
}

// --- the chest ---

void PinballBoxPopupController::CreateAndPopup(glm::vec3 pos, const std::vector<Item>& items,
                                               std::function<void()> callback) {
  // An empty chest is not shown, but whatever waits for its closing still runs.
  if (items.empty()) return callback ? callback() : void();
  openChest<PinballBoxPopupController>({.from = pos, .owed = nullptr, .closed = std::move(callback), .shown = items});
}

// --- what comes next ---

void PinballRewardTipsController::createAndPopup(const std::vector<Item>& items, glm::vec3 pos, int num,
                                                 float offsetX) {
  UIManager::Instance()->OpenTips<PinballRewardTipsController>([&](PinballRewardTipsController& tip) {
    tip._items = items, tip._num = num;
    tip.fromPos = pos + glm::vec3(offsetX, 0, 0);
  });
}

void PinballRewardTipsController::Open() {
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  const bool isSingle = _items.size() == 1;
  node_type1->setActive(!isSingle);
  node_type2->setActive(isSingle);
  const Ref<Object> frame = isSingle ? node_type2 : node_type1;
  frame->find("Text")->get<Label>()->setText(LocaleManager::LFormat(EnumTextKey::pinball_tips_collect, _num));
  const auto count = float(_items.size());
  // Up to three items keep the full step of 112; four get 340 / 4 = 85 and lie at -127.5, -42.5,
  // 42.5 and 127.5.
  const float size = count < 3 ? 1.1f : 0.9f, step = std::min(112.0f, 340 / count);
  for (size_t i = 0; i < _items.size(); ++i) {
    auto item = RewardItemController::createRewardItem(*rewardNode, _items[i]);
    if (!item) continue;
    item->object().setLocalPosition({(float(i) - (count - 1) / 2) * step, 0, 0});
    item->object().setLocalScale(size);
  }
  // Has to come before `keepOnScreen`, which measures from this place how far the frame sticks
  // out.
  object().setPosition(fromPos);
  keepOnScreen(*frame);
}

/// The bubble moves inwards, and its tip stays where it points.
void PinballRewardTipsController::keepOnScreen(Object& frame) {
  constexpr float Margin = 12;
  // `room` is how far from the middle the frame may lie. On a canvas 720 wide, a frame of 400 has
  // 148; at 200 it moves by -52. The frame must leave at least both margins free, or the bounds of
  // the clamp would cross.
  const float place = object().localPosition().x, room = (Canvas::Width - frame.size().x) / 2 - Margin;
  const float inwards = std::clamp(place, -room, room) - place;
  rootNode->setAnchoredPosition(rootNode->anchoredPosition() + glm::vec2(inwards, 0));
  Object& arrow = *frame.find("arrow");
  // The arrow travels with the root, so the same shift is taken back from it.
  arrow.setAnchoredPosition(arrow.anchoredPosition() - glm::vec2(inwards, 0));
}
