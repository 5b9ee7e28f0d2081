#include "activities/jungle_quest/quest_popups.h"

#include "activities/activity_manager.h"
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
#include "ui/guide/ui_guider.h"
#include "ui/widgets/rules_popup.h"
#include "ui/widgets/tips.h"

namespace {

void appear(const Ref<Object>& object, double delay = 0) {
  float size = object->localScale().x;
  object->setLocalScale(0);
  sequence(object).wait(delay).append(scale(object, size * 1.15f, 0.12)).append(scale(object, size, 0.08));
}

}  // namespace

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
  if (_quest->getStatus() == QuestActivity::Fresh) {
    LogManager::Instance().logQuestOpen(_quest->getActivityData()->index, _openType);
  }
  _quest->setStatus(QuestActivity::Introduced);
  _quest->tellAbout(EventKeys::ActivityStatusChanged);
}

void QuestActivityStartController::onClickStart() {
  if (isClosing() || !startNode->isActive() || !_quest) return;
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
    delay += std::max(0.04, 0.15 - 0.01 * double(explorer++));
  }
  int sound = AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_NUMBER_CHANGE, 1, true);
  co_await tweenValue(1, QuestActivity::Players, CountSeconds, [label = countLabel](double count) {
    int shown = count < 5 ? int(count) : int(count) / 4 * 4;  // in steps that can be read
    if (label) label->setText(format("{0}/{1}", shown, QuestActivity::Players));
  }).ease(quadIn);
  AudioManager::Instance().stopAudio(sound);
  AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_STAR_EFFECT);
  DeviceHelper::Instance()->mediumVibrate();
  tapNode->setActive(true);
  appear(tapNode);
  _gathered = true;
}

void QuestActivityStartController::onClickTap() {
  if (!_gathered || isClosing()) return;
  QuestActivityMainController::createAndPopup(takeCloseCallback());
  Close();
}

// --- the river ---

void QuestActivityMainController::createAndPopup(std::function<void()> closed) {
  auto* quest = ActivityManager::Instance().get<QuestActivity>(ActivityType::JUNGLE_QUEST, true);
  if (!quest || !quest->getActivityData()) return closed ? closed() : void();
  UIManager::Instance()->OpenPopup<QuestActivityMainController>([&](QuestActivityMainController& popup) {
    popup._quest = quest;
    popup.setCloseCallback(std::move(closed));
  });
}

void QuestActivityMainController::Open() {
  UIPopupBase::Open();
  showLeftTime(*this, timeLabel, Ref<ActivityBase>(_quest));
  const ActivityData& quest = *_quest->getActivityData();
  _showResult = _quest->takeResult();
  if (_showResult) AudioManager::Instance().pauseMusic();
  _hasLost = _showResult && quest.deadline == 0;
  playNode->setActive(!_hasLost);
  failNode->setActive(_hasLost);
  tapNode->setActive(false);
  for (size_t i = 0; i < stones.size(); ++i) {
    stones[i]->find("rock")->get<Button>()->onClick.add([self = Ref(this), i] { self->onClickStone(int(i) + 1); });
  }
  int level = quest.level - (_showResult ? 1 : 0);
  levelLabel->setText(format("{0}/{1}", level, QuestActivity::Levels));
  playersLabel->setText(
      format("{0}/{1}", _showResult ? quest.lastLeftPlayers : quest.leftPlayers, QuestActivity::Players));
  int survivors = quest.leftPlayers - (_hasLost ? 0 : 1);
  place(level, survivors, _showResult ? std::min(_hasLost ? 2 : 3, int(quest.dieAvatars.size())) : 0);
  if (_showResult) {
    run(this, showResult());
  } else {
    isPrizeDue() ? checkPrize() : allowClosing();
    if (!GuideUtil::IsGuideFinished(GuideStep::GuideJungleQuest)) {
      GuideUtil::SetGuideFinished(GuideStep::GuideJungleQuest);
      after(this, 0, &QuestActivityGuideController::createAndPopup);
    }
  }
}

void QuestActivityMainController::Close() {
  if (isClosing()) return;
  if (_showResult) AudioManager::Instance().resumeMusic();
  UIPopupBase::Close();
}

/// Everybody stands on one stone: the player in front, then those who stay, then those who will fall.
void QuestActivityMainController::place(int level, int survivors, int fallen) {
  const ActivityData& quest = *_quest->getActivityData();
  const std::vector<Object*> slots = levels[size_t(level)]->children();
  _fallen = fallen;
  _survivors = std::clamp(survivors, 0, int(std::min(heads.size(), slots.size())) - 1 - fallen);
  for (size_t i = 0; i < heads.size(); ++i) {
    Object& head = *heads[i];
    const int index = int(i) - 1, fall = index - _survivors;
    head.setActive(index < _survivors + _fallen);
    if (!head.isActive()) continue;
    head.setPosition(slots[i]->position());
    if (i == 0) {
      showOwnPortrait(head);
    } else if (fall < 0) {
      showPortrait(head, quest.playerAvatars[size_t(index)], quest.playerFrames[size_t(index)]);
    } else {
      showPortrait(head, quest.dieAvatars[size_t(fall)], quest.dieFrames[size_t(fall)]);
    }
  }
  for (size_t i = 0; i < stones.size(); ++i) stones[i]->setActive(int(i) + 1 >= level);
  arrowNode->setPosition(heads[0]->position() + glm::vec3(0, 0.8f, 0));
}

