#pragma once

#include "game/game_world.h"

/// A game whose process can be killed at any moment, with its progress on a disk.
class MortalWorld : public GameWorld {
 protected:
  void SetUp() override {
    GameWorld::SetUp();
    quitNow();
    store().open(disk = folder() + "/progress.db");
    start();
  }
  void TearDown() override {
    GameWorld::TearDown();
    store().close();
  }
  static std::string folder() { return dataFolder(); }
  static ProfileManager& player() { return ProfileManager::Instance(); }

  /// The disk as it is at this moment; nothing of the running frame is finished.
  void killNow() {
    static int count = 0;
    const std::string copy = folder() + fmt::format("/killed{}.db", ++count), before = std::exchange(disk, copy);
    for (const char* companion : {"", "-wal"}) {
      std::error_code none;
      std::filesystem::copy_file(before + companion, copy + companion, none);
    }
    resetWorld();
    store().open(copy);
    start();
  }
  std::string disk;
};
