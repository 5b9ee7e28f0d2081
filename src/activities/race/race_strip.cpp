/*
 * Shows the race inside another popup as an invitation, a row of boats or a podium place. init
 * picks the view, and layOut gives the cell at each index the player of that place in the ranking.
 * After a gain in places, overtake plays the change from the old order to the new, and comeUp
 * reorders cellList to match. The buttons hide the host popup and pass on a callback that brings
 * it back.
 */
#include "activities/race/race_strip.h"

#include "activities/activity_entrance.h"
#include "activities/race/race_main_controller.h"
#include "activities/rival_faces.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/time/tween.h"
#include "foundation/network_util.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

Ref<Object> RaceLevelBottom::createBottomView(Object& parent, UIPopupBase& popup) {
  RaceActivity* race = RaceActivity::getRaceActivity();
  auto resource = race ? ResManager::Instance()->LoadScenePrefab("RaceActivity", "RaceBottom") : nullptr;
  if (!resource) return nullptr;
  Object& strip = instantiate(*resource, &parent);
  UIManager::AddButtonClickSound(strip);
  auto& bottom = *strip.get<RaceLevelBottom>();
  bottom._race = race;
  bottom._popup = &popup;
  bottom.init(true);
  return &strip;
}

void RaceLevelBottom::init(bool showAnim) {
  bool isOver = !_race || !_race->isOpen() || _race->getLeftTime() < 1;
  object().setActive(!isOver);
  if (isOver) return;
  bool isRacing = _race->getStatus() == RaceActivity::Racing;
  int rank = _race->getSelfRank();
  bool hasWon = isRacing && _race->goalComplete() && rank >= 1 && rank <= 3;
  // Exactly one of the three nodes is shown, as hasWon implies isRacing.
  startNode->setActive(!isRacing);
  finishNode->setActive(hasWon);
  cellNode->setActive(isRacing && !hasWon);
  if (hasWon) finishLabel->setText(LocaleManager::L(format("race_reward_{0}", rank)));
  if (hasWon) finishNode->find("box")->get<Image>()->setSprite(raceSprite(format("boat_race_box{0}", rank)));
  if (!isRacing || hasWon) return;

  // Laid out twice to learn where the player's cell stands now and where it stood before. Rising
  // from fourth to second is -165 to 125. The old order stays on screen as the start of the
  // animation; if he has not moved to the right, the present one is restored.
  layOut(false);
  if (!showAnim || !_ownCell || _race->getChangedValue() <= 0) return;
  float now = _ownCell->localPosition().x;
  layOut(true);
  float before = _ownCell->localPosition().x;
  if (now <= before) return layOut(false);
  _overtaking = run(this, overtake(before, now));
}

/// The first one lies farthest to the right, behind the finish once he has arrived.
void RaceLevelBottom::layOut(bool beforeLastWin) {
  constexpr float FirstPlace = 270, Width = 145, FinishWidth = 42, Finish = 366;  // who has arrived is seen whole
  std::vector<ActivityPlayer*> ranking = _race->getSortedPlayer(beforeLastWin);
  const ActivityPlayer* self = &*_race->getActivityData()->selfData;
  int arrived = 0;
  for (size_t i = 0; i < cellList.size(); ++i) {
    Object& cell = *cellList[i];
    cell.setActive(i < ranking.size());
    if (i >= ranking.size()) continue;
    const ActivityPlayer& player = *ranking[i];
    const bool isSelf = &player == self, isHome = player.curScore >= RaceActivity::RaceGoalLevel;
    arrived += isHome;
    auto picture = [&](const char* part, const std::string& sprite) {
      cell.find(part)->get<Image>()->setSprite(raceSprite(sprite));
    };
    picture("boat/rankIcon", format("boat_race_rank{0}", int(i) + 1));
    picture("boat/cellBack", isSelf ? "boat_race_cell2" : "boat_race_cell1");
    picture("boat/cellBack/img_content_back", isSelf ? "boat_race_cell_content2" : "boat_race_cell_content1");
    Object& portrait = *cell.find("boat/avatar");
    isSelf ? showOwnPortrait(portrait) : showPortrait(portrait, player.avatarId, player.frameId);
    showPlayerName(*cell.find("boat/playerName")->get<Label>(), player.name, player.passId, isSelf);
    cell.find("boat/cellBack/img_content_back/countLabel")
        ->get<Label>()
        ->setText(format("{0}/{1}", player.curScore, int(RaceActivity::RaceGoalLevel)));
    // The third place lies at 270 - 2 * 145 = -20, or at 22 once he has arrived.
    cell.setLocalPosition({FirstPlace - float(i) * Width + (isHome ? FinishWidth : 0), cell.localPosition().y, 0});
    if (isSelf) _ownCell = &cell;
  }
  // The line moves left by one cell for each arrival: 366 with none, 76 with two, which is between
  // the second at 167 and the third at -20.
  terminalLine->setLocalPosition({Finish - Width * float(arrived), terminalLine->localPosition().y, 0});
}

