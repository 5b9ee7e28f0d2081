/*
 * Plays a list of levels unattended and keeps a JSON report of revives, time and screws for each
 * level. A switch event puts the tool on the level's screen; play() then stores two game settings,
 * opens the first record and starts a coroutine. A step that gets past the touch lock waits for
 * the animations to rest, closes a finished round, asks for a revive if a screen wants one, and
 * then picks one screw to take out. The steps share _json, whose curLevel selects the record being
 * written, so a round's results must be booked before advance() moves on.
 */
#include "tools/auto_play.h"

#include <cmath>

#include "analytics/log_manager.h"
#include "assets/table_manager.h"
#include "engine/files/files.h"
#include "engine/object/component_class.h"
#include "engine/time/clock.h"
#include "foundation/event_params.h"
#include "foundation/time_util.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "profile/profile_manager.h"
#include "puzzle/rotate_object.h"
#include "puzzle/screens/booster_supple_controller.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "tools/auto_check.h"
#include "ui/core/ui_manager.h"

void switchTool(const IEventParam& wish) {
  // The second argument only carries the tool's type and is not read, which is why callers can
  // pass a null pointer.
  auto turn = []<class Tool>(const auto& wanted, Tool*) {
    Object& screen = hud().object();
    Tool* tool = screen.get<Tool>();
    if (wanted.isOn) {
      (tool ? *tool : screen.add<Tool>()).play(wanted.levelList, wanted.loopTimes);
    } else if (tool) {
      tool->stop();
      destroy(Ref<Component>(tool));
    }
  };
  if (auto* play = dynamic_cast<const AutoPlaySwitch*>(&wish)) turn(*play, (AutoPlay*)nullptr);
  if (auto* check = dynamic_cast<const AutoCheckSwitch*>(&wish)) turn(*check, (AutoCheck*)nullptr);
}

bool LevelRounds::advance() {
  // With levels 6,7 and maxTimes 2, the calls give 6 round 1, 6 round 2, 7 round 1, 7 round 2,
  // then false. At the end curLevel still names the last level, but curTimes is back at 0.
  while (curTimes >= maxTimes) {
    if (openLevelList.empty()) return false;
    curTimes = 0;
    openLevelList.erase(openLevelList.begin());
    closeLevelList.push_back(curLevel);
    if (openLevelList.empty()) return false;
    curLevel = openLevelList.front();
  }
  ++curTimes;
  return true;
}

// --- begin and end ---

void AutoPlay::play(const std::vector<int>& levelList, int times) {
  // Must come before the exchanges below: a second start would otherwise store the bot's own
  // settings as the ones to restore.
  if (IsPlaying) return;
  if (levelList.empty()) return Logging::LogError("<AutoPlay> levelList为空");
  if (times <= 0) return Logging::LogError("<AutoPlay> times应>=1");
  EventManager::Instance().AddListener(EventKeys::ReviveSucc, this, &AutoPlay::onReviveSucc);
  IsPlaying = _isFirst = true;
  _cachedCalculate = std::exchange(ScrewBox::CalculateOutDegreePerScrew, true);
  _cachedIsAutoAdjustRotationCenter =
      std::exchange(static_cast<bool&>(RotateObject::IsAutoAdjustRotationCenter), false);

  CalendarTime now = TimeUtil::getDateTimeNow();
  int group = TableManager::getLevelGroup();
  _suffixName = format("{0}_{1}_{2}_{3}", levelList.front(), levelList.back(), times, group);
  _json = {};
  _json.startTime = fmt::format("{}-{}-{}_{:02}_{:02}", now.year, now.month, now.day, now.hour, now.minute);
  _json.curLevel = levelList.front();
  _json.openLevelList = levelList;
  _json.maxTimes = times;
  _json.level_test = group;
  _tryTimes = _reviveTimes = _firstReviveProgress = 0;
  _startTime = 0;
  _waitingRevive = false;
  // curTimes is still 0, so this books no result and only opens round 1. The checks on levelList
  // and times above guarantee that there is one.
  updateJson();
  run(this, executeAndWait());
}

void AutoPlay::stop() {
  // The exchange lets stop() run twice, as when switchTool() stops the tool and then destroys it;
  // only the first call restores the settings.
  if (!std::exchange(IsPlaying, false)) return;
  RotateObject::IsAutoAdjustRotationCenter = _cachedIsAutoAdjustRotationCenter;
  ScrewBox::CalculateOutDegreePerScrew = _cachedCalculate;
  EventManager::Instance().RemoveListener(EventKeys::ReviveSucc, this, &AutoPlay::onReviveSucc);
}

