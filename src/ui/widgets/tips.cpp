/*
 * Shows short-lived screens: rising lines, bubbles at a point, quest progress and the cover around
 * ads. The static functions open a screen through UIManager with a callback that stores its
 * content in fields, and Open() then builds the view from them. Lines and text bubbles replace the
 * one of their class that is open, quest tips wait in a queue, and the loading cover ignores a
 * second call. Positions are in world units and sizes in canvas units, so the code converts
 * between them wherever the two meet.
 */
#include "ui/widgets/tips.h"

#include "assets/locale_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fade.h"
#include "engine/lifetime/world_value.h"
#include "engine/time/timers.h"
#include "foundation/network_util.h"
#include "foundation/view_extension_methods.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_items.h"

// --- rising lines ---

void TipsController::showBlackTips(const std::string& content, glm::vec3 position) {
  UIManager::Instance()->CloseUI<TipsController>();
  createAndPopup(NetworkUtil::isNetworkConnected() ? content : LocaleManager::L(EnumTextKey::common_no_internet),
                 position);
}
void TipsController::showBlackTips(EnumTextKey content, glm::vec3 position) {
  showBlackTips(LocaleManager::L(content), position);
}

void TipsController::createAndPopup(const std::string& content, glm::vec3 position) {
  UIManager::Instance()->OpenTips<TipsController>([&](TipsController& tip) {
    tip._content = content;
    tip._pos = position;
  });
}

void TipsController::Open() {
  UITipsBase::Open();
  rise(true);
}

/// From a place near the screen's top it starts lower: it has to be read until it fades.
void TipsController::rise(bool floats) {
  constexpr float Rises = 244, Counters = 160;
  // A line that floats starts at least 160 + 244 = 404 canvas units below the top, so that after
  // its rise it is still 160 below. One that stays needs just the 160.
  const float highest =
      UIManager::Instance()->getScreenTopPos() - (Counters + (floats ? Rises : 0)) * Canvas::worldScale();
  contentLabel->setText(_content);
  object().setPosition({0, std::min(_pos.y + 1, highest), 0});
  object().setLocalScale(0);
  Sequence show = sequence(this).append(scale(&object(), 1, 0.13));
  if (floats) show.append(moveLocalY(&object(), Rises, 0.9).relative().additive());
  // A floating line begins to fade after 0.13 + 0.9 + 0.5 = 1.53 seconds, one that stays after
  // 0.63. Closing follows 0.3 later.
  show.wait(0.5).append(fadeGroup(object().get<CanvasGroup>(), 0, 0.3)).onComplete([self = Ref(this)] {
    if (self) self->Close();
  });
}

void Tips2Controller::createAndPopup(const std::string& content, glm::vec3 position, bool isFloat) {
  UIManager::Instance()->CloseUI<Tips2Controller>();
  UIManager::Instance()->OpenTips<Tips2Controller>([&](Tips2Controller& tip) {
    tip._content = content;
    tip._pos = position;
    tip._isFloat = isFloat;
  });
}

void Tips2Controller::Open() {
  UITipsBase::Open();
  rise(_isFloat);
}

// --- bubbles ---

namespace {

constexpr float EdgeGap = 12;  // canvas units that a bubble keeps from the screen's edges

/// Shifts a bubble that would reach beyond the screen; its point stays where it is.
void keepOnScreen(Object& bubble, float worldX) {
  // A world unit is 100 canvas units here. On a canvas 768 wide, a bubble of 500 has room 134 - 12
  // = 122, so a point at 200 shifts it by 122 - 200 = -78. The lower limit of zero keeps the
  // bounds of clamp in order and centres a bubble that is too wide.
  float at = 100 * worldX, room = std::max(0.0f, (Canvas::Width - bubble.size().x) / 2 - EdgeGap);
  ViewExtensionMethods::SetLocalPositionX(bubble, std::clamp(at, -room, room) - at);
}

}  // namespace

