#include "engine/store/store.h"

#include <sqlite3.h>

#include <cstdio>
#include <stdexcept>

#include "engine/log/log.h"

struct Store::Database {
  sqlite3* handle = nullptr;
  sqlite3_stmt* put = nullptr;
  sqlite3_stmt* remove = nullptr;
  ~Database() {
    sqlite3_finalize(put);
    sqlite3_finalize(remove);
    sqlite3_close(handle);
  }
};

Store::Store() = default;
Store::~Store() { close(); }

bool Store::succeeded(int result) {
  if (result == SQLITE_OK || result == SQLITE_DONE) return true;
  if (!std::exchange(_incomplete, true)) {
    logError("The saved game can't be written: {}", sqlite3_errmsg(_database->handle));
  }
  return false;
}

bool Store::run(const char* command) {
  return succeeded(sqlite3_exec(_database->handle, command, nullptr, nullptr, nullptr));
}

void Store::open(const std::string& file) {
  close();
  _values.clear();
  int result = load(file);
  if (result == SQLITE_NOTADB || result == SQLITE_CORRUPT) {
    // The game starts with what could be read; the damaged file stays for whoever can rescue more.
    logError("The saved game is damaged: {} of its values could be read.", _values.size());
    std::rename(file.c_str(), (file + ".damaged").c_str());
    for (const char* companion : {"-wal", "-shm"}) std::remove((file + companion).c_str());
    auto rescued = std::exchange(_values, {});
    result = load(file);
    _values = std::move(rescued);
    if (result == SQLITE_OK) writeAll();
  }
  if (result == SQLITE_BUSY) throw std::runtime_error("Another game already runs on this data folder.");
  if (result != SQLITE_OK) {
    throw std::runtime_error("The saved game " + file + " can't be opened: " + sqlite3_errstr(result) + ".");
  }
}

int Store::load(const std::string& file) {
  auto database = std::make_unique<Database>();
  sqlite3*& handle = database->handle;
  int result = SQLITE_OK;
  auto done = [&](int code) { return (result = code) == SQLITE_OK; };
  auto exec = [&](const char* command) { return done(sqlite3_exec(handle, command, nullptr, nullptr, nullptr)); };
  auto prepare = [&](const char* command, sqlite3_stmt*& statement) {
    return done(sqlite3_prepare_v2(handle, command, -1, &statement, nullptr));
  };
  sqlite3_stmt* all = nullptr;
  bool ready = done(sqlite3_open_v2(file.c_str(), &handle, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr)) &&
               exec("PRAGMA locking_mode = EXCLUSIVE") && exec("PRAGMA journal_mode = WAL") &&
               exec("PRAGMA synchronous = NORMAL") &&
               exec(
                   "BEGIN IMMEDIATE; CREATE TABLE IF NOT EXISTS pairs (key TEXT PRIMARY KEY, value) WITHOUT ROWID; "
                   "COMMIT") &&
               prepare("INSERT OR REPLACE INTO pairs VALUES (?, ?)", database->put) &&
               prepare("DELETE FROM pairs WHERE key = ?", database->remove) &&
               prepare("SELECT key, value FROM pairs", all);
  std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> reader(all, sqlite3_finalize);
  if (!ready) return result;

  while ((result = sqlite3_step(all)) == SQLITE_ROW) {
    auto text = [&](int column) {
      auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(all, column));
      return bytes ? std::string(bytes, size_t(sqlite3_column_bytes(all, column))) : std::string();
    };
    std::string key = text(0);
    switch (sqlite3_column_type(all, 1)) {
      case SQLITE_INTEGER:
        _values[key] = int32_t(sqlite3_column_int64(all, 1));
        break;
      case SQLITE_FLOAT:
        _values[key] = float(sqlite3_column_double(all, 1));
        break;
      default:
        _values[key] = text(1);
    }
  }
  if (result != SQLITE_DONE) return result;
  _database = std::move(database);
  return SQLITE_OK;
}

void Store::close() {
  save();
  _database.reset();
  _incomplete = false;
}

void Store::begin() {
  if (!std::exchange(_writing, true)) run("BEGIN");
}

bool Store::write(std::string_view key, const Value& value) {
  sqlite3_stmt* statement = _database->put;
  sqlite3_bind_text(statement, 1, key.data(), int(key.size()), SQLITE_TRANSIENT);
  if (auto* integer = std::get_if<int32_t>(&value)) sqlite3_bind_int(statement, 2, *integer);
  if (auto* number = std::get_if<float>(&value)) sqlite3_bind_double(statement, 2, *number);
  if (auto* text = std::get_if<std::string>(&value)) {
    sqlite3_bind_text(statement, 2, text->data(), int(text->size()), SQLITE_TRANSIENT);
  }
  bool written = succeeded(sqlite3_step(statement));
  sqlite3_reset(statement);
  return written;
}

void Store::put(std::string_view key, Value value) {
  auto found = _values.find(key);
  if (found != _values.end() && found->second == value) return;
  if (_database) {
    begin();
    write(key, value);
  }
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
  if (_database) {
    begin();
    sqlite3_bind_text(_database->remove, 1, key.data(), int(key.size()), SQLITE_TRANSIENT);
    succeeded(sqlite3_step(_database->remove));
    sqlite3_reset(_database->remove);
  }
  _values.erase(found);
}

void Store::removeAll() {
  _values.clear();
  if (!_database) return;
  begin();
  run("DELETE FROM pairs");
}

void Store::save() {
  if (!std::exchange(_writing, false)) return;
  if (!_incomplete) run("COMMIT");
  if (_incomplete) writeAll();
}

void Store::writeAll() {
  if (!sqlite3_get_autocommit(_database->handle)) run("ROLLBACK");
  bool whole = run("BEGIN") && run("DELETE FROM pairs");
  for (const auto& [key, value] : _values) whole = whole && write(key, value);
  whole = whole && run("COMMIT");
  if (!whole && !sqlite3_get_autocommit(_database->handle)) run("ROLLBACK");
  _incomplete = !whole;
}

Store& store() {
  static Store store;
  return store;
}
