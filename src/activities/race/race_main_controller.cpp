/*
 * Lays a race out as lanes of boats and decides what follows when the popup is left. Open fills
 * the course at once, or the search popup's answer does so later. fillCourse gives each lane a
 * player and his place, fillLane sails the boat from the last score to the present one, and arrive
 * and celebrate follow at the finish. Places passed between these methods count from 0, ranks in
 * texts and buttons from 1.
 */
#include "activities/race/race_main_controller.h"

#include "activities/activity_entrance.h"
#include "activities/race/race_popups.h"
#include "activities/rival_faces.h"
#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/time/tween.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "profile/owed_reward.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

std::shared_ptr<const Sprite> raceSprite(const std::string& name) {
  auto atlas = ResManager::Instance()->loadCommonAtlas("race_atlas");
  return atlas ? atlas->find(name) : nullptr;
}

void RaceMainController::createAndPopup(RaceActivity& race, std::function<void()> closed, bool search) {
  auto course = UIManager::Instance()->OpenPopup<RaceMainController>([&](RaceMainController& popup) {
    popup._race = &race;
    popup._search = search;
    popup.setCloseCallback(std::move(closed));
  });
  if (search && course) {
    // The answer comes later, so the course is checked again before it is filled. A failed search
    // leaves it open with empty lanes and a tip.
    RaceSearchController::createAndPopup(race, [course](bool found) {
      if (!found) TipsController::showBlackTips(EnumTextKey::error_timeout);
      if (found && course) course->fillCourse();
    });
  }
}

void RaceMainController::Open() {
  UIPopupBase::Open();
  AdManager::Instance().hideBanner();  // it would lie on the last lane
  showLeftTime(*this, timeLabel, Ref<ActivityBase>(_race));
  contentLabel->setText(LocaleManager::L(EnumTextKey::race_join_default));
  claimNode->setActive(false);
  for (const auto& medal : medals) medal->object().setActive(false);
  for (const auto& lane : lanes) {  // nobody is there until a race runs
    for (const char* part : {"ship", "start/avatar", "start/name"}) lane->find(part)->setActive(false);
  }
  if (!_search) fillCourse();
}

// --- the course ---

bool RaceMainController::isOnPodium() const {
  return _race && _race->goalComplete() && _race->getSelfRank() >= 1 && _race->getSelfRank() <= 3;
}

void RaceMainController::fillCourse() {
  const ActivityData& data = *_race->getActivityData();
  if (!data.selfData) return;
  // Places are found by address: the list points at the very players passed to fill, so a copy
  // would not be found and would count as behind the last.
  std::vector<ActivityPlayer*> ranking = _race->getSortedPlayer();
  auto fill = [&](size_t lane, const ActivityPlayer& player) {
    int place = int(std::ranges::find(ranking, &player) - ranking.begin());
    fillLane(lane, player, place, lane == 0);
  };
  fill(0, *data.selfData);
  for (size_t lane = 1; lane < lanes.size(); ++lane) {
    // Lanes beyond the list of seats fall back to their own order. With seats {3, 0}, lane 1 shows
    // rival 3, lane 2 rival 0 and lane 3 rival 2. A number without a rival leaves its lane empty.
    size_t seat = lane <= data.seats.size() ? size_t(data.seats[lane - 1]) : lane - 1;
    if (seat < data.robotData.size()) fill(lane, data.robotData[seat]);
  }
  // Comes after the lanes, since fillLane takes each boat's starting point from lastScore.
  _race->updateLastScore();

  contentLabel->setText(!_race->curRoundFinish() ? LocaleManager::LFormat("race_desc", int(RaceActivity::RaceGoalLevel))
                        : isOnPodium()           ? LocaleManager::L(format("race_win_{0}", _race->getSelfRank()))
                                                 : LocaleManager::L("race_join_fail"));
  EventManager::Instance().TriggerEvent(EventKeys::RefreshRank);
}

