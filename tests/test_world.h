#pragma once

#include <gtest/gtest.h>

#include "engine/format/format.h"
#include "engine/frame/frame.h"
#include "engine/frame/register_engine.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/object/world.h"
#include "engine/random/random.h"
#include "engine/store/store.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "engine/time/tween.h"
#include "engine/window/screen.h"
#include "services/device_profile.h"

/// When every test begins, whatever day it is run on: noon of Thursday, 24 December 2026.
constexpr int64_t ANoon = 1798113600000;

/// A fresh world on the stepped clock, with an empty store, a plain device and a log that tests can read.
class TestWorld : public testing::Test {
 protected:
  void SetUp() override {
    static bool registered = (registerEngine(), true);
    (void)registered;
    gameClock().setStepped(true);
    setScreenSize({720, 1280});
    resetDevice();
    resetWorld();
    gameClock().setUtcMilliseconds(ANoon);
    store().removeAll();
    gameRandom().seed(1);
    gameLog().keepLines(true);
    gameLog().setLowestShown(Severity::Information);
    gameLog().takeLines();
  }
  void TearDown() override {
    resetWorld();
    gameLog().keepLines(false);
  }
  /// What was logged at a severity since the last question for it.
  std::vector<std::string> logged(Severity severity = Severity::Error) {
    std::vector<LogLine> lines = std::exchange(_unread, {});
    std::ranges::move(gameLog().takeLines(), std::back_inserter(lines));
    std::vector<std::string> texts;
    for (LogLine& line : lines) {
      if (line.severity == severity) {
        texts.push_back(line.text);
      } else {
        _unread.push_back(line);
      }
    }
    return texts;
  }

 private:
  std::vector<LogLine> _unread;
};
