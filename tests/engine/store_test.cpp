#include "engine/store/store.h"

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/files/files.h"
#include "test_world.h"

class StoreTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    file = dataFolder() + "/game.store";
  }
  /// Runs a game of its own, which ends without a word when it returns.
  static pid_t start(const std::function<void()>& game) {
    pid_t process = fork();
    if (process == 0) {
      game();
      _exit(0);
    }
    return process;
  }
  std::string file;
};

TEST_F(StoreTest, AKilledGameLosesAtMostItsRunningFrame) {
  int committed = 0;
  for (int life = 0; life < 60; ++life) {
    int reports[2];
    ASSERT_EQ(pipe(reports), 0);
    pid_t game = start([&] {
      Store store;
      store.open(file);
      for (int frame = store.integer("frame") + 1;; ++frame) {
        store.set("frame", frame);
        store.set("coins", frame * 3);
        store.set("share", float(frame) / 4);
        store.set("model", std::string(size_t(frame % 50) * 100, char('a' + frame % 26)));
        if (frame % 3 == 0) store.remove("gift");
        if (frame % 3 == 1) store.set("gift", frame);
        store.save();
        [[maybe_unused]] ssize_t put = write(reports[1], &frame, sizeof frame);
      }
    });
    close(reports[1]);
    auto hear = [&, frame = 0]() mutable {
      return read(reports[0], &frame, sizeof frame) == sizeof frame && (committed = frame, true);
    };
    for (int frames = gameRandom().integer(0, 5); frames > 0; --frames) ASSERT_TRUE(hear());
    std::this_thread::sleep_for(std::chrono::microseconds(gameRandom().integer(0, 300)));
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    while (hear()) continue;
    close(reports[0]);

    Store store;
    store.open(file);
    int frame = store.integer("frame");
    ASSERT_TRUE(frame == committed || frame == committed + 1) << frame << " after " << committed;
    committed = frame;
    if (frame == 0) continue;
    ASSERT_EQ(store.integer("coins"), frame * 3);
    ASSERT_EQ(store.number("share"), float(frame) / 4);
    ASSERT_EQ(store.text("model"), std::string(size_t(frame % 50) * 100, char('a' + frame % 26)));
    ASSERT_EQ(store.integer("gift", -1), frame % 3 == 0 ? -1 : frame - frame % 3 + 1);
  }
}

TEST_F(StoreTest, AFullDiskLosesNothingOnceThereIsRoomAgain) {
  pid_t game = start([&] {
    Store store;
    store.open(file);
    store.set("coins", 5);
    store.save();
    signal(SIGXFSZ, SIG_IGN);
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    rlimit full{16384, room.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    store.set("model", std::string(100000, 'm'));
    store.set("coins", 7);
    store.save();
    setrlimit(RLIMIT_FSIZE, &room);
    store.set("level", 2);
    store.save();
  });
  int status = 0;
  waitpid(game, &status, 0);
  ASSERT_EQ(status, 0);
  Store store;
  store.open(file);
  EXPECT_EQ(store.text("model").size(), 100000u);
  EXPECT_EQ(store.integer("coins"), 7);
  EXPECT_EQ(store.integer("level"), 2);
}

TEST_F(StoreTest, ADamagedFileNeverStopsTheStart) {
  {
    Store store;
    store.open(file);
    for (int i = 0; i < 3000; ++i) store.set("key" + std::to_string(10000 + i), i);
  }
  auto size = std::filesystem::file_size(file);
  {
    std::fstream damage(file, std::ios::in | std::ios::out | std::ios::binary);
    damage.seekp(std::streamoff(size * 3 / 4));
    damage << std::string(size / 8, '\xff');
  }
  Store store;
  store.open(file);
  EXPECT_EQ(store.integer("key10001"), 1) << "what can be read is kept";
  EXPECT_EQ(logged().size(), 1u);
  store.set("new", 1);
  store.close();
  store.open(file);
  EXPECT_EQ(store.integer("key10001") + store.integer("new"), 2);
  store.close();

  std::ofstream(file) << "no store at all, and long enough to be taken for one by its size alone.............";
  store.open(file);
  store.set("new", 2);
  store.close();
  store.open(file);
  EXPECT_EQ(store.integer("new"), 2);
}

TEST_F(StoreTest, TwoGamesDoNotShareAFolder) {
  Store store;
  store.open(file);
  store.set("coins", 1);
  store.save();
  pid_t second = start([&] {
    try {
      Store other;
      other.open(file);
    } catch (const std::runtime_error&) {
      _exit(3);
    }
  });
  int status = 0;
  waitpid(second, &status, 0);
  EXPECT_EQ(WEXITSTATUS(status), 3);
}
