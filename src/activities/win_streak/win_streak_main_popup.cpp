/*
 * Shows the tower with one box per tier and moves the hero from the streak shown last to the
 * present one. Open builds the tower, places hero, bar and view at the old count and then starts
 * the change as a routine: a fall to the ground if the count went down, and a climb if it is above
 * 0. Hero and bar take their heights from the same _tower, and the view goes along until the
 * player scrolls. The clouds at the end of the file drift on their own.
 */
#include "activities/win_streak/win_streak_main_popup.h"

#include "activities/activity_entrance.h"
#include "activities/win_streak/win_streak_cell.h"
#include "assets/locale_manager.h"
#include "engine/object/world.h"
#include "foundation/util.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/rules_popup.h"

namespace {
constexpr float CellHeight = 533, TopHeight = 800;
constexpr float FollowFrom = 722;  // the hero's height from which the view goes along
}  // namespace

void WinStreakMainPopupController::createAndPopup(bool isShowStartAnim, std::function<void()> closeCallback,
                                                  std::function<void()> eventCallback) {
  // The setup captures by reference and moves the callbacks out, so it has to run before this call
  // returns, and before Open reads _isShowStartAnim.
  UIManager::Instance()->OpenPopup<WinStreakMainPopupController>([&](WinStreakMainPopupController& popup) {
    popup._isShowStartAnim = isShowStartAnim;
    popup._beginsToClose = std::move(closeCallback);
    popup.setCloseCallback(std::move(eventCallback));
  });
}

void WinStreakMainPopupController::Open() {
  UIPopupBase::Open();
  _act = WinStreakActivity::getActivity();
  // model() dereferences _act, so nothing below may run without an activity.
  if (!_act) return;
  _act->updateAutoPopupDic();
  showLeftTime(*this, text_time, _act);
  buildTower();
  // Each platform on the way adds 0.7 s, with 1 s as the least; a streak of 0 shortens the result.
  // Three platforms give 2.1 s, or 1.47 s at 0 wins. climb and fall set their own upper limits.
  const double flight = _tower.platformsBetween(model().lastWinNum, model().curWinNum) * 0.7;
  _duration = std::max(1.0, flight) * (model().curWinNum == 0 ? 0.7 : 1);

  const int wins = model().curWinNum, shown = model().lastMainPopupWinNum;
  const bool hasNews = model().isPlayMainPopupAnim && shown != wins;
  model().isPlayMainPopupAnim = false;
  model().lastMainPopupWinNum = wins;  // it counts as shown from here on, also for whoever closes the tower early
  // With news the hero starts at the old count, so that the routine has a way to cover.
  showAt(hasNews ? shown : wins);
  if (hasNews) _change = run(this, showChange(shown, wins));
  if (_isShowStartAnim) run(this, lookDown());
  // When time is up and boxes wait, claiming is the only way out: the close button goes, and
  // onClose claims too while btn_claim_all is active.
  const bool endsNow = _act->isTimeOut() && model().isAnyRewardCanGet();
  btn_close->setActive(!endsNow);
  btn_claim_all->setActive(endsNow);
  if (endsNow) mist->setLocalScale(1.5f);  // no box shows its own button behind that one
  const bool isTop = model().totalWinNum >= model().maxWinNum;
  desLabel->setText(LocaleManager::L(isTop ? EnumTextKey::win_streak_top : EnumTextKey::win_streak_popup_desc));
}

void WinStreakMainPopupController::Close() {
  if (isClosing()) return;
  UIPopupBase::Close();
  // The callback is emptied before it is called, so it can't run twice.
  if (auto told = std::exchange(_beginsToClose, {})) told();
}

// --- the tower ---

void WinStreakMainPopupController::buildTower() {
  // Both values are the layout's own and must be read before showAt or a scroll moves anything;
  // the hero's serves as the ground.
  _originPlayerPosY = node_player->object().anchoredPosition().y;
  _cloudOriginY = node_cloud->localPosition().y;
  const auto& tiers = model().Config->rewardList;
  const float tower = CellHeight * float(tiers.size());
  // Ten tiers make a tower of 5330 and a content height of 5330 + 533 + 800 = 6663.
  content->setHeight(tower + CellHeight + TopHeight);
  scrollview->onChanged.add([this] { moveClouds(); });
  scrollview->setPosition(0);
  for (size_t i = 0; i < tiers.size(); ++i) {
    Object& made = instantiate(*levelCell, node_level_cell.get());
    made.setFirstSibling();  // lower ones stand in front
    made.setLocalPosition({0, CellHeight * float(i + 1), 0});
    auto& cell = *made.get<WinStreakOneCellController>();
    // The sign moves to a parent of its own, apart from the boxes. The cell still finds its label,
    // because setIndex searches from the sign and not from the cell.
    cell.img_level_bg->object().setParent(node_level_bg.get());
    cell.setIndex(int(i), *this);
    if (i + 1 == tiers.size()) cell.showTopNode();
    // _tower.wins and _levels grow together, since showWins uses one index for both.
    _tower.wins.push_back(tiers[i].wins);
    _levels.push_back(cell.img_level_bg);
  }
  img_progress_bg->setHeight(tower + 10);
  img_progress->object().setHeight(tower);
  // moveBar divides by this height, so the tower has to be built before showAt.
  _tower.height = int(tower);
}