/// The player's boat dives away, those between fall back by one place each, and it comes up before them.
Routine RaceLevelBottom::overtake(float from, float to) {
  // Must equal the Width in layOut, or the cells would jump when comeUp lays them out again.
  constexpr float Width = 145;
  Ref<Animator> boat = _ownCell->get<Animator>();
  co_await seconds(0.4);
  boat->trigger("leave");
  co_await boat->ended();
  Tween movement;
  for (const Ref<Object>& cell : cellList) {
    float place = cell->localPosition().x;
    // Takes the cells right of the old place up to the new one, with a margin of 1 for rounding.
    // From -165 to 125, those at -20 and 125 move.
    const bool fallsBack = cell != _ownCell && cell->isActive() && place > from && place <= to + 1;
    if (fallsBack) movement = moveLocalX(cell, place - Width, 0.5);
  }
  co_await movement;  // all of them: the last one begun ends last
  comeUp();
  co_await boat->ended();
}

/// Each keeps his boat, or another would stay under water.
void RaceLevelBottom::comeUp() {
  Ref<Animator> boat = _ownCell->get<Animator>();
  const std::vector<ActivityPlayer*> ranking = _race->getSortedPlayer(false);
  const auto own = std::ranges::find(cellList, _ownCell);
  const auto place =
      cellList.begin() + (std::ranges::find(ranking, &*_race->getActivityData()->selfData) - ranking.begin());
  // Moves the player's cell forward and the overtaken ones back by one: with P as his, A B C P E
  // becomes A P B C E. layOut goes by index, so the cell that dived is his again and the others
  // stay where they have slid. If his place is already right, nothing moves.
  if (place < own) std::rotate(place, own, own + 1);
  layOut(false);
  boat->trigger("enter");
}

// --- its buttons lead away from the popup and back ---

std::function<void()> RaceLevelBottom::leavePopup() {
  // An animation cut short is brought to its end at once, so the boat does not stay under water.
  if (_overtaking.isRunning()) _overtaking.stop(), comeUp();
  _popup->FakeHide(false);
  object().setActive(false);
  return [self = Ref(this), popup = _popup] {
    if (popup) popup->popup();
    if (self) self->init(false);
  };
}

void RaceLevelBottom::onClickStart() {
  if (isTooLateToJoin(_race.get())) return object().setActive(false);
  if (!NetworkUtil::isNetworkConnected()) return TipsController::showBlackTips(EnumTextKey::common_no_internet);
  // Building the callback already hides the popup, so the checks that may turn the player back
  // come first.
  RaceMainController::createAndPopup(*_race, leavePopup(), true);
}

void RaceLevelBottom::onClickInfo() {
  if (_race) _race->openActivityMain(leavePopup(), "auto");
}
