#pragma once

#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "engine/files/files.h"

/// Runs a game in a process of its own, which ends without a word when it returns. No other thread goes with it, so
/// this is for the store and what is kept there; `KilledPurchase` shows how to kill the whole game.
inline pid_t startGameOfItsOwn(const std::function<void()>& game) {
  pid_t process = fork();
  if (process == 0) {
    try {
      game();
    } catch (const std::exception& problem) {
      fprintf(stderr, "%s\n", problem.what());
      _exit(1);
    }
    _exit(0);
  }
  return process;
}

/// The same to its end; what it answered, 0 when all went well.
inline int playOnItsOwn(const std::function<void()>& game) {
  int status = 0;
  waitpid(startGameOfItsOwn(game), &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

/// The disk of saved games, mostly for a process of its own. It loses at a power cut whatever was not flushed, can kill
/// the game in place of any of its writes, and can be full.
class TestDisk {
 public:
  static constexpr int Killed = 9;  ///< what the game answers then

  explicit TestDisk(int writesUntilKilled = -1) {
    _writesLeft = writesUntilKilled;
    isFull = isCrowded = false;
    _disk = *usual();
    _disk.zName = "test";
    _disk.xOpen = [](sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* gotFlags) {
      int result = usual()->xOpen(usual(), name, file, flags, gotFlags);
      if (result != SQLITE_OK || !name) return result;
      keep(_names[file] = name);
      sqlite3_io_methods& watched = _watched.emplace_back(*file->pMethods);
      static auto* write = watched.xWrite;
      watched.xWrite = [](sqlite3_file* file, const void* bytes, int size, sqlite3_int64 place) {
        if (_writesLeft-- == 0) _exit(Killed);
        sqlite3_int64 room = 0;
        if (isCrowded) file->pMethods->xFileSize(file, &room);
        if (isFull || (isCrowded && place + size > room)) return SQLITE_FULL;
        return write(file, bytes, size, place);
      };
      watched.xSync = [](sqlite3_file* file, int) { return keep(_names[file]), SQLITE_OK; };
      file->pMethods = &watched;
      return result;
    };
    sqlite3_vfs_register(&_disk, 1);
  }
  ~TestDisk() { sqlite3_vfs_unregister(&_disk); }
  static inline bool isFull = false;
  static inline bool isCrowded = false;  ///< what there is may be written over, but no file grows
  static void cutPower() {
    for (const auto& [name, bytes] : _flushed) writeFile(name, bytes);
  }

 private:
  static sqlite3_vfs* usual() {
    static sqlite3_vfs* disk = sqlite3_vfs_find(nullptr);
    return disk;
  }
  static void keep(const std::string& name) { _flushed[name] = readFile(name).value_or(""); }

  sqlite3_vfs _disk;
  static inline int _writesLeft = -1;
  static inline std::deque<sqlite3_io_methods> _watched;
  static inline std::map<sqlite3_file*, std::string> _names;
  static inline std::map<std::string, std::string> _flushed;
};
