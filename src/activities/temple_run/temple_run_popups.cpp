/*
 * Shows the tournament to the player: an invitation, the ranking with the steps of the bet, and
 * the chest that hands over the reward. Each popup gets its `_run` while it is being opened, since
 * Open already uses it. The main popup asks for the ranking through updateRank and redraws on
 * RefreshRank, so it also profits from answers to requests made elsewhere. `_run` can become null
 * while a popup is open, which is why callbacks test it before use.
 */
#include "activities/temple_run/temple_run_popups.h"

#include "activities/activity_entrance.h"
#include "activities/event_tips.h"
#include "activities/rival_faces.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/time/timers.h"
#include "engine/time/tween.h"
#include "foundation/happenings.h"
#include "foundation/network_util.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/rules_popup.h"
#include "ui/widgets/tips.h"

std::shared_ptr<const Sprite> templeSprite(const std::string& name) {
  auto atlas = ResManager::Instance()->loadCommonAtlas("temple_atlas");
  // Null when the atlas is not there.
  return atlas ? atlas->find(name) : nullptr;
}

// --- the invitation ---

void TempleRunStartController::createAndPopup(TempleRunActivity& run, std::function<void()> closed) {
  UIManager::Instance()->OpenPopup<TempleRunStartController>([&](TempleRunStartController& popup) {
    popup._run = &run;
    popup.setCloseCallback(std::move(closed));
  });
}

void TempleRunStartController::Open() {
  BasePopup::Open();
  showLeftTime(*this, timeLabel, Ref<ActivityBase>(_run));
  // Saved as soon as the invitation is seen, which clears the red dot of a Fresh run.
  _run->setStatus(TempleRunActivity::Introduced);
  btn_green->onClick.add([self = Ref(this)] { self->onClickStart(); });
}

void TempleRunStartController::onClickStart() {
  // A second tap during the closing animation must not start a level twice.
  if (isClosing()) return;
  if (isTooLateToJoin(_run.get())) return Close();
  if (!NetworkUtil::isNetworkConnected()) return TipsController::showBlackTips(EnumTextKey::common_no_internet);
  Close();
  // Nothing is joined here; the first won level does that in updateScore.
  tell(PlayWanted());
}

// --- the ranking ---

void TempleRunMainRankCell::show(const RankInfo& player, const TempleRunActivity& run) {
  const bool isSelf = player.playerId == ProfileManager::Instance().getServerPlayerId();
  const bool hasMedal = player.rank >= 1 && player.rank <= 3;
  Object& cell = object();
  auto picture = [&](const char* part) { return cell.find(part)->get<Image>(); };
  cell.get<Image>()->setSprite(templeSprite(isSelf ? "temple_run_self_cell" : "temple_run_other_cell"));
  picture("plate")->setSprite(templeSprite(isSelf ? "temple_run_text_back_self" : "temple_run_text_back"));
  // A cell can be filled more than once, as selfCell is at each refresh, so the medal is switched
  // off as well as on.
  cell.find("medal")->setActive(hasMedal);
  if (hasMedal) picture("medal")->setSprite(templeSprite(format("temple_run_rank{0}", player.rank)));
  // Rank -1, as in a new record, and 0 mean that no place is known yet.
  cell.find("rank")->get<Label>()->setText(player.rank > 0 ? std::to_string(player.rank) : "--");
  isSelf ? showOwnPortrait(*cell.find("avatar")) : showPortrait(*cell.find("avatar"), player.avatarId, player.frameId);
  showPlayerName(*cell.find("name")->get<Label>(), player.name, player.passId, isSelf);
  cell.find("plate/score")->get<Label>()->setText(Util::formatNumber(player.score()));

  const std::vector<Item>* rewards = run.getRankRewards(player.rank);
  // A copy for the tip, so a later tap does not depend on the activity still being there.
  _rewards = rewards ? *rewards : std::vector<Item>();
  cell.find("box")->setActive(rewards != nullptr);
  if (!rewards) return;
  int box = run.getRankBox(player.rank);
  // Without a box number the first item stands for the whole reward.
  picture("box")->setSprite(box >= 1 ? templeSprite(format("temple_run_box{0}", box))
                                     : GameUtil::getItemSprite(rewards->front().itemType));
}

void TempleRunMainRankCell::onClickBox() {
  if (!_rewards.empty()) RewardTipController::createAndPopup(_rewards, object().find("box")->position());
}

void TempleRunScroll::setPlayers(const TempleRunActivity& run) {
  _run = &run;
  // A copy, because takeReply replaces the activity's list. The row indexes must keep matching the
  // count given to resetItems until the next call.
  _players = run.getRankList();
  resetItems(int(_players.size()));
}