/// Signs of tiers that are reached glow, and flash when the hero passes them.
void WinStreakMainPopupController::showWins(int wins, bool flashes) {
  // moveBar calls this at each step, so an unchanged number returns early. _shownWins starts at
  // -1, which lets a first call with 0 draw the signs.
  if (std::exchange(_shownWins, wins) == wins) return;
  text_arrow_win->setText(std::to_string(wins));
  for (size_t i = 0; i < _levels.size(); ++i) {
    _levels[i]->setSprite(streakSprite(_tower.wins[i] <= wins ? "level_on" : "level"));
    if (flashes && _tower.wins[i] == wins) scale(&_levels[i]->object(), 1, 0.4).from(glm::vec3(1.3f)).ease(backOut);
  }
}

/// The bar and its arrow, in step with the hero.
void WinStreakMainPopupController::moveBar(int wins, double seconds) {
  // Read before the movement starts, because showWins changes _shownWins on the way.
  const bool climbs = seconds > 0 && wins > _shownWins;
  const float from = img_progress->fill(), to = float(_tower.heightOf(wins)) / float(_tower.height);
  img_arrow->setActive(true);
  // The number follows from the bar's height: on a tower of 5330 a fill of 0.5 gives 2665, the
  // arrow stands at 2677, and winsAt(2665) is shown.
  auto show = [this, climbs](double fill) {
    img_progress->setFill(float(fill));
    const float height = float(fill) * float(_tower.height);
    img_arrow->setAnchoredPosition({img_arrow->anchoredPosition().x, height + 12});
    showWins(_tower.winsAt(int(std::lround(height))), climbs);
  };
  auto arrived = [this, wins] { img_arrow->setActive(!_tower.isPlatform(wins)); };
  if (seconds > 0) {
    tweenValue(from, to, seconds, show).ease(sineIn).owner(this).onComplete(arrived);
  } else {
    show(to);
    arrived();
  }
}

// --- the hero ---

float WinStreakMainPopupController::playerPlace(int wins) const {
  // Zero wins means the ground, which has its place from the layout; elsewhere he stands 50 above
  // a platform's height, or 20 above a point between two.
  if (wins == 0) return _originPlayerPosY;
  return float(_tower.heightOf(wins)) + (_tower.isPlatform(wins) ? 50.0f : 20.0f);
}

void WinStreakMainPopupController::showAt(int wins) {
  moveBar(wins, 0);
  Object& hero = node_player->object();
  hero.setAnchoredPosition({hero.anchoredPosition().x, playerPlace(wins)});
  node_player->play(idle(wins));
  standAt(wins);
  // follow() does nothing unless the view is travelling, so this has to come first.
  scrollview->beginTravel();
  follow();
}

/// On a platform he stands behind what is in front of it.
void WinStreakMainPopupController::standAt(int wins) {
  if (wins > 0 && _tower.isPlatform(wins)) node_player->object().setSiblingIndex(1);
}

/// Until the player looks around with a finger.
void WinStreakMainPopupController::follow() {
  if (!scrollview->isTravelling()) return;
  const float place = content->toLocal(node_player->object().position()).y - content->rectangle().min.y;
  // With the hero at 1222 and a room of 2000 the position is 500 / 2000 = 0.25. Below 722 the
  // clamp keeps the view at the bottom, and a room of 0 is left out to avoid dividing by it.
  const float above = place - FollowFrom;
  if (scrollview->room() > 0) scrollview->setPosition(std::clamp(above / scrollview->room(), 0.0f, 1.0f));
}

void WinStreakMainPopupController::moveClouds() {
  const glm::vec3 place = node_cloud->localPosition();
  // The clouds move by their height beyond TopHeight over the whole scroll: a node 1800 high sinks
  // by 1000 from bottom to top, slower than a taller tower.
  const float way = node_cloud->size().y - TopHeight;
  node_cloud->setLocalPosition({place.x, _cloudOriginY - scrollview->position() * way, place.z});
}

