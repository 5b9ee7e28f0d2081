/*
 * Four popups of the quest are built here: its introduction, the sharing of the treasure, the wait
 * after a failure and the notice of its end. Each createAndPopup() fills the private fields in the
 * callback it hands to OpenPopup(), and Open() relies on them being set. The first two run a
 * routine as their show and raise a flag at its end, before which the tap that leads on does
 * nothing. Close callbacks are passed along rather than called early: the introduction hands its
 * own to the river, and the treasure popup uses the one it got to close the river beneath it.
 */
#include "activities/jungle_quest/quest_popups.h"

#include "activities/activity_entrance.h"
#include "activities/jungle_quest/quest_river.h"
#include "activities/rival_faces.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "engine/canvas/button.h"
#include "engine/time/timers.h"
#include "engine/time/tween.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/network_util.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/tips.h"

// The size to grow to is read from the object as it stands, so call this while it is at rest:
// during an earlier appear() the scale may be 0 and it would stay there. A scale of 1 goes to 0,
// after the delay to 1.15 in 0.12 seconds, then back to 1 in 0.08.
void appear(const Ref<Object>& object, double delay) {
  float size = object->localScale().x;
  object->setLocalScale(0);
  sequence(object).wait(delay).append(scale(object, size * 1.15f, 0.12)).append(scale(object, size, 0.08));
}

// --- the start ---

void QuestActivityStartController::createAndPopup(QuestActivity& quest, std::function<void()> closed,
                                                  const std::string& openType) {
  UIManager::Instance()->OpenPopup<QuestActivityStartController>([&](QuestActivityStartController& popup) {
    popup._quest = &quest;
    popup._openType = openType;
    popup.setCloseCallback(std::move(closed));
  });
}

void QuestActivityStartController::Open() {
  UIPopupBase::Open();
  startNode->setActive(true);
  showNode->setActive(false);
  showLeftTime(*this, timeLabel, Ref<ActivityBase>(_quest));
  for (auto [step, count] : {std::pair("players/count", QuestActivity::Players),
                             {"levels/count", QuestActivity::Levels},
                             {"coins/count", QuestActivity::Treasure}})
    planNode->find(step)->get<Label>()->setText(Util::toThreeParts(count));
  // The opening is logged only while the quest is still Fresh, so this test must come before the
  // status is set below; a second opening is then not counted.
  if (_quest->getStatus() == QuestActivity::Fresh) {
    LogManager::Instance().logQuestOpen(_quest->getActivityData()->index, _openType);
  }
  _quest->setStatus(QuestActivity::Introduced);
  _quest->tellAbout(EventKeys::ActivityStatusChanged);
}

void QuestActivityStartController::onClickStart() {
  // gather() switches startNode off, so a further tap on start does not begin the quest again.
  if (isClosing() || !startNode->isActive()) return;
  if (isTooLateToJoin(_quest.get())) return Close();
  // Without a network the popup stays open with a tip, and the player can try again; a quest that
  // can no longer be joined closes it instead.
  if (!NetworkUtil::isNetworkConnected()) return TipsController::showBlackTips(EnumTextKey::common_no_internet);
  _quest->startQuest();
  logicCanCloseFlag = false;
  run(this, gather());
}