std::unique_ptr<ListRow> TempleRunScroll::CreateViewsHolder(int) {
  auto holder = std::make_unique<ListRow>();
  holder->root =
      &instantiate(*ResManager::Instance()->LoadScenePrefab("TempleRunActivity", "TempleRunRow"), content().get());
  return holder;
}

void TempleRunScroll::UpdateViewsHolder(ListRow& row) {
  if (_run) row.root->get<TempleRunMainRankCell>()->show(_players[size_t(row.itemIndex)], *_run);
}

// --- the main popup ---

void TempleRunMainController::createAndPopup(TempleRunActivity& run, std::function<void()> closed) {
  UIManager::Instance()->OpenPopup<TempleRunMainController>([&](TempleRunMainController& popup) {
    popup._run = &run;
    popup.setCloseCallback(std::move(closed));
  });
}

void TempleRunMainController::Open() {
  UIPopupBase::Open();
  auto showTime = [this] {
    if (!_run) return;
    timeLabel->setText(_run->getLeftTimeInStr("main"));
    _run->fetchFinalRank();
    // The single automatic request for the final places has come back without them, so the player
    // is offered a retry.
    if (isWaiting() && _run->hasAskedInVain()) noAnswer->show();
  };
  showTime();
  every(this, 1, showTime);
  list->onChanged.add([self = Ref(this)] { self->showSelf(); });
  noAnswer->onRetry.add([self = Ref(this)] { self->askForRanking(); });
  EventManager::Instance().AddListener(EventKeys::RefreshRank, this, &TempleRunMainController::onRefreshRank);
  // Kept before refresh first shortens the list. placeList starts from this value each time;
  // otherwise repeated refreshes would shrink the list further and further.
  _listPlace = list->object().anchoring();
  list->startList();
  refresh();
  // A ranking that is recent and matches the score is shown without a new request.
  if (_run->needUpdateRank() || isWaiting()) askForRanking();
}

void TempleRunMainController::askForRanking() {
  if (!_run) return Close();  // the server knows nothing of it any more
  noAnswer->hide();
  // While there is a usable ranking it stays visible and the update runs without the loading sign.
  loadingNode->setActive(isWaiting());
  _run->updateRank([self = Ref(this)](bool succeeded) {
    // The popup may be gone when the answer comes, or the event may have ended through this very
    // answer.
    if (!self || !self->_run) return;
    self->loadingNode->setActive(false);
    // `succeeded` is false also when the server answered with another code than success. With a
    // ranking to show, the failure stays silent.
    if (!succeeded && self->isWaiting()) self->noAnswer->show();
  });
}

/// Only the server knows the ranking, and after the end the place that pays.
bool TempleRunMainController::isWaiting() const {
  // After the end a list is not enough: the wait lasts until the server has told that the
  // tournament is closed, because the places can still change before that.
  return _run->getRankList().empty() || (_run->getLeftTime() < 1 && !_run->isCompetitionEnd());
}

/// An answer, whoever has asked for it.
void TempleRunMainController::onRefreshRank() {
  if (!_run || isClosing()) return;
  // An answer to someone else's request may have brought what was missed here, so the retry goes
  // away.
  if (!isWaiting()) noAnswer->hide();
  refresh();
}

void TempleRunMainController::refresh() {
  const bool isOver = _run->isCompetitionEnd();
  betArea->setActive(!isOver);
  finishArea->setActive(isOver);
  claimArea->setActive(isOver);
  // Once it is over, the way out leads through the claim button.
  closeButton->setActive(!isOver);
  if (isOver) {
    int rank = _run->getRank(), box = _run->getRankBox(rank);
    const std::vector<Item>* rewards = _run->getRankRewards(rank);
    rankLabel->setText(rank > 0 ? format("#{0}", rank) : "--");
    claimLabel->setText(LocaleManager::L(rewards ? EnumTextKey::common_claim : EnumTextKey::common_continue));
    boxImage->object().setActive(rewards != nullptr);
    if (rewards) {
      boxImage->setSprite(box >= 1 ? templeSprite(format("temple_run_box{0}_ready", box))
                                   : GameUtil::getItemSprite(rewards->front().itemType));
    }
  } else {
    moveCursor();
  }
  placeList();
  list->setPlayers(*_run);
  // Built from the activity rather than taken from the list, so it does not depend on the player
  // having a row there. The id is what makes the cell draw it as the player's own.
  RankInfo self;
  self.playerId = ProfileManager::Instance().getServerPlayerId();
  self.rank = _run->getRank();
  self.setScore(_run->getScore());
  selfCell->show(self, *_run);
  showSelf();
}

