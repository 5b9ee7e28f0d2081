#pragma once

#include <map>

#include "engine/time/routine.h"
#include "puzzle/screw_game.h"
#include "rules/box_value.h"

/// Goes through a list of levels, each a number of times. Both tools of this folder count their way like this.
struct LevelRounds {
  int curLevel = 0, curTimes = 0, maxTimes = 0;
  std::vector<int> openLevelList, closeLevelList;
  /// To the next round, or the next level; false when all are done.
  bool advance();
};

/// Starts and stops the two tools on the level's screen, as the developer's panel wishes.
void switchTool(const IEventParam& wish);

/// Plays levels by itself, through the game's own rules, and writes down how often each had to be revived.
class AutoPlay : public Component {
 public:
  struct OneAutoPlayJson {
    int level_id = 0, loop = 1, screw_count = 0;
    int revive_0 = 0, revive_1 = 0, revive_2 = 0, revive_3 = 0, revive_4_plus = 0;
    float time = 0;
    int percent_0_33_revive = 0, percent_33_66_revive = 0, percent_66_100_revive = 0;
    float average_revive = 0;
    std::vector<int> firstReviveProgressList;
    float average_first_revive_pos = 0;

    int revives() const { return percent_0_33_revive + percent_33_66_revive + percent_66_100_revive; }
    template <class F>
    void fields(F& f) {
      f("level_id", level_id), f("loop", loop), f("screw_count", screw_count), f("revive_0", revive_0);
      f("revive_1", revive_1), f("revive_2", revive_2), f("revive_3", revive_3), f("revive_4_plus", revive_4_plus);
      f("time", time), f("percent_0_33_revive", percent_0_33_revive), f("percent_33_66_revive", percent_33_66_revive);
      f("percent_66_100_revive", percent_66_100_revive), f("average_revive", average_revive);
      f("firstReviveProgressList", firstReviveProgressList), f("average_first_revive_pos", average_first_revive_pos);
    }
  };
  struct AutoPlayJson : LevelRounds {
    std::string startTime;
    int level_test = 0;
    std::map<int, OneAutoPlayJson> dic;
    template <class F>
    void fields(F& f) {
      f("startTime", startTime), f("curLevel", curLevel), f("curTimes", curTimes), f("maxTimes", maxTimes);
      f("openLevelList", openLevelList), f("closeLevelList", closeLevelList), f("level_test", level_test);
      f("dic", dic);
    }
  };

  static inline bool& IsPlaying = ScrewGame::isBotPlaying;
  float _loopTime = 1;  ///< seconds between two steps
  const AutoPlayJson& report() const { return _json; }

  void play(const std::vector<int>& levelList, int times);
  void stop();
  void destroyed() override;

 private:
  Routine executeAndWait();
  Routine doNewLevel();
  Routine oneStep();
  Routine revive();
  bool isAllAnimComplete() const;
  bool checkGameOver() const;
  bool updateJson();
  void endLoop();
  void choose();
  const BoxPreferenceVo* findBestBoxColorInStage() const;
  void doScrewOut(int id);
  void countTime();
  void saveFile();
  void onReviveSucc() { _waitingRevive = false; }
  OneAutoPlayJson& current() { return _json.dic[_json.curLevel]; }

  AutoPlayJson _json;
  int _reviveTimes = 0, _firstReviveProgress = 0, _tryTimes = 0;
  static constexpr int _tryLimit = 2;
  bool _isFirst = false, _waitingRevive = false;
  bool _cachedIsAutoAdjustRotationCenter = true, _cachedCalculate = true;
  std::string _suffixName;
  double _startTime = 0;
};