/// A hundred explorers arrive, faster and faster.
Routine QuestActivityStartController::gather() {
  constexpr double CountSeconds = 1.8;
  startNode->setActive(false);
  showNode->setActive(true);
  tapNode->setActive(false);
  const ActivityData& quest = *_quest->getActivityData();
  const std::vector<Object*> heads = iconsNode->children();
  // Counts the heads other than the player's own and is their index into playerAvatars and
  // playerFrames, which need an entry for each such head under iconsNode.
  size_t explorer = 0;
  double delay = 0.3;
  countLabel->setText(format("{0}/{1}", 1, QuestActivity::Players));
  for (Object* head : heads) {
    if (!head->find("icon")) continue;
    if (head->name == "me") {
      showOwnPortrait(*head);
      appear(head);
      continue;
    }
    showPortrait(*head, quest.playerAvatars[explorer], quest.playerFrames[explorer]);
    appear(head, delay);
    // The pause shrinks by 0.01 for each head until it stays at 0.04 from the twelfth on. The
    // first appears at 0.3 seconds, the second at 0.45, the third at 0.59.
    delay += std::max(0.04, 0.15 - 0.01 * double(explorer++));
  }
  int sound = AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_NUMBER_CHANGE, 1, true);
  co_await tweenValue(1, QuestActivity::Players, CountSeconds, [label = countLabel](double count) {
    // Below 5 the count is shown as it is, from there on cut down to a multiple of 4: 47.6 shows
    // as 44. A hundred ends exactly at 100, but a total that is no multiple of 4 would never be
    // reached.
    int shown = count < 5 ? int(count) : int(count) / 4 * 4;  // in steps that can be read
    if (label) label->setText(format("{0}/{1}", shown, QuestActivity::Players));
  }).ease(quadIn);
  AudioManager::Instance().stopAudio(sound);
  AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_STAR_EFFECT);
  DeviceHelper::Instance()->mediumVibrate();
  tapNode->setActive(true);
  appear(tapNode);
  // Raised last, so onClickTap() does nothing until the whole show is over.
  _gathered = true;
}

void QuestActivityStartController::onClickTap() {
  if (!_gathered || isClosing()) return;
  // The callback is taken before Close(), so that whoever waits hears of the river's closing and
  // not of this popup's.
  QuestActivityMainController::createAndPopup(takeCloseCallback());
  Close();
}

// --- the treasure ---

void QuestActivityFinishController::createAndPopup(QuestActivity& quest, std::function<void()> closed) {
  UIManager::Instance()->OpenPopup<QuestActivityFinishController>([&](QuestActivityFinishController& popup) {
    popup._quest = &quest;
    popup.setCloseCallback(std::move(closed));
  });
}

void QuestActivityFinishController::Open() {
  logicCanCloseFlag = false;
  backAlpha = 230;
  UIPopupBase::Open();
  AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_CONGRATULATIONS);
  const ActivityData& quest = *_quest->getActivityData();
  textLabel->setText(LocaleManager::LFormat("jungle_quest_win_desc", quest.finalPlayers - 1));
  showOwnPortrait(*meNode);
  const std::vector<Object*> others = othersNode->children();
  // finalPlayers includes the player, hence the one less. The max keeps a count of 0 from turning
  // into a huge size_t, and the lengths of both lists keep the indexes below within range. Places
  // beyond the sharers are hidden.
  const size_t sharers = std::min({others.size(), size_t(std::max(0, quest.finalPlayers - 1)),
                                   quest.playerAvatars.size(), quest.playerFrames.size()});
  for (size_t i = 0; i < others.size(); ++i) {
    others[i]->setActive(i < sharers);
    if (i >= sharers) continue;
    others[i]->setLocalPosition(placeOfSharer(i, sharers));
    showPortrait(*others[i], quest.playerAvatars[i], quest.playerFrames[i]);
  }
  run(this, present());
}

/// In one row, or in two, each in its middle.
glm::vec3 QuestActivityFinishController::placeOfSharer(size_t index, size_t count) {
  // Up to six stand in one row at y -400. Seven are split into 4 and 3: the first row is at y -345
  // with x from -174 to 174, the second at y -455 with x -116, 0 and 116. Index 4 is then column 0
  // of the second row.
  constexpr size_t MostInRow = 6;
  constexpr float Width = 116, Height = 110, Middle = -400;
  const size_t inFirst = count <= MostInRow ? count : (count + 1) / 2;
  const bool isFirst = index < inFirst;
  const size_t inRow = isFirst ? inFirst : count - inFirst, column = isFirst ? index : index - inFirst;
  const float row = count <= MostInRow ? 0 : isFirst ? 0.5f : -0.5f;
  return {(float(column) - float(inRow - 1) / 2) * Width, Middle + row * Height, 0};
}