Routine WinStreakMainPopupController::showChange(int before, int wins) {
  // From 6 to 2 he falls to the ground first and then climbs to 2; from 6 to 0 he only falls.
  if (wins < before) co_await fall();
  if (wins > 0) co_await climb(wins);
}

Routine WinStreakMainPopupController::climb(int wins) {
  node_player->play("up");
  co_await seconds(0.5);
  node_player->queue("up_idle");
  const double time = std::min(_duration, 3.0);
  const float place = playerPlace(wins);
  // The bar gets the same time and easing as the flight below; if one changes, the other must too.
  moveBar(wins, time);
  Tween flight = moveAnchored(&node_player->object(), {node_player->object().anchoredPosition().x, place}, time);
  flight.ease(sineIn).onStep([this] { follow(); });
  // The landing is queued shortly before arrival, and only for a platform; between platforms he
  // goes straight to his idle.
  co_await until([flight] { return flight.remaining() <= 0.33; });
  if (_tower.isPlatform(wins)) node_player->queue("up_end");
  node_player->queue(idle(wins));
  co_await flight;
  // Waits for the flight's end, since it changes the order in which he is drawn.
  standAt(wins);
}

Routine WinStreakMainPopupController::fall() {
  co_await seconds(0.5);
  node_player->play("down");
  // He stays in place until the "down" animation reaches its "audio" event; only then do bar and
  // hero drop.
  co_await node_player->event("audio");
  node_player->queue("down_idle");
  const double time = std::min(_duration, 2.0);
  moveBar(0, time);
  Tween flight =
      moveAnchored(&node_player->object(), {node_player->object().anchoredPosition().x, _originPlayerPosY}, time);
  flight.ease(sineIn).onStep([this] { follow(); });
  co_await until([flight] { return flight.remaining() <= 0.2; });
  node_player->queue("down_end");
  node_player->queue("idle0");
  co_await flight;
}

/// The whole tower from its top, before the first win.
Routine WinStreakMainPopupController::lookDown() {
  _isShowStartAnim = false;
  scrollview->setPosition(1);
  co_await seconds(0.7);
  // A touch during the pause ends the travel, and then the view stays where the player put it.
  if (scrollview->isTravelling()) scrollTo(scrollview, 0, 4).ease(sineInOut).owner(this);
}

void WinStreakMainPopupController::cheer() {
  if (_change.isRunning()) return;  // he flies or falls
  node_player->play("open");
  node_player->queue("open_idle");
  node_player->queue(idle(model().curWinNum));
}

// --- buttons ---

void WinStreakMainPopupController::onClickInfo() {
  RulesPopup::createAndPopup("UI/ActivityWinStreak/WinStreakInfoPopup");
}

void WinStreakMainPopupController::onClickClaimAll() {
  if (!_act || isClosing()) return;
  // Hidden first, because onClose asks whether this button is active: a later close then closes
  // instead of claiming again.
  btn_claim_all->setActive(false);
  claimAllWinStreakBoxes(
      *_act, "jetpack_rise",
      [self = Ref(this)] {
        // The reward popup may outlast this one, so the Ref is tested before use.
        if (self) self->Close();
      },
      this);
}

// --- clouds ---

void WinStreakCloud::start() { run(this, drift()); }

Routine WinStreakCloud::drift() {
  const glm::vec2 area = object().size();
  const Ref<Object> cloud = &picture->object();
  auto between = [](glm::vec2 range) { return Util::getRandomFloat(range.x, range.y); };
  // The first pass starts anywhere in the area and is invisible half the time, so that several
  // clouds don't set off together. Later passes wait, then cross from the left edge to the right:
  // from -500 to 500 in an area 1000 wide.
  for (bool isFirst = true;; isFirst = false) {
    picture->setSprite(streakSprite(format("winstreak_cloud_{0}", gameRandom().integer(1, 4))));
    picture->setNativeSize();
    picture->setColour({1, 1, 1, isFirst && Util::randomBoolean() ? 0.0f : 1.0f});
    const float from = isFirst ? between({-area.x / 2, area.x / 2}) : -area.x / 2;
    cloud->setLocalPosition({from, between({-area.y / 2, area.y / 2}), 0});
    if (!isFirst) co_await seconds(between(delay_one_turn));
    co_await moveLocalX(cloud, area.x / 2, between(time_one_turn)).ease(linear);
  }
}
