/*
 * Plays games in child processes that are killed, run out of disk space, lose power or find
 * damaged files, then opens the same file again and checks what survived. A child mostly ends by a
 * kill or by _exit, neither of which runs destructors, so its store is never closed properly.
 * StoreTest gives each test the path of its file. DamagedStore also keeps the bytes of a played
 * game in memory and writes them back before each case. Exit codes carry a child's verdict to the
 * test.
 */
#include "engine/store/store.h"

#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/files/files.h"
#include "engine/store/database.h"
#include "killed_game.h"
#include "test_world.h"

class StoreTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    file = dataFolder() + "/game.store";
  }
  std::string file;
};

TEST_F(StoreTest, AKilledGameLosesAtMostItsRunningFrame) {
  int committed = 0;
  // All lives play on in one file, so each starts from the frame that the last one left.
  for (int life = 0; life < 60; ++life) {
    int reports[2];
    ASSERT_EQ(pipe(reports), 0);
    pid_t game = startGameOfItsOwn([&] {
      Store store;
      store.open(file);
      for (int frame = store.integer("frame") + 1;; ++frame) {
        store.set("frame", frame);
        store.set("coins", frame * 3);
        store.set("share", float(frame) / 4);
        // Length and letter both depend on the frame, so a text from another frame shows: frame 27
        // stores 2700 times 'b'.
        store.set("model", std::string(size_t(frame % 50) * 100, char('a' + frame % 26)));
        // The gift goes in every third frame, comes back in the next and stays untouched in the
        // one after. After frame 5 it is still the 4 of frame 4, after frame 6 it is missing.
        if (frame % 3 == 0) store.remove("gift");
        if (frame % 3 == 1) store.set("gift", frame);
        store.endFrame();
        // The report follows endFrame, so a frame that was heard of must be in the file. A kill
        // between the two leaves the file one frame ahead.
        [[maybe_unused]] ssize_t put = write(reports[1], &frame, sizeof frame);
      }
    });
    // As long as this process held the writing end, read would wait forever after the child's
    // death instead of reporting the end of the pipe.
    close(reports[1]);
    // Waits for one report and takes it over only if all of its bytes came; false means that the
    // pipe has ended.
    auto hear = [&, frame = 0]() mutable {
      return read(reports[0], &frame, sizeof frame) == sizeof frame && (committed = frame, true);
    };
    // A random number of frames and then a random moment spread the kills over all parts of a
    // frame, even before the first is done.
    for (int frames = gameRandom().integer(0, 5); frames > 0; --frames) ASSERT_TRUE(hear());
    std::this_thread::sleep_for(std::chrono::microseconds(gameRandom().integer(0, 300)));
    kill(game, SIGKILL);
    // Once the child is gone no report can follow, so emptying the pipe yields the last frame it
    // told of.
    waitpid(game, nullptr, 0);
    while (hear()) continue;
    close(reports[0]);

    Store store;
    store.open(file);
    int frame = store.integer("frame");
    ASSERT_TRUE(frame == committed || frame == committed + 1) << frame << " after " << committed;
    committed = frame;
    // This life ended before any frame was saved, so there is nothing to compare.
    if (frame == 0) continue;
    ASSERT_EQ(store.integer("coins"), frame * 3);
    ASSERT_EQ(store.number("share"), float(frame) / 4);
    ASSERT_EQ(store.text("model"), std::string(size_t(frame % 50) * 100, char('a' + frame % 26)));
    ASSERT_EQ(store.integer("gift", -1), frame % 3 == 0 ? -1 : frame - frame % 3 + 1);
  }
}

/// As if the disk were full for longer files.
void limitFiles(rlim_t bytes) {
  // Without this the signal would end the process at the first write beyond the limit; ignored, it
  // lets the write fail with an error.
  signal(SIGXFSZ, SIG_IGN);
  // Only the soft limit changes, so that a later call can raise it again.
  const rlimit room{bytes, RLIM_INFINITY};
  setrlimit(RLIMIT_FSIZE, &room);
}