Routine QuestActivityMainController::showResult() {
  const ActivityData& quest = *_quest->getActivityData();
  const int level = quest.level;
  const std::vector<Object*> next = levels[size_t(level)]->children();
  const std::vector<Object*> water = waters[size_t(std::max(1, level - 1)) - 1]->children();
  arrowNode->setActive(false);
  co_await seconds(0.9);
  if (!_hasLost) {
    co_await hop(heads[0], next[0], true);
    levelLabel->setText(format("{0}/{1}", level, QuestActivity::Levels));
    appear(&levelLabel->object());
    EffectManager::Instance()->showUIParticleEffect("ui_lizi", &levelLabel->object(), levelLabel->object().position());
    AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_STAR_EFFECT2);
  }
  for (int i = 1; i <= _survivors; ++i) {
    run(this, hop(heads[size_t(i)], next[size_t(i)], i < 4));
    co_await seconds(0.03);
  }
  co_await seconds(0.6);
  if (_hasLost) run(this, sink(heads[0], water[0], true));
  for (int i = 0; i < _fallen; ++i) {
    run(this, sink(heads[size_t(1 + _survivors + i)], water[size_t(i + (_hasLost ? 1 : 0)) % water.size()], i == 0));
  }
  if (!_hasLost) co_await countDown(quest.lastLeftPlayers, quest.leftPlayers);
  if (level > 1) sinkStone(level - 1);
  co_await seconds(1);
  isPrizeDue() && !_hasLost ? checkPrize() : allowClosing();
}

Routine QuestActivityMainController::hop(Ref<Object> head, Ref<Object> slot, bool isHeard) {
  if (isHeard) AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_AVATAR_JUMP);
  float size = head->localScale().x;
  glm::vec3 from = head->position(), to = slot->position();
  glm::vec3 high((from.x + to.x) / 2, std::max(from.y, to.y) + 0.9f, from.z);
  co_await scale(head, glm::vec3(1.1f, 0.85f, 1) * size, 0.08);
  scale(head, glm::vec3(0.92f, 1.1f, 1) * size, 0.1);
  co_await moveAlong(head, to, high, high, 0.3);
  co_await scale(head, glm::vec3(1.08f, 0.9f, 1) * size, 0.06);
  scale(head, size, 0.06);
  DeviceHelper::Instance()->lightVibrate();
}

Routine QuestActivityMainController::sink(Ref<Object> head, Ref<Object> slot, bool isHeard) {
  glm::vec3 from = head->position(), to = slot->position();
  glm::vec3 high((from.x + to.x) / 2, std::max(from.y, to.y) + 1.1f, from.z);
  turnLocal(head, {0, 0, head->position().x < to.x ? -15.0f : 15.0f}, 0.5);
  co_await moveAlong(head, to, high, high, 0.5);
  EffectManager::Instance()->showUIParticleEffect("effect_shuihua", head->parent(), to);
  if (isHeard) AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_AVATAR_SINK);
  DeviceHelper::Instance()->lightVibrate();
  moveLocalY(head, head->localPosition().y - 60, 0.9);
  co_await scale(head, 0, 0.9).ease(quadIn);
}

Routine QuestActivityMainController::countDown(int from, int to) {
  int sound = AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_NUMBER_CHANGE, 1, true);
  co_await tweenValue(from, to, 0.4, [label = playersLabel](double players) {
    if (label) label->setText(format("{0}/{1}", int(players + 0.5), QuestActivity::Players));
  });
  AudioManager::Instance().stopAudio(sound);
  AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_STAR_EFFECT2);
}

void QuestActivityMainController::sinkStone(int stone) {
  stones[size_t(stone) - 1]->get<Animator>()->trigger("down");
  AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_STONE_SINK);
}

bool QuestActivityMainController::isPrizeDue() const {
  return _quest && _quest->getQuestLevel() >= QuestActivity::Levels && !_quest->isFinished();
}

void QuestActivityMainController::checkPrize() {
  after(this, 1, [this] {
    if (!isPrizeDue()) return allowClosing();
    QuestActivityFinishController::createAndPopup(*_quest, [self = Ref(this)] {
      if (self) self->Close();
    });
  });
}

void QuestActivityMainController::allowClosing() {
  _mayClose = true;
  tapNode->setActive(true);
  appear(tapNode);
}

void QuestActivityMainController::onClickClose() {
  if (_mayClose && !isClosing()) Close();
}

void QuestActivityMainController::onClickInfo() { RulesPopup::createAndPopup("UI/QuestActivity/QuestInfoPopup"); }

