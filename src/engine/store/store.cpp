#include "engine/store/store.h"

#include <sqlite3.h>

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

void Store::run(const char* command) {
  if (!_database) return;
  char* problem = nullptr;
  if (sqlite3_exec(_database->handle, command, nullptr, nullptr, &problem) != SQLITE_OK) {
    logError("The store can't be written: {}", problem ? problem : "unknown");
  }
  sqlite3_free(problem);
}

void Store::open(const std::string& file) {
  close();
  _values.clear();
  auto database = std::make_unique<Database>();
  auto require = [&](int result) {
    if (result == SQLITE_OK || result == SQLITE_DONE || result == SQLITE_ROW) return;
    if (result == SQLITE_BUSY) throw std::runtime_error("Another game already runs on this data folder.");
    throw std::runtime_error("The saved game " + file + " can't be opened: " + sqlite3_errstr(result) + ".");
  };
  require(sqlite3_open_v2(file.c_str(), &database->handle, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr));
  auto exec = [&](const char* command) { return sqlite3_exec(database->handle, command, nullptr, nullptr, nullptr); };
  require(exec("PRAGMA locking_mode = EXCLUSIVE"));
  require(exec("PRAGMA journal_mode = WAL"));
  require(exec("PRAGMA synchronous = NORMAL"));
  require(
      exec("BEGIN IMMEDIATE; CREATE TABLE IF NOT EXISTS pairs (key TEXT PRIMARY KEY, value) WITHOUT ROWID; COMMIT"));
  require(
      sqlite3_prepare_v2(database->handle, "INSERT OR REPLACE INTO pairs VALUES (?, ?)", -1, &database->put, nullptr));
  require(sqlite3_prepare_v2(database->handle, "DELETE FROM pairs WHERE key = ?", -1, &database->remove, nullptr));

  sqlite3_stmt* all = nullptr;
  require(sqlite3_prepare_v2(database->handle, "SELECT key, value FROM pairs", -1, &all, nullptr));
  std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> reader(all, sqlite3_finalize);
  int result;
  while ((result = sqlite3_step(all)) == SQLITE_ROW) {
    auto text = [&](int column) {
      return std::string(reinterpret_cast<const char*>(sqlite3_column_text(all, column)),
                         size_t(sqlite3_column_bytes(all, column)));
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
  require(result);
  _database = std::move(database);
}

void Store::close() {
  save();
  _database.reset();
}

void Store::begin() {
  if (!std::exchange(_writing, true)) run("BEGIN");
}

void Store::put(std::string_view key, Value value) {
  auto found = _values.find(key);
  if (found != _values.end() && found->second == value) return;
  if (_database) {
    begin();
    sqlite3_stmt* statement = _database->put;
    sqlite3_bind_text(statement, 1, key.data(), int(key.size()), SQLITE_TRANSIENT);
    if (auto* integer = std::get_if<int32_t>(&value)) sqlite3_bind_int(statement, 2, *integer);
    if (auto* number = std::get_if<float>(&value)) sqlite3_bind_double(statement, 2, *number);
    if (auto* text = std::get_if<std::string>(&value)) {
      sqlite3_bind_text(statement, 2, text->data(), int(text->size()), SQLITE_TRANSIENT);
    }
    if (int result = sqlite3_step(statement); result != SQLITE_DONE) {
      logError("{} can't be stored: {}", key, sqlite3_errstr(result));
    }
    sqlite3_reset(statement);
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
    sqlite3_step(_database->remove);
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
  if (std::exchange(_writing, false)) run("COMMIT");
}

Store& store() {
  static Store store;
  return store;
}