TEST_F(StoreTest, AFullDiskLosesNothingOnceThereIsRoomAgain) {
  pid_t game = startGameOfItsOwn([&] {
    Store store;
    bool isDelivered = false;
    store.open(file);
    store.set("coins", 5);
    store.endFrame();
    // The model of 100000 bytes can't fit below this limit, so the frames that follow can't be
    // saved for now.
    limitFiles(16384);
    store.set("model", std::string(100000, 'm'));
    store.set("coins", 7);
    store.onceSaved([&] { isDelivered = true; });
    // Each frame changes the level, so each has something to save and tries again. The last one
    // leaves a 2, which must be in the file at the end.
    for (int frame = 0; frame < 3; ++frame) {
      store.set("level", frame);
      store.endFrame();
    }
    if (isDelivered) _exit(2);  // the shop would forget what was bought
    limitFiles(RLIM_INFINITY);
    store.save();  // as when the game is left: nothing else has changed
    store.endFrame();
    _exit(isDelivered ? 0 : 3);
  });
  int status = 0;
  waitpid(game, &status, 0);
  // Zero means a normal exit with code 0. Code 2 stands for a delivery told too early, 3 for one
  // that was not told even with room.
  ASSERT_EQ(status, 0);
  Store store;
  store.open(file);
  EXPECT_EQ(store.text("model").size(), 100000u);
  EXPECT_EQ(store.integer("coins"), 7);
  EXPECT_EQ(store.integer("level"), 2);
}

/// What fills it may be the game's own log.
TEST_F(StoreTest, AFullDiskHasTheRoomOfTheLog) {
  {
    // The inner block closes this store before the child opens the file, as two at once are
    // refused. It leaves about 100000 bytes of toys.
    Store before;
    before.open(file);
    for (int i = 0; i < 200; ++i) before.set(format("toy{0}", i), std::string(500, 't'));
  }
  playOnItsOwn([&] {
    TestDisk disk;
    Store store;
    store.open(file);
    for (int coins = 1; coins <= 100; ++coins) {
      TestDisk::isCrowded = coins > 10;  // all at once would not fit in there
      store.set("coins", coins);
      // The models add up to 50500 bytes over the hundred frames, though only the last 1000 belong
      // to the final state.
      store.set("model", std::string(size_t(coins) * 10, 'm'));
      store.endFrame();
    }
    _exit(0);
  });
  Store store;
  store.open(file);
  EXPECT_EQ(store.integer("coins"), 100);
}

/// A saved game of one good start and what was played since, as a killed process leaves it.
class DamagedStore : public StoreTest {
 protected:
  using Files = std::map<std::string, std::string>;

  // The first store is closed properly and holds 'a' everywhere; the child then writes 'b' and
  // leaves without closing. The letter thus tells whether a value is from the last good start or
  // from the newest state.
  void SetUp() override {
    StoreTest::SetUp();
    {
      Store store;
      store.open(file);
      for (int i = 0; i < Keys; ++i) store.set(key(i), std::string(50, 'a'));
    }
    playOnItsOwn([&] {
      Store store;
      store.open(file);
      for (int i = 0; i < Keys; ++i) store.set(key(i), std::string(50, 'b'));
      store.endFrame();
      _exit(0);
    });
    for (const auto& entry : std::filesystem::directory_iterator(dataFolder()))
      left[entry.path().filename()] = *readFile(entry.path());
    ASSERT_GT(left[Name + "-wal"].size(), 10000u) << "the newest state lies in a companion of the file";
  }
  // The folder is emptied first, or files that the previous case left, such as a rescued one,
  // would count for this case. No store may be open in it meanwhile.
  void put(const Files& files) const {
    std::filesystem::remove_all(dataFolder());
    std::filesystem::create_directories(dataFolder());
    for (const auto& [name, bytes] : files) std::ofstream(dataFolder() + "/" + name, std::ios::binary) << bytes;
  }
  /// Everything is there, new or from the last good start; and whatever is played now is kept.
  void expectWhole() const {
    // The first round must find no "new" and sets it to 1, the second must find that 1. So what is
    // set after a rescue has to outlast closing and opening.
    for (int value = 1; value <= 2; ++value) {
      Store store;
      store.open(file);
      int lost = 0;
      for (int i = 0; i < Keys; ++i) {
        std::string text = store.text(key(i));
        // Each key is judged by itself, so a mix of old and new values passes; only a missing or
        // garbled one is lost.
        lost += text != std::string(50, 'a') && text != std::string(50, 'b');
      }
      EXPECT_EQ(lost, 0);
      EXPECT_EQ(store.integer("new"), value - 1);
      store.set("new", value);
    }
  }
  static std::string key(int i) { return "key" + std::to_string(1000 + i); }

  static constexpr int Keys = 300;
  const std::string Name = "game.store";
  Files left;
};