void RaceMainController::fillLane(size_t lane, const ActivityPlayer& player, int place, bool isSelf) {
  constexpr float Start = -138, Distance = 300, PadStart = -115, PadLonger = 229;
  const bool pad = DeviceHelper::Instance()->IsPad();
  // The goal is at least 1 because it divides below, and the cap keeps a boat from passing its
  // end.
  const int goal = std::max<int>(1, RaceActivity::RaceGoalLevel), score = std::min(player.curScore, goal);
  // Turns points into x: from none to the goal a boat covers -138 to 162, on a pad -253 to 276.
  auto placeFor = [=](double points) {
    return Start + (pad ? PadStart : 0) + float(points / goal) * (Distance + (pad ? PadLonger : 0));
  };

  Object& root = *lanes[lane];
  for (const char* part : {"start/avatar", "start/name"}) root.find(part)->setActive(true);
  isSelf ? showOwnPortrait(*root.find("start/avatar"))
         : showPortrait(*root.find("start/avatar"), player.avatarId, player.frameId);
  showPlayerName(*root.find("start/name")->get<Label>(), player.name, player.passId, isSelf);

  Ref<Object> ship = root.find("ship");
  Ref<Label> count = ship->find("score")->get<Label>();
  auto show = [count](double points) { count->setText(points >= 1 ? std::to_string(int(points)) : ""); };
  // Capped by the present score, so no boat glides backwards. With a goal of 30, a last score of
  // 12 and 15 now, it starts at 12 and sails to 15.
  const int before = std::min(player.lastScore, score);
  const bool hasNews = before < score, hasArrived = score >= goal;
  // A boat whose arrival was seen before stays hidden; its lane goes straight to arrive, without a
  // celebration.
  ship->setActive(hasNews || !hasArrived);
  ship->setLocalPosition({placeFor(before), ship->localPosition().y, 0});
  show(before);
  if (place < 3 && player.curScore > 0) {
    Object& medal = medals[size_t(place)]->object();
    medal.setActive(true);
    medal.setLocalPosition({medal.localPosition().x, root.localPosition().y, 0});
  }
  if (!hasNews) {
    if (hasArrived) arrive(lane, place, isSelf);
    return;
  }
  // The count and the boat both wait 0.25 seconds, and the count ends 0.05 before the boat. One
  // that arrives sails 200 farther than its score alone would take it.
  tweenValue(before, score, 0.65, show).owner(this).delay(0.25);
  sequence(this)
      .wait(0.25)
      .append(moveLocalX(ship, placeFor(score) + (hasArrived ? 200 : 0), 0.7))
      .call([this, lane, place, isSelf, hasArrived, ship] {
        if (!hasArrived) return;
        ship->setActive(false);
        arrive(lane, place, isSelf);
        celebrate(place, isSelf);
        if (isSelf) AudioManager::Instance().playEffectSound(AudioNames::BOAT_RACE_WIN);
      });
}

/// Whoever is on the podium finds a chest behind the finish; the player's waits for him.
void RaceMainController::arrive(size_t lane, int place, bool isSelf) {
  if (place >= 3) return;
  Ref<Image> medal = medals[size_t(place)];
  // The image that served as the medal now shows the chest. Pictures count from 1, so place 0
  // takes boat_race_box1.
  if (!isSelf) return medal->setSprite(raceSprite(format("boat_race_box{0}", place + 1)));
  medal->object().setActive(false);
  claimNode->setActive(true);
  claimRank->setSprite(raceSprite(format("boat_race_{0}", place + 1)));
  claimBox->setSprite(raceSprite(format("boat_race_box{0}", place + 1)));
  claimNode->setLocalPosition({claimNode->localPosition().x, lanes[lane]->localPosition().y, 0});
}

/// Flames for the player's own boat, ribbons for a rival's.
void RaceMainController::celebrate(int place, bool isSelf) {
  if (place >= int(medals.size())) return;
  // Needs arrive to have run: it hides the player's medal and puts claimBox in his lane instead.
  const Ref<Image>& chest = isSelf ? claimBox : medals[size_t(place)];
  EffectManager::Instance()->showUIParticleEffect(isSelf ? "BoatFlames" : "BoatRibbons", &object(),
                                                  chest->object().position());
}

// --- its buttons ---

void RaceMainController::showPrize(int rank) {
  RaceRankRewardTipController::createAndPopup(_race->getRankReward(rank - 1),
                                              medals[size_t(rank) - 1]->object().position(), rank);
}

void RaceMainController::showTreasure(int rank) {
  Object* chest = object().findDeep(format("chest{0}", rank));
  RaceRewardTipsController::createAndPopup(_race->getRankReward(rank - 1), chest->position());
}

void RaceMainController::onClickClaim() {
  if (isClosing() || !isOnPodium()) return;
  // Rank and position are read before the claim and isFinished after it, since claiming may change
  // the race.
  int rank = _race->getSelfRank();
  glm::vec3 from = claimBox->object().position();
  std::shared_ptr<OwedReward> owed = _race->claimReward();
  if (!owed) return;
  bool isOver = _race->isFinished();
  // The close callback moves on to the chest popup, which passes it to the next race or, when
  // there is none, runs it.
  RaceRewardController::createAndPopup(from, owed, rank, [race = _race, isOver, closed = takeCloseCallback()] {
    if (!isOver && race) return race->openActivityMain(closed, "auto");
    EventManager::Instance().TriggerEvent(EventKeys::RaceCloseEntrance);
    if (closed) closed();
  });
  Close();
  EventManager::Instance().TriggerEvent(EventKeys::RefreshRank);
}

// A podium place may stay unclaimed while the activity lasts; once that has ended, leaving claims
// it, and onClickClaim does the closing. Without a podium place the round is finished, and the
// next race opens if finishCurRound returns false.
void RaceMainController::onClose() {
  if (isClosing()) return;
  if (_race && _race->curRoundFinish()) {
    if (isOnPodium()) {
      if (_race->activityEnd()) return onClickClaim();  // there is no later
    } else if (!_race->finishCurRound()) {
      _race->openActivityMain(takeCloseCallback(), "auto");  // the next race
    }
  } else if (_race && _race->activityEnd()) {
    _race->finishActivity();
  }
  if (_race) _race->tellAbout(EventKeys::ActivityStatusChanged);  // an icon that leaves does so unseen
  Close();
}