Routine QuestActivityFinishController::present() {
  tapNode->setActive(false);
  int prize = _quest->getPrize();
  // The heads come in while the coins are counted. The tap is offered after about 0.4 + 0.9 + 1.2
  // = 2.5 seconds, just when an eleventh head would begin, at 1 + 0.15 * 10.
  for (size_t i = 0; i < othersNode->children().size(); ++i) appear(othersNode->child(i), 1 + 0.15 * double(i));
  co_await seconds(0.4);
  co_await tweenValue(0, prize, 0.9, [label = countLabel](double coins) {
    if (label) label->setText(Util::formatNumber(int(coins)));
  });
  AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_STAR_EFFECT);
  DeviceHelper::Instance()->mediumVibrate();
  co_await seconds(1.2);
  tapNode->setActive(true);
  appear(tapNode);
  _mayClaim = true;
}

void QuestActivityFinishController::onClickClaim() {
  // The exchange lowers the flag with the first tap, so a second one cannot start collect() again.
  if (std::exchange(_mayClaim, false)) run(this, collect());
}

Routine QuestActivityFinishController::collect() {
  // The prize is claimed before ActivityFinished is sent, so listeners find that done. With
  // nothing owed the flight is skipped, and the popup closes at once.
  auto owed = _quest ? _quest->claimPrize() : nullptr;
  EventManager::Instance().TriggerEvent(EventKeys::ActivityFinished);
  scale(tapNode, 0, 0.15);
  stopListening();
  if (owed) {
    if (Ref<CoinController> counter = CoinController::CreateCoinController(object())) {
      counter->showEnergyRoot(false);
      counter->standInFor(object().find("body/title/text"));
    }
    // The coins are given in the flight's callback, which holds its own copy of owed; the wait
    // below keeps the popup open meanwhile. The reward must have at least one item.
    auto flight = EffectManager::Instance()->coinFlyEffect(
        owed->items()[0].itemCount, 0, [owed] { owed->give(); }, "", "", nullptr, false);
    if (flight) flight->object().setPosition(shareNode->position());
    co_await seconds(1.9);
  }
  if (auto closesRiver = takeCloseCallback()) closesRiver();
  setCloseCallback([] {});  // who is awaited leaves the dark last: else the river would flash up
  Close();
}

// --- small ones ---

void QuestActivityFailedController::createAndPopup(int64_t endTime, std::function<void()> closed) {
  UIManager::Instance()->OpenPopup<QuestActivityFailedController>([&](QuestActivityFailedController& popup) {
    popup._endTime = endTime;
    popup.setCloseCallback(std::move(closed));
  });
}

void QuestActivityFailedController::Open() {
  BasePopup::Open();
  btn_green->onClick.add([self = Ref(this)] { self->Close(); });
  refresh();
  every(this, 1, [this] { refresh(); });
}

void QuestActivityFailedController::refresh() {
  // Both times are in milliseconds, and the division cuts to whole seconds: 61500 left shows 61
  // seconds, while 999 left is already 0 and closes the popup.
  int64_t left = (_endTime - TimeUtil::getTimeStamp()) / 1000;
  if (left <= 0) return Close();
  timeLabel->setText(TimeUtil::getLetterTime(left, true));
}

void QuestActivityEndController::createAndPopup(std::function<void()> closed) {
  UIManager::Instance()->OpenPopup<QuestActivityEndController>(
      [&](QuestActivityEndController& popup) { popup.setCloseCallback(std::move(closed)); });
}

void QuestActivityEndController::Open() {
  BasePopup::Open();
  btn_green->onClick.add([self = Ref(this)] { self->Close(); });
}