TEST_F(DamagedStore, StartsAndSavesWhateverWasDamaged) {
  std::map<std::string, Files> cases{{"nothing", left}};
  // Starts the case from an untouched copy of all files and hands the bytes of the main file to
  // the change.
  auto damage = [&](const std::string& what, auto change) { change((cases[what] = left)[Name]); };
  for (size_t place = 0; place < 100; ++place) {
    damage(format("byte {0} of the header", place), [&](std::string& bytes) { bytes[place] = char(bytes[place] + 3); });
  }
  for (size_t size : {0, 1, 50, 511, 4096, 5000, 12288})
    damage(format("cut to {0}", size), [&](std::string& bytes) { bytes.resize(size); });
  for (size_t page = 0; page * 4096 < left[Name].size(); ++page)
    damage(format("page {0}", page), [&](std::string& bytes) { bytes.replace(page * 4096, 4096, 4096, '\xff'); });
  damage("another kind of file", [](std::string& bytes) { bytes.assign(9000, 'x'); });
  cases["the file is gone"] = left, cases["the file is gone"].erase(Name);
  cases["only the copy is left"] = {{Name + ".copy", left[Name + ".copy"]}};
  cases["no copy"] = left, cases["no copy"].erase(Name + ".copy");
  // The log cases ignore the bytes they are given and reach into their own case by name, which
  // works because damage has stored the copy before it calls them.
  damage("an empty log", [&](std::string&) { cases["an empty log"][Name + "-wal"].clear(); });
  damage("half a log", [&](std::string&) { cases["half a log"][Name + "-wal"].resize(9000); });
  damage("a damaged log", [&](std::string&) { cases["a damaged log"][Name + "-wal"].replace(5000, 99, 99, 'x'); });
  int rescues = 0;
  for (const auto& [what, files] : cases) {
    SCOPED_TRACE(what);
    put(files);
    expectWhole();
    std::string kept = file + ".damaged";
    if (std::filesystem::exists(kept)) {
      ++rescues;
      // Setting a file aside must not alter a byte of it. Where the case has no main file, at()
      // throws, so a rescue of nothing fails as well.
      EXPECT_TRUE(readFile(kept) == files.at(Name));
      EXPECT_TRUE(readFile(kept + "-wal").value_or("") == files.at(Name + "-wal")) << "others may rescue more";
    }
  }
  // Without a single rescue the checks above would have been skipped in every case.
  EXPECT_GT(rescues, 0);
}

TEST_F(DamagedStore, KeepsWhatIsPlayedWhateverElseTheTableHas) {
  // A column that may be empty, one that must not be but has a default, and a trigger that refuses
  // every insert.
  for (const char* change :
       {"ALTER TABLE pairs ADD COLUMN more", "ALTER TABLE pairs ADD COLUMN more NOT NULL DEFAULT 1",
        "CREATE TRIGGER never BEFORE INSERT ON pairs BEGIN SELECT RAISE(ABORT, 'no'); END"}) {
    SCOPED_TRACE(change);
    put(left);
    // The database is a temporary and is gone at the end of this line, before a store opens the
    // file.
    Database(file).runAll(change);
    expectWhole();
  }
}

/// Root may write everywhere.
bool becomeNobody(const std::string& folder) {
  constexpr unsigned Nobody = 65534;
  if (geteuid() != 0) return true;
  bool isGiven = chown(folder.c_str(), Nobody, Nobody) == 0;
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    // The call stands before isGiven, so the remaining files are handed over even after one has
    // failed.
    isGiven = chown(entry.path().c_str(), Nobody, Nobody) == 0 && isGiven;
  }
  // The group goes first, since without root's rights it could no longer be changed.
  return isGiven && setegid(Nobody) == 0 && seteuid(Nobody) == 0;
}

TEST_F(DamagedStore, AFileThatCantBeWrittenLosesNothing) {
  put(left);
  EXPECT_EQ(playOnItsOwn([&] {
              if (!becomeNobody(dataFolder())) _exit(2);
              // Only the file is read-only; its folder now belongs to the child's user.
              std::filesystem::permissions(file, std::filesystem::perms::owner_read);
              Store store;
              store.open(file);
              for (int i = 0; i < Keys; ++i) {
                if (store.text(key(i)) != std::string(50, 'b')) _exit(3);  // not those of an older copy
              }
              // No frame is ended here; the value is kept when the store is destroyed at the end
              // of the lambda.
              store.set("new", 1);
            }),
            0);
  Store after;
  after.open(file);
  EXPECT_EQ(after.integer("new"), 1);
  EXPECT_EQ(after.text(key(0)), std::string(50, 'b'));
}

