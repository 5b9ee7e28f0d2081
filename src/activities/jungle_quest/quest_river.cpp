/*
 * The river page shows how the last level ended, once, and then either lets the player leave or
 * leads to the treasure. Open() takes the result and place() sets the heads where they stood
 * before it; showResult() then moves them by hop() and sink(). Its end is checkPrize() or
 * allowClosing(), and until the latter has run a tap does not close the page. The guide for the
 * first visit and the tip over a stone are small popups opened from this page.
 */
#include "activities/jungle_quest/quest_river.h"

#include "activities/activity_entrance.h"
#include "activities/activity_manager.h"
#include "activities/jungle_quest/quest_popups.h"
#include "activities/rival_faces.h"
#include "assets/locale_manager.h"
#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/time/timers.h"
#include "engine/time/tween.h"
#include "foundation/device_helper.h"
#include "foundation/util.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/rules_popup.h"

// --- the river ---

void QuestActivityMainController::createAndPopup(std::function<void()> closed) {
  auto* quest = ActivityManager::Instance().get<QuestActivity>(ActivityType::JUNGLE_QUEST, true);
  // Without a quest there is no page to close, so the callback is run here; else whoever waits for
  // it would wait forever.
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
  // Asked for once and kept, because the level shown, the places of the heads and the music in
  // Close() depend on it.
  _showResult = _quest->takeResult();
  if (_showResult) AudioManager::Instance().pauseMusic();
  // When a result is to be shown, a deadline of 0 marks it as a loss.
  _hasLost = _showResult && quest.deadline == 0;
  playNode->setActive(!_hasLost);
  failNode->setActive(_hasLost);
  tapNode->setActive(false);
  for (size_t i = 0; i < stones.size(); ++i) {
    // Stones are numbered from 1, as level 0 is the raft: stones[0] reports itself as stone 1.
    stones[i]->find("rock")->get<Button>()->onClick.add([self = Ref(this), i] { self->onClickStone(int(i) + 1); });
  }
  // While a result is still to be shown, the page begins one level back: with quest.level at 3 the
  // heads stand on level 2, and showResult() takes them on. This holds for a loss too, where the
  // label stays at 2.
  int level = quest.level - (_showResult ? 1 : 0);
  levelLabel->setText(format("{0}/{1}", level, QuestActivity::Levels));
  playersLabel->setText(
      format("{0}/{1}", _showResult ? quest.lastLeftPlayers : quest.leftPlayers, QuestActivity::Players));
  treasureLabel->setText(Util::toThreeParts(QuestActivity::Treasure));
  // leftPlayers includes the player unless the quest is lost. With 40 left there are 39 others
  // after a win and 40 after a loss; place() cuts this to the heads there are.
  int survivors = quest.leftPlayers - (_hasLost ? 0 : 1);
  // At most three heads fall in all: three others, or two beside the player who has lost. There
  // can be no more than dieAvatars has portraits for.
  place(level, survivors, _showResult ? std::min(_hasLost ? 2 : 3, int(quest.dieAvatars.size())) : 0);
  if (_showResult) {
    run(this, showResult());
  } else {
    // A prize that was won but not collected on an earlier visit is offered again here, without a
    // result to show.
    isPrizeDue() ? checkPrize() : allowClosing();
    if (!GuideUtil::IsGuideFinished(GuideStep::GuideJungleQuest)) {
      GuideUtil::SetGuideFinished(GuideStep::GuideJungleQuest);
      // Opened by a timer, so that it comes after this Open() and not inside it. The step is
      // marked as finished first, so the guide comes once even if it is broken off.
      after(this, 0, &QuestActivityGuideController::createAndPopup);
    }
  }
}

void QuestActivityMainController::Close() {
  // Keeps the music from being resumed twice when Close() is called again during closing.
  if (isClosing()) return;
  if (_showResult) AudioManager::Instance().resumeMusic();
  UIPopupBase::Close();
}