/// It ends at the foot of the page, or above the button that claims.
void TempleRunMainController::placeList() {
  const float foot = _run->isCompetitionEnd() ? claimArea->size().y : 0;
  Anchoring place = _listPlace;
  place.size.y -= foot;
  // Raises the foot while the top edge stays. With a pivot of 0.5 and a foot of 100 the list loses
  // 100 in height and moves up by 50: the top gains 50 and loses 50, the bottom rises by 100.
  place.position.y += foot * (1 - place.pivot.y);
  list->object().setAnchoring(place);
}

/// The player's own row stays at the foot while he is further down than what can be seen.
void TempleRunMainController::showSelf() {
  int rank = _run ? _run->getRank() : 0;
  selfCell->object().parent()->setActive(_run && !_run->isCompetitionEnd() && rank >= 1 &&
                                         list->visibility(rank - 1) > 0);
}

/// The fire stands on the step that the next win counts; it jumps there from where the player saw it last.
void TempleRunMainController::moveCursor() {
  const std::vector<int>& multiples = _run->getMultiples();
  for (size_t i = 0; i < steps.size(); ++i) {
    // Steps beyond the configured multiples are hidden.
    steps[i]->object().setActive(i < multiples.size());
    if (i < multiples.size()) steps[i]->setText(format("x{0}", multiples[i]));
  }
  betLabel->setText(format("x{0}", _run->getBet()));
  auto placeOf = [this](int index) {
    // With more multiples than steps on the page, the fire stays on the last step instead of
    // reading past the array.
    return steps[size_t(std::clamp(index, 0, int(steps.size()) - 1))]->object().localPosition().x;
  };
  int index = _run->getBetIndex();
  for (size_t i = 0; i < steps.size(); ++i) steps[i]->object().setLocalScale(int(i) == index ? 1.3f : 1);
  // Stores the new step as seen while reading the old one, so the jump plays once for each change.
  int before = std::exchange(_run->lastBetIndex, index);
  // The sign follows the direction. From 0 to 100 the fire draws back to -10, runs on to 110 and
  // settles at 100; from 100 to 0 it goes to 110, then -10, then 0.
  float to = placeOf(index), from = placeOf(before), beyond = to > from ? 10 : -10;
  // Set even when no jump follows, so that a newly opened popup shows the fire on its step.
  cursorNode->setLocalPosition({from, cursorNode->localPosition().y, 0});
  if (index == before) return;
  sequence(this)
      .append(moveLocalX(cursorNode, from - beyond, 0.1))
      .append(moveLocalX(cursorNode, to + beyond, 0.45))
      .call([] { AudioManager::Instance().playEffectSound(AudioNames::TEMPLE_RUN_MULTIPLIER); })
      .append(moveLocalX(cursorNode, to, 0.1));
}

void TempleRunMainController::onClickBet() {
  if (!_run) return;
  constexpr float Bowl = 140;  // from the number down to its foot
  BattlePassTextTipController::createAndPopup(betLabel->object().toWorld({0, -Bowl, 0}),
                                              LocaleManager::LFormat("temple_run_multiplier_desc", _run->getBet()),
                                              {.heightOffset = 0});
}

void TempleRunMainController::onClickInfo() { RulesPopup::createAndPopup("UI/TempleRunActivity/TempleRunInfoPopup"); }

// After the end closing also claims, so leaving the page does not leave the reward behind.
void TempleRunMainController::onClose() { _run && _run->isCompetitionEnd() ? onClickClaim() : Close(); }

void TempleRunMainController::onClickClaim() {
  if (isClosing() || !_run) return;
  int box = _run->getRankBox(_run->getRank());
  if (std::shared_ptr<OwedReward> owed = _run->claimReward()) {
    // The chest takes over the close callback, so whoever waits goes on after the chest and not
    // when this popup closes. Without a reward the callback stays here for Close.
    TempleRunRewardController::createAndPopup(boxImage->object().position(), owed, box, takeCloseCallback());
  }
  Close();
  EventManager::Instance().TriggerEvent(EventKeys::RefreshRank);  // its icon leaves unseen
}

void TempleRunRewardController::createAndPopup(glm::vec3 from, std::shared_ptr<OwedReward> owed, int box,
                                               std::function<void()> closed) {
  openChest<TempleRunRewardController>(
      {.from = from, .owed = std::move(owed), .closed = std::move(closed), .opensByItself = box < 1},
      [box](TempleRunRewardController& popup) {
        auto show = [&](const char* part, const std::string& sprite) {
          popup.boxNode->find(part)->get<Image>()->setSprite(templeSprite(sprite));
        };
        // Box 0 means that there is no chest to draw: its node is hidden and the popup opens by
        // itself, without waiting for a tap.
        if (box < 1) return popup.boxNode->setActive(false);
        show("closed", format("temple_run_box{0}", box));
        show("open", format("temple_run_box{0}_open", box));
      });
}
