#include <fcntl.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "engine/files/files.h"
#include "engine/system_screen/system_screen.h"
#include "services/device_services.h"
#include "test_world.h"

namespace {

/// On a desktop that opens links as a script says.
class Links : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    setenv("PATH", (dataFolder() + ":" + _path).c_str(), true);
  }
  void TearDown() override {
    setenv("PATH", _path.c_str(), true);
    scriptSystemScreens({});
    TestWorld::TearDown();
  }
  static void openWith(const std::string& script) {
    const std::string opener = dataFolder() + "/xdg-open";
    ASSERT_TRUE(writeFile(opener, "#!/bin/sh\n" + script + "\n"));
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
  }
  /// What the system does takes its time, however fast the game runs.
  static void playFor(int milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    step(2);
  }

 private:
  const std::string _path = std::getenv("PATH");
};

TEST_F(Links, ThePlayerSeesAnAddressThatNothingOpens) {
  constexpr int Kept = 57;
  ASSERT_EQ(dup2(STDOUT_FILENO, Kept), Kept);
  const struct {
    std::string script;
    bool isOpened;
    const char* address = "https://larkvane.example";
  } cases[] = {
      {"exit 0", true},
      {"exit 3", false},
      {"kill -9 $$", false},
      {format("[ ! -e /proc/$$/fd/{0} ]", Kept), true},  // a browser keeps none of the game's files open
      {"exit 0", false, "file:///etc/passwd"},
  };
  const std::string asked = dataFolder() + "/xdg-open.asked";
  for (const auto& [script, isOpened, address] : cases) {
    SCOPED_TRACE(script);
    openWith("touch $0.asked\n" + script);
    int alerts = 0;
    scriptSystemScreens([&](const std::string&) { return ++alerts, "0"; });
    for (int tap = 0; tap < 3; ++tap) deviceServices().openLink(address);
    for (int wait = 0; wait < 1000 && alerts == 0 && !std::filesystem::exists(asked); ++wait) playFor(10);
    for (int wait = 0; wait < 10; ++wait) playFor(20);
    EXPECT_EQ(alerts, isOpened ? 0 : 1);
    EXPECT_EQ(logged().size(), isOpened ? 0u : 1u);
    std::filesystem::remove(asked);
    runFor(2);
  }
  close(Kept);
}

/// It was closed by the player, or has crashed: the page was there.
TEST_F(Links, ABrowserMayEndAsItLikes) {
  openWith("sleep 0.2; exit 1");
  deviceServices().openLink("https://larkvane.example");
  runFor(20);  // in no time
  std::this_thread::sleep_for(std::chrono::milliseconds(400));
  runFor(1);
  EXPECT_EQ(logged(), std::vector<std::string>());
}

}  // namespace