/// Everybody stands on one stone: the player in front, then those who stay, then those who will fall.
void QuestActivityMainController::place(int level, int survivors, int fallen) {
  const ActivityData& quest = *_quest->getActivityData();
  const std::vector<Object*> slots = levels[size_t(level)]->children();
  _fallen = fallen;
  // Those who fall get their heads first, the survivors what remains. With 10 heads, 12 slots and
  // 3 fallen, at most 10 - 1 - 3 = 6 survivors are shown. Heads and slots must both number at
  // least fallen + 1, as clamp() needs an upper bound not below 0.
  _survivors = std::clamp(survivors, 0, int(std::min(heads.size(), slots.size())) - 1 - fallen);
  for (size_t i = 0; i < heads.size(); ++i) {
    Object& head = *heads[i];
    // Head 0 is the player and has index -1. With 6 survivors, heads 1 to 6 have a negative fall
    // and use the player lists; heads 7 to 9 have 0 to 2, their index in the lists of the fallen.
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
  // Stones behind the level are gone already: at level 3 stones 1 and 2 are hidden.
  for (size_t i = 0; i < stones.size(); ++i) stones[i]->setActive(int(i) + 1 >= level);
  arrowNode->setPosition(heads[0]->position() + glm::vec3(0, 0.8f, 0));
}

Routine QuestActivityMainController::showResult() {
  const ActivityData& quest = *_quest->getActivityData();
  const int level = quest.level;
  const std::vector<Object*> next = levels[size_t(level)]->children();
  // The water belongs to the place the heads are leaving: for level 3 they hop to levels[3], but
  // fall into waters[2].
  const std::vector<Object*> water = waters[size_t(level) - 1]->children();
  arrowNode->setActive(false);
  co_await seconds(0.9);
  if (!_hasLost) {
    // Awaited, unlike the hops below: the player lands and the level label changes before the
    // others set off.
    co_await hop(heads[0], next[0], true);
    levelLabel->setText(format("{0}/{1}", level, QuestActivity::Levels));
    appear(&levelLabel->object());
    EffectManager::Instance()->showUIParticleEffect("ui_lizi", &levelLabel->object(), levelLabel->object().position());
    AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_STAR_EFFECT2);
  }
  for (int i = 1; i <= _survivors; ++i) {
    // These hops overlap, starting 0.03 seconds apart, and just the first three are heard. Each
    // survivor keeps the number of its slot.
    run(this, hop(heads[size_t(i)], next[size_t(i)], i < 4));
    co_await seconds(0.03);
  }
  // A hop takes 0.08 + 0.3 + 0.06 = 0.44 seconds, so the last survivor has landed before anybody
  // sinks.
  co_await seconds(0.6);
  if (_hasLost) run(this, sink(heads[0], water[0], true));
  for (int i = 0; i < _fallen; ++i) {
    // A player who has lost takes water[0], so the others begin at 1. The remainder goes round
    // when there are fewer places than heads: with two places, the second of them shares water[0].
    run(this, sink(heads[size_t(1 + _survivors + i)], water[size_t(i + (_hasLost ? 1 : 0)) % water.size()], i == 0));
  }
  if (!_hasLost) co_await countDown(quest.lastLeftPlayers, quest.leftPlayers);
  // At level 1 the heads have just left the raft, which is not among the stones.
  if (level > 1) sinkStone(level - 1);
  co_await seconds(1);
  isPrizeDue() && !_hasLost ? checkPrize() : allowClosing();
}

// The Refs are taken by value because the routine goes on after the call that started it. The head
// must be at its normal size, which is read here and restored at the end.
Routine QuestActivityMainController::hop(Ref<Object> head, Ref<Object> slot, bool isHeard) {
  if (isHeard) AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_AVATAR_JUMP);
  float size = head->localScale().x;
  glm::vec3 from = head->position(), to = slot->position();
  // The top of the arc lies halfway in x and 0.9 above the higher end: from y 1 to y 2 it is at
  // 2.9.
  glm::vec3 high((from.x + to.x) / 2, std::max(from.y, to.y) + 0.9f, from.z);
  co_await scale(head, glm::vec3(1.1f, 0.85f, 1) * size, 0.08);
  // Not awaited, so the head stretches while it is already flying.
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
  // Sinking and shrinking run together for 0.9 seconds. The drop starts from the local position
  // after the flight, so it must not be read any sooner.
  moveLocalY(head, head->localPosition().y - 60, 0.9);
  co_await scale(head, 0, 0.9).ease(quadIn);
}

Routine QuestActivityMainController::countDown(int from, int to) {
  int sound = AudioManager::Instance().playEffectSound(AudioNames::JUNGLE_QUEST_NUMBER_CHANGE, 1, true);
  co_await tweenValue(from, to, 0.4, [label = playersLabel](double players) {
    // Rounded rather than cut: 39.6 shows as 40.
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
  // The prize is checked again after the second's wait, and if it is no longer due the page can
  // just be closed. Otherwise _mayClose stays false, and the river closes through the callback
  // that the treasure popup runs.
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
  // The stone the player has reached tells how many are left; the others share one general text.
  const bool isHere = stone == _quest->getQuestLevel();
  QuestActivityTipController::createAndPopup(
      stones[size_t(stone) - 1]->position(),
      isHere ? LocaleManager::LFormat("jungle_quest_main_desc1", _quest->getActivityData()->leftPlayers)
             : LocaleManager::L(EnumTextKey::jungle_quest_main_desc2));
}

// --- the first visit ---

void QuestActivityGuideController::createAndPopup() {
  UIManager::Instance()->OpenPopup<QuestActivityGuideController>();
}

/// The lesson's hero is the page's own, who is silent meanwhile.
void QuestActivityGuideController::letPageSpeak(bool speaks) {
  auto page = UIManager::Instance()->FindUI<QuestActivityMainController>();
  if (page) page->playNode->setActive(speaks);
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
  // The light follows _step here, so show() need not touch the mask. Without the page there is
  // nothing to point at, and the radius is 0 as well.
  mask->getMaterial()->setNumber("_Slider", page && _step == 0 ? radius : 0);
}

void QuestActivityGuideController::show() {
  for (int i = 0; i < 3; ++i) object().find(format("body/guide{0}", i))->setActive(i == _step);
}

void QuestActivityGuideController::onClickNext() {
  if (isClosing()) return;
  if (++_step < 3) return show();
  // The third tap brings _step to 3 and ends the lesson. Showing playNode again is right because
  // the guide is opened only on a visit without a result, when nothing is lost.
  letPageSpeak(true);
  Close();
}

// --- what a stone says ---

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
  // Positions become units by 100, and the box reaches 225 to both sides. A stone at x 1.8 gives
  // 180 + 225 = 405, beyond 384, so side is 1: the pivot moves to 0.7 and the arrow to 90. Between
  // -159 and 159 the box stays centred.
  float x = _from.x * Units, side = x + HalfWidth >= HalfScreen ? 1 : x - HalfWidth <= -HalfScreen ? -1 : 0;
  root.setPivot({0.5f + 0.2f * side, 0.5f});  // it stays on the screen, and its arrow on the stone
  arrow.setLocalPosition({90 * side, arrow.localPosition().y, 0});
  object().setPosition({_from.x, _from.y + 0.5f, 0});
}