void AutoPlay::destroyed() { stop(); }

Routine AutoPlay::executeAndWait() {
  while (IsPlaying) {
    // Only the first level is loaded here. Later ones are loaded by oneStep() as soon as a round
    // ends.
    if (std::exchange(_isFirst, false)) co_await doNewLevel();
    co_await oneStep();
    co_await seconds(_loopTime);
  }
  saveFile();
}

Routine AutoPlay::doNewLevel() {
  LogManager::Instance().clearCurLevelFailTimes();
  ProfileManager::Instance().setCurLevel(_json.curLevel);
  auto game = ScrewGame::Instance();
  // Shared by the callback and the waiting routine, so the flag stays valid whichever of them ends
  // first.
  auto started = std::make_shared<bool>(false);
  if (game->object().isActiveInTree()) game->StartLevel(true, [started] { *started = true; });
  GameController::Instance()->homeUIController->refreshLevel();
  co_await until([started] { return *started; });
}

// --- one step ---

Routine AutoPlay::oneStep() {
  if (UIManager::Instance()->interactMask->isForbidTouch()) {
    countTime();
    co_return;
  }
  while (!isAllAnimComplete()) {
    countTime();
    co_await nextFrame();
  }
  // endLoop() reads curLevel, curTimes and _reviveTimes, and updateJson() reads
  // _firstReviveProgress before advancing. Both must therefore run before the counters are
  // cleared. After the last round nothing is saved here; executeAndWait() saves once its loop
  // ends.
  if (checkGameOver()) {
    endLoop();
    if (!updateJson()) co_return stop();
    saveFile();
    _startTime = 0;
    _reviveTimes = _firstReviveProgress = _tryTimes = 0;
    _waitingRevive = false;
    co_await doNewLevel();
  }
  auto screens = UIManager::Instance();
  if (screens->ExistsUI<BoosterSuppleController>() || screens->ExistsUI<ReviveController>()) co_await revive();
  choose();
}

bool AutoPlay::isAllAnimComplete() const { return !ScrewGame::Instance()->play().isMoving(); }

/// Nothing is left to fill: the level is done.
bool AutoPlay::checkGameOver() const {
  // The count of fruitless choices guards against a verdict in the short while when a box is still
  // being replaced: choose() must have found nothing twice in a row.
  return _tryTimes >= _tryLimit && std::ranges::none_of(ScrewGame::Instance()->screwBoxes, [](const auto& box) {
           return box->IsUnlocked() && !box->isOver() && !box->holesFilled() && box->Color() != ScrewColor::None;
         });
}

Routine AutoPlay::revive() {
  auto game = ScrewGame::Instance();
  // Set before the event goes out, so that a ReviveSucc sent during the trigger is not overwritten
  // and then waited for in vain.
  _waitingRevive = true;
  float progress = float(game->curMovedScrewCount()) / float(std::max(1, game->GetScrewLevel()->getScrewTotal()));
  // With 30 of 90 screws moved, the first revive is noted as 33 percent, yet 0.333 is above 0.33
  // and counts in the middle band below.
  if (_reviveTimes++ == 0) _firstReviveProgress = int(std::nearbyint(progress * 100));
  OneAutoPlayJson& record = current();
  ++(progress < 0.33f   ? record.percent_0_33_revive
     : progress < 0.66f ? record.percent_33_66_revive
                        : record.percent_66_100_revive);
  EventManager::Instance().TriggerEvent(EventKeys::AutoAddBoxOrRevive);
  co_await until([this] { return !_waitingRevive; });
}

const BoxPreferenceVo* AutoPlay::findBestBoxColorInStage() const {
  auto game = ScrewGame::Instance();
  const BoxPreferences& boxes = game->play().preferences();
  const auto& vos = game->play().state().screws;
  const BoxPreferenceVo* best = nullptr;
  int bestDegree = INT_MAX;
  for (const auto& slot : game->screwBoxes) {
    if (!slot->IsUnlocked() || slot->isOver() || slot->holesFilled()) continue;
    const BoxPreferenceVo* record = nullptr;
    // The open list is searched first and wins if both lists hold the colour.
    for (const auto* list : {&boxes.boxPreferenceVoList, &boxes.closeBoxVoList}) {
      auto found = std::ranges::find(*list, slot->Color(), &BoxPreferenceVo::Color);
      if (!record && found != list->end()) record = &*found;
    }
    if (!record) continue;
    auto free =
        std::ranges::find(record->openScrewList, eScrewStatus::Free, [&](int id) { return vos[size_t(id)].status; });
    // A box is rated by its first Free screw alone. Ratings of 3, 1 and 1 choose the second box,
    // as a tie keeps the earlier one.
    if (free == record->openScrewList.end() || vos[size_t(*free)].OutDegree >= bestDegree) continue;
    best = record;
    bestDegree = vos[size_t(*free)].OutDegree;
  }
  return best;
}