void QuestActivityMainController::onClickStone(int stone) {
  if (_hasLost || !_quest) return;
  const bool isHere = stone == _quest->getQuestLevel();
  QuestActivityTipController::createAndPopup(
      stones[size_t(stone) - 1]->position(),
      isHere ? LocaleManager::LFormat("jungle_quest_main_desc1", _quest->getActivityData()->leftPlayers)
             : LocaleManager::L(EnumTextKey::jungle_quest_main_desc2));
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
  if (std::exchange(_mayClaim, false)) run(this, collect());
}

Routine QuestActivityFinishController::collect() {
  auto owed = _quest ? _quest->claimPrize() : nullptr;
  EventManager::Instance().TriggerEvent(EventKeys::ActivityFinished);
  scale(tapNode, 0, 0.15);
  if (owed) {
    auto flight = EffectManager::Instance()->coinFlyEffect(
        owed->items()[0].itemCount, 0, [owed] { owed->give(); }, "", "", nullptr, false);
    if (flight) flight->object().setPosition(shareNode->position());
    co_await seconds(1.9);
  }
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

void QuestActivityGuideController::createAndPopup() {
  UIManager::Instance()->OpenPopup<QuestActivityGuideController>();
}

/// The lesson's hero is the page's own, who is silent meanwhile.
void QuestActivityGuideController::letPageSpeak(bool speaks) {
  auto page = UIManager::Instance()->FindUI<QuestActivityMainController>();
  for (const char* node : {"body/hero", "body/play"}) {
    if (Object* found = page ? page->object().find(node) : nullptr) found->setActive(speaks);
  }
}

void QuestActivityGuideController::Open() {
  letPageSpeak(false);
  logicCanCloseFlag = false;
  backAlpha = 0;
  UIPopupBase::Open();
  show();
}

/// The first step has light only on the raft, with all who play. The page may still be opening.
void QuestActivityGuideController::late() {
  constexpr float Darkness = 0.6f, Radius = 200, PadRadius = 154;
  auto page = UIManager::Instance()->FindUI<QuestActivityMainController>();
  auto* mask = object().find("mask")->get<CircleGuideMask>();
  mask->SetTarget(page ? page->object().find("body/raft") : nullptr, {}, false, false);
  mask->maskImage->setAlpha(Darkness);
  const float radius = DeviceHelper::Instance()->IsPad() ? PadRadius : Radius;
  mask->getMaterial()->setNumber("_Slider", page && _step == 0 ? radius : 0);
}

void QuestActivityGuideController::show() {
  for (int i = 0; i < 3; ++i) object().find(format("body/guide{0}", i))->setActive(i == _step);
}

void QuestActivityGuideController::onClickNext() {
  if (isClosing()) return;
  if (++_step < 3) return show();
  letPageSpeak(true);
  Close();
}

void QuestActivityTipController::createAndPopup(glm::vec3 position, const std::string& text) {
  UIManager::Instance()->OpenTips<QuestActivityTipController>([&](QuestActivityTipController& tip) {
    tip._from = position;
    tip._text = text;
  });
}

void QuestActivityTipController::Open() {
  constexpr float HalfScreen = 384, HalfWidth = 225, Units = 100;
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  Object &root = *object().find("rootNode"), &arrow = *root.find("arrow");
  root.find("contentLabel")->get<Label>()->setText(_text);
  float x = _from.x * Units, side = x + HalfWidth >= HalfScreen ? 1 : x - HalfWidth <= -HalfScreen ? -1 : 0;
  root.setPivot({0.5f + 0.2f * side, 0.5f});  // it stays on the screen, and its arrow on the stone
  arrow.setLocalPosition({90 * side, arrow.localPosition().y, 0});
  object().setPosition({_from.x, _from.y + 0.5f, 0});
}

// --- the icon ---

void QuestActivityEntranceController::created() {
  ActivityEntranceBase::created();
  for (EventName event :
       std::initializer_list<EventName>{EventKeys::ActivityProgressChange, EventKeys::ActivityFinished,
                                        EventKeys::ActivityStatusChanged, EventKeys::ActivityExpired}) {
    EventManager::Instance().AddListener(event, this, &QuestActivityEntranceController::onChange);
  }
  every(this, 1, [this] { refresh(); });
}

void QuestActivityEntranceController::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  object().setActive(true);
  refresh();
}

void QuestActivityEntranceController::refresh() {
  auto* quest = dynamic_cast<QuestActivity*>(act.get());
  if (!quest || quest->isFinished()) return object().setActive(false);
  object().find("time/text")->get<Label>()->setText(quest->getLeftTimeInStr(true));
  object().find("mark")->setActive(quest->showReddot());
  object().find("progress/fill")->get<Image>()->setFill(quest->getProgress());
  if (quest->getLeftTime() < 1 && quest->getStatus() <= QuestActivity::Introduced && !quest->showReddot()) {
    object().setActive(false);
  }
}
