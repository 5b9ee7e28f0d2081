/*
 * Checks the real permission bits and links in the data folder: what the game writes there is for
 * its owner alone, and a write never passes through a symbolic link. The fixture opens the folder
 * to others and leave() plants files they can read, so a test sees whether the game's own code
 * closes them again.
 */
#include <fcntl.h>
#include <sys/stat.h>

#include <filesystem>

#include "engine/files/files.h"
#include "engine/store/database.h"
#include "services/attribution.h"
#include "services/report_file.h"
#include "test_world.h"

namespace {

using std::filesystem::perms;

/// In a folder that others may look into, with files that an earlier version left open to them.
class OwnFiles : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    std::filesystem::permissions(dataFolder(), perms(0755));
  }
  static bool isOpenToOthers(const std::string& path) {
    // The mask covers group and others, and one bit is enough: 0644 leaves 044 and is open, 0600
    // leaves nothing.
    return (std::filesystem::status(path).permissions() & perms(077)) != perms::none;
  }
  static std::string leave(const std::string& name, const std::string& bytes) {
    const std::string path = dataFolder() + "/" + name;
    EXPECT_TRUE(writeFile(path, bytes, Readers::Everybody));
    // Without this check a strict umask could make the file private from the start, and the test
    // would prove nothing.
    EXPECT_TRUE(isOpenToOthers(path));
    return path;
  }
};

TEST_F(OwnFiles, NobodyElseReadsWhatLogsThePlayerIn) {
  leave("install.id", "device-1");
  leave("analytics.log", "");
  // The first Store only makes the file, which is then opened to 0644; the second one meets it as
  // an old file.
  Store written;
  written.open(dataFolder() + "/progress.db");
  written.close();
  std::filesystem::permissions(dataFolder() + "/progress.db", perms(0644));

  Store saved;
  saved.open(dataFolder() + "/progress.db");
  saved.set("deviceId", "device-1");
  saved.endFrame();
  Database(dataFolder() + "/backend.db").runAll("CREATE TABLE secrets (value)");
  ReportFile("analytics.log").write({{"user", "device-1"}});
  std::string id;
  attributionService().getId([&](const std::string& known) { id = known; });
  step();
  EXPECT_EQ(id, "device-1");
  // Going through the whole folder also catches files that a database puts beside its own.
  for (const auto& entry : std::filesystem::directory_iterator(dataFolder())) {
    EXPECT_FALSE(isOpenToOthers(entry.path())) << entry.path();
  }
}

TEST_F(OwnFiles, AFolderOfThePlayersStaysAsItIsAndANewOneIsHisAlone) {
  const std::string before = dataFolder(), isNew = before + "/new/folder";
  setDataFolder(before);
  EXPECT_TRUE(isOpenToOthers(before)) << "there may be more in it than the game";
  setDataFolder(isNew);
  EXPECT_FALSE(isOpenToOthers(isNew));
  setDataFolder(before);
}

TEST_F(OwnFiles, WhatTheGameWritesFollowsNoLink) {
  const std::string startFile = dataFolder() + "/.profile";
  for (const char* name : {"analytics.log", "user.dat", "user.dat.new"}) {
    writeFile(startFile, "the player's own");
    // A link can't be made under a name that exists, and the round before may have left a file
    // there.
    std::filesystem::remove(dataFolder() + "/" + name);
    std::filesystem::create_symlink(startFile, dataFolder() + "/" + name);
    ReportFile("analytics.log").write({{"event", "$(touch here)"}});
    writeFile(dataFolder() + "/user.dat", "a user");
    EXPECT_EQ(readFile(startFile), "the player's own") << name;
  }
  EXPECT_EQ(readFile(dataFolder() + "/user.dat"), "a user");
  // Opening a pipe for writing normally blocks until somebody reads it. Nobody does here, so a log
  // that waited would hang the test.
  mkfifo((dataFolder() + "/pipe.log").c_str(), 0600);
  ReportFile("pipe.log").write({{"event", "waits for nobody"}});
}

}  // namespace
