#pragma once

#include "foundation/event_keys.h"
#include "tools/auto_play.h"

/// Loads levels one after the other and writes down what is wrong with them.
class AutoCheck : public Component {
 public:
  struct OneAutoCheckJson {
    int level_id = 0;
    bool isCorrect = false;
    std::string wrongLog;
    template <class F>
    void fields(F& f) {
      f("level_id", level_id), f("isCorrect", isCorrect), f("wrongLog", wrongLog);
    }
  };
  struct AutoCheckJson : LevelRounds {
    std::map<int, OneAutoCheckJson> dic;
    template <class F>
    void fields(F& f) {
      f("curTimes", curTimes), f("maxTimes", maxTimes), f("curLevel", curLevel), f("openLevelList", openLevelList);
      f("closeLevelList", closeLevelList), f("dic", dic);
    }
  };

  static bool IsPlaying;
  float _loopTime = 1;
  const AutoCheckJson& report() const { return _json; }

  void play(const std::vector<int>& levelList, int times);
  void stop();
  void destroyed() override { stop(); }

 private:
  Routine executeAndWait();
  Routine doNewLevel();
  Routine oneStep();
  bool updateJson();
  void saveFile();
  void onAutoCheckMsg(const AutoCheckMsg& verdict);

  AutoCheckJson _json;
  bool _isFirst = false, _isResponse = false, _cachedCalculate = true;
};

/// What a loaded level has against being finished; empty when nothing. The checker asks it of each level.
std::string faultOfLevel(const LevelPlay& level);
