/*
 * Starts levels one after another, checks how each is built and writes the verdicts to a JSON
 * file. play prepares the run and starts the loop; doNewLevel starts a level and sends its verdict
 * as an AutoCheckMsg event; onAutoCheckMsg records it and sets _isResponse, which lets oneStep
 * move on. When no level is left, stop ends the loop and the file is saved after it.
 */
#include "tools/auto_check.h"

#include "engine/files/files.h"
#include "foundation/event_params.h"
#include "foundation/time_util.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "profile/profile_manager.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"

bool AutoCheck::IsPlaying = false;

// Returns the first fault found, or an empty text when there is none, which doNewLevel reads as
// correct. With boxes of three, 9 screws pass and 7 don't, as one would be left over.
std::string faultOfLevel(const LevelPlay& level) {
  int screws = level.countScrews();
  if (screws == 0 || screws % ScrewsInBox != 0) return format("{0} screws do not fill boxes of three", screws);
  for (int piece = 0; piece < int(level.graph().countPieces()); ++piece) {
    if (level.graph().holders(piece).empty()) return format("no screw holds piece {0}", piece);
  }
  for (const ScrewPreferenceVo& vo : level.state().screws) {
    if (vo.OutDegree < 1 || vo.OutDegree >= ScrewPreferenceVo::Unresolved)
      return format("screw_{0} can't leave", vo.id);
  }
  return {};
}

void AutoCheck::play(const std::vector<int>& levelList, int times) {
  if (IsPlaying) return;
  if (levelList.empty()) return Logging::LogError("<AutoCheck> levelList为空");
  if (times < 1) return Logging::LogError("<AutoCheck> times应>=1");
  // The refusals above come before this, so a rejected call leaves no listener, flag or changed
  // setting behind.
  EventManager::Instance().AddListener(EventKeys::AutoCheckMsg, this, &AutoCheck::onAutoCheckMsg);
  IsPlaying = _isFirst = true;
  // The former setting is kept for stop to put back.
  _cachedCalculate = std::exchange(ScrewBox::CalculateOutDegreePerScrew, true);
  _json = {};
  _json.curLevel = levelList.front();
  _json.openLevelList = levelList;
  _json.maxTimes = times;
  _isResponse = false;
  updateJson();
  Logging::LogFormat("<{0}> 准备新关卡: {1}", "AutoCheck", _json.curLevel);
  run(this, executeAndWait());
}

void AutoCheck::stop() {
  // A second call returns here, so the setting is restored once per run.
  if (!std::exchange(IsPlaying, false)) return;
  ScrewBox::CalculateOutDegreePerScrew = _cachedCalculate;
  EventManager::Instance().RemoveListener(EventKeys::AutoCheckMsg, this, &AutoCheck::onAutoCheckMsg);
}

Routine AutoCheck::executeAndWait() {
  while (IsPlaying) {
    // Only the first level is started here; each later one is started at the end of oneStep.
    if (std::exchange(_isFirst, false)) co_await doNewLevel();
    co_await oneStep();
    co_await seconds(_loopTime);
  }
  saveFile();
}

Routine AutoCheck::doNewLevel() {
  // StartLevel is given no level number, so the profile must hold it first.
  ProfileManager::Instance().setCurLevel(_json.curLevel);
  auto game = ScrewGame::Instance();
  auto started = std::make_shared<bool>(false);
  if (game->object().isActiveInTree()) game->StartLevel(true, [started] { *started = true; });
  GameController::Instance()->homeUIController->refreshLevel();
  // The check reads the level's screws and graph, so it waits until the start has been reported
  // and the level itself has finished starting.
  co_await until([started, game] { return *started && game->GetScrewLevel() && game->GetScrewLevel()->StartFinished; });
  AutoCheckMsg verdict;
  verdict.wrongLog = faultOfLevel(game->play());
  verdict.isCorrect = verdict.wrongLog.empty();
  EventManager::Instance().TriggerEvent(EventKeys::AutoCheckMsg, verdict);
}

void AutoCheck::onAutoCheckMsg(const AutoCheckMsg& verdict) {
  // The verdict is filed under curLevel, which therefore may not advance before it has arrived. A
  // level judged again overwrites its earlier verdict.
  OneAutoCheckJson& record = _json.dic[_json.curLevel];
  record.isCorrect = verdict.isCorrect;
  record.wrongLog = verdict.wrongLog;
  _isResponse = true;
  if (auto level = ScrewGame::Instance()->GetScrewLevel()) level->CheckScrewCritical();
}

Routine AutoCheck::oneStep() {
  co_await until([this] { return _isResponse; });
  Logging::LogFormat("<{0}> 本关卡: {1} 结束", "AutoCheck", _json.curLevel);
  if (!updateJson()) {
    Logging::Log("<AutoCheck> 无其他可执行关卡, AutoPlay结束 ");
    co_return stop();
  }
  Logging::LogFormat("<{0}> 准备新关卡: {1}, 当前执行: {2}/{3}", "AutoCheck", _json.curLevel, _json.curTimes,
                     _json.maxTimes);
  // This must be cleared before the level starts, because doNewLevel sends the verdict before it
  // returns. Cleared afterwards, it would wipe out that answer and the next wait would not end.
  _isResponse = false;
  co_await doNewLevel();
}

bool AutoCheck::updateJson() {
  // When there is nothing to advance to, no record is added, so the file gets no entry without a
  // level behind it.
  if (!_json.advance()) return false;
  _json.dic[_json.curLevel].level_id = _json.curLevel;
  return true;
}

void AutoCheck::saveFile() {
  Logging::Log("<AutoCheck> 输出json文件");
  CalendarTime now = TimeUtil::getDateTimeNow();
  // The name goes down to the minute, with hour 9 and minute 5 written as 09_05, so two runs saved
  // within one minute share a path.
  std::string file = dataFolder() + fmt::format("/output/robot/AutoCheck_{}-{}-{}_{:02}_{:02}.json", now.year,
                                                now.month, now.day, now.hour, now.minute);
  writeFile(file, writeJson(writeValue(_json)));
  Logging::Log("<AutoCheck> JSON 文件已保存到: " + file);
  if (ScrewGame::Instance()->gameWin()) ScrewGame::Instance()->showWin();
}