TEST_F(DamagedStore, AFileThatCantBeReadIsLeftAsItIs) {
  using std::filesystem::perms;
  for (perms rights : {perms::owner_write, perms::owner_read}) {  // nobody reads it; or only a copy, which has no room
    put(left);
    EXPECT_EQ(playOnItsOwn([&] {
                if (!becomeNobody(dataFolder())) _exit(2);
                std::filesystem::permissions(file, rights);
                // Half the size of the file is too little for a full copy, so opening can't get
                // around the missing right that way.
                limitFiles(left[Name].size() / 2);
                try {
                  Store().open(file);
                } catch (const std::runtime_error&) {
                  _exit(0);
                }
                _exit(3);
              }),
              0);
    const std::filesystem::directory_iterator now(dataFolder());
    // As many files as before means that no partial copy was left behind.
    EXPECT_EQ(size_t(std::distance(begin(now), end(now))), left.size()) << "half a copy would fill the disk";
    std::filesystem::permissions(file, perms::owner_read | perms::owner_write);
    Store after;
    after.open(file);
    EXPECT_EQ(after.text(key(0)), std::string(50, 'b'));
  }
}

TEST_F(DamagedStore, MayBeKilledAgainWhileItIsRescued) {
  using Time = std::chrono::steady_clock;
  constexpr int Lives = 60;
  left[Name][67] ^= 1;  // all can still be read, and is newer than in the copy
  put(left);
  const Time::time_point begin = Time::now();
  // One undisturbed rescue is timed to know over what span the kills must be spread.
  playOnItsOwn([&] { Store().open(file); });
  const Time::duration rescue = Time::now() - begin;  // on this machine
  for (int life = 0; life < Lives; ++life) {
    put(left);
    pid_t game = startGameOfItsOwn([&] { Store().open(file); });
    // The wait grows evenly with each life, from nothing to just under a full rescue: life 30 of
    // 60 is killed about halfway.
    std::this_thread::sleep_for(rescue * life / Lives);
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    expectWhole();
    Store after;
    after.open(file);
    // expectWhole would accept the older values, too. Here everything was readable, so only the
    // newest will do.
    for (int i = 0; i < Keys; ++i) ASSERT_EQ(after.text(key(i)), std::string(50, 'b')) << life;
  }
}

TEST_F(StoreTest, APowerCutTakesNothingThatWasSavedNorWhatWasThereBeforeAPause) {
  // Plays in a child whose power is cut at the end, then returns the coins and "seen" as the next
  // start finds them. The file stays between calls, so each run builds on the one before.
  auto playAndCutPower = [&](const std::function<void()>& play) {
    playOnItsOwn([&] {
      TestDisk disk;
      store().open(file);
      play();
      disk.cutPower();
    });
    Store after;
    after.open(file);
    return std::pair(after.integer("coins"), after.integer("seen"));
  };
  // The coins were saved explicitly and survive, while "seen" came in a later frame without a save
  // and goes with the power.
  EXPECT_EQ(playAndCutPower([] {
              store().set("coins", 1);
              store().save();
              step();
              store().set("seen", 1);
              step();
            }),
            std::pair(1, 0));
  EXPECT_EQ(playAndCutPower([] {
              store().set("coins", 2);
              store().save();
              step();
            }),
            std::pair(2, 0));
  // Here suspend alone must bring "seen" to the disk, without a save. The 2 coins are still those
  // of the run before.
  EXPECT_EQ(playAndCutPower([] {
              store().set("seen", 2);
              step();
              suspend();
              step();
            }),
            std::pair(2, 2));
}

TEST_F(StoreTest, AFrameIsKeptWholeOrNotAtAll) {
  // The run that breaks off comes first and must leave neither value, so the second starts with an
  // empty store. There step() ends the frame, and both values arrive together.
  for (bool ends : {false, true}) {
    const int answer = playOnItsOwn([&] {
      store().open(file);
      bool told = false;
      store().set("coins", 100);
      store().onceSaved([&] { told = true; });  // as a shop's order that is delivered
      store().writeWithFrame([] { store().set("claimed", 1); });
      if (!ends || told) _exit(0);
      step();
      _exit(told ? 0 : 1);
    });
    EXPECT_EQ(answer, 0);
    Store after;
    after.open(file);
    EXPECT_EQ(after.integer("coins"), ends ? 100 : 0);
    EXPECT_EQ(after.integer("claimed"), ends ? 1 : 0);
  }
}

TEST_F(StoreTest, TwoGamesDoNotShareAFolder) {
  Store store;
  store.open(file);
  store.set("coins", 1);
  store.endFrame();
  pid_t second = startGameOfItsOwn([&] {
    try {
      Store other;
      other.open(file);
    } catch (const std::runtime_error&) {
      _exit(3);
    }
  });
  int status = 0;
  waitpid(second, &status, 0);
  // The 3 comes only from the catch, so opening must have thrown while the first store was still
  // open.
  EXPECT_EQ(WEXITSTATUS(status), 3);
}