void AutoPlay::choose() {
  const BoxPreferenceVo* box = findBestBoxColorInStage();
  if (!box) {
    // Two empty choices are tolerated. If checkGameOver() still denies the end after that, the
    // third one stops the bot.
    if (_tryTimes < _tryLimit) return void(++_tryTimes);
    return stop();
  }
  _tryTimes = 0;
  const auto& vos = ScrewGame::Instance()->play().state().screws;
  const ScrewPreferenceVo* candidate = nullptr;
  for (int id : box->openScrewList) {
    const ScrewPreferenceVo& screw = vos[size_t(id)];
    if (screw.status != eScrewStatus::Free) continue;
    if (screw.OutDegree == 1) return doScrewOut(id);
    if (!candidate) candidate = &screw;
  }
  if (!candidate) {
    Logging::LogError("<AutoPlay> 有盒子BoxVo但其OpenScrewList不存在任何状态为Free的钉子");
    return stop();
  }
  // Not reachable yet: the first screw on its way out.
  for (int id : candidate->OutPathScrews) {
    // A blocked screw is approached from outside: one Free screw of degree 1 on its path goes now,
    // and the next step judges the board anew.
    if (id != candidate->id && vos[size_t(id)].status == eScrewStatus::Free && vos[size_t(id)].OutDegree == 1)
      return doScrewOut(id);
  }
  Logging::LogErrorFormat("<AutoPlay> 没有找到id={0}的钉子的前置可解钉子(度为1的)", candidate->id);
  Logging::LogErrorFormat("<AutoPlay> 找不到id为{0}的钉子的次解, 看看是为什么", candidate->id);
  stop();
}

void AutoPlay::doScrewOut(int id) {
  DoScrewOut wish;
  wish.id = id;
  EventManager::Instance().TriggerEvent(EventKeys::DoScrewOut, wish);
}

// --- the report ---

void AutoPlay::countTime() {
  double now = gameClock().gameSeconds();
  // Zero means that no mark is set yet, so the first call of a round only sets one. Marks at 10
  // and 10.5 seconds add 0.5 to the level's total over its rounds.
  if (_startTime != 0) current().time += float(now - _startTime);
  _startTime = now;
}

void AutoPlay::endLoop() {
  OneAutoPlayJson& record = current();
  record.screw_count = ScrewGame::Instance()->play().countScrews();
  int* counts[] = {&record.revive_0, &record.revive_1, &record.revive_2, &record.revive_3, &record.revive_4_plus};
  // Six revives land in the last slot, index 4.
  ++*counts[std::min(_reviveTimes, 4)];
  // Five revives in three rounds give 1.66, cut and not rounded. curTimes is at least 1 here
  // because advance() has counted the round.
  record.average_revive = float(std::floor(double(record.revives()) / _json.curTimes * 100) / 100);
}

bool AutoPlay::updateJson() {
  if (_json.curTimes != 0) {
    OneAutoPlayJson& record = current();
    record.firstReviveProgressList.push_back(_firstReviveProgress);
    int sum = 0, count = 0;
    for (int progress : record.firstReviveProgressList) {
      if (progress > 0) sum += progress, ++count;
    }
    // Rounds noted as 0 are left out, and the division is a whole-number one: 33, 0 and 50 give 83
    // / 2 = 41.
    if (_json.curTimes == _json.maxTimes && count > 0) record.average_first_revive_pos = float(sum / count);
  }
  if (!_json.advance()) return false;
  current().level_id = _json.curLevel;
  current().loop = _json.curTimes;
  return true;
}

void AutoPlay::saveFile() {
  // startTime and the suffix are fixed in play(), so each save of one run uses the same file name.
  writeFile(dataFolder() + "/output/robot/AutoPlay_" + _json.startTime + "_" + _suffixName + ".json",
            writeJson(writeValue(_json)));
  if (ScrewGame::Instance()->gameWin()) ScrewGame::Instance()->showWin();
}