BubblePlace placeBubble(glm::vec3 point, float height, bool ratherAbove) {
  const float unit = Canvas::worldScale(), above = point.y + 100 * unit, below = point.y - 50 * unit;
  const float top = UIManager::Instance()->getScreenTopPos(), bottom = UIManager::Instance()->getScreenBottomPos();
  // Only the preferred side is tested, and the other is taken when it does not fit. With a unit of
  // 0.01, a point at -5, a height of 200 and the bottom at -7, the bubble would reach from -5.5
  // down to -7.5, so it goes above, with its edge at -4.
  const bool isAbove = ratherAbove ? above + height * unit <= top : below - height * unit < bottom;
  // What it explains may itself be cut by the edge.
  return {isAbove, {point.x, isAbove ? std::max(above, bottom) : std::min(below, top), 0}};
}

template <class Base>
void TextBubble<Base>::place() {
  textLabel->setText(_text);
  // `this->` is needed because object() comes from a base that depends on the template parameter.
  // The screen itself stands at the point, and just bgNode is shifted.
  this->object().setPosition({fromPos.x, fromPos.y + offsetY, 0});
  keepOnScreen(*bgNode, fromPos.x);
}

void TextTipController::createAndPopup(glm::vec3 position, const std::string& text, float closeTime, float offsetY) {
  UIManager::Instance()->CloseUI<TextTipController>();
  UIManager::Instance()->OpenTips<TextTipController>(
      [&](TextTipController& tip) { tip.say(position, text, closeTime, offsetY); });
}

void TextTipController::Open() {
  // Either the timer or a tap is set up, not both. A closeTime of exactly 0.5 still means a tap.
  if (closesByItself()) {
    after(this, _closeTime, [this] { Close(); });
  } else {
    activeTapToClose(0.5f, true);
  }
  UITipsBase::Open();
  place();
}

void TextTip2Controller::createAndPopup(glm::vec3 position, const std::string& text, float closeTime, float offsetY) {
  UIManager::Instance()->CloseUI<TextTip2Controller>();
  UIManager::Instance()->OpenUI<TextTip2Controller>(
      [&](TextTip2Controller& tip) { tip.say(position, text, closeTime, offsetY); });
}

void TextTip2Controller::Open() {
  if (closesByItself()) after(this, _closeTime, [this] { Close(); });
  UIPopupBase::Open();
  place();
}

void RewardTipController::createAndPopup(const std::vector<Item>& items, glm::vec3 position) {
  UIManager::Instance()->OpenTips<RewardTipController>([&](RewardTipController& tip) {
    tip._rewardItems = items;
    tip.fromPos = position;
  });
}

void RewardTipController::Open() {
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  for (const Item& item : _rewardItems) RewardItem2Controller::createRewardItem(*rewardNode, item);

  float width = 300;
  // Up to two rewards keep the template's size. Three get 324 and full scale; five get 340, where
  // 316 / 400 shrinks them to 0.79.
  if (_rewardItems.size() > 2) {
    width += 8 * float(_rewardItems.size());
    rootNode->setSize({width, 120});
    constexpr float Cell = 80;  // what one reward needs
    rewardNode->setLocalScale(std::min(1.0f, (width - 2 * EdgeGap) / (Cell * float(_rewardItems.size()))));
  }
  // Near an edge the bubble shifts, and its arrow goes on pointing at the place.
  float at = 100 * fromPos.x, pivot = 0.5f;
  // With a width of 300 and a point at 300, the right edge would be at 450. A pivot of 0.9 leaves
  // 30 to the right of the point, so it ends at 330.
  if (width / 2 + at >= 384) {
    pivot = 0.9f;
  } else if (at - width / 2 <= -384) {
    pivot = 0.1f;
  }
  if (pivot != 0.5f) ViewExtensionMethods::SetLocalPositionX(*arrow, (pivot - 0.5f) * width);
  // The height is read after setSize(), which may have changed it.
  const BubblePlace place = placeBubble(fromPos, rootNode->size().y);
  if (place.isAbove) {
    Anchoring tip = arrow->anchoring();
    tip.min.y = tip.max.y = 0, tip.position.y *= -1;
    arrow->setAnchoring(tip);
    arrow->setLocalAngles({0, 0, 180});
  }
  // The pivot lies on the edge next to the point, the lower one for a bubble above, so placing the
  // object puts that edge at `place.edge`.
  rootNode->setPivot({pivot, place.isAbove ? 0.0f : 1.0f});
  object().setPosition(place.edge);
}

