/*
 * Serves reads from memory and, once a file is open, sends changes there too, inside a transaction
 * that endFrame commits. endFrame first lets the waiting records write, then commits, flushes if
 * asked, and last runs what waited for the disk. While _incomplete is set, the file lags behind
 * memory, and commit tries to bring it level through writeAll.
 */
#include "engine/store/store.h"

#include "engine/log/log.h"

Store::Store() = default;
Store::~Store() { close(); }

void Store::open(const std::string& file) {
  close();
  auto opened = std::make_unique<StoreFile>(file);
  // Should this throw, _file stays empty and the store goes on in memory alone.
  _values = opened->open();
  _file = std::move(opened);
}

void Store::close() {
  commit();
  _file.reset();
  _incomplete = false;
}

void Store::noteWritten(bool succeeded) {
  _writing = true;
  if (!succeeded && !std::exchange(_incomplete, true)) {
    logError("The saved game can't be written: {}", _file->problem());
  }
}

void Store::put(std::string_view key, StoreValue value) {
  auto found = _values.find(key);
  if (found != _values.end() && found->second == value) return;
  // The file comes first, since the value is moved away below.
  if (_file) noteWritten(_file->put(key, value));
  if (found != _values.end()) {
    found->second = std::move(value);
  } else {
    _values.emplace(key, std::move(value));
  }
}

bool Store::has(std::string_view key) const { return _values.contains(key); }

void Store::remove(std::string_view key) {
  auto found = _values.find(key);
  if (found == _values.end()) return;
  if (_file) noteWritten(_file->remove(key));
  _values.erase(found);
}

void Store::removeAll() {
  _values.clear();
  if (_file) noteWritten(_file->removeAll());
}

void Store::onceSaved(std::function<void()> happen) {
  save();
  _waiting.push_back(std::move(happen));
}

void Store::endFrame() {
  // The list is swapped out first, so a record added meanwhile waits for the next frame.
  for (const auto& write : std::exchange(_unwritten, {})) guarded("record", write);
  const bool lackedSomething = _incomplete;
  commit();
  const bool isSaveWanted = std::exchange(_flushWanted, false);
  if (_incomplete) return;  // what waits for the disk goes on waiting
  // Also flushes after a recovery, because the frame that asked for it has already used up its
  // flag.
  if ((isSaveWanted || lackedSomething) && _file) _file->flush();
  for (const auto& happen : std::exchange(_waiting, {})) guarded("what waited for the disk", happen);
}

/// What a full disk has refused is tried again with the next change, and at the latest when the game is left.
void Store::commit() {
  const bool triesAgain = _incomplete && _flushWanted;
  if (!_file || !(std::exchange(_writing, false) || triesAgain)) return;
  if (!_incomplete) noteWritten(_file->commit());
  if (_incomplete) _incomplete = !_file->writeAll(_values);
  // noteWritten above may have set it again.
  _writing = false;
}

Store& store() {
  static Store store;
  return store;
}