// --- weekly quest ---

std::deque<std::function<void()>>& WeeklyQuestTipsController::_tipsQueue() {
  static WorldValue<std::deque<std::function<void()>>> queue;
  return queue;
}

void WeeklyQuestTipsController::createAndPopup(const WeeklyQuestQuestConfig& config,
                                               const WeeklyQuestProgressData& data) {
  if (!UIManager::Instance()->ExistsUI<WeeklyQuestTipsController>()) return open(config, data);
  // Config and data are copied into the entry, as the caller's references may be gone when its
  // turn comes.
  _tipsQueue().push_back([config, data] { open(config, data); });
}

void WeeklyQuestTipsController::open(const WeeklyQuestQuestConfig& config, const WeeklyQuestProgressData& data) {
  UIManager::Instance()->OpenTips<WeeklyQuestTipsController>([&](WeeklyQuestTipsController& tip) {
    tip._config = config;
    tip._data = data;
  });
}

void WeeklyQuestTipsController::Open() {
  UITipsBase::Open();
  refreshUI();
}

void WeeklyQuestTipsController::refreshUI() {
  bool running = _data.status == 0;
  node_uncomplete_bg->setActive(running);
  node_complete_bg->setActive(!running);
  if (questTypeAtalas) img_icon->setSprite(questTypeAtalas->find(format("quest_type_{0}", _config.questType)));
  // A count of zero shows a full bar instead of dividing by it.
  img_progress->setFill(_config.count > 0 ? float(_data.progressValue) / float(_config.count) : 1);
  text_progress->setText(format("{0}/{1}", _data.progressValue, _config.count));
  // Both backgrounds may have a `text_desc`, so the search stays within the one that is shown.
  if (Object* desc = (running ? node_uncomplete_bg : node_complete_bg)->findDeep("text_desc")) {
    desc->get<Label>()->setText(
        LocaleManager::LFormat(format("weekly_quest_desc_{0}", _config.questType), _config.count));
  }
  img_complete->object().setActive(_data.status == 1);
  text_star->setText(std::to_string(_config.reward));
}

void WeeklyQuestTipsController::Close() {
  UITipsBase::Close();
  if (_tipsQueue().empty()) return;
  // The entry leaves the queue before it runs, so it stays alive during its own call and the queue
  // is already in order. Each close opens one more, oldest first.
  auto next = std::move(_tipsQueue().front());
  _tipsQueue().pop_front();
  next();
}

// --- around ads ---

void LoadingController::open(const char* path, int adBreakCoins) {
  if (UIManager::Instance()->ExistsUI<LoadingController>()) return;
  // Two templates share this class, so the path is set before each opening.
  UIPathHelper::setUIPath("LoadingController", path);
  UIManager::Instance()->OpenPopup<LoadingController>(
      [&](LoadingController& popup) { popup._adBreakCoins = adBreakCoins; });
}

void LoadingController::closeLoading() { UIManager::Instance()->CloseUI<LoadingController>(); }

void LoadingController::Open() {
  backAlpha = 200;
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  if (_adBreakCoins > 0) return coinLabel->setText(format("+{0}", _adBreakCoins));
  // After one turn the nodes are hidden, but the popup stays and goes on covering the screen until
  // closeLoading().
  turnLocal(loadingNode, {0, 0, -360}, 0.8).ease(quadIn).onComplete([loading = loadingNode, text = textNode] {
    if (loading) loading->setActive(false);
    if (text) text->setActive(false);
  });
}
